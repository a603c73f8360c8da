/*
 * Turns an owned thing into a single number and sorts lists by it, highest first. rankOf picks a
 * formula by kind. The formulas add terms of very different size, so that a smaller one decides
 * mostly where the larger ones are equal. ranked sorts by that number afresh, while SteadyOrder
 * goes by the list it returned last.
 */
#include "data/Rank.h"

#include "data/HeroCard.h"

namespace {

// Being placed counts as much as 1500 points of aptitude, an active fate a tenth of that.
constexpr double placed = 4e6, fated = placed / 10, aptitude = placed / 1500, advanced = placed / 7000, level = 4;

// A class is worth about 571 and a level 4, so it takes 143 levels to outweigh one class. The id
// is there to break ties: 400000 of it would equal one level.
double rankOfFighter(const Owned& thing, double points, bool hasFate) {
    return placed * (thing.place > 0) + fated * hasFate + aptitude * points + advanced * thing.cls +
           level * thing.level + thing.id / 1e5;
}

}  // namespace

double rankOf(const Owned& thing, Fates fates) {
    const bool counts = fates == Fates::Count, related = counts && thing.record["relation"].size() > 0;
    switch (thing.kind) {
        case ITEM_TYPE::xiake: {
            return 1e9 * thing.isOwnFigure() +
                   rankOfFighter(thing, HeroCard(thing.id, thing.cls).ofClass("arr_zizhi").toDouble(), related);
        }
        case ITEM_TYPE::chongwu:
            return rankOfFighter(thing, thing.row()["arr_zizhi"].toDouble(),
                                 counts && thing.record["fateState"].toInt() == 1);
        case ITEM_TYPE::cheats:  // ten times the same, but the level counts for more
            return 10 * (placed * (thing.place > 0) + fated * related + aptitude * thing.quality()) +
                   4e4 * thing.level + thing.id;
        case ITEM_TYPE::shizhuang:
            // The order is subtracted, so that a lower one stands further ahead.
            return 1e8 * (thing.place > 0) - thing.row()["order"].toDouble();
        case ITEM_TYPE::wuxue:
            return 1e8 * (thing.wearer > 0) + thing.quality();
        case ITEM_TYPE::zhenqi:  // those that are free come first
            return 1e8 * (thing.wearer == 0) + 1e5 * thing.quality() + thing.level;
        default:
            return 1e8 * (thing.place > 0) + 1e5 * thing.row()["equip_level"].toDouble() + 100. * thing.level +
                   thing.id / 1e4;
    }
}

List<Owned> ranked(List<Owned> things, Fates fates) {
    std::ranges::stable_sort(things, std::greater(), [=](const Owned& thing) { return rankOf(thing, fates); });
    return things;
}

List<Owned> SteadyOrder::of(List<Owned> things) {
    // Sorts by position in the remembered list. What isn't in it gets the end and comes last, in
    // the order given, since the sort is stable: with A, B, C remembered, C, D, A becomes A, C, D.
    if (!order_.empty())
        std::ranges::stable_sort(things, {},
                                 [this](const Owned& thing) { return std::ranges::find(order_, thing.object); });
    order_.clear();
    for (const Owned& thing : things) order_.push_back(thing.object);
    return things;
}
