/*
 * Offers the actions for one friend and reports the chosen one to a callback before closing.
 * Talking is reported only after the server has confirmed that the friend can be reached.
 */
#include "game/Friend/FriendManageBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {
constexpr int outOfReach = 3200013;
}

FriendManageBox::FriendManageBox(Options options)
    : Popup({.layout = "friend/friend_manage_box", .closers = {"close_btn"}}), options_(std::move(options)) {
    ui.text("titleLabel", options_.who.name);
    ui.text("pk_btn", fmt::format("{}({})", tr("@Qiecuo"), options_.who.duels));
    ui.show("pk_btn", player().feature("hy_qiecuo"));
    onTap("chat_btn", [this] { talk(); });
    for (const auto& [name, what] :
         {std::pair{"info_btn", Look}, {"pk_btn", Fight}, {"break_btn", End}, {"pullBack_btn", Block}})
        onTap(name, [this, choice = what] { choose(choice); });
}

void FriendManageBox::choose(Choice what) {
    // The box closes last, so `options_` still exists during the callback.
    tell(options_.chosen, what);
    close();
}

// Not with somebody who does not want to hear the player.
void FriendManageBox::talk() {
    const auto then = [this](const Value& reply) {
        // A reply without "blacked" counts as 1, so the talk opens only on an explicit 0.
        // Otherwise the box stays open.
        reply["blacked"].toInt(1) == 0 ? choose(Talk) : toast(errorText(outOfReach));
    };
    send(request::relation, {{"facc", options_.who.account}}, {.then = then});
}
