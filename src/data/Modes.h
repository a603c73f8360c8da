#pragma once

// What is fought for, as battles are told apart.
enum class BattleKind {
    CampaignBattle = 1,     // campaign
    EliteDungeonBattle,     // elite dungeon
    ActivityDungeonBattle,  // activity dungeon
    ContestBattle,          // contests and escorts too
    TreasureBattle,         // the fight for treasures
    StoryBattle,
    WorldBossBattle,
    TowerBattle,         // the tower on mount Hua
    GuildBossBattle,     // the guild's blue dragon
    GuildDungeonBattle,  // the guild's dungeon
    FriendBattle,
    TrueBodyDungeonBattle,  // true body dungeon
    CrossContestBattle,     // cross-server contest
    CityBeastBattle,
    CityWallBattle,
};

// The modes for which a line-up of their own is chosen.
enum class SquadMode {
    TowerSquad = 1,        // the tower on mount Hua
    CrossContestSquad,     // cross-server contest
    GuildBattleSquad,      // battle of guilds
    GuildDungeonSquad,     // the guild's dungeon
    ActivityDungeonSquad,  // activity dungeons
    TrueBodyDungeonSquad,  // true body dungeons
};

enum class DungeonKind { EliteDungeon = 1, ActivityDungeon, TrueBodyDungeon };  // dungeons: elite, activity, true body

// Shops that take a currency of their own.
enum class ExchangeShopKind {
    Arena = 1,
    Tower,  // of the tower on mount Hua
    Guild,
    Points,
    CrossContest,  // of the cross-server contest
    GuildBattle,
    Tournament,   // of the tournament
    Timed,        // open for a limited time
    SpiritPills,  // for pills of spirits
};
enum class GuildShopPage { Gems = 1, Props, All };  // the pages of the guild's shop

// Of heroes: what a choice shows of them, where a look at one comes from, and what a supporter passes on.
enum class HeroSelectionState {
    Unselected = -1,
    Dead,
    Selected,
    AlreadyFought = 3,
    Supporting
};  // zhuzhen: supports others
enum class HeroDetailsOrigin {
    LineUp = 1,  // the line-up
    Supporters,  // those who support it
    HeroList,    // all heroes, where they are locked
    Recruiting,  // a new one is only looked at
};
enum class SupportBonus { Health = 1, Attack, Defence };

inline constexpr int costumeSlot = 16;  // the place of the costume in the line-up of somebody else
