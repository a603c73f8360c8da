#include "game/Owned/Growth.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Core/Heart.h"
#include "game/Player/OwnLineUp.h"
#include "net/Renew.h"
#include "ui/Ask.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

namespace {
constexpr std::size_t mostNamed = 6;
}

bool mayGrow(const List<Gate>& gates) {
    const auto closed = std::ranges::find(gates, false, &Gate::open);
    if (closed != gates.end()) toast(closed->otherwise);
    return closed == gates.end();
}

void grow(Scope& asking, const List<Gate>& gates, const Request& request, List<Value::Entry> values, Answer answer) {
    if (mayGrow(gates)) send(asking, request, std::move(values), std::move(answer));
}

void useUp(Scope& asking, const List<Cost>& things, const ObjectId& grows, std::function<void()> then) {
    List<ITEM_TYPE> kinds;
    for (const Cost& one : things)
        if (player().belongings(one.kind)) kinds.push_back(one.kind);
    renew(asking, outdated(kinds), [=, &asking, then = std::move(then)] {
        List<Owned> trained;
        for (const Cost& one : things) {
            const Belongings* all = player().belongings(one.kind);
            if (!all) continue;
            List<Owned> used = sparesOf(one, all->all(), grows);
            if ((long long)used.size() > one.needed) used.resize(std::size_t(one.needed));
            std::ranges::copy_if(used, std::back_inserter(trained), isTrained);
        }
        if (trained.empty()) return then();
        openPopup<Ask>({.text = tr("@UsesUpTrained", namesOf(std::move(trained))), .yes = asking.guard(then)});
    });
}

std::string namesOf(List<Owned> things) {
    std::ranges::stable_sort(things, std::greater(), trainingOf);
    List<std::string> names;
    for (const Owned& one : things)
        if (names.size() < mostNamed) names.push_back(fmt::format("{} LV.{}", one.name(), one.level));
    return fmt::format("{}{}", fmt::join(names, "、"), things.size() > mostNamed ? "…" : "");
}

void hasGrown(ITEM_TYPE kind, const ObjectId& object, List<Value::Entry> now) {
    now.push_back({"_id", object});
    Belongings& all = *player().belongings(kind);
    all.update(Value::object(now));
    const Owned* const thing = all.find(object);  // a later answer may have told that it is gone
    if (thing && (thing->place > 0 || thing->record["supportPos"].toInt() > 0)) {
        ownLineUp().outdate();
        heart().askForPlayer();  // the power is another one
    }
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
        if (const Owned* thing = from.find(food)) things.push_back(*thing);
    showFoods(ui, things);
}
