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
    GAME_STATE now = navigator().currentState();
    if (now == STATE_GUILD_VERIFY) now = STATE_GUILD_ALLMEMBER;
    for (const GAME_STATE one : {STATE_GUILD, STATE_GUILD_MAINSCENE, STATE_GUILD_GUILDLIST, STATE_GUILD_ALLMEMBER,
                                 STATE_GUILD_DADIAN, STATE_GUILD_DYNAMIC})
        if (now == one) return navigator().setState(now);
}

}  // namespace

AffairsBox::AffairsBox(const Options&) : Popup({.layout = "guild/affairs"}) {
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

// His deputy leads from then on. The open screen shows what he may still do.
void AffairsBox::stepDown() {
    const auto keep = [](const Value&) { ownGuild().set({.job = int(GUILD_JOB_TYPE::normal)}); };
    const auto then = [this](const Value&) {
        close();
        showAnew();
    };
    const auto look = [=, this] {
        renewGuild(*this, [=] {
            if (ownGuild().job() != GUILD_JOB_TYPE::leader) then({});
        });
    };
    whenHeirIsKnown(*this, [=, this](const std::string& heir) {
        if (heir.empty()) return toast(tr("@GuildHasNoHeir"));
        open<Ask>({.text = heir + table("data_ui_ui").find(ofStepping)["content"].toString(), .yes = [=, this] {
                       send(request::giveUpLeadership, {}, {.keep = keep, .then = then, .doubtful = look});
                   }});
    });
}
