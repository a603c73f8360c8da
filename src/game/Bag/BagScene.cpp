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

constexpr int mostAtOnce = 50;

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
void showGains(const Value& gains) {
    std::vector<Reward> things = rewardsFrom(gains);
    std::string told;
    for (const Reward& gain : things)
        if (int(gain.kind) == 0) told += fmt::format("{}{} ", Thing::item(gain.id).name(), countText(gain.count));
    std::erase_if(things, [](const Reward& gain) { return int(gain.kind) == 0; });
    if (things.empty() && !told.empty()) toast(tr("@Get") + told);
    showRewards(things);
}

}  // namespace

BagScene::BagScene(BAG_TYPE page) : BaseScene({.content = "bag/bag"}) {
    const auto first = std::ranges::find(Bag::pages, page) - Bag::pages;
    tabs({"tab1", "tab2", "tab3"}, [this](int tab) { show(Bag::pages[tab]); }, int(first));
    onTap("extendBtn", [this] { extendBag(page_, guard([this] { refresh(); })); });
    onTap("sellBtn", [this] { open<SellBox>({.page = page_}).onClosed([this] { refresh(); }); });
    show(page);
}

void BagScene::show(BAG_TYPE page) {
    page_ = page;
    if (page == BAG_TYPE::wuxue)
        books_.open(ui["listView"], {
            .rows = [] { return player().books().all(); },
            .layout = "bag/book_row",
            .bind = bindBook,
            .touch = {{"qianghuaBtn", [this](const Owned& book) { strengthen(book); }},
                      {"jinglianBtn", [this](const Owned& book) { refine(book); }},
                      {"iconSprite", [](const Owned& book) { showInfo(book); }}},
        });
    else
        items_.open(ui["listView"], {
            .rows = [this] { return bag().items(page_); },
            .layout = "bag/item_row",
            .bind = bindItem,
            .touch = {{"useBtn", [this](const Item& item) { use(item); }},
                      {"iconSprite", [](const Item& item) { showInfo(item); }}},
        });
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
                    .most = int(std::min({item.count, keys, (long long)mostAtOnce})),
                    .full = keys < item.count ? noKey : "",
                    .done = [=, this](int count) { use(item, count); }});
}

void BagScene::use(const Item& item, int count, const std::string& name) {
    send(request::useItem, {{"id", item.id}, {"num", count}, {"name", name}}, {
        .keep = [=](const Value& reply) {
            if (reply["5"].toBool()) return;  // nothing was used
            if (item.use() == Item::ToRename) player().set({.name = name});
            bag().load(reply["1"]);
            player().setMoney({.gold = reply["3"], .silver = reply["4"]});
        },
        .then = [=, this](const Value& reply) {
            if (reply["5"].toBool()) return resolveFullBags(reply["6"], guard([=, this] { use(item, count, name); }));
            if (item.use() == Item::ToRename) toast(tr("@NameSucceed"));
            refresh();
            showGains(reply["2"]);
            send(request::playerInfo, {}, {.keep = [](const Value& info) { player().loadInfo(info); }, .quiet = true});
        },
    });
}

void BagScene::strengthen(const Owned& book) {
    const int most = table("data_shangxiansheding_shangxiansheding").find(4)["level"].toInt();
    toast(tr(book.level >= most ? "@KungfuMax" : "@OpenSoon"));
}

void BagScene::refine(const Owned&) {
    if (mayOpen(OPENCHECK_TYPE::NeiWaiGong_JingLian)) toast(tr("@OpenSoon"));
}

void addBagScreens(Navigator& navigator) {
    const auto keep = [](BAG_TYPE page) {
        return Answer{.keep = [page](const Value& reply) { bag().load(page, reply); }};
    };
    navigator.add(GAME_STATE::STATE_BEIBAO, {
        .fetch = [=](const Value&) -> std::vector<Question> {
            return {{request::bookList, {}, keep(BAG_TYPE::wuxue)},
                    {request::itemList, {}, keep(BAG_TYPE::daoju)},
                    {request::giftList, {}, keep(BAG_TYPE::lipin)}};
        },
        .build = [](const Value& page, const std::vector<Value>&) {
            return std::make_unique<BagScene>(Bag::pages[std::clamp(page.toInt(), 1, 3) - 1]);
        },
    });
}
