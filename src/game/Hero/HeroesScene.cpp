/*
 * Builds a scene with two pages, the player's heroes and the souls that combine into heroes, and
 * registers it with the navigator. The navigator first runs the requests for the hero list and
 * then builds the scene. Taps in a hero's row lead to the details, to feeding or to advancement,
 * and closing the details or advancement popup fetches the data again, because the hero may have
 * changed there.
 */
#include "game/Hero/HeroesScene.h"

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Hero/HeroAdvancementPopup.h"
#include "game/Hero/HeroFeedingScene.h"
#include "game/Hero/HeroPopup.h"
#include "game/Hero/HeroRows.h"
#include "game/Hero/Heroes.h"
#include "net/Refetch.h"
#include "net/requests/Hero.h"
#include "ui/Badges.h"
#include "ui/FeatureLock.h"
#include "ui/ItemInfo.h"
#include "ui/Prefetch.h"
#include "ui/Toast.h"

namespace {

constexpr int inBattleError = 800017, nothingToSellError = 200023;
constexpr int bagFullMessage = 2;

// Takes the general sale page for owned items and replaces only the row layout and the function
// that fills it, so that a row looks like a hero with a price.
SalePageOptions saleOfHeroes() {
    SalePageOptions sale = ownedItemSalePageOptions(ItemKind::Hero, errorText(nothingToSellError), sellableHeroes,
                                                    request::sellHeroes, "cids");
    sale.rowLayout = "hero/sell_row";
    sale.fillRow = fillSellableHeroRow;
    return sale;
}

}  // namespace

HeroesScene::HeroesScene(int pageIndex) {
    bindBadges(*this, ui, {{"tab2", {Badge::Heroes}}});
    // The order of the pages fixes their indices: heroes are 0 and souls are 1. The builder at the
    // end of the file relies on it.
    setUpPages({makeHeroPage(), makeFragmentPage({.fragmentKind = ItemKind::Soul,
                                                  .pageTitle = tr("@canhun"),
                                                  .combineButtonText = tr("@RecruitHero"),
                                                  .combinedMessage = tr("@HeroCompoundSucceed"),
                                                  .noRoomMessage = messageText(bagFullMessage),
                                                  .combinableCountBadge = Badge::Heroes})},
               pageIndex);
}

OwnedPage HeroesScene::makeHeroPage() {
    const auto showDetails = [this](const OwnedItem& hero) {
        // No replace callback is passed, so the popup opened from this list has no button for
        // replacing the hero in the line-up.
        open<HeroPopup>({.heroInstanceId = hero.instanceId}).setCloseHandler([this] { refetch(); });
    };
    // The records are read from the player's heroes on each call, so a refreshed list shows the
    // present state and order.
    RowList<OwnedItem>::Options rows{
        .records = [] { return sortedByPriority(player().heroes().all()); },
        .layout = "hero/row",
        .fillRow = fillHeroRow,
        .onPartTap = {{"jinjieBtn", [this](const OwnedItem& hero) { checkThenOpenAdvancement(hero); }},
                      {"qianghuaBtn", [this](const OwnedItem& hero) { checkThenOpenFeeding(hero); }},
                      {"battleBtn", [](const OwnedItem&) { showToast(errorText(inBattleError)); }},
                      {"iconSprite", showDetails}}};
    return {.title = tr("@Hero"),
            .attachList = OwnedPage::listAttacher<OwnedItem>(std::move(rows)),
            .outdatedRequests = [] { return outdatedListRequests({ItemKind::Hero}); },
            .usedCapacity = [] { return int(player().heroes().all().size()); },
            .bagKind = BagKind::Hero,
            .sale = saleOfHeroes(),
            .onRefreshed =
                [this] {
                    // There may be no first row, for example when the player has no heroes to
                    // list. The guide's names are then not set.
                    if (Ui* first = rowList().visibleRowUi(0)) {
                        nameForGuide("herolist_zhujue_jinjie_btn", (*first)["jinjieBtn"]);
                        nameForGuide("herolist_zhujue_head_btn", (*first)["iconSprite"]);
                    }
                }};
}

void HeroesScene::checkThenOpenFeeding(const OwnedItem& hero) {
    hero.level < player().level() ? openHeroFeedingScene(*this, hero.instanceId) : showToast(tr("@MCisGod"));
}

void HeroesScene::checkThenOpenAdvancement(const OwnedItem& hero) {
    if (checkAccess(Feature::HeroAdvancement))
        open<HeroAdvancementPopup>(hero.instanceId).setCloseHandler([this] { refetch(); });
}

void registerHeroesScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        // The list must be marked before the next line asks for outdated lists, or heroes that
        // were fetched earlier could be left out.
        player().heroes().markOutdated();
        return asOptional(outdatedListRequests({ItemKind::Hero}));
    };
    const auto build = [](const Json& page, const List<Json>&) {
        // Page number 2 becomes index 1. Any other argument opens the heroes at index 0.
        return std::make_unique<HeroesScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(ScreenId::HeroesScreen, {.requests = fetch, .build = build});
}
