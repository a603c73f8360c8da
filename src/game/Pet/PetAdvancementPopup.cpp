/*
 * Drives a popup around one server preview: fetchPreview() gets it, showPreview() stores it in
 * preview_ and draws it, and confirmAdvancement() takes price and materials from the stored copy,
 * so it checks against what was shown. The request's reply goes into the player's data through
 * updateModels, then playAdvancement() shows old against new values and fetches the next preview,
 * which closes the circle. A failed request refetches the pets and starts over with a new preview
 * as well.
 */
#include "game/Pet/PetAdvancementPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/FeatureLock.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {

// Used only to look up error texts for checks made here; no reply is compared with them.
constexpr int maxRankError = 3385001, missingMaterialsError = 200018;

// Replies without a next rank say so in one of two ways.
bool isMaxRank(const Json& reply) {
    // For example, a showType of 0 with "1" at 0 means the maximum, but not if "3" has a "base".
    return reply["showType"].toInt() == 1 || (reply.has("1") && reply["1"].toInt() == 0 && !reply["3"].has("base"));
}

int levelForNextRank(const OwnedItem& pet) {
    return pet.row()["evoLimit"][pet.rank].toInt();
}

List<ItemCost> materialsOf(const Json& reply) {
    List<ItemCost> costs;
    // Null places leave no gap: with only places 1 and 3 filled, the list has two entries.
    for (const char* key : {"1", "2", "3", "4", "5"})
        if (const Json material = reply["itemAry"][key]; !material.isNull())
            costs.push_back({{.kind = ItemKind(material["type"].toInt()), .id = material["id"].toInt()},
                             material["number"].toLong(),
                             material["currentNumber"].toLong()});
    return costs;
}

// showPreview() passes the pet's present level, so a pet of level 40 gets a row from 40 to 40;
// after advancing, the level comes from the updated pet.
List<PropertyChange> withLevelChange(const OwnedItem& pet, int level, List<PropertyChange> values) {
    values.insert(values.begin(), {double(pet.level), double(level), 0, tr("@LevelInfo")});
    return values;
}

// Returns the skill that a rank unlocks and the change of the pet's fate.
RichString rankGainsText(const OwnedItem& pet, int rank, const char* skillTextKey) {
    RichString text;
    for (const PetSkillState& skill : learntAndLockedPetSkills(pet))
        if (skill.unlockRankIfLocked == rank)
            text.runs.push_back({tr(skillTextKey) + skill.name(), paletteColor("good")});
    // The fate after the arrow is asked for without its condition. At the maximum rank the caller
    // passes the pet's own rank, so there is no arrow.
    if (const std::string fate = petFateText(pet.id, pet.rank); !fate.empty())
        text.runs.push_back({(text.runs.empty() ? "" : "\n") + fate +
                             (rank > pet.rank ? " →" + petFateText(pet.id, rank, {.showsCondition = false}) : "")});
    return text;
}

}  // namespace

PetAdvancementPopup::PetAdvancementPopup(InstanceId petInstanceId)
    : Popup({.layout = "pet/advance"}), petInstanceId_(std::move(petInstanceId)) {
    // Hidden until a preview tells whether there is a next rank; showPreview() brings them back.
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite"}) ui.setVisible(name, false);
    onTap("advanceBtn", [this] { confirmAdvancement(); });
    nameForGuide("PetJinJielayer_kaishijinjie_btn", "advanceBtn");
    nameForGuide("PetJinJielayer_back_btn", "backBtn");
    // The current card needs no reply, so it is filled at once. The lookup must use the member,
    // since the parameter has been moved from.
    if (const CheckedPointer<const OwnedItem> pet = player().pets().find(petInstanceId_))
        ui.get<ItemCard>("nowCard").showItem(*pet, gradeSuffix(pet->rank));
    fetchPreview();
}

void PetAdvancementPopup::fetchPreview() {
    // The costs are not known yet.
    ui.setEnabled("advanceBtn", false);
    runAfterChangingRequests(*this, [this] {
        fetchUntilSuccessful(
            *this, request::petAdvancementPreview, {{"id", petInstanceId_}},
            [this](const Json& reply) { showPreview(reply); }, [this] { close(); });
    });
}

void PetAdvancementPopup::showPreview(const Json& reply) {
    preview_ = reply;
    const CheckedPointer<const OwnedItem> pet = player().pets().find(petInstanceId_);
    if (!pet) return close();
    const bool isLast = isMaxRank(reply);
    // Enabled even if the level is too low: the button then shows the condition, and
    // confirmAdvancement() checks the level again on a tap.
    ui.setEnabled("advanceBtn");
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite", "costs"}) ui.setVisible(name, !isLast);
    const int neededLevel = levelForNextRank(*pet);
    greyOutWithCondition(ui["advanceBtn"], isLast || pet->level >= neededLevel ? "" : tr("@NeedsLevel", neededLevel));
    if (isLast) showToast(errorText(maxRankError));
    ui.get<ItemCard>("nowCard").showItem(*pet, gradeSuffix(pet->rank));
    ui.get<ItemCard>("nextCard").showItem(*pet, gradeSuffix(pet->rank + 1));
    ui.get<ChangeView>("changes").showPreview(
        withLevelChange(*pet, pet->level, petPropertyChanges(*pet, isLast ? Json() : reply["add"])));
    ui.get<RichText>("newsLabel").setText(rankGainsText(*pet, pet->rank + !isLast, "@petgetskill"));
    List<ItemCost> costs = materialsOf(reply);
    // Silver joins the list only for display; confirmAdvancement() handles it apart, as a Price.
    costs.push_back({Item::fromItemTable(ItemCost::silverId), reply["costSilver"].toLong()});
    ui.get<CostView>("costs").setCosts(isLast ? List<ItemCost>() : costs);
}

void PetAdvancementPopup::confirmAdvancement() {
    const CheckedPointer<const OwnedItem> pet = player().pets().find(petInstanceId_);
    if (!pet) return close();
    const int neededLevel = levelForNextRank(*pet);
    const Price price{Currency::Silver, preview_["costSilver"].toLong()};
    const List<Condition> conditions = {
        {std::ranges::none_of(materialsOf(preview_), &ItemCost::exceedsOwnedCount), errorText(missingMaterialsError)},
        {pet->level >= neededLevel, tr("@petJinjieLevelLimit", neededLevel)},
        price,
    };
    // Captures the id by value instead of this, so updating the player's data does not depend on
    // the popup.
    const auto updateModels = [petId = petInstanceId_](const Json& reply) {
        // The materials are props.
        player().markItemsOutdated(ItemKind::Prop);
        player().removeOwnedItems(ItemKind::Pet, reply["removePetId"]);
        applyPetGrowth(petId, reply["curPet"]);
    };
    const auto then = [this, petBefore = *pet](const Json&) { playAdvancement(petBefore); };
    const auto onFailure = [this](const RequestError&) {
        refetchOutdatedItems(*this, {ItemKind::Pet}, [this] { fetchPreview(); });
    };
    if (!checkConditions(conditions)) return;
    // The handlers and the price are captured by copy, because they are locals and the callback
    // may run after this method has returned.
    confirmUsingUp(*this, materialsOf(preview_), petInstanceId_, [=, this] {
        send(request::advancePet, {{"id", petInstanceId_}},
             {.updateModels = updateModels, .then = then, .onFailure = onFailure, .priceToDeduct = price});
    });
}

void PetAdvancementPopup::playAdvancement(const OwnedItem& petBefore) {
    playBlockingCelebration(*this, *this, "xiakejinjie_qishou", "u_xiakejingjie", [=, this] {
        const CheckedPointer<const OwnedItem> ownedPet = player().pets().find(petInstanceId_);
        if (!ownedPet) return close();
        const OwnedItem pet = *ownedPet;
        List<PropertyChange> values = petPropertyChanges(petBefore);
        const List<PropertyChange> valuesAfter = petPropertyChanges(pet);
        // The before values of the second list are the advanced pet's present figures.
        // withLevelChange() has to follow this loop, since an extra first row would pair each
        // value with its neighbour.
        for (std::size_t i = 0; i < values.size(); ++i) values[i].after = valuesAfter[i].before;
        open<RankUpPopup>({.item = pet,
                           .nameSuffix = gradeSuffix(pet.rank),
                           .changes = withLevelChange(petBefore, pet.level, std::move(values)),
                           .message = rankGainsText(petBefore, pet.rank, "@PetHasLearnt")});
        fetchPreview();
    });
}
