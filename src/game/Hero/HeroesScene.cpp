#include "game/Hero/HeroesScene.h"

#include "data/Player.h"
#include "data/Rank.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Hero/Advancement.h"
#include "game/Hero/Feeding.h"
#include "game/Hero/HeroBox.h"
#include "game/Hero/HeroRows.h"
#include "game/Hero/Heroes.h"
#include "net/Renew.h"
#include "net/requests/Hero.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/ItemInfo.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

constexpr int inBattle = 800017, noneToSell = 200023;
constexpr int bagFull = 2;  // a message

Sale saleOfHeroes() {
    Sale sale = saleOf(ITEM_TYPE::xiake, errorText(noneToSell), heroesToSell, request::sellHeroes, "cids");
    sale.layout = "hero/sell_row";
    sale.bind = bindSoldHero;
    return sale;
}

}  // namespace

HeroesScene::HeroesScene(int page) {
    showBadges(*this, ui, {{"tab2", {Badge::Heroes}}});
    setPages({heroes(), fragmentPage({.kind = ITEM_TYPE::canhun,
                                      .title = tr("@canhun"),
                                      .compound = tr("@RecruitHero"),
                                      .made = tr("@HeroCompoundSucceed"),
                                      .full = messageText(bagFull),
                                      .badge = Badge::Heroes})},
             page);
}

OwnedPage HeroesScene::heroes() {
    const auto look = [this](const Owned& hero) { open<HeroBox>({.hero = hero.object}).onClosed([this] { renew(); }); };
    RowList<Owned>::Rows rows{.rows = [] { return ranked(player().heroes().all()); },
                              .layout = "hero/row",
                              .bind = bindHero,
                              .touch = {{"jinjieBtn", [this](const Owned& hero) { advance(hero); }},
                                        {"qianghuaBtn", [this](const Owned& hero) { strengthen(hero); }},
                                        {"battleBtn", [](const Owned&) { toast(errorText(inBattle)); }},
                                        {"iconSprite", look}}};
    return {.title = tr("@Hero"),
            .rows = OwnedPage::listOf<Owned>(std::move(rows)),
            .outdated = [] { return outdated({ITEM_TYPE::xiake}); },
            .held = [] { return int(player().heroes().all().size()); },
            .bag = BAG_TYPE::xiake,
            .sale = saleOfHeroes(),
            .shown =
                [this] {
                    if (Ui* first = list().rowUi(0)) {
                        guide("herolist_zhujue_jinjie_btn", (*first)["jinjieBtn"]);
                        guide("herolist_zhujue_head_btn", (*first)["iconSprite"]);
                    }
                }};
}

void HeroesScene::strengthen(const Owned& hero) {
    hero.level < player().level() ? openFeeding(*this, hero.object) : toast(tr("@MCisGod"));
}

void HeroesScene::advance(const Owned& hero) {
    if (mayOpen(OPENCHECK_TYPE::XiaKe_JinJie)) open<Advancement>({.hero = hero.object}).onClosed([this] { renew(); });
}

void addHeroScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        player().heroes().outdate();
        return optional(outdated({ITEM_TYPE::xiake}));
    };
    const auto build = [](const Value& page, const List<Value>&) {
        return std::make_unique<HeroesScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(GAME_STATE::STATE_XIAKE, {.fetch = fetch, .build = build});
}
