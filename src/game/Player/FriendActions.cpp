#include "game/Player/FriendActions.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Utf8.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

using Group = FriendModel;

constexpr int perPage = 6, shortestSearch = 2;

// The ids of the messages that tell the player the result.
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
    showToast(errorText(what));
}

std::function<void(const Json&)> telling(int what) {
    return [what](const Json&) { tell(what); };
}

void addEnergy(const Json& gain) {
    player().setStats({.energy = player().energy().current + gain.toInt()});
}

}  // namespace

void giveEnergy(Scope& owner, const std::string& account) {
    const auto keep = [=](const Json& reply) {
        friendModel().changeFriend(account, [&](Friend& one) { one.gotEnergyToday = reply["result"].toBool(); });
    };
    send(owner, request::sendEnergy, {{"account", account}}, {.updateModels = keep, .then = telling(EnergySent)});
}

void claimEnergy(Scope& owner, const Friend& gift) {
    if (player().energy().current >= player().energy().max) return tell(EnergyFull);
    const auto keep = [=](const Json& reply) {
        addEnergy(reply["nailiNum"]);
        friendModel().setRemainingGifts(std::max(0, friendModel().remainingGifts() - 1));
        friendModel().removeOneGift(gift);
    };
    send(owner, request::takeEnergy, {{"account", gift.account}}, {.updateModels = keep, .then = telling(EnergyTaken)});
}

void claimAllEnergy(Scope& owner) {
    if (friendModel().list(Group::EnergyGifts).empty()) return tell(NoEnergy);
    const auto keep = [](const Json& reply) {
        addEnergy(reply["nailiNum"]);
        friendModel().setRemainingGifts(reply["restNailiNum"].toInt());
        friendModel().setList(Group::EnergyGifts, reply["nailiList"]);
        friendModel().setList(Group::Friends, reply["friendList"]);
    };
    send(owner, request::takeAllEnergy, {}, {.updateModels = keep, .then = telling(AllEnergyTaken)});
}

void sendFriendRequest(Scope& owner, const std::string& account, const std::string& greeting) {
    if (player().isSelf(account)) return tell(NotYourself);
    const auto keep = [=](const Json& reply) {
        if (reply["result"].toInt() == 1) friendModel().remove(Group::SearchResults, account);
    };
    const auto then = [](const Json& reply) { tell(reply["result"].toInt() == 1 ? Asked : AlreadyAsked); };
    send(owner, request::requestFriendship, {{"content", withWordsMasked(greeting)}, {"account", account}},
         {.updateModels = keep, .then = then});
}

void acceptFriendRequest(Scope& owner, const std::string& account) {
    const auto keep = [=](const Json& reply) {
        friendModel().moveBetweenLists(account, Group::FriendRequests, Group::Friends, [&](Friend& one) {
            one.gotEnergyToday = reply["isSendNaili"].toBool();
            one.remainingDuels = reply["surplusCnt"].toInt();
        });
    };
    send(owner, request::acceptFriendship, {{"account", account}}, {.updateModels = keep, .then = telling(Accepted)});
}

void declineFriendRequest(Scope& owner, const std::string& account) {
    const auto keep = [=](const Json&) { friendModel().remove(Group::FriendRequests, account); };
    send(owner, request::refuseFriendship, {{"account", account}}, {.updateModels = keep, .then = telling(Refused)});
}

void acceptAllFriendRequests(Scope& owner) {
    if (friendModel().list(Group::FriendRequests).empty()) return tell(NobodyAsks);
    const auto keep = [](const Json& reply) {
        friendModel().setList(Group::Friends, reply["friendList"]);
        friendModel().setList(Group::FriendRequests, reply["requestList"]);
    };
    const auto then = [](const Json& reply) {
        // The server misspells this key.
        const int limit = reply["firendLimitType"].toInt();
        tell(limit == 1 ? TooManyFriends : limit == 2 ? HeHasTooMany : AllAccepted);
    };
    send(owner, request::acceptAllFriendships, {}, {.updateModels = keep, .then = then});
}

void declineAllFriendRequests(Scope& owner) {
    if (friendModel().list(Group::FriendRequests).empty()) return tell(NobodyAsks);
    const auto keep = [](const Json&) { friendModel().setList(Group::FriendRequests, {}); };
    send(owner, request::refuseAllFriendships, {}, {.updateModels = keep, .then = telling(Refused)});
}

void removeFriend(Scope& owner, const std::string& account) {
    const auto keep = [=](const Json&) { friendModel().remove(Group::Friends, account); };
    send(owner, request::removeFriend, {{"account", account}},
         {.updateModels = keep, .then = telling(NoLongerFriends)});
}

void blockPlayer(Scope& owner, const std::string& account) {
    const auto keep = [=](const Json& reply) {
        if (reply["result"].toInt() == 1) friendModel().block(account);
    };
    const auto then = [](const Json& reply) {
        if (reply["result"].toInt() == 1) tell(Blocked);
    };
    send(owner, request::blockPlayer, {{"type", 1}, {"facc", account}}, {.updateModels = keep, .then = then});
}

// The server says to which list the account returns.
void unblockPlayer(Scope& owner, const std::string& account) {
    const auto keep = [=](const Json& reply) {
        if (reply["result"].toInt() != 1) return;
        const int status = reply["status"].toInt();
        if (status == int(FriendModel::Relation::Friend))
            friendModel().moveBetweenLists(account, Group::BlockedPlayers, Group::Friends);
        if (status == int(FriendModel::Relation::Requested))
            friendModel().moveBetweenLists(account, Group::BlockedPlayers, Group::FriendRequests);
        friendModel().remove(Group::BlockedPlayers, account);
    };
    const auto then = [](const Json& reply) {
        if (reply["result"].toInt() == 1) tell(Unblocked);
    };
    send(owner, request::blockPlayer, {{"type", 0}, {"facc", account}}, {.updateModels = keep, .then = then});
}

bool PlayerSearch::checkText() const {
    const int length = utf8::characterCount(text);
    const bool digits = std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
    const int wrong = length < shortestSearch               ? TooShort
                      : length > FriendModel::maxNameLength ? TooLong
                      : searchBy == Number && !digits       ? OnlyDigits
                                                            : 0;
    if (wrong) tell(wrong);
    return !wrong;
}

void searchPlayers(Scope& owner, const PlayerSearch& search, std::function<void(const Json& next)> onFound) {
    if (!search.checkText()) return;
    const auto keep = [](const Json& reply) { friendModel().setList(Group::SearchResults, reply["searchList"]); };
    const auto then = [onFound = std::move(onFound)](const Json& reply) {
        if (reply["searchList"].size() == 0) tell(NobodyFound);
        if (onFound) onFound(reply["flag"]);
    };
    send(owner, request::findPlayers,
         {{"type", search.searchBy}, {"searchNum", perPage}, {"flag", search.nextPage}, {"content", search.text}},
         {.updateModels = keep, .then = then});
}

void fetchRecommendedPlayers(Scope& owner) {
    const auto keep = [](const Json& reply) { friendModel().setList(Group::SearchResults, reply); };
    send(owner, request::recommendedFriends, {{"num", perPage}}, {.updateModels = keep});
}
