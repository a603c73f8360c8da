/*
 * Shows the commands for one friend and passes the chosen one to the opener, which carries it out.
 * Chatting takes a detour through a request, while the other commands are passed on at once.
 */
#include "game/Friend/FriendMenuPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {
constexpr int notReachableError = 3200013;
}

FriendMenuPopup::FriendMenuPopup(Options options)
    : Popup({.layout = "friend/friend_manage_box", .closeButtonNames = {"close_btn"}}), options_(std::move(options)) {
    ui.setText("titleLabel", options_.friendRecord.name);
    ui.setText("pk_btn", fmt::format("{}({})", tr("@Qiecuo"), options_.friendRecord.remainingDuels));
    // The server can switch friendly duels off, which hides the button.
    ui.setVisible("pk_btn", player().serverSwitchOrDefault("hy_qiecuo"));
    onTap("chat_btn", [this] { chatUnlessBlockedByFriend(); });
    for (const auto& [name, command] :
         {std::pair{"info_btn", ShowLineUp}, {"pk_btn", Duel}, {"break_btn", EndFriendship}, {"pullBack_btn", Block}})
        onTap(name, [this, choice = command] { chooseAndClose(choice); });
}

void FriendMenuPopup::chooseAndClose(Command command) {
    // The opener is told first, because `options_` belongs to this popup and must outlast the
    // callback.
    notifyOpener(options_.onChosen, command);
    close();
}

// The server says first whether the friend has blocked the player.
void FriendMenuPopup::chatUnlessBlockedByFriend() {
    const auto then = [this](const Json& reply) {
        // A missing "blacked" is read as 1, so only an explicit 0 opens the chat. In the other
        // case the popup stays open for another command.
        reply["blacked"].toInt(1) == 0 ? chooseAndClose(Chat) : showToast(errorText(notReachableError));
    };
    send(request::friendRelation, {{"facc", options_.friendRecord.account}}, {.then = then});
}
