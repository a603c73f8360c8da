#include "game/Guild/AffairsBox.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"

namespace {
constexpr int ofStepping = 4;  // in the table of help lines
}

AffairsBox::AffairsBox(const Options&) : Popup({.layout = "guild/affairs"}) {
    ui.show("demise_btn", ownGuild().job() == GUILD_JOB_TYPE::leader);
    onTap("verify_btn", [this] {
        close();
        navigator().changeState(GAME_STATE::STATE_GUILD_VERIFY);
    });
    onTap("demise_btn", [this] { stepDown(); });
}

// His deputy leads from then on. The open screen shows what he may still do.
void AffairsBox::stepDown() {
    const auto keep = [](const Value&) { ownGuild().set({.job = int(GUILD_JOB_TYPE::normal)}); };
    const auto then = [this](const Value&) {
        close();
        navigator().setState(GAME_STATE::STATE_GUILD);
    };
    open<Ask>({.text = table("data_ui_ui").find(ofStepping)["content"].toString(),
               .yes = [=, this] { send(request::giveUpLeadership, {}, {.keep = keep, .then = then}); }});
}
