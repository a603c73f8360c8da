#include "game/Player/FriendModel.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Tables.h"
#include "engine/Scope.h"
#include "engine/Utf8.h"
#include "net/Connection.h"

namespace {

constexpr std::size_t longestGreeting = 100;  // characters; more would push the next request off the screen

auto isCalled(const std::string& account) {
    return [wanted = accountKey(account)](const Friend& one) { return accountKey(one.account) == wanted; };
}

}  // namespace

std::string accountKey(std::string account) {
    std::ranges::transform(account, account.begin(), ::tolower);
    if (const std::string server = "##" + connection().server.toString(); account.ends_with(server))
        account.resize(account.size() - server.size());
    return account;
}

Friend::Friend(const Value& told)
    : account(told["account"].toString()),
      name(told["name"].toString()),
      level(std::max(1, told["level"].toInt(1))),
      card(told["resId"].toInt()),
      cls(told["cls"].toInt(1)),
      power(told["battlepoint"].toLong()),
      charm(told["charm"].toLong()),
      online(told["isOnline"].toBool()),
      offlineDays(told["offlineDays"].toInt()),
      writes(told["isChat"].toBool()),
      hasEnergy(told["isSendNaili"].toBool()),
      asked(told["isApply"].toBool()),
      isFriend(told["isAdd"].toBool()),
      daysAgo(told["time"].toInt()),
      greeting(utf8::cut(utf8::onOneLine(told["content"].toString()), longestGreeting)),
      duels(told["surplusCnt"].toInt()) {}

Thing Friend::head() const {
    return {.kind = ITEM_TYPE::xiake, .id = card, .cls = cls, .costume = 0};
}

// All are there before anybody hears of one.
void FriendModel::load(const Value& reply, bool found) {
    if (!acceptWhole()) return;
    known_ = true;
    giftsLeft_ = reply["restNailiNum"].toInt();
    constexpr std::pair<Group, const char*> keys[] = {{Friends, "friendList"},
                                                      {Found, "recommendList"},
                                                      {Gifts, "nailiList"},
                                                      {Requests, "requestList"},
                                                      {Blocked, "blackList"}};
    for (const auto& [which, key] : keys) {
        if (which == Found && !found) continue;
        set(which, reply[key]);
        sort(which);
    }
    for (const auto& [which, key] : keys) changed(which);
}

void FriendModel::loadStates(const Value& reply) {
    bool news = false;
    for (const Value& told : reply) {
        const std::string account = told["account"].toString();
        if (find(Blocked, account)) continue;
        if (find(Friends, account))
            newcomers_.erase(account);
        else if (newcomers_.insert(account).second)
            outdate();
        for (Friend& one : lists_[Friends]) {
            if (!isCalled(account)(one)) continue;
            const auto before = std::tuple(one.writes, one.online, one.offlineDays);
            one.writes = told["isChat"].toBool();
            one.online = told["isOnline"].toBool();
            one.offlineDays = told["offlineDays"].toInt();
            news = news || before != std::tuple(one.writes, one.online, one.offlineDays);
        }
    }
    if (!news) return;
    sort(Friends);
    changed(Friends);
}

Maybe<const Friend> FriendModel::find(Group which, const std::string& account) const {
    return list(which).find(true, isCalled(account));
}

int FriendModel::waiting(Group which) const {
    if (which == Friends) return int(std::ranges::count(list(Friends), true, &Friend::writes));
    return which == Gifts || which == Requests ? int(list(which).size()) : 0;
}

int FriendModel::mostFriends() const {
    return table("data_config_config").one()["max_friend_num"].toInt(100);
}

void FriendModel::setList(Group which, const Value& told) {
    set(which, told);
    changed(which);
}

void FriendModel::set(Group which, const Value& told) {
    List<Friend> all;
    for (const Value& one : told) all.emplace_back(one);
    if (which == Found)
        for (Friend& one : all) one.isFriend = one.isFriend || find(Friends, one.account);
    lists_[which] = std::move(all);
    if (which != Found) sort(which);  // the server knows best who fits
}

void FriendModel::change(const std::string& account, const std::function<void(Friend&)>& what) {
    const auto found = std::ranges::find_if(lists_[Friends], isCalled(account));
    if (found == lists_[Friends].end()) return;
    what(*found);
    changed(Friends);
}

void FriendModel::remove(Group which, const std::string& account) {
    if (std::erase_if(lists_[which], isCalled(account)) > 0) changed(which);
}

void FriendModel::removeGift(const Friend& gift) {
    List<Friend>& gifts = lists_[Gifts];
    const auto taken = std::ranges::find_if(
        gifts, [&](const Friend& one) { return one.daysAgo == gift.daysAgo && isCalled(gift.account)(one); });
    if (taken == gifts.end()) return;
    gifts.erase(taken);
    changed(Gifts);
}

void FriendModel::block(const std::string& account) {
    for (const Group known : {Friends, Requests})
        if (find(known, account)) return move(account, known, Blocked);
    if (find(Blocked, account)) return;
    lists_[Blocked].emplace_back().account = account;  // the next answer tells the rest of him
    changed(Blocked);
}

void FriendModel::move(const std::string& account, Group from, Group to, const std::function<void(Friend&)>& what) {
    const Maybe<const Friend> known = find(from, account);
    if (!known) return;
    Friend moved = *known;
    if (what) what(moved);
    if (!find(to, account)) lists_[to].push_back(std::move(moved));
    if (to != Blocked) sort(to);
    changed(to);
    remove(from, account);
}

// Gifts by the day on which they came. All others: who has written, then who is there, then the strongest.
void FriendModel::sort(Group which) {
    auto& all = lists_[which];
    if (which == Gifts) return void(std::ranges::stable_sort(all, {}, &Friend::daysAgo));
    std::ranges::stable_sort(all, [](const Friend& a, const Friend& b) {
        return std::tuple(a.writes, a.online, a.level, a.power) > std::tuple(b.writes, b.online, b.level, b.power);
    });
}

// The home screen has a mark for what waits here. Until the lists have come only the servers know of it.
void FriendModel::changed(Group which) const {
    post(FriendModel::UPDATE_FRIEND, int(which));
    if (known_) player().setBadge(Badge::Friends, waiting(Friends) + waiting(Gifts) + waiting(Requests));
}
