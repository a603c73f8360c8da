/*
 * Runs a small box of actions on one account: view its line-up, ask for friendship or block it.
 * Asking and blocking both start with request::relation for that account, and the reply decides
 * what follows. A refusal ends in a toast; otherwise askForFriendship or ::block takes over.
 */
#include "game/Chat/ChatManageBox.h"

#include "data/Texts.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/FriendActions.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

using Relation = FriendModel::Relation;

// These numbers are ids for errorText. None may be 0, because whyNot returns 0 for no refusal.
enum Told {
    Blocked = 3200014,
    BlockedByHim = 3200018,
    BlockedAfterAsking = 3200019,
    BlockedFriend = 3200017,
    FriendAlready = 3200016,
    AskedAlready = 2900018,
    BlockedAlready = 3200015,
};

// Why a request for friendship is of no use; 0: it may be sent.
int whyNot(const Value& reply) {
    // In each case black is tested first: status Asked gives 3200019 with black 1 and 2900018
    // without. blacked matters only in the default case.
    const bool black = reply["black"].toInt() == 1, blacked = reply["blacked"].toInt() == 1;
    switch (Relation(reply["status"].toInt())) {
        case Relation::Asked:
            return black ? BlockedAfterAsking : AskedAlready;
        case Relation::Friend:
            return black ? BlockedFriend : FriendAlready;
        default:
            return black ? Blocked : blacked ? BlockedByHim : 0;
    }
}

}  // namespace

ChatManageBox::ChatManageBox(Options options)
    : Popup({.layout = "chat/chat_manage_box", .closers = {"close_btn"}}), account_(std::move(options.account)) {
    ui.text("titleLabel", options.name);
    onTap("info_btn", [this] { showLineUp(*this, account_, guard([this] { close(); })); });
    onTap("apply_btn", [this] { ask(); });
    onTap("pullBack_btn", [this] { block(); });
}

void ChatManageBox::ask() {
    const auto then = [this](const Value& reply) {
        if (const int why = whyNot(reply)) return toast(errorText(why));
        askForFriendship(*this, account_, tr("@ContentTxt"));
    };
    send(request::relation, {{"facc", account_}}, {.then = then});
}

void ChatManageBox::block() {
    const auto then = [this](const Value& reply) {
        // Values other than 0 stop here. Below, the :: is required, since a plain block would find
        // this method.
        if (reply["black"].toInt() != 0) return toast(errorText(BlockedAlready));
        ::block(*this, account_);
    };
    send(request::relation, {{"facc", account_}}, {.then = then});
}
