#pragma once
#include <string>

#include "data/GameTime.h"
#include "data/Reward.h"
#include "data/Value.h"
#include "engine/Context.h"
#include "engine/List.h"

std::string placeText(int rank);  // nobody counts from the thousandth on

// The heroes who can be drawn for a time only, and how the player stands in it. A draw tells no more than it changes.
class LimitHeroModel {
public:
    struct Chest {
        int needed;  // points
        bool taken;
        List<Reward> things;
    };
    struct Rank {
        int place;
        std::string name;
        int score;
    };

    void load(const Value& reply);    // of activity/limitCard
    void update(const Value& reply);  // of a draw
    void take(std::size_t chest);

    Value operator[](std::string_view key) const { return record_[key]; }
    Moment end() const { return dateOf(record_["actEndTime_inMS"]); }
    const Moment& freeAt() const { return freeAt_; }
    List<Thing> heroes() const;
    List<List<Thing>> heroesByRank() const;  // what the first, the next two and those up to 20 get
    List<Chest> chests() const;
    List<Rank> ranks() const;
    std::string rank() const { return placeText(record_["player_rank"].toInt()); }  // the player's own
    int score() const { return record_["player_score"].toInt(); }
    int cost() const { return record_["gold_cost"].toInt(); }
    int vip() const { return record_["lcb"]["vip"].toInt(); }  // it takes to draw for gold
    int luck() const { return record_["luck_num"].toInt(); }
    int gainedLuck() const { return luck() - luckBefore_; }
    bool isFull() const { return luck() > 0 && luck() >= record_["max_luck_num"].toInt(); }

private:
    Value record_;
    Moment freeAt_;
    int luckBefore_ = 0;
};

inline LimitHeroModel& limitHeroes() {
    return context().model<LimitHeroModel>();
}
