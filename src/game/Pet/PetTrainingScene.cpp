/*
 * Trains a pet on two pages, one for feeding pills and one for its skills. Each change in the
 * number of pills goes through fetchPreview(): the reply updates the player's list, pet_ is copied
 * from there, and showPreview() draws the expected level, values and cost. feedPills() sends that
 * number with the price from the latest preview, then plays the growth and fetches a preview for
 * the next feeding. The buttons for filling and feeding are off while a preview is loading, so a
 * feeding cannot start with the price of an earlier choice.
 */
#include "game/Pet/PetTrainingScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/PetSkillView.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

// The pill's id in the item table, and the experience counted for each pill when working out how
// many the pet still needs.
constexpr int pillId = 60, experiencePerPill = 10000;
// The larger picture of the pet needs this height.
constexpr float minHeightForLargeCard = 640;
constexpr double valuesAnimationSeconds = 2.5;

// At the highest level the experience needed for the next one is given as 0.
LevelProgress progressAt(const OwnedItem& pet, int level, double experience) {
    const bool isMaxLevel = level >= pet.row()["maxLevel"].toInt();
    return {level, experience, isMaxLevel ? 0 : double(experienceToNextPetLevel(level, pet.quality()))};
}

// The reply contains the gained experience, which may be enough for several levels.
LevelProgress progressAfter(const OwnedItem& pet, const Json& reply) {
    const int level = reply["lv"].toInt();
    double experience = pet.experienceSinceLevelUp + reply["exp"].toDouble();
    // The levels passed use up their share. A pet at level 5 with 300 experience that gains 1000
    // and reaches level 6 has 1300 in total; if level 5 takes 500, then 800 are left towards level
    // 7. The clamp keeps the rest between 0 and what the new level needs.
    for (int passedLevel = pet.level; passedLevel < level; ++passedLevel)
        experience -= double(experienceToNextPetLevel(passedLevel, pet.quality()));
    return progressAt(pet, level, std::clamp(experience, 0., double(experienceToNextPetLevel(level, pet.quality()))));
}

}  // namespace

PetTrainingScene::PetTrainingScene(InstanceId petInstanceId) : BaseScene({.contentLayout = "pet/feeding"}) {
    // The pet must be looked up before the id is moved. If it is not in the list yet, pet_ still
    // gets the id, which the requests need.
    if (const CheckedPointer<const OwnedItem> ownedPet = player().pets().find(petInstanceId)) pet_ = *ownedPet;
    pet_.instanceId = std::move(petInstanceId);
    Node& cardArea = ui["petPlace"];
    addLayout(cardArea.size().height < minHeightForLargeCard ? "hero/fed" : "hero/fed_tall", cardArea);
    auto card = std::make_unique<ItemCard>();
    card->showItem(pet_, gradeSuffix(pet_.rank));
    // The card is shown only if its place is higher than the card. Its height has to be read
    // before the next line gives the card away.
    ui.setVisible("cardPlace", ui["cardPlace"].size().height > card->size().height);
    ui["cardPlace"].addChild(std::move(card), {.parentAnchor = Point{0.5f, 0.5f}});
    Node& container = ui["skillPlace"];
    // After an upgrade, choosing the same skill again refreshes pet_ and the skill slots next to
    // the view.
    auto view = std::make_unique<PetSkillView>(
        container.size(),
        PetSkillView::Options{.pet = pet_, .onSkillMayHaveChanged = [this] { chooseSkill(skillNumber_); }});
    skillView_ = static_cast<PetSkillView*>(&container.addChild(std::move(view), {.parentAnchor = Point{0.5f, 0.5f}}));
    setUpTabs({"tab1", "tab2"}, [this](int page) { showPage(page); });
    // A tap on a filled slot removes one pill and a tap on an empty one adds one, whichever slot
    // it is. With 3 pills chosen, slot 2 leads to 2 pills and slot 5 to 4.
    ui.forEach("food", 1, int(maxFoodCount), [this](Node& node, int number) {
        onTap(node, [this, number] {
            if (number <= chosenPillCount_)
                setPillCountAndRefetchPreview(chosenPillCount_ - 1);
            else if (checkCanAddPill())
                setPillCountAndRefetchPreview(chosenPillCount_ + 1);
        });
    });
    ui.forEach("skill", 1, 4, [this](Node& node, int number) { onTap(node, [this, number] { chooseSkill(number); }); });
    onTap("autoBtn", [this] { choosePillsForMaxLevel(); });
    onTap("feedBtn", [this] { feedPills(); });
    nameForGuide("qianghua_btn_qianghua", "feedBtn");
    nameForGuide("qianghua_btn_autoadd", "autoBtn");
    // Before the first preview, the bar has the same start and end, as nothing has been gained.
    // showPage() comes last because it requests that preview.
    showPet(petPropertyChanges(pet_), progressAt(pet_, pet_.level, pet_.experienceSinceLevelUp));
    showChosenPillIcons();
    showPage(0);
}

std::unique_ptr<BaseScene> PetTrainingScene::makeResizedCopy() const {
    auto scene = std::make_unique<PetTrainingScene>(pet_.instanceId);
    scene->skillNumber_ = skillNumber_;
    scene->goToLocationInScreen(locationInScreen());
    // The new scene's constructor has already asked for a preview without pills; setting the
    // number cancels that request and asks again.
    if (chosenPillCount_ > 0) scene->setPillCountAndRefetchPreview(chosenPillCount_);
    return scene;
}

void PetTrainingScene::showPage(int pageIndex) {
    growthAnimations_.cancelAll();
    ui.setVisible("foodPage", pageIndex == 0);
    ui.setVisible("skillPage", pageIndex == 1);
    pageIndex == 0 ? fetchPreview() : chooseSkill(skillNumber_);
}

bool PetTrainingScene::checkCanGainLevel() const {
    // The pet's level has to be below the player's, so a pet at level 30 cannot be trained by a
    // player at level 30.
    return checkConditions({{pet_.level < pet_.row()["maxLevel"].toInt(), tr("@GuildLvMax")},
                            {pet_.level < player().level(), tr("@petlvMaxLimit")}});
}

// The silver for the pills is checked later, because only the preview contains it.
bool PetTrainingScene::checkCanAddPill() const {
    // The last condition allows a pill as long as those chosen do not cover the experience still
    // needed. If 25000 are missing, a third pill is accepted after 20000, but a fourth is refused
    // after 30000.
    return checkCanGainLevel() &&
           checkConditions(
               {{chosenPillCount_ < int(maxFoodCount), tr("@PetQuantityMax")},
                {chosenPillCount_ < preview_["itemCount"].toInt(), tr("@withoutExpPet")},
                {chosenPillCount_ * experiencePerPill < experienceToAllowedMaxLevel(pet_), tr("@GuildLvMax")}});
}

void PetTrainingScene::choosePillsForMaxLevel() {
    // The number of pills that the player has is not known yet.
    if (preview_.isNull()) return fetchPreview();
    if (!checkCanAddPill()) return;
    // Rounds up, so that 25000 missing experience takes 3 pills: 34999 / 10000. The result is then
    // limited by the pills owned and the number of slots.
    const long long neededPills = (experienceToAllowedMaxLevel(pet_) + experiencePerPill - 1) / experiencePerPill;
    // The flag has to be set before the request, because showPreview() uses it up when the reply
    // arrives.
    isChoosingAutomatically_ = true;
    setPillCountAndRefetchPreview(
        int(std::min({neededPills, preview_["itemCount"].toLong(), (long long)maxFoodCount})));
}

void PetTrainingScene::setPillCountAndRefetchPreview(int pillCount) {
    chosenPillCount_ = pillCount;
    showChosenPillIcons();
    fetchPreview();
}

void PetTrainingScene::showChosenPillIcons() {
    showFoodIcons(ui, List<Item>(std::size_t(chosenPillCount_), Item::fromItemTable(pillId)));
}

// The number of owned pills is read from preview_, so callers have to store the new reply there
// first.
void PetTrainingScene::showCostAndOwnedPills(long long silverCost) {
    ui.get<CostView>("foodCosts").setCosts({{Item::fromItemTable(ItemCost::silverId), silverCost}});
    ui.setText("heldLabel", tr("@PillsHeld", preview_["itemCount"].toInt()));
}

void PetTrainingScene::fetchPreview() {
    growthAnimations_.cancelAll();
    // The reply also contains the current level and experience of the pet.
    const auto loadPreview = [this](const Json& reply) {
        // The list has to be updated before showPreview(), which copies pet_ from it.
        player().pets().addOrUpdate(
            Json::object({{"_id", pet_.instanceId}, {"level", reply["curLv"]}, {"curExp", reply["curExp"]}}));
        showPreview(reply);
    };
    // A refusal with pills chosen leads to one more attempt without any. If there were none
    // already, trying again would go round in circles, so only autoBtn is switched on again and
    // feedBtn stays off.
    const auto onRefused = [this] {
        // A tap on this button repeats the request.
        if (std::exchange(chosenPillCount_, 0) == 0) return ui.setEnabled("autoBtn");
        showChosenPillIcons();
        fetchPreview();
    };
    for (const char* button : {"autoBtn", "feedBtn"}) ui.setEnabled(button, false);
    // An earlier request is dropped so that its reply cannot replace the preview for the present
    // number of pills.
    previewRequests_.cancelAll();
    fetchUntilSuccessful(previewRequests_, request::petFeedingPreview,
                         {{"petId", pet_.instanceId}, {"count", chosenPillCount_}}, loadPreview, onRefused);
}

void PetTrainingScene::showPet(List<PropertyChange> values, const LevelProgress& progressAfter) {
    ui.get<ItemCard>("card").showItem(pet_, gradeSuffix(pet_.rank));
    ui.get<ChangeView>("changes").showPreview(std::move(values));
    ui.get<LevelBar>("levelBar").setProgress(progressAt(pet_, pet_.level, pet_.experienceSinceLevelUp), progressAfter);
}

void PetTrainingScene::showPreview(const Json& reply) {
    preview_ = reply;
    // Automatic filling chooses only as many pills as the player can pay for, but at least one.
    const long long cost = reply["cost"].toLong(), silver = player().silver();
    // The exchange stands first in the condition so that every preview clears the flag and the
    // reduction happens once at most. If 10 pills cost 5000 and the player has 3200 silver, 10 *
    // 3200 / 5000 gives 6 pills. The early return leaves the buttons off until the second preview
    // is there. Pills chosen by hand are not reduced; feedPills() checks their price.
    if (std::exchange(isChoosingAutomatically_, false) && chosenPillCount_ > 1 && cost > silver)
        return setPillCountAndRefetchPreview(std::max(1, int(chosenPillCount_ * silver / cost)));
    // progressAfter() adds the gain to the pet's present experience, so pet_ has to be current by
    // then.
    if (const CheckedPointer<const OwnedItem> ownedPet = player().pets().find(pet_.instanceId)) pet_ = *ownedPet;
    showPet(basePropertyChanges(reply["base"], reply["add"]), progressAfter(pet_, reply));
    showCostAndOwnedPills(cost);
    for (const char* button : {"autoBtn", "feedBtn"}) ui.setEnabled(button);
}

void PetTrainingScene::feedPills() {
    if (!checkCanGainLevel()) return;
    // The price comes from the latest preview, which belongs to the number of pills now chosen.
    const Price price{Currency::Silver, preview_["cost"].toLong()};
    const List<Condition> conditions = {
        {chosenPillCount_ > 0, tr("@NoPillChosen")},
        price,
    };
    const auto updateModels = [petId = pet_.instanceId](const Json& reply) {
        // The pills are used up, so the player's items of this kind no longer match and are marked
        // for fetching.
        player().markItemsOutdated(ItemKind::Prop);
        applyPetGrowth(petId, reply);
    };
    const auto then = [this](const Json& reply) {
        preview_ = reply;
        if (const CheckedPointer<const OwnedItem> ownedPet = player().pets().find(pet_.instanceId)) pet_ = *ownedPet;
        chosenPillCount_ = 0;
        showChosenPillIcons();
        showCostAndOwnedPills(0);
        // Here "exp" is the experience within the new level, whereas in a preview it is the gain.
        // It therefore goes to progressAt() without subtracting passed levels.
        playFeeding(progressAt(pet_, reply["lv"].toInt(), reply["exp"].toDouble()), reply["base"]);
    };
    const auto onLostReply = [this] {
        // The server may have used the pills although its reply was lost.
        chosenPillCount_ = 0;
        showChosenPillIcons();
        fetchPreview();
    };
    confirmLargeCostAndSend(*this, conditions, request::feedPet,
                            {{"petId", pet_.instanceId}, {"count", chosenPillCount_}},
                            {.updateModels = updateModels,
                             .then = then,
                             .onFailure = [this](const RequestError&) { fetchPreview(); },
                             .onLostReply = onLostReply,
                             .priceToDeduct = price});
}

// The values start to change when the effect hits. After that, the next feeding can be prepared.
void PetTrainingScene::playFeeding(const LevelProgress& newProgress, const Json& newBaseValues) {
    playBlockingCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua", [=, this] {
        ui.get<LevelBar>("levelBar").animateTo(newProgress);
        ui.get<ChangeView>("changes").animateToNextPreview(basePropertyChanges(newBaseValues));
    });
    // Opening a tab or changing the pills cancels this delayed request. The preview is then
    // fetched by that change, or when the pill page is next opened.
    growthAnimations_.runAfter(valuesAnimationSeconds, [this] { fetchPreview(); });
}

void PetTrainingScene::chooseSkill(int skillNumber) {
    if (const CheckedPointer<const OwnedItem> ownedPet = player().pets().find(pet_.instanceId)) pet_ = *ownedPet;
    const List<PetSkillState> skills = learntAndLockedPetSkills(pet_);
    // A slot without a skill is ignored and the previous choice stays. The stored number lets
    // showPage() and the view's callback return to the same skill.
    if (skillNumber > int(skills.size())) return;
    skillNumber_ = skillNumber;
    showPetSkills(ui, pet_, skillNumber);
    skillView_->showSkill(skills[std::size_t(skillNumber - 1)].id);
}

void openPetTrainingScene(const Node& opener, const InstanceId& petInstanceId) {
    scenes().push(opener, std::make_unique<PetTrainingScene>(petInstanceId));
}
