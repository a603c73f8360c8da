#pragma once
#include "data/Modes.h"
#include "engine/List.h"
#include "engine/SceneManager.h"
#include "game/Battle/BattleEntrance.h"
#include "game/Battle/BattlePlayer.h"
#include "game/Player/FullBags.h"
#include "ui/Screen.h"

// A fight as its mode wants it shown.
struct BattleOptions {
    BattleKind kind = BattleKind::CampaignBattle;
    int stageId = 0;                    // in the table of the kind, if it has one
    List<Fighter> playerFighters = {};  // who lands while the server is asked, where that is known already
    Json knownReply = {};               // of a fight that has been fought: its first wave needs no request
    std::function<Request(int wave)> waveRequest =
        {};                  // for a wave, from 1. `keep` of its answer may settle what was won
    FullBags fullBags = {};  // that may be why it is refused
    std::function<void(class BattleScene& battle, const Json& reply)> showResult =
        {};                                               // shows how it went; else it just leaves
    Scope::Handler onLeave = {};                          // else back to the screen below
    std::string opponentName = {};                        // who leads the other side, where that is a player
    bool isFirstAttempt = false;                          // never won before: its stories are told
    bool canAlwaysSkip = false;                           // the player may skip it, whatever the level
    std::function<void(long long damage)> onDamage = {};  // the enemy has lost so much more
    std::function<void(int round)> onRound = {};
};

// The screen of every battle. It asks for the waves, plays them and hands over to the mode's own end. Whatever fails on
// the way, the player can try again or leave.
class BattleScene : public Scene, public Screen {
public:
    static constexpr int maxSpeed = 3;

    explicit BattleScene(BattleOptions battle);

    bool isWon() const { return isWon_; }
    bool skipsStories() const { return skipsStories_; }  // the player wants no more of them
    void leaveBattle();
    using Screen::open;

    bool handleKey(KeyPtr key) override;

protected:
    void onEnter() override;
    void onExit() override;

private:
    enum class StoryCue { BeforeArrival, AfterCardArrival, BeforeWalk, AfterWalk, AfterTurn, AfterBattle };
    struct Rules;
    static const Rules& rulesFor(BattleKind kind);

    void requestWave();
    void offerRetryOrLeave(const std::string& problem);
    void beginWave(const Json& reply);
    void enterPlayerFighters(const List<Fighter>& playerFighters);
    void enterEnemiesWhenReady();
    void startFightWhenReady();
    void playRecord();
    EnemyEntrance enemyEntrance() const;
    void endWave();
    void endBattle();

    bool startStory(StoryCue cue, int cueNumber, const Handler& then);
    void playStoryThen(StoryCue cue, int cueNumber, const Handler& then);

    void setSpeed(int speed);
    void cycleSpeed();
    void toggleNames();
    void skipToEnd();
    void showRound(int round);
    void restoreMusic();
    bool isDamageTrial() const;
    bool needsLevelToSkip() const;  // the player may skip this battle only once the feature is open

    const BattleOptions battle_;
    const Rules& rules_;
    const Json stageRow_;
    BattleField& field_;
    BattlePlayer player_;
    BattleRecord record_;
    Json reply_;
    int stepsUntilEnemiesEnter_ = 2, stepsUntilFight_ = 2;  // what the first wave still waits for
    int waveNumber_ = 1, roundNumber_ = -1;
    bool isWon_ = false, isOver_ = false, toldSpeedIsLocked_ = false, skipsStories_ = false;
    std::optional<std::string> previousMusic_;  // while this battle's own plays
    TaskHandle musicRotation_;
    WeakRef<Popup> retryPopup_;
};

// Shows the pages of a story over a battle, one after the other, and calls back; `isSkipped` says that the player wants
// no more of them here. Without anybody to tell them, battles go on by themselves.
struct StoryTeller {
    std::function<void(Widget& over, const Json& pages, std::function<void(bool skipped)> done)> showPages;
};
inline StoryTeller& storyTeller() {
    return context().service<StoryTeller>();
}
