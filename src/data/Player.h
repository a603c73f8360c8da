#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>

#include "data/GameTime.h"
#include "data/Item.h"
#include "data/Owned.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/List.h"

// How much there is of something, and how much fits. Pills may fill it beyond that.
struct Amount {
    int now = 0, full = 0;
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

const char* noticeOf(Badge badge);  // comes at each of its changes

// Who has logged in, and where.
struct Session {
    std::string account, accountEnd;              // the chosen server may know him by both together
    std::string deviceAccount, deviceLoginName;   // of testers while they play with another: see UserLogin
    std::string customAccount;                    // that one, as it was written
    std::string loginName, platform, sdkSession;  // as the phone's SDK gave them
    std::string channel;                          // of the build, as the version check names it
    int zone = 1;
    std::string serverName;
};

// What every screen knows of the player. Replies fill it, each in one place below; whoever shows a value listens to its
// notice, which comes once for each change. A value that a reply does not mention stays as it is.
class Player {
public:
    Session session;

    void login(const Value& reply);             // forgets the role before, and all models
    void loadInfo(const Value& reply);          // of usr/playerInfo
    void loadHeart(const Value& reply);         // of usr/heart
    void loadShortcuts(const Value& reply);     // of chat/unread
    void loadBadges(const Value& list);         // as "2" of usr/playerInfo
    void loadOnlineReward(const Value& reply);  // of gift/onLineCheck

    // Money, level, power and the like have changed, and nobody told how they are now.
    void outdate() { role_.freshness.outdate(); }
    bool outdated() const { return role_.freshness.outdated(); }
    bool outdated(long question) const { return role_.freshness.outdated(question); }  // see Freshness

    struct Money {
        Value gold, silver;
    };
    void setMoney(const Money& money);             // how much there is now
    void hear(const Money& told);                  // the same, as an answer tells it
    const Money& heard() const { return heard_; }  // by the answer that is being given
    long long gold() const { return role_.gold; }
    long long silver() const { return role_.silver; }

    struct Stats {
        Value name, level, vip, power, exp, maxExp, stamina, maxStamina, energy, maxEnergy, cls, star, costume, hasPaid;
    };
    void set(const Stats& stats);
    const std::string& id() const { return role_.id; }
    const std::string& name() const { return role_.name; }
    int level() const { return role_.level; }
    int vip() const { return role_.vip; }
    long long power() const { return role_.power; }  // of the line-up in battle
    Amount exp() const { return role_.exp; }
    Amount stamina() const { return role_.stamina; }  // 体力, for the campaign
    Amount energy() const { return role_.energy; }    // 耐力, for contests
    int card() const { return role_.card; }           // the own figure: 1 a man, 2 a woman
    int cls() const { return role_.cls; }             // its class, from 0
    int star() const { return role_.star; }
    int costume() const { return role_.costume; }  // 0: none
    bool hasPaid() const { return role_.hasPaid; }
    long long created() const { return role_.created; }  // seconds since 1970
    std::string avatar() const;                          // the picture of the own head
    // By the role's id where a record tells it, or else by the account, also with the end that the server gives it.
    bool isSelf(const Value& account, const Value& role = {}) const;

    // Until `celebrate` the level before the last rise; a popup is due while it is below `level`.
    int celebratedLevel() const { return role_.celebrated; }
    int giftedLevel() const { return role_.gifted; }  // what the levels up to here brought is in the amounts above
    void celebrate();

    int badge(Badge badge) const { return role_.badges[std::size_t(badge)].count; }
    bool shown(Badge badge) const { return role_.badges[std::size_t(badge)].shown; }  // whether it has an entry at all
    void setBadge(Badge badge, const Value& count);
    void endOffer(Badge badge);  // nothing more will come: its entry on the home screen goes
    bool hasChallenge() const;   // tries left in a dungeon that is open for the player
    const Moment& onlineRewardAt() const { return role_.onlineRewardAt; }
    const Value& carnivalShops() const { return role_.carnivalShops; }  // [{"t": kind, "n": count}]

    int shortcut(std::string_view key) const;  // one of `shortcuts`; 1: there is something to do
    bool calls(int activity) const;            // something free waits on that page of the hub,
    int calls() const;                         // and on so many of them

    // What the server has switched on: 1, or 0; a few hold another number.
    int feature(std::string_view name) const;
    void setFeatures(const Value& switches);                // those of them that are told
    bool inReview() const { return !feature("appstore"); }  // shops and activities are hidden from reviewers

    const Value& announcements() const { return role_.announcements; }

    Belongings& heroes() { return role_.heroes; }
    Belongings& equipment() { return role_.equipment; }  // without costumes
    Belongings& costumes() { return role_.costumes; }
    Belongings& books() { return role_.books; }
    Belongings& spirits() { return role_.spirits; }
    Belongings& pets() { return role_.pets; }
    Belongings& manuals() { return role_.manuals; }
    Maybe<Belongings> belongings(ITEM_TYPE kind);            // one of these; nothing for a kind that is counted:
    Items& items(BAG_TYPE bag) { return role_.items[bag]; }  // props, gifts, fragments and souls
    Room& room(BAG_TYPE bag) { return role_.rooms[bag]; }

    void load(ITEM_TYPE kind, const Value& reply);    // of packet/list. Whoever wants it up to date: net/Renew.h
    void loadEquipment(const Value& list);            // costumes come in the same list; the worn one dresses the figure
    void outdate(ITEM_TYPE kind);                     // some of that kind were won, and not told in full
    void lose(ITEM_TYPE kind, const Value& objects);  // one or several were sold, eaten or used up, by object id
    List<Freshness*> lists(ITEM_TYPE kind);           // that come with it

    // Those who fight are worth something else now: so is all of the line-up, and the power.
    void outdateStrength();
    Freshness& lineUp() { return role_.lineUp; }  // of OwnLineUp

    std::map<std::string, Point, std::less<>>& places() { return role_.places; }  // where lists were left

private:
    class Changes;
    struct Mark {
        int count = 0;
        bool shown = false;
        friend bool operator==(Mark, Mark) = default;
    };
    struct Role {
        Freshness freshness, lineUp;
        std::string id, name;
        int level = 0, celebrated = 0, gifted = 0, vip = 0, card = 1, cls = 0, star = 3, costume = 0;
        long long gold = 0, silver = 0, power = 0, created = 0;
        Amount exp, stamina, energy;
        bool hasPaid = false;
        std::array<Mark, std::size_t(Badge::Count)> badges;
        Moment onlineRewardAt;
        Value carnivalShops, shortcuts, features, announcements;
        Belongings heroes{ITEM_TYPE::xiake}, equipment{ITEM_TYPE::zhuangbei}, costumes{ITEM_TYPE::shizhuang},
            books{ITEM_TYPE::wuxue}, spirits{ITEM_TYPE::zhenqi}, pets{ITEM_TYPE::chongwu}, manuals{ITEM_TYPE::cheats};
        std::map<BAG_TYPE, Items> items;
        std::map<BAG_TYPE, Room> rooms;
        std::map<std::string, Point, std::less<>> places;
    };

    void setBadge(Badge badge, const Value& count, Changes& changes);

    Role role_;
    Money heard_;
};

inline Player& player() {
    return context().service<Player>();
}
