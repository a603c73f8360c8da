/*
 * Shows the popup for managing the guild and lets the leader give up the post. The constructor
 * shows or hides buttons by post and feature switch and ties them to screens and popups. Stepping
 * down is a chain: the member list gives the deputy's name, the player confirms, the request goes
 * out, and its answer updates the post, closes the box and renews the screen behind it.
 */
#include "game/Guild/AffairsBox.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/GuildMembers.h"
#include "game/Guild/GuildTextBox.h"
#include "game/Guild/OpeningTimes.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

constexpr int ofStepping = 4;  // in the table of help lines
constexpr int notYet = 2800001;

// Where it matters what he may do. He looks at applications no more.
void showAnew() {
    // A state outside the list below is left alone, so other screens are not set again.
    GAME_STATE now = navigator().currentState();
    if (now == STATE_GUILD_VERIFY) now = STATE_GUILD_ALLMEMBER;
    for (const GAME_STATE one : {STATE_GUILD, STATE_GUILD_MAINSCENE, STATE_GUILD_GUILDLIST, STATE_GUILD_ALLMEMBER,
                                 STATE_GUILD_DADIAN, STATE_GUILD_DYNAMIC})
        if (now == one) return navigator().setState(now);
}

}  // namespace

AffairsBox::AffairsBox(const Options&) : Popup({.layout = "guild/affairs"}) {
    // The box closes before `what` runs. The functions passed below capture nothing, so they do
    // not depend on the box.
    const auto instead = [this](const char* button, auto what) {
        onTap(button, [this, what] {
            close();
            what();
        });
    };
    ui.show("zijian_btn", player().feature("zijianbangzhu"));
    ui.show("modify_btn", ownGuild().leads() && player().feature(switchOfTexts));
    ui.show("autotime_btn", ownGuild().leads() && player().feature(switchOfOpeningTimes));
    ui.show("demise_btn", ownGuild().job() == GUILD_JOB_TYPE::leader);
    instead("verify_btn", [] { navigator().changeState(STATE_GUILD_VERIFY, GuildMembers::Applicants); });
    instead("modify_btn", [] { openPopup<GuildTextBox>({GuildText::Declaration}); });
    instead("autotime_btn", [] { openPopup<OpeningTimes>({}); });
    onTap("zijian_btn", [] { toast(errorText(notYet)); });
    onTap("demise_btn", [this] { stepDown(); });
}

// The server chooses who leads from then on. The question names the deputy, who comes first, if there is one. The open
// screen then shows what the player may still do.
void AffairsBox::stepDown() {
    const auto keep = [](const Value&) { ownGuild().set({.job = int(GUILD_JOB_TYPE::normal)}); };
    const auto then = [this](const Value&) {
        close();
        showAnew();
    };
    // If it is doubtful whether the request took effect, the guild is loaded again. The box closes
    // only if the player is no longer leader; otherwise it stays open.
    const auto look = [=, this] {
        renewGuild(*this, [=] {
            if (ownGuild().job() != GUILD_JOB_TYPE::leader) then({});
        });
    };
    // With a name the question has the line about the successor above the help text; with an empty
    // name it is the help text alone.
    const auto confirm = [=, this](const std::string& deputyName) {
        const std::string successor = deputyName.empty() ? "" : tr("@GuildHeir", deputyName) + "\n";
        open<Ask>({.text = successor + table("data_ui_ui").find(ofStepping)["content"].toString(), .yes = [=, this] {
                       send(request::giveUpLeadership, {}, {.keep = keep, .then = then, .doubtful = look});
                   }});
    };
    // A failed member list does not stop the player from stepping down: the question then appears
    // without a name.
    Question members = askGuild(request::guildMembers);
    members.answer = {.then =
                          [=](const Value& reply) {
                              const Value list = reply["roleUnionList"];
                              confirm(nameOfDeputy(List<Value>(list.begin(), list.end())));
                          },
                      .failed = [=](const Refusal&) { confirm(""); },
                      .ownWords = true};
    sendAll(*this, {members});
}
