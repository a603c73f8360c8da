#pragma once
#include <optional>

#include "data/Owned.h"
#include "engine/List.h"
#include "ui/Popup.h"

// The six cells of the battlefield, and who stands there. A card is dragged to another cell; whoever stood there takes
// its old one.
class PlacesBox : public Popup {
public:
    struct Figure {
        ObjectId object;
        int cell = 0;  // from 1; the first three are in front
        Thing hero = {};
        int level = 0, stars = 0;
    };
    struct Options {
        List<Figure> figures;
        std::optional<long long> power = {};
        bool own = false;  // the player's line-up: the server is told of each swap, and may refuse it
        std::function<void(const List<Figure>& now)> done = {};  // as it closes, after a change
    };
    explicit PlacesBox(Options options);

    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;

protected:
    void back() override;

private:
    struct Card {
        Figure figure;
        Ref<Node> node;
    };
    Node& cell(int number) { return ui["card_" + std::to_string(number)]; }
    int cellAt(ScreenPoint point);
    Maybe<Card> on(int cell);
    void light(int hot);
    void glide(Card& card);
    void exchange(int from, int to);
    void settle();
    void drop(int to);

    Options options_;
    List<Card> cards_;
    int from_ = 0;        // the cell of the card that is being dragged
    bool waits_ = false;  // for whether a swap comes about
    bool changed_ = false;
};

// Those of the player's own line-up. Each swap counts at once. The end comes when the box closes, or if it cannot open.
void arrangeOwnLineUp(Scope& asking, std::function<void()> closed = {});
