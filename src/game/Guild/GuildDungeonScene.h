#pragma once
#include "data/GuildTypes.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// Chapters of bosses whose lives all members of the guild bring down together. A chapter climbs from its first stage at
// the bottom to its last one.
class GuildDungeonScene : public GuildScene {
public:
    GuildDungeonScene(int chapter, const Value& reply);

    Value spot() const override { return chapter_; }
    void goTo(const Value& chapter) override;

private:
    struct Stage {
        int id;
        FUBEN_STATE state;
        int reward;  // 0: may be taken, 1: has been, 2: is for those who fought here
        long long life;
        bool waits;  // for the stage before

        Value row() const;
        long long fullLife() const;
        List<Reward> prizes() const;
        FUBEN_REWARD_STATE chest() const;
    };

    void turn(int chapter);
    void load(const Value& reply);
    void bind(Ui& row, const Stage& stage) const;
    void visit(const Stage& stage);
    void openChest(const Stage& stage);
    void showRanks();
    void showPrizes();

    int chapter_, highest_ = 1;
    List<Stage> stages_;
    RowList<Stage> list_;
};

void addGuildDungeon(Navigator& navigator);
