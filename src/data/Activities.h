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

// The shortcuts that the home screen shows while there is something to do.
enum class QuickAccess {
    SLEEP = 1,
    BOSS,
    LIMITCARD,
    CAIQUAN,  // the drinking game
    GUILD_BOSS,
    GUILD_BBQ,
    YABIAO,  // escort
    TANBAO,  // treasures of the palace
    WABAO,   // treasures of the maze
    SHOP,
    CREDIT_SHOP,
    LUCKY_POOL,
    DIAOYU_ACT,  // fishing
};

// Where there may be something to do right now. While the servers tell 1 under its key, with the news of the home
// screen, that has a button which leads there, and the tab of an activity a red dot.
struct Shortcut {
    enum Means { Waits, Runs };  // the latter: the activity is there, and nothing in it is free

    QuickAccess what;
    std::string_view key;
    GAME_STATE screen;
    nbActivityShowType page = {};
    Means means = Waits;
    bool old = false;  // the older form of the home screen knows it
};
inline constexpr auto shortcuts = [] {
    using enum QuickAccess;
    using enum GAME_STATE;
    using enum nbActivityShowType;
    using enum Shortcut::Means;
    return std::to_array<Shortcut>({
        {SLEEP, "sleepState", STATE_JINGCAI_HUODONG, KeZhan, Waits, true},
        {BOSS, "bossState", STATE_WORLD_BOSS, {}, Waits, true},
        {LIMITCARD, "limitCardstate", STATE_JINGCAI_HUODONG, LimitHero, Waits, true},
        {CAIQUAN, "caiquan", STATE_JINGCAI_HUODONG, CaiQuan},
        {GUILD_BOSS, "unionBossState", STATE_GUILD_QL_BOSS, {}, Waits, true},
        {GUILD_BBQ, "bbqState", STATE_GUILD, {}, Waits, true},
        {YABIAO, "yabiao", STATE_YABIAO_SCENE},
        {TANBAO, "rouletteStatus", STATE_JINGCAI_HUODONG, huanggongTanBao, Waits, true},
        {WABAO, "mazeState", STATE_JINGCAI_HUODONG, migongWaBao},
        {SHOP, "LimitShopState", STATE_JINGCAI_HUODONG, xianshiShop, Runs},
        {CREDIT_SHOP, "CreditShopState", STATE_JINGCAI_HUODONG, creditShop, Runs},
        {LUCKY_POOL, "luckOpenState", STATE_JINGCAI_HUODONG, luckyPool, Runs},
        {DIAOYU_ACT, "fishOpenState", STATE_JINGCAI_HUODONG, diaoyu, Runs},
    });
}();

enum class KUANGHUAN_TYPE { KAIFU, HEFU, CHUNJIE };  // carnivals: new server, merged servers, festival

inline constexpr int MonthCardTYPE = 2000;  // among the things that can be recharged
