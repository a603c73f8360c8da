/*
 * Picks the heroes that can be sold or fed to another hero, and reads from the tables what a hero
 * is worth as food and which level an advancement needs. Both selections start from the heroes
 * that are neither in use nor locked.
 */
#include "game/Hero/Heroes.h"

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/TrainingProgress.h"

List<SaleOrFoodItem> sellableHeroes() {
    List<SaleOrFoodItem> items;
    for (const OwnedItem& hero : sortedByPriority(itemsNotInUseOrLocked(player().heroes().all())))
        if (hero.rank == 0 && hero.row()["sale"].toInt() == 1)
            items.push_back(saleOrFoodItemFrom(hero, hero.row()["price"].toLong()));
    return items;
}

List<OwnedItem> heroFoodFor(const InstanceId& eater) {
    List<OwnedItem> heroes = sortedByPriority(itemsNotInUseOrLocked(player().heroes().all()));
    std::erase_if(heroes, [&](const OwnedItem& hero) {
        return hero.rank > 0 || hero.instanceId == eater || hero.row()["lysis"].toInt() != 1;
    });
    std::ranges::reverse(heroes);
    return heroes;
}

long long heroExperienceAsFood(const OwnedItem& hero) {
    const Json levelExperience = table("data_carden_carden").find(hero.level)["sumexp"];
    // The experience list has one entry per quality, counted from 1: quality 3 reads index 2.
    return hero.row()["exp"].toLong() + levelExperience[hero.quality() - 1].toLong() + hero.experienceSinceLevelUp;
}

int requiredHeroLevelForRank(const Item& hero, int rank) {
    // Index 0 holds the level for the player's own character, index 1 that for other heroes.
    return table("data_jinjie_jinjie").find(rank)["level"][hero.isAnyPlayersCharacter() ? 0 : 1].toInt();
}
