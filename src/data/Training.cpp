/*
 * Measures what the player has put into a thing, and sorts out what may be used up. trainingOf
 * gives the measure, on which isTrained and the order of sparesOf rest. completesFate looks at the
 * player's heroes instead, and isNeeded at the thing's present use.
 */
#include "data/Training.h"

#include <algorithm>

#include "data/Item.h"
#include "data/Player.h"
#include "data/Tables.h"

int firstLevel(BAG_TYPE bag) {
    return bag == BAG_TYPE::zhuangbei || bag == BAG_TYPE::zhenqi || bag == BAG_TYPE::cheats ? 0 : 1;
}

Training trainingOf(const Owned& thing) {
    // Floors and skill levels begin at 1, which counts as nothing put in: floor 3 adds 2.
    const long long floors = std::max(thing.record["floor"].toInt() - 1, 0);
    const long long refinements = thing.record["propsN"].toInt();
    long long taught = 0;
    for (const Value& skill : thing.record["skillLevels"]) taught += std::max(skill.toInt() - 1, 0);
    if (thing.kind == ITEM_TYPE::zhuangbei)  // reforged
        for (const Value& bonus : thing.record["props"]) taught += bonus["val"].toInt();
    const int levels = std::max(thing.level - firstLevel(bagOf(thing.kind)), 0);
    // Arrays compare from the first element on, so a single class outweighs any number of levels.
    return {thing.cls + floors + refinements, levels, taught, thing.exp};
}

bool isTrained(const Owned& thing) {
    const auto [steps, levels, taught, exp] = trainingOf(thing);
    // Experience is left out: {0, 0, 0, 500} is untrained.
    return steps + levels + taught > 0;
}

bool completesFate(const Owned& thing, const List<ObjectId>& gone) {
    if (thing.kind != ITEM_TYPE::xiake) return false;
    const List<Owned>& heroes = player().heroes().all();
    // Of two equal heroes neither is missed. Once one is in `gone`, the other is, so whoever picks
    // several has to pass on those already picked.
    const bool another = std::ranges::any_of(heroes, [&](const Owned& one) {
        return one.id == thing.id && one.object != thing.object && !std::ranges::count(gone, one.object);
    });
    const auto takesHim = [&](const Value& id) {
        constexpr int ofHeroes = 1;
        const Value fate = table("data_jiban_jiban").find(id);
        return fate["type"].toInt() == ofHeroes &&
               (fate["cond1"].toInt() == thing.id || fate["cond2"].toInt() == thing.id);
    };
    return !another && std::ranges::any_of(heroes, [&](const Owned& hero) {
        // Only fates of heroes in the line-up count, and he must be one of the two conditions.
        return hero.place > 0 && std::ranges::any_of(hero.record["relation"], takesHim);
    });
}

bool isMissed(const Owned& thing, const List<ObjectId>& gone) {
    return isTrained(thing) || completesFate(thing, gone);
}

bool isNeeded(const Owned& thing) {
    return thing.place > 0 || thing.wearer > 0 || thing.locked || thing.record["supportPos"].toInt() > 0 ||
           thing.record["battle"].size() > 0;
}

List<Owned> spares(List<Owned> all) {
    std::erase_if(all, isNeeded);
    return all;
}

List<Owned> sparesOf(const Thing& thing, const List<Owned>& all, const ObjectId& grows) {
    List<Owned> some = spares(all);
    // Ids are compared without the kind, so `all` should hold things of one kind.
    std::erase_if(some, [&](const Owned& one) { return one.id != thing.id || one.object == grows; });
    // Equally trained things keep the order they have in `all`.
    std::ranges::stable_sort(some, {}, trainingOf);
    return some;
}
