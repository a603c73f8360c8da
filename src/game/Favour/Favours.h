#pragma once

#include "data/Item.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "ui/LevelBar.h"

// How fond a famous hero is of the player. Gifts win his favour, and each of its levels makes him stronger.
struct Favour {
    enum Group { Legends = 1, Masters, Rising };  // as the book has them

    int card = 0, level = 0;
    long long exp = 0;
    Group group = Legends;

    Thing hero() const { return Thing::hero(card, 0); }
    Progress progress() const;
    double chance() const;  // in a hundred, that a gift wins the whole next level
    bool complete() const;
};

// What comes with each level of a hero's favour, the first one first.
struct FavourGain {
    int level, property;
    double value;
};
List<FavourGain> favourGains(int card);

int mostFavour();               // the highest level
int favoursReached(int total);  // of the achievements, which the levels of all heroes together bring

// What the server has told of them.
class Favours {
public:
    void load(const Value& reply);  // of road/list

    // A gift was taken, or without one all of them. The record is as it is now.
    void given(int card, int item, const Value& reply);

    const List<Favour>& all() const { return all_; }  // group by group
    List<Favour> of(Favour::Group group) const;
    int indexOf(int card) const;  // -1: he is not among them
    const List<Item>& gifts() const { return gifts_; }
    int total() const { return total_; }  // of all levels
    int first() const { return first_; }  // the hero with whom the book opens

private:
    void loadGifts(const Value& list);

    List<Favour> all_;
    List<Item> gifts_;
    int total_ = 0, first_ = 0;
};

inline Favours& favours() {
    return context().model<Favours>();
}
