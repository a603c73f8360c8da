#pragma once
#include "game/Battle/BattleField.h"

// Plays a record on the field: one queue of beats, of which each hands on to the next.
class BattlePlayer {
public:
    struct Callbacks {
        std::function<void(int round)> onRound = {};                        // a new one begins
        std::function<void(long long damage)> onDamage = {};                // the enemy has lost so much more
        std::function<bool(int turn, Scope::Handler next)> onTurnEnd = {};  // one is over; true: `next` will be called
        Scope::Handler onEnd = {};
    };

    explicit BattlePlayer(BattleField& field) : field_(field) {}

    void start(BattleRecord record, Callbacks callbacks);
    void skipToEnd();  // straight to the end of the record, which is then called
    bool isPlaying() const { return isPlaying_; }

private:
    void playNextBeat();
    bool play(const TalentBeat& beat);  // each: whether it takes time, and calls `next` itself
    bool play(const PropertyChangeBeat& beat);
    bool play(const SkillBeat& beat);
    bool play(const BuffAddedBeat& beat);
    bool play(const BuffTickBeat& beat);
    bool hasLaterHealthChange(BattlePosition position) const;
    void reportDamage(long long damage);
    void finish();

    BattleField& field_;
    BattleRecord record_;
    Callbacks callbacks_;
    std::size_t turnIndex_ = 0, beatIndex_ = 0;
    int roundNumber_ = 0;
    long long reportedDamage_ = 0;
    bool isPlaying_ = false, isSkipped_ = false;
};
