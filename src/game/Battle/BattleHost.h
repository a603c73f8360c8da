#pragma once
#include "data/Modes.h"
#include "engine/List.h"
#include "engine/Stage.h"
#include "game/Battle/BattleEntrance.h"
#include "game/Battle/BattlePlay.h"
#include "game/Player/FullBags.h"
#include "ui/Screen.h"

// A fight as its mode wants it shown.
struct Battle {
    BattleKind kind = BattleKind::NORMAL_FUBEN;
    int stage = 0;                               // in the table of the kind, if it has one
    List<Fighter> own = {};                      // who lands while the server is asked, where that is known already
    Value reply = {};                            // of a fight that has been fought: its first wave needs no request
    std::function<Question(int wave)> ask = {};  // for a wave, from 1. `keep` of its answer may settle what was won
    FullBags fullBags = {};                      // that may be why it is refused
    std::function<void(class BattleHost& battle, const Value& reply)> end =
        {};                                             // shows how it went; else it just leaves
    Scope::Handler leave = {};                          // else back to the screen below
    std::string opponent = {};                          // who leads the other side, where that is a player
    bool isNew = false;                                 // never won before: its stories are told
    bool skips = false;                                 // the player may skip it, whatever the level
    std::function<void(long long damage)> damage = {};  // the enemy has lost so much more
    std::function<void(int round)> round = {};
};

// The screen of every battle. It asks for the waves, plays them and hands over to the mode's own end. Whatever fails on
// the way, the player can try again or leave.
class BattleHost : public Scene, public Screen {
public:
    static constexpr int fastest = 3;

    explicit BattleHost(Battle battle);

    bool won() const { return won_; }
    bool storiesOver() const { return storiesOver_; }  // the player wants no more of them
    void leave();
    using Screen::open;

    bool key(Key key) override;

protected:
    void onEnter() override;
    void onExit() override;

private:
    enum class Moment { BeforeArrival, AfterOne, BeforeWalk, AfterWalk, AfterTurn, AfterBattle };
    struct Kind;
    static const Kind& kindOf(BattleKind kind);

    void ask();
    void offerWayOut(const std::string& trouble);
    void begin(const Value& reply);
    void land(const List<Fighter>& own);
    void bringEnemies();
    void meet();
    void fight();
    Approach way() const;
    void endWave();
    void finish();

    bool tells(Moment moment, int key, const Handler& next);
    void tellStory(Moment moment, int key, const Handler& next);

    void setSpeed(int speed);
    void faster();
    void touchField();
    void skip();
    void showRound(int round);
    void quiet();
    bool isDamageTrial() const;
    bool skipsByLevel() const;  // the player may skip this battle only once the feature is open

    const Battle battle_;
    const Kind& kind_;
    const Value stage_;
    BattleField& field_;
    BattlePlay play_;
    BattleRecord record_;
    Value reply_;
    int beforeEnemies_ = 2, beforeMeeting_ = 2;  // what the first wave still waits for
    int wave_ = 1, round_ = -1;
    bool won_ = false, over_ = false, refusedSpeed_ = false, storiesOver_ = false;
    std::optional<std::string> musicBefore_;  // while this battle's own plays
    Running tunes_;
    Ref<Popup> wayOut_;
};

// Shows the pages of a story over a battle, one after the other, and calls back; `skipped` says that the player wants
// no more of them here. Without anybody to tell them, battles go on by themselves.
struct BattleStories {
    std::function<void(Widget& over, const Value& pages, std::function<void(bool skipped)> done)> tell;
};
inline BattleStories& battleStories() {
    return context().service<BattleStories>();
}
