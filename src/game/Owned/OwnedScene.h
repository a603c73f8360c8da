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

// A page of things that the player owns.
struct OwnedPage {
    std::string title;  // on its tab
    std::function<RowListBase(Node& list)> openList;
    std::function<List<Request>()> outdatedRequests;  // what has to be asked before it is up to date
    std::function<int()> usedCapacity = {};           // places that are taken; without it nothing is said of room
    BagKind bagKind = {};                             // whose places they are,
    int fixedCapacity = 0;                            // or so many for ever
    std::optional<SaleOptions> sale = {};
    std::function<void()> onShown = {};  // it is up to date, and there to be seen

    template <class T>
    static std::function<RowListBase(Node& list)> listOpener(typename RowList<T>::Options options) {
        return [options = std::move(options)](Node& list) {
            RowList<T> rowList;
            rowList.attachTo(list, options);
            return RowListBase(rowList);
        };
    }
};

// What the player owns of one sort: a list a page, how many places are taken, more room for gold, and selling. The
// bag, heroes, equipment, pets and manuals are such screens; each of them says what its pages are, in `setPages`.
class OwnedScene : public BaseScene {
protected:
    OwnedScene() : BaseScene({.contentLayout = "public/owned"}) {}
    void setPages(List<OwnedPage> pages, int firstIndex = 0);

    void onEnter() override { refetch(); }  // other screens may have been over it
    void refetch() override;                // the page as it is now, after whatever is outdated has been asked for
    void refresh();                         // the same without asking

    // A page of fragments or souls: how many there are of each, where others are found, and the whole that enough of
    // them make.
    struct FragmentPageOptions {
        ItemKind kind;
        std::string pageTitle;          // of the page
        std::string combineButtonText;  // on the button that makes a whole
        std::string combinedMessage;    // said of the new one,
        std::string noRoomMessage;      // and if there is no place for it
        Badge badge;                    // counts the kinds that are complete
        bool isFoundInStages = true;    // stages have them, and it is told which
    };
    OwnedPage fragmentPage(const FragmentPageOptions& options);

    // Beside the tabs, what else there is about such things: their collection book, and as a rule the furnace.
    struct LinkButton {
        std::string title;
        ScreenId screenId;
    };
    void setLinkButtons(ScreenId collectionScreen, const LinkButton& otherLink = {"@Smelt", ScreenId::FurnaceScreen});

    RowListBase& rowList() { return rowList_; }
    int pageIndex() const { return pageIndex_; }

private:
    void showPage(int newPageIndex);
    void refetchOutdated(bool isBackground);
    void redraw();
    void openSellScene();
    void combineFragments(const BagItem& fragment, const FragmentPageOptions& options);

    List<OwnedPage> pages_;
    RowListBase rowList_;
    int pageIndex_ = 0;
    std::map<int, Point> scrollOffsets_;  // where the player left the list of each page
    TaskHandle retryTimer_;               // once more, for what could not be had
};
