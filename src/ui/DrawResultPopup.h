#pragma once
#include "engine/List.h"
#include "ui/DrawSender.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// Reveals the items of a draw: a single one with a large effect, several as cards that turn over one after the other. A
// touch reveals all at once. Afterwards the player can look at each item and draw again.
class DrawResultPopup : public Popup {
public:
    struct NextDraw {
        std::string title;
        DrawPrice price;
        Handler onDraw;
    };
    struct Options {
        List<DrawnItem> items;
        RichString message = {};
        // There can be up to two buttons.
        List<NextDraw> nextDraws = {};
        // This function replaces the usual item info.
        std::function<void(const DrawnItem& item)> showItemInfoOverride = {};
        std::string backgroundPicture = "scene/hall";
    };
    explicit DrawResultPopup(Options options);
    // Updates the buttons, whose draws may be free by now.
    void setNextDraws(const List<NextDraw>& nextDraws);

    void touchEnded(const Touch& touch) override;
    bool handleKey(Key key) override;

private:
    class Card;
    void revealSingleItem();
    void dealAndRevealCards();
    void revealCardsOneByOne();
    void showFinalState();
    void moveFooter(float distanceUp);
    void showItemDetails(const DrawnItem& item);

    const Options options_;
    // This scope ends when the player skips the animation.
    Scope revealScope_;
    List<WeakRef<Card>> cards_;
    // This light covers the screen before a rare item appears.
    WeakRef<Node> flash_;
    bool isFinished_ = false;
};
