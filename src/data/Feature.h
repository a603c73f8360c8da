#pragma once

// The column `system` of the unlock rules. "Tiaoguo" ones allow skipping a battle.
enum class Feature {
    LevelGifts = 1,          // gifts for levels
    DailySignIn,             // signing in
    EliteDungeons,           // elite dungeons
    MysteryShopPrompt,       // secret shop
    Furnace,                 // furnace
    Favour,                  // favour of the famous
    Legion,                  // legion
    Meridians,               // meridians
    ActivityDungeons,        // activity dungeons
    Reforging,               // reforging of equipment
    DailyTasks,              // daily tasks
    SpiritSlots,             // spirits
    Pets,                    // pets
    LineUpSlots,             // places of the line-up
    CompanionSlots,          // places for companions
    Arena,                   // arena
    Treasures,               // the fight for treasures
    BookRefining,            // refining of books
    LineUpEditing,           // line-up
    HeroAdvancement,         // advancement of heroes
    HeroTalents,             // talents of heroes
    Recruiting,              // recruiting
    EquipmentStrengthening,  // strengthening of equipment
    Spirits,                 // the screen of spirits
    MysteryShop,             // the page of the secret shop
    SkipCampaignBattle,      // of the campaign
    GatherTenSpirits,        // ten spirits at once
    WorldBossAutoAttack,
    ChatLineUpView,             // touching a head in the chat
    SkipActivityDungeonBattle,  // of activity dungeons
    RobTheRich,                 // robbing the rich for the poor
    KnightlyDeeds,              // deeds of a knight
    FightTyrants,               // away with the tyrants
    StageSweep,                 // battles of trial
    SkipEliteDungeonBattle,     // of elite dungeons
    SkipTowerBattle,            // of the tower
    Tower,                      // the tower on mount Hua
    LevelInvestment,            // investing in levels
    Mail,
    Guild,
    LimitedHero,
    Tournament,  // tournament
    GrowthRoad,
    Rankings,
    Escort,      // escort
    PalaceHunt,  // treasures of the palace
    MazeDig,     // treasures of the maze
    Shop,
    SkipGuildDungeonBattle,     // of the guild's dungeon
    Tempering = 51,             // tempering
    StrengtheningMasters,       // masters of strengthening
    PetDraw = 54,               // drawing pets
    Fishing,                    // fishing
    TrueBodyDungeons,           // true body dungeons
    CrossContest,               // cross-server contest
    ConvertSpirits,             // conversion of spirits
    SkipTrueBodyDungeonBattle,  // of true body dungeons
    Costumes,
    SupporterSlots,  // supporters
    Manuals,         // manuals
    Roaming,         // roaming
    ManualSlots,
};
