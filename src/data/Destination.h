#pragma once
#include <variant>

// Screens, as the navigator and the jumps in tables name them. The numbers stand in tables and may not change.
enum class ScreenId {
    NoScreen,
    LogoScreen,
    HomeScreen,
    LineUpScreen,    // line-up
    CampaignScreen,  // campaign
    ContestsScreen,  // challenges
    BagScreen,       // bag
    ShopScreen,
    UnusedHeroesScreen,
    EquipmentScreen,
    FriendsScreen = 11,
    SettingsScreen,
    FurnaceScreen,   // furnace
    SpiritsScreen,   // spirits
    HeroesScreen,    // heroes
    FavourScreen,    // favour of the famous
    DungeonsScreen,  // dungeons
    ArenaScreen,
    ArenaBattleScreen,
    EliteDungeonBattleScreen,  // battle in an elite dungeon
    TreasuresScreen,           // the fight for treasures
    TreasureBattleScreen,
    ActivityHubScreen,  // activities
    MailScreen,
    CampaignBattleScreen,
    ActivityDungeonBattleScreen,  // battle in an activity dungeon
    MeridiansScreen,              // meridians
    ChapterScreen,
    LoginScreen,
    VersionCheckScreen,
    StoryScreen,
    StoryBattleScreen,
    WorldBossWaitingScreen,
    WorldBossScreen,
    TowerScreen,  // the tower on mount Hua
    CollectionScreen,
    GuildScreen,
    GuildListScreen,
    GuildHomeScreen,
    GuildMembersScreen,
    GuildApplicantsScreen,
    GuildHallScreen,  // the guild's hall
    GuildNewsScreen,
    TowerShopScreen,
    TournamentScreen,  // tournament
    TournamentBattleScreen,
    GuildBossScreen,  // the guild's blue dragon
    RankingsScreen,
    GuildShopScreen,
    EscortScreen,  // escort
    EscortBattleScreen,
    GuildDungeonScreen,  // the guild's dungeon
    FriendBattleScreen,
    TemperingScreen,  // tempering
    OpeningBattleScreen,
    PetsScreen,
    CrossContestScreen,  // cross-server contest
    GuildBattleScreen,
    ManualsScreen,  // manuals
    RoamingScreen,  // roaming
    ManualCollectionScreen,
    PetCollectionScreen,
};

// Popups that several screens open. Those below 0 are this program's own.
enum class PopupId {
    Chat = 1,
    DailySignIn,
    OpeningGifts,  // gifts of a server's first days
    LevelGifts,
    OnlineGift,
    RewardCentre,
    DailyTasks,
    GuildChat,
    Settings = -1,
    Recharge = -2,
    Carnival = -3,      // with a `CarnivalKind`
    CarnivalShop = -4,  // with the kind that the server names
    HighShop = -5,
};

// Where a button leads.
using Destination = std::variant<ScreenId, PopupId>;
