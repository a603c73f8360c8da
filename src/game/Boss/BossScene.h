#pragma once
#include "data/GameTime.h"
#include "data/Modes.h"
#include "engine/List.h"
#include "game/Core/BaseScene.h"

// A boss that a crowd fights for some time, as the world's and the guilds' are. What they differ in:
struct Boss {
    int card;
    BattleKind kind;
    const Request &state, &fight, &pay, &result;
    List<Value::Entry> values = {};                   // go with each of these requests
    const char *killed, *escaped;                     // what is said at the end: the first after the killer's name
    bool tellsGains = false;                          // of blows that are struck by themselves
    std::function<void(Scope&asking)> ranks, prizes;  // open when their buttons are touched
    Scope::Handler leave, over;                       // the ways out: before the end, and after it was read
    bool fromGuild = false;                           // from where the player has come
    bool byItself = false;                            // it goes on so after it was built anew
};

// Its life falls and the blows of the others run by, while the player strikes, waits to get up again, and pays for
// doing either better or sooner. It can strike by itself. The end is told once, however it became known.
class BossScene : public BaseScene {
public:
    BossScene(Boss boss, const Value& state);

    Value spot() const override;

protected:
    void onEnter() override;
    void back() override { leave(boss_.leave); }
    void leave(const Handler& go) override;

private:
    enum class Use { Silver = 1, Gold, Revival };  // as requests name it

    void showState(const Value& reply);
    void showLife(const Value& boss);
    void showStanding(const Value& own);
    void showBlow(const Value& blow, double after, bool own = false);
    void showTimes();
    void tick();

    void strike();
    void struck(const Value& reply, bool byItself);
    void strikeByItself();
    void inspire(Use use);
    void rise();
    void pay(Use use);
    bool ended(const Value& flag);
    void askHowItEnded();

    const Boss boss_;
    Scope polls_{this};
    Moment end_, upAt_, againAt_, silverAt_;
    long long life_ = 0;
    int bonus_ = 0, risingCost_ = 0;
    bool fallen_ = false, fights_ = false, byItself_ = false, striking_ = false, over_ = false, asksForEnd_ = false;
};

// The picture of one in the room that it has there, up and down as whatever is alive.
void showBoss(Scope& screen, Ui& ui, int card);
