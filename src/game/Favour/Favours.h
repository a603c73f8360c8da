#pragma once

#include "data/BagItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "ui/LevelBar.h"

// The favour that the player has with a famous hero. Presents raise it, and each level strengthens the hero.
struct Favour {
    enum Group { Legends = 1, Masters, Rising };

    int heroId = 0, level = 0;
    long long experienceSinceLevelUp = 0;
    Group group = Legends;

    Item hero() const { return Item::hero(heroId, 0); }
    LevelProgress progress() const;
    // The chance that a single present completes the level at once.
    double luckyLevelUpChancePercent() const;
    bool isMaxLevel() const;
};

// The property that a hero gains at a favour level.
struct FavourLevelBonus {
    int level, propertyId;
    double value;
};
// Returns the bonuses of all levels, beginning with level 1.
List<FavourLevelBonus> favourLevelBonuses(int heroId);

int maxFavourLevel();
// Returns how many achievements a total of so many favour levels has reached.
int reachedAchievementCount(int totalLevels);

// Holds the player's favour with all famous heroes and the presents for them.
class Favours {
public:
    // Stands for all presents together where the id of an item is expected.
    static constexpr int allPresentsId = 0;

    // Takes over the reply to `request::famousHeroes`.
    void load(const Json& reply);

    // Takes over the reply to `request::giveToFamousHero`.
    void loadGivingResult(int heroId, int itemIdOrAllPresentsId, const Json& reply);

    // Sorted by group.
    const List<Favour>& all() const { return all_; }
    List<Favour> favoursOf(Favour::Group group) const;
    // Returns -1 for an unknown hero.
    int indexOf(int heroId) const;
    const List<BagItem>& ownedPresents() const { return presents_; }
    // The sum of the favour levels of all heroes.
    int totalLevels() const { return totalLevels_; }
    int firstShownHeroId() const { return firstShownHeroId_; }

private:
    void loadPresents(const Json& list);

    List<Favour> all_;
    List<BagItem> presents_;
    int totalLevels_ = 0, firstShownHeroId_ = 0;
};

inline Favours& favours() {
    return context().model<Favours>();
}
