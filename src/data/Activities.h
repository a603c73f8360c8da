#pragma once
#include <array>
#include <string_view>

#include "data/Destination.h"

// The pages of the activities screen.
enum class HubPageId {
    FirstRecharge = 1,  // gift for the first recharge
    VipDailyGifts,      // daily gifts for VIPs
    MonthCard,
    VipPacks,         // gift packs for VIPs
    Inn,              // the inn: stamina at meal times
    GuessingGame,     // a drinking game
    MysteryShop,      // secret shop
    LoginGifts,       // gifts for days of login
    MonthSignIn,      // signing in, by the month
    LevelInvestment,  // investing in levels
    LimitedHero,
    ActivityTasks,
    TimedExchange,   // exchanges for a limited time
    PalaceHunt,      // treasures of the palace
    MazeDig,         // treasures of the maze
    TimedShop,       // a shop for a limited time
    RechargeGifts,   // thanks for recharging
    GroupBuying,     // buying together
    RechargeSignIn,  // recharging day by day
    PointsShop,
    PetDraw,  // drawing pets
    LuckyPool,
    Fishing,             // fishing
    TimedRecharge = 30,  // recharging in a limited time
};

// Where there may be something to do right now. While the servers tell 1 under its key, with the news of the home
// screen, that has a button which leads there: all that it needs stands in its row.
struct HomeShortcut {
    enum Trigger { RewardWaiting, ActivityRunning };  // the latter: the activity is there, and nothing in it is free

    std::string_view statusKey;
    const char *labelText, *sealGlyph;  // on the button: a text, and a character for its seal
    ScreenId screenId;
    HubPageId hubPageId = {};
    Trigger trigger = RewardWaiting;
    bool isOnOlderHome = false;  // the older form of the home screen knows it
};
namespace shortcut {
inline constexpr std::string_view innStatusKey = "sleepState", guildBossStatusKey = "unionBossState";
}
inline constexpr auto homeShortcuts = [] {
    using enum ScreenId;
    using enum HubPageId;
    using enum HomeShortcut::Trigger;
    return std::to_array<HomeShortcut>({
        {shortcut::innStatusKey, "@Inn", "眠", ActivityHubScreen, Inn, RewardWaiting, true},
        {"bossState", "@screen34", "魔", WorldBossScreen, {}, RewardWaiting, true},
        {"limitCardstate", "@LimitedHero", "将", ActivityHubScreen, LimitedHero, RewardWaiting, true},
        {"caiquan", "@GuessingGame", "拳", ActivityHubScreen, GuessingGame},
        {shortcut::guildBossStatusKey, "@screen47", "龙", GuildBossScreen, {}, RewardWaiting, true},
        {"bbqState", "@GuildFeast", "宴", GuildScreen, {}, RewardWaiting, true},
        {"yabiao", "@screen50", "镖", EscortScreen},
        {"rouletteStatus", "@PalaceHunt", "探", ActivityHubScreen, PalaceHunt, RewardWaiting, true},
        {"mazeState", "@MazeDig", "挖", ActivityHubScreen, MazeDig},
        {"LimitShopState", "@LimitedShop", "限", ActivityHubScreen, TimedShop, ActivityRunning},
        {"CreditShopState", "@PointsShop", "兑", ActivityHubScreen, PointsShop, ActivityRunning},
        {"luckOpenState", "@LuckyPool", "池", ActivityHubScreen, LuckyPool, ActivityRunning},
        {"fishOpenState", "@Fishing", "钓", ActivityHubScreen, Fishing, ActivityRunning},
    });
}();

enum class CarnivalKind { NewServer, MergedServers, Festival };  // carnivals: new server, merged servers, festival

inline constexpr int monthCardRechargeType = 2000;  // among the things that can be recharged
