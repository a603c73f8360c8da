#pragma once

enum class BattleKind {
    CampaignBattle = 1,
    EliteDungeonBattle,
    ActivityDungeonBattle,
    ContestBattle,  // arena, tournament and escorts
    SnatchBattle,
    StoryBattle,
    WorldBossBattle,
    TowerBattle,
    GuildBossBattle,
    GuildDungeonBattle,
    FriendBattle,
    TrueBodyDungeonBattle,
    CrossContestBattle,
    CityBeastBattle,
    CityWallBattle,
};

// Battles for which the player chooses a squad apart from the line-up.
enum class SquadMode {
    TowerSquad = 1,
    CrossContestSquad,
    GuildBattleSquad,
    GuildDungeonSquad,
    ActivityDungeonSquad,
    TrueBodyDungeonSquad,
};

enum class DungeonKind { EliteDungeon = 1, ActivityDungeon, TrueBodyDungeon };

// Shops that take a currency of their own.
enum class ExchangeShopKind {
    Arena = 1,
    Tower,
    Guild,
    Points,
    CrossContest,
    GuildBattle,
    Tournament,
    Timed,
    SpiritPills,
};
enum class GuildShopPage { Treasures = 1, Goods, All };

// How a hero is marked in a list from which the player chooses a squad.
enum class HeroSelectionState { Unselected = -1, Dead, Selected, AlreadyFought = 3, Supporting };

// From where the player opened the details of a hero. This decides on the buttons there.
enum class HeroDetailsOrigin {
    LineUp = 1,
    Supporters,
    HeroList,
    Recruiting,
};

// Which value a supporter passes on to the line-up.
enum class SharedProperty { Health = 1, Attack, Defence };
