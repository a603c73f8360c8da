#pragma once
#include "data/GuildTypes.h"
#include "data/ItemStack.h"
#include "engine/List.h"
#include "game/Player/Squad.h"
#include "ui/Popup.h"

class Scene;

// One boss of the guild's dungeon: what is left of his life, who has hurt him, and the way to do so.
class GuildStagePopup : public Popup {
public:
    struct Options {
        int stageId;
        Json reply;                     // of union/querySingleCopy
        Handler onFightsHappened = {};  // comes as it closes, if somebody has fought meanwhile
    };
    explicit GuildStagePopup(const Options& options);

protected:
    void onEnter() override;  // a fight was over it

private:
    void show(const Json& reply);
    void refetch() override;
    void chooseHeroes();
    void fight(const WeakRef<Scene>& picker, const Squad& squad);
    void showObstacle();

    const int stageId_;
    const Json stageRow_;
    int remainingTries_ = 0;
    bool hasFought_ = false, isOutdated_ = false;
};

// What his fall brings to those who helped.
class GuildStageChestPopup : public Popup {
public:
    struct Options {
        int stageId;
        List<ItemStack> rewards;
        GuildChestStatus state;
        bool canClaim;
        Handler onClaimed = {}, onLostReply = {};  // the latter: the answer got lost
    };
    explicit GuildStageChestPopup(const Options& options);

private:
    void claim(const Options& options);
};

List<Candidate> sortedByPower(List<Candidate> heroes);  // behind the player's own figure
