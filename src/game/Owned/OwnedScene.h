#pragma once
#include <map>
#include <optional>

#include "data/BagItem.h"
#include "data/Destination.h"
#include "data/Player.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"
#include "game/Player/Sale.h"
#include "net/Sender.h"
#include "ui/RowList.h"

// A page with a list of owned items.
struct OwnedPage {
    std::string title;
    std::function<RowListBase(Node& list)> attachList;
    // Returns the requests that are needed to bring the page up to date.
    std::function<List<Request>()> outdatedRequests;
    // Without this function the page does not show its capacity.
    std::function<int()> usedCapacity = {};
    // The bag whose capacity is shown.
    BagKind bagKind = {};
    // This number replaces the capacity of the bag for items whose capacity cannot be extended.
    int fixedCapacity = 0;
    std::optional<SalePageOptions> sale = {};
    // This function is called when the page is visible and up to date.
    std::function<void()> onRefreshed = {};

    template <class T>
    static std::function<RowListBase(Node& list)> listAttacher(typename RowList<T>::Options options) {
        return [options = std::move(options)](Node& list) {
            RowList<T> rowList;
            rowList.attachTo(list, options);
            return RowListBase(rowList);
        };
    }
};

// The base of the screens for the bag, heroes, equipment, pets and manuals: pages with lists, their capacity, which can
// be extended for gold, and selling.
class OwnedScene : public BaseScene {
protected:
    OwnedScene() : BaseScene({.contentLayout = "public/owned"}) {}
    void setUpPages(List<OwnedPage> pages, int firstIndex = 0);

    // Scenes that lay above this one may have changed the items.
    void onEnterActiveScene() override { refetch(); }
    // Requests what is outdated and then refreshes the page.
    void refetch() override;
    void refresh();

    // A page of fragments or souls, which can be combined to a whole item.
    struct FragmentPageOptions {
        ItemKind fragmentKind;
        std::string pageTitle;
        std::string combineButtonText;
        // This text is shown with the new item.
        std::string combinedMessage;
        // This text is shown if the bag for the new item is full.
        std::string noRoomMessage;
        // The badge counts the kinds of which there are enough fragments.
        Badge combinableCountBadge;
        // Adds a button that lists the stages.
        bool isFoundInStages = true;
    };
    OwnedPage makeFragmentPage(const FragmentPageOptions& options);

    // A button beside the tabs that leads to another screen.
    struct LinkButton {
        std::string titleKey;
        ScreenId screenId;
    };
    // Adds buttons for the collection of such items and for a related screen, usually the furnace.
    void setLinkButtons(ScreenId collectionScreen, const LinkButton& otherLink = {"@Smelt", ScreenId::FurnaceScreen});

    RowListBase& rowList() { return rowList_; }
    int pageIndex() const { return pageIndex_; }

private:
    void showPage(int newPageIndex);
    enum class FetchMode { Foreground, Background };
    void refetchUntilUpToDate(FetchMode fetchMode);
    void showListAndCapacity();
    void openSellScene();
    void combineFragments(const BagItem& fragment, const FragmentPageOptions& options);

    List<OwnedPage> pages_;
    RowListBase rowList_;
    int pageIndex_ = 0;
    std::map<int, Point> scrollOffsets_;
    // Requests again what could not be fetched.
    TaskHandle retryTimer_;
};
