#pragma once

// The numbers through which the guild's screens, tables and servers speak of the same things. What the flags of its
// replies mean differs from one to the next: 0 is yes in most of them.

// A member's post. Others: he does not belong to the guild that is shown.
enum class GUILD_JOB_TYPE { normal, elder, assistant, leader, others };

enum class GUILD_BUILD_TYPE {
    dadian = 1,     // the main hall, whose level is the guild's
    zuofang,        // the workshop
    shop,           //
    houshandidong,  // the cave
    qinglong,       // the boss's hall
    baihu,          // where guilds fight for cities
    fuben,          // the dungeon
};

enum class GUILD_FULIITEM_TYPE { weekly = 1, barbecue };               // welfare
enum class GUILD_FULI_OPEN_TYPE { hasOpen, notOpen, hasEnd };          // how it stands
enum class GUILD_ZF_WORK_TYPE { fast, normal };                        // how the workshop works
enum class GUILD_QL_CHALLENGE_STATE { notOpen = 1, hasOpen, hasEnd };  // of the boss
enum class FUBEN_STATE { notOpen, hasOpen, hasPass };                  // of a stage
enum class FUBEN_REWARD_STATE { notOpen = 1, canGet, hasGet };         // of a chest
enum class GUILD_ZIJIAN_STATE { disable, enabled, has };  // whether he may follow the leader, or has said so
