#include "game/Player/FriendModel.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Tables.h"
#include "engine/Scope.h"
#include "engine/Utf8.h"
#include "net/Connection.h"

namespace {

// More characters would push the next friend request off the screen.
constexpr std::size_t longestGreeting = 100;

auto isCalled(const std::string& account) {
    return
        [wanted = normalizedAccount(account)](const Friend& one) { return normalizedAccount(one.account) == wanted; };
}

}  // namespace

std::string normalizedAccount(std::string account) {
    std::ranges::transform(account, account.begin(), ::tolower);
    if (const std::string server = "##" + connection().gameServerIndex.toString(); account.ends_with(server))
        account.resize(account.size() - server.size());
    return account;
}

Friend::Friend(const Json& told)
    : account(told["account"].toString()),
      name(told["name"].toString()),
      level(std::max(1, told["level"].toInt(1))),
      heroId(told["resId"].toInt()),
      rank(told["cls"].toInt(1)),
      power(told["battlepoint"].toLong()),
      charm(told["charm"].toLong()),
      isOnline(told["isOnline"].toBool()),
      offlineDays(told["offlineDays"].toInt()),
      hasUnreadMessage(told["isChat"].toBool()),
      gotEnergyToday(told["isSendNaili"].toBool()),
      wasRequested(told["isApply"].toBool()),
      isFriend(told["isAdd"].toBool()),
      giftAgeDays(told["time"].toInt()),
      greeting(utf8::firstCharacters(utf8::toSingleLine(told["content"].toString()), longestGreeting)),
      remainingDuels(told["surplusCnt"].toInt()) {}

Item Friend::figure() const {
    return {.kind = ItemKind::Hero, .id = heroId, .rank = rank, .costumeId = 0};
}

// All lists are replaced before the first notice, because listeners read several of them.
void FriendModel::load(const Json& reply, bool keepsSearchResults) {
    if (!acceptFullUpdate()) return;
    isLoaded_ = true;
    remainingGifts_ = reply["restNailiNum"].toInt();
    constexpr std::pair<ListKind, const char*> keys[] = {{Friends, "friendList"},
                                                         {SearchResults, "recommendList"},
                                                         {EnergyGifts, "nailiList"},
                                                         {FriendRequests, "requestList"},
                                                         {BlockedPlayers, "blackList"}};
    for (const auto& [which, key] : keys) {
        if (which == SearchResults && !keepsSearchResults) continue;
        replaceList(which, reply[key]);
        sortList(which);
    }
    for (const auto& [which, key] : keys) notifyChanged(which);
}

void FriendModel::loadOnlineStates(const Json& reply) {
    bool news = false;
    for (const Json& told : reply) {
        const std::string account = told["account"].toString();
        if (find(BlockedPlayers, account)) continue;
        if (find(Friends, account))
            newFriends_.erase(account);
        else if (newFriends_.insert(account).second)
            markOutdated();
        for (Friend& one : lists_[Friends]) {
            if (!isCalled(account)(one)) continue;
            const auto before = std::tuple(one.hasUnreadMessage, one.isOnline, one.offlineDays);
            one.hasUnreadMessage = told["isChat"].toBool();
            one.isOnline = told["isOnline"].toBool();
            one.offlineDays = told["offlineDays"].toInt();
            news = news || before != std::tuple(one.hasUnreadMessage, one.isOnline, one.offlineDays);
        }
    }
    if (!news) return;
    sortList(Friends);
    notifyChanged(Friends);
}

CheckedPointer<const Friend> FriendModel::find(ListKind kind, const std::string& account) const {
    return list(kind).find(true, isCalled(account));
}

int FriendModel::waitingCount(ListKind kind) const {
    if (kind == Friends) return int(std::ranges::count(list(Friends), true, &Friend::hasUnreadMessage));
    return kind == EnergyGifts || kind == FriendRequests ? int(list(kind).size()) : 0;
}

int FriendModel::maxFriends() const {
    return table("data_config_config").onlyRow()["max_friend_num"].toInt(100);
}

void FriendModel::setList(ListKind kind, const Json& records) {
    replaceList(kind, records);
    notifyChanged(kind);
}

void FriendModel::replaceList(ListKind kind, const Json& records) {
    List<Friend> all;
    for (const Json& one : records) all.emplace_back(one);
    if (kind == SearchResults)
        for (Friend& one : all) one.isFriend = one.isFriend || find(Friends, one.account);
    lists_[kind] = std::move(all);
    // Search results keep the order of the server.
    if (kind != SearchResults) sortList(kind);
}

void FriendModel::changeFriend(const std::string& account, const std::function<void(Friend&)>& update) {
    const auto found = std::ranges::find_if(lists_[Friends], isCalled(account));
    if (found == lists_[Friends].end()) return;
    update(*found);
    notifyChanged(Friends);
}

void FriendModel::remove(ListKind kind, const std::string& account) {
    if (std::erase_if(lists_[kind], isCalled(account)) > 0) notifyChanged(kind);
}

void FriendModel::removeOneGift(const Friend& gift) {
    List<Friend>& gifts = lists_[EnergyGifts];
    const auto taken = std::ranges::find_if(
        gifts, [&](const Friend& one) { return one.giftAgeDays == gift.giftAgeDays && isCalled(gift.account)(one); });
    if (taken == gifts.end()) return;
    gifts.erase(taken);
    notifyChanged(EnergyGifts);
}

void FriendModel::block(const std::string& account) {
    for (const ListKind known : {Friends, FriendRequests})
        if (find(known, account)) return moveBetweenLists(account, known, BlockedPlayers);
    if (find(BlockedPlayers, account)) return;
    // The next reply contains the rest of the record.
    lists_[BlockedPlayers].emplace_back().account = account;
    notifyChanged(BlockedPlayers);
}

void FriendModel::moveBetweenLists(const std::string& account, ListKind from, ListKind to,
                                   const std::function<void(Friend&)>& update) {
    const CheckedPointer<const Friend> known = find(from, account);
    if (!known) return;
    Friend moved = *known;
    if (update) update(moved);
    if (!find(to, account)) lists_[to].push_back(std::move(moved));
    if (to != BlockedPlayers) sortList(to);
    notifyChanged(to);
    remove(from, account);
}

// Gifts are sorted by age. In the other lists, accounts with unread messages come first, then those who are online,
// then the strongest.
void FriendModel::sortList(ListKind kind) {
    auto& all = lists_[kind];
    if (kind == EnergyGifts) return void(std::ranges::stable_sort(all, {}, &Friend::giftAgeDays));
    std::ranges::stable_sort(all, [](const Friend& a, const Friend& b) {
        return std::tuple(a.hasUnreadMessage, a.isOnline, a.level, a.power) >
               std::tuple(b.hasUnreadMessage, b.isOnline, b.level, b.power);
    });
}

// The badge on the home screen counts everything that waits in the lists. Until they are loaded, only the servers know
// the number.
void FriendModel::notifyChanged(ListKind kind) const {
    postNotice(FriendModel::UPDATE_FRIEND, int(kind));
    if (isLoaded_)
        player().setBadgeCount(Badge::Friends,
                               waitingCount(Friends) + waitingCount(EnergyGifts) + waitingCount(FriendRequests));
}
