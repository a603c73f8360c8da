/*
 * Connects the buttons of a message author's menu with actions on the author's account. Viewing
 * the line-up opens at once, while a friend request or a block first fetches the current relation
 * from the server. The handler of that reply either shows why the action is refused or carries it
 * out.
 */
#include "game/Chat/ChatPlayerPopup.h"

#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/FriendActions.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

using Relation = FriendModel::Relation;

enum MessageId {
    Blocked = 3200014,
    BlockedByOther = 3200018,
    BlockedWithRequest = 3200019,
    BlockedFriend = 3200017,
    AlreadyFriend = 3200016,
    AlreadyRequested = 2900018,
    AlreadyBlocked = 3200015,
};

// Returns 0 if a friend request is possible.
int refusalTextId(const Json& reply) {
    // The result depends on status first, then on these flags. A friend with black 1 gives
    // 3200017, and with black 0 gives 3200016. With another status and black 0, blacked 1 gives
    // 3200018, and only if both are 0 is the result 0.
    const bool isBlocked = reply["black"].toInt() == 1, hasBlockedPlayer = reply["blacked"].toInt() == 1;
    switch (Relation(reply["status"].toInt())) {
        case Relation::Requested:
            return isBlocked ? BlockedWithRequest : AlreadyRequested;
        case Relation::Friend:
            return isBlocked ? BlockedFriend : AlreadyFriend;
        default:
            return isBlocked ? Blocked : hasBlockedPlayer ? BlockedByOther : 0;
    }
}

}  // namespace

ChatPlayerPopup::ChatPlayerPopup(Author author)
    : Popup({.layout = "chat/chat_manage_box", .closeButtonNames = {"close_btn"}}),
      account_(std::move(author.account)) {
    ui.setText("titleLabel", author.name);
    // The callback captures this and may be called after this popup is gone, hence onlyWhileAlive.
    onTap("info_btn", [this] { openOtherLineUp(*this, account_, onlyWhileAlive([this] { close(); })); });
    onTap("apply_btn", [this] { checkThenSendFriendRequest(); });
    onTap("pullBack_btn", [this] { checkThenBlock(); });
}

void ChatPlayerPopup::checkThenSendFriendRequest() {
    const auto then = [this](const Json& reply) {
        // A nonzero id ends the handler, so sendFriendRequest is reached only with 0.
        if (const int textId = refusalTextId(reply)) return showToast(errorText(textId));
        sendFriendRequest(*this, account_, tr("@ContentTxt"));
    };
    send(request::friendRelation, {{"facc", account_}}, {.then = then});
}

void ChatPlayerPopup::checkThenBlock() {
    const auto then = [this](const Json& reply) {
        if (reply["black"].toInt() != 0) return showToast(errorText(AlreadyBlocked));
        ::blockPlayer(*this, account_);
    };
    send(request::friendRelation, {{"facc", account_}}, {.then = then});
}
