#include "game/Friend/FriendMenuPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {
constexpr int outOfReach = 3200013;
}

FriendMenuPopup::FriendMenuPopup(Options options)
    : Popup({.layout = "friend/friend_manage_box", .closeButtonNames = {"close_btn"}}), options_(std::move(options)) {
    ui.setText("titleLabel", options_.friendRecord.name);
    ui.setText("pk_btn", fmt::format("{}({})", tr("@Qiecuo"), options_.friendRecord.remainingDuels));
    ui.setVisible("pk_btn", player().serverSwitch("hy_qiecuo"));
    onTap("chat_btn", [this] { openChat(); });
    for (const auto& [name, what] :
         {std::pair{"info_btn", Look}, {"pk_btn", Fight}, {"break_btn", End}, {"pullBack_btn", Block}})
        onTap(name, [this, choice = what] { choose(choice); });
}

void FriendMenuPopup::choose(Command command) {
    notifyOpener(options_.onChosen, command);
    close();
}

// The server says first whether the friend has blocked the player.
void FriendMenuPopup::openChat() {
    const auto then = [this](const Json& reply) {
        reply["blacked"].toInt(1) == 0 ? choose(Talk) : showToast(errorText(outOfReach));
    };
    send(request::friendRelation, {{"facc", options_.friendRecord.account}}, {.then = then});
}
