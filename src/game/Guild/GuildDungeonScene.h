#pragma once
#include "data/GuildTypes.h"
#include "data/ItemStack.h"
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// Chapters of bosses whose lives all members of the guild bring down together. A chapter climbs from its first stage at
// the bottom to its last one.
class GuildDungeonScene : public GuildScene {
public:
    GuildDungeonScene(int chapter, const Json& reply);

    Json location() const override { return chapter_; }
    void goToLocation(const Json& chapter) override;

private:
    struct Stage {
        int id;
        GuildStageStatus state;
        int rewardState;  // 0: may be taken, 1: has been, 2: is for those who fought here
        long long remainingHealth;
        bool waitsForPreviousStage;  // for the stage before

        Json row() const;
        long long maxHealth() const;
        List<ItemStack> rewards() const;
        GuildChestStatus chestState() const;
    };

    void turnToChapter(int chapter);
    void load(const Json& reply);
    void fillRow(Ui& row, const Stage& stage) const;
    void openStage(const Stage& stage);
    void openChest(const Stage& stage);
    void showRanking();
    void showRankingRewards();

    int chapter_, highestChapter_ = 1;
    List<Stage> stages_;
    RowList<Stage> list_;
};

void registerGuildDungeon(Navigator& navigator);
