/*
 * Teaches the pilot to log in and to jump around the game by script. signIn works the title screen
 * up to the choice of servers, and logIn builds on it to reach the home screen. learnWays
 * registers these and some shortcuts under the command names.
 */
#include "start/LogIn.h"

#include "data/Player.h"
#include "engine/Pilot.h"
#include "engine/Stage.h"
#include "game/Core/Navigator.h"

namespace {

void go(Pilot&, std::string_view where) {
    // "go 23 16" splits at index 2 into "23" and " 16". Without a space, find gives npos, and min
    // turns it into the length: the whole text is the number, and substr doesn't throw.
    const std::size_t gap = std::min(where.find(' '), where.size());
    navigator().changeState(GAME_STATE(Value(where.substr(0, gap)).toInt()), Value::parse(where.substr(gap)));
}

}  // namespace

void signIn(Pilot& pilot, std::string_view account) {
    constexpr const char *news = "btn_know", *switches = "switchAccBtn";  // somebody has played here before
    // Gives up after 90 waits of 0.1, about 9 seconds, and goes on with whatever is there.
    for (int tries = 0; tries < 90 && !pilot.sees(news) && !pilot.sees(switches); ++tries) pilot.wait(0.1);
    if (pilot.sees(switches))
        pilot.tap(switches);
    else if (pilot.sees(news))  // which come once in a run
        pilot.tap(news);
    for (const char* line : {"tap loginBtn", "tap nameField"}) pilot.command(line);
    // Empties the field of a name of up to 30 letters, to which the new one would otherwise be
    // added.
    for (int letters = 0; letters < 30; ++letters) stage().key(Key::Erase);
    pilot.type(std::string(account));
    for (const char* line : {"tap passwordField", "type 123", "tap confirmBtn", "until enterGameBtn 9",
                             "gone confirmBtn", "wait 0.5"})  // the account is checked, which would interrupt a tap
        pilot.command(line);
}

void logIn(Pilot& pilot, std::string_view account) {
    signIn(pilot, account);
    for (const char* line : {"tap enterGameBtn", "until tag_xiake 20"}) pilot.command(line);
    if (pilot.sees("confirmBtn")) pilot.command("tap confirmBtn");
}

void learnWays(Pilot& pilot, const std::string& account) {
    pilot.teach("login", logIn);
    pilot.teach("go", go);
    pilot.teach("popup",
                [](Pilot&, std::string_view kind) { navigator().open(RewardLayerMgrType(Value(kind).toInt())); });
    pilot.teach("switch", [](Pilot&, std::string_view feature) {
        player().setFeatures(Value::object({{std::string(feature), 1}}));
    });
    // The account is captured by value, because the command runs after learnWays has returned.
    pilot.teach("title", [account](Pilot& title, std::string_view) {
        navigator().setState(GAME_STATE::STATE_VERSIONCHECK);
        signIn(title, account);
    });
}
