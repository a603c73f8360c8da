/*
 * Names the pages of the activity hub and lists the event buttons of the home screen. Each table
 * entry joins the key of a server status to a label, a glyph and a destination. If the destination
 * is the hub, the entry also names the page to open there.
 */
#pragma once
#include <array>
#include <string_view>

#include "data/Destination.h"

// Pages of the activity hub, as servers and tables number the activities.
enum class HubPageId {
    // The numbers count up from here, so the order is part of the protocol: Inn is 5 and Fishing
    // 23. A page inserted in between would shift all that follow.
    FirstRecharge = 1,
    VipDailyGifts,
    MonthCard,
    VipPacks,
    Inn,
    RockPaperScissors,
    MysteryShop,
    LoginGifts,
    MonthSignIn,
    LevelInvestment,
    LimitedHero,
    ActivityTasks,
    TimedExchange,
    PalaceWheel,
    Maze,
    TimedShop,
    RechargeGifts,
    GroupBuying,
    RechargeSignIn,
    PointsShop,
    PetDraw,
    LuckyPool,
    Fishing,
    // The numbers 24 to 29 have no page here.
    TimedRecharge = 30,
};

// A button on the home screen that leads to an event. `Player::hasWaitingEvent` reads the value that the reply to
// `request::homeShortcutStatuses` has for `statusKey`.
struct HomeShortcut {
    enum ShownWhile { EventWaiting, ActivityRunning };

    std::string_view statusKey;
    const char *labelTextKey, *sealGlyph;
    ScreenId screenId;
    // It is 0, which is no page, for buttons that lead to a screen other than the hub.
    HubPageId hubPageId = {};
    ShownWhile shownWhile = EventWaiting;
    bool isAlsoOnOldHomeScreen = false;
};
namespace shortcut {
inline constexpr std::string_view innStatusKey = "sleepState", guildBossStatusKey = "unionBossState";
}
// The lambda keeps the `using enum` names out of the files that include this header. The array's
// size follows from the entries, which may leave out trailing fields that have defaults.
inline constexpr auto homeShortcuts = [] {
    using enum ScreenId;
    using enum HubPageId;
    using enum HomeShortcut::ShownWhile;
    return std::to_array<HomeShortcut>({
        {shortcut::innStatusKey, "@Inn", "眠", ActivityHubScreen, Inn, EventWaiting, true},
        {"bossState", "@screen34", "魔", WorldBossScreen, {}, EventWaiting, true},
        {"limitCardstate", "@LimitedHero", "将", ActivityHubScreen, LimitedHero, EventWaiting, true},
        {"caiquan", "@GuessingGame", "拳", ActivityHubScreen, RockPaperScissors},
        {shortcut::guildBossStatusKey, "@screen47", "龙", GuildBossScreen, {}, EventWaiting, true},
        {"bbqState", "@GuildFeast", "宴", GuildScreen, {}, EventWaiting, true},
        {"yabiao", "@screen50", "镖", EscortScreen},
        {"rouletteStatus", "@PalaceHunt", "探", ActivityHubScreen, PalaceWheel, EventWaiting, true},
        {"mazeState", "@MazeDig", "挖", ActivityHubScreen, Maze},
        {"LimitShopState", "@LimitedShop", "限", ActivityHubScreen, TimedShop, ActivityRunning},
        {"CreditShopState", "@PointsShop", "兑", ActivityHubScreen, PointsShop, ActivityRunning},
        {"luckOpenState", "@LuckyPool", "池", ActivityHubScreen, LuckyPool, ActivityRunning},
        {"fishOpenState", "@Fishing", "钓", ActivityHubScreen, Fishing, ActivityRunning},
    });
}();

enum class CarnivalKind { NewServer, MergedServers, Festival };
