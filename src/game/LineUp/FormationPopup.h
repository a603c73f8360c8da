#pragma once
#include <optional>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// Shows the six cells of the battlefield and the heroes on them. The player drags a card to another cell; a hero who
// stands there takes the old cell.
class FormationPopup : public Popup {
public:
    struct PlacedHero {
        InstanceId instanceId;
        int cell = 0;
        Item hero = {};
        int level = 0, stars = 0;
    };
    struct Options {
        List<PlacedHero> placedHeroes;
        std::optional<long long> lineUpPower = {};
        // If set, each swap is sent to the server, which may refuse it.
        bool sendsSwapsToServer = false;
        std::function<void(const List<PlacedHero>& now)> onClosedAfterChange = {};
    };
    explicit FormationPopup(Options options);

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;

protected:
    void goBack() override;

private:
    struct Card {
        PlacedHero placedHero;
        WeakRef<Node> node;
    };
    Node& cellNode(int number) { return ui["card_" + std::to_string(number)]; }
    int cellNumberAt(ScenePoint point);
    CheckedPointer<Card> cardOn(int cellNumber);
    void updateCellTints(int hoveredCellNumber);
    void slideToCell(Card& card);
    void swapCardsLocally(int fromCellNumber, int toCellNumber);
    void restoreCardsFromLineUp();
    void dropDraggedCard(int targetCellNumberOrZero);

    Options options_;
    List<Card> cards_;
    // This is 0 while no card is dragged.
    int draggedFromCellNumber_ = 0;
    bool isWaitingForReply_ = false;
    bool hasChanged_ = false;
};

// Opens the formation of the player's own line-up, in which each swap takes effect at once.
void openOwnFormation(Scope& owner, std::function<void()> onClosed = {});
