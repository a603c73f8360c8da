/*
 * Serves the requests about volumes: listing and combining them, choosing opponents, fighting for
 * a volume and starting a truce. listVolumes also hands out the first volumes and lets time pass
 * for NPC robberies. listTargets stores its offer in snatchTargets, and both ways of snatching
 * accept only opponents from there, with the difficulty noted at that time. The field truceUntil
 * links the parts: it shields an account from robbery, and its owner loses it by attacking a
 * player. Random choices draw on one counter in the account, so the order of draws affects later
 * results.
 */
#include <algorithm>

#include "data/Price.h"
#include "standin/BattleSetup.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/Opponents.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"
#include "standin/Social.h"

// Books of martial arts are combined from volumes. Players take these from each other, unless a truce protects them.
namespace {

constexpr int truceTokenId = 191, truceSeconds = 7200, truceGold = 20, energyPerSnatch = 2;
// In seconds without a truce, after which an NPC takes a volume.
constexpr long long secondsUntilRobbery = 6 * 3600;
// In percent, by the difficulty from 1 to 5 that the list shows.
constexpr int successChances[] = {0, 10, 25, 45, 65, 85};
// This is also the step of snatchTurn for each list, so the wanderers of successive lists use
// turns that don't overlap: 3 and 4 after the first step from 0, then 5 and 6.
constexpr int wandererCount = 2;
// The values are stored in snatchTargets and sent as "type", so they have to keep their numbers.
enum TargetKind { Player = 1, Wanderer };
// Goes out under "8" in the reply of snatchVolume.
enum Outcome { Fought = 1, TargetGone, TargetChanged };

// Refuses the request if there is no such volume.
Json bookOf(const Json& volume) {
    // The link is checked both ways: para3 of the volume holds the book's id as text, and para1 of
    // that book must list the volume. Some handlers call this only for the check and ignore the
    // book.
    const Json row = designTable("data_item_item").find(volume);
    const Json book = designTable("data_item_item").find(std::atoi(row["para3"].toString().c_str()));
    if (!isAmong(book["para1"], volume)) throw RequestRefused{"没有这本残卷"};
    return book;
}

ItemKind kindOf(const Json& volume) {
    return ItemKind(designTable("data_item_item").find(volume)["type"].toInt());
}

long long heldCount(const Account& account, const Json& volume) {
    return account.itemCount(kindOf(volume), volume.toInt());
}

// Draws a number from 0 to 99. The sequence is the same in every run.
int drawSnatchLuck(Account& account) {
    // The counter moves on with every draw, whoever asks. Turn 0 gives 12345 % 10007 = 2338 and so
    // 38, turn 1 gives 50 and turn 2 gives 69.
    const long long turn = account["snatchLuck"].toLong();
    account["snatchLuck"] = turn + 1;
    return int((turn * 7919 + 12345) % 10007 % 100);
}

// A truce that has ended, or never began, counts as 0 rather than as a negative time.
long long remainingTruceSeconds(const Account& account) {
    return std::max(0ll, account["truceUntil"].toLong() - nowSeconds());
}

// Gives new players all but one volume of the easiest book, so that they can complete it.
void giveFirstVolumes(Account& account) {
    // A positive snatchedUntil marks that the gift was handed out. It is also the start of the
    // robbery clock, so a new player has six hours before the first NPC can come.
    if (account["snatchedUntil"].toLong() > 0) return;
    account["snatchedUntil"] = nowSeconds();
    for (const int volume : {2160, 2360})
        if (heldCount(account, volume) == 0) account.addRewards(itemRecord(int(kindOf(volume)), volume, 1));
}

// Removes one volume and tells the loser by letter who took it. The thief gets nothing here;
// snatchVolume credits the winner itself.
void takeVolumeFrom(Account& account, const Json& volume, const Account& thief) {
    constexpr int letter = 5;
    account.takeItems(volume.toInt(), 1);
    sendLetter(account, LetterKind::Battle, letter,
               {playerLetterValue(thief), itemLetterValue(kindOf(volume), volume.toInt(), 1)});
}

// After long enough without a truce, an NPC takes a volume that the player has more than once.
void simulateRobbery(Account& account) {
    // Time counts from the later of the last robbery and the end of the truce. If these were 20
    // and 5 hours ago, only 5 count and nothing happens. While a truce runs, the difference is
    // negative, which also ends here.
    const long long now = nowSeconds(),
                    since = std::max(account["snatchedUntil"].toLong(), account["truceUntil"].toLong());
    if (now - since < secondsUntilRobbery) return;
    // The clock restarts even if no volume is held twice below, so the next attempt is again six
    // hours away.
    account["snatchedUntil"] = now;
    for (const BagKind bag : {BagKind::InnerBookFragment, BagKind::OuterBookFragment})
        for (const Json& volume : account.itemsIn(bag)) {
            const Json id = volume["itemId"];
            // A single copy is spared, so a robbery never undoes the progress towards a book.
            if (heldCount(account, id) < 2) continue;
            const std::vector<std::string> all = possibleThieves(account);
            const Account& thief = account.accounts().account(all[std::size_t(drawSnatchLuck(account)) % all.size()]);
            // Returning leaves both loops, so one call costs a single volume at most.
            return takeVolumeFrom(account, id, thief);
        }
}

Json listVolumes(Account& account) {
    // The gift has to come first: simulateRobbery would set snatchedUntil for a new player, and
    // giveFirstVolumes would then take the gift as already given.
    giveFirstVolumes(account);
    simulateRobbery(account);
    std::vector<Json> inner, outer;
    for (const Json& book : designTable("data_item_item").rows()) {
        // Books that are not made of volumes have an empty para1 and are left out.
        if (book["type"].toInt() != int(ItemKind::Book) || book["para1"].listSize() == 0) continue;
        std::vector<Json::Entry> volumes;
        // Volumes that the player lacks are listed as well, with a count of 0.
        for (const Json& volume : book["para1"]) volumes.push_back({volume.toString(), heldCount(account, volume)});
        (kindOf(book["para1"][0]) == ItemKind::InnerBookFragment ? inner : outer)
            .push_back(Json::object({{"id", book["id"]}, {"items", Json::object(volumes)}}));
    }
    return Json::object({{"0", ""},
                         {"1", Json::object({{"gold", account["gold"]},
                                             {"warFreeCnt", account.itemCount(truceTokenId)},
                                             {"warFreeTime", remainingTruceSeconds(account)},
                                             {"resis", account["resisVal"]},
                                             {"resisCnt", maxEnergy(account)}})},
                         {"2", inner},
                         {"3", outer}});
}

Json combineVolumes(Account& account, const Json& parameters) {
    const Json book = designTable("data_item_item").find(parameters["id"]);
    if (book["para1"].listSize() == 0) throw RequestRefused{"没有这本武学"};
    // With a `t` of 2 as many books as possible are made, up to 99, otherwise one. The scarcest
    // volume sets the limit: with 3, 5 and 2 held, 2 books are made, and a volume with none brings
    // the count to 0 and a refusal.
    long long copies = parameters["t"].toInt() == 2 ? 99 : 1;
    for (const Json& volume : book["para1"]) copies = std::min(copies, heldCount(account, volume));
    if (copies < 1) throw RequestRefused{"残卷不足"};
    const Json whole = itemRecord(int(ItemKind::Book), book["id"], copies);
    for (const Json& volume : book["para1"]) account.takeItems(volume.toInt(), copies);
    account.addRewards(whole);
    account.recordDeed("compose", copies);
    return Json::object({{"0", ""}, {"1", book["id"]}, {"2", copies}});
}
// Registered beside combineVolumes for "snatch.synth". The keys "3" and "4" have the same meaning
// as in the reply of listTargets.
Json fullBagsForBook(const Json& bags) {
    return Json::object({{"0", ""}, {"3", true}, {"4", bags}});
}

// The difficulty of a volume, from 1 (hard) to 5 (easy). Rare books are harder, and NPC wanderers guard volumes better
// than players.
int difficultyOf(const Json& volume, TargetKind kind, int more) {
    const int quality = bookOf(volume)["quality"].toInt();
    // A wanderer with a `more` of -1 and a book of quality 4 gives 6 - 4 - 1 = 1; a player with a
    // `more` of 1 gives 6 - 4 + 1 + 1 = 4. The clamp also keeps the result a valid index of
    // successChances.
    return std::clamp(6 - quality + (kind == Player ? 1 : 0) + more, 1, 5);
}

// Players must own the volume and have no truce. NPCs always have it.
bool canBeRobbed(const Account& one, const Json& volume) {
    return isNpc(one) || (remainingTruceSeconds(one) == 0 && heldCount(one, volume) > 0);
}

// Takes the highest first stage among the fields open at this level, for example 110301 for a
// field with the id 1103. The starting value serves when no field fits.
int stageFor(int level) {
    int stage = 110101;
    for (const Json& field : designTable("data_field_field").rows())
        if (field["level"].toInt() <= level) stage = std::max(stage, field["id"].toInt() * 100 + 1);
    return stage;
}

// The names "wanderer1" and "wanderer2" are what requestedTarget looks for later. At level 10 they
// show levels 8 and 7, and the second is one step harder to get a volume from.
Json wandererRecord(const Account& account, const Json& volume, int number) {
    const long long turn = account["snatchTurn"].toLong() + number;
    // First and last names use different steps, so they change independently from turn to turn.
    // The remainder keeps the index within the table.
    const auto pick = [&](const char* names, int step) {
        const auto& rows = designTable(names).rows();
        return rows[std::ptrdiff_t(std::size_t(turn * step + 3) % rows.listSize())]["name"].toString();
    };
    std::vector<Json> cards;
    // The cards come from the same stage that simulateSnatchBattle uses, so the list shows heroes
    // whom the player really meets, three at most.
    for (const BattleFighter& one : stageEnemies(stageFor(account["level"].toInt())))
        if (one.heroId && cards.size() < 3) cards.push_back(Json::object({{"resId", one.heroId}}));
    return Json::object({{"type", int(Wanderer)},
                         {"acc", fmt::format("wanderer{}", number)},
                         {"lv", std::max(1, account["level"].toInt() - 1 - number)},
                         {"name", pick("data_playername_first_name", 11) + pick("data_playername_male", 13)},
                         {"easyType", difficultyOf(volume, Wanderer, number == 1 ? 0 : -1)},
                         {"card", cards}});
}

// Used both for the check of full bags in listTargets and for the card after a victory, so the two
// can't disagree.
std::vector<Json> cardRewards() {
    return giftRewards("cardsOfSnatch");
}

Json listTargets(Account& account, const Json& parameters) {
    const Json volume = parameters["id"].toInt();
    bookOf(volume);
    account["snatchTurn"] += wandererCount;
    std::vector<Json> all;
    for (int number = 1; number <= wandererCount; ++number) all.push_back(wandererRecord(account, volume, number));
    std::vector<std::string> players = accountsByPower(account);
    const long long own = std::ranges::find(players, account.name) - players.begin();
    // With an own place of 5 and a snatchTurn of 2, the places 8, 4 and 11 are tried. The first
    // stays within four places after the player, so it never meets the third. Places outside the
    // list and players who can't be robbed are skipped, so there may be no player at all.
    for (const long long place : {own + 1 + account["snatchTurn"].toLong() % 4, own - 1, own + 6}) {
        if (place < 0 || place >= (long long)players.size() || place == own) continue;
        const Account& one = account.accounts().account(players[std::size_t(place)]);
        if (!canBeRobbed(one, volume)) continue;
        const Json opponent = opponentReply(one);
        all.push_back(Json::object({{"type", int(Player)},
                                    {"acc", one.name},
                                    {"lv", one["level"]},
                                    {"name", one["name"]},
                                    {"easyType", difficultyOf(volume, Player, place < own ? 1 : 0)},
                                    {"card", opponent["cards"]}}));
    }
    // Replaces the previous offer. The success chance is later read from here and not from the
    // request.
    account["snatchTargets"] = all;
    const std::vector<Json> full = account.fullBagsForAny(cardRewards());
    return Json::object({{"0", ""},
                         {"1", all},
                         {"2", Json::array({-energyPerSnatch, account["resisVal"], maxEnergy(account)})},
                         {"3", !full.empty()},
                         {"4", full}});
}

Json requestedTarget(const Account& account, const Json& parameters) {
    for (const Json& one : account["snatchTargets"])
        if (one["acc"].toString() == parameters["data"]["acc"].toString()) return one;
    // snatchVolume turns this null into TargetGone.
    return {};
}

// Used to scale the enemies and also as the strength shown in the reply, so that both match.
double wandererPower(const Account& account) {  // Wanderers never win.
    return account["attack"].toDouble() / 2;
}

BattleOutcome simulateSnatchBattle(Account& account, const Json& target) {
    if (target["type"].toInt() == Player)
        return simulateDuel(account, account.accounts().account(target["acc"].toString()));
    // A wanderer has no account, so his fighters are the stage enemies for the player's level,
    // scaled down to wandererPower.
    return simulateBattle(
        {.seed = takeBattleSeed(account),
         .ownFighters = lineUpFighters(account),
         .enemies = scaledToPower(stageEnemies(stageFor(account["level"].toInt())), wandererPower(account))});
}

std::vector<Json> battleRewards(const Account& account, bool won) {
    // At level 12 a victory brings 480 silver and a defeat 120; the experience doesn't depend on
    // the result.
    const long long level = account["level"].toLong();
    return {itemRecord(Currency::Silver, (won ? 40 : 10) * level), contestExperience(account, energyPerSnatch)};
}

Json snatchVolume(Account& account, const Json& parameters) {
    const Json volume = parameters["id"].toInt(), target = requestedTarget(account, parameters);
    bookOf(volume);
    // This and the next early reply come before the payment, so a stale target costs no energy.
    if (target.isNull()) return Json::object({{"0", ""}, {"8", TargetGone}});
    Account* const owner =
        target["type"].toInt() == Player ? &account.accounts().account(target["acc"].toString()) : nullptr;
    // The owner may have begun a truce or lost the volume since the list was made.
    if (owner && !canBeRobbed(*owner, volume)) return Json::object({{"0", ""}, {"8", TargetChanged}});
    account.pay("resisVal", energyPerSnatch);
    // Attacking a player ends one's own truce, while fighting wanderers leaves it running.
    if (owner) account["truceUntil"] = 0;
    // Has to be read before the counter goes up, or it would never be true.
    const bool first = account["snatches"].toLong() == 0;
    account["snatches"] += 1;
    account.recordDeed("snatch", 1);
    const BattleOutcome fight = simulateSnatchBattle(account, target);
    // Computed before anything is added, so the rewards depend on the level at the time of the
    // fight. The level and experience in the reply are read afterwards.
    const std::vector<Json> gains = battleRewards(account, fight.isWon);
    account.addRewards(gains);
    std::vector<Json> cards;
    bool found = false;
    if (fight.isWon) {
        cards = giveFirstCard(account, cardRewards(), account["snatches"].toLong());
        // A victory in the very first fight is sure to bring the volume and uses no draw.
        // Otherwise a difficulty of 4 means 65 percent: draws from 0 to 64 succeed.
        found = first || drawSnatchLuck(account) < successChances[target["easyType"].toInt()];
        if (found) account.addRewards(itemRecord(int(kindOf(volume)), volume, 1));
        // NPCs count as having every volume in canBeRobbed, so nothing is taken from them and no
        // letter is sent.
        if (found && owner && !isNpc(*owner)) takeVolumeFrom(*owner, volume, account);
    }
    return Json::object({{"0", ""},
                         {"1", Json::array({fight.isWon ? 1 : 2})},
                         {"2", Json::array({Json::parse(fight.record)})},
                         {"3", cards},
                         {"4", gains},
                         {"5", found ? volume : Json(0)},
                         {"6", energyPerSnatch},
                         {"7", owner ? (*owner)["attack"].toLong() : (long long)wandererPower(account)},
                         {"8", Fought},
                         {"9", account["level"]},
                         {"10", account["exp"]}});
}

// Fights wanderers up to ten times, until the volume is found. Wanderers never win.
Json snatchUpToTenTimes(Account& account, const Json& parameters) {
    const Json volume = parameters["id"].toInt(), target = requestedTarget(account, parameters);
    bookOf(volume);
    // Also refuses a target that is not in the stored list.
    if (target["type"].toInt() != Wanderer) throw RequestRefused{"对手已离开"};
    // Ensures that the loop below makes at least one try.
    if (account["resisVal"].toLong() < energyPerSnatch) throw RequestRefused{ErrorCode::NotEnoughEnergy};
    const std::vector<Json> others = giftRewards("insteadOfVolume");
    std::vector<Json> tries;
    bool found = false;
    // Energy is read again before each try: 7 allow three tries and leave 1, unless something
    // refills it on the way.
    while (!found && tries.size() < 10 && account["resisVal"].toLong() >= energyPerSnatch) {
        account.pay("resisVal", energyPerSnatch);
        account["snatches"] += 1;
        account.recordDeed("snatch", 1);
        found = drawSnatchLuck(account) < successChances[target["easyType"].toInt()];
        // No battle is simulated here; each try is paid as a victory.
        std::vector<Json> coins = battleRewards(account, true);
        account.addRewards(coins);
        // Added only after the rewards were given, so the energy appears in the reply without
        // being paid back to the player.
        coins.push_back(itemRecord(Currency::Energy, energyPerSnatch));
        // A failed try draws a second time to choose the consolation, so it advances snatchLuck by
        // two and a successful one by one.
        const Json item = found ? itemRecord(int(kindOf(volume)), volume, 1)
                                : others[std::size_t(drawSnatchLuck(account)) % others.size()];
        addOrSetAside(account, item);
        tries.push_back(Json::object({{"coinAry", coins}, {"probItem", item}}));
    }
    return Json::object({{"0", ""},
                         {"naili", account["resisVal"]},
                         {"isGetItem", found ? 1 : 0},
                         {"getIndex", tries.size()},
                         {"rtnAry", tries},
                         {"level", account["level"]},
                         {"exp", account["exp"]}});
}

Json startTruce(Account& account, const Json& parameters) {
    // Remembered before the truce is set, because the reply tells under "4" whether one was
    // already running. In that case nothing is paid and the end isn't moved.
    const bool runs = remainingTruceSeconds(account) > 0;
    if (!runs) {
        // A `t` of 1 uses up a truce token; any other value costs gold.
        parameters["t"].toInt() == 1 ? account.takeItems(truceTokenId, 1) : account.pay("gold", truceGold);
        account["truceUntil"] = nowSeconds() + truceSeconds;
    }
    return Json::object(
        {{"0", ""}, {"2", remainingTruceSeconds(account)}, {"3", account["gold"]}, {"4", runs ? 1 : 0}});
}

}  // namespace

// These are the account fields that belong to snatching alone; shared ones such as the level or
// the energy are not listed.
const StoredNamesRegistration volumeSnatchingStoredNames = {"truceUntil", "snatches",   "snatchTargets",
                                                            "snatchTurn", "snatchLuck", "snatchedUntil"};
const HandlerRegistration volumeSnatchingHandlers = {{"snatch.list", listVolumes},
                                                     {"snatch.synth", {combineVolumes, fullBagsForBook}},
                                                     {"snatch.sList", listTargets},
                                                     {"snatch.snatch", snatchVolume},
                                                     {"snatch.snatchTen", snatchUpToTenTimes},
                                                     {"snatch.use", startTruce}};
