/*
 * Runs the popup in which one pet is advanced by a class. ask() fetches a preview, show() keeps it
 * in reply_ and fills cards, changes, news and costs from it, and advance() checks and pays by
 * that same reply. After success celebrateStep() compares a copy of the pet from before with the
 * one the player holds now, and asks for the following step. Only the pet's id is kept, so each of
 * these looks the pet up afresh and closes the popup if it is gone.
 */
#include "game/Pet/PetAdvancement.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/Pets.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int atTheTop = 3385001, noMaterials = 200018;

// A reply without a next step says so in one of two ways.
bool isLast(const Value& reply) {
    // A "1" of 0 is not enough by itself: if "3" still holds a "base", there is a next step,
    // unless showType is 1.
    return reply["showType"].toInt() == 1 || (reply.has("1") && reply["1"].toInt() == 0 && !reply["3"].has("base"));
}

int levelForNextClass(const Owned& pet) {
    // Indexed by the class the pet has now: a pet of class 2 reads entry 2 for its step to class
    // 3.
    return pet.row()["evoLimit"][pet.cls].toInt();
}

// Empty places are skipped, so the list may be shorter than five or empty. Silver is not in it;
// show() adds that itself.
List<Cost> materialsOf(const Value& reply) {
    List<Cost> costs;
    for (const char* place : {"1", "2", "3", "4", "5"})
        if (const Value one = reply["itemAry"][place]; !one.isNull())
            costs.push_back({{.kind = ITEM_TYPE(one["type"].toInt()), .id = one["id"].toInt()},
                             one["number"].toLong(),
                             one["currentNumber"].toLong()});
    return costs;
}

List<Change> changesOf(const Owned& pet, int level, List<Change> values) {
    values.insert(values.begin(), {double(pet.level), double(level), 0, tr("@LevelInfo")});
    return values;
}

// What the class brings besides its values: a skill, and more of its fate.
Words newsOf(const Owned& pet, int cls, const char* skillNews) {
    Words words;
    for (const PetSkill& skill : skillsOf(pet))
        if (skill.opensAt == cls) words.pieces.push_back({tr(skillNews) + skill.name(), palette("good")});
    // The line break is put only between a skill and the fate, and the arrow only where cls lies
    // above the pet's own class.
    if (const std::string fate = petFate(pet.id, pet.cls); !fate.empty())
        words.pieces.push_back(
            {(words.pieces.empty() ? "" : "\n") + fate + (cls > pet.cls ? " →" + petFate(pet.id, cls, false) : "")});
    return words;
}

}  // namespace

PetAdvancement::PetAdvancement(Options options) : Popup({.layout = "pet/advance"}), pet_(std::move(options.pet)) {
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite"}) ui.show(name, false);
    onTap("advanceBtn", [this] { advance(); });
    guide("PetJinJielayer_kaishijinjie_btn", "advanceBtn");
    guide("PetJinJielayer_back_btn", "backBtn");
    if (const Maybe<const Owned> pet = player().pets().find(pet_))
        ui.get<ThingCard>("nowCard").show(*pet, gradeNote(pet->cls));
    ask();
}

void PetAdvancement::ask() {
    ui.enable("advanceBtn", false);  // until its price is known
    afterStep(*this, [this] {
        fetch(
            *this, request::petAdvancementPreview, {{"id", pet_}}, [this](const Value& reply) { show(reply); },
            [this] { close(); });
    });
}

void PetAdvancement::show(const Value& reply) {
    reply_ = reply;
    const Maybe<const Owned> pet = player().pets().find(pet_);
    if (!pet) return close();
    const bool last = isLast(reply);
    ui.enable("advanceBtn");
    for (const char* name : {"advanceBtn", "nextCard", "arrowSprite", "costs"}) ui.show(name, !last);
    const int needed = levelForNextClass(*pet);
    showCondition(ui["advanceBtn"], last || pet->level >= needed ? "" : tr("@NeedsLevel", needed));
    if (last) toast(errorText(atTheTop));
    ui.get<ThingCard>("nowCard").show(*pet, gradeNote(pet->cls));
    ui.get<ThingCard>("nextCard").show(*pet, gradeNote(pet->cls + 1));
    ui.get<ChangeView>("changes").set(changesOf(*pet, pet->level, valuesOf(*pet, last ? Value() : reply["add"])));
    // !last counts as 1 or 0: a pet of class 3 gets the news of class 4, or that of class 3 when
    // no step is left.
    ui.get<RichText>("newsLabel").setWords(newsOf(*pet, pet->cls + !last, "@petgetskill"));
    List<Cost> costs = materialsOf(reply);
    costs.push_back({Thing::item(Cost::silver), reply["costSilver"].toLong()});
    ui.get<CostView>("costs").set(last ? List<Cost>() : costs);
}

void PetAdvancement::advance() {
    const Maybe<const Owned> pet = player().pets().find(pet_);
    if (!pet) return close();
    const int needed = levelForNextClass(*pet);
    const Price silver{Currency::Silver, reply_["costSilver"].toLong()};
    const List<Gate> gates = {
        {std::ranges::none_of(materialsOf(reply_), &Cost::missing), errorText(noMaterials)},
        {pet->level >= needed, tr("@petJinjieLevelLimit", needed)},
        silver,
    };
    const auto keep = [object = pet_](const Value& reply) {
        player().outdate(ITEM_TYPE::daoju);  // some were used
        player().lose(ITEM_TYPE::chongwu, reply["removePetId"]);
        petGrew(object, reply["curPet"]);
    };
    // The pet is copied now, because keep changes the player's one and the celebration needs the
    // old values.
    const auto then = [this, before = *pet](const Value&) { celebrateStep(before); };
    const auto failed = [this](const Refusal&) { ::renew(*this, {ITEM_TYPE::chongwu}, [this] { ask(); }); };
    if (!mayGrow(gates)) return;
    useUp(*this, materialsOf(reply_), pet_, [=, this] {
        send(request::advancePet, {{"id", pet_}}, {.keep = keep, .then = then, .failed = failed, .price = silver});
    });
}

void PetAdvancement::celebrateStep(const Owned& before) {
    celebrate(*this, *this, "xiakejinjie_qishou", "u_xiakejingjie", [=, this] {
        const Maybe<const Owned> known = player().pets().find(pet_);
        if (!known) return close();
        const Owned now = *known;
        List<Change> values = valuesOf(before);
        const List<Change> after = valuesOf(now);
        // Pairs by position, so both lists must hold the same values in the same order: 120 before
        // and 150 after become one row from 120 to 150. The level row is put in front only
        // afterwards, as it would shift the pairs by one.
        for (std::size_t i = 0; i < values.size(); ++i) values[i].after = after[i].now;
        open<Risen>({.thing = now,
                     .note = gradeNote(now.cls),
                     .changes = changesOf(before, now.level, std::move(values)),
                     .news = newsOf(before, now.cls, "@PetHasLearnt")});
        ask();
    });
}
