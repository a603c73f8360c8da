#pragma once

// What is fought for, as battles are told apart.
enum class BattleKind {
    NORMAL_FUBEN = 1,  // campaign
    JINGYING_FUBEN,    // elite dungeon
    HUODONG_FUBEN,     // activity dungeon
    ARENA_FUBEN,       // contests and escorts too
    DUOBAO_FUBEN,      // the fight for treasures
    DRAMA_FUBEN,
    WORLDBOSS_FUBEN,
    LUNJIAN,             // the tower on mount Hua
    GUILD_QLBOSS_FUBEN,  // the guild's blue dragon
    GUILD_FUBEN,         // the guild's dungeon
    FRIEND_PK,
    ZHENSHEN_FUBEN,  // true body dungeon
    KUAFU_ZHAN,      // cross-server contest
    GUILD_BATTLE_WALL_BOSS,
    GUILD_BATTLE_WALL_FIGHT,
};

// The modes for which a line-up of their own is chosen.
enum class FormSettingType {
    HuaShanType = 1,    // the tower on mount Hua
    KuaFuZhanType,      // cross-server contest
    BangPaiZhanType,    // battle of guilds
    BangPaiFuBenType,   // the guild's dungeon
    HuoDongFuBenType,   // activity dungeons
    ZhenShenFuBenType,  // true body dungeons
};

enum class CHALLENGE_TYPE { JINGYING_VIEW = 1, HUODONG_VIEW, ZHENSHEN_VIEW };  // dungeons: elite, activity, true body

// Shops that take a currency of their own.
enum class ExchangeShop {
    ARENA_SHOP_TYPE = 1,
    HUASHAN_SHOP_TYPE,  // of the tower on mount Hua
    ENUM_GUILD_SHOP_TYPE,
    CREDIT_SHOP_TYPE,
    ENUM_KUAFU_SHOP_TYPE,  // of the cross-server contest
    ENUM_GUILDBATTLE_SHOP_TYPE,
    BIWU_SHOP_TYPE,           // of the tournament
    XIANSHI_SHOP_TYPE,        // open for a limited time
    ZHENQIDAN_EXCHANGE_TYPE,  // for pills of spirits
};
enum class GUILD_SHOP_TYPE { gem = 1, prop, all };  // the pages of the guild's shop

// Of heroes: what a choice shows of them, where a look at one comes from, and what a supporter passes on.
enum class HERO_STATE { unselected = -1, dead, selected, hasJoined = 3, zhuzhen };  // zhuzhen: supports others
enum class HEROINFOLAYER_FROM {
    FROM_NORMAL = 1,  // the line-up
    FROM_ZHENWEI,     // those who support it
    roster,           // all heroes, where they are locked
    recruiting,       // a new one is only looked at
};
enum class HelpLineDesType { HPType = 1, AttackType, DefType };

inline constexpr int POS_SHIZHUANG = 16;  // the place of the costume in the line-up of somebody else
