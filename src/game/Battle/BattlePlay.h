#pragma once
#include "game/Battle/BattleField.h"

// Plays a record on the field: one queue of beats, of which each hands on to the next.
class BattlePlay {
public:
    struct Listener {
        std::function<void(int round)> round = {};                     // a new one begins
        std::function<void(long long damage)> damage = {};             // the enemy has lost so much more
        std::function<bool(int turn, Scope::Handler next)> turn = {};  // one is over; true: `next` will be called
        Scope::Handler done = {};
    };

    explicit BattlePlay(BattleField& field) : field_(field) {}

    void start(BattleRecord record, Listener listener);
    void skip();  // straight to the end of the record, which is then called
    bool going() const { return going_; }

private:
    void next();
    bool play(const TalentBeat& beat);  // each: whether it takes time, and calls `next` itself
    bool play(const PropertyBeat& beat);
    bool play(const SkillBeat& beat);
    bool play(const BuffBeat& beat);
    bool play(const TickBeat& beat);
    bool changesAgain(Spot spot) const;
    void report(long long damage);
    void finish();

    BattleField& field_;
    BattleRecord record_;
    Listener listener_;
    std::size_t turn_ = 0, beat_ = 0;
    int round_ = 0;
    long long reported_ = 0;
    bool going_ = false, skipped_ = false;
};
