#include "game/Owned/Growth.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "net/Renew.h"
#include "ui/Ask.h"
#include "ui/ItemIcon.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {

constexpr std::size_t mostNamed = 6;

std::string nameOf(const Owned& thing) {
    const bool manual = thing.kind == ITEM_TYPE::cheats;
    const std::string steps = manual          ? " " + tr("@CheatsCeng", thing.record["floor"].toInt(1))
                              : thing.cls > 0 ? fmt::format("+{}", thing.cls)
                                              : "";
    return fmt::format("{}{} {}", thing.name(), steps, levelText(thing.level));
}

}  // namespace

bool mayGrow(const List<Gate>& gates) {
    const auto closed = std::ranges::find(gates, false, &Gate::open);
    if (closed != gates.end()) toast(closed->otherwise);
    return closed == gates.end();
}

void grow(Scope& asking, const List<Gate>& gates, const Request& request, List<Value::Entry> values, Answer answer) {
    if (!mayGrow(gates)) return;
    const auto gold = std::ranges::find_if(
        gates, [](const Gate& gate) { return gate.price.currency == Currency::Gold && gate.price.of() > 0; });
    const auto go = [=, &asking, &request] { send(asking, request, values, answer); };
    spend(asking, gold == gates.end() ? Price() : gold->price, go);
}

void whenKnown(Scope& asking, const List<ITEM_TYPE>& kinds, std::function<void()> then) {
    if (isStepOpen()) return toast(tr("@stillWaiting"));
    renew(asking, outdated(kinds), [=, then = std::move(then)] {
        if (outdated(kinds).empty()) then();
    });
}

void givesUp(Scope& asking, ITEM_TYPE kind, const List<ObjectId>& things, std::function<void()> then) {
    whenKnown(asking, {kind}, [=, &asking, then = std::move(then)] {
        List<Owned> lost;
        if (const Maybe<const Belongings> all = player().belongings(kind))
            for (const ObjectId& object : things)
                if (const Maybe<const Owned> one = all->find(object)) lost.push_back(*one);
        givesUp(asking, lossOf(lost), then);
    });
}

void givesUp(Scope& asking, const std::string& loss, std::function<void()> then) {
    if (loss.empty()) return then();
    openPopup<Ask>({.text = loss, .yes = asking.guard(std::move(then))});
}

void useUp(Scope& asking, const List<Cost>& things, const ObjectId& grows, std::function<void()> then) {
    List<ITEM_TYPE> kinds;
    for (const Cost& one : things)
        if (player().belongings(one.kind)) kinds.push_back(one.kind);
    whenKnown(asking, kinds, [=, &asking, then = std::move(then)] {
        List<Owned> lost;
        for (const Cost& one : things) {
            const Maybe<const Belongings> all = player().belongings(one.kind);
            if (!all) continue;
            List<Owned> used = sparesOf(one, all->all(), grows);
            if ((long long)used.size() > one.needed) used.resize(std::size_t(one.needed));
            lost.insert(lost.end(), used.begin(), used.end());
        }
        givesUp(asking, lossOf(lost), then);
    });
}

void afterStep(Scope& asking, std::function<void()> then) {
    constexpr double aMoment = 0.5;
    if (!isStepOpen()) return then();
    asking.after(aMoment, [=, &asking, then = std::move(then)] { afterStep(asking, then); }, {.real = true});
}

List<Owned> fatedAmong(const List<Owned>& things) {
    List<Owned> fated;
    List<ObjectId> gone;
    for (const Owned& one : things) {
        if (completesFate(one, gone)) fated.push_back(one);
        gone.push_back(one.object);
    }
    return fated;
}

std::string lossOf(const List<Owned>& things) {
    List<Owned> trained;
    std::ranges::copy_if(things, std::back_inserter(trained), isTrained);
    List<std::string> losses;
    if (!trained.empty()) losses.push_back(tr("@GivesUpTrained", namesOf(std::move(trained))));
    if (List<Owned> fated = fatedAmong(things); !fated.empty())
        losses.push_back(tr("@GivesUpFated", namesOf(std::move(fated))));
    return losses.empty() ? "" : fmt::format("{}，{}", fmt::join(losses, "\n"), tr("@GoOnAnyway"));
}

std::string namesOf(List<Owned> things) {
    std::ranges::stable_sort(things, std::greater(), trainingOf);
    List<std::string> names;
    for (const Owned& one : things)
        if (names.size() < mostNamed) names.push_back(nameOf(one));
    return fmt::format("{}{}", fmt::join(names, "、"), things.size() > mostNamed ? "…" : "");
}

void hasGrown(ITEM_TYPE kind, const ObjectId& object, List<Value::Entry> now) {
    const bool isComplete = std::erase_if(now, [](const Value::Entry& one) { return one.value.isNull(); }) == 0;
    now.push_back({"_id", object});
    Belongings& all = *player().belongings(kind);
    all.update(Value::object(now));
    if (!isComplete) player().outdate(kind);
    const Maybe<const Owned> thing = all.find(object);  // a later answer may have told that it is gone
    if (thing && (thing->place > 0 || thing->record["supportPos"].toInt() > 0)) player().outdateStrength();
    post(somethingGrew);
}

void showFoods(Ui& ui, const List<Thing>& foods) {
    for (std::size_t i = 0; i < mostFoods; ++i) {
        const std::string icon = fmt::format("foodIcon{}", i + 1);
        ui.show(icon, i < foods.size());
        if (i < foods.size()) ui.icon(icon, foods[i]);
    }
}

void showFoods(Ui& ui, const Belongings& from, const List<ObjectId>& foods) {
    List<Thing> things;
    for (const ObjectId& food : foods)
        if (const Maybe<const Owned> thing = from.find(food)) things.push_back(*thing);
    showFoods(ui, things);
}
