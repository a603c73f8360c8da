/*
 * Gives scripts of the pilot the commands of this game. Logging in is played through the real
 * buttons and fields, while the other commands call the navigator or the player directly.
 * playToHomeScreen continues where playToServerChoice stops, and the "title" command uses the
 * latter after going back to the login screen.
 */
#include "start/PilotCommands.h"

#include "data/Player.h"
#include "engine/Pilot.h"
#include "engine/SceneManager.h"
#include "game/Core/Navigator.h"

namespace {

void go(Pilot&, std::string_view where) {
    // In "23 16" the space is at 2, which gives screen 23 and the argument " 16". The min is for a
    // number alone: npos as a start would make substr throw.
    const std::size_t gap = std::min(where.find(' '), where.size());
    navigator().goToScreen(ScreenId(Json(where.substr(0, gap)).toInt()), Json::parse(where.substr(gap)));
}

}  // namespace

void playToServerChoice(Pilot& pilot, std::string_view account) {
    // The news come only once in a run. If an account is logged in already, there is a button to switch accounts.
    constexpr const char *news = "btn_know", *switchAccount = "switchAccBtn";
    // Either button shows that the title screen is ready. After 90 tries of 0.1, about 9 seconds,
    // the script carries on regardless.
    for (int tries = 0; tries < 90 && !pilot.isVisible(news) && !pilot.isVisible(switchAccount); ++tries)
        pilot.wait(0.1);
    if (pilot.isVisible(switchAccount))
        pilot.tap(switchAccount);
    else if (pilot.isVisible(news))
        pilot.tap(news);
    for (const char* line : {"tap loginBtn", "tap nameField"}) pilot.runCommand(line);
    // The field may hold an earlier name, and typing adds to it. Thirty presses clear a name of
    // that length.
    for (int letters = 0; letters < 30; ++letters) scenes().dispatchKey(Key::Backspace);
    pilot.typeText(std::string(account));
    for (const char* line :
         {"tap passwordField", "type 123", "tap confirmBtn", "until enterGameBtn 9", "gone confirmBtn", "wait 0.5"})
        pilot.runCommand(line);
}

void playToHomeScreen(Pilot& pilot, std::string_view accountWithRole) {
    playToServerChoice(pilot, accountWithRole);
    for (const char* line : {"tap enterGameBtn", "until tag_xiake 20"}) pilot.runCommand(line);
    // A popup may lie over the home screen on arrival, so its button is tapped just when it is
    // visible.
    if (pilot.isVisible("confirmBtn")) pilot.runCommand("tap confirmBtn");
}

void addPilotCommands(Pilot& pilot, const std::string& accountForTitleCommand) {
    pilot.addCommand("login", playToHomeScreen);
    pilot.addCommand("go", go);
    pilot.addCommand("popup", [](Pilot&, std::string_view kind) { navigator().open(PopupId(Json(kind).toInt())); });
    pilot.addCommand("switch", [](Pilot&, std::string_view feature) {
        // For "redbag" this passes {"redbag": 1}, an object with a single switch.
        player().updateServerSwitches(Json::object({{std::string(feature), 1}}));
    });
    // Keeps its own copy of the account, as the command outlives this call.
    pilot.addCommand("title", [accountForTitleCommand](Pilot& runningPilot, std::string_view) {
        navigator().openNewScreen(ScreenId::VersionCheckAndLoginScreen);
        playToServerChoice(runningPilot, accountForTitleCommand);
    });
}
