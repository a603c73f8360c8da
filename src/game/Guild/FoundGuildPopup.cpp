/*
 * Checks a guild name and the player's means, then founds the guild. A tap on the confirm button
 * first fetches the recharged amount, and the checks run when that reply arrives. What passes them
 * goes to the spending confirmation, which gets the actual request as a callback.
 */
#include "game/Guild/FoundGuildPopup.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "net/requests/Shop.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int noNameError = 2900003, tooLongError = 2900039, noGoldError = 2900004, forbiddenNameError = 2900041;
// A founder must have recharged at least this much, in yuan.
constexpr int minRechargeYuan = 50;

}  // namespace

// A tap outside doesn't close the popup, so a half-typed name isn't lost by accident.
FoundGuildPopup::FoundGuildPopup() : Popup({.layout = "guild/founding", .closesOnTapOutside = false}) {
    ui.setText("gold_need_lbl", guildSettings()["create_guild_need_gold"].toString());
    onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
    onTap("confirmBtn", [this] { fetchRechargeThenConfirmFounding(); });
    focusOnDesktop(*this, ui.get<TextField>("nameField"));
}

// Only the recharge shop's reply says how much the player has recharged so far.
void FoundGuildPopup::fetchRechargeThenConfirmFounding() {
    send(request::rechargeMilestoneShopOffers, {},
         {.then = [this](const Json& reply) { confirmFounding(reply["charge"]); }});
}

// Reads the name only now, after the reply, so edits made while waiting still count. The checks
// stop at the first failure, so the player sees one message at a time.
void FoundGuildPopup::confirmFounding(const Json& rechargedYuan) {
    const std::string name = ui.get<TextField>("nameField").text();
    if (name.empty()) return showToast(errorText(noNameError));
    // Counts characters and not bytes: six Chinese characters take 18 bytes in UTF-8 but count as
    // 6. A name of exactly the maximum length passes.
    if (int(utf8::characterCount(name)) > guildSettings()["guild_name_max_length"].toInt())
        return showToast(errorText(tooLongError));
    const Price price{.basePrice = guildSettings()["create_guild_need_gold"].toLong()};
    if (!checkAffordable(price, errorText(noGoldError))) return;
    if (isForbiddenInNames(name)) return showToast(errorText(forbiddenNameError));
    if (rechargedYuan.toLong() < minRechargeYuan) return showToast(tr("@FoundersHavePaid"));
    const auto updateModels = [](const Json& reply) { ownGuild().loadRecord(reply); };
    // Without a guild this screen shows the list of guilds.
    const auto openGuild = [] { navigator().openNewScreen(ScreenId::GuildScreen); };
    // Copies `name`, so the request sends the very name that was checked, even if the field
    // changes before the player confirms.
    const auto found = [=, this] {
        // After a lost reply it is unknown whether the guild was founded. Opening the guild screen
        // suits both outcomes, and nothing is sent a second time.
        send(request::createGuild, {{"type", 0}, {"name", name}},
             {.updateModels = updateModels, .then = [=](const Json&) { openGuild(); }, .onLostReply = openGuild});
    };
    confirmLargeSpending(*this, price, found, {.shortageMessageOverride = errorText(noGoldError)});
}
