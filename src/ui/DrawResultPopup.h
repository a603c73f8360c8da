#pragma once
#include "engine/List.h"
#include "ui/DrawController.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// What was drawn comes out of the light: one thing in all its glory, several as cards that turn over one after the
// other. What is rare is felt before it is seen. A touch shows all of it at once; then there is time to look at each,
// and to draw again.
class DrawResultPopup : public Popup {
public:
    struct NextDraw {
        std::string title;
        DrawPrice price;
        Handler onDraw;
    };
    struct Options {
        List<DrawnItem> items;
        RichString message = {};        // what is guaranteed, and what else it has brought
        List<NextDraw> nextDraws = {};  // up to two ways
        std::function<void(const DrawnItem& thing)> onShowItem = {};  // all about one of them; else as everywhere
        std::string backgroundPicture = "scene/hall";
    };
    explicit DrawResultPopup(Options options);
    void setNextDraws(const List<NextDraw>& nextDraws);  // to draw again; what is free by now costs nothing

    void touchEnded(const Touch& touch) override;
    bool handleKey(KeyPtr key) override;

private:
    class Card;
    void revealSingleItem();
    void dealCards();
    void revealAllCards();
    void showFinalState();
    void moveFooter(float distanceUp);
    void showItemDetails(const DrawnItem& item);

    const Options options_;
    Scope revealScope_;
    List<WeakRef<Card>> cards_;
    WeakRef<Node> flash_;  // over the whole screen, before something rare
    bool isFinished_ = false;
};
