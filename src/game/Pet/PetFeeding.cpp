/*
 * Feeds pills to a pet on one page and shows its skills on another, working on pet_, a copy
 * refreshed from the player's pets. Taps on the food places and the automatic filling go through
 * choose(), which asks the server what that many pills would bring. showPreview() keeps the answer
 * in reply_, from which the held count and the price are read later. feed() sends the chosen
 * count, and its answer starts the celebration. asking_ holds the preview request, growing_ the
 * pause between a meal and the next preview.
 */
#include "game/Pet/PetFeeding.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/PetSkillView.h"
#include "game/Pet/Pets.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/ItemIcon.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr int pill = 60, eachPill = 10000;
constexpr float tall = 640;  // what the larger picture of the pet wants
constexpr double figuresRun = 2.5;

Progress progressAt(const Owned& pet, int level, double exp) {
    const bool highest = level >= pet.row()["maxLevel"].toInt();
    return {level, exp, highest ? 0 : double(expAfter(level, pet.quality()))};
}

// The answer tells what is gained, also where that leads through several levels.
Progress nextOf(const Owned& pet, const Value& reply) {
    const int level = reply["lv"].toInt();
    double exp = pet.exp + reply["exp"].toDouble();
    // Takes off what each passed level costs: at level 3 with 50, a gain of 400 and levels costing
    // 100 and 200, level 5 is reached with 450 - 100 - 200 = 150.
    for (int passed = pet.level; passed < level; ++passed) exp -= double(expAfter(passed, pet.quality()));
    return progressAt(pet, level, std::clamp(exp, 0., double(expAfter(level, pet.quality()))));
}

}  // namespace

PetFeeding::PetFeeding(ObjectId pet) : BaseScene({.content = "pet/feeding"}) {
    if (const Maybe<const Owned> known = player().pets().find(pet)) pet_ = *known;
    // Set even if the pet was not found, since the requests and again() need the id; moved only
    // after the lookup has used it.
    pet_.object = std::move(pet);
    Node& about = ui["petPlace"];
    load(about.size().height < tall ? "hero/fed" : "hero/fed_tall", about);
    auto card = std::make_unique<ThingCard>();
    card->show(pet_, gradeNote(pet_.cls));
    ui.show("cardPlace", ui["cardPlace"].size().height > card->size().height);
    ui["cardPlace"].add(std::move(card), {.from = Point{0.5f, 0.5f}});
    Node& room = ui["skillPlace"];
    auto view = std::make_unique<PetSkillView>(room.size(), pet_, false, [this] { mark(marked_); });
    skill_ = static_cast<PetSkillView*>(&room.add(std::move(view), {.from = Point{0.5f, 0.5f}}));
    tabs({"tab1", "tab2"}, [this](int page) { turnTo(page); });
    ui.each("food", 1, int(mostFoods), [this](Node& place, int number) {
        onTap(place, [this, number] {
            // Pills fill the places from the first on, so with 3 chosen a tap on any of places 1
            // to 3 leaves 2, and a tap further on makes 4.
            if (number <= pills_)
                choose(pills_ - 1);
            else if (mayAdd())
                choose(pills_ + 1);
        });
    });
    ui.each("skill", 1, 4, [this](Node& place, int number) { onTap(place, [this, number] { mark(number); }); });
    onTap("autoBtn", [this] { fill(); });
    onTap("feedBtn", [this] { feed(); });
    guide("qianghua_btn_qianghua", "feedBtn");
    guide("qianghua_btn_autoadd", "autoBtn");
    showPet(valuesOf(pet_), progressAt(pet_, pet_.level, pet_.exp));
    showPills();
    turnTo(0);
}

std::unique_ptr<BaseScene> PetFeeding::again() const {
    auto scene = std::make_unique<PetFeeding>(pet_.object);
    scene->marked_ = marked_;
    scene->goTo(spot());
    // Asks for a preview with these pills in place of the one that the constructor began with
    // none.
    if (pills_ > 0) scene->choose(pills_);
    return scene;
}

void PetFeeding::turnTo(int page) {
    growing_.end();
    ui.show("foodPage", page == 0);
    ui.show("skillPage", page == 1);
    page == 0 ? preview() : mark(marked_);
}

bool PetFeeding::mayRise() const {
    return mayGrow({{pet_.level < pet_.row()["maxLevel"].toInt(), tr("@GuildLvMax")},
                    {pet_.level < player().level(), tr("@petlvMaxLimit")}});
}

// What they cost together is told by the preview.
bool PetFeeding::mayAdd() const {
    // With 25000 experience to the top a third pill is allowed, as 20000 is less, but a fourth is
    // not.
    return mayRise() && mayGrow({{pills_ < int(mostFoods), tr("@PetQuantityMax")},
                                 {pills_ < reply_["itemCount"].toInt(), tr("@withoutExpPet")},
                                 {pills_ * eachPill < expToTop(pet_), tr("@GuildLvMax")}});
}

void PetFeeding::fill() {
    if (reply_.isNull()) return preview();  // nobody has told yet what there is
    if (!mayAdd()) return;
    // Rounds up: 25000 missing experience takes 3 pills. mayAdd() has made sure that at least one
    // is possible.
    const long long needed = (expToTop(pet_) + eachPill - 1) / eachPill;
    // Set before choose(), because the answer to the preview it asks for reads this to fit the
    // count to the silver.
    filling_ = true;
    choose(int(std::min({needed, reply_["itemCount"].toLong(), (long long)mostFoods})));
}

void PetFeeding::choose(int pills) {
    pills_ = pills;
    showPills();
    preview();
}

void PetFeeding::showPills() {
    showFoods(ui, List<Thing>(std::size_t(pills_), Thing::item(pill)));
}

void PetFeeding::showCost(long long silver) {
    ui.get<CostView>("foodCosts").set({{Thing::item(Cost::silver), silver}});
    ui.text("heldLabel", tr("@PillsHeld", reply_["itemCount"].toInt()));
}

void PetFeeding::preview() {
    growing_.end();
    // Whatever the answer tells of the pet is how it is now.
    const auto show = [this](const Value& reply) {
        player().pets().update(
            Value::object({{"_id", pet_.object}, {"level", reply["curLv"]}, {"curExp", reply["curExp"]}}));
        showPreview(reply);
    };
    const auto refused = [this] {
        // A refusal falls back to no pills and asks once more; if there were none already it stops
        // here, or refusals could go round without end.
        if (std::exchange(pills_, 0) == 0) return ui.enable("autoBtn");  // which asks again
        showPills();
        preview();
    };
    for (const char* button : {"autoBtn", "feedBtn"}) ui.enable(button, false);
    // Ends the earlier request, so that a late answer for another count cannot replace this one.
    asking_.end();
    fetch(asking_, request::petFeedingPreview, {{"petId", pet_.object}, {"count", pills_}}, show, refused);
}

void PetFeeding::showPet(List<Change> values, const Progress& next) {
    ui.get<ThingCard>("card").show(pet_, gradeNote(pet_.cls));
    ui.get<ChangeView>("changes").set(std::move(values));
    ui.get<LevelBar>("levelBar").set(progressAt(pet_, pet_.level, pet_.exp), next);
}

void PetFeeding::showPreview(const Value& reply) {
    reply_ = reply;
    // What is filled up by itself is no more than he can pay, as far as one pill goes.
    const long long cost = reply["cost"].toLong(), silver = player().silver();
    // With 10 pills costing 1000 and 650 silver, this chooses 6. filling_ is cleared in the same
    // step, so the count is cut only once; at least one pill is kept, and feed() still checks the
    // price.
    if (std::exchange(filling_, false) && pills_ > 1 && cost > silver)
        return choose(std::max(1, int(pills_ * silver / cost)));
    if (const Maybe<const Owned> now = player().pets().find(pet_.object)) pet_ = *now;
    showPet(baseChanges(reply["base"], reply["add"]), nextOf(pet_, reply));
    showCost(cost);
    for (const char* button : {"autoBtn", "feedBtn"}) ui.enable(button);
}

void PetFeeding::feed() {
    if (!mayRise()) return;
    const Price silver{Currency::Silver, reply_["cost"].toLong()};
    const List<Gate> gates = {
        {pills_ > 0, tr("@NoPillChosen")},
        silver,
    };
    const auto keep = [object = pet_.object](const Value& reply) {
        player().outdate(ITEM_TYPE::daoju);
        petGrew(object, reply);
    };
    const auto then = [this](const Value& reply) {
        reply_ = reply;
        if (const Maybe<const Owned> now = player().pets().find(pet_.object)) pet_ = *now;
        pills_ = 0;
        showPills();
        showCost(0);
        // Here exp is taken as the standing at the new level, while the preview's exp is a gain
        // that nextOf() adds to what the pet has.
        celebrateMeal(progressAt(pet_, reply["lv"].toInt(), reply["exp"].toDouble()), reply["base"]);
    };
    const auto doubtful = [this] {
        pills_ = 0;  // they may be eaten already
        showPills();
        preview();
    };
    // A refusal keeps the chosen pills; an outcome in doubt clears them, so that the same count is
    // not sent twice.
    grow(*this, gates, request::feedPet, {{"petId", pet_.object}, {"count", pills_}},
         {.keep = keep,
          .then = then,
          .failed = [this](const Refusal&) { preview(); },
          .doubtful = doubtful,
          .price = silver});
}

// With the blow of the effect the figures run up; then there may be a next meal.
void PetFeeding::celebrateMeal(const Progress& now, const Value& base) {
    celebrate(*this, ui["card"], "zhuangbeiqianghua", "u_xiakeqianghua", [=, this] {
        ui.get<LevelBar>("levelBar").grow(now);
        ui.get<ChangeView>("changes").grow(baseChanges(base));
    });
    // Tied to growing_, so a new choice or a turned page, which both end that scope, calls this
    // preview off.
    growing_.after(figuresRun, [this] { preview(); });
}

void PetFeeding::mark(int skill) {
    if (const Maybe<const Owned> now = player().pets().find(pet_.object)) pet_ = *now;
    const List<PetSkill> skills = skillsOf(pet_);
    // Places without a skill are ignored, and marked_ keeps the last valid number for turnTo() and
    // again().
    if (skill > int(skills.size())) return;
    marked_ = skill;
    showSkills(ui, pet_, skill);
    skill_->show(skills[std::size_t(skill - 1)].id);
}

void openPetFeeding(const Node& over, const ObjectId& pet) {
    stage().push(over, std::make_unique<PetFeeding>(pet));
}
