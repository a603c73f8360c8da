#include "game/Hero/HeroesScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Bag/FullBags.h"
#include "game/Campaign/WhereToGet.h"
#include "game/Core/Heart.h"
#include "game/Core/Navigator.h"
#include "game/Hero/Advancement.h"
#include "game/Hero/Feeding.h"
#include "game/Hero/HeroBox.h"
#include "game/Hero/HeroRows.h"
#include "game/Hero/Heroes.h"
#include "net/Renew.h"
#include "net/requests/Bag.h"
#include "net/requests/Hero.h"
#include "ui/Badges.h"
#include "ui/ItemInfo.h"
#include "ui/Jumps.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int inBattle = 800017, noneToSell = 200023;
constexpr int bagFull = 2;  // a message

void renewHeroes(Scope& asking, std::function<void()> then) {
    renew(asking, {ITEM_TYPE::xiake}, std::move(then));
}

Sale saleOfHeroes() {
    return {.title = tr("@Hero"),
            .none = errorText(noneToSell),
            .wares = heroesToSell,
            .request = request::sellHeroes,
            .key = "cids",
            .sold =
                [](const std::vector<Ware>& wares) {
                    for (const Ware& ware : wares) player().heroes().remove(ware.object);
                },
            .ask =
                [](Scope& asking, std::function<void()> then) {
                    player().heroes().outdate();
                    renewHeroes(asking, std::move(then));
                },
            .byStars = true,
            .layout = "hero/sell_row",
            .bind = bindSoldHero,
            .look = [](const Ware& hero) { showInfo(static_cast<const Thing&>(hero)); },
            .income =
                [](const Value& reply) {
                    return Sale::Income{reply["1"][0], reply["1"][1]};
                }};
}

}  // namespace

HeroesScene::HeroesScene(int page) {
    showBadges(*this, ui, {{"tab2", {Badge::Heroes}}});
    setPages({heroes(), souls()}, page);
}

OwnedPage HeroesScene::heroes() {
    const auto look = [this](const Owned& hero) { open<HeroBox>({.hero = hero.object}).onClosed([this] { renew(); }); };
    RowList<Owned>::Rows rows{.rows = heroesInOrder,
                              .layout = "hero/row",
                              .bind = bindHero,
                              .touch = {{"jinjieBtn", [this](const Owned& hero) { advance(hero); }},
                                        {"qianghuaBtn", [this](const Owned& hero) { strengthen(hero); }},
                                        {"battleBtn", [](const Owned&) { toast(errorText(inBattle)); }},
                                        {"iconSprite", look}}};
    return {.title = tr("@Hero"),
            .rows = OwnedPage::listOf<Owned>(std::move(rows)),
            .renew = renewHeroes,
            .held = [] { return int(player().heroes().all().size()); },
            .bag = BAG_TYPE::xiake,
            .sale = saleOfHeroes()};
}

OwnedPage HeroesScene::souls() {
    const auto look = [](const Item& soul) { showInfo(soul, {.held = soul.count}); };
    RowList<Item>::Rows rows{.rows = [] { return player().items(BAG_TYPE::canhun).fragments(); },
                             .layout = "hero/soul_row",
                             .bind = bindSoul,
                             .touch = {{"checkBtn", [this](const Item& soul) { open<WhereToGet>({.part = soul}); }},
                                       {"hechengBtn", [this](const Item& soul) { recruit(soul); }},
                                       {"iconSprite", look}},
                             .empty = tr("@NothingHere")};
    return {.title = tr("@canhun"),
            .rows = OwnedPage::listOf<Item>(std::move(rows)),
            .renew = [](Scope& asking, auto then) { ::renew(asking, {ITEM_TYPE::canhun}, std::move(then)); }};
}

void HeroesScene::refresh() {
    OwnedScene::refresh();
    if (page() == 1) {
        const std::vector<Item>& souls = player().items(BAG_TYPE::canhun).all();
        player().setBadge(Badge::Heroes, int(std::ranges::count_if(souls, &Item::complete)));
    } else if (Ui* first = list().rowUi(0)) {
        guide("herolist_zhujue_jinjie_btn", (*first)["jinjieBtn"]);
        guide("herolist_zhujue_head_btn", (*first)["iconSprite"]);
    }
}

void HeroesScene::strengthen(const Owned& hero) {
    hero.level < player().level() ? openFeeding(hero.object) : toast(tr("@MCisGod"));
}

void HeroesScene::advance(const Owned& hero) {
    if (mayOpen(OPENCHECK_TYPE::XiaKe_JinJie)) open<Advancement>({.hero = hero.object}).onClosed([this] { renew(); });
}

void HeroesScene::recruit(const Item& soul) {
    const auto keep = [soul](const Value& reply) {
        if (reply["5"].toBool() || reply["3"].toBool()) return;
        player().items(BAG_TYPE::canhun).add(soul.id, -soul.needed());
        player().heroes().outdate();
    };
    const auto then = [=, this](const Value& reply) {
        if (reply["5"].toBool()) return toast(table("data_message_message").find(bagFull)["text"].toString());
        if (reply["3"].toBool()) return resolveFullBags(reply["4"], guard([=, this] { renew(); }));
        renew();
        showRewards({{soul.whole(), 1}}, tr("@HeroCompoundSucceed"));
    };
    const auto failed = [this](const Refusal&) {
        player().items(BAG_TYPE::canhun).outdate();
        player().heroes().outdate();
        renew();
    };
    send(request::useItem, {{"id", soul.id}, {"num", std::to_string(soul.needed())}},
         {.keep = keep, .then = then, .failed = failed});
}

void addHeroScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        player().heroes().outdate();
        return outdated({ITEM_TYPE::xiake});
    };
    const auto build = [](const Value& page, const std::vector<Value>&) {
        return std::make_unique<HeroesScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(GAME_STATE::STATE_XIAKE, {.fetch = fetch, .build = build});
}
