#pragma once
#include "data/Modes.h"
#include "data/ServerClock.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"

// What differs between the fights against the world boss and against the guild's boss.
struct BossFightConfig {
    int heroId;
    BattleKind battleKind;
    const RequestType &stateRequest, &fightRequest, &payRequest, &resultRequest;
    // These values are sent with each of the four requests.
    List<Json::Entry> requestValues = {};
    // The text about the end. `killedText` follows the name of the player who killed the boss.
    const char *killedText, *survivedText;
    bool showsAutoAttackGains = false;
    // These functions open popups when their buttons are tapped.
    std::function<void(Scope&owner)> showRanking, showPrizes;
    // The first is called when the player leaves during the fight, the second after the end.
    Scope::Handler onLeave, onFightEnd;
    // The screen's location contains this value, so that a rebuilt screen still leads back to the guild.
    bool isOpenedFromGuild = false;
    // Automatic attacks continue after the screen was rebuilt.
    bool attacksAutomatically = false;
};

// A fight of many players against one boss within a limited time. The player attacks, waits for the revival after each
// attack, and can pay for more damage or an earlier revival. Attacks can be automatic.
class BossScene : public BaseScene {
public:
    BossScene(BossFightConfig config, const Json& state);

    Json location() const override;

protected:
    void onEnter() override;
    void goBack() override { confirmLeaving(config_.onLeave); }
    void confirmLeaving(const Handler& leave) override;

private:
    // The numbers are those of the request.
    enum class Purchase { SilverBoost = 1, GoldBoost, Revive };

    void showState(const Json& reply);
    void showBossHealth(const Json& boss);
    void showOwnState(const Json& own);
    void showHit(const Json& hit, double delaySeconds, bool isOwn = false);
    void showCountdowns();
    void updateEachSecond();

    void attack();
    void applyAttack(const Json& reply, bool isAutomatic);
    void toggleAutoAttack();
    void buyBoost(Purchase purchase);
    void revive();
    void sendPurchase(Purchase purchase);
    // Answers whether the fight is over. An invalid flag is shown to the player.
    bool checkIsOver(const Json& endFlag);
    void fetchResult();

    const BossFightConfig config_;
    Scope polls_{this};
    TimePoint endsAt_, revivesAt_, nextAttackAt_, nextSilverBoostAt_;
    long long bossHealth_ = 0;
    int boostPercent_ = 0, revivalCost_ = 0;
    bool isWaitingForRevival_ = false, isInBattleScene_ = false, attacksAutomatically_ = false, isAttacking_ = false,
         isOver_ = false, isFetchingResult_ = false;
};

// Shows the picture of a boss, scaled to the space in the layout, with a slow movement up and down.
void showBossFigure(Scope& screen, Ui& ui, int heroId);
