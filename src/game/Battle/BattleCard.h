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
    BattleCard(Spot spot, const Fighter& who, bool bars = true);

    const Spot spot;
    const int hero;     // the card's number in the table
    const float large;  // 1, but for some bosses

    void take(const Fighter& who);  // the same one, as he really is
    long long lifeLeft() const { return life_; }
    bool alive() const { return life_ > 0; }
    void setLife(long long life);   // 0 or less is death, and the dead stay dead
    void showLife(long long life);  // on the bar alone: a fall that is still to come
    void heal();                    // to the full, and rid of all that weighs on him
    long long fullLife() const { return fullLife_; }
    void setAnger(long long anger);
    int anger() const { return anger_; }
    void showName(bool shown);

    // By the name of its effect. What was added twice stays until it has been removed twice.
    void addBuff(const std::string& effect);
    void removeBuff(const std::string& effect);

    Effect& figure() { return figure_; }
    void rest();  // stands as if nothing had happened

private:
    struct Buff {
        int count = 0;
        Ref<Node> shown;
    };

    Effect& figure_;
    Gauge *lifeBar_ = nullptr, *lostLife_ = nullptr;
    std::array<Picture*, 4> pips_{};
    Text* more_ = nullptr;  // anger beyond the pips
    Node* name_ = nullptr;
    long long fullLife_;
    long long life_;
    int anger_ = 0;
    std::map<std::string, Buff> buffs_;
};
