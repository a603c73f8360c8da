#pragma once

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

enum class KUANGHUAN_TYPE { KAIFU, HEFU, CHUNJIE };  // carnivals: new server, merged servers, festival

inline constexpr int MonthCardTYPE = 2000;  // among the things that can be recharged
