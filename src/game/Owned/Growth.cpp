#include "game/Owned/Growth.h"

#include "data/Player.h"
#include "game/Core/Heart.h"
#include "game/Player/OwnLineUp.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

bool mayGrow(const std::vector<Gate>& gates) {
    const auto closed = std::ranges::find(gates, false, &Gate::open);
    if (closed != gates.end()) toast(closed->otherwise);
    return closed == gates.end();
}

void grow(Scope& asking, const std::vector<Gate>& gates, const Request& request, std::vector<Value::Entry> values,
          Answer answer) {
    if (mayGrow(gates)) send(asking, request, std::move(values), std::move(answer));
}

void hasGrown(ITEM_TYPE kind, const ObjectId& object, std::vector<Value::Entry> now) {
    now.push_back({"_id", object});
    Belongings& all = *player().belongings(kind);
    all.update(Value::object(now));
    if (const Owned* thing = all.find(object); thing->place == 0 && thing->record["supportPos"].toInt() == 0) return;
    ownLineUp().outdate();
    heart().askForPlayer();  // the power is another one
}

void showFoods(Ui& ui, const std::vector<Thing>& foods) {
    for (std::size_t i = 0; i < mostFoods; ++i) {
        const std::string icon = fmt::format("foodIcon{}", i + 1);
        ui.show(icon, i < foods.size());
        if (i < foods.size()) ui.icon(icon, foods[i]);
    }
}

void showFoods(Ui& ui, const Belongings& from, const std::vector<ObjectId>& foods) {
    std::vector<Thing> things;
    for (const ObjectId& food : foods)
        if (const Owned* thing = from.find(food)) things.push_back(*thing);
    showFoods(ui, things);
}
