#include "game/Hero/Heroes.h"

#include "data/Player.h"
#include "data/Rank.h"
#include "data/Tables.h"
#include "game/Core/Heart.h"
#include "game/LineUp/OwnLineUp.h"

namespace {

bool isFree(const Owned& hero) {
    return hero.place == 0 && hero.cls == 0 && !hero.locked;
}

}  // namespace

bool isOwnFigure(const Thing& hero) {
    return hero.id == 1 || hero.id == 2;
}

std::vector<Ware> heroesToSell() {
    std::vector<Ware> wares;
    for (const Owned& hero : ranked(player().heroes().all()))
        if (isFree(hero) && hero.row()["sale"].toInt() == 1)
            wares.push_back({{hero, 1}, hero.object, hero.row()["price"].toLong(), hero.level});
    return wares;
}

std::vector<Owned> heroesToFeed(const std::string& to) {
    std::vector<Owned> heroes = ranked(player().heroes().all());
    std::erase_if(heroes, [&](const Owned& hero) {
        const bool busy = hero.record["battle"].size() > 0 || hero.record["supportPos"].toInt() > 0;
        return !isFree(hero) || busy || hero.object == to || hero.row()["lysis"].toInt() != 1;
    });
    std::ranges::reverse(heroes);
    return heroes;
}

long long feedValue(const Owned& hero) {
    const Value before = table("data_carden_carden").find(hero.level)["sumexp"];
    return hero.row()["exp"].toLong() + before[hero.quality() - 1].toLong() + hero.exp;
}

int levelForClass(const Thing& hero, int cls) {
    return table("data_jinjie_jinjie").find(cls)["level"][isOwnFigure(hero) ? 0 : 1].toInt();
}

void heroGrew(const std::string& object, const std::vector<Value::Entry>& now) {
    std::vector<Value::Entry> record = now;
    record.push_back({"_id", object});
    player().heroes().update(Value::object(record));
    ownLineUp().outdate();
    heart().askForPlayer();  // the power is another one
}
