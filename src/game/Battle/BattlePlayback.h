#pragma once
#include "game/Battle/BattleField.h"

// Plays a recorded battle on a field, one beat after the other. `BattleScene` uses it for each wave.
class BattlePlayback {
public:
    struct Callbacks {
        std::function<void(int round)> onRoundStart = {};
        // The argument is the damage that skills have done to the enemies since the last call.
        std::function<void(long long damage)> onSkillDamageToEnemies = {};
        // If the result is true, the battle pauses until the callback has called `next`. `entryNumber` is the
        // `recordEntryNumber` of the turn.
        std::function<bool(int entryNumber, Scope::Handler next)> onTurnEndMayPause = {};
        Scope::Handler onEnd = {};
    };

    explicit BattlePlayback(BattleField& field) : field_(field) {}

    void start(BattleRecord record, Callbacks callbacks);
    // Shows the final state. `onEnd` is still called.
    void skipToEnd();
    bool isInProgress() const { return isInProgress_; }

private:
    void playNextBeat();
    // These functions return whether the beat takes time. If so, they call `playNextBeat` at its end.
    bool startPlaying(const TalentBeat& beat);
    bool startPlaying(const PropertyChangeBeat& beat);
    bool startPlaying(const SkillBeat& beat);
    bool startPlaying(const BuffAddedBeat& beat);
    bool startPlaying(const BuffTickOrEndBeat& beat);
    bool nextBeatChangesPropertyOf(BattlePosition position) const;
    void reportDamage(long long damage);
    void endAndNotify();

    BattleField& field_;
    BattleRecord record_;
    Callbacks callbacks_;
    std::size_t turnIndex_ = 0, nextBeatIndex_ = 0;
    int roundNumber_ = 0;
    long long reportedDamage_ = 0;
    bool isInProgress_ = false, isSkipped_ = false;
};
