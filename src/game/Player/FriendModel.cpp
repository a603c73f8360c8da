/*
 * Turns server replies into lists of players, keeps them sorted and finds entries by account. A
 * full reply replaces the lists, a smaller one refreshes only the states of known friends, and the
 * other changes repeat what the server has confirmed for single accounts. Changes end in
 * `notifyAndUpdateBadge`, which informs the listeners and, once the lists are loaded, recounts the
 * badge. The friend list has to be filled before the search results, because these are marked by a
 * lookup among the friends.
 */
#include "game/Player/FriendModel.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Tables.h"
#include "engine/Scope.h"
#include "engine/Utf8.h"
#include "net/ConnectionDetails.h"

namespace {

// More characters would push the next friend request off the screen.
constexpr std::size_t maxShownGreeting = 100;

// The wanted account is normalized once and stored in the predicate, so it stays valid even if
// `account` belongs to an entry that is being erased.
auto hasAccount(const std::string& account) {
    return [wantedAccount = normalizedAccount(account)](const ListedPlayer& entry) {
        return normalizedAccount(entry.account) == wantedAccount;
    };
}

}  // namespace

std::string normalizedAccount(std::string account) {
    std::ranges::transform(account, account.begin(), ::tolower);
    // Only the suffix of the connected server is cut off. If its id is 12, "Abc##12" becomes
    // "abc", but "Abc##13" becomes "abc##13" and stays a different account.
    if (const std::string serverSuffix = "##" + connectionDetails().gameServerId.toString();
        account.ends_with(serverSuffix))
        account.resize(account.size() - serverSuffix.size());
    return account;
}

// All lists share this constructor, and fields that a record lacks get defaults. A level that is
// missing, zero or negative becomes 1.
ListedPlayer::ListedPlayer(const Json& record)
    : account(record["account"].toString()),
      name(record["name"].toString()),
      level(std::max(1, record["level"].toInt(1))),
      heroId(record["resId"].toInt()),
      rank(record["cls"].toInt(1)),
      power(record["battlepoint"].toLong()),
      charm(record["charm"].toLong()),
      isOnline(record["isOnline"].toBool()),
      offlineDays(record["offlineDays"].toInt()),
      hasUnreadMessage(record["isChat"].toBool()),
      wasSentEnergyToday(record["isSendNaili"].toBool()),
      wasAskedForFriendship(record["isApply"].toBool()),
      isFriendInSearchResults(record["isAdd"].toBool()),
      receivedGiftAgeDays(record["time"].toInt()),
      greeting(utf8::firstCharacters(utf8::toSanitizedSingleLine(record["content"].toString()), maxShownGreeting)),
      remainingDuels(record["surplusCnt"].toInt()) {}

Item ListedPlayer::characterItem() const {
    return {.kind = ItemKind::Hero, .id = heroId, .rank = rank, .costumeId = 0};
}

// All lists are replaced before the first notice, because listeners read several of them.
void FriendModel::load(const Json& reply, bool updatesSearchResults) {
    // A refused reply changes nothing and posts no notice.
    if (!acceptNewerFullUpdate()) return;
    // This has to be set before the notices below, because `notifyAndUpdateBadge` leaves the badge
    // alone until then.
    isLoaded_ = true;
    remainingClaimsToday_ = reply["restNailiNum"].toInt();
    // Friends come first, because filling the search results looks up each account in the friend
    // list, which must already be the new one.
    constexpr std::pair<ListKind, const char*> keys[] = {{Friends, "friendList"},
                                                         {SearchResults, "recommendList"},
                                                         {EnergyGifts, "nailiList"},
                                                         {FriendRequests, "requestList"},
                                                         {BlockedPlayers, "blackList"}};
    for (const auto& [kind, key] : keys)
        if (kind != SearchResults || updatesSearchResults) setListWithoutNotice(kind, reply[key]);
    // Until the player searches, the server recommends players. They are sorted like friends.
    if (updatesSearchResults) sortList(SearchResults);
    for (const auto& [kind, key] : keys) notifyAndUpdateBadge(kind);
}

void FriendModel::loadOnlineAndUnreadStates(const Json& reply) {
    bool hasChanged = false;
    for (const Json& record : reply) {
        const std::string account = record["account"].toString();
        // A blocked player who is not in the friend list would otherwise be taken for a new friend
        // and make the lists outdated.
        if (find(BlockedPlayers, account)) continue;
        // A missing account makes the lists outdated only when `insert` reports it as new. Once
        // the account is listed it is forgotten here, so a later absence counts again.
        if (find(Friends, account))
            unlistedFriends_.erase(account);
        else if (unlistedFriends_.insert(account).second)
            markOutdated();
        for (ListedPlayer& entry : lists_[Friends]) {
            if (!hasAccount(account)(entry)) continue;
            // The states are compared so that a reply without news neither sorts the list nor
            // posts a notice.
            const auto stateBefore = std::tuple(entry.hasUnreadMessage, entry.isOnline, entry.offlineDays);
            entry.hasUnreadMessage = record["isChat"].toBool();
            entry.isOnline = record["isOnline"].toBool();
            entry.offlineDays = record["offlineDays"].toInt();
            hasChanged =
                hasChanged || stateBefore != std::tuple(entry.hasUnreadMessage, entry.isOnline, entry.offlineDays);
        }
    }
    if (!hasChanged) return;
    sortList(Friends);
    notifyAndUpdateBadge(Friends);
}

CheckedPointer<const ListedPlayer> FriendModel::find(ListKind kind, const std::string& account) const {
    return list(kind).find(true, hasAccount(account));
}

// Friends count only if they have unread messages, while each gift and each request counts. Three
// friends of whom one has written give 1, two gifts give 2, and the other lists give 0.
int FriendModel::badgeCount(ListKind kind) const {
    if (kind == Friends) return int(std::ranges::count(list(Friends), true, &ListedPlayer::hasUnreadMessage));
    return kind == EnergyGifts || kind == FriendRequests ? int(list(kind).size()) : 0;
}

int FriendModel::maxFriends() const {
    return table("data_config_config").onlyRow()["max_friend_num"].toInt(100);
}

void FriendModel::setList(ListKind kind, const Json& records) {
    setListWithoutNotice(kind, records);
    notifyAndUpdateBadge(kind);
}

void FriendModel::setListWithoutNotice(ListKind kind, const Json& records) {
    List<ListedPlayer> entries;
    for (const Json& record : records) entries.emplace_back(record);
    if (kind == SearchResults)
        for (ListedPlayer& entry : entries)
            entry.isFriendInSearchResults = entry.isFriendInSearchResults || find(Friends, entry.account);
    lists_[kind] = std::move(entries);
    // Search results keep the order of the server.
    if (kind != SearchResults) sortList(kind);
}

// The list is not sorted again, so the entry keeps its place. If the account is not a friend,
// `update` is not called.
void FriendModel::changeFriend(const std::string& account, const std::function<void(ListedPlayer&)>& update) {
    const auto entry = std::ranges::find_if(lists_[Friends], hasAccount(account));
    if (entry == lists_[Friends].end()) return;
    update(*entry);
    notifyAndUpdateBadge(Friends);
}

void FriendModel::removeFromList(ListKind kind, const std::string& account) {
    if (std::erase_if(lists_[kind], hasAccount(account)) > 0) notifyAndUpdateBadge(kind);
}

// Account and age together pick the gift. If a friend's gifts are 0 and 1 days old, claiming the
// older one leaves the newer one, and of two equal gifts only the first goes.
void FriendModel::removeOneGift(const ListedPlayer& gift) {
    List<ListedPlayer>& gifts = lists_[EnergyGifts];
    const auto removed = std::ranges::find_if(gifts, [&](const ListedPlayer& entry) {
        return entry.receivedGiftAgeDays == gift.receivedGiftAgeDays && hasAccount(gift.account)(entry);
    });
    if (removed == gifts.end()) return;
    gifts.erase(removed);
    notifyAndUpdateBadge(EnergyGifts);
}

// A friend or applicant keeps the name, level and other data, because the whole entry moves. A
// stranger gets an entry with just the account and default values.
void FriendModel::markBlocked(const std::string& account) {
    for (const ListKind known : {Friends, FriendRequests})
        if (find(known, account)) return moveBetweenLists(account, known, BlockedPlayers);
    if (find(BlockedPlayers, account)) return;
    // The next reply contains the rest of the record.
    lists_[BlockedPlayers].emplace_back().account = account;
    notifyAndUpdateBadge(BlockedPlayers);
}

void FriendModel::moveBetweenLists(const std::string& account, ListKind from, ListKind to,
                                   const std::function<void(ListedPlayer&)>& update) {
    const CheckedPointer<const ListedPlayer> known = find(from, account);
    if (!known) return;
    // `update` changes only this copy. The old entry stays as it was until it is removed in the
    // last step.
    ListedPlayer moved = *known;
    if (update) update(moved);
    // If the account is already in the target list, that entry stays and the changed copy is
    // dropped.
    if (!find(to, account)) lists_[to].push_back(std::move(moved));
    // A newly blocked player stays at the end until the list is next replaced.
    if (to != BlockedPlayers) sortList(to);
    notifyAndUpdateBadge(to);
    removeFromList(from, account);
}

// Gifts are sorted by age. In the other lists, accounts with unread messages come first, then those who are online,
// then the strongest.
void FriendModel::sortList(ListKind kind) {
    auto& entries = lists_[kind];
    if (kind == EnergyGifts) return void(std::ranges::stable_sort(entries, {}, &ListedPlayer::receivedGiftAgeDays));
    // The fields are compared from left to right, with higher values first. Without unread
    // messages, an online friend of level 20 comes before an offline one of level 90. Equal
    // entries keep their order, because the sort is stable.
    std::ranges::stable_sort(entries, [](const ListedPlayer& a, const ListedPlayer& b) {
        return std::tuple(a.hasUnreadMessage, a.isOnline, a.level, a.power) >
               std::tuple(b.hasUnreadMessage, b.isOnline, b.level, b.power);
    });
}

// The badge on the home screen counts everything that waits in the lists. Until they are loaded, only the servers know
// the number.
void FriendModel::notifyAndUpdateBadge(ListKind kind) const {
    // The notice is posted even before the lists are loaded, but the badge is not set then. One
    // unread friend, two gifts and three requests give a badge of 6.
    postNotice(FriendModel::changedNotice, int(kind));
    if (isLoaded_)
        player().setBadgeCount(Badge::Friends,
                               badgeCount(Friends) + badgeCount(EnergyGifts) + badgeCount(FriendRequests));
}
