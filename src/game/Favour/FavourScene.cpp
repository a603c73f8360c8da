/*
 * Shows the famous heroes as pages, one page per entry of `favours().all()`, and keeps
 * `heroIndex_` as the link between the page and the data. `showHero` changes the index, and the
 * other methods look the hero up again through `currentFavour()`. Giving presents sends a request
 * whose reply goes first into the shared `Favours` model. The gain is then shown by comparing the
 * model with a copy taken before the request. If the reply is lost, the whole model is fetched
 * again.
 */
#include "game/Favour/FavourScene.h"

#include <map>

#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/PageView.h"
#include "engine/Picture.h"
#include "game/Core/Navigator.h"
#include "game/Favour/FavourAchievementsScene.h"
#include "game/Favour/FavourHeroPickerScene.h"
#include "net/requests/Skill.h"
#include "ui/ItemIcon.h"
#include "ui/QuestionPopup.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {

constexpr int noPresentsError = 2100003;
// Values of the key "multi" in `request::giveToFamousHero`.
constexpr int giveOne = 2, giveAll = 1;
constexpr double tipIntervalSeconds = 1, slideSeconds = 0.2;
// The figures stand to the right of the middle, because the properties are on the left.
constexpr float figureAspectRatio = 500.f / 460, figureOffset = 46;
// So many reached levels stay visible above the latest one.
constexpr int reachedLevelsInView = 2;
const Point effectPosition{0.5f, 0.36f};

// At the highest level there is no experience to show.
LevelProgress shownProgress(const Favour& hero) {
    // `progress()` reads the table row of the next level, so it is not asked at the highest level.
    return hero.isMaxLevel() ? LevelProgress{hero.level} : hero.progress();
}

}  // namespace

FavourScene::FavourScene(int heroId)
    : BaseScene(
          {.contentLayout = "favour/book", .backgroundPicture = "favour/scene", .showsStaminaInsteadOfMoney = true}),
      figures_(ui.get<PageView>("figures")) {
    const Size pageSize = figures_.size();
    // The figure takes 72% of the page width, or less if its height would leave under 100 units
    // free. A page of 640 x 900 gives min(460.8, 736) = 460.8, and one of 640 x 500 gives
    // min(460.8, 368) = 368.
    const float width = std::min(pageSize.width * 0.72f, (pageSize.height - 100) / figureAspectRatio);
    // The pages are added in the order of `favours().all()`, so a page index is also a hero index.
    // `showHero` depends on this in both directions.
    for (const Favour& favour : favours().all()) {
        auto& page = figures_.addPage(std::make_unique<Node>(pageSize));
        page.addChild(
            std::make_unique<Picture>(favour.hero().largePictureName(), Size{width, width * figureAspectRatio}),
            {.offset = Point{pageSize.width / 2 + figureOffset, pageSize.height / 2 + 20},
             .anchor = Point{0.5f, 0.5f}});
    }
    figures_.onPageChange([this](int hero) { showHero(hero); });

    // Looks up the current hero at each fill, so the same list serves whichever hero is shown. At
    // favour level 3 the bonuses of levels 1 to 3 get the full heart and gold text, and those from
    // level 4 on the empty heart and grey text.
    const auto fillBonusRow = [this](Ui& row, const FavourLevelBonus& bonus) {
        const bool isReached = currentFavour() && currentFavour()->level >= bonus.level;
        row.setPicture("heart", isReached ? "favour/heart" : "favour/heart_empty");
        row.setText("needHeartLabel", std::to_string(bonus.level));
        row.setText(
            "valueLabel",
            propertyText(bonus.propertyId, bonus.value, {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Down}),
            paletteColor(isReached ? "gold" : "grey"));
    };
    const auto currentBonuses = [this] {
        return currentFavour() ? favourLevelBonuses(currentFavour()->heroId) : List<FavourLevelBonus>();
    };
    levelBonusList_.attachTo(
        ui["propertyListView"],
        {.records = currentBonuses, .layout = "favour/property", .fillRow = fillBonusRow, .gap = 0});
    ownedPresentList_.attachTo(
        ui["giftScrollView"],
        {.records = [] { return favours().ownedPresents(); },
         .layout = "favour/gift",
         .fillRow =
             [](Ui& row, const BagItem& present) {
                 row.setIcon("iconSprite", present, {.count = present.count, .showsCountOfOne = true});
                 row.setText("valueLabel",
                             fmt::format("{}+{}", tr("@HeroComunicationIncrease2"), present["price"].toLong()));
             },
         .onRowTap = [this](const BagItem& present) { giveOneOrAllPresents(present.id); },
         .emptyText = errorText(noPresentsError)});

    onTap("popBtn", [this] { togglePropertyPanel(); });
    onTap("heroShowBtn", [this] { openHeroPicker(); });
    onTap("heroTargetBtn",
          [this] { scenes().push(*this, std::make_unique<FavourAchievementsScene>(favours().totalLevels())); });
    onTap("sendAllBtn", [this] { confirmGivingAllPresents(); });
    onTap("onShopBtn", [] { navigator().goToScreen(ScreenId::ShopScreen, 2); });
    onTap("onBattleBtn", [] { navigator().goToScreen(ScreenId::ArenaScreen); });
    // Comes last because it refreshes both lists, which must be attached by then. An unknown hero
    // gives the index -1, which hides the hero's parts.
    showHero(favours().indexOf(heroId));
}

// Checks the index against the list as it is now, because a reload can change its size. The
// pointer leads into the model's own list, so do not keep it across `favours().load()`.
CheckedPointer<const Favour> FavourScene::currentFavour() const {
    return heroIndex_ >= 0 && heroIndex_ < int(favours().all().size()) ? &favours().all()[std::size_t(heroIndex_)]
                                                                       : nullptr;
}

void FavourScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    refresh();
}

void FavourScene::showHero(int heroIndex) {
    heroIndex_ = heroIndex;
    // Without a hero there is no page to turn to. If the page view already shows this page, as
    // after a swipe, it is not turned again.
    if (heroIndex >= 0 && figures_.pageIndex() != heroIndex) figures_.turnToPage(heroIndex, ScrollMotion::Instant);
    refresh();
    // Kept apart from `refresh()`, which also runs when the scene becomes active again and should
    // not move the bonus list then.
    refreshLevelBonusList();
}

void FavourScene::refresh() {
    ownedPresentList_.refresh();
    // The first row can be missing, for example without presents, and then nothing is named for
    // the guide.
    if (Ui* firstPresent = ownedPresentList_.visibleRowUi(0))
        nameForGuide("qunxialu_gift", (*firstPresent)["iconSprite"]);
    ui.setVisible("figures", currentFavour());
    ui.setVisible("nameBoard", currentFavour());
    ui.setVisible("levelBar", currentFavour());
    ui.setVisible("chanceLabel", currentFavour() && !currentFavour()->isMaxLevel());
    // The visibility above is set for both cases. Everything below needs a hero.
    if (!currentFavour()) return;
    const Item hero = currentFavour()->hero();
    ui.setText("heroNameLabel", hero.name(), hero.color());
    ui.setText("lvLabel", std::to_string(currentFavour()->level));
    ui.get<LevelBar>("levelBar").setProgress(shownProgress(*currentFavour()));
    ui.get<RichText>("chanceLabel")
        .setText(parseMarkup(tr("@FavorAndRisk", fmt::format("{:.2f}", currentFavour()->luckyLevelUpChancePercent()))));
}

// Scrolls to the latest reached level, so that the next bonuses are visible below it.
void FavourScene::refreshLevelBonusList() {
    levelBonusList_.refresh(ScrollReset::ToStart);
    // Rows to scroll past the top. At level 7 this is 7 - 1 - 2 = 4, so levels 5 and 6 stay
    // visible above level 7. Up to level 3 the result is not positive and the list stays at its
    // start.
    const int hiddenLevelCount = currentFavour() ? currentFavour()->level - 1 - reachedLevelsInView : 0;
    if (hiddenLevelCount <= 0 || levelBonusList_.rowCount() == 0) return;
    // The list was attached with no gap and one layout for its rows, so dividing the content
    // height by the row count gives one row. The check above rules out a division by zero.
    const float rowHeight = levelBonusList_.listView().content().size().height / float(levelBonusList_.rowCount());
    levelBonusList_.listView().setOffset({0, rowHeight * float(hiddenLevelCount)});
}

void FavourScene::togglePropertyPanel() {
    // The flag changes at once, but the arrow follows when the slide has ended. A panel 300 wide
    // moves to x = -240 when hidden and back to x = 0.
    isPropertyPanelHidden_ = !isPropertyPanelHidden_;
    Node& panel = ui["propNode"];
    const float slideDistance = panel.size().width * 0.8f;
    runAction(panel,
              moveTo(slideSeconds, {isPropertyPanelHidden_ ? -slideDistance : 0, panel.position().y}, Easing::InOut),
              [this] { ui.setPicture("popBtn", isPropertyPanelHidden_ ? "arrow/right" : "arrow/left"); });
}

void FavourScene::openHeroPicker() {
    // The picker returns a hero id, which is turned into an index only when it is chosen. The
    // wrapper keeps the callback from touching this scene after its end.
    const auto onChosen = onlyWhileAlive([this](int heroId) { showHero(favours().indexOf(heroId)); });
    scenes().push(*this, std::make_unique<FavourHeroPickerScene>(
                             currentFavour() ? currentFavour()->group : Favour::Legends, onChosen));
}

void FavourScene::confirmGivingAllPresents() {
    // Checked before the question, so that the player does not confirm a gift of nothing.
    if (favours().ownedPresents().empty()) return showToast(errorText(noPresentsError));
    open<QuestionPopup>({.text = tr("@AutoSendGift", maxFavourLevel()),
                         .onConfirmed = [this] { giveOneOrAllPresents(Favours::allPresentsId); }});
}

void FavourScene::giveOneOrAllPresents(int itemIdOrAllPresentsId) {
    if (!currentFavour()) return showToast(tr("@NoHeroToSend"));
    // Besides sparing a request, this guarantees that `before.progress()` in `showGivingResult`
    // finds a next level.
    if (currentFavour()->isMaxLevel()) return showToast(tr("@HeroComunicationLevelMax"));
    playEffectOnce(*this, figures_, "qunxialu_songli", {.parentAnchor = effectPosition, .zOrder = 10});
    audio().play("u_jianghulu");

    // A copy, because `loadGivingResult` overwrites the hero's entry before `showGivingResult`
    // compares the two. The achievement count is taken now for the same reason.
    const Favour before = *currentFavour();
    const int achievements = reachedAchievementCount(favours().totalLevels());
    List<Json::Entry> values{{"cardId", before.heroId},
                             {"multi", itemIdOrAllPresentsId == Favours::allPresentsId ? giveAll : giveOne}};
    // "itemId" is sent only for a single present. For all presents together, "multi" alone tells
    // the server what to do.
    if (itemIdOrAllPresentsId != Favours::allPresentsId) values.push_back({"itemId", itemIdOrAllPresentsId});
    const auto updateModels = [=](const Json& reply) {
        favours().loadGivingResult(before.heroId, itemIdOrAllPresentsId, reply);
        // A new level brings new bonuses, so the line-up and the stats count as outdated.
        // Experience alone does not change them.
        if (reply["1"]["level"].toInt() > before.level) player().markLineUpAndStatsOutdated();
    };
    const auto then = [=, this](const Json& reply) { showGivingResult(before, achievements, reply); };
    // After a lost reply it is unknown whether the server took the presents, so the state is
    // fetched instead of being worked out here.
    send(request::giveToFamousHero, std::move(values),
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetchFavours(); }});
}

// Shows the gained experience, achievements and properties as one toast after the other.
void FavourScene::showGivingResult(const Favour& before, int achievementCountBefore, const Json& reply) {
    const int level = reply["1"]["level"].toInt();
    if (reply["2"][0].toInt() > 0)
        playEffectOnce(*this, figures_, "jianghulu_songlibaoji", {.parentAnchor = effectPosition, .zOrder = 10});
    List<std::string> tips{tr("@HeroComunicationIncrease", reply["1"]["addExp"])};
    if (reachedAchievementCount(favours().totalLevels()) > achievementCountBefore)
        tips.push_back(tr("@HintAchiveFinished"));
    // One gift can bring several levels, so the bonuses are added up by property. From level 2 to
    // 4, the bonuses of levels 3 and 4 count; if they are 10 and 15 of the same property, one
    // toast shows 25. The map also orders the toasts by property id.
    std::map<int, double> sums;
    for (const FavourLevelBonus& bonus : favourLevelBonuses(before.heroId))
        if (bonus.level > before.level && bonus.level <= level) sums[bonus.propertyId] += bonus.value;
    for (const auto& [property, sum] : sums) tips.push_back(propertyText(property, sum));
    // The first toast comes at once, the second after 1 second, the third after 2. Each callback
    // owns a copy of its text, because `tips` is gone by then.
    for (std::size_t i = 0; i < tips.size(); ++i)
        runAfter(tipIntervalSeconds * double(i), [tip = tips[i]] { showToast(tip, 1); });

    // The player may have turned to another hero while the request was running. Then only the
    // presents, which all heroes share, are refreshed.
    if (!currentFavour() || currentFavour()->heroId != before.heroId) return ownedPresentList_.refresh();
    refresh();
    auto& bar = ui.get<LevelBar>("levelBar");
    // `refresh()` has already set the bar to the new state. It is put back to the old one here to
    // animate the gain, so this must stay after `refresh()`.
    bar.setProgress(before.progress());
    bar.animateTo(shownProgress(*currentFavour()));
    if (level > before.level) refreshLevelBonusList();
}

void FavourScene::refetchFavours() {
    fetchUntilSuccessful(*this, request::famousHeroes, {}, [this](const Json& reply) {
        favours().load(reply);
        refresh();
        refreshLevelBonusList();
    });
}

void registerFavourScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        const auto updateModels = [](const Json& reply) { favours().load(reply); };
        return List<Request>{{request::famousHeroes, {}, {.updateModels = updateModels}}};
    };
    // The default hero is read while building, when the reply to the request above is expected to
    // be in the model.
    const auto build = [](const Json& heroId, const List<Json>&) {
        return std::make_unique<FavourScene>(heroId.toInt(favours().firstShownHeroId()));
    };
    navigator.add(ScreenId::FavourScreen, {.sufficientFeatures = {Feature::Favour}, .requests = fetch, .build = build});
}
