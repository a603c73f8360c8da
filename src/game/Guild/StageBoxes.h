#pragma once
#include "data/GuildTypes.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "game/Player/Squad.h"
#include "ui/Popup.h"

class Scene;

// One boss of the guild's dungeon: what is left of his life, who has hurt him, and the way to do so.
class StageBox : public Popup {
public:
    struct Options {
        int stage;
        Value reply;           // of union/querySingleCopy
        Handler changed = {};  // comes as it closes, if somebody has fought meanwhile
    };
    explicit StageBox(const Options& options);

protected:
    void onEnter() override;  // a fight was over it

private:
    void show(const Value& reply);
    void renew() override;
    void choose();
    void fight(const Ref<Scene>& picker, const Squad& squad);
    void tellWhyNot();

    const int stage_;
    const Value row_;
    int tries_ = 0;
    bool changed_ = false, old_ = false;
};

// What his fall brings to those who helped.
class StageChest : public Popup {
public:
    struct Options {
        int stage;
        List<Reward> prizes;
        FUBEN_REWARD_STATE state;
        bool mayTake;
        Handler taken = {}, unsure = {};  // the latter: the answer got lost
    };
    explicit StageChest(const Options& options);

private:
    void take(const Options& options);
};

List<Candidate> strongestFirst(List<Candidate> heroes);  // behind the player's own figure
