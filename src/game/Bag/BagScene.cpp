/*
 * Shows the bag's three pages, props, books and gifts, each with a list and a sale, and handles
 * the use of items. The pages read their contents from bag() and the player's books, so a change
 * reaches the screen by updating those models and refreshing. A tap on the use button goes through
 * useOrAskFirst(), which may ask for a count, a choice or a name, and ends in sendUseItem(). When
 * the screen is opened, the lists are marked as outdated; the chosen page is requested first and
 * the scene then asks for the rest.
 */
#include "game/Bag/BagScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Bag/BagRows.h"
#include "game/Core/Navigator.h"
#include "game/Player/Bag.h"
#include "game/Player/Gains.h"
#include "game/Setting/NewNamePopup.h"
#include "game/Skill/Books.h"
#include "net/requests/Bag.h"
#include "net/requests/Skill.h"
#include "ui/Badges.h"
#include "ui/CountPopup.h"
#include "ui/ItemChoicePopup.h"
#include "ui/ItemInfo.h"
#include "ui/Prefetch.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

// This pill resets all open meridians, so the player has to confirm its use.
constexpr int meridianPill = 58;

// Currencies such as stamina come without a kind and are named in a toast. All other items are shown in a popup.
void showGains(List<ItemStack> gains) {
    List<std::string> texts;
    for (const ItemStack& gain : gains)
        if (int(gain.kind) == 0) texts.push_back(fmt::format("{} {}", gain.count, Item::fromItemTable(gain.id).name()));
    // The texts are collected before this step, because it removes the entries they are made from.
    // The list is a parameter by value, so the caller's gains stay untouched.
    std::erase_if(gains, [](const ItemStack& gain) { return int(gain.kind) == 0; });
    if (gains.empty() && !texts.empty()) showToast(fmt::format("{}{}", tr("@Get"), fmt::join(texts, "，")));
    showRewards(gains);
}

// Books that can only be fed to other books come last.
List<OwnedItem> sortedBooks() {
    List<OwnedItem> books = player().books().all();
    // The stable partition keeps the order of the books within both groups, and it works on a
    // copy, so the player's own list isn't reordered.
    std::ranges::stable_partition(books, std::not_fn(isOnlyFood));
    return books;
}

void showSellableDetails(const SaleOrFoodItem& item) {
    const CheckedPointer<const OwnedItem> book =
        item.kind == ItemKind::Book ? player().books().find(item.instanceOrItemId) : nullptr;
    // A book that the player still owns shows its own details, such as its level. Other items, and
    // a book that isn't found, fall back to the entry of the sale.
    if (book)
        showItemInfo(*book);
    else
        showItemInfo(item);
}

// Builds what all three pages have in common. Only books differ, in the request, the key for the
// ids and the rows of the sale, because they are sold as single instances.
OwnedPage makePage(ItemKind kind, std::function<RowListBase(Node&)> listOpener) {
    const BagKind page = bagKindFor(kind);
    const bool isBooks = page == BagKind::Book;
    return {.title = bagName(page),
            .attachList = std::move(listOpener),
            .outdatedRequests = [kind] { return outdatedListRequests({kind}); },
            .usedCapacity = [page] { return bag().usedSlots(page); },
            .bagKind = page,
            .sale = SalePageOptions{.tabTitle = bagName(page),
                                    .noneChosenToast = tr(isBooks ? "@OneKungfu" : "@OneProp"),
                                    .sellableItems = [page] { return bag().sellableItems(page); },
                                    .hasSellableItems = [page] { return !bag().sellableItems(page, 1).empty(); },
                                    .requestType = isBooks ? request::sellBooks : request::sellItems,
                                    .idsKey = isBooks ? "cids" : "ids",
                                    .removeSold = [](const List<SaleOrFoodItem>& items) { bag().removeSold(items); },
                                    .refetchAfterLostReply =
                                        [](Scope& owner, std::function<void()> then) {
                                            // After a lost reply nobody knows whether the sale
                                            // took place, so the lists are fetched again instead
                                            // of removing the items here. Marking comes first,
                                            // because only outdated lists are refetched.
                                            bag().markOutdated();
                                            bag().refetchOutdated(owner, std::move(then));
                                        },
                                    .rowLayout = isBooks ? "public/sold_gear" : "public/sold_thing",
                                    .fillRow = isBooks ? fillSellableBookRow : fillSaleRow,
                                    .showDetails = showSellableDetails}};
}

}  // namespace

BagScene::BagScene(int pageIndex) {
    bindBadges(*this, ui, {{"tab3", {Badge::GiftPacks}}});
    setUpPages({makeItemPage(ItemKind::Prop), makeBookPage(), makeItemPage(ItemKind::Gift)}, pageIndex);
    // The other pages and the sale need their items as well, so they are fetched in advance.
    sendAll(*this, asOptional(bag().outdatedRequests()));
}

OwnedPage BagScene::makeItemPage(ItemKind kind) {
    // The records are read from the bag whenever the list asks for them, so a refresh is enough to
    // show changed contents.
    RowList<BagItem>::Options rows{.records = [page = bagKindFor(kind)] { return bag().bagItems(page); },
                                   .layout = "bag/item_row",
                                   .fillRow = fillItemRow,
                                   .onPartTap = {{"useBtn", [this](const BagItem& item) { useOrAskFirst(item); }},
                                                 {"iconSprite", [](const BagItem& item) { showItemInfo(item); }}},
                                   .emptyText = tr("@NothingHere")};
    return makePage(kind, OwnedPage::listAttacher<BagItem>(std::move(rows)));
}

OwnedPage BagScene::makeBookPage() {
    // Feeding, refining and the book's details can all change books, so each of them gets this
    // callback.
    const auto onChanged = [this] { refetch(); };
    RowList<OwnedItem>::Options rows{
        .records = sortedBooks,
        .layout = "bag/book_row",
        .fillRow = fillBookRow,
        .onPartTap = {{"qianghuaBtn", [=, this](const OwnedItem& book) { openBookFeeding(*this, book, onChanged); }},
                      {"jinglianBtn", [=, this](const OwnedItem& book) { openBookRefining(*this, book, onChanged); }},
                      {"iconSprite", [=, this](const OwnedItem& book) { openOwnBookInfo(*this, book, onChanged); }}},
        .emptyText = tr("@NothingHere")};
    return makePage(ItemKind::Book, OwnedPage::listAttacher<OwnedItem>(std::move(rows)));
}

// Most items can be used directly. Some need a confirmation, a choice or a new name first.
void BagScene::useOrAskFirst(const BagItem& item) {
    // The level is checked before the kind of use, so that no popup opens for an item the player
    // can't use yet.
    if (item["level"].toInt() > player().level()) return showToast(tr("@LevelNotEnough"));
    switch (item.useMode()) {
        case BagItem::GiveToHero:
            // Nothing is sent here, because such an item is given away on the other screen.
            return navigator().goToScreen(ScreenId::FavourScreen);
        case BagItem::RenamePlayer:
            open<NewNamePopup>({.onConfirm = [=, this](const std::string& newName) { sendUseItem(item, 1, newName); }});
            return;
        case BagItem::ChooseReward:
        case BagItem::ChooseTreasure:
            return chooseContentThenUse(item);
        case BagItem::UseOneByOne:
            // The pill is the exception among the items used one by one: it is sent only after the
            // question is confirmed.
            if (item.id != meridianPill) return sendUseItem(item, 1);
            open<QuestionPopup>({.text = tr("@ResetJingMai"), .onConfirmed = [=, this] { sendUseItem(item, 1); }});
            return;
        case BagItem::UseDirectly:
            // Only this kind of use reaches the code below, which deals with keys and counts.
            break;
    }

    const Item key = item.requiredKey();
    // An item without a key is limited by its own count, which stands in for the number of keys
    // here. That way the checks below serve both cases.
    const long long keys = key.id ? bag().propOrGiftCount(key.id) : item.count;
    const std::string noKey = key.id ? tr("@NumberNotEnough", key.name()) : "";
    if (keys == 0) return showToast(noKey);
    // With a single key left, the player is asked first.
    if (item.count == 1 && (!key.id || keys > 1)) return sendUseItem(item, 1);
    // With 8 boxes, 3 keys and a limit per use of at least 8, the popup stops at 3 and names the
    // missing key. With 8 keys or more the override stays empty, because the keys aren't what
    // limits the count.
    const long long maxCount = std::min(item.count, Bag::maxCountPerUse);
    open<CountPopup>({.title = item.name(),
                      .text = tr("@HaveTxt", item.count),
                      .maxCount = int(std::min(maxCount, keys)),
                      .maxReachedMessageOverride = keys < maxCount ? noKey : "",
                      .onConfirmed = [=, this](int count) { sendUseItem(item, count); }});
}

void BagScene::chooseContentThenUse(const BagItem& item) {
    // The popup reports an index, so the callback keeps a copy of the same list to turn it into
    // the id of the chosen content.
    const List<ItemStack> contents = item.contentsOrChoices();
    open<ItemChoicePopup>(
        {.title = item.name(),
         .items = contents,
         .iconsGlow = item.useMode() == BagItem::ChooseTreasure,
         .onChosen = [=, this](int index) { sendUseItem(item, 1, std::to_string(contents[std::size_t(index)].id)); }});
}

void BagScene::sendUseItem(const BagItem& item, int count, const std::string& newNameOrContentId) {
    const bool isRenaming = item.useMode() == BagItem::RenamePlayer;
    // The models are updated apart from the scene, and this callback uses nothing of it. The new
    // name is taken from the request, and only a successful renaming stores it.
    const auto updateModels = [=](const Json& reply) {
        applyGains(itemStacksFrom(reply["2"]), reply["1"]);
        if (isRenaming) player().updateStats({.name = newNameOrContentId});
    };
    const auto then = [=, this](const Json& reply) {
        // The list is refreshed before the messages, so it already shows the new counts beneath
        // them. A use that brings nothing gets a toast of its own, except for a renaming, which
        // has its own message.
        refresh();
        if (isRenaming) showToast(tr("@NameSucceed"));
        if (!isRenaming && reply["2"].listSize() == 0) showToast(tr("@ItemUsed"));
        showGains(itemStacksFrom(reply["2"]));
    };
    // The field "name" has two uses, the new name of the player or the id of the chosen content.
    // After a failure the item may have been used or not, so the lists are fetched again.
    send(request::useItem, {{"id", item.id}, {"num", count}, {"name", newNameOrContentId}},
         {.updateModels = updateModels, .then = then, .onFailure = [this](const RequestError&) { refetch(); }});
}

void registerBagScreen(Navigator& navigator) {
    // Pages count from 1 outside and from 0 inside: 2 becomes 1, while 0 becomes 0 and 5 becomes 2
    // because of the clamp.
    const auto pageIndexFrom = [](const Json& page) { return std::clamp(page.toInt(), 1, 3) - 1; };
    const auto fetch = [pageIndexFrom](const Json& page) {
        bag().markOutdated();
        constexpr std::array kinds{ItemKind::Prop, ItemKind::Book, ItemKind::Gift};
        // The order of the kinds has to match the order of the pages in the constructor, otherwise
        // the list of another page would be fetched first.
        return asOptional(outdatedListRequests({kinds[std::size_t(pageIndexFrom(page))]}));
    };
    // The replies aren't needed here, because the pages read their contents from the models.
    const auto build = [pageIndexFrom](const Json& page, const List<Json>&) {
        return std::make_unique<BagScene>(pageIndexFrom(page));
    };
    navigator.add(ScreenId::BagScreen, {.requests = fetch, .build = build});
}
