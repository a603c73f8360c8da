#include "game/Bag/BagScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Bag/BagRows.h"
#include "game/Core/Navigator.h"
#include "game/Player/Bag.h"
#include "game/Player/FullBags.h"
#include "game/Player/Gains.h"
#include "game/Setting/RenameBox.h"
#include "game/Skill/Books.h"
#include "net/requests/Bag.h"
#include "net/requests/Skill.h"
#include "ui/Ask.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/ChooseBox.h"
#include "ui/CountBox.h"
#include "ui/ItemInfo.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int meridianPill = 58;  // closes all that are open

// Small gains such as stamina come without a kind: they are only told. Things are shown.
void showGains(List<Reward> gains) {
    List<std::string> told;
    for (const Reward& gain : gains)
        if (int(gain.kind) == 0) told.push_back(fmt::format("{} {}", gain.count, Thing::item(gain.id).name()));
    std::erase_if(gains, [](const Reward& gain) { return int(gain.kind) == 0; });
    if (gains.empty() && !told.empty()) toast(fmt::format("{}{}", tr("@Get"), fmt::join(told, "，")));
    showRewards(gains);
}

// Those that only feed others come last.
List<Owned> booksInOrder() {
    List<Owned> books = player().books().all();
    std::ranges::stable_partition(books, std::not_fn(onlyFeedsOthers));
    return books;
}

void lookAt(const Ware& ware) {
    const Maybe<const Owned> book = ware.kind == ITEM_TYPE::wuxue ? player().books().find(ware.object) : nullptr;
    book ? showInfo(*book) : showInfo(ware);
}

OwnedPage pageOf(ITEM_TYPE kind, std::function<RowListBase(Node&)> rows) {
    const BAG_TYPE page = bagOf(kind);
    const bool isBooks = page == BAG_TYPE::wuxue;
    return {.title = bagName(page),
            .rows = std::move(rows),
            .outdated = [kind] { return outdated({kind}); },
            .held = [page] { return bag().held(page); },
            .bag = page,
            .sale = Sale{.title = bagName(page),
                         .none = tr(isBooks ? "@OneKungfu" : "@OneProp"),
                         .wares = [page] { return bag().wares(page); },
                         .any = [page] { return !bag().wares(page, 1).empty(); },
                         .request = isBooks ? request::sellBooks : request::sellItems,
                         .key = isBooks ? "cids" : "ids",
                         .sold = [](const List<Ware>& wares) { bag().sold(wares); },
                         .ask =
                             [](Scope& asking, std::function<void()> then) {
                                 bag().outdate();
                                 bag().renew(asking, std::move(then));
                             },
                         .layout = isBooks ? "public/sold_gear" : "public/sold_thing",
                         .bind = isBooks ? bindSoldBook : bindWare,
                         .look = lookAt}};
}

}  // namespace

BagScene::BagScene(int page) {
    showBadges(*this, ui, {{"tab3", {Badge::GiftPacks}}});
    setPages({things(ITEM_TYPE::daoju), books(), things(ITEM_TYPE::lipin)}, page);
    sendAll(*this, optional(bag().questions()));  // for those who sell, or turn the page
}

OwnedPage BagScene::things(ITEM_TYPE kind) {
    RowList<Item>::Rows rows{.rows = [page = bagOf(kind)] { return bag().items(page); },
                             .layout = "bag/item_row",
                             .bind = bindItem,
                             .touch = {{"useBtn", [this](const Item& item) { use(item); }},
                                       {"iconSprite", [](const Item& item) { showInfo(item); }}},
                             .empty = tr("@NothingHere")};
    return pageOf(kind, OwnedPage::listOf<Item>(std::move(rows)));
}

OwnedPage BagScene::books() {
    const auto changed = [this] { renew(); };
    RowList<Owned>::Rows rows{
        .rows = booksInOrder,
        .layout = "bag/book_row",
        .bind = bindBook,
        .touch = {{"qianghuaBtn", [=, this](const Owned& book) { strengthenBook(*this, book, changed); }},
                  {"jinglianBtn", [=, this](const Owned& book) { refineBook(*this, book, changed); }},
                  {"iconSprite", [=, this](const Owned& book) { showBook(*this, book, changed); }}},
        .empty = tr("@NothingHere")};
    return pageOf(ITEM_TYPE::wuxue, OwnedPage::listOf<Owned>(std::move(rows)));
}

// Most things are used up; some ask for something first.
void BagScene::use(const Item& item) {
    if (item["level"].toInt() > player().level()) return toast(tr("@LevelNotEnough"));
    switch (item.use()) {
        case Item::ToGive:
            return navigator().changeState(GAME_STATE::STATE_JIANGHULU);
        case Item::ToRename:
            open<RenameBox>({.done = [=, this](const std::string& name) { use(item, 1, name); }});
            return;
        case Item::ToChoose:
        case Item::ToChooseTreasure:
            return chooseFrom(item);
        case Item::OneByOne:
            if (item.id != meridianPill) return use(item, 1);
            open<Ask>({.text = tr("@ResetJingMai"), .yes = [=, this] { use(item, 1); }});
            return;
        case Item::Plainly:
            break;
    }

    const Thing key = item.key();
    const long long keys = key.id ? bag().count(key.id) : item.count;
    const std::string noKey = key.id ? tr("@NumberNotEnough", key.name()) : "";
    if (keys == 0) return toast(noKey);
    if (item.count == 1 && (!key.id || keys > 1)) return use(item, 1);  // the last key is not spent without a question
    const long long most = std::min(item.count, Bag::mostAtOnce);
    open<CountBox>({.title = item.name(),
                    .text = tr("@HaveTxt", item.count),
                    .most = int(std::min(most, keys)),
                    .full = keys < most ? noKey : "",
                    .done = [=, this](int count) { use(item, count); }});
}

void BagScene::chooseFrom(const Item& item) {
    const List<Reward> things = item.contents();
    open<ChooseBox>({.title = item.name(),
                     .things = things,
                     .glow = item.use() == Item::ToChooseTreasure,
                     .done = [=, this](int place) { use(item, 1, std::to_string(things[std::size_t(place)].id)); }});
}

void BagScene::use(const Item& item, int count, const std::string& name) {
    const bool renames = item.use() == Item::ToRename;
    const auto keep = [=](const Value& reply) {
        won(rewardsFrom(reply["2"]), reply["1"]);
        if (renames) player().set({.name = name});
    };
    const auto then = [=, this](const Value& reply) {
        refresh();
        if (renames) toast(tr("@NameSucceed"));
        if (!renames && reply["2"].size() == 0) toast(tr("@ItemUsed"));
        showGains(rewardsFrom(reply["2"]));
    };
    send(request::useItem, {{"id", item.id}, {"num", count}, {"name", name}},
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
}

void addBagScreens(Navigator& navigator) {
    setMakeRoom(resolveFullBags);
    const auto first = [](const Value& page) { return std::clamp(page.toInt(), 1, 3) - 1; };
    const auto fetch = [first](const Value& page) {
        bag().outdate();
        constexpr std::array kinds{ITEM_TYPE::daoju, ITEM_TYPE::wuxue, ITEM_TYPE::lipin};
        return optional(outdated({kinds[std::size_t(first(page))]}));
    };
    const auto build = [first](const Value& page, const List<Value>&) {
        return std::make_unique<BagScene>(first(page));
    };
    navigator.add(GAME_STATE::STATE_BEIBAO, {.fetch = fetch, .build = build});
}
