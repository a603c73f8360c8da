/*
 * Offers the tasks of running a guild and carries out the leader's resignation. The plain buttons
 * close the popup and lead on to a screen or another popup. Resigning takes several steps: the
 * members are fetched to name a likely successor, the player confirms, the request is sent, and
 * the screen beneath is reopened for an ordinary member.
 */
#include "game/Guild/GuildManagementPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/GuildMembersScene.h"
#include "game/Guild/GuildTextPopup.h"
#include "game/Guild/SetOpeningTimesPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/HelpPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr int stepDownHint = 4;
constexpr int notAvailableError = 2800001;

// Opens the present screen anew if it depends on the player's post. An ordinary member may not see the applicants, so
// the members are shown instead.
void reopenScreen() {
    ScreenId screenId = navigator().currentScreenId();
    if (screenId == GuildApplicantsScreen) screenId = GuildMembersScreen;
    // Any other screen is left as it is.
    for (const ScreenId affectedScreen :
         {GuildScreen, GuildHomeScreen, GuildListScreen, GuildMembersScreen, GuildDonationScreen, GuildLogScreen})
        if (screenId == affectedScreen) return navigator().openNewScreen(screenId);
}

}  // namespace

GuildManagementPopup::GuildManagementPopup() : Popup({.layout = "guild/affairs"}) {
    // The popup is closed before the action runs, so an action passed here must not rely on it.
    // The present ones capture nothing.
    const auto closeAndRun = [this](const char* button, auto action) {
        onTap(button, [this, action] {
            close();
            action();
        });
    };
    ui.setVisible("zijian_btn", player().serverSwitchOrDefault("zijianbangzhu"));
    ui.setVisible("modify_btn", ownGuild().canManage() && player().serverSwitchOrDefault(guildTextsServerSwitch));
    ui.setVisible("autotime_btn", ownGuild().canManage() && player().serverSwitchOrDefault(openingTimesServerSwitch));
    ui.setVisible("demise_btn", ownGuild().ownPost() == GuildPost::Leader);
    closeAndRun("verify_btn", [] { navigator().goToScreen(GuildApplicantsScreen, GuildMembersScene::Applicants); });
    closeAndRun("modify_btn", [] { openPopup<GuildTextPopup>(GuildText::Declaration); });
    closeAndRun("autotime_btn", [] { openPopup<SetOpeningTimesPopup>(); });
    onTap("zijian_btn", [] { showToast(errorText(notAvailableError)); });
    onTap("demise_btn", [this] { confirmGivingUpLeadership(); });
}

// The server chooses the new leader and prefers the deputy, so the question names the deputy if there is one.
void GuildManagementPopup::confirmGivingUpLeadership() {
    // The server's consent makes the player an ordinary member locally, without fetching the guild
    // again.
    const auto updateModels = [](const Json&) { ownGuild().applyUpdate({.post = int(GuildPost::Member)}); };
    const auto then = [this](const Json&) {
        close();
        reopenScreen();
    };
    // After a lost reply the guild is fetched to learn what happened. Only if the player no longer
    // leads does it end like a success; otherwise the popup stays open.
    const auto checkIfDone = [=, this] {
        refetchGuild(*this, [=] {
            if (ownGuild().ownPost() != GuildPost::Leader) then({});
        });
    };
    const auto askPlayer = [=, this](const std::string& deputyName) {
        // Without a deputy the line about the successor is dropped and only the general hint
        // remains.
        const std::string successor = deputyName.empty() ? "" : tr("@GuildHeir", deputyName) + "\n";
        open<QuestionPopup>({.text = successor + interfaceText(stepDownHint), .onConfirmed = [=, this] {
                                 send(request::giveUpLeadership, {},
                                      {.updateModels = updateModels, .then = then, .onLostReply = checkIfDone});
                             }});
    };
    Request members = requestUpdatingOwnPost(request::guildMembers);
    members.handlers.then = [=](const Json& reply) {
        const Json list = reply["roleUnionList"];
        askPlayer(deputyLeaderName(List<Json>(list.begin(), list.end())));
    };
    // The deputy's name is a courtesy, so failing to get the members does not stop the
    // resignation; the question is asked without a name.
    members.handlers.onFailure = [=](const RequestError&) { askPlayer(""); };
    members.handlers.callerShowsErrors = true;
    sendAll(*this, {members});
}
