/*
 * Keeps the state of the logged-in player and feeds it from replies. A login empties everything
 * and fills in the role; later replies pass a freshness check where an older one could overwrite
 * newer values, and null fields leave the state alone. Most changes go through a notifier that
 * posts its notices when it leaves scope, so listeners hear only of values that differ. Items live
 * either in typed lists or in plain bags, and changes that affect other data mark that data as
 * outdated.
 */
#include "data/Player.h"

#include <limits>

#include "data/Activities.h"
#include "data/FighterDefinition.h"
#include "data/Levels.h"
#include "data/MealHours.h"
#include "data/NoticeNames.h"
#include "data/Price.h"
#include "data/ServerClock.h"
#include "data/Tables.h"
#include "engine/Log.h"
#include "engine/Scope.h"

// Posts notices about changes when it is destroyed. This way all values are stored before a listener reads them, and
// each notice is posted only once.
class Player::ChangeNotifier {
public:
    // Listeners run inside this destructor, so the scope of a notifier decides when they hear of a
    // change.
    ~ChangeNotifier() {
        for (const char* notice : notices_) postNotice(notice);
    }

    template <class T>
    void set(T& value, const T& newValue, const char* notice) {
        // An equal value ends here, so repeated replies cause no notices.
        if (value == newValue) return;
        value = newValue;
        notify(notice);
    }
    void notify(const char* notice) {
        // This compares pointers, not texts, so callers should pass the shared NoticeKey
        // constants. A null notice stores the value silently.
        if (notice && std::ranges::find(notices_, notice) == notices_.end()) notices_.push_back(notice);
    }

    // Clamps the value from a reply. Null changes nothing.
    template <std::integral T>
    void setFromReply(T& value, const Json& replyValue, const char* notice, long long min = 0,
                      long long max = std::numeric_limits<T>::max()) {
        // The clamping is done in long long before the conversion to T, so a number too large for
        // T ends at the limit instead of wrapping around. With limits 0 and 10, a reply of 15
        // stores 10.
        if (!replyValue.isNull()) set(value, T(std::clamp(replyValue.toLong(value), min, max)), notice);
    }

private:
    // In the order in which they were first requested.
    List<const char*> notices_;
};

namespace {

// How to read a badge from the list of badges in replies.
struct BadgeRule {
    Badge badge;
    const char* notice;
    int replyIndex = -1;                              // -1 is for badges that come in other replies.
    enum { Count, OfferAndCount } replyForm = Count;  // The latter is [1 if the home screen has the offer, count].
    bool staysWhenMissing = false;                    // Some servers send shorter lists.
};

// The order of the rows is free, because ruleOf searches by badge. Index 17 is absent here, since
// that entry holds shop records instead of a count.
constexpr BadgeRule badgeRules[] = {
    {Badge::Recruiting, NoticeKey::recruitingChanged, 0},
    {Badge::EliteDungeon, NoticeKey::dungeonTriesChanged, 1},
    {Badge::ActivityDungeon, NoticeKey::dungeonTriesChanged, 2},
    {Badge::SignIn, NoticeKey::signInChanged, 3},
    {Badge::OpeningGift, NoticeKey::openingGiftsChanged, 4, BadgeRule::OfferAndCount},
    {Badge::LevelGift, NoticeKey::levelGiftsChanged, 5, BadgeRule::OfferAndCount},
    {Badge::RewardCentre, NoticeKey::rewardCentreChanged, 6, BadgeRule::OfferAndCount},
    {Badge::GrowthRoad, NoticeKey::growthRoadChanged, 7},
    {Badge::OpeningCarnival, NoticeKey::carnivalsChanged, 8, BadgeRule::OfferAndCount},
    {Badge::CampaignChests, NoticeKey::campaignChestsChanged, 9},
    {Badge::Equipment, NoticeKey::playerChanged, 10, BadgeRule::Count, true},
    {Badge::Heroes, NoticeKey::playerChanged, 11, BadgeRule::Count, true},
    {Badge::BetterEquipment, NoticeKey::betterEquipmentChanged, 12},
    {Badge::MergeCarnival, NoticeKey::carnivalsChanged, 13, BadgeRule::OfferAndCount},
    {Badge::Pets, NoticeKey::playerChanged, 14, BadgeRule::Count, true},
    {Badge::TrueBodyDungeon, NoticeKey::dungeonTriesChanged, 15},
    {Badge::FestivalCarnival, NoticeKey::carnivalsChanged, 16, BadgeRule::OfferAndCount},
    {Badge::Manuals, NoticeKey::playerChanged, 18},
    {Badge::OnlineReward, NoticeKey::onlineGiftChanged},
    {Badge::GuildApplications, NoticeKey::guildApplicationsChanged},
    {Badge::Friends, NoticeKey::friendBadgeChanged},
    {Badge::WorldChat, NoticeKey::unreadChatChanged},
    {Badge::BattleMail, NoticeKey::unreadMailChanged},
    {Badge::FriendMail, NoticeKey::unreadMailChanged},
    {Badge::SystemMail, NoticeKey::unreadMailChanged},
    {Badge::GiftPacks, NoticeKey::playerChanged, 19, BadgeRule::Count, true},
};
// ruleOf dereferences its search result without a check, so each badge needs a row. This catches a
// forgotten row when a badge is added, but not a badge that is listed twice in place of another.
static_assert(std::size(badgeRules) == std::size_t(Badge::Count));

constexpr int carnivalShopsIndex = 17;
constexpr int maxBadgeCount = 1'000'000;  // Sums of several badges must not overflow.
constexpr long long maxLevel = 9999;

const BadgeRule& ruleOf(Badge badge) {
    return *std::ranges::find(badgeRules, badge, &BadgeRule::badge);
}

bool canRestAtInn(double lastRestAt) {
    const std::tm now = serverClock().timeInPhoneZone(), lastRest = serverClock().timeInPhoneZone(lastRestAt);
    // Outside of meal hours the start hour is 0 and there is nothing to rest for.
    if (!mealStartHourOrZero(now)) return false;
    // The day of the year alone would match the same day of another year. A time of 0 means that
    // the player has not rested yet.
    const bool restedToday = lastRestAt > 0 && now.tm_year == lastRest.tm_year && now.tm_yday == lastRest.tm_yday;
    // One rest is allowed per meal. If the present meal began at 18, a rest at 12:10 today still
    // allows one, but a rest at 18:05 doesn't, since 18 is not less than 18.
    return !restedToday || lastRest.tm_hour < mealStartHourOrZero(now);
}

}  // namespace

const char* changeNoticeOf(Badge badge) {
    return ruleOf(badge).notice;
}

void Player::clearModelsAndLoadRole(const Json& loginReply) {
    // Models go before the state is emptied, so that none remains from the previous login.
    context().destroyModels();
    state_ = {};
    // The new state has new freshness too. The login reply counts as a full update of the stats
    // before its values are stored below.
    state_.statsFreshness.acceptNewerFullUpdate();
    state_.serverSwitches = loginReply["open"];
    state_.announcements = loginReply["2"];

    // The limits come in one list here: stamina, energy, experience. A null reply leaves the id
    // empty, so the same call can serve to clear the login.
    const Json role = loginReply["1"], full = role["propLimitAry"];
    // Some servers send no id. It must not be empty, since that means that the player is not logged in.
    state_.id = role["id"].toString(loginReply.isNull() ? "" : loginDetails.account);
    // Anything but 2, a missing value included, is read as 1.
    state_.characterCardId = role["resId"].toInt() == 2 ? 2 : 1;
    updateMoney({.gold = role["gold"], .silver = role["silver"]});
    // The level is still 0 at this point, which makes updateStats treat the level from the role as
    // the first one.
    updateStats({.name = role["name"],
                 .level = role["level"],
                 .vipLevel = role["vip"],
                 .power = role["attack"],
                 .experience = role["exp"],
                 .maxExperience = full[2],
                 .stamina = role["physVal"],
                 .maxStamina = full[0],
                 .energy = role["resisVal"],
                 .maxEnergy = full[1],
                 .characterRank = role["cls"],
                 .characterQuality = role["star"],
                 .costumeId = role["fashionId"]});
}

void Player::markLevelAnnouncedAndGainsIncluded() {
    state_.announcedLevel = state_.gainsIncludedUpToLevel = state_.level;
}

void Player::loadPlayerInfo(const Json& reply) {
    // An outdated reply is dropped as a whole, its badges included.
    if (!state_.statsFreshness.acceptNewerFullUpdate()) return;
    // Unlike in the login reply, these three are pairs of the current value and its maximum.
    const Json now = reply["1"], exp = now["exp"], stamina = now["physVal"], energy = now["resisVal"];
    updateMoney({.gold = now["gold"], .silver = now["silver"]});
    updateStats({.name = now["name"],
                 .level = now["level"],
                 .vipLevel = now["vip"],
                 .power = now["attack"],
                 .experience = exp[0],
                 .maxExperience = exp[1],
                 .stamina = stamina[0],
                 .maxStamina = stamina[1],
                 .energy = energy[0],
                 .maxEnergy = energy[1],
                 .hasEverRecharged = reply["3"]});
    // These values come from the server after any level-up, so gains up to this level must not be
    // added again. The announced level stays, as the player may not have been told yet.
    state_.gainsIncludedUpToLevel = state_.level;
    loadBadges(reply["2"]);
}

void Player::loadHeartbeat(const Json& reply) {
    const Json server = reply["5"];
    // A missing or unreadable time must not reset the clock.
    if (const double now = unixSecondsFrom(server["serverTime"]); now > 0) serverClock().setServerTime(now);
    ChangeNotifier changes;
    // The key is tested first because a missing count would otherwise be stored as zero.
    if (server.has("friend")) setBadgeCount(Badge::Friends, server["friend"], changes);
    if (server.has("applyNum")) setBadgeCount(Badge::GuildApplications, server["applyNum"], changes);
    // With a text in this field only the clock and the two badges above are taken from the reply.
    if (!reply["0"].toString().empty()) return;
    // The fields that aren't named are null and stay unchanged, maximums included.
    updateStats({.stamina = reply["3"][0], .energy = reply["3"][1]});
    if (const Json mail = reply["4"]; !mail.isNull()) {
        setBadgeCount(Badge::BattleMail, mail["battle"], changes);
        setBadgeCount(Badge::FriendMail, mail["friend"], changes);
        setBadgeCount(Badge::SystemMail, mail["system"], changes);
    }
}

void Player::loadShortcutStatuses(const Json& reply) {
    state_.shortcutStatuses = reply;
    setBadgeCount(Badge::WorldChat, reply["worldUnreadNum"]);
    // Posted without a comparison, since the statuses are replaced as a whole.
    postNotice(NoticeKey::playerChanged);
}

void Player::loadBadges(const Json& badgeRecords) {
    // A reply without badges must not set them all to zero.
    if (!badgeRecords.isList() && !badgeRecords.isObject()) return;
    ChangeNotifier changes;
    // The records are compared in their JSON form, so an unchanged list causes no notice.
    if (const Json shops = badgeRecords[carnivalShopsIndex]; shops.toJson() != state_.carnivalShopRecords.toJson()) {
        state_.carnivalShopRecords = shops;
        changes.notify(NoticeKey::carnivalsChanged);
    }
    for (const BadgeRule& rule : badgeRules) {
        const Json record = badgeRecords[rule.replyIndex];
        // Badges without an index are fed by other replies and keep their state. For the rest, a
        // missing record counts as zero unless the rule says that it stays.
        if (rule.replyIndex < 0 || (rule.staysWhenMissing && record.isNull())) continue;
        const bool hasOfferFlag = rule.replyForm == BadgeRule::OfferAndCount;
        const int count = std::clamp((hasOfferFlag ? record[1] : record).toInt(), 0, maxBadgeCount);
        // With a flag, [1, 0] is an open offer with nothing to claim. Without one, a count of 3
        // opens the offer by itself and 0 closes it.
        const bool hasOpenOffer = hasOfferFlag ? record[0].toInt() == 1 : count > 0;
        // Several badges share a notice; the common notifier posts it once after the loop.
        changes.set(state_.badges[std::size_t(rule.badge)], {count, hasOpenOffer}, rule.notice);
    }
}

void Player::loadOnlineGift(const Json& reply) {
    ChangeNotifier changes;
    const bool hasOpenOffer = reply["4"].toInt() == 1;
    changes.set(state_.nextOnlineGiftAt, TimePoint::in(reply["3"]), NoticeKey::onlineGiftChanged);
    // There is at most one gift, so the flag also serves as the count, 0 or 1.
    changes.set(state_.badges[std::size_t(Badge::OnlineReward)], {hasOpenOffer, hasOpenOffer},
                NoticeKey::onlineGiftChanged);
}

void Player::updateMoney(const MoneyUpdate& money) {
    // Shares its freshness with the stats, so a newer reply about either makes an older one about
    // money ineffective.
    if (!state_.statsFreshness.acceptNewerPartialUpdate()) return;
    ChangeNotifier changes;
    changes.setFromReply(state_.gold, money.gold, NoticeKey::goldChanged, 0, maxMoney);
    changes.setFromReply(state_.silver, money.silver, NoticeKey::silverChanged, 0, maxMoney);
}

void Player::loadReplyMoney(const MoneyUpdate& money) {
    // Stored even if both values are null, so it describes the latest reply and not the latest
    // known money.
    replyMoney_ = money;
    // A reply without money must not reach updateMoney, which would register it as an update of
    // the stats.
    if (!money.gold.isNull() || !money.silver.isNull()) updateMoney(money);
}

void Player::updateStats(const StatsUpdate& stats) {
    using namespace NoticeKey;
    ChangeNotifier changes;
    // Rank, quality and costume are stored before the freshness check, so they are taken from
    // outdated replies too. Moving the check up would change that.
    changes.setFromReply(state_.characterRank, stats.characterRank, playerChanged, 0, 10);
    changes.setFromReply(state_.characterQuality, stats.characterQuality, playerChanged, 1, 6);
    changes.setFromReply(state_.costumeId, stats.costumeId, playerChanged);
    if (!state_.statsFreshness.acceptNewerPartialUpdate()) return;
    // Remembered before the two values are overwritten, to detect the first level and any change
    // that affects the bags.
    const auto before = std::pair(state_.level, state_.vipLevel);
    if (!stats.name.isNull()) changes.set(state_.name, stats.name.toString(), playerChanged);
    changes.setFromReply(state_.level, stats.level, playerChanged, 0, maxLevel);
    if (before.first == 0) markLevelAnnouncedAndGainsIncluded();  // This is the first level since the login.
    changes.setFromReply(state_.vipLevel, stats.vipLevel, playerChanged);
    // Bags may have more slots at a higher level.
    if (before != std::pair(state_.level, state_.vipLevel))
        for (const auto& [bag, capacity] : state_.bagCapacities) markItemsOutdated(firstItemKindIn(bag));
    // Only bags whose capacity has been loaded are marked above; the others have no list that
    // could be out of date.
    changes.setFromReply(state_.power, stats.power, playerChanged);
    changes.setFromReply(state_.experience.current, stats.experience, playerChanged);
    // Replies to battles have a new level without its experience limit.
    const bool needsTable = stats.maxExperience.isNull() && !stats.level.isNull();
    // Has to follow the new level, which selects the row. If the reply has neither a level nor a
    // limit, the null passes through and the old limit stays.
    const Json maxExperience = needsTable ? table("data_level_level").find(state_.level)["exp"] : stats.maxExperience;
    changes.setFromReply(state_.experience.softMax, maxExperience, playerChanged);
    changes.setFromReply(state_.stamina.current, stats.stamina, staminaChanged);
    changes.setFromReply(state_.stamina.softMax, stats.maxStamina, staminaChanged);
    changes.setFromReply(state_.energy.current, stats.energy, energyChanged);
    changes.setFromReply(state_.energy.softMax, stats.maxEnergy, energyChanged);
    if (!stats.hasEverRecharged.isNull())
        changes.set(state_.hasEverRecharged, stats.hasEverRecharged.toBool(), playerChanged);
}

std::string Player::avatarPictureName() const {
    return FighterDefinition(state_.characterCardId, state_.characterRank).valueAtRank("arr_role_icon").toString() +
           ".png";
}

bool Player::isSelf(const Json& account, const Json& roleId) const {
    // If both ids are known they decide alone, and the account is not looked at.
    if (const std::string id = roleId.toString(); !id.empty() && !state_.id.empty()) return id == state_.id;
    const std::string recordAccount = account.toString();
    const auto isSameAccount = [&](const std::string& ownAccount) {
        // Upper and lower case are treated as equal, but the whole text must match, not just its
        // beginning.
        return std::ranges::equal(ownAccount, recordAccount, {}, ::tolower, ::tolower);
    };
    // An empty account belongs to nobody; without this test it would match an empty login account.
    // Records may name the account with or without the suffix of the game server.
    return !recordAccount.empty() && (isSameAccount(loginDetails.account) ||
                                      isSameAccount(loginDetails.account + loginDetails.gameServerAccountSuffix));
}

void Player::setBadgeCount(Badge badge, const Json& count) {
    ChangeNotifier changes;
    setBadgeCount(badge, count, changes);
}

void Player::setBadgeCount(Badge badge, const Json& count, ChangeNotifier& changes) {
    const BadgeRule& rule = ruleOf(badge);
    // Changes are made to a copy, so that set can compare it with the stored state and post a
    // notice only for a difference.
    BadgeState state = state_.badges[std::size_t(badge)];
    state.count = std::clamp(count.toInt(), 0, maxBadgeCount);
    // Apart from the reward centre, offers stay on the home screen when nothing is left to claim.
    if (rule.replyForm == BadgeRule::Count || badge == Badge::RewardCentre) state.hasOpenOffer = state.count > 0;
    changes.set(state_.badges[std::size_t(badge)], state, rule.notice);
}

void Player::clearBadgeAndOffer(Badge badge) {
    // Resets count and offer together. The temporary notifier is destroyed at the end of the
    // statement, so the notice goes out before the method returns.
    ChangeNotifier().set(state_.badges[std::size_t(badge)], {}, changeNoticeOf(badge));
}

bool Player::hasTriesInAnyDungeon() const {
    // Tries count only where the dungeon is open to the player, since servers may report them for
    // features that are still locked.
    return (badgeCount(Badge::ActivityDungeon) && accessTo(Feature::ActivityDungeons).isOpen) ||
           (badgeCount(Badge::EliteDungeon) && accessTo(Feature::EliteDungeons).isOpen) ||
           (badgeCount(Badge::TrueBodyDungeon) && accessTo(Feature::TrueBodyDungeons).isOpen);
}

bool Player::hasWaitingEvent(std::string_view statusKey) const {
    // Most statuses are flags where 1 means that something waits. The two handled below have other
    // forms and must be tested before the flag.
    const Json status = state_.shortcutStatuses[statusKey];
    // For the inn, servers send when the player has rested last.
    if (statusKey == shortcut::innStatusKey) return canRestAtInn(unixSecondsFrom(status));
    if (statusKey == shortcut::guildBossStatusKey) return guildBossStatus() == GuildBossStatus::Open;
    return status.toInt() == 1;
}

GuildBossStatus Player::guildBossStatus() const {
    // A negative value becomes 0, so it can't turn into a status outside of the enumeration.
    return GuildBossStatus(std::max(0, state_.shortcutStatuses[shortcut::guildBossStatusKey].toInt()));
}

bool Player::hasRewardOnHubPage(int serverActivityId) const {
    return state_.shortcutStatuses["calls"].containsNumber(serverActivityId);
}

int Player::hubPagesWithRewardCount() const {
    return int(state_.shortcutStatuses["calls"].listSize());
}

void Player::updateServerSwitches(const Json& switches) {
    // The new entries are laid over the known ones, so switches that the reply doesn't name keep
    // their value. If the login brought no object, merging starts from an empty one.
    state_.serverSwitches =
        (state_.serverSwitches.isObject() ? state_.serverSwitches : Json::object({})).with(switches.entries());
    postNotice(NoticeKey::playerChanged);
}

int Player::serverSwitchOrDefault(std::string_view name) const {
    static constexpr std::string_view onByDefault[] = {"qiandao", "zhenshen", "seven_day"};
    // The comparison gives the fallback for a switch that the server hasn't sent: 1 for the three
    // names above, 0 for others.
    return state_.serverSwitches[name].toInt(std::ranges::find(onByDefault, name) != std::end(onByDefault));
}

CheckedPointer<OwnedItems> Player::ownedItems(ItemKind kind) {
    for (OwnedItems* items : {&state_.heroes, &state_.equipment, &state_.costumes, &state_.books, &state_.spirits,
                              &state_.pets, &state_.manuals})
        if (items->kind() == kind) return items;
    // Kinds without a typed list are kept in state_.bagItems, so callers must be ready for null.
    return nullptr;
}

BagContents& Player::bagItems(BagKind bag) {
    // A wrong bag is only logged. The caller still gets a reference, but not to the items in the
    // typed list.
    if (ownedItems(firstItemKindIn(bag))) logDefect("the items of bag {} are in `ownedItems`", int(bag));
    return state_.bagItems[bag];
}

List<Freshness*> Player::freshnessOfBagWith(ItemKind kind) {
    const BagKind bag = bagKindFor(kind);
    // Equipment and costumes share a bag and one reply fills both lists, so they must become
    // outdated together.
    if (bag == BagKind::Equipment) return {&state_.equipment, &state_.costumes};
    const CheckedPointer<OwnedItems> items = ownedItems(kind);
    return {items ? static_cast<Freshness*>(items) : &state_.bagItems[bag]};
}

// A new or lost hero may change the fates, and so the strength, of all others.
void Player::markItemsOutdated(ItemKind kind) {
    for (Freshness* list : freshnessOfBagWith(kind)) list->markOutdated();
    if (kind == ItemKind::Hero) markLineUpAndStatsOutdated();
}

void Player::removeOwnedItems(ItemKind kind, const Json& instanceIds) {
    // The kind must have a typed list, since the pointer is used without a test.
    ownedItems(kind)->remove(instanceIds);
    // The list itself already lacks the items. Losing a hero also affects the fates of the others,
    // so the heroes, the line-up and the stats have to be loaded again.
    if (kind == ItemKind::Hero) markItemsOutdated(kind);
}

void Player::markLineUpAndStatsOutdated() {
    state_.lineUpFreshness.markOutdated();
    state_.statsFreshness.markOutdated();
}

void Player::loadBag(ItemKind kind, const Json& reply) {
    const BagKind bag = bagKindFor(kind);
    // Besides storing the limits, this makes the bag known to updateStats, which marks the known
    // bags as outdated when the level or VIP level changes.
    state_.bagCapacities[bag].load(reply["3"], reply["4"], reply["5"]);
    // Tests the bag and not the kind, so a request for costumes is also split into both lists.
    if (bag == BagKind::Equipment)
        loadEquipmentAndCostumes(reply["1"]);
    else if (const CheckedPointer<OwnedItems> all = ownedItems(kind))
        all->load(reply["1"]);
    else
        state_.bagItems[bag].load(reply["1"]);
}

void Player::loadEquipmentAndCostumes(const Json& records) {
    List<Json> equipment, costumes;
    for (const Json& record : records) {
        const bool costume = record["type"].toInt() == int(ItemKind::Costume);
        (costume ? costumes : equipment).push_back(record);
    }
    // Both lists are loaded even if one is empty, so that the last costume disappears when it is
    // gone from the bag.
    state_.equipment.load(Json::array(equipment));
    state_.costumes.load(Json::array(costumes));
    // The player's own costume is the one worn in the first slot of the line-up. It is read from
    // the list, not from the records, so a reply that the list refused has no influence on it.
    const CheckedPointer<const OwnedItem> wornCostume = state_.costumes.inSlot(1);
    ChangeNotifier().set(state_.costumeId, wornCostume ? wornCostume->id : 0, NoticeKey::playerChanged);
}
