#pragma once
#include <variant>

// Screens, as the navigator and the jumps in tables name them. The numbers stand in tables and may not change.
enum class GAME_STATE {
    STATE_NONE,
    STATE_LOGO,
    STATE_MAIN_MENU,
    STATE_ZHENRONG,  // line-up
    STATE_FUBEN,     // campaign
    STATE_HUODONG,   // challenges
    STATE_BEIBAO,    // bag
    STATE_SHOP,
    STATE_HEROS,
    STATE_EQUIPMENT,
    STATE_FRIENDS = 11,
    STATE_SETTING,
    STATE_LIANHUALU,  // furnace
    STATE_JINGYUAN,   // spirits
    STATE_XIAKE,      // heroes
    STATE_JIANGHULU,  // favour of the famous
    STATE_TIAOZHAN,   // dungeons
    STATE_ARENA,
    STATE_ARENA_BATTLE,
    STATE_JINGYING_BATTLE,  // battle in an elite dungeon
    STATE_DUOBAO,           // the fight for treasures
    STATE_DUOBAO_BATTLE,
    STATE_JINGCAI_HUODONG,  // activities
    STATE_MAIL,
    STATE_NORMAL_BATTLE,
    STATE_HUODONG_BATTLE,  // battle in an activity dungeon
    STATE_JINGMAI,         // meridians
    STATE_SUBMAP,
    STATE_LOGIN,
    STATE_VERSIONCHECK,
    DRAMA_SCENE,
    DRAMA_BATTLE,
    STATE_WORLD_BOSS_NORMAL,
    STATE_WORLD_BOSS,
    STATE_HUASHAN,  // the tower on mount Hua
    STATE_HANDBOOK,
    STATE_GUILD,
    STATE_GUILD_GUILDLIST,
    STATE_GUILD_MAINSCENE,
    STATE_GUILD_ALLMEMBER,
    STATE_GUILD_VERIFY,
    STATE_GUILD_DADIAN,  // the guild's hall
    STATE_GUILD_DYNAMIC,
    STATE_HUASHAN_SHOP,
    STATE_BIWU,  // tournament
    STATE_BIWU_BATTLE,
    STATE_GUILD_QL_BOSS,  // the guild's blue dragon
    STATE_RANK_SCENE,
    STATE_GUILD_SHOP,
    STATE_YABIAO_SCENE,  // escort
    STATE_YABIAO_BATTLE_SCENE,
    STATE_GUILD_FUBEN,  // the guild's dungeon
    STATE_FRIEND_PK,
    STATE_CULIAN_MAIN,  // tempering
    STATE_BATTLE_FISRT,
    STATE_PET,
    STATE_KUAFU_MAIN,  // cross-server contest
    STATE_GUILD_BATTLE,
    STATE_MIJI,        // manuals
    STATE_CHUANGDANG,  // roaming
    STATE_HANDBOOK_CHEATS,
    STATE_HANDBOOK_PET,
};

// Popups that several screens open. Those below 0 are this program's own.
enum class RewardLayerMgrType {
    chat = 1,
    dailyLogin,
    kaifuReward,  // gifts of a server's first days
    levelReward,
    onlineReward,
    rewardCenter,
    dailyTask,
    chatGuild,
    settings = -1,
    recharge = -2,
    carnival = -3,      // with a `KUANGHUAN_TYPE`
    carnivalShop = -4,  // with the kind that the server names
    highShop = -5,
};

// Where a button leads.
using Destination = std::variant<GAME_STATE, RewardLayerMgrType>;
