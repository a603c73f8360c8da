#pragma once

// Numbers that servers use in replies about the guild. In most of these replies a flag of 0 means yes.

// Outsiders don't belong to the guild that is shown.
enum class GuildPost { Member, Elder, Deputy, Leader, Outsider };

enum class GuildBuilding {
    MainHall = 1,  // The guild's level is the level of this building.
    Workshop,
    Shop,
    Cave,
    DragonHall,  // home of the guild boss
    TigerHall,   // where guilds fight for cities
    Dungeon,
};

enum class GuildWelfareKind { WeeklyGift = 1, Feast };
enum class GuildWelfareStatus { Open, NotOpen, Ended };
enum class WorkshopPace { Fast, Normal };
enum class GuildBossStatus { NoGuild, NotOpen, Open, Ended };
enum class GuildStageStatus { NotOpen, Open, Passed };

// Whether a member may declare that he wants to replace an absent leader.
enum class LeaderCandidacy { NotAllowed, Allowed, Declared };
