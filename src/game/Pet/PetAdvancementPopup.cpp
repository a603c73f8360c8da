#include "game/Pet/PetAdvancementPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ItemCard.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/Toast.h"

namespace {

constexpr int atTheTop = 3385001, noMaterials = 200018;

// Replies without a next rank say so in one of two ways.
bool isLast(const Json& reply) {
    return reply["showType"].toInt() == 1 || (reply.has("1") && reply["1"].toInt() == 0 && !reply["3"].has("base"));
}

int levelForNextClass(const OwnedItem& pet) {
    return pet.row()["evoLimit"][pet.rank].toInt();
}

List<ItemCost> materialsOf(const Json& reply) {
    List<ItemCost> costs;
    for (const char* place : {"1", "2", "3", "4", "5"})
        if (const Json one = reply["itemAry"][place]; !one.isNull())
            costs.push_back({{.kind = ItemKind(one["type"].toInt()), .id = one["id"].toInt()},
                             one["number"].toLong(),
                             one["currentNumber"].toLong()});
    return costs;
}

List<PropertyChange> changesOf(const OwnedItem& pet, int level, List<PropertyChange> values) {
    values.insert(values.begin(), {double(pet.level), double(level), 0, tr("@LevelInfo")});
    return values;
}

// Returns the skill that a rank unlocks and the change of the pet's fate.
RichString newsOf(const OwnedItem& pet, int cls, const char* skillNews) {
    RichString words;
    for (const PetSkillItem& skill : petSkills(pet))
        if (skill.unlockRank == cls) words.runs.push_back({tr(skillNews) + skill.name(), paletteColor("good")});
    if (const std::string fate = petFateText(pet.id, pet.rank); !fate.empty())
        words.runs.push_back(
            {(words.runs.empty() ? "" : "\n") + fate + (cls > pet.rank ? " →" + petFateText(pet.id, cls, false) : "")});
    return words;
}

}  // namespace

PetAdvancementPopup::PetAdvancementPopup(Options options)
    : Popup({.layout = "pet/advance"}), pet_(std::move(options.pet)) {
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite"}) ui.setVisible(name, false);
    onTap("advanceBtn", [this] { advancePet(); });
    nameForGuide("PetJinJielayer_kaishijinjie_btn", "advanceBtn");
    nameForGuide("PetJinJielayer_back_btn", "backBtn");
    if (const CheckedPointer<const OwnedItem> pet = player().pets().find(pet_))
        ui.get<ItemCard>("nowCard").showItem(*pet, gradeSuffix(pet->rank));
    fetchState();
}

void PetAdvancementPopup::fetchState() {
    // The costs are not known yet.
    ui.setEnabled("advanceBtn", false);
    afterPendingStep(*this, [this] {
        fetchWithRetries(
            *this, request::petAdvancementPreview, {{"id", pet_}}, [this](const Json& reply) { showState(reply); },
            [this] { close(); });
    });
}

void PetAdvancementPopup::showState(const Json& reply) {
    reply_ = reply;
    const CheckedPointer<const OwnedItem> pet = player().pets().find(pet_);
    if (!pet) return close();
    const bool last = isLast(reply);
    ui.setEnabled("advanceBtn");
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite", "costs"}) ui.setVisible(name, !last);
    const int needed = levelForNextClass(*pet);
    showCondition(ui["advanceBtn"], last || pet->level >= needed ? "" : tr("@NeedsLevel", needed));
    if (last) showToast(errorText(atTheTop));
    ui.get<ItemCard>("nowCard").showItem(*pet, gradeSuffix(pet->rank));
    ui.get<ItemCard>("nextCard").showItem(*pet, gradeSuffix(pet->rank + 1));
    ui.get<ChangeView>("changes").showPreview(
        changesOf(*pet, pet->level, petValues(*pet, last ? Json() : reply["add"])));
    ui.get<RichText>("newsLabel").setText(newsOf(*pet, pet->rank + !last, "@petgetskill"));
    List<ItemCost> costs = materialsOf(reply);
    costs.push_back({Item::byId(ItemCost::silverId), reply["costSilver"].toLong()});
    ui.get<CostView>("costs").setCosts(last ? List<ItemCost>() : costs);
}

void PetAdvancementPopup::advancePet() {
    const CheckedPointer<const OwnedItem> pet = player().pets().find(pet_);
    if (!pet) return close();
    const int needed = levelForNextClass(*pet);
    const Price silver{Currency::Silver, reply_["costSilver"].toLong()};
    const List<Gate> gates = {
        {std::ranges::none_of(materialsOf(reply_), &ItemCost::isInsufficient), errorText(noMaterials)},
        {pet->level >= needed, tr("@petJinjieLevelLimit", needed)},
        silver,
    };
    const auto keep = [object = pet_](const Json& reply) {
        // The materials are props.
        player().markOutdated(ItemKind::Prop);
        player().removeOwnedItems(ItemKind::Pet, reply["removePetId"]);
        applyPetGrowth(object, reply["curPet"]);
    };
    const auto then = [this, before = *pet](const Json&) { playAdvancement(before); };
    const auto failed = [this](const RequestError&) { ::refetch(*this, {ItemKind::Pet}, [this] { fetchState(); }); };
    if (!checkGates(gates)) return;
    confirmUsingUp(*this, materialsOf(reply_), pet_, [=, this] {
        send(request::advancePet, {{"id", pet_}},
             {.updateModels = keep, .then = then, .onFailure = failed, .priceToDeduct = silver});
    });
}

void PetAdvancementPopup::playAdvancement(const OwnedItem& before) {
    playCelebration(*this, *this, "xiakejinjie_qishou", "u_xiakejingjie", [=, this] {
        const CheckedPointer<const OwnedItem> known = player().pets().find(pet_);
        if (!known) return close();
        const OwnedItem now = *known;
        List<PropertyChange> values = petValues(before);
        const List<PropertyChange> after = petValues(now);
        for (std::size_t i = 0; i < values.size(); ++i) values[i].after = after[i].before;
        open<RankUpPopup>({.item = now,
                           .nameSuffix = gradeSuffix(now.rank),
                           .changes = changesOf(before, now.level, std::move(values)),
                           .message = newsOf(before, now.rank, "@PetHasLearnt")});
        fetchState();
    });
}
