#pragma once
#include "engine/List.h"
#include "ui/Draws.h"
#include "ui/Popup.h"
#include "ui/RichText.h"

// What was drawn comes out of the light: one thing in all its glory, several as cards that turn over one after the
// other. What is rare is felt before it is seen. A touch shows all of it at once; then there is time to look at each,
// and to draw again.
class Unveiling : public Popup {
public:
    struct Again {
        std::string title;
        DrawPrice price;
        Handler draw;
    };
    struct Options {
        List<Brought> things;
        Words news = {};                                      // what is guaranteed, and what else it has brought
        List<Again> again = {};                               // up to two ways
        std::function<void(const Brought& thing)> look = {};  // all about one of them; else as everywhere
        std::string background = "scene/hall";
    };
    explicit Unveiling(Options options);
    void offer(const List<Again>& ways);  // to draw again; what is free by now costs nothing

    void touchEnded(const Touch& touch) override;
    bool key(Key key) override;

private:
    class Card;
    void showOne();
    void deal();
    void turnAll();
    void finish();
    void moveFoot(float up);
    void look(const Brought& thing);

    const Options options_;
    Scope show_;
    List<Ref<Card>> cards_;
    Ref<Node> flash_;  // over the whole screen, before something rare
    bool over_ = false;
};
