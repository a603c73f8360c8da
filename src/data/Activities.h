#pragma once
#include <array>
#include <string_view>

#include "data/Destination.h"

// The pages of the activities screen.
enum class nbActivityShowType {
    VipShouchong = 1,  // gift for the first recharge
    VipFuli,           // daily gifts for VIPs
    MonthCard,
    VipLibao,     // gift packs for VIPs
    KeZhan,       // the inn: stamina at meal times
    CaiQuan,      // a drinking game
    ShenMi,       // secret shop
    LeijiLogin,   // gifts for days of login
    Yueqian,      // signing in, by the month
    DengjiTouzi,  // investing in levels
    LimitHero,
    DialyActivity,
    xianshiDuiHuan,   // exchanges for a limited time
    huanggongTanBao,  // treasures of the palace
    migongWaBao,      // treasures of the maze
    xianshiShop,      // a shop for a limited time
    chongzhihuikui,   // thanks for recharging
    tuanGousai,       // buying together
    chongzhiqiandao,  // recharging day by day
    creditShop,
    chongwuchouka,  // drawing pets
    luckyPool,
    diaoyu,                // fishing
    xianShiChongZhi = 30,  // recharging in a limited time
};

// Where there may be something to do right now. While the servers tell 1 under its key, with the news of the home
// screen, that has a button which leads there: all that it needs stands in its row.
struct Shortcut {
    enum Means { Waits, Runs };  // the latter: the activity is there, and nothing in it is free

    std::string_view key;
    const char *label, *glyph;  // on the button: a text, and a character for its seal
    GAME_STATE screen;
    nbActivityShowType page = {};
    Means means = Waits;
    bool old = false;  // the older form of the home screen knows it
};
namespace shortcut {
inline constexpr std::string_view inn = "sleepState", guildBoss = "unionBossState";
}
inline constexpr auto shortcuts = [] {
    using enum GAME_STATE;
    using enum nbActivityShowType;
    using enum Shortcut::Means;
    return std::to_array<Shortcut>({
        {shortcut::inn, "@Inn", "眠", STATE_JINGCAI_HUODONG, KeZhan, Waits, true},
        {"bossState", "@screen34", "魔", STATE_WORLD_BOSS, {}, Waits, true},
        {"limitCardstate", "@LimitedHero", "将", STATE_JINGCAI_HUODONG, LimitHero, Waits, true},
        {"caiquan", "@GuessingGame", "拳", STATE_JINGCAI_HUODONG, CaiQuan},
        {shortcut::guildBoss, "@screen47", "龙", STATE_GUILD_QL_BOSS, {}, Waits, true},
        {"bbqState", "@GuildFeast", "宴", STATE_GUILD, {}, Waits, true},
        {"yabiao", "@screen50", "镖", STATE_YABIAO_SCENE},
        {"rouletteStatus", "@PalaceHunt", "探", STATE_JINGCAI_HUODONG, huanggongTanBao, Waits, true},
        {"mazeState", "@MazeDig", "挖", STATE_JINGCAI_HUODONG, migongWaBao},
        {"LimitShopState", "@LimitedShop", "限", STATE_JINGCAI_HUODONG, xianshiShop, Runs},
        {"CreditShopState", "@PointsShop", "兑", STATE_JINGCAI_HUODONG, creditShop, Runs},
        {"luckOpenState", "@LuckyPool", "池", STATE_JINGCAI_HUODONG, luckyPool, Runs},
        {"fishOpenState", "@Fishing", "钓", STATE_JINGCAI_HUODONG, diaoyu, Runs},
    });
}();

enum class KUANGHUAN_TYPE { KAIFU, HEFU, CHUNJIE };  // carnivals: new server, merged servers, festival

inline constexpr int MonthCardTYPE = 2000;  // among the things that can be recharged
