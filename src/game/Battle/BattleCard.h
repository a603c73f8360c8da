#pragma once
#include <array>
#include <map>
#include <string>

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Battle/BattleRecord.h"

// A fighter on the field: his card with life, anger and whatever weighs on him. It shows what it is told and decides
// nothing.
class BattleCard : public Widget {
public:
    static constexpr float width = 132, height = 168;

    // Without bars nobody sees how much life and anger there is, as with bosses.
    BattleCard(BattlePosition battlePosition, const Fighter& fighter, bool showsBars = true);

    const BattlePosition battlePosition;
    const int heroId;        // the card's number in the table
    const float usualScale;  // 1, but for some bosses

    void updateFighter(const Fighter& fighter);  // the same one, as he really is
    long long health() const { return health_; }
    bool isAlive() const { return health_ > 0; }
    void setHealth(long long health);   // 0 or less is death, and the dead stay dead
    void showHealth(long long health);  // on the bar alone: a fall that is still to come
    void healFully();                   // to the full, and rid of all that weighs on him
    long long maxHealth() const { return maxHealth_; }
    void setRage(long long rage);
    int rage() const { return rage_; }
    void setNameVisible(bool isVisible);

    // By the name of its effect. What was added twice stays until it has been removed twice.
    void addBuff(const std::string& effect);
    void removeBuff(const std::string& effect);

    Effect& figure() { return figure_; }
    void standStill();  // stands as if nothing had happened

private:
    struct Buff {
        int count = 0;
        WeakRef<Node> effect;
    };

    Effect& figure_;
    Gauge *healthBar_ = nullptr, *lostHealthBar_ = nullptr;
    std::array<Picture*, 4> ragePips_{};
    Text* extraRageText_ = nullptr;  // anger beyond the pips
    Node* namePlate_ = nullptr;
    long long maxHealth_;
    long long health_;
    int rage_ = 0;
    std::map<std::string, Buff> buffs_;
};
