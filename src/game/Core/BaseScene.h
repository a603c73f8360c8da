#pragma once
#include <string>

#include "engine/List.h"
#include "engine/SceneManager.h"
#include "ui/Page.h"

// The frame of most screens: a bar with the player's name and money, an optional bar below it, the content, and the
// main menu at the bottom. All layouts share `ui`; a button named `backBtn` goes back.
class BaseScene : public Scene, public UiController {
public:
    struct FrameOptions {
        std::string secondBarLayout = {};
        std::string contentLayout = {};
        // An empty name removes the bar; the same goes for `bottomLayout`.
        std::string topLayout = "public/top_frame";
        // Screens that use another layout have to set its handlers.
        std::string bottomLayout = "public/bottom_frame";
        // Lies behind the content and the bar above it.
        std::string backgroundPicture = "scene/wood";
        // The top bar shows stamina and energy instead of money.
        bool showsStaminaInsteadOfMoney = false;
    };

    explicit BaseScene(const FrameOptions& options);

    Rect contentArea() const { return contentArea_; }
    bool handleKey(Key key) override;

    // Returns where the player is within the screen, by default the number of the tab from 1. The navigator passes it
    // to the new screen when it rebuilds this one after a resize or at midnight.
    virtual Json locationInScreen() const;
    virtual void goToLocationInScreen(const Json& location);

    // Makes the same screen for another window size. Scenes that lie above another one need this, since the navigator
    // cannot rebuild them; without it they keep their size.
    virtual std::unique_ptr<BaseScene> makeResizedCopy() const { return nullptr; }

protected:
    // Adds an area for pages to the node `page`, or to the whole content area.
    PageArea& addPageArea();

    // Adds pages behind the tabs `tab1` to `tab4`. The first page is shown at once if its replies are given; see
    // `nearestPageEntry`.
    PageArea& addPages(List<PageEntry> pages, int firstPageNumber = 1, const List<Json>& firstPageReplies = {});

    // Goes to the scene below, or home.
    virtual void goBack();

    // Screens with unfinished work override this to ask the player before they call `leave`.
    virtual void confirmLeaving(const Handler& leave) { leave(); }

private:
    void setUpTopBar(bool showsStaminaInsteadOfMoney);

    Rect contentArea_;
};
