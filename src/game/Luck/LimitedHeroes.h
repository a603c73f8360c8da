#pragma once
#include <string>

#include "data/GameTime.h"
#include "data/ItemStack.h"
#include "data/Json.h"
#include "engine/Context.h"
#include "engine/List.h"

std::string positionText(int position);  // nobody counts from the thousandth on

// The heroes who can be drawn for a time only, and how the player stands in it. A draw tells no more than it changes.
class LimitedHeroes {
public:
    struct Chest {
        int neededPoints;  // points
        bool isClaimed;
        List<ItemStack> items;
    };
    struct RankingEntry {
        int position;
        std::string name;
        int score;
    };

    void load(const Json& reply);    // of activity/limitCard
    void update(const Json& reply);  // of a draw
    void markChestClaimed(std::size_t chestIndex);

    Json operator[](std::string_view key) const { return record_[key]; }
    TimePoint endsAt() const { return unixSecondsFrom(record_["actEndTime_inMS"]); }
    const TimePoint& nextFreeDrawAt() const { return nextFreeDrawAt_; }
    List<Item> heroes() const;
    List<List<Item>> heroesByPosition() const;  // what the first, the next two and those up to 20 get
    List<Chest> chests() const;
    List<RankingEntry> ranking() const;
    std::string ownPositionText() const { return positionText(record_["player_rank"].toInt()); }  // the player's own
    int ownScore() const { return record_["player_score"].toInt(); }
    int drawCostGold() const { return record_["gold_cost"].toInt(); }
    int minVipForGoldDraw() const { return record_["lcb"]["vip"].toInt(); }  // it takes to draw for gold
    int luck() const { return record_["luck_num"].toInt(); }
    int gainedLuck() const { return luck() - luckBefore_; }
    bool isLuckFull() const { return luck() > 0 && luck() >= record_["max_luck_num"].toInt(); }

private:
    Json record_;
    TimePoint nextFreeDrawAt_;
    int luckBefore_ = 0;
};

inline LimitedHeroes& limitedHeroes() {
    return context().model<LimitedHeroes>();
}
