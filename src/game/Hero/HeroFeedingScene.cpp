/*
 * Raises a hero's level on two pages, one that uses up other heroes and one that uses up essence.
 * Each page asks the server for a preview, shows it and keeps the record, whose costs and levels
 * are checked before anything is sent. After a successful feeding the stored heroes are updated,
 * the values run up, and the next preview follows. The pages share the card, the level bar, the
 * list of changes and the two scopes `previewRequests_` and `growthAnimations_`, so a new preview
 * or a change of pages has to cancel what is still pending there.
 */
#include "game/Hero/HeroFeedingScene.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Hero/Heroes.h"
#include "game/Owned/FoodSelection.h"
#include "game/Owned/Growth.h"
#include "game/Owned/ItemPickerPopup.h"
#include "net/Refetch.h"
#include "net/requests/Hero.h"
#include "ui/Celebration.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/LevelBar.h"
#include "ui/Toast.h"

namespace {

// From this height on, the layout with the larger picture fits.
constexpr float tallLayoutHeight = 640;
// The wait in `playFeeding` before the next preview is shown. It has to cover both the effect and
// the running up of the values, or the preview would cut them short.
constexpr double growthSeconds = 2.5;
constexpr int noFoodError = 200021, noEssenceError = 200022, playerLevelError = 200020;

// Returns the experience that the given level takes. The reply holds this value only for the level that the hero would
// reach.
double experienceOfWholeLevel(const Json& hero, int level) {
    // The `exp` column has one entry for each star count from 1 to 6. Three stars read index 2.
    // The clamp keeps other values inside the list: 0 stars read index 0, and 7 read index 5.
    return table("data_carden_carden").find(level)["exp"][std::clamp(hero["star"].toInt(), 1, 6) - 1].toDouble();
}

// Reads the `cur` fields, which describe the hero before the feeding, while `progressAfter` reads
// `lv`, `exp` and `limit`.
LevelProgress progressBefore(const Json& hero) {
    const int level = hero["curLv"].toInt();
    return {level, hero["curExp"].toDouble(), experienceOfWholeLevel(hero, level)};
}

// The reply lacks the hero's experience within the present level, so the client's own value is used.
LevelProgress essenceProgress(const InstanceId& heroInstanceId, const Json& hero) {
    // In an essence record the present level is in `lv`. It is copied to `curLv` so that
    // `progressBefore` can be used: with `lv` 12 and 300 stored experience, the bar starts at
    // level 12 with 300. A hero who isn't stored starts at 0.
    const CheckedPointer<const OwnedItem> known = player().heroes().find(heroInstanceId);
    return progressBefore(hero.with({{"curLv", hero["lv"]}, {"curExp", known ? known->experienceSinceLevelUp : 0}}));
}

LevelProgress progressAfter(const Json& hero) {
    return {hero["lv"].toInt(), hero["exp"].toDouble(), hero["limit"].toDouble()};
}

}  // namespace

HeroFeedingScene::HeroFeedingScene(InstanceId heroInstanceId)
    : BaseScene({.contentLayout = "hero/feeding"}), heroInstanceId_(std::move(heroInstanceId)) {
    Node& heroArea = ui["heroPlace"];
    // The choice depends on the height of this area, not of the screen: 639 takes "hero/fed", 640
    // takes "hero/fed_tall".
    addLayout(heroArea.size().height < tallLayoutHeight ? "hero/fed" : "hero/fed_tall", heroArea);
    // If no hero can serve as food, the scene starts on the essence page.
    const int firstPageIndex = heroFoodFor(heroInstanceId_).empty() ? EssencePage : FoodPage;
    setUpTabs(
        {"tab1", "tab2"}, [this](int page) { showPage(page); }, firstPageIndex);
    ui.forEach("food", 1, int(maxFoodCount),
               [this](Node& foodSlot, int) { onTap(foodSlot, [this] { openFoodPicker(); }); });
    onTap("autoBtn", [this] { chooseFoodAutomatically(); });
    onTap("feedBtn", [this] { confirmFeedingHeroes(); });
    onTap("soulBtn", [this] { feedEssence(1); });
    onTap("soulsBtn", [this] { feedEssence(5); });
    nameForGuide("qianghua_btn_qianghua", "feedBtn");
    nameForGuide("qianghua_btn_autoadd", "autoBtn");
    // Shows the stored hero until the first preview arrives and replaces him.
    if (const CheckedPointer<const OwnedItem> known = player().heroes().find(heroInstanceId_))
        ui.get<ItemCard>("card").showItem(*known, gradeSuffix(known->rank));
    showPage(firstPageIndex);
}

std::unique_ptr<BaseScene> HeroFeedingScene::makeResizedCopy() const {
    // The new scene chooses its layout for the new size in its constructor, which also requests a
    // preview. A second request is needed only if there are chosen foods to carry over.
    auto scene = std::make_unique<HeroFeedingScene>(heroInstanceId_);
    scene->goToLocationInScreen(locationInScreen());
    if (!chosenFoods_.empty()) scene->setFoodsAndRefetchPreview(chosenFoods_);
    return scene;
}

void HeroFeedingScene::showPage(int pageIndex) {
    pageIndex_ = pageIndex;
    // A feeding from the page just left may still be waiting to show its next preview. Without
    // this, it would run on the new page.
    growthAnimations_.cancelAll();
    ui.setVisible("foodPage", pageIndex == FoodPage);
    ui.setVisible("soulPage", pageIndex == EssencePage);
    refetchPreview();
}

// Both pages show their preview in the same place, so it is fetched again after a change of pages.
void HeroFeedingScene::refetchPreview() {
    pageIndex_ == FoodPage ? fetchFoodPreview() : fetchEssencePreview();
}

void HeroFeedingScene::openFoodPicker() {
    // The stored heroes are brought up to date first, so that the picker doesn't offer any that
    // are gone. Each entry carries the experience that it would give as food.
    refetchOutdatedItems(*this, {ItemKind::Hero}, [this] {
        List<SaleOrFoodItem> heroes;
        for (const OwnedItem& hero : heroFoodFor(heroInstanceId_))
            heroes.push_back(saleOrFoodItemFrom(hero, heroExperienceAsFood(hero)));
        open<ItemPickerPopup>(
            {.title = tr("@SelectHero1"),
             .items = std::move(heroes),
             .chosenIds = chosenFoods_,
             .maxCount = maxFoodCount,
             .maxReachedMessage = tr("@HeroQuantityMax"),
             .submitsChoiceOnClose = true,
             .countPrefix = tr("@SelectHero"),
             .onChosen = [this](const List<InstanceId>& foods) { setFoodsAndRefetchPreview(foods); }});
    });
}

// Chooses the weakest heroes. Trained ones and those that would be missed are left out.
void HeroFeedingScene::chooseFoodAutomatically() {
    const List<OwnedItem> heroes = heroFoodFor(heroInstanceId_);
    // The level check uses `lv`, the level that the present choice would already reach, whereas
    // `confirmFeedingHeroes` uses `curLv`. With the player at level 40 and a hero who would rise
    // from 38 to 40, no more food is added automatically, but the feeding itself is still allowed.
    if (!checkConditions({{!heroes.empty(), tr("@NumberNotEnough", tr("@Hero"))},
                          {chosenFoods_.size() < maxFoodCount, tr("@HeroQuantityMax")},
                          {foodPreviewRecord_["lv"].toInt() < player().level(), errorText(playerLevelError)}}))
        return;
    setFoodsAndRefetchPreview(autoSelectSpareFood(
        chosenFoods_, heroes, {.experienceOf = heroExperienceAsFood, .noSpareFoodMessage = tr("@OnlyPreciousLeft")}));
}

void HeroFeedingScene::setFoodsAndRefetchPreview(List<InstanceId> foods) {
    // The icons change at once, while the numbers follow when the preview arrives.
    chosenFoods_ = std::move(foods);
    showChosenFoodIcons();
    refetchPreview();
}

void HeroFeedingScene::showChosenFoodIcons() {
    ::showFoodIcons(ui, player().heroes(), chosenFoods_);
}

void HeroFeedingScene::fetchFoodPreview() {
    // The hero to be strengthened comes first and the food after him: hero A with foods B and C
    // gives A, B, C. With no food the list is A alone, and the preview shows him as he is.
    List<InstanceId> instanceIds = chosenFoods_;
    instanceIds.insert(instanceIds.begin(), heroInstanceId_);
    const auto show = [this](const Json& reply) { showFoodPreview(reply["1"]); };
    // The fallback for a choice that gets no preview: drop it and ask again for the hero alone.
    // That second request passes an empty handler, so the fallback can't repeat itself.
    const Handler retryWithoutFood = [this] {
        chosenFoods_.clear();
        showChosenFoodIcons();
        fetchFoodPreview();
    };
    // `confirmFeedingHeroes` reads its price from the last preview, so the button stays off until
    // the preview for this choice has arrived.
    ui.setEnabled("feedBtn", false);
    // A late reply for an earlier choice, or for the other page, would otherwise overwrite the new
    // preview.
    previewRequests_.cancelAll();
    fetchUntilSuccessful(previewRequests_, request::strengtheningPreview, {{"cids", instanceIds}}, show,
                         chosenFoods_.empty() ? Handler() : retryWithoutFood);
}

void HeroFeedingScene::showFoodPreview(const Json& hero) {
    foodPreviewRecord_ = hero;
    ui.get<ItemCard>("card").showItem(OwnedItem(ItemKind::Hero, hero), gradeSuffix(hero["cls"].toInt()));
    ui.get<ChangeView>("changes").showPreview(basePropertyChanges(hero["base"], hero["add"]));
    ui.get<LevelBar>("levelBar").setProgress(progressBefore(hero), progressAfter(hero));
    ui.get<CostView>("foodCosts").setCosts({{Item::fromItemTable(ItemCost::silverId), hero["cost"].toLong()}});
    ui.setEnabled("feedBtn");
}

void HeroFeedingScene::confirmFeedingHeroes() {
    // The hero must be below the player's level before the feeding: with the player at level 40, a
    // hero at 39 may be fed and one at 40 may not.
    const List<Condition> conditions = {
        {!chosenFoods_.empty(), errorText(noFoodError)},
        Price{Currency::Silver, foodPreviewRecord_["cost"].toLong()},
        {foodPreviewRecord_["curLv"].toInt() < player().level(), errorText(playerLevelError)},
    };
    List<InstanceId> instanceIds = chosenFoods_;
    instanceIds.insert(instanceIds.begin(), heroInstanceId_);
    // Works on copies of the ids, because `then` empties `chosenFoods_`. The eaten heroes are
    // removed from the stored ones, and the fed hero gets his new values.
    const auto updateModels = [hero = heroInstanceId_, foods = chosenFoods_](const Json& reply) {
        player().removeOwnedItems(ItemKind::Hero, foods);
        const Json now = reply["1"];
        applyGrowth(ItemKind::Hero, hero,
                    {{"level", now["lv"]}, {"curExp", now["exp"]}, {"cls", now["cls"].toInt()}, {"star", now["star"]}});
    };
    // The choice is emptied before the animation starts, so the preview requested after it asks
    // for the hero without food.
    const auto then = [this](const Json& reply) {
        chosenFoods_.clear();
        showChosenFoodIcons();
        ui.get<CostView>("foodCosts").setCosts({{Item::fromItemTable(ItemCost::silverId), 0}});
        const Json hero = reply["1"];
        playFeeding(progressAfter(hero), hero["base"], [this] { refetchPreview(); });
    };
    const auto onLostReply = [this] { setFoodsAndRefetchPreview({}); };  // They may have been used up already.
    // Comes before the question about the loss, so the player isn't asked to confirm a feeding
    // that can't take place.
    if (!checkConditions(conditions)) return;
    // The ids are captured by value, so what is sent is exactly the choice that the player was
    // asked about.
    confirmLoss(*this, ItemKind::Hero, chosenFoods_, [=, this] {
        send(request::strengthenHero, {{"cids", instanceIds}},
             {.updateModels = updateModels,
              .then = then,
              .onFailure = [this](const RequestError&) { refetchPreview(); },
              .onLostReply = onLostReply});
    });
}

void HeroFeedingScene::fetchEssencePreview() {
    const auto show = [this](const Json& reply) { showEssencePreview(reply["1"]); };
    for (const char* button : {"soulBtn", "soulsBtn"}) ui.setEnabled(button, false);
    previewRequests_.cancelAll();
    // No fallback is passed here, since the request holds just the hero and there is no choice to
    // drop.
    fetchUntilSuccessful(previewRequests_, request::essenceFeedingPreview, {{"id", heroInstanceId_}}, show);
}

// Each step is a whole level. The experience within the present level is kept.
void HeroFeedingScene::showEssencePreview(const Json& previewRecord) {
    essencePreviewRecord_ = previewRecord;
    const int level = previewRecord["lv"].toInt();
    ui.get<ItemCard>("card").showItem(OwnedItem(ItemKind::Hero, previewRecord),
                                      gradeSuffix(previewRecord["cls"].toInt()));
    ui.get<ChangeView>("changes").showPreview(basePropertyChanges(previewRecord["base"], previewRecord["add"]));
    ui.get<LevelBar>("levelBar")
        .setProgress(essenceProgress(heroInstanceId_, previewRecord),
                     {level + 1, 0, experienceOfWholeLevel(previewRecord, level + 1)});
    ui.setText("soulGainLabel", tr("@SoulStepExperience", previewRecord["exp"].toLong()));
    // `hun` holds the essence owned at index 0 and the essence needed at index 1. With 30 and 20,
    // 20 are needed out of 30, and the condition in `feedEssence` is met.
    ui.get<CostView>("soulCosts")
        .setCosts({{Item::fromItemTable(ItemCost::heroEssenceId), previewRecord["hun"][1].toLong(),
                    previewRecord["hun"][0].toLong()},
                   {Item::fromItemTable(ItemCost::silverId), previewRecord["cost"].toLong()}});
    for (const char* button : {"soulBtn", "soulsBtn"}) ui.setEnabled(button);
}

// `maxLevelCount` goes to the server as `n`. The conditions use the cost and the essence of the
// preview record as they stand, the same for 1 and for 5.
void HeroFeedingScene::feedEssence(int maxLevelCount) {
    const List<Condition> conditions = {
        Price{Currency::Silver, essencePreviewRecord_["cost"].toLong()},
        {essencePreviewRecord_["hun"][0].toLong() >= essencePreviewRecord_["hun"][1].toLong(),
         errorText(noEssenceError)},
        {essencePreviewRecord_["lv"].toInt() < player().level(), errorText(playerLevelError)},
    };
    // `curExp` is left out on purpose. The `exp` of an essence record is what a step gives, not
    // the hero's experience within his level, and storing it would spoil the value that
    // `essenceProgress` reads.
    const auto updateModels = [hero = heroInstanceId_](const Json& reply) {
        const Json now = reply["1"];
        applyGrowth(ItemKind::Hero, hero, {{"level", now["lv"]}, {"cls", now["cls"].toInt()}, {"star", now["star"]}});
    };
    const auto then = [this](const Json& reply) {
        const Json hero = essencePreviewRecord_ = reply["1"];  // The next tap may come before the animation ends.
        // The reply has the form of a preview record, so on the essence page it can be shown
        // without another request. If the player changed pages before the reply came, the food
        // preview is fetched instead.
        playFeeding(essenceProgress(heroInstanceId_, hero), hero["base"],
                    [=, this] { pageIndex_ == EssencePage ? showEssencePreview(hero) : refetchPreview(); });
    };
    const auto onFailure = [this](const RequestError&) { refetchPreview(); };
    confirmLargeCostAndSend(*this, conditions, request::feedEssenceToHero,
                            {{"id", heroInstanceId_}, {"n", maxLevelCount}},
                            {.updateModels = updateModels, .then = then, .onFailure = onFailure});
}

// The values run up when the effect strikes. `then` is called when they have arrived.
void HeroFeedingScene::playFeeding(const LevelProgress& newProgress, const Json& newBaseValues, Handler then) {
    playBlockingCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua", [=, this] {
        ui.get<LevelBar>("levelBar").animateTo(newProgress);
        ui.get<ChangeView>("changes").animateToNextPreview(basePropertyChanges(newBaseValues));
    });
    // If another feeding follows within the wait, the earlier `then` is dropped, so an outdated
    // preview doesn't interrupt the newer animation.
    growthAnimations_.cancelAll();
    growthAnimations_.runAfter(growthSeconds, then);
}

void openHeroFeedingScene(const Node& opener, const InstanceId& heroInstanceId) {
    scenes().push(opener, std::make_unique<HeroFeedingScene>(heroInstanceId));
}
