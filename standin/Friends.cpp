#include <algorithm>
#include <ctime>

#include "standin/BattleSetup.h"
#include "standin/Social.h"

// Friends: requests, gifts of energy, the blacklist and duels.
namespace {

constexpr int mostFriends = 100, giftsADay = 10, duelsADay = 3, energyOfGift = 2;

// NPCs that have an account file and are nearly always online.
constexpr const char* always[] = {"suifeng", "suwanqing", "tiewuhen", "xiaodie",
                                  "duguyan", "yezhiqiu",  "baizhi",   "jiangfeng"};

long long daysSince(const Json& day) {
    constexpr int longAgo = 1000;  // Smaller numbers come from account files and are a number of days, not a date.
    return day.toLong() < longAgo ? day.toLong() : currentDay() - day.toLong();
}

// The lists that an account stores, each as an object by account name.
constexpr StoredName friends = "friends", requests = "requests", gifts = "gifts", blocked = "blocked";

Json kept(Account& account, StoredName list, const std::string& other) {
    return account[list][other];
}
void keep(Account& account, StoredName list, const std::string& other, const Json& what) {
    account[list] = account[list].with({{other, what}});
}
void forget(Account& account, StoredName list, const std::string& other) {
    std::vector<Json::Entry> all = account[list].entries();
    std::erase_if(all, [&](const Json::Entry& entry) { return entry.key.toString() == other; });
    account[list] = Json::object(all);
}

// The accounts in a list, without blocked ones. Gifts that a blocked account sent earlier can still be taken.
std::vector<std::string> names(Account& account, StoredName list) {
    const bool listsBlocked = list == blocked || list == gifts;
    std::vector<std::string> all;
    for (const auto& [name, what] : account[list].entries())
        if (listsBlocked || !hasBlocked(account, name.toString())) all.push_back(name.toString());
    return all;
}

long long duelsLeft(Account& account, const std::string& with) {
    return duelsADay - account.todaysValue("duels")[with].toLong();
}
long long giftsLeft(Account& account) {
    return giftsADay - account.todaysValue("energyTaken").toLong();
}

Account& other(Account& account, const Json& asked) {
    const std::string name = accountWithoutServer(asked);
    if (name.empty() || name == account.name) throw RequestRefused{3200009};
    Account& one = account.accounts.account(name);
    if (one["name"].isNull()) throw RequestRefused{3200105};
    return one;
}

Account& friendOf(Account& account, const Json& asked) {
    Account& one = other(account, asked);
    if (hasBlocked(account, one.name)) throw RequestRefused{3200014};
    if (kept(account, friends, one.name).isNull()) throw RequestRefused{0, "对方不是您的好友"};
    return one;
}

Json listed(Account& account, const std::string& name, const std::vector<Json::Entry>& more = {}) {
    Account& one = account.accounts.account(name);
    const long long absent = nowSeconds() - lastSeen(one);
    return Json::object({{"account", name},
                         {"name", one["name"]},
                         {"level", one["level"]},
                         {"battlepoint", one["attack"]},
                         {"charm", one["charm"].toLong()},
                         {"resId", one["resId"]},
                         {"cls", one["cls"]},
                         {"isOnline", int(absent < 540)},
                         {"offlineDays", absent / secondsPerDay},
                         {"isChat", int(unreadMessagesFrom(account, name) > 0)},
                         {"isSendNaili", int(kept(account, friends, name).toLong() == currentDay())},
                         {"isApply", int(!kept(one, requests, account.name).isNull())},
                         {"isAdd", int(!kept(account, friends, name).isNull())},
                         {"surplusCnt", duelsLeft(account, name)}})
        .with(more);
}

std::vector<Json> list(Account& account, StoredName which) {
    std::vector<Json> all;
    for (const std::string& name : names(account, which)) {
        std::vector<Json::Entry> more;
        if (which == gifts) more = {{"time", daysSince(kept(account, gifts, name))}, {"nailiNum", energyOfGift}};
        if (which == requests) more = {{"content", kept(account, requests, name)}};
        all.push_back(listed(account, name, more));
    }
    return all;
}

bool isStranger(Account& account, const std::string& name) {
    return name != account.name && kept(account, friends, name).isNull() && kept(account, blocked, name).isNull() &&
           kept(account, requests, name).isNull();
}

std::vector<Json> strangers(Account& account, int count) {
    const std::vector<std::string> names = allAccounts(account);
    std::vector<Json> found;
    const std::size_t from = std::size_t(account["recommended"].toLong());
    account["recommended"] = from + std::size_t(count);
    for (std::size_t i = 0; i < names.size() && int(found.size()) < count; ++i)
        if (const std::string& name = names[(from + i) % names.size()]; isStranger(account, name))
            found.push_back(listed(account, name));
    return found;
}

void give(Account& from, Account& to) {
    keep(from, friends, to.name, currentDay());
    keep(to, gifts, from.name, currentDay());
}

// NPCs that were online today send their friends energy.
void letGive(Account& account) {
    for (const std::string& name : names(account, friends)) {
        Account& one = account.accounts.account(name);
        const bool there = one["lives"].toBool() && nowSeconds() - lastSeen(one) < secondsPerDay;
        if (there && kept(one, friends, account.name).toLong() != currentDay()) give(one, account);
    }
}

Json all(Account& account) {
    letGive(account);
    return Json::object({{"0", ""},
                         {"friendList", list(account, friends)},
                         {"recommendList", strangers(account, 6)},
                         {"nailiList", list(account, gifts)},
                         {"requestList", list(account, requests)},
                         {"blackList", list(account, blocked)},
                         {"restNailiNum", giftsLeft(account)}});
}

Json recommend(Account& account, const Json& asked) {
    return strangers(account, asked["num"].toInt(6));
}

Json search(Account& account, const Json& asked) {
    const std::vector<std::string> names = allAccounts(account);
    std::vector<Json> found;
    const std::string wanted = asked["content"].toString();
    for (const std::string& name : names) {
        Account& one = account.accounts.account(name);
        const bool fits = asked["type"].toInt() == 0 ? one["id"].toString() == wanted
                                                     : one["name"].toString().find(wanted) != std::string::npos;
        if (fits && name != account.name) found.push_back(listed(account, name));
    }
    const std::size_t page = std::size_t(asked["flag"].toInt()), each = std::size_t(asked["searchNum"].toInt(6));
    const std::size_t first = page * each < found.size() ? page * each : 0;
    const std::vector<Json> shown(found.begin() + std::ptrdiff_t(first),
                                  found.begin() + std::ptrdiff_t(std::min(found.size(), first + each)));
    return Json::object({{"0", ""}, {"searchList", shown}, {"flag", first / each + 1}});
}

bool isFull(Account& account) {
    return int(account[friends].entries().size()) >= mostFriends;
}

void befriend(Account& account, Account& one) {
    if (isFull(account)) throw RequestRefused{3200004};
    if (isFull(one)) throw RequestRefused{3200005};
    keep(account, friends, one.name, 0);
    keep(one, friends, account.name, 0);
    forget(account, requests, one.name);
    forget(one, requests, account.name);
}

Json apply(Account& account, const Json& asked) {
    Account& one = other(account, asked["account"]);
    if (!kept(account, friends, one.name).isNull()) throw RequestRefused{3200016};
    if (hasBlocked(account, one.name)) throw RequestRefused{3200014};
    if (hasBlocked(one, account.name)) throw RequestRefused{3200018};
    const bool anew = kept(one, requests, account.name).isNull();
    if (anew) keep(one, requests, account.name, asked["content"]);
    if (one["lives"].toBool()) befriend(account, one);  // NPCs accept every request.
    return Json::object({{"0", ""}, {"result", int(anew)}});
}

Json acceptOne(Account& account, const Json& asked) {
    Account& one = other(account, asked["account"]);
    if (kept(account, requests, one.name).isNull()) throw RequestRefused{3200105};
    befriend(account, one);
    return Json::object({{"0", ""}, {"isSendNaili", 0}, {"surplusCnt", duelsADay}});
}

// Accepts requests until one of the lists is full.
Json acceptAll(Account& account) {
    enum { None, Own, Other } limit = None;
    for (const std::string& name : names(account, requests)) {
        Account& one = account.accounts.account(name);
        if (isFull(account) || isFull(one))
            limit = isFull(account) ? Own : Other;
        else
            befriend(account, one);
    }
    return Json::object({{"0", ""},
                         {"friendList", list(account, friends)},
                         {"requestList", list(account, requests)},
                         {"firendLimitType", int(limit)}});
}

Json refuse(Account& account, const Json& asked) {
    forget(account, requests, accountWithoutServer(asked["account"]));
    return Json::object({{"0", ""}});
}

Json refuseAll(Account& account) {
    account[requests] = Json::object({});
    return Json::object({{"0", ""}});
}

Json endFriendship(Account& account, const Json& asked) {
    Account& one = other(account, asked["account"]);
    forget(account, friends, one.name);
    forget(one, friends, account.name);
    return Json::object({{"0", ""}});
}

Json giveEnergy(Account& account, const Json& asked) {
    Account& one = friendOf(account, asked["account"]);
    if (kept(account, friends, one.name).toLong() == currentDay()) throw RequestRefused{0, "今日已向他赠送过耐力"};
    give(account, one);
    account.recordDeed("gift", 1);
    return Json::object({{"0", ""}, {"result", 1}});
}

void take(Account& account, const std::string& from) {
    if (kept(account, gifts, from).isNull()) throw RequestRefused{3200011};
    if (giftsLeft(account) <= 0) throw RequestRefused{0, "今日领取次数已用完"};
    forget(account, gifts, from);
    account.todaysValue("energyTaken") = account.todaysValue("energyTaken").toLong() + 1;
    account["resisVal"] = account["resisVal"].toLong() + energyOfGift;
}

Json takeOne(Account& account, const Json& asked) {
    take(account, accountWithoutServer(asked["account"]));
    return Json::object({{"0", ""}, {"nailiNum", energyOfGift}});
}

Json takeAll(Account& account) {
    int taken = 0;
    for (const std::string& from : names(account, gifts)) {
        if (giftsLeft(account) <= 0) break;
        take(account, from);
        taken += energyOfGift;
    }
    return Json::object({{"0", ""},
                         {"friendList", list(account, friends)},
                         {"nailiList", list(account, gifts)},
                         {"restNailiNum", giftsLeft(account)},
                         {"nailiNum", taken}});
}

enum Status { Stranger, Asked, Friend };

Status statusOf(Account& account, Account& one) {
    if (!kept(account, friends, one.name).isNull()) return Friend;
    const bool asks = !kept(account, requests, one.name).isNull() || !kept(one, requests, account.name).isNull();
    return asks ? Asked : Stranger;
}

Json relation(Account& account, const Json& asked) {
    Account& one = other(account, asked["facc"]);
    return Json::object({{"0", ""},
                         {"status", statusOf(account, one)},
                         {"black", int(hasBlocked(account, one.name))},
                         {"blacked", int(hasBlocked(one, account.name))}});
}

Json block(Account& account, const Json& asked) {
    Account& one = other(account, asked["facc"]);
    if (asked["type"].toInt() == 1)
        keep(account, blocked, one.name, 1);
    else
        forget(account, blocked, one.name);
    return Json::object({{"0", ""}, {"result", 1}, {"status", statusOf(account, one)}});
}

// The reply says who is online and who has written.
Json states(Account& account) {
    return list(account, friends);
}

Json duel(Account& account, const Json& asked) {
    Account& one = friendOf(account, asked["facc"]);
    if (duelsLeft(account, one.name) <= 0) throw RequestRefused{0, "今日与他的切磋次数已用完"};
    account.todaysValue("duels") =
        account.todaysValue("duels").with({{one.name, account.todaysValue("duels")[one.name].toLong() + 1}});
    const BattleOutcome fight = simulateDuel(account, one);
    return Json::object({{"0", ""},
                         {"battle", Json::object({{"0", ""},
                                                  {"1", Json::array({fight.isWon ? 1 : 2})},
                                                  {"2", Json::array({Json::parse(fight.record)})}})}});
}

}  // namespace

// NPCs with an account file are nearly always online, or have been away for some days. The others come and go.
long long lastSeen(Account& account) {
    if (!account["lives"].toBool()) return account["seen"].toLong(nowSeconds() - 3600);
    if (!account["away"].isNull())
        return std::max(account["seen"].toLong(), nowSeconds() - account["away"].toLong() * secondsPerDay);
    // Ids from this one on belong to NPCs without an account file.
    constexpr long long crowd = 200000, half = 1800;
    const long long number = account["id"].toLong(), turn = (number * 7 + nowSeconds() / half) % 6;
    return nowSeconds() - (number < crowd || turn < 3 ? 60 : (turn - 2) * half);
}

bool hasBlocked(Account& account, const std::string& other) {
    return !kept(account, blocked, other).isNull();
}

std::vector<std::string> allAccounts(Account& account) {
    std::vector<std::string> names(std::begin(always), std::end(always));
    for (const auto& [name, level] : account.accounts.shared()["players"].entries())
        if (std::ranges::find(always, name.toString()) == std::end(always)) names.push_back(name.toString());
    return names;
}

int waitingSocialCount(Account& account) {
    letGive(account);
    int count = int(names(account, requests).size() + names(account, gifts).size());
    for (const std::string& name : names(account, friends)) count += unreadMessagesFrom(account, name) > 0;
    return count;
}

std::string accountWithoutServer(const Json& account) {
    const std::string name = account.toString();
    return name.substr(0, name.find("##"));
}

const StoredNamesRegistration friendsKeeps = {"recommended", "friends", "requests",   "gifts",
                                              "blocked",     "duels",   "energyTaken"};
const HandlerRegistration friendsAnswers = {{"friend.getFriendList", all},          {"friend.recommendList", recommend},
                                            {"friend.searchFriend", search},        {"friend.applyFriend", apply},
                                            {"friend.acceptFriend", acceptOne},     {"friend.acceptAll", acceptAll},
                                            {"friend.rejectFriend", refuse},        {"friend.rejectAll", refuseAll},
                                            {"friend.removeFriend", endFriendship}, {"friend.sendNaili", giveEnergy},
                                            {"friend.getNaili", takeOne},           {"friend.getNailiAll", takeAll},
                                            {"friend.relation", relation},          {"friend.black", block},
                                            {"friend.updateChatList", states},      {"friend.battle", duel}};
