#pragma once
#include <optional>

#include "data/OwnedItem.h"
#include "engine/List.h"
#include "ui/Popup.h"

// The six cells of the battlefield, and who stands there. A card is dragged to another cell; whoever stood there takes
// its old one.
class FormationPopup : public Popup {
public:
    struct Figure {
        InstanceId instanceId;
        int cell = 0;  // from 1; the first three are in front
        Item hero = {};
        int level = 0, stars = 0;
    };
    struct Options {
        List<Figure> figures;
        std::optional<long long> lineUpPower = {};
        bool isOwnLineUp = false;  // the player's line-up: the server is told of each swap, and may refuse it
        std::function<void(const List<Figure>& now)> onClosedAfterChange = {};  // as it closes, after a change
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
        Figure figure;
        WeakRef<Node> node;
    };
    Node& cellNode(int number) { return ui["card_" + std::to_string(number)]; }
    int cellAt(ScreenPoint point);
    CheckedPointer<Card> cardOn(int cell);
    void highlightCell(int cellNumber);
    void moveToCell(Card& card);
    void swapCards(int from, int to);
    void placeAllCards();
    void dropCard(int cellNumber);

    Options options_;
    List<Card> cards_;
    int draggedFromCell_ = 0;         // the cell of the card that is being dragged
    bool isWaitingForReply_ = false;  // for whether a swap comes about
    bool hasChanged_ = false;
};

// Those of the player's own line-up. Each swap counts at once. The end comes when the box closes, or if it cannot open.
void openOwnFormation(Scope& owner, std::function<void()> onClosed = {});
