/*
 * Runs a scene of tabbed lists, where each page is a bundle of functions for its rows, its
 * outdated requests and its capacity. Changing the tab shows what is already known and then
 * fetches what is outdated. A fetch that leaves something outdated is repeated by a timer until
 * the page is up to date. Growth notices lead to the same refresh. Pages for fragments are built
 * here as well, along with the request that combines them.
 */
#include "game/Owned/OwnedScene.h"

#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "game/Core/Navigator.h"
#include "game/Owned/FragmentSourcesPopup.h"
#include "game/Owned/Growth.h"
#include "game/Owned/SellScene.h"
#include "game/Player/Bag.h"
#include "game/Player/FullBags.h"
#include "net/Refetch.h"
#include "net/requests/Bag.h"
#include "ui/DrawResultPopup.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Stars.h"
#include "ui/Toast.h"

void OwnedScene::setUpPages(List<OwnedPage> pages, int firstIndex) {
    // The pages must be stored before any tab or button works, since the handlers look up the open
    // page at the time of the tap.
    pages_ = std::move(pages);
    List<std::string> titles;
    for (const OwnedPage& page : pages_) titles.push_back(page.title);
    showTitledTabs(ui, titles);
    setUpTabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tabIndex) { showPage(tabIndex); }, firstIndex);
    onTap("extendBtn", [this] {
        offerBagSlots(pages_[std::size_t(pageIndex_)].bagKind, onlyWhileAlive([this](bool) { refetch(); }));
    });
    onTap("sellBtn", [this] { openSellScene(); });
    // The reply of a growth step may arrive after its page was closed.
    onNotice(growthNotice, [this] {
        // What the growth step has already written to the models is drawn first; the rest follows
        // from the servers.
        refresh();
        refetchUntilUpToDate(FetchMode::Background);
    });
    showPage(firstIndex);
}

void OwnedScene::setLinkButtons(ScreenId collectionScreen, const LinkButton& otherLink) {
    ui.setText("moreBtn", tr(otherLink.titleKey));
    for (const auto& [buttonName, screenId] :
         {std::pair("bookBtn", collectionScreen), std::pair("moreBtn", otherLink.screenId)}) {
        ui.setVisible(buttonName, true);
        onTap(buttonName, [screenId] { navigator().goToScreen(screenId); });
    }
}

void OwnedScene::showPage(int newPageIndex) {
    // Offsets are kept by page. A list without rows saves none, so an earlier offset of that page
    // remains.
    if (rowList_.rowCount() > 0) scrollOffsets_[pageIndex_] = rowList_.listView().offset();
    pageIndex_ = newPageIndex;
    const OwnedPage& page = pages_[std::size_t(newPageIndex)];
    rowList_ = page.attachList(ui["listView"]);
    ui.setVisible("footRow", page.usedCapacity || page.sale);
    showListAndCapacity();
    // `showListAndCapacity` may change the height of the list, so that the offset can only be restored afterwards.
    if (const auto scrollOffset = scrollOffsets_.find(newPageIndex); scrollOffset != scrollOffsets_.end())
        rowList_.listView().setOffset(scrollOffset->second);
    refetch();
}

void OwnedScene::refetch() {
    refetchUntilUpToDate(FetchMode::Foreground);
}

// Failed requests are repeated in the background.
void OwnedScene::refetchUntilUpToDate(FetchMode fetchMode) {
    constexpr double retrySeconds = 5;
    // Stops a waiting retry, so that changing tabs or a new fetch does not leave a second chain of
    // retries running.
    retryTimer_.stop();
    List<Request> requests = pages_[std::size_t(pageIndex_)].outdatedRequests();
    if (fetchMode == FetchMode::Background)
        for (Request& request : requests) request.handlers.isBackground = true;
    ::refetch(*this, std::move(requests), [this, askedPageIndex = pageIndex_] {
        // The player has changed the tab meanwhile, and `showPage` has already started a fetch for
        // the new page.
        if (askedPageIndex != pageIndex_) return;
        refresh();
        if (!pages_[std::size_t(askedPageIndex)].outdatedRequests().empty())
            retryTimer_ =
                runAfter(retrySeconds, [this] { refetchUntilUpToDate(FetchMode::Background); }, {.usesRealTime = true});
    });
}

void OwnedScene::refresh() {
    showListAndCapacity();
    const OwnedPage& page = pages_[std::size_t(pageIndex_)];
    if (page.onRefreshed) page.onRefreshed();
}

// A list that has not been received yet is hidden instead of being shown as empty.
void OwnedScene::showListAndCapacity() {
    const OwnedPage& page = pages_[std::size_t(pageIndex_)];
    rowList_.refresh();
    // Rows that are already there stay visible while newer ones are fetched.
    const bool isKnown = rowList_.rowCount() > 0 || page.outdatedRequests().empty();
    // A fixed capacity goes before that of the bag and cannot be extended: 50 with 12 used shows
    // 12 / 50 without the button.
    const int capacity = page.fixedCapacity > 0 ? page.fixedCapacity : bag().capacity(page.bagKind).slotCount;
    const bool showsCapacity = isKnown && page.usedCapacity && capacity > 0;
    ui.setVisible("listView", isKnown);
    ui.setVisible("roomRow", showsCapacity);
    ui.setVisible("extendBtn", showsCapacity && page.fixedCapacity == 0);
    if (showsCapacity) {
        ui.setText("curNumLabel", std::to_string(page.usedCapacity()));
        ui.setText("maxNumLabel", fmt::format("/ {}", capacity));
    }
    ui.setVisible("sellBtn", isKnown && page.sale);
    if (isKnown && page.sale) ui.setEnabled("sellBtn", page.sale->hasSellableItems());
}

void OwnedScene::openSellScene() {
    List<SalePageOptions> sales;
    int firstIndex = 0;
    // Pages without a sale are skipped, so the index is counted among the sales: if the second and
    // third of three pages have one, the third page gets index 1.
    for (int i = 0; i < int(pages_.size()); ++i) {
        if (i == pageIndex_) firstIndex = int(sales.size());
        if (const auto& sale = pages_[std::size_t(i)].sale) sales.push_back(*sale);
    }
    scenes().push(*this, std::make_unique<SellScene>(std::move(sales), firstIndex));
}

// The page's functions run long after this call, so they hold copies of the options and not the
// reference.
OwnedPage OwnedScene::makeFragmentPage(const FragmentPageOptions& options) {
    const BagKind bagKind = bagKindFor(options.fragmentKind);
    const auto fillRow = [combineButtonText = options.combineButtonText, isFoundInStages = options.isFoundInStages](
                             Ui& row, const BagItem& fragment) {
        row.setIcon("iconSprite", fragment);
        row.setText("nameLabel", fragment.name(), fragment.color());
        row.get<Stars>("stars").setCount(fragment.quality());
        row.setText("curNumLabel", std::to_string(fragment.count),
                    paletteColor(fragment.hasEnoughFragments() ? "good" : "bad"));
        row.setText("maxNumLabel", fmt::format("/{}", fragment.fragmentsPerAssembly()));
        row.setText("stateLabel", tr(fragment.hasEnoughFragments() ? "@AllThere" : "@NotAllThere"),
                    paletteColor("note"));
        row.setText("hechengBtn", combineButtonText);
        // At most one of the two buttons shows: combining if there are enough fragments, otherwise
        // the search for stages if the kind is found in them.
        row.setVisible("hechengBtn", fragment.hasEnoughFragments());
        row.setVisible("checkBtn", isFoundInStages && !fragment.hasEnoughFragments());
    };
    RowList<BagItem>::Options listOptions{
        .records = [bagKind] { return player().bagItems(bagKind).fragmentsReadyFirst(); },
        .layout = "public/fragment_row",
        .fillRow = fillRow,
        .onPartTap = {{"checkBtn", [this](const BagItem& fragment) { open<FragmentSourcesPopup>(fragment); }},
                      {"hechengBtn", [=, this](const BagItem& fragment) { combineFragments(fragment, options); }},
                      {"iconSprite",
                       [](const BagItem& fragment) {
                           showItemInfo(fragment, {.ownedFragmentCountToShow = fragment.count});
                       }}},
        .emptyText = tr("@NothingHere")};
    // Runs on each refresh of the page. It counts stacks and not possible items, so 100 fragments
    // at 50 each add one to the badge.
    const auto updateBadge = [bagKind, badge = options.combinableCountBadge] {
        player().setBadgeCount(
            badge, int(std::ranges::count_if(player().bagItems(bagKind).all(), &BagItem::hasEnoughFragments)));
    };
    // No capacity and no sale are set, so the foot row stays hidden.
    return {.title = options.pageTitle,
            .attachList = OwnedPage::listAttacher<BagItem>(std::move(listOptions)),
            .outdatedRequests = [kind = options.fragmentKind] { return outdatedListRequests({kind}); },
            .onRefreshed = updateBadge};
}

void OwnedScene::combineFragments(const BagItem& fragment, const FragmentPageOptions& options) {
    const auto updateModels = [fragment](const Json& reply) {
        // Field 5 set means that there was no room, and then the models stay unchanged.
        if (reply["5"].toBool()) return;
        // The fragments are subtracted locally, 70 becoming 20 at 50 each, while the new item is
        // known only to the servers and needs its list fetched.
        player().bagItems(bagKindFor(fragment.kind)).changeCount(fragment.id, -fragment.fragmentsPerAssembly());
        player().markItemsOutdated(fragment.assembledItem().kind);
    };
    const auto then = [=, this](const Json& reply) {
        if (reply["5"].toBool()) return showToast(options.noRoomMessage);
        refetch();
        const ItemStack combined{fragment.assembledItem(), 1};
        // Heroes and pets are shown like drawn ones.
        if (combined.kind == ItemKind::Hero || combined.kind == ItemKind::Pet)
            open<DrawResultPopup>(
                {.items = {{combined}}, .message = options.combinedMessage, .backgroundPicture = "shop/recruited"});
        else
            showRewards({combined}, options.combinedMessage);
    };
    const auto onFailure = [this, fragment](const RequestError& error) {
        showRequestError(error);
        // After a failure it is open whether the fragments were used, so both lists are marked for
        // fetching instead of being changed here.
        player().markItemsOutdated(fragment.kind);
        player().markItemsOutdated(fragment.assembledItem().kind);
        refetch();
    };
    // Each tap combines one item, and `onFailure` shows the error itself, hence the flag.
    send(request::assembleFragments, {{"id", fragment.id}, {"num", std::to_string(fragment.fragmentsPerAssembly())}},
         {.updateModels = updateModels, .then = then, .onFailure = onFailure, .callerShowsErrors = true});
}
