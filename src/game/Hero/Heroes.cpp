#include "game/Hero/Heroes.h"

#include "data/HeroCard.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "game/Core/Heart.h"
#include "game/LineUp/OwnLineUp.h"

namespace {

// The own figure, then the line-up, then those who are bound to others, then by what is in them.
double weight(const Owned& hero) {
    constexpr double own = 1e9, placed = 4e6, bound = 4e5, aptitude = 4e6 / 1500, cls = 4e6 / 7000, level = 4,
                     card = 1e-5;
    return own * isOwnFigure(hero) + placed * (hero.place > 0) + bound * (hero.record["relation"].size() > 0) +
           aptitude * HeroCard(hero.id, hero.cls).ofClass("arr_zizhi").toDouble() + cls * hero.cls +
           level * hero.level + card * hero.id;
}

bool isFree(const Owned& hero) {
    return hero.place == 0 && hero.cls == 0 && !hero.locked;
}

}  // namespace

bool isOwnFigure(const Thing& hero) {
    return hero.id == 1 || hero.id == 2;
}

std::vector<Owned> heroesInOrder() {
    std::vector<Owned> heroes = player().heroes().all();
    std::ranges::stable_sort(heroes, std::greater(), weight);
    return heroes;
}

std::vector<Ware> heroesToSell() {
    std::vector<Ware> wares;
    for (const Owned& hero : heroesInOrder())
        if (isFree(hero) && hero.row()["sale"].toInt() == 1)
            wares.push_back({{hero, 1}, hero.object, hero.row()["price"].toLong(), hero.level});
    return wares;
}

std::vector<Owned> heroesToFeed(const std::string& to) {
    std::vector<Owned> heroes = player().heroes().all();
    std::erase_if(heroes, [&](const Owned& hero) {
        const bool busy = hero.record["battle"].size() > 0 || hero.record["supportPos"].toInt() > 0;
        return !isFree(hero) || busy || hero.object == to || hero.row()["lysis"].toInt() != 1;
    });
    std::ranges::stable_sort(heroes, std::less(), weight);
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
