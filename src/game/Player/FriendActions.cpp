/*
 * Carries out what the player does with friends, friend requests, gifts of energy, blocked players
 * and the search for players. The functions share one pattern: conditions that can be checked
 * locally end with a message and no request, and otherwise a request is sent whose `updateModels`
 * changes `friendModel()` or the player's energy, while `then` tells the player the result. Some
 * replies bring whole new lists that replace the old ones; after others, a single entry is moved,
 * changed or removed here.
 */
#include "game/Player/FriendActions.h"

#include "data/ForbiddenWords.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Utf8.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

namespace {

using Group = FriendModel;

constexpr int resultsPerPage = 6, minSearchLength = 2;

// The ids of the messages that tell the player the result.
enum Message {
    EnergyFull = 3200002,
    TooManyFriends = 3200004,
    OtherHasTooManyFriends = 3200005,
    CannotAddYourself = 3200009,
    NoEnergyGifts = 3200011,
    OnlyDigits = 3200101,
    TooShort = 3200102,
    NoLongerFriends = 3200104,
    NoPlayerFound = 3200105,
    EnergyClaimed = 3200106,
    NoFriendRequests = 3200109,
    AllRequestsAccepted = 3200110,
    RequestDeclined = 3200111,
    EnergySent = 3200112,
    AllEnergyClaimed = 3200113,
    RequestAccepted = 3200114,
    RequestSent = 3200115,
    TooLong = 3200116,
    PlayerBlocked = 3200118,
    PlayerUnblocked = 3200119,
    RequestAlreadySent = 2900018,
};

// The enumerators above are passed to `errorText` as ids, so their values have to be ids that it
// has a text for.
void showMessage(int message) {
    showToast(errorText(message));
}

// The handler ignores the reply, so it suits requests whose reply has no result to check.
std::function<void(const Json&)> thenShowMessage(int message) {
    return [message](const Json&) { showMessage(message); };
}

void addEnergy(const Json& amount) {
    // The reply names the increase, but `updateStats` takes the new total: 30 energy and a gift of
    // 5 make 35.
    player().updateStats({.energy = player().energy().current + amount.toInt()});
}

}  // namespace

void giveEnergy(Scope& owner, const std::string& account) {
    const auto updateModels = [=](const Json& reply) {
        // The flag follows the result in both directions, so a refused gift leaves the friend
        // marked as not sent to. The message below appears only on success.
        friendModel().changeFriend(account,
                                   [&](ListedPlayer& entry) { entry.wasSentEnergyToday = reply["result"].toBool(); });
    };
    const auto then = [](const Json& reply) {
        if (reply["result"].toBool()) showMessage(EnergySent);
    };
    send(owner, request::sendEnergy, {{"account", account}}, {.updateModels = updateModels, .then = then});
}

void claimEnergy(Scope& owner, const ListedPlayer& gift) {
    // At or above `softMax` nothing is sent, so the gift stays in the list for later.
    if (player().energy().current >= player().energy().softMax) return showMessage(EnergyFull);
    // The reply arrives after this function has returned, so the lambda holds its own copy of
    // `gift`. A reference could dangle once `removeOneGift` may change the list that it came from.
    const auto updateModels = [=](const Json& reply) {
        addEnergy(reply["nailiNum"]);
        // This reply is not read for a new number of claims, so it is counted down here and stops
        // at 0. `claimAllEnergy` takes the number from its reply instead.
        friendModel().setRemainingClaimsToday(std::max(0, friendModel().remainingClaimsToday() - 1));
        friendModel().removeOneGift(gift);
    };
    send(owner, request::claimEnergy, {{"account", gift.account}},
         {.updateModels = updateModels, .then = thenShowMessage(EnergyClaimed)});
}

void claimAllEnergy(Scope& owner) {
    if (friendModel().list(Group::EnergyGifts).empty()) return showMessage(NoEnergyGifts);
    // The remaining gifts come from the reply, so gifts that were not claimed stay in the list.
    const auto updateModels = [](const Json& reply) {
        addEnergy(reply["nailiNum"]);
        friendModel().setRemainingClaimsToday(reply["restNailiNum"].toInt());
        friendModel().setList(Group::EnergyGifts, reply["nailiList"]);
        friendModel().setList(Group::Friends, reply["friendList"]);
    };
    send(owner, request::claimAllEnergy, {}, {.updateModels = updateModels, .then = thenShowMessage(AllEnergyClaimed)});
}

void sendFriendRequest(Scope& owner, const std::string& account, const std::string& greeting) {
    if (player().isSelf(account)) return showMessage(CannotAddYourself);
    const auto updateModels = [=](const Json& reply) {
        // Any result but 1 counts as a request that was sent before. The account then stays among
        // the search results.
        if (reply["result"].toInt() == 1) friendModel().removeFromList(Group::SearchResults, account);
    };
    const auto then = [](const Json& reply) {
        showMessage(reply["result"].toInt() == 1 ? RequestSent : RequestAlreadySent);
    };
    // Blocked words in the greeting are masked before it leaves the client.
    send(owner, request::requestFriendship, {{"content", withBlockedWordsMasked(greeting)}, {"account", account}},
         {.updateModels = updateModels, .then = then});
}

void acceptFriendRequest(Scope& owner, const std::string& account) {
    const auto updateModels = [=](const Json& reply) {
        // An accepted player becomes a friend without a refetch of the lists, so the reply
        // provides the two values that are set on the moved entry.
        friendModel().moveBetweenLists(account, Group::FriendRequests, Group::Friends, [&](ListedPlayer& entry) {
            entry.wasSentEnergyToday = reply["isSendNaili"].toBool();
            entry.remainingDuels = reply["surplusCnt"].toInt();
        });
    };
    send(owner, request::acceptFriendship, {{"account", account}},
         {.updateModels = updateModels, .then = thenShowMessage(RequestAccepted)});
}

void declineFriendRequest(Scope& owner, const std::string& account) {
    const auto updateModels = [=](const Json&) { friendModel().removeFromList(Group::FriendRequests, account); };
    send(owner, request::refuseFriendship, {{"account", account}},
         {.updateModels = updateModels, .then = thenShowMessage(RequestDeclined)});
}

void acceptAllFriendRequests(Scope& owner) {
    if (friendModel().list(Group::FriendRequests).empty()) return showMessage(NoFriendRequests);
    const auto updateModels = [](const Json& reply) {
        // Limits can leave some requests unaccepted, so both lists are taken from the reply
        // instead of moving the entries here.
        friendModel().setList(Group::Friends, reply["friendList"]);
        friendModel().setList(Group::FriendRequests, reply["requestList"]);
    };
    const auto then = [](const Json& reply) {
        // The server misspells this key.
        const int exceededLimit = reply["firendLimitType"].toInt();
        // A limit of 1 or 2 selects one of the first two messages. Any other value, including 0,
        // means that the requests were accepted.
        showMessage(exceededLimit == 1   ? TooManyFriends
                    : exceededLimit == 2 ? OtherHasTooManyFriends
                                         : AllRequestsAccepted);
    };
    send(owner, request::acceptAllFriendships, {}, {.updateModels = updateModels, .then = then});
}

void declineAllFriendRequests(Scope& owner) {
    if (friendModel().list(Group::FriendRequests).empty()) return showMessage(NoFriendRequests);
    // Nothing can be left over after declining, so the list is emptied without reading the reply.
    const auto updateModels = [](const Json&) { friendModel().setList(Group::FriendRequests, {}); };
    send(owner, request::refuseAllFriendships, {},
         {.updateModels = updateModels, .then = thenShowMessage(RequestDeclined)});
}

void removeFriend(Scope& owner, const std::string& account) {
    const auto updateModels = [=](const Json&) { friendModel().removeFromList(Group::Friends, account); };
    send(owner, request::removeFriend, {{"account", account}},
         {.updateModels = updateModels, .then = thenShowMessage(NoLongerFriends)});
}

void blockPlayer(Scope& owner, const std::string& account) {
    // Blocking and unblocking share one request, with type 1 to block and 0 to unblock. A result
    // other than 1 changes nothing and shows no message.
    const auto updateModels = [=](const Json& reply) {
        if (reply["result"].toInt() == 1) friendModel().markBlocked(account);
    };
    const auto then = [](const Json& reply) {
        if (reply["result"].toInt() == 1) showMessage(PlayerBlocked);
    };
    send(owner, request::setPlayerBlocked, {{"type", 1}, {"facc", account}},
         {.updateModels = updateModels, .then = then});
}

// The server says to which list the account returns.
void unblockPlayer(Scope& owner, const std::string& account) {
    const auto updateModels = [=](const Json& reply) {
        if (reply["result"].toInt() != 1) return;
        const int status = reply["status"].toInt();
        if (status == int(FriendModel::Relation::Friend))
            friendModel().moveBetweenLists(account, Group::BlockedPlayers, Group::Friends);
        if (status == int(FriendModel::Relation::Requested))
            friendModel().moveBetweenLists(account, Group::BlockedPlayers, Group::FriendRequests);
        // This covers accounts that return to neither list. It has to come after the moves, which
        // take the entry out of the blocked players.
        friendModel().removeFromList(Group::BlockedPlayers, account);
    };
    const auto then = [](const Json& reply) {
        if (reply["result"].toInt() == 1) showMessage(PlayerUnblocked);
    };
    send(owner, request::setPlayerBlocked, {{"type", 0}, {"facc", account}},
         {.updateModels = updateModels, .then = then});
}

bool PlayerSearchQuery::checkText() const {
    // Characters are counted instead of bytes: two Chinese characters take 6 bytes in UTF-8 but
    // have length 2, which is just long enough.
    const int length = utf8::characterCount(text);
    const bool hasOnlyDigits = std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
    // The first matching error wins, so a single letter in a search by number is reported as too
    // short, not as a wrong character. 0 means that the text is valid.
    const int error = length < minSearchLength                ? TooShort
                      : length > FriendModel::maxSearchLength ? TooLong
                      : searchBy == Number && !hasOnlyDigits  ? OnlyDigits
                                                              : 0;
    if (error) showMessage(error);
    return !error;
}

void replacePlayerSearchResults(Scope& owner, const PlayerSearchQuery& search,
                                std::function<void(const Json& next)> onNextPageCursor) {
    // After an invalid text, which `checkText` has already reported, the earlier results stay in
    // place.
    if (!search.checkText()) return;
    const auto updateModels = [](const Json& reply) {
        friendModel().setList(Group::SearchResults, reply["searchList"]);
    };
    const auto then = [onNextPageCursor = std::move(onNextPageCursor)](const Json& reply) {
        if (reply["searchList"].listSize() == 0) showMessage(NoPlayerFound);
        // `flag` is the position for the next page. The caller passes it back as `pageCursor`, and
        // that page replaces this one. Calling an empty `std::function` would throw, hence the
        // check.
        if (onNextPageCursor) onNextPageCursor(reply["flag"]);
    };
    send(owner, request::findPlayers,
         {{"type", search.searchBy},
          {"searchNum", resultsPerPage},
          {"flag", search.pageCursor},
          {"content", search.text}},
         {.updateModels = updateModels, .then = then});
}

void replaceResultsWithRecommendations(Scope& owner) {
    // Here the reply itself is the list, without a key around it. Recommendations share the list
    // of the search results, so one replaces the other.
    const auto updateModels = [](const Json& reply) { friendModel().setList(Group::SearchResults, reply); };
    send(owner, request::recommendedFriends, {{"num", resultsPerPage}}, {.updateModels = updateModels});
}
