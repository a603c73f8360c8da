#pragma once
#include "data/GameTime.h"
#include "data/Modes.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"

// A boss that a crowd fights for some time, as the world's and the guilds' are. What they differ in:
struct BossFightConfig {
    int heroId;
    BattleKind battleKind;
    const RequestType &stateRequest, &fightRequest, &payRequest, &resultRequest;
    List<Json::Entry> requestValues = {};   // go with each of these requests
    const char *killedText, *survivedText;  // what is said at the end: the first after the killer's name
    bool showsAutoAttackGains = false;      // of blows that are struck by themselves
    std::function<void(Scope&asking)> showRanking, showPrizes;  // open when their buttons are touched
    Scope::Handler onLeave, onFightEnd;                         // the ways out: before the end, and after it was read
    bool isOpenedFromGuild = false;                             // from where the player has come
    bool attacksAutomatically = false;                          // it goes on so after it was built anew
};

// Its life falls and the blows of the others run by, while the player strikes, waits to get up again, and pays for
// doing either better or sooner. It can strike by itself. The end is told once, however it became known.
class BossScene : public BaseScene {
public:
    BossScene(BossFightConfig config, const Json& state);

    Json location() const override;

protected:
    void onEnter() override;
    void goBack() override { confirmLeaving(config_.onLeave); }
    void confirmLeaving(const Handler& go) override;

private:
    enum class Purchase { SilverBoost = 1, GoldBoost, Revive };  // as requests name it

    void showState(const Json& reply);
    void showBossHealth(const Json& boss);
    void showOwnState(const Json& own);
    void showHitInFeed(const Json& blow, double delaySeconds, bool isOwn = false);
    void showCountdowns();
    void updateEachSecond();

    void attack();
    void applyAttack(const Json& reply, bool isAutomatic);
    void toggleAutoAttack();
    void buyBoost(Purchase purchase);
    void revive();
    void sendPurchase(Purchase purchase);
    bool handleEnd(const Json& endFlag);
    void fetchResult();

    const BossFightConfig config_;
    Scope polls_{this};
    TimePoint endsAt_, revivesAt_, nextAttackAt_, nextSilverBoostAt_;
    long long bossHealth_ = 0;
    int boostPercent_ = 0, revivalCost_ = 0;
    bool isFallen_ = false, isFighting_ = false, attacksAutomatically_ = false, isAttacking_ = false, isOver_ = false,
         isFetchingResult_ = false;
};

// The picture of one in the room that it has there, up and down as whatever is alive.
void showBossFigure(Scope& screen, Ui& ui, int heroId);
