#include "game/Chat/ChatPlayerPopup.h"

#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/FriendActions.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

using Relation = FriendModel::Relation;

enum Told {
    Blocked = 3200014,
    BlockedByHim = 3200018,
    BlockedAfterAsking = 3200019,
    BlockedFriend = 3200017,
    FriendAlready = 3200016,
    AskedAlready = 2900018,
    BlockedAlready = 3200015,
};

// Returns the id of the text that says why a friend request is not possible, or 0 if it is possible.
int whyNot(const Json& reply) {
    const bool black = reply["black"].toInt() == 1, blacked = reply["blacked"].toInt() == 1;
    switch (Relation(reply["status"].toInt())) {
        case Relation::Requested:
            return black ? BlockedAfterAsking : AskedAlready;
        case Relation::Friend:
            return black ? BlockedFriend : FriendAlready;
        default:
            return black ? Blocked : blacked ? BlockedByHim : 0;
    }
}

}  // namespace

ChatPlayerPopup::ChatPlayerPopup(Options options)
    : Popup({.layout = "chat/chat_manage_box", .closeButtonNames = {"close_btn"}}),
      account_(std::move(options.account)) {
    ui.setText("titleLabel", options.name);
    onTap("info_btn", [this] { openOtherLineUp(*this, account_, onlyWhileAlive([this] { close(); })); });
    onTap("apply_btn", [this] { confirmFriendRequest(); });
    onTap("pullBack_btn", [this] { confirmBlock(); });
}

void ChatPlayerPopup::confirmFriendRequest() {
    const auto then = [this](const Json& reply) {
        if (const int why = whyNot(reply)) return showToast(errorText(why));
        sendFriendRequest(*this, account_, tr("@ContentTxt"));
    };
    send(request::friendRelation, {{"facc", account_}}, {.then = then});
}

void ChatPlayerPopup::confirmBlock() {
    const auto then = [this](const Json& reply) {
        if (reply["black"].toInt() != 0) return showToast(errorText(BlockedAlready));
        ::blockPlayer(*this, account_);
    };
    send(request::friendRelation, {{"facc", account_}}, {.then = then});
}
