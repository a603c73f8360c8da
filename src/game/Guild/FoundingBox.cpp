/*
 * Founds a guild in three steps: found() asks how much the player has recharged, check() tests the
 * name, the gold and that amount, and spend() gets the paying request to run. A failed test ends
 * the attempt with a message and leaves the box open for another try.
 */
#include "game/Guild/FoundingBox.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/TextField.h"
#include "engine/Utf8.h"
#include "game/Core/Navigator.h"
#include "game/Core/Platform.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "net/requests/Shop.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {

constexpr int noName = 2900003, tooLong = 2900039, noGold = 2900004, forbidden = 2900041;
// The limit itself is enough: 50 passes and 49 is refused.
constexpr int leastRecharge = 50;  // in yuan

Value rules() {
    return table("data_config_union_config_union").one();
}

}  // namespace

FoundingBox::FoundingBox(const Options&) : Popup({.layout = "guild/founding", .closesOnShade = false}) {
    // The same table entry as the price in check(), so the cost shown and the cost tested can't
    // differ.
    ui.text("gold_need_lbl", rules()["create_guild_need_gold"].toString());
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
    onTap("confirmBtn", [this] { found(); });
    writeIn(*this, ui.get<TextField>("nameField"));
}

// How much he has recharged so far is known to the high shop.
void FoundingBox::found() {
    send(request::mallList, {}, {.then = [this](const Value& reply) { check(reply["charge"]); }});
}

void FoundingBox::check(const Value& paid) {
    const std::string name = ui.get<TextField>("nameField").text();
    if (name.empty()) return toast(errorText(noName));
    // The limit is in characters, so a name in Chinese isn't cut to a third by its three bytes per
    // character in UTF-8.
    if (int(utf8::count(name)) > rules()["guild_name_max_length"].toInt()) return toast(errorText(tooLong));
    const Price price{.first = rules()["create_guild_need_gold"].toLong()};
    if (!mayPay(price, errorText(noGold))) return;
    if (isForbidden(name)) return toast(errorText(forbidden));
    if (paid.toLong() < leastRecharge) return toast(tr("@FoundersHavePaid"));
    const auto keep = [](const Value& reply) { ownGuild().found(reply); };
    const auto enter = [] { navigator().setState(GAME_STATE::STATE_GUILD); };  // or the list, if there is none
    // Holds its own copy of `name`, because it runs later than check() and must send the name that
    // was tested.
    const auto pay = [=, this] {
        // `doubtful` gets the same handler as success, but without the reply that `keep` needs:
        // the guild's screen opens in either case.
        send(request::createGuild, {{"type", 0}, {"name", name}},
             {.keep = keep, .then = [=](const Value&) { enter(); }, .doubtful = enter});
    };
    spend(*this, price, pay, {.tooPoor = errorText(noGold)});
}
