#pragma once
#include <string>

#include "engine/List.h"
#include "engine/Stage.h"
#include "ui/Page.h"

// The frame of nearly every screen: a bar with name, money and news on top, perhaps a strip of tabs below it, the
// content, and the bar with the six ways through the game. The names of all its layouts stand in `ui`; a `backBtn`
// among them leads back.
class BaseScene : public Scene, public Screen {
public:
    struct Frame {
        std::string subTop = {};                     // a strip under the top bar
        std::string content = {};                    // fills the room that is left
        std::string top = "public/top_frame";        // "": none
        std::string bottom = "public/bottom_frame";  // the same; handlers for another one are the screen's
        std::string background = "scene/wood";       // a picture behind the strip and the content
        bool stamina = false;                        // the top bar shows stamina and energy instead of money
    };

    explicit BaseScene(const Frame& frame);

    Rect contentBox() const { return content_; }  // between the bars and below the strip
    bool key(Key key) override;

    // Where in it the player is, as the argument that leads him there: the number of the tab, from 1. For another
    // window and on a new day it is built anew with that.
    virtual Value spot() const;
    virtual void goTo(const Value& spot);  // while it is open

    // For another window: the same screen as it stands, with all that is chosen there. Those that the navigator does
    // not know need it, since they lie over another; without it they keep their shape.
    virtual std::unique_ptr<BaseScene> again() const { return nullptr; }

protected:
    PageRoom& makeRoom();  // for pages: the node `page`, or else all of the content

    // Pages there behind the tabs `tab1` to `tab4`. A tab is marked once its page stands. The first one stands at once
    // if what it fetches is there: see `firstOf`.
    PageRoom& pages(List<PageEntry> pages, int first = 1, const List<Value>& replies = {});

    virtual void back();  // where the back key and the back button lead: to the screen below, or home

    // The player is on the way out. A screen with something unfinished may ask before it lets him go.
    virtual void leave(const Handler& go) { go(); }

private:
    void fillTop(bool stamina);

    Rect content_;
};
