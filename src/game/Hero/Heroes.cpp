#include "game/Hero/Heroes.h"

#include "data/Player.h"
#include "data/Rank.h"
#include "data/Tables.h"
#include "data/Training.h"

List<Ware> heroesToSell() {
    List<Ware> wares;
    for (const Owned& hero : ranked(spares(player().heroes().all())))
        if (hero.cls == 0 && hero.row()["sale"].toInt() == 1)
            wares.push_back(wareOf(hero, hero.row()["price"].toLong()));
    return wares;
}

List<Owned> heroesToFeed(const ObjectId& to) {
    List<Owned> heroes = ranked(spares(player().heroes().all()));
    std::erase_if(heroes, [&](const Owned& hero) {
        return hero.cls > 0 || hero.object == to || hero.row()["lysis"].toInt() != 1;
    });
    std::ranges::reverse(heroes);
    return heroes;
}

long long feedValue(const Owned& hero) {
    const Value before = table("data_carden_carden").find(hero.level)["sumexp"];
    return hero.row()["exp"].toLong() + before[hero.quality() - 1].toLong() + hero.exp;
}

int levelForClass(const Thing& hero, int cls) {
    return table("data_jinjie_jinjie").find(cls)["level"][hero.isOwnFigure() ? 0 : 1].toInt();
}
