#pragma once
#include "data/Modes.h"
#include "engine/List.h"
#include "engine/SceneManager.h"
#include "game/Battle/BattleEntrance.h"
#include "game/Battle/BattlePlayback.h"
#include "game/Player/FullBags.h"
#include "ui/UiController.h"

// Describes a battle to `BattleScene`. Each kind of battle fills in what it needs.
struct BattleOptions {
    BattleKind kind = BattleKind::CampaignBattle;
    // The row in the table of the battle kind, if that kind has stages.
    int stageOrDungeonId = 0;
    // If the line-up is known in advance, it enters the field while the server prepares the battle.
    List<Fighter> playerFightersIfKnown = {};
    // The reply of a battle that was already fought, which replaces the request for the first wave.
    Json firstWaveReply = {};
    // Returns the request for a wave, from 1. Its handler `updateModels` can add the rewards.
    std::function<Request(int wave)> requestForEachWave = {};
    // The server may refuse a battle because these bags are full.
    FullBagsReport fullBagsIfRefused = {};
    // Shows the result. Without it, the battle is left at once.
    std::function<void(class BattleScene& battle, const Json& reply)> showResult = {};
    // Without it, leaving the battle returns to the screen below.
    Scope::Handler leaveBattleOverride = {};
    // The name of the player who leads the enemies, if there is one.
    std::string opponentPlayerName = {};
    // The stage was never won before, so its stories are told.
    bool wasStageNeverWon = false;
    // The player can skip the battle at any level.
    bool canSkipAtAnyLevel = false;
    // The argument is the damage that skills have done to the enemies since the last call.
    std::function<void(long long damage)> onSkillDamageToEnemies = {};
    std::function<void(int round)> onRoundStart = {};
};

// The screen of every battle. It requests the waves, plays them and then shows the result. If a request fails, the
// player can try again or leave.
class BattleScene : public Scene, public UiController {
public:
    static constexpr int maxSpeed = 3;

    explicit BattleScene(BattleOptions options);

    // The result of the latest wave, which is known before the wave has been played. Ask for it in `showResult`.
    bool isWon() const { return isWon_; }
    // The player has chosen to skip the remaining stories of this battle.
    bool skipsStories() const { return skipsStories_; }
    void leaveBattle();
    using UiController::open;

    bool handleKey(Key key) override;

protected:
    void onEnterActiveScene() override;
    void onExitActiveScene() override;

private:
    enum class StoryCue { BeforeArrival, AfterCardArrival, BeforeWalk, AfterWalk, AfterTurn, AfterBattle };
    struct Rules;
    static const Rules& rulesFor(BattleKind kind);

    void requestCurrentWave();
    void offerRetryOrLeave(const std::string& problem);
    void beginWave(const Json& reply);
    void enterPlayerFighters(const List<Fighter>& playerFighters);
    void enterEnemiesIfReady();
    void startFightIfReady();
    void playRecord();
    EnemyEntrance enemyEntrance() const;
    void endWave();
    void endBattle();

    bool startStory(StoryCue cue, int cellOrEntryNumber, const Handler& then);
    void playStoryThen(StoryCue cue, int cellOrEntryNumber, const Handler& then);

    void setSpeed(int speed);
    void cycleSpeed();
    void toggleNamesAndStoryButton();
    void skipWaveIfAllowed();
    void showRoundAndNotify(int roundNumber);
    void restorePreviousMusic();
    bool isRobbingTheRich() const;
    // The player can skip this battle only after reaching a certain level.
    bool requiresLevelToSkip() const;

    const BattleOptions options_;
    const Rules& rules_;
    const Json battleRow_;
    BattleField& field_;
    BattlePlayback playback_;
    BattleRecord recordToPlay_;
    Json waveReply_;
    // In the first wave, the enemies enter after the first story and the server's reply.
    bool isFirstStoryOver_ = false, hasLoadedFirstWave_ = false;
    // The fight begins after the entrance of both sides.
    bool hasPlayerSideEntered_ = false, areEnemiesReady_ = false;
    int waveNumber_ = 1, roundNumber_ = -1;
    bool isWon_ = false, isOver_ = false, hasShownSpeedLock_ = false, skipsStories_ = false;
    // The music of the screen below, while this battle plays its own.
    std::optional<std::string> previousMusic_;
    TaskHandle musicRotation_;
    WeakRef<Popup> waveRetryPopup_;
};

// Shows the pages of a story over a battle and then calls `then`; `skipped` is true if the player wants to skip the
// remaining stories of the battle. Without `showPages`, battles have no stories.
struct StoryTeller {
    std::function<void(Widget& over, const Json& pages, std::function<void(bool skipped)> then)> showPages;
};
inline StoryTeller& storyTeller() {
    return context().service<StoryTeller>();
}
