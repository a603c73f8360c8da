#pragma once
#include <algorithm>
#include <string_view>

// The name of something that an account keeps. One that is not in the list does not compile, so a slip makes no new
// entry. Numbers may follow it, "bag8", and parts after a point.
class Name {
public:
    consteval Name(const char* name) : text_(name) {
        if (!isKnown(text_)) isMissingInTheListOfNames(name);
    }
    constexpr std::string_view text() const { return text_; }
    bool operator==(const Name&) const = default;

    static constexpr bool isKnown(std::string_view text) {
        return std::ranges::find(names, text.substr(0, text.find_first_of("0123456789."))) != std::end(names);
    }

private:
    static void isMissingInTheListOfNames(const char* name);  // never there: the compiler stops here

    static constexpr std::string_view names[] = {
        // the player
        "id", "name", "resId", "createTime", "servers", "new", "lives", "away", "level", "exp", "spareExp", "vip",
        "attack", "star", "cls", "fashionId", "charm", "seen", "day", "daysPlayed", "playedDay", "deeds", "guide",
        "helpStoryStep", "badges", "chance", "made",
        // what he has
        "gold", "silver", "physVal", "physValAt", "resisVal", "resisValAt", "fame", "soul", "contribution", "vitality",
        "hunYuVal", "trialStones", "honor", "credits", "prestige", "petSoul", "exploits", "xiuwei", "bag", "room",
        "knownHeroes", "knownEquipment", "knownBooks", "knownManuals", "knownPets",
        // how his own have grown
        "tempered", "favours", "favourLuck", "meridian", "supports", "reforged", "spareSpirits", "spiritWay",
        "spiritsDrawn",
        // the campaign and the dungeons
        "stageStars", "starChests", "starsGiven", "starsSpent", "triesUsed", "triesDay", "doubleUntil", "restsUntil",
        "fights", "eliteCleared", "eliteTries", "activityTries", "bodyTries", "allDungeons", "fallenInWave", "lineUp",
        "towerFloor", "towerBest", "towerLives", "towerFree", "towerMore", "towerPaid", "towerTaken", "towerEnemies",
        "journey",
        // gifts, tasks and activities
        "signedIn", "signedDay", "signTaken", "dayGiftsTaken", "levelGiftsTaken", "onlineGiftsTaken", "onlineSince",
        "setAside", "setAsideSoFar", "code", "letters", "newLetters", "recommended", "tasksFinished", "chestsTaken",
        "roadFinished", "roadTaken", "activityTasksTaken", "activityTasksWeek", "carnival", "carnivalBegan", "taken",
        "monthCardUntil", "monthCardGift", "vipGift", "vipPacks", "rechargeGift", "packsPaid", "recharged",
        "fundBought", "fundTaken", "rested", "restedAt", "redPacket", "orders", "orderCount",
        // draws and trade
        "recruited", "recruitFree", "wheelFree", "wheelTurns", "maze", "mazeDigs", "mazeDug", "mazeFree", "mazeHidden",
        "petsFree", "fished", "fishSeason", "guesses", "guessesWon", "wine", "cards", "decks", "limitSeason",
        "limitScore", "limitLuck", "limitPoints", "limitChests", "limitFreeAt", "poolSeason", "poolScore", "poolLuck",
        "poolPoints", "poolChests", "shopping", "market", "marketSeen", "exchanged", "exchangesLeft", "mysteryLot",
        "mysterySince", "mysteryFree", "mysteryChanges",
        // other players
        "players", "friends", "requests", "gifts", "blocked", "duels", "energyTaken", "chat", "heard", "grownOn",
        "rivalsBegan", "ladder", "ladderDay", "arenaBest", "tournamentScore", "tournamentWeek", "tournamentDay",
        "tournamentFights", "tournamentBought", "tournamentOpponents", "tournamentEnemies", "tournamentTurn",
        "tournamentTaken", "tournamentRanks", "tournamentBeatenDay", "crossWeek", "crossDay", "crossPhase",
        "crossPoints", "crossSigned", "crossTeam", "crossList", "crossListAt", "crossTurn", "crossFights",
        "crossFought", "crossBought", "crossAttacks", "crossAttackedDay", "crossRanks", "crossChampions",
        "crossToasted", "escort", "escorts", "escortLuck", "cart", "cartDraws", "cartsShownOn", "road", "roadTurn",
        "roadCalledAt", "robberies", "patrol", "truceUntil", "snatches", "snatchTargets", "snatchTurn", "snatchLuck",
        "snatchedUntil", "boss", "bossAwake", "blows", "siege", "siegeExploits", "siegeRests", "siegeTired",
        // guilds: what a member keeps, and what all of them share
        "guild", "guilds", "guildName", "guildJob", "guildSince", "guildLeft", "guildGiven", "guildGaveAt", "guildGift",
        "guildGiftWeek", "guildChests", "guildWares", "guildWork", "guildDungeon", "guildHeroes", "guildDefended",
        "appliedTo", "workshopRuns", "feast", "notice", "declaration", "funds", "members", "applicants", "log",
        "giftsDay", "medals", "treasures", "takers", "takeoverAt", "helped", "livedDay", "feastDay", "feastUntil",
        "feastAutoTime", "feastAutoFrom", "bossAutoTime", "bossAutoFrom", "dragonFell", "stage", "damage",
        // what belongs to everybody: the clock, bosses and the siege
        "clock", "settledAt", "began", "until", "beats", "killer", "slayer", "hurt", "life", "force", "full", "ahead",
        "war", "opened", "holder", "posts", "fallen"};
    std::string_view text_;
};
