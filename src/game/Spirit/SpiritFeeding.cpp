/*
 * Lets a spirit consume others and previews the result. A tap or a choice by stars changes
 * chosen_, and refresh then derives the marks, the gain and the level preview from it. feed sends
 * the choice, updates the player's data from the reply and hands over to fly, which redraws after
 * the flight. spirit_ is a local copy that showFoods renews, so it has to run before anything
 * computed from that copy.
 */
#include "game/Spirit/SpiritFeeding.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "engine/Effect.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/SpiritGrowth.h"
#include "game/Spirit/SpiritRows.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/Celebration.h"
#include "ui/StarBox.h"
#include "ui/Stars.h"

SpiritFeeding::SpiritFeeding(ObjectId object) : BaseScene({.content = "spirit/feeding"}), object_(std::move(object)) {
    // If the object is not found, spirit_ stays as default constructed. Name, sort, stars and
    // effect are set just once here, unlike the level and the changes, which refresh redraws.
    if (const Maybe<const Owned> spirit = player().spirits().find(object_)) spirit_ = *spirit;
    ui.text("nameLabel", spirit_.name(), spirit_.color());
    ui.text("spiritTypeLabel", spiritSort(spirit_));
    ui.get<Stars>("stars").set(spirit_.quality());
    showEffect(*this, ui["spiritNode"], spirit_.row()["icon"].toString(), {.scale = 1.4f, .loop = true});
    // The mark is looked up in chosen_ whenever a cell is bound, so a changed choice shows after
    // the list is refreshed.
    const auto bind = [this](Ui& cell, const Owned& food) {
        bindSpiritCell(cell, food, std::ranges::count(chosen_, food.object) > 0);
    };
    foods_.open(ui["foodList"], {.rows = [this] { return foodsForSpirit(spirit_); },
                                 .layout = "spirit/cell",
                                 .bind = bind,
                                 .tap = [this](const Owned& food) { choose(food); },
                                 .empty = tr("@NoSpiritFood"),
                                 .columns = spiritsInLine,
                                 .gap = 4,
                                 .arrows = true});
    onTap("quickBtn", [this] {
        open<StarBox>({.title = tr("@xuanzezqxj"), .done = [this](const auto& stars) { chooseByStars(stars); }});
    });
    // No quality is contained in an empty set, so all foods are filtered out and the choice ends
    // up empty.
    onTap("cancelBtn", [this] { chooseByStars({}); });
    onTap("confirmBtn", [this] { feed(); });
}

// The new scene gets the same spirit and choice. Chosen spirits that are gone by then drop out in
// its first refresh.
std::unique_ptr<BaseScene> SpiritFeeding::again() const {
    auto scene = std::make_unique<SpiritFeeding>(object_);
    scene->chosen_ = chosen_;
    return scene;
}

void SpiritFeeding::onEnter() {
    renew();
}

void SpiritFeeding::renew() {
    ::renew(*this, {ITEM_TYPE::zhenqi}, [this] { refresh(); });
}

// An object that the player no longer has adds nothing to the sum.
long long SpiritFeeding::gain() const {
    long long sum = 0;
    for (const ObjectId& food : chosen_)
        if (const Maybe<const Owned> known = player().spirits().find(food)) sum += spiritAsFood(*known);
    return sum;
}

void SpiritFeeding::refresh() {
    // This must come first: it renews spirit_ and drops vanished foods, and both feed into the
    // numbers below.
    showFoods();
    const long long gained = gain();
    const Progress next = spiritLevels.progressOf(spirit_, gained);
    ui.get<LevelBar>("levelBar").set(spiritLevels.progressOf(spirit_), next);
    ui.get<ChangeView>("changes").set(spiritGives(spirit_, next.level));
}

// Whatever has become of the spirits: what is gone is no longer chosen.
void SpiritFeeding::showFoods() {
    // If the spirit is gone, the last known copy stays on show.
    if (const Maybe<const Owned> now = player().spirits().find(object_)) spirit_ = *now;
    std::erase_if(chosen_, [](const ObjectId& food) { return !player().spirits().find(food); });
    foods_.refresh();
    ui.text("chosenLabel", tr("@ChosenSpirits", chosen_.size(), foods_.count()));
    ui.enable("cancelBtn", !chosen_.empty());
    ui.text("gainLabel", tr("@ExpAdd", gain()));
}

void SpiritFeeding::choose(const Owned& food) {
    // erase returns how many it removed, so 0 means that the food was not chosen yet. The limit is
    // tested before adding, so the last food may exceed it: with 100 wanted and 90 gained, a food
    // of 50 is still accepted, and the next is refused. Taking a food back is not limited.
    if (!std::erase(chosen_, food.object)) {
        if (!mayGrow({{gain() < spiritLevels.wantedBy(spirit_), tr("@GuildLvMax")}})) return;
        chosen_.push_back(food.object);
    }
    refresh();
}

// In place of what was chosen before: the cheapest that were never fed themselves, and no more than it takes to the
// highest level.
void SpiritFeeding::chooseByStars(const std::set<int>& stars) {
    List<Owned> foods = foods_.records();
    std::erase_if(foods, [&](const Owned& food) { return isTrained(food) || !stars.contains(food.quality()); });
    std::ranges::stable_sort(foods, {}, spiritAsFood);
    // First the cheapest are taken until the need is covered, then those the last one made
    // superfluous are left out. With 100 wanted and foods of 10, 20 and 80, wanted falls to -10.
    // Leaving out 10 brings it to 0, and 20 and 80 remain. If the foods do not suffice, wanted
    // stays positive and all are chosen.
    long long wanted = spiritLevels.wantedBy(spirit_);
    std::size_t count = 0;
    while (count < foods.size() && wanted > 0) wanted -= spiritAsFood(foods[count++]);
    foods.resize(count);
    chosen_.clear();
    for (const Owned& food : foods) {
        const bool needless = wanted + spiritAsFood(food) <= 0;  // the last one has made up for it
        needless ? void(wanted += spiritAsFood(food)) : chosen_.push_back(food.object);
    }
    refresh();
}

void SpiritFeeding::feed() {
    // The spirit and the eaten objects are copied, so this handler needs nothing of the scene when
    // the reply comes.
    const auto keep = [spirit = spirit_, eaten = chosen_](const Value& reply) {
        player().lose(ITEM_TYPE::zhenqi, eaten);
        const Value now = reply["1"];
        hasGrown(spirit.kind, spirit.object,
                 {{"level", now["level"]}, {"curExp", now["curExp"]}, {"props", now["props"]}});
    };
    const auto then = [this, eaten = chosen_](const Value&) { fly(eaten); };
    const auto failed = [this](const Refusal&) {
        player().outdate(ITEM_TYPE::zhenqi);  // they may be eaten already
        renew();
    };
    if (!mayGrow({{!chosen_.empty(), tr("@xuanzezq")}})) return;
    // The handlers are locals of feed, so the callback takes copies of them that can outlast this
    // call.
    givesUp(*this, ITEM_TYPE::zhenqi, chosen_, [=, this] {
        send(request::feedSpirit, {{"id", object_}, {"ids", chosen_}}, {.keep = keep, .then = then, .failed = failed});
    });
}

// Those that are in view go into the spirit as light.
void SpiritFeeding::fly(const List<ObjectId>& eaten) {
    List<Ref<Node>> foods;
    // The cell and the record are matched by the same index. A row without a cell gives null and
    // is skipped.
    for (int i = 0; i < foods_.count(); ++i)
        if (Ui* cell = foods_.rowUi(i); cell && std::ranges::count(eaten, foods_.records()[std::size_t(i)].object))
            foods.emplace_back((*cell)["iconSprite"]);
    // The list is refreshed only on landing, since that would rebind the cells whose icons are
    // about to fly. By calling showFoods first, spirit_ has its new level before the bar and the
    // changes grow towards it.
    const auto landed = [this] {
        showFoods();
        ui.get<LevelBar>("levelBar").grow(spiritLevels.progressOf(spirit_));
        ui.get<ChangeView>("changes").grow(spiritGives(spirit_, spirit_.level));
    };
    flyInto(*this, foods, ui["spiritNode"], landed);
}
