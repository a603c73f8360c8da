#pragma once
#include "data/Modes.h"
#include "data/ServerClock.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"

// What differs between the fights against the world boss and against the guild's boss.
struct BossFightConfig {
    int bossHeroId;
    BattleKind battleKind;
    const RequestType &stateRequest, &fightRequest, &boostOrRevivalRequest, &resultRequest;
    // These values are sent with each of the four requests.
    List<Json::Entry> commonRequestValues = {};
    // The text about the end. `killerSuffixTextKey` follows the name of the player who killed the boss.
    const char *killerSuffixTextKey, *survivedTextKey;
    bool showsAutoAttackGains = false;
    // These functions open popups when their buttons are tapped.
    std::function<void(Scope&owner)> openRankingPopup, openPrizesPopup;
    // The first is called when the player leaves during the fight, the second after the end.
    Scope::Handler leaveDuringFight, leaveAfterFight;
    // The screen's location contains this value, so that a rebuilt screen still leads back to the guild.
    bool isOpenedFromGuild = false;
    // Automatic attacks continue after the screen was rebuilt.
    bool startsWithAutoAttack = false;
};

// A fight of many players against one boss within a limited time. The player attacks, waits for the revival after each
// attack, and can pay for more damage or an earlier revival. Attacks can be automatic.
class BossScene : public BaseScene {
public:
    BossScene(BossFightConfig config, const Json& state);

    Json locationInScreen() const override;

protected:
    void onEnterActiveScene() override;
    void goBack() override { confirmLeaving(config_.leaveDuringFight); }
    void confirmLeaving(const Handler& leave) override;

private:
    // The numbers are those of the request.
    enum class Purchase { SilverBoost = 1, GoldBoost, Revive };

    void loadAndShowState(const Json& reply);
    void loadAndShowBossHealth(const Json& boss);
    void loadAndShowOwnState(const Json& own);
    void showHit(const Json& hit, double delaySeconds, bool isOwn = false);
    void refreshCountdowns();
    void updateCountdownsAndAct();

    void attack();
    void applyAttack(const Json& reply, bool isAutomatic);
    void toggleAutoAttack();
    void checkThenBuyBoost(Purchase purchase);
    void checkThenBuyRevival();
    void sendPurchase(Purchase purchase);
    // Answers whether the fight is over. An invalid flag is shown to the player.
    bool readEndFlagOrAlert(const Json& endFlag);
    void fetchAndShowResult();

    const BossFightConfig config_;
    Scope pollScope_{this};
    TimePoint endsAt_, revivesAt_, retryAutoAttackAt_, nextSilverBoostAt_;
    long long bossHealth_ = 0;
    int boostPercent_ = 0, revivalCostGold_ = 0;
    bool isWaitingForRevival_ = false, isInBattleScene_ = false, attacksAutomatically_ = false, isAttacking_ = false,
         isOver_ = false, isFetchingResult_ = false;
};

// Shows the picture of a boss, scaled to the space in the layout, with a slow movement up and down.
void showBossFigure(Scope& screen, Ui& ui, int heroId);
