/*
 * Runs the choice of spirits to feed, its preview and the feeding itself. chosenFoods_ is the
 * shared state: toggleFood and chooseFoodForMaxLevel change it, and refresh turns it into marks,
 * totals and a level preview. After a confirmed request, the models are updated from the reply,
 * and the display follows when the flying icons arrive. The scene works on a copy of the fed
 * spirit, so refreshSpiritAndFoods has to precede calculations that should see its current level.
 */
#include "game/Spirit/SpiritFeedingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "engine/Effect.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/SpiritGrowth.h"
#include "game/Spirit/SpiritRows.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ChoiceByStarsPopup.h"
#include "ui/Stars.h"

SpiritFeedingScene::SpiritFeedingScene(InstanceId spiritInstanceId)
    : BaseScene({.contentLayout = "spirit/feeding"}), spiritInstanceId_(std::move(spiritInstanceId)) {
    // Without a match, spirit_ keeps its default value. The header texts, the stars and the
    // looping effect are filled in here and not by refresh.
    if (const CheckedPointer<const OwnedItem> spirit = player().spirits().find(spiritInstanceId_)) spirit_ = *spirit;
    ui.setText("nameLabel", spirit_.name(), spirit_.color());
    ui.setText("spiritTypeLabel", spiritKindName(spirit_));
    ui.get<Stars>("stars").setCount(spirit_.quality());
    loopEffect(*this, ui["spiritNode"], spirit_.row()["icon"].toString(), {.scale = 1.4f});
    const auto fillCell = [this](Ui& cell, const OwnedItem& food) {
        fillSpiritCell(cell, food, std::ranges::count(chosenFoods_, food.instanceId) > 0);
    };
    // The candidates come from a function and not from a fixed list, so a refresh can ask again
    // with the current spirit_.
    foodCandidates_.attachTo(ui["foodList"], {.records = [this] { return spiritFoodFor(spirit_); },
                                              .layout = "spirit/cell",
                                              .fillRow = fillCell,
                                              .onRowTap = [this](const OwnedItem& food) { toggleFood(food); },
                                              .emptyText = tr("@NoSpiritFood"),
                                              .columnCount = spiritsPerLine,
                                              .gap = 4,
                                              .hasArrows = true});
    onTap("quickBtn", [this] {
        open<ChoiceByStarsPopup>(
            {.title = tr("@xuanzezqxj"), .onChosen = [this](const auto& stars) { chooseFoodForMaxLevel(stars); }});
    });
    // Cancelling reuses the choice by stars: with no stars allowed, no candidate passes the
    // filter, and the old choice is cleared.
    onTap("cancelBtn", [this] { chooseFoodForMaxLevel({}); });
    onTap("confirmBtn", [this] { confirmFeedingSpirits(); });
}

// The choice is all that has to be carried over, because the constructor rebuilds the rest from
// the instance id.
std::unique_ptr<BaseScene> SpiritFeedingScene::makeResizedCopy() const {
    auto scene = std::make_unique<SpiritFeedingScene>(spiritInstanceId_);
    scene->chosenFoods_ = chosenFoods_;
    return scene;
}

// The first preview is drawn by the callback of this refetch; the constructor does not call
// refresh itself.
void SpiritFeedingScene::onEnterActiveScene() {
    refetch();
}

void SpiritFeedingScene::refetch() {
    refetchOutdatedItems(*this, {ItemKind::Spirit}, [this] { refresh(); });
}

long long SpiritFeedingScene::chosenExperience() const {
    long long sum = 0;
    for (const InstanceId& food : chosenFoods_)
        if (const CheckedPointer<const OwnedItem> ownedSpirit = player().spirits().find(food))
            sum += spiritExperienceAsFood(*ownedSpirit);
    return sum;
}

void SpiritFeedingScene::refresh() {
    // The order matters: the gain and both progress values below use the spirit and the choice
    // that this call brings up to date.
    refreshSpiritAndFoods();
    const long long gained = chosenExperience();
    const LevelProgress next = spiritLevels.progressOf(spirit_, gained);
    ui.get<LevelBar>("levelBar").setProgress(spiritLevels.progressOf(spirit_), next);
    ui.get<ChangeView>("changes").showPreview(spiritPropertyChanges(spirit_, next.level));
}

// The spirits may have changed meanwhile, so those that are gone are no longer chosen.
void SpiritFeedingScene::refreshSpiritAndFoods() {
    // The old copy remains if the spirit cannot be found, so the labels still have something to
    // show.
    if (const CheckedPointer<const OwnedItem> ownedSpirit = player().spirits().find(spiritInstanceId_))
        spirit_ = *ownedSpirit;
    std::erase_if(chosenFoods_, [](const InstanceId& food) { return !player().spirits().find(food); });
    foodCandidates_.refresh();
    ui.setText("chosenLabel", tr("@ChosenSpirits", chosenFoods_.size(), foodCandidates_.rowCount()));
    ui.setEnabled("cancelBtn", !chosenFoods_.empty());
    ui.setText("gainLabel", tr("@ExpAdd", chosenExperience()));
}

void SpiritFeedingScene::toggleFood(const OwnedItem& food) {
    // A successful erase means the tap removed the food, and the condition is skipped. Otherwise
    // the gain so far is compared, without the new food: if 300 are needed and 290 chosen, a food
    // of 100 is still added, after which further ones are refused.
    if (!std::erase(chosenFoods_, food.instanceId)) {
        if (!checkConditions({{chosenExperience() < spiritLevels.experienceToMaxLevel(spirit_), tr("@GuildLvMax")}}))
            return;
        chosenFoods_.push_back(food.instanceId);
    }
    refresh();
}

// Replaces the chosen spirits by the cheapest ones that have these stars and were never fed. It chooses no more than
// the spirit needs for its highest level.
void SpiritFeedingScene::chooseFoodForMaxLevel(const std::set<int>& stars) {
    List<OwnedItem> foods = foodCandidates_.records();
    std::erase_if(foods, [&](const OwnedItem& food) {
        return hasLevelUpsOrOtherTraining(food) || !stars.contains(food.quality());
    });
    // Ascending order makes the first loop use up cheap spirits before dear ones, and makes the
    // second loop try to spare the cheapest first.
    std::ranges::stable_sort(foods, {}, spiritExperienceAsFood);
    // The surplus starts as the negative need and rises with each food taken. For a need of 300
    // and foods of 50, 100 and 200 it ends at 50. The food of 50 is then dropped, the surplus is
    // 0, and 100 and 200 meet the need exactly. With too few foods the surplus stays negative, and
    // none is dropped. At the highest level the need is not positive, so nothing is taken.
    long long surplus = -spiritLevels.experienceToMaxLevel(spirit_);
    std::size_t count = 0;
    while (count < foods.size() && surplus < 0) surplus += spiritExperienceAsFood(foods[count++]);
    foods.resize(count);
    chosenFoods_.clear();
    for (const OwnedItem& food : foods) {
        // A later spirit may give so much experience that this one is not needed.
        if (const long long experience = spiritExperienceAsFood(food); experience <= surplus)
            surplus -= experience;
        else
            chosenFoods_.push_back(food.instanceId);
    }
    refresh();
}

void SpiritFeedingScene::confirmFeedingSpirits() {
    // This handler captures values and not the scene, so the models can be updated without it. The
    // used spirits leave the player's items, and the fed one gets level, experience and properties
    // from the reply, not from the preview.
    const auto updateModels = [spirit = spirit_, usedSpirits = chosenFoods_](const Json& reply) {
        player().removeOwnedItems(ItemKind::Spirit, usedSpirits);
        const Json state = reply["1"];
        applyGrowth(spirit.kind, spirit.instanceId,
                    {{"level", state["level"]}, {"curExp", state["curExp"]}, {"props", state["props"]}});
    };
    const auto then = [this, usedSpirits = chosenFoods_](const Json&) { playFeeding(usedSpirits); };
    const auto onFailure = [this](const RequestError&) {
        // The server may have used the spirits although its reply was lost.
        player().markItemsOutdated(ItemKind::Spirit);
        refetch();
    };
    // An empty choice ends here, before the player is asked to confirm the loss.
    if (!checkConditions({{!chosenFoods_.empty(), tr("@xuanzezq")}})) return;
    // The three handlers are captured by value, because they are locals and the callback may run
    // after this method has returned.
    confirmLoss(*this, ItemKind::Spirit, chosenFoods_, [=, this] {
        send(request::feedSpirit, {{"id", spiritInstanceId_}, {"ids", chosenFoods_}},
             {.updateModels = updateModels, .then = then, .onFailure = onFailure});
    });
}

// The spirits that are visible in the list fly into the fed one.
void SpiritFeedingScene::playFeeding(const List<InstanceId>& eatenSpirits) {
    List<WeakRef<Node>> foods;
    // Row numbers index both the cells and the records, so the list must not be refreshed before
    // this loop. Rows that have no visible cell are left out of the flight but are fed all the
    // same.
    for (int i = 0; i < foodCandidates_.rowCount(); ++i)
        if (Ui* cell = foodCandidates_.visibleRowUi(i);
            cell && std::ranges::count(eatenSpirits, foodCandidates_.records()[std::size_t(i)].instanceId))
            foods.emplace_back((*cell)["iconSprite"]);
    // The redraw waits for the arrival so that the icons keep their cells until then. spirit_ is
    // renewed first, as the bar and the changes animate to its new level.
    const auto onArrived = [this] {
        refreshSpiritAndFoods();
        ui.get<LevelBar>("levelBar").animateTo(spiritLevels.progressOf(spirit_));
        ui.get<ChangeView>("changes").animateToNextPreview(spiritPropertyChanges(spirit_, spirit_.level));
    };
    playFeedingEffect(*this, foods, ui["spiritNode"], onArrived);
}
