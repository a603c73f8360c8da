#include "game/Bag/BagScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Bag/BookRow.h"
#include "game/Bag/ChooseBox.h"
#include "game/Bag/FullBags.h"
#include "game/Bag/RenameBox.h"
#include "game/Bag/SellBox.h"
#include "game/Core/Navigator.h"
#include "net/requests/Account.h"
#include "net/requests/Bag.h"
#include "ui/CountBox.h"
#include "ui/ItemInfo.h"
#include "ui/Jumps.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr long long mostAtOnce = 50;

void bindItem(Ui& row, const Item& item) {
    row.icon("iconSprite", item, {.count = item.count});
    row.text("nameLabel", item.name(), item.color());
    row.text("descLabel", item.describe());
    row.show("useBtn", item.kind == ITEM_TYPE::daoju || item.kind == ITEM_TYPE::lipin);
    const bool opens = item.key().id > 0;
    row.text("useBtn", tr(opens ? "@OpenIt" : "@Use"));
    row.picture("useBtn", opens ? "button/lacquer" : "button/jade");
}

// Small gains such as stamina come without a kind: they are only told. Things are shown.
void showGains(std::vector<Reward> gains) {
    std::string told;
    for (const Reward& gain : gains)
        if (int(gain.kind) == 0) told += fmt::format("{}{} ", Thing::item(gain.id).name(), countText(gain.count));
    std::erase_if(gains, [](const Reward& gain) { return int(gain.kind) == 0; });
    if (gains.empty() && !told.empty()) toast(tr("@Get") + told);
    showRewards(gains);
}

std::vector<Owned> booksInOrder() {
    std::vector<Owned> books = player().books().all();
    std::ranges::stable_partition(books, std::not_fn(onlyFeedsOthers));
    return books;
}

// The popups for these two come with the martial arts.
void strengthen(const Owned& book) {
    const int most = table("data_shangxiansheding_shangxiansheding").find(4)["level"].toInt();
    toast(tr(book.level >= most ? "@KungfuMax" : "@OpenSoon"));
}
void refine(const Owned&) {
    if (mayOpen(OPENCHECK_TYPE::NeiWaiGong_JingLian)) toast(tr("@OpenSoon"));
}

}  // namespace

BagScene::BagScene(int page) : BaseScene({.content = "bag/bag"}) {
    tabs({"tab1", "tab2", "tab3"}, [this](int tab) { show(tab); });
    tabs().mark(page);
    show(page);
    onTap("extendBtn", [this] { extendBag(page_, guard([this] { refresh(); })); });
    onTap("sellBtn", [this] { open<SellBox>({.page = page_}).onClosed([this] { refresh(); }); });
}

void BagScene::show(int page) {
    page_ = Bag::pages[page];
    if (page_ == BAG_TYPE::wuxue)
        books_.open(ui["listView"], {.rows = booksInOrder,
                                     .layout = "bag/book_row",
                                     .bind = bindBook,
                                     .touch = {{"qianghuaBtn", strengthen},
                                               {"jinglianBtn", refine},
                                               {"iconSprite", [](const Owned& book) { showInfo(book); }}}});
    else
        items_.open(ui["listView"], {.rows = [this] { return bag().items(page_); },
                                     .layout = "bag/item_row",
                                     .bind = bindItem,
                                     .touch = {{"useBtn", [this](const Item& item) { use(item); }},
                                               {"iconSprite", [](const Item& item) { showInfo(item); }}}});
    refresh();
}

void BagScene::refresh() {
    page_ == BAG_TYPE::wuxue ? books_.refresh() : items_.refresh();
    ui.text("curNumLabel", std::to_string(bag().held(page_)));
    ui.text("maxNumLabel", fmt::format("/ {}", bag().room(page_).places));
    ui.enable("sellBtn", !bag().wares(page_).empty());
}

// Most things are used up; some ask for something first.
void BagScene::use(const Item& item) {
    if (item["level"].toInt() > player().level()) return toast(tr("@LevelNotEnough"));
    if (BAG_TYPE(item["bag"].toInt()) == BAG_TYPE::lipin) return navigator().changeState(GAME_STATE::STATE_JIANGHULU);
    switch (item.use()) {
        case Item::ToRename:
            open<RenameBox>({.done = [=, this](const std::string& name) { use(item, 1, name); }});
            return;
        case Item::ToChoose:
        case Item::ToChooseTreasure:
            open<ChooseBox>({.from = item, .done = [=, this](int id) { use(item, 1, std::to_string(id)); }});
            return;
        case Item::OneByOne:
            return use(item, 1);
        case Item::Plainly:
            break;
    }

    const Thing key = item.key();
    const long long keys = key.id ? bag().count(key.id) : item.count;
    const std::string noKey = key.id ? tr("@NumberNotEnough", key.name()) : "";
    if (keys == 0) return toast(noKey);
    if (item.count == 1 && (!key.id || keys > 1)) return use(item, 1);  // the last key is not spent without a question
    open<CountBox>({.title = item.name(),
                    .text = tr("@HaveTxt", item.count),
                    .most = int(std::min({item.count, keys, mostAtOnce})),
                    .full = keys < item.count ? noKey : "",
                    .done = [=, this](int count) { use(item, count); }});
}

void BagScene::use(const Item& item, int count, const std::string& name) {
    const bool renames = item.use() == Item::ToRename;
    const auto keep = [=](const Value& reply) {
        if (reply["5"].toBool()) return;  // a bag is full, and nothing was used
        bag().load(reply["1"]);
        player().setMoney({.gold = reply["3"], .silver = reply["4"]});
        if (renames) player().set({.name = name});
    };
    const auto then = [=, this](const Value& reply) {
        if (reply["5"].toBool()) return resolveFullBags(reply["6"], guard([=, this] { use(item, count, name); }));
        refresh();
        if (renames) toast(tr("@NameSucceed"));
        showGains(rewardsFrom(reply["2"]));
        send(request::playerInfo, {}, {.keep = [](const Value& info) { player().loadInfo(info); }, .quiet = true});
    };
    send(request::useItem, {{"id", item.id}, {"num", count}, {"name", name}}, {.keep = keep, .then = then});
}

void addBagScreens(Navigator& navigator) {
    const auto into = [](BAG_TYPE page) {
        return Answer{.keep = [page](const Value& reply) { bag().load(page, reply); }};
    };
    const auto fetch = [=](const Value&) -> std::vector<Question> {
        return {{request::bookList, {}, into(BAG_TYPE::wuxue)},
                {request::itemList, {}, into(BAG_TYPE::daoju)},
                {request::giftList, {}, into(BAG_TYPE::lipin)}};
    };
    const auto build = [](const Value& page, const std::vector<Value>&) {
        return std::make_unique<BagScene>(std::clamp(page.toInt(), 1, 3) - 1);
    };
    navigator.add(GAME_STATE::STATE_BEIBAO, {.fetch = fetch, .build = build});
}
