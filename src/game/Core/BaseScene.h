#pragma once
#include <string>

#include "engine/List.h"
#include "engine/SceneManager.h"
#include "ui/Page.h"

// The frame of nearly every screen: a bar with name, money and news on top, perhaps a strip of tabs below it, the
// content, and the bar with the six ways through the game. The names of all its layouts stand in `ui`; a `backBtn`
// among them leads back.
class BaseScene : public Scene, public Screen {
public:
    struct FrameOptions {
        std::string stripLayout = {};                      // a strip under the top bar
        std::string contentLayout = {};                    // fills the room that is left
        std::string topLayout = "public/top_frame";        // "": none
        std::string bottomLayout = "public/bottom_frame";  // the same; handlers for another one are the screen's
        std::string backgroundPicture = "scene/wood";      // a picture behind the strip and the content
        bool showsStamina = false;                         // the top bar shows stamina and energy instead of money
    };

    explicit BaseScene(const FrameOptions& options);

    Rect contentArea() const { return contentArea_; }  // between the bars and below the strip
    bool handleKey(KeyPtr key) override;

    // Where in it the player is, as the argument that leads him there: the number of the tab, from 1. For another
    // window and on a new day it is built anew with that.
    virtual Json location() const;
    virtual void goToLocation(const Json& location);  // while it is open

    // For another window: the same screen as it stands, with all that is chosen there. Those that the navigator does
    // not know need it, since they lie over another; without it they keep their shape.
    virtual std::unique_ptr<BaseScene> makeResizedCopy() const { return nullptr; }

protected:
    PageContainer& addPageContainer();  // for pages: the node `page`, or else all of the content

    // Pages there behind the tabs `tab1` to `tab4`. A tab is marked once its page stands. The first one stands at once
    // if what it fetches is there: see `initialPage`.
    PageContainer& addPages(List<PageEntry> pages, int firstPageNumber = 1, const List<Json>& replies = {});

    virtual void goBack();  // where the back key and the back button lead: to the screen below, or home

    // The player is on the way out. A screen with something unfinished may ask before it lets him go.
    virtual void confirmLeaving(const Handler& leave) { leave(); }

private:
    void fillTopBar(bool showsStamina);

    Rect contentArea_;
};
