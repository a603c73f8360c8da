#pragma once
#include "data/GuildTypes.h"
#include "data/ItemStack.h"
#include "engine/List.h"
#include "game/Player/Squad.h"
#include "ui/Popup.h"

class Scene;

// Shows a stage of the guild's dungeon: the boss's health, the log of fights, and a button that starts one.
class GuildStagePopup : public Popup {
public:
    struct Options {
        int stageId;
        // The reply to `request::guildDungeonStage`.
        Json reply;
        // Called when the popup closes, if the player has fought.
        Handler onClosedAfterFight = {};
    };
    explicit GuildStagePopup(const Options& options);

protected:
    void onEnterActiveScene() override;

private:
    void loadAndShow(const Json& reply);
    void refetch() override;
    void fetchHeroesAndOpenPicker();
    void fight(const WeakRef<Scene>& picker, const Squad& squad);
    void refetchAndExplainRefusal();

    const int stageId_;
    const Json stageRow_;
    int remainingTries_ = 0;
    bool hasTriedToFight_ = false, isOutdated_ = false;
};

// Shows the reward for the members who have fought against a defeated boss.
class GuildStageChestPopup : public Popup {
public:
    struct Options {
        int stageId;
        List<ItemStack> rewards;
        bool isClaimed, canClaim;
        Handler onClaimed = {}, onLostReply = {};
    };
    explicit GuildStageChestPopup(const Options& options);

private:
    void claimAndClose(const Options& options);
};

// Sorts by `playerThenStrongestKey`. Among equally strong heroes, copies of the same one stay together.
List<Candidate> inPickerOrder(List<Candidate> heroes);
