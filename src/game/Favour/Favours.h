#pragma once

#include "data/BagItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "ui/LevelBar.h"

// How fond a famous hero is of the player. Gifts win his favour, and each of its levels makes him stronger.
struct Favour {
    enum Group { Legends = 1, Masters, Rising };  // as the book has them

    int heroId = 0, level = 0;
    long long exp = 0;
    Group group = Legends;

    Item hero() const { return Item::hero(heroId, 0); }
    LevelProgress progress() const;
    double levelUpChancePercent() const;  // in a hundred, that a gift wins the whole next level
    bool isMaxLevel() const;
};

// What comes with each level of a hero's favour, the first one first.
struct FavourGain {
    int level, property;
    double value;
};
List<FavourGain> favourGains(int card);

int maxFavourLevel();                      // the highest level
int achievementsReached(int totalLevels);  // of the achievements, which the levels of all heroes together bring

// What the server has told of them.
class Favours {
public:
    void load(const Json& reply);  // of road/list

    // A gift was taken, or without one all of them. The record is as it is now.
    void loadGiftResult(int heroId, int itemId, const Json& reply);

    const List<Favour>& all() const { return all_; }  // group by group
    List<Favour> favoursOf(Favour::Group group) const;
    int indexOf(int heroId) const;  // -1: he is not among them
    const List<BagItem>& gifts() const { return gifts_; }
    int totalLevels() const { return totalLevels_; }  // of all levels
    int firstHeroId() const { return firstHeroId_; }  // the hero with whom the book opens

private:
    void loadGifts(const Json& list);

    List<Favour> all_;
    List<BagItem> gifts_;
    int totalLevels_ = 0, firstHeroId_ = 0;
};

inline Favours& favours() {
    return context().model<Favours>();
}
