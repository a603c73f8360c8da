#pragma once
#include <array>
#include <map>
#include <string>

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Battle/BattleRecord.h"

// The card of a fighter on the battlefield, with bars for health and rage and the effects of buffs. It only displays
// values; `BattlePlayback` and `SkillAnimation` decide what happens.
class BattleCard : public Widget {
public:
    static constexpr float width = 132, height = 168;

    // Without bars, neither health nor rage is visible, as for bosses.
    BattleCard(BattlePosition position, const Fighter& fighter, bool showsBars = true);

    const BattlePosition battlePosition;
    const int heroId;
    // Only some bosses have another scale than 1.
    const float usualScale;

    // Replaces the health and rage by those of `fighter`, who must be the same hero.
    void setHealthAndRageFrom(const Fighter& fighter);
    long long health() const { return health_; }
    bool isAlive() const { return health_ > 0; }
    // With 0 or less the fighter is dead, and later calls have no effect.
    void setHealthIfAlive(long long health);
    // Changes only the bar, before the health itself is set.
    void setHealthBarOnly(long long health);
    // Also removes all buffs.
    void healIfAliveAndRemoveBuffs();
    long long maxHealth() const { return maxHealth_; }
    void setRage(long long rage);
    int rage() const { return rage_; }
    void setNameVisible(bool isVisible);

    // A buff is identified by the name of its effect. One that was added twice stays until it has been removed twice.
    void addBuffEffect(const std::string& effectName);
    void removeBuffEffectOnce(const std::string& effectName);

    Effect& animatedCard() { return animatedCard_; }
    void resetToIdleAnimation();

private:
    struct BuffEffect {
        int activeBuffCount = 0;
        WeakRef<Node> effect;
    };

    Effect& animatedCard_;
    Gauge *healthBar_ = nullptr, *lostHealthBar_ = nullptr;
    std::array<Picture*, 4> ragePips_{};
    // Shows rage that exceeds the four pips.
    Text* rageCountAboveFourText_ = nullptr;
    Node* namePlate_ = nullptr;
    long long maxHealth_;
    long long health_;
    int rage_ = 0;
    std::map<std::string, BuffEffect> buffEffectsByName_;
};
