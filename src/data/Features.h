#pragma once

// The column `system` of the unlock rules. "Tiaoguo" ones allow skipping a battle.
enum class OPENCHECK_TYPE {
    DengJiLiBao = 1,      // gifts for levels
    QianDao,              // signing in
    JiYing_FuBen,         // elite dungeons
    ShenMiShangDian,      // secret shop
    LianJuaLu,            // furnace
    QunxiaLu,             // favour of the famous
    JunTuan,              // legion
    JingMai,              // meridians
    HuoDong_FuBen,        // activity dungeons
    XiLian,               // reforging of equipment
    MeiRi_RenWu,          // daily tasks
    ZhenQi,               // spirits
    ChongWu,              // pets
    ZhenRong,             // places of the line-up
    XiaoHuoBan,           // places for companions
    JingJiChang,          // arena
    DuoBao,               // the fight for treasures
    NeiWaiGong_JingLian,  // refining of books
    ZhenRong_XiTong,      // line-up
    XiaKe_JinJie,         // advancement of heroes
    ShenTong,             // talents of heroes
    ZhaoMu_XiaKe,         // recruiting
    ZhuangBei_QiangHua,   // strengthening of equipment
    ZhenQi_XiTong,        // the screen of spirits
    ShenMi_Shop,          // the page of the secret shop
    Tiaoguo_NormalFuben,  // of the campaign
    LianShici_Zhenqi,     // ten spirits at once
    WorldBoss_AutoBattle,
    Chat_Touxiang,           // touching a head in the chat
    Tiaoguo_HuodongFuben,    // of activity dungeons
    JiefuJipin,              // robbing the rich for the poor
    XingxiaZhangyi,          // deeds of a knight
    ChubaoAnliang,           // away with the tyrants
    ShilianZhan_FuBen,       // battles of trial
    Tiaoguo_JingyingFuben,   // of elite dungeons
    Tiaoguo_HuashanLunjian,  // of the tower
    HuashanLunjian,          // the tower on mount Hua
    DengjiTouzi_buy,         // investing in levels
    Mail,
    Guild,
    LimitHero,
    BiWu,  // tournament
    DailyTask,
    RANK_LIST,
    YABIAO,  // escort
    TanBao,  // treasures of the palace
    WaBao,   // treasures of the maze
    SHOP,
    Tiaoguo_guildFuben,       // of the guild's dungeon
    ZHUANGBEICULIAN = 51,     // tempering
    QIANGHUADASHI,            // masters of strengthening
    TianJiangMengChong = 54,  // drawing pets
    Diaoyu,                   // fishing
    ZhenShen_FuBen,           // true body dungeons
    KuaFuZhan,                // cross-server contest
    Zhenqi_ZhuanHuan,         // conversion of spirits
    Tiaoguo_ZhenShenFuben,    // of true body dungeons
    Fashion,
    ZhuZhen,     // supporters
    Cheats,      // manuals
    ChuangDang,  // roaming
    CheatsOpen,
};
