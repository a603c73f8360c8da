#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>

#include "data/BagItem.h"
#include "data/GameTime.h"
#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/List.h"

// How much there is of something, and how much fits. Pills may fill it beyond that.
struct CappedAmount {
    int current = 0, max = 0;
};

// What a red badge counts, or what may have an entry on the home screen.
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

const char* changeNoticeOf(Badge badge);  // comes at each of its changes

// Who has logged in, and where.
struct Session {
    std::string account, accountSuffix;             // the chosen server may know him by both together
    std::string deviceAccount, deviceLoginName;     // of testers while they play with another: see UserLogin
    std::string typedTestAccount;                   // that one, as it was written
    std::string loginName, platform, sdkSessionId;  // as the phone's SDK gave them
    std::string buildChannel;                       // of the build, as the version check names it
    int zoneId = 1;
    std::string serverName;
};

// What every screen knows of the player. Replies fill it, each in one place below; whoever shows a value listens to its
// notice, which comes once for each change. A value that a reply does not mention stays as it is.
class Player {
public:
    Session session;

    void startSession(const Json& loginReply);  // forgets the role before, and all models
    void loadPlayerInfo(const Json& reply);     // of usr/playerInfo
    void loadHeartbeat(const Json& reply);      // of usr/heart
    void loadShortcuts(const Json& reply);      // of chat/unread
    void loadBadges(const Json& badgeRecords);  // as "2" of usr/playerInfo
    void loadOnlineGift(const Json& reply);     // of gift/onLineCheck

    // Money, level, power and the like have changed, and nobody told how they are now.
    void markOutdated() { state_.freshness.markOutdated(); }
    bool isOutdated() const { return state_.freshness.isOutdated(); }
    bool isOutdated(long requestNumber) const { return state_.freshness.isOutdated(requestNumber); }  // see Freshness

    struct Money {
        Json gold, silver;
    };
    void setMoney(const Money& money);                       // how much there is now
    void loadReplyMoney(const Money& money);                 // the same, as an answer tells it
    const Money& replyMoney() const { return replyMoney_; }  // by the answer that is being given
    long long gold() const { return state_.gold; }
    long long silver() const { return state_.silver; }

    struct Stats {
        Json name, level, vipLevel, power, experience, maxExperience, stamina, maxStamina, energy, maxEnergy, rank,
            quality, costumeId, hasPaid;
    };
    void setStats(const Stats& stats);
    const std::string& id() const { return state_.id; }
    const std::string& name() const { return state_.name; }
    int level() const { return state_.level; }
    int vipLevel() const { return state_.vipLevel; }
    long long power() const { return state_.power; }  // of the line-up in battle
    CappedAmount experience() const { return state_.experience; }
    CappedAmount stamina() const { return state_.stamina; }         // 体力, for the campaign
    CappedAmount energy() const { return state_.energy; }           // 耐力, for contests
    int characterCardId() const { return state_.characterCardId; }  // the own figure: 1 a man, 2 a woman
    int rank() const { return state_.rank; }                        // its class, from 0
    int quality() const { return state_.quality; }
    int costumeId() const { return state_.costumeId; }  // 0: none
    bool hasPaid() const { return state_.hasPaid; }
    long long createdAt() const { return state_.createdAt; }  // seconds since 1970
    std::string avatarPictureName() const;                    // the picture of the own head
    // By the role's id where a record tells it, or else by the account, also with the end that the server gives it.
    bool isSelf(const Json& account, const Json& roleId = {}) const;

    // Until `celebrate` the level before the last rise; a popup is due while it is below `level`.
    int announcedLevel() const { return state_.announcedLevel; }
    int rewardedLevel() const {
        return state_.rewardedLevel;
    }  // what the levels up to here brought is in the amounts above
    void markLevelAnnounced();

    int badgeCount(Badge badge) const { return state_.badges[std::size_t(badge)].count; }
    bool hasHomeEntry(Badge badge) const {
        return state_.badges[std::size_t(badge)].hasHomeEntry;
    }  // whether it has an entry at all
    void setBadgeCount(Badge badge, const Json& count);
    void removeHomeEntry(Badge badge);  // nothing more will come: its entry on the home screen goes
    bool hasDungeonTries() const;       // tries left in a dungeon that is open for the player
    const TimePoint& onlineGiftAt() const { return state_.onlineGiftAt; }
    const Json& carnivalShopBadges() const { return state_.carnivalShopBadges; }  // [{"t": kind, "n": count}]

    int shortcutStatus(std::string_view statusKey) const;  // one of `shortcuts`; 1: there is something to do
    bool hasWaitingReward(int hubPageNumber) const;        // something free waits on that page of the hub,
    int hasWaitingReward() const;                          // and on so many of them

    // What the server has switched on: 1, or 0; a few hold another number.
    int serverSwitch(std::string_view name) const;
    void setServerSwitches(const Json& switches);  // those of them that are told
    bool isInStoreReview() const {
        return !serverSwitch("appstore");
    }  // shops and activities are hidden from reviewers

    const Json& announcements() const { return state_.announcements; }

    OwnedItems& heroes() { return state_.heroes; }
    OwnedItems& equipment() { return state_.equipment; }  // without costumes
    OwnedItems& costumes() { return state_.costumes; }
    OwnedItems& books() { return state_.books; }
    OwnedItems& spirits() { return state_.spirits; }
    OwnedItems& pets() { return state_.pets; }
    OwnedItems& manuals() { return state_.manuals; }
    CheckedPointer<OwnedItems> ownedItems(ItemKind kind);  // one of these; nothing for a kind that is counted:
    BagItems& bagItems(BagKind bag) { return state_.bagItems[bag]; }  // props, gifts, fragments and souls
    BagCapacity& bagCapacity(BagKind bag) { return state_.bagCapacities[bag]; }

    void loadBag(ItemKind kind, const Json& reply);  // of packet/list. Whoever wants it up to date: net/Refetch.h
    void loadEquipment(const Json& records);         // costumes come in the same list; the worn one dresses the figure
    void markOutdated(ItemKind kind);                // some of that kind were won, and not told in full
    void removeOwnedItems(ItemKind kind,
                          const Json& instanceIds);  // one or several were sold, eaten or used up, by object id
    List<Freshness*> freshnessOf(ItemKind kind);     // that come with it

    // Those who fight are worth something else now: so is all of the line-up, and the power.
    void markStrengthOutdated();
    Freshness& lineUpFreshness() { return state_.lineUpFreshness; }  // of OwnLineUp

    std::map<std::string, Point, std::less<>>& scrollOffsets() {
        return state_.scrollOffsets;
    }  // where lists were left

private:
    class ChangeNotifier;
    struct BadgeState {
        int count = 0;
        bool hasHomeEntry = false;
        friend bool operator==(BadgeState, BadgeState) = default;
    };
    struct State {
        Freshness freshness, lineUpFreshness;
        std::string id, name;
        int level = 0, announcedLevel = 0, rewardedLevel = 0, vipLevel = 0, characterCardId = 1, rank = 0, quality = 3,
            costumeId = 0;
        long long gold = 0, silver = 0, power = 0, createdAt = 0;
        CappedAmount experience, stamina, energy;
        bool hasPaid = false;
        std::array<BadgeState, std::size_t(Badge::Count)> badges;
        TimePoint onlineGiftAt;
        Json carnivalShopBadges, shortcutStatuses, serverSwitches, announcements;
        OwnedItems heroes{ItemKind::Hero}, equipment{ItemKind::Equipment}, costumes{ItemKind::Costume},
            books{ItemKind::Book}, spirits{ItemKind::Spirit}, pets{ItemKind::Pet}, manuals{ItemKind::Manual};
        std::map<BagKind, BagItems> bagItems;
        std::map<BagKind, BagCapacity> bagCapacities;
        std::map<std::string, Point, std::less<>> scrollOffsets;
    };

    void setBadgeCount(Badge badge, const Json& count, ChangeNotifier& changes);

    State state_;
    Money replyMoney_;
};

inline Player& player() {
    return context().service<Player>();
}
