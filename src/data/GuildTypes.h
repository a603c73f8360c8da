#pragma once

// The numbers through which the guild's screens, tables and servers speak of the same things. What the flags of its
// replies mean differs from one to the next: 0 is yes in most of them.

// A member's post. Others: he does not belong to the guild that is shown.
enum class GuildPost { Member, Elder, Deputy, Leader, Outsider };

enum class GuildBuilding {
    MainHall = 1,  // the main hall, whose level is the guild's
    Workshop,      // the workshop
    Shop,          //
    Cave,          // the cave
    DragonHall,    // the boss's hall
    TigerHall,     // where guilds fight for cities
    Dungeon,       // the dungeon
};

enum class GuildWelfareKind { WeeklyGift = 1, Feast };            // welfare
enum class GuildWelfareStatus { Open, NotOpen, Ended };           // how it stands
enum class WorkshopPace { Fast, Normal };                         // how the workshop works
enum class GuildBossStatus { NotOpen = 1, Open, Ended };          // of the boss
enum class GuildStageStatus { NotOpen, Open, Passed };            // of a stage
enum class GuildChestStatus { NotOpen = 1, Claimable, Claimed };  // of a chest
enum class LeaderCandidacy { NotAllowed, Allowed, Declared };     // whether he may follow the leader, or has said so
