#pragma once
#include "data/GuildTypes.h"
#include "data/ItemStack.h"
#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "ui/RowList.h"

// Lists the stages of a chapter, each with a boss that all members of the guild fight together. The first stage is at
// the bottom.
class GuildDungeonScene : public BaseGuildScene {
public:
    GuildDungeonScene(int chapterNumber, const Json& reply);

    Json locationInScreen() const override { return chapterNumber_; }
    void goToLocationInScreen(const Json& chapterNumber) override;

private:
    // The numbers are those of the server. A player who did not fight at the stage gets no reward.
    enum class RewardState { Earned, Claimed, None };
    struct Stage {
        int id;
        GuildStageStatus status;
        RewardState rewardState;
        long long remainingHealth;
        bool waitsForPreviousStage;

        Json row() const;
        long long maxHealth() const;
        List<ItemStack> chestRewards() const;
        int chestPictureNumber() const;
        bool isChestClaimed() const;
        bool canClaimChest() const;
    };

    void fetchChapter(int chapterNumber);
    void loadAndShow(const Json& reply);
    void fillRow(Ui& row, const Stage& stage) const;
    void openStage(const Stage& stage);
    void openChestPopup(const Stage& stage);
    void openRankingPopup();
    void openDamageRewardsPopup();

    int chapterNumber_, highestOpenChapterNumber_ = 1;
    List<Stage> stages_;
    RowList<Stage> list_;
};

void registerGuildDungeon(Navigator& navigator);
