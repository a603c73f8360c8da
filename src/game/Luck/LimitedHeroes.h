#pragma once
#include <string>

#include "data/ItemStack.h"
#include "data/Json.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"

// From position 1000 on, the text only says so.
std::string rankingPositionText(int position);

// The heroes who can be drawn for a limited time, and the player's luck, points and position. The reply to a draw only
// contains what has changed.
class LimitedHeroes {
public:
    struct Chest {
        int neededPoints;
        bool isClaimed;
        List<ItemStack> items;
    };
    struct RankingEntry {
        int position;
        std::string name;
        int points;
    };

    // Takes over the reply to activity/limitCard.
    void load(const Json& reply);
    // Takes over the reply to a draw.
    void loadDraw(const Json& reply);
    void markChestClaimed(std::size_t chestIndex);

    Json operator[](std::string_view key) const { return record_[key]; }
    TimePoint endsAt() const { return TimePoint(unixSecondsFrom(record_["actEndTime_inMS"])); }
    const TimePoint& nextFreeDrawAt() const { return nextFreeDrawAt_; }
    List<Item> featuredHeroes() const;
    // Returns the heroes for position 1, for positions 2 and 3, and for positions 4 to 20.
    List<List<Item>> rewardHeroesByPositionBand() const;
    List<Chest> chests() const;
    List<RankingEntry> ranking() const;
    std::string ownPositionText() const { return rankingPositionText(record_["player_rank"].toInt()); }
    int ownPoints() const { return record_["player_score"].toInt(); }
    int costGoldPerDraw() const { return record_["gold_cost"].toInt(); }
    int minVipLevelForGoldDraw() const { return record_["lcb"]["vip"].toInt(); }
    int luck() const { return record_["luck_num"].toInt(); }
    int luckFromLastDraw() const { return luck() - luckBeforeLastDraw_; }
    bool isLuckFull() const { return luck() > 0 && luck() >= record_["max_luck_num"].toInt(); }

private:
    Json record_;
    TimePoint nextFreeDrawAt_;
    int luckBeforeLastDraw_ = 0;
};

inline LimitedHeroes& limitedHeroes() {
    return context().model<LimitedHeroes>();
}
