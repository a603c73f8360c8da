#include "game/Player/FriendActions.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Words.h"
#include "engine/Utf8.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

using Group = FriendModel;

constexpr int perPage = 6, shortestSearch = 2;

// What the player reads, by number.
enum Told {
    EnergyFull = 3200002,
    TooManyFriends = 3200004,
    HeHasTooMany = 3200005,
    NotYourself = 3200009,
    NoEnergy = 3200011,
    OnlyDigits = 3200101,
    TooShort = 3200102,
    NoLongerFriends = 3200104,
    NobodyFound = 3200105,
    EnergyTaken = 3200106,
    NobodyAsks = 3200109,
    AllAccepted = 3200110,
    Refused = 3200111,
    EnergySent = 3200112,
    AllEnergyTaken = 3200113,
    Accepted = 3200114,
    Asked = 3200115,
    TooLong = 3200116,
    Blocked = 3200118,
    Unblocked = 3200119,
    AlreadyAsked = 2900018,
};

void tell(int what) {
    toast(errorText(what));
}

std::function<void(const Value&)> telling(int what) {
    return [what](const Value&) { tell(what); };
}

void addEnergy(const Value& gain) {
    player().set({.energy = player().energy().now + gain.toInt()});
}

}  // namespace

void sendEnergy(Scope& asking, const std::string& account) {
    const auto keep = [=](const Value& reply) {
        friendModel().change(account, [&](Friend& one) { one.hasEnergy = reply["result"].toBool(); });
    };
    send(asking, request::sendEndurance, {{"account", account}}, {.keep = keep, .then = telling(EnergySent)});
}

void takeEnergy(Scope& asking, const Friend& gift) {
    if (player().energy().now >= player().energy().full) return tell(EnergyFull);
    const auto keep = [=](const Value& reply) {
        addEnergy(reply["nailiNum"]);
        friendModel().setGiftsLeft(std::max(0, friendModel().giftsLeft() - 1));
        friendModel().removeGift(gift);
    };
    send(asking, request::takeEndurance, {{"account", gift.account}}, {.keep = keep, .then = telling(EnergyTaken)});
}

void takeAllEnergy(Scope& asking) {
    if (friendModel().list(Group::Gifts).empty()) return tell(NoEnergy);
    const auto keep = [](const Value& reply) {
        addEnergy(reply["nailiNum"]);
        friendModel().setGiftsLeft(reply["restNailiNum"].toInt());
        friendModel().setList(Group::Gifts, reply["nailiList"]);
        friendModel().setList(Group::Friends, reply["friendList"]);
    };
    send(asking, request::takeAllEndurance, {}, {.keep = keep, .then = telling(AllEnergyTaken)});
}

void askForFriendship(Scope& asking, const std::string& account, const std::string& greeting) {
    if (player().isSelf(account)) return tell(NotYourself);
    const auto keep = [=](const Value& reply) {
        if (reply["result"].toInt() == 1) friendModel().remove(Group::Found, account);
    };
    const auto then = [](const Value& reply) { tell(reply["result"].toInt() == 1 ? Asked : AlreadyAsked); };
    send(asking, request::askFriend, {{"content", masked(greeting)}, {"account", account}},
         {.keep = keep, .then = then});
}

void accept(Scope& asking, const std::string& account) {
    const auto keep = [=](const Value& reply) {
        friendModel().move(account, Group::Requests, Group::Friends, [&](Friend& one) {
            one.hasEnergy = reply["isSendNaili"].toBool();
            one.duels = reply["surplusCnt"].toInt();
        });
    };
    send(asking, request::acceptFriend, {{"account", account}}, {.keep = keep, .then = telling(Accepted)});
}

void refuse(Scope& asking, const std::string& account) {
    const auto keep = [=](const Value&) { friendModel().remove(Group::Requests, account); };
    send(asking, request::refuseFriend, {{"account", account}}, {.keep = keep, .then = telling(Refused)});
}

void acceptAll(Scope& asking) {
    if (friendModel().list(Group::Requests).empty()) return tell(NobodyAsks);
    const auto keep = [](const Value& reply) {
        friendModel().setList(Group::Friends, reply["friendList"]);
        friendModel().setList(Group::Requests, reply["requestList"]);
    };
    const auto then = [](const Value& reply) {
        const int limit = reply["firendLimitType"].toInt();  // so the server writes it
        tell(limit == 1 ? TooManyFriends : limit == 2 ? HeHasTooMany : AllAccepted);
    };
    send(asking, request::acceptAllFriends, {}, {.keep = keep, .then = then});
}

void refuseAll(Scope& asking) {
    if (friendModel().list(Group::Requests).empty()) return tell(NobodyAsks);
    const auto keep = [](const Value&) { friendModel().setList(Group::Requests, {}); };
    send(asking, request::refuseAllFriends, {}, {.keep = keep, .then = telling(Refused)});
}

void endFriendship(Scope& asking, const std::string& account) {
    const auto keep = [=](const Value&) { friendModel().remove(Group::Friends, account); };
    send(asking, request::removeFriend, {{"account", account}}, {.keep = keep, .then = telling(NoLongerFriends)});
}

void block(Scope& asking, const std::string& account) {
    const auto keep = [=](const Value& reply) {
        if (reply["result"].toInt() == 1) friendModel().block(account);
    };
    const auto then = [](const Value& reply) {
        if (reply["result"].toInt() == 1) tell(Blocked);
    };
    send(asking, request::blockPlayer, {{"type", 1}, {"facc", account}}, {.keep = keep, .then = then});
}

// He is again what he was before.
void unblock(Scope& asking, const std::string& account) {
    const auto keep = [=](const Value& reply) {
        if (reply["result"].toInt() != 1) return;
        const int status = reply["status"].toInt();
        if (status == int(FriendModel::Relation::Friend)) friendModel().move(account, Group::Blocked, Group::Friends);
        if (status == int(FriendModel::Relation::Asked)) friendModel().move(account, Group::Blocked, Group::Requests);
        friendModel().remove(Group::Blocked, account);
    };
    const auto then = [](const Value& reply) {
        if (reply["result"].toInt() == 1) tell(Unblocked);
    };
    send(asking, request::blockPlayer, {{"type", 0}, {"facc", account}}, {.keep = keep, .then = then});
}

bool PlayerSearch::fits() const {
    const int length = utf8::count(text);
    const bool digits = std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
    const int wrong = length < shortestSearch             ? TooShort
                      : length > FriendModel::longestName ? TooLong
                      : by == Number && !digits           ? OnlyDigits
                                                          : 0;
    if (wrong) tell(wrong);
    return !wrong;
}

void search(Scope& asking, const PlayerSearch& what, std::function<void(const Value& next)> found) {
    if (!what.fits()) return;
    const auto keep = [](const Value& reply) { friendModel().setList(Group::Found, reply["searchList"]); };
    const auto then = [found = std::move(found)](const Value& reply) {
        if (reply["searchList"].size() == 0) tell(NobodyFound);
        if (found) found(reply["flag"]);
    };
    send(asking, request::findFriends,
         {{"type", what.by}, {"searchNum", perPage}, {"flag", what.page}, {"content", what.text}},
         {.keep = keep, .then = then});
}

void recommend(Scope& asking) {
    const auto keep = [](const Value& reply) { friendModel().setList(Group::Found, reply); };
    send(asking, request::recommendedFriends, {{"num", perPage}}, {.keep = keep});
}
