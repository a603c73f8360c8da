/*
 * Answers the friend requests of the game by reading and changing lists stored in the accounts.
 * Each list is an object keyed by account name: a request or gift lies with its receiver, while a
 * friendship has an entry on both sides whose value is the day on which energy was last sent, or
 * 0. Handlers find the other account through requestedAccount() or requestedFriend(), which refuse
 * by throwing, then change the lists and build the reply with friendRecord(). NPCs take part too:
 * their gifts are made up when the lists or the waiting count are asked for. The tables at the end
 * connect request names to handlers.
 */
#include <algorithm>
#include <ctime>

#include "standin/BattleSetup.h"
#include "standin/Social.h"

// Friends: requests, gifts of energy, the blacklist and duels.
namespace {

// Friends who were seen so recently are shown as online.
constexpr long long shownOnlineSeconds = 540;
// The gift limit is on claiming, not sending: ten gifts of 2 make at most 20 energy a day.
constexpr int maxFriends = 100, maxGiftsPerDay = 10, maxDuelsPerDay = 3, energyPerGift = 2;

// NPCs that have an account file and are nearly always online.
constexpr const char* alwaysOnlineNpcs[] = {"suifeng", "suwanqing", "tiewuhen", "xiaodie",
                                            "duguyan", "yezhiqiu",  "baizhi",   "jiangfeng"};

// A stored 3 stays 3, while a stored 20000 on day 20002 gives 2.
long long daysSince(const Json& day) {
    constexpr int longAgo = 1000;  // Smaller numbers come from account files and are a number of days, not a date.
    return day.toLong() < longAgo ? day.toLong() : currentDay() - day.toLong();
}

// The lists that an account stores, each as an object by account name.
constexpr StoredName friends = "friends", requests = "requests", gifts = "gifts", blocked = "blocked";

// Null means that the name is not in the list. Test with isNull() and not by value, because a new
// friend is stored as 0.
Json storedEntry(const Account& account, StoredName list, const std::string& other) {
    return account[list][other];
}
// Adds the entry or replaces the one of the same name.
void storeEntry(Account& account, StoredName list, const std::string& other, const Json& what) {
    account[list] = account[list].with({{other, what}});
}
// Builds the list anew without that name; a name that is not in it changes nothing.
void removeEntry(Account& account, StoredName list, const std::string& other) {
    std::vector<Json::Entry> all = account[list].entries();
    std::erase_if(all, [&](const Json::Entry& entry) { return entry.key.toString() == other; });
    account[list] = Json::object(all);
}

// The accounts in a list, without blocked ones. Gifts that a blocked account sent earlier can still be claimed.
std::vector<std::string> visibleNames(const Account& account, StoredName list) {
    // The blacklist has to be exempt, as it would otherwise filter out all of its own entries.
    const bool listsBlocked = list == blocked || list == gifts;
    // The names are copied, so callers may remove entries from the list while they go through the
    // result.
    std::vector<std::string> all;
    for (const auto& [name, what] : account[list].entries())
        if (listsBlocked || !hasBlocked(account, name.toString())) all.push_back(name.toString());
    return all;
}

// Counted separately for each opponent, unlike the gifts below, which share one count.
long long remainingDuels(const Account& account, const std::string& with) {
    return maxDuelsPerDay - account.todaysValue("duels")[with].toLong();
}
long long remainingGifts(const Account& account) {
    return maxGiftsPerDay - account.todaysValue("energyTaken").toLong();
}

// The account named in a request, which must be somebody else. One without a stored name counts as
// not found.
Account& requestedAccount(Account& account, const Json& nameWithServer) {
    const std::string name = accountWithoutServer(nameWithServer);
    if (name.empty() || name == account.name) throw RequestRefused{ErrorCode::CannotBefriendSelf};
    Account& one = account.accounts().account(name);
    if (one["name"].isNull()) throw RequestRefused{ErrorCode::PlayerNotFound};
    return one;
}

// Blocking leaves the friendship entry in place, so it needs a check of its own, and that comes
// first to give the more fitting refusal.
Account& requestedFriend(Account& account, const Json& nameWithServer) {
    Account& one = requestedAccount(account, nameWithServer);
    if (hasBlocked(account, one.name)) throw RequestRefused{ErrorCode::OtherIsBlocked};
    if (storedEntry(account, friends, one.name).isNull()) throw RequestRefused{"对方不是您的好友"};
    return one;
}

// How `name` looks to `account`. Most values are the other's own, but the flags at the end compare
// the lists of both, so swapping the two accounts gives a different record.
Json friendRecord(const Account& account, const std::string& name, const std::vector<Json::Entry>& more = {}) {
    const Account& one = account.accounts().account(name);
    // Whole days are reported, so anybody seen less than a day ago has 0 offline days.
    const long long absent = nowSeconds() - lastSeen(one);
    // isSendNaili tells whether energy was sent to him today, and isApply whether a request to him
    // is still waiting in his list.
    return Json::object({{"account", name},
                         {"name", one["name"]},
                         {"level", one["level"]},
                         {"battlepoint", one["attack"]},
                         {"charm", one["charm"].toLong()},
                         {"resId", one["resId"]},
                         {"cls", one["cls"]},
                         {"isOnline", int(absent < shownOnlineSeconds)},
                         {"offlineDays", absent / secondsPerDay},
                         {"isChat", int(unreadMessagesFrom(account, name) > 0)},
                         {"isSendNaili", int(storedEntry(account, friends, name).toLong() == currentDay())},
                         {"isApply", int(!storedEntry(one, requests, account.name).isNull())},
                         {"isAdd", int(!storedEntry(account, friends, name).isNull())},
                         {"surplusCnt", remainingDuels(account, name)}})
        .with(more);
}

std::vector<Json> listReply(const Account& account, StoredName which) {
    std::vector<Json> all;
    for (const std::string& name : visibleNames(account, which)) {
        std::vector<Json::Entry> more;
        if (which == gifts)
            more = {{"time", daysSince(storedEntry(account, gifts, name))}, {"nailiNum", energyPerGift}};
        // What is stored for a request is the message that came with it.
        if (which == requests) more = {{"content", storedEntry(account, requests, name)}};
        all.push_back(friendRecord(account, name, more));
    }
    return all;
}

// An account to which a request was already sent still counts as a stranger; its record shows that
// through isApply.
bool isStranger(const Account& account, const std::string& name) {
    return name != account.name && storedEntry(account, friends, name).isNull() &&
           storedEntry(account, blocked, name).isNull() && storedEntry(account, requests, name).isNull();
}

std::vector<Json> recommendStrangers(Account& account, int count) {
    const std::vector<std::string> names = allAccounts(account);
    std::vector<Json> found;
    // The starting point is stored and moves on by `count` with each call, so that repeated calls
    // bring other people. With 20 names and a count of 6, calls start at 0, 6, 12, 18 and then 4.
    const std::size_t from = std::size_t(account["recommended"].toLong());
    account["recommended"] = from + std::size_t(count);
    // Looks at each name at most once, so fewer than `count` may come back.
    for (std::size_t i = 0; i < names.size() && int(found.size()) < count; ++i)
        if (const std::string& name = names[(from + i) % names.size()]; isStranger(account, name))
            found.push_back(friendRecord(account, name));
    return found;
}

// The sender's entry marks the day as used, and the receiver's makes the gift claimable. The two
// must already be friends, or the first line would create a one-sided friendship. A new gift
// replaces an unclaimed one from the same sender.
void giveEnergyTo(Account& from, Account& to) {
    storeEntry(from, friends, to.name, currentDay());
    storeEntry(to, gifts, from.name, currentDay());
}

// NPCs that were online today send their friends energy.
void simulateNpcGifts(Account& account) {
    for (const std::string& name : visibleNames(account, friends)) {
        Account& one = account.accounts().account(name);
        // Being seen within the last day is enough; the NPC need not be online now.
        const bool there = isNpc(one) && nowSeconds() - lastSeen(one) < secondsPerDay;
        // The day in the NPC's own entry keeps this to one gift a day, however often the lists are
        // asked for.
        if (there && storedEntry(one, friends, account.name).toLong() != currentDay()) giveEnergyTo(one, account);
    }
}

Json friendsReply(Account& account) {
    // Must run before the lists are read, or today's gifts would be missing from the reply.
    simulateNpcGifts(account);
    return Json::object({{"0", ""},
                         {"friendList", listReply(account, friends)},
                         {"recommendList", recommendStrangers(account, 6)},
                         {"nailiList", listReply(account, gifts)},
                         {"requestList", listReply(account, requests)},
                         {"blackList", listReply(account, blocked)},
                         {"restNailiNum", remainingGifts(account)}});
}

Json recommendFriends(Account& account, const Json& parameters) {
    return recommendStrangers(account, parameters["num"].toInt(6));
}

Json searchAccounts(const Account& account, const Json& parameters) {
    const std::vector<std::string> names = allAccounts(account);
    std::vector<Json> found;
    const std::string wanted = parameters["content"].toString();
    for (const std::string& name : names) {
        const Account& one = account.accounts().account(name);
        // Type 0 wants the exact id; otherwise part of the name is enough, and an empty text fits
        // every name.
        const bool fits = parameters["type"].toInt() == 0 ? one["id"].toString() == wanted
                                                          : one["name"].toString().find(wanted) != std::string::npos;
        if (fits && name != account.name) found.push_back(friendRecord(account, name));
    }
    const std::size_t page = std::size_t(parameters["flag"].toInt()),
                      each = std::size_t(parameters["searchNum"].toInt(6));
    // A page past the end goes back to the first. With 14 found and 6 to a page, flag 2 shows the
    // last two and flag 3 starts over.
    const std::size_t first = page * each < found.size() ? page * each : 0;
    const std::vector<Json> shown(found.begin() + std::ptrdiff_t(first),
                                  found.begin() + std::ptrdiff_t(std::min(found.size(), first + each)));
    // The flag returned is the page to ask for next.
    return Json::object({{"0", ""}, {"searchList", shown}, {"flag", first / each + 1}});
}

// Blocked friends take up room as well, since their entries stay.
bool hasMaxFriends(const Account& account) {
    return int(account[friends].entries().size()) >= maxFriends;
}

// Both limits are checked before anything is written, so a refusal leaves both accounts unchanged.
void makeFriends(Account& account, Account& one) {
    if (hasMaxFriends(account)) throw RequestRefused{ErrorCode::TooManyFriends};
    if (hasMaxFriends(one)) throw RequestRefused{ErrorCode::OtherHasTooManyFriends};
    // 0 is not today's date, so energy can be sent to a new friend at once.
    storeEntry(account, friends, one.name, 0);
    storeEntry(one, friends, account.name, 0);
    // Both directions are cleared, as each may have asked the other.
    removeEntry(account, requests, one.name);
    removeEntry(one, requests, account.name);
}

Json requestFriendship(Account& account, const Json& parameters) {
    Account& one = requestedAccount(account, parameters["account"]);
    if (!storedEntry(account, friends, one.name).isNull()) throw RequestRefused{ErrorCode::AlreadyFriends};
    if (hasBlocked(account, one.name)) throw RequestRefused{ErrorCode::OtherIsBlocked};
    if (hasBlocked(one, account.name)) throw RequestRefused{ErrorCode::BlockedByOther};
    // A second request keeps the first message and is answered with result 0.
    const bool anew = storedEntry(one, requests, account.name).isNull();
    if (anew) storeEntry(one, requests, account.name, parameters["content"]);
    // makeFriends() also removes the request that was stored just above.
    if (isNpc(one)) makeFriends(account, one);  // NPCs accept every request.
    return Json::object({{"0", ""}, {"result", int(anew)}});
}

Json acceptRequest(Account& account, const Json& parameters) {
    Account& one = requestedAccount(account, parameters["account"]);
    // Without this check anybody could be made a friend without having asked.
    if (storedEntry(account, requests, one.name).isNull()) throw RequestRefused{ErrorCode::PlayerNotFound};
    makeFriends(account, one);
    return Json::object({{"0", ""}, {"isSendNaili", 0}, {"surplusCnt", maxDuelsPerDay}});
}

// Accepts requests until one of the lists is full.
Json acceptAllRequests(Account& account) {
    enum { None, Own, Other } limit = None;
    for (const std::string& name : visibleNames(account, requests)) {
        Account& one = account.accounts().account(name);
        // Checked here because makeFriends() would throw and end the whole run. The loop goes on
        // after a full list, since the next sender may have room, and requests that did not fit
        // keep waiting. If both lists are full, the own one is reported.
        if (hasMaxFriends(account) || hasMaxFriends(one))
            limit = hasMaxFriends(account) ? Own : Other;
        else
            makeFriends(account, one);
    }
    return Json::object({{"0", ""},
                         {"friendList", listReply(account, friends)},
                         {"requestList", listReply(account, requests)},
                         {"firendLimitType", int(limit)}});
}

Json refuseRequest(Account& account, const Json& parameters) {
    // The name is not looked up, so refusing a request that is no longer there succeeds quietly.
    removeEntry(account, requests, accountWithoutServer(parameters["account"]));
    return Json::object({{"0", ""}});
}

Json refuseAllRequests(Account& account) {
    // This also drops requests from blocked accounts, which the shown list leaves out.
    account[requests] = Json::object({});
    return Json::object({{"0", ""}});
}

// Ends it on both sides. Gifts already sent stay in their list and can still be claimed.
Json endFriendship(Account& account, const Json& parameters) {
    Account& one = requestedAccount(account, parameters["account"]);
    removeEntry(account, friends, one.name);
    removeEntry(one, friends, account.name);
    return Json::object({{"0", ""}});
}

Json giveEnergy(Account& account, const Json& parameters) {
    Account& one = requestedFriend(account, parameters["account"]);
    // The friends entry holds the day of the last gift, so one friend gets at most one a day.
    if (storedEntry(account, friends, one.name).toLong() == currentDay()) throw RequestRefused{"今日已向他赠送过耐力"};
    giveEnergyTo(account, one);
    account.recordDeed("gift", 1);
    return Json::object({{"0", ""}, {"result", 1}});
}

// Both checks come before the first change, so a refused claim keeps the gift and the day's count.
void takeEnergyFrom(Account& account, const std::string& from) {
    if (storedEntry(account, gifts, from).isNull()) throw RequestRefused{ErrorCode::NoEnergyToTake};
    if (remainingGifts(account) <= 0) throw RequestRefused{"今日领取次数已用完"};
    removeEntry(account, gifts, from);
    account.todaysValue("energyTaken") += 1;
    account["resisVal"] += energyPerGift;
}

Json takeEnergy(Account& account, const Json& parameters) {
    // Friendship is not required here; the gift entry alone decides.
    takeEnergyFrom(account, accountWithoutServer(parameters["account"]));
    return Json::object({{"0", ""}, {"nailiNum", energyPerGift}});
}

Json takeAllEnergy(Account& account) {
    int taken = 0;
    for (const std::string& from : visibleNames(account, gifts)) {
        // Stopping here avoids the refusal that takeEnergyFrom() would throw. Of 12 gifts on a
        // fresh day, ten are taken for 20 energy and two stay for later.
        if (remainingGifts(account) <= 0) break;
        takeEnergyFrom(account, from);
        taken += energyPerGift;
    }
    return Json::object({{"0", ""},
                         {"friendList", listReply(account, friends)},
                         {"nailiList", listReply(account, gifts)},
                         {"restNailiNum", remainingGifts(account)},
                         {"nailiNum", taken}});
}

// Sent as a number in "status", so the order matters: 0, 1, 2.
enum Relation { Stranger, Asked, Friend };

// Friendship goes before requests, and a request counts in either direction.
Relation relationTo(const Account& account, const Account& one) {
    if (!storedEntry(account, friends, one.name).isNull()) return Friend;
    const bool asks =
        !storedEntry(account, requests, one.name).isNull() || !storedEntry(one, requests, account.name).isNull();
    return asks ? Asked : Stranger;
}

Json relationReply(Account& account, const Json& parameters) {
    const Account& one = requestedAccount(account, parameters["facc"]);
    return Json::object({{"0", ""},
                         {"status", relationTo(account, one)},
                         {"black", int(hasBlocked(account, one.name))},
                         {"blacked", int(hasBlocked(one, account.name))}});
}

// Type 1 blocks, anything else unblocks. Friendship and requests are kept and merely hidden, so
// they reappear after unblocking.
Json setBlocked(Account& account, const Json& parameters) {
    const Account& one = requestedAccount(account, parameters["facc"]);
    if (parameters["type"].toInt() == 1)
        storeEntry(account, blocked, one.name, 1);
    else
        removeEntry(account, blocked, one.name);
    return Json::object({{"0", ""}, {"result", 1}, {"status", relationTo(account, one)}});
}

// The reply says who is online and who has written.
Json friendStatesReply(const Account& account) {
    return listReply(account, friends);
}

Json duelFriend(Account& account, const Json& parameters) {
    const Account& one = requestedFriend(account, parameters["facc"]);
    if (remainingDuels(account, one.name) <= 0) throw RequestRefused{"今日与他的切磋次数已用完"};
    // The duel is counted before it is fought. with() replaces this opponent's count and keeps
    // those of the others.
    account.todaysValue("duels") =
        account.todaysValue("duels").with({{one.name, account.todaysValue("duels")[one.name].toLong() + 1}});
    // The record is JSON text and is parsed below, so that it is nested in the reply as an object
    // and not as a string.
    const BattleOutcome fight = simulateDuel(account, one);
    return Json::object({{"0", ""},
                         {"battle", Json::object({{"0", ""},
                                                  {"1", Json::array({fight.isWon ? 1 : 2})},
                                                  {"2", Json::array({Json::parse(fight.record)})}})}});
}

}  // namespace

// NPCs with an account file are nearly always online, or have been away for some days. The others come and go.
long long lastSeen(const Account& account) {
    // A player with no stored time counts as seen an hour ago, which is beyond the limit for being
    // shown as online.
    if (!isNpc(account)) return account["seen"].toLong(nowSeconds() - 3600);
    // The later of the two times counts, so a more recent visit outweighs the days away.
    if (!account["away"].isNull())
        return std::max(account["seen"].toLong(), nowSeconds() - account["away"].toLong() * secondsPerDay);
    // Ids from this one on belong to NPCs without an account file.
    constexpr long long crowd = 200000, half = 1800;
    // The turn runs from 0 to 5 and moves on every half hour, shifted by the id so that not
    // everybody comes and goes together.
    const long long number = account["id"].toLong(), turn = (number * 7 + nowSeconds() / half) % 6;
    // Turns 0 to 2 give a minute ago, which is online. Turns 3, 4 and 5 give 30, 60 and 90 minutes
    // ago, so such an NPC is there for an hour and a half and then gone as long.
    return nowSeconds() - (number < crowd || turn < 3 ? 60 : (turn - 2) * half);
}

// Looks in one direction; whether the other side has blocked this account needs a second call with
// the roles swapped.
bool hasBlocked(const Account& account, const std::string& other) {
    return !storedEntry(account, blocked, other).isNull();
}

// The asking account may be among the names, so callers have to leave it out themselves. NPCs that
// are also listed as players are not repeated.
std::vector<std::string> allAccounts(const Account& account) {
    std::vector<std::string> names(std::begin(alwaysOnlineNpcs), std::end(alwaysOnlineNpcs));
    for (const auto& [name, level] : account.accounts().shared()["players"].entries())
        if (std::ranges::find(alwaysOnlineNpcs, name.toString()) == std::end(alwaysOnlineNpcs))
            names.push_back(name.toString());
    return names;
}

// Sums up requests, gifts and friends with unread messages. A friend counts once, however many
// messages he wrote.
int waitingSocialCount(Account& account) {
    simulateNpcGifts(account);
    int count = int(visibleNames(account, requests).size() + visibleNames(account, gifts).size());
    for (const std::string& name : visibleNames(account, friends)) count += unreadMessagesFrom(account, name) > 0;
    return count;
}

// "suifeng##1" becomes "suifeng"; without "##" the whole text is the name.
std::string accountWithoutServer(const Json& account) {
    const std::string name = account.toString();
    return name.substr(0, name.find("##"));
}

// The names under which the code above keeps its own values in an account, including those used
// through todaysValue().
const StoredNamesRegistration friendsStoredNames = {"recommended", "friends", "requests",   "gifts",
                                                    "blocked",     "duels",   "energyTaken"};
// Handlers may leave out the parameters if they do not need them, and may take the account as
// const.
const HandlerRegistration friendsHandlers = {{"friend.getFriendList", friendsReply},
                                             {"friend.recommendList", recommendFriends},
                                             {"friend.searchFriend", searchAccounts},
                                             {"friend.applyFriend", requestFriendship},
                                             {"friend.acceptFriend", acceptRequest},
                                             {"friend.acceptAll", acceptAllRequests},
                                             {"friend.rejectFriend", refuseRequest},
                                             {"friend.rejectAll", refuseAllRequests},
                                             {"friend.removeFriend", endFriendship},
                                             {"friend.sendNaili", giveEnergy},
                                             {"friend.getNaili", takeEnergy},
                                             {"friend.getNailiAll", takeAllEnergy},
                                             {"friend.relation", relationReply},
                                             {"friend.black", setBlocked},
                                             {"friend.updateChatList", friendStatesReply},
                                             {"friend.battle", duelFriend}};
