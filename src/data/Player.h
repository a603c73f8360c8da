#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>

#include "data/BagItem.h"
#include "data/GuildTypes.h"
#include "data/OwnedItem.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/List.h"

// An amount that refills up to a maximum. Pills may raise it above that.
struct SoftCappedAmount {
    int current = 0, softMax = 0;
};

// What red badges count. Some of these also have an offer on the home screen.
enum class Badge {
    Recruiting,
    SignIn,
    OnlineReward,
    RewardCentre,
    OpeningGift,
    LevelGift,
    GrowthRoad,
    OpeningCarnival,
    MergeCarnival,
    FestivalCarnival,
    EliteDungeon,
    ActivityDungeon,
    TrueBodyDungeon,
    CampaignChests,
    Heroes,
    Equipment,
    BetterEquipment,
    Pets,
    Manuals,
    GuildApplications,
    Friends,
    WorldChat,
    BattleMail,
    FriendMail,
    SystemMail,
    GiftPacks,
    Count,
};

// The notice that is posted when the badge's count or offer changes.
const char* changeNoticeOf(Badge badge);

// The account and the server with which the player is logged in.
struct LoginDetails {
    std::string account;                                 // It is empty before the login.
    std::string gameServerAccountSuffix;                 // Some servers know the account by both together.
    std::string accountBeforeTest, loginNameBeforeTest;  // what a tester had before switching to another account
    std::string typedTestAccount;                        // the other account as the tester wrote it
    std::string loginOrRoleName, sdkSessionId;
    std::string buildChannel;  // as the version server names it
    int chatZoneId = 1;
    std::string serverName;
};

// What the whole program knows of the player. Replies fill it; values that a reply doesn't mention stay as they are.
// Each change posts a notice from `NoticeKey`.
class Player {
public:
    LoginDetails loginDetails;

    // Takes over the reply to the request `logInToGameServer`, and forgets the previous role with all models.
    void clearModelsAndLoadRole(const Json& loginReply);
    void clearModelsAndRole() { clearModelsAndLoadRole({}); }
    void loadPlayerInfo(const Json& reply);        // from the request `playerInfo`
    void loadHeartbeat(const Json& reply);         // from the request `heartbeat`
    void loadShortcutStatuses(const Json& reply);  // from the request `homeShortcutStatuses`
    void loadBadges(const Json& badgeRecords);
    void loadOnlineGift(const Json& reply);  // from the request `onlineGiftState`

    // These are about money, level, power and the other single values. See `Freshness`.
    void markStatsOutdated() { state_.statsFreshness.markOutdated(); }
    bool hasOutdatedStats() const { return state_.statsFreshness.isOutdated(); }
    // Whether stats from the reply to this request would be outdated.
    bool isStatsReplyOutdated(long requestNumber) const { return state_.statsFreshness.isReplyOutdated(requestNumber); }

    struct MoneyUpdate {
        Json gold, silver;
    };
    void updateMoney(const MoneyUpdate& money);
    // The sender of requests calls this before the handlers of a reply, which can read it from `replyMoney`, and clears
    // it afterwards.
    void loadReplyMoney(const MoneyUpdate& money);
    const MoneyUpdate& replyMoney() const { return replyMoney_; }
    long long gold() const { return state_.gold; }
    long long silver() const { return state_.silver; }

    struct StatsUpdate {
        Json name, level, vipLevel, power, experience, maxExperience, stamina, maxStamina, energy, maxEnergy,
            characterRank, characterQuality, costumeId, hasEverRecharged;
    };
    void updateStats(const StatsUpdate& stats);
    const std::string& id() const { return state_.id; }
    const std::string& name() const { return state_.name; }
    int level() const { return state_.level; }
    int vipLevel() const { return state_.vipLevel; }
    long long power() const { return state_.power; }  // of the line-up
    SoftCappedAmount experience() const { return state_.experience; }
    SoftCappedAmount stamina() const { return state_.stamina; }       // 体力, for the campaign
    SoftCappedAmount energy() const { return state_.energy; }         // 耐力, for contests
    int characterCardId() const { return state_.characterCardId; }    // 1 is a man, 2 a woman.
    int characterRank() const { return state_.characterRank; }        // of the player's character
    int characterQuality() const { return state_.characterQuality; }  // of the player's character
    int costumeId() const { return state_.costumeId; }                // 0 is none.
    bool hasEverRecharged() const { return state_.hasEverRecharged; }
    std::string avatarPictureName() const;

    // Whether a record is about the player. Compares the role id if the record has one, and otherwise the account.
    bool isSelf(const Json& account, const Json& roleId = {}) const;

    // The level that was last celebrated. While it is below `level()`, a popup is due.
    int announcedLevel() const { return state_.announcedLevel; }
    // The gains of all levels up to this one are included in gold and energy.
    int gainsIncludedUpToLevel() const { return state_.gainsIncludedUpToLevel; }
    void markLevelAnnouncedAndGainsIncluded();

    int badgeCount(Badge badge) const { return state_.badges[std::size_t(badge)].count; }
    bool hasOpenOffer(Badge badge) const { return state_.badges[std::size_t(badge)].hasOpenOffer; }
    void setBadgeCount(Badge badge, const Json& count);
    void clearBadgeAndOffer(Badge badge);
    // Whether there are tries left in any dungeon that is open for the player.
    bool hasTriesInAnyDungeon() const;
    const TimePoint& nextOnlineGiftAt() const { return state_.nextOnlineGiftAt; }
    // [{"t": kind, "n": count}]
    const Json& carnivalShopRecords() const { return state_.carnivalShopRecords; }

    // Whether the event behind one of `homeShortcuts` waits for the player. The key is its `statusKey`.
    bool hasWaitingEvent(std::string_view statusKey) const;
    GuildBossStatus guildBossStatus() const;
    // Whether something free waits on a page of the activity hub.
    bool hasRewardOnHubPage(int serverActivityId) const;
    int hubPagesWithRewardCount() const;

    // Parts of the game that the server switches on and off: 0 or 1, and another number for a few of them.
    int serverSwitchOrDefault(std::string_view name) const;
    void updateServerSwitches(const Json& switches);
    // While an app store reviews the game, shops and activities are hidden. This is false before the login.
    bool isInStoreReview() const { return !state_.id.empty() && !serverSwitchOrDefault("appstore"); }

    const Json& announcements() const { return state_.announcements; }

    OwnedItems& heroes() { return state_.heroes; }
    OwnedItems& equipment() { return state_.equipment; }  // without costumes
    OwnedItems& costumes() { return state_.costumes; }
    OwnedItems& books() { return state_.books; }
    OwnedItems& spirits() { return state_.spirits; }
    OwnedItems& pets() { return state_.pets; }
    OwnedItems& manuals() { return state_.manuals; }
    // One of the lists above, or null for kinds that are only counted. These are in `bagItems`.
    CheckedPointer<OwnedItems> ownedItems(ItemKind kind);
    BagContents& bagItems(BagKind bag);
    BagCapacityAndExtension& bagCapacity(BagKind bag) { return state_.bagCapacities[bag]; }

    // Takes over a reply to a bag request. Call `refetchOutdatedItems` to bring bags up to date.
    void loadBag(ItemKind kind, const Json& reply);
    // Servers send equipment and costumes in the same list.
    void loadEquipmentAndCostumes(const Json& records);
    void markItemsOutdated(ItemKind kind);
    // Takes one or several ids of items that were sold or used up.
    void removeOwnedItems(ItemKind kind, const Json& instanceIds);
    // All lists that come with the bag reply for this kind.
    List<Freshness*> freshnessOfBagWith(ItemKind kind);

    // Call this when the values of heroes in the line-up have changed.
    void markLineUpAndStatsOutdated();
    Freshness& lineUpFreshness() { return state_.lineUpFreshness; }  // used by `OwnLineUp`

    // Where the player has left scrolled lists, by the key of the list.
    std::map<std::string, Point, std::less<>>& scrollOffsets() { return state_.scrollOffsets; }

private:
    class ChangeNotifier;
    struct BadgeState {
        int count = 0;
        bool hasOpenOffer = false;
        friend bool operator==(BadgeState, BadgeState) = default;
    };
    struct State {
        Freshness statsFreshness, lineUpFreshness;
        std::string id, name;
        int level = 0, announcedLevel = 0, gainsIncludedUpToLevel = 0, vipLevel = 0, characterCardId = 1,
            characterRank = 0, characterQuality = 3, costumeId = 0;
        long long gold = 0, silver = 0, power = 0;
        SoftCappedAmount experience, stamina, energy;
        bool hasEverRecharged = false;
        std::array<BadgeState, std::size_t(Badge::Count)> badges;
        TimePoint nextOnlineGiftAt;
        Json carnivalShopRecords, shortcutStatuses, serverSwitches, announcements;
        OwnedItems heroes{ItemKind::Hero}, equipment{ItemKind::Equipment}, costumes{ItemKind::Costume},
            books{ItemKind::Book}, spirits{ItemKind::Spirit}, pets{ItemKind::Pet}, manuals{ItemKind::Manual};
        std::map<BagKind, BagContents> bagItems;
        std::map<BagKind, BagCapacityAndExtension> bagCapacities;
        std::map<std::string, Point, std::less<>> scrollOffsets;
    };

    void setBadgeCount(Badge badge, const Json& count, ChangeNotifier& changes);

    State state_;
    MoneyUpdate replyMoney_;
};

inline Player& player() {
    return context().service<Player>();
}
