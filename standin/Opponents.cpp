/*
 * Keeps a fixed set of NPC accounts beside those of players and builds from both the lists,
 * rankings and replies that contests show. At its centre, accountsByPower creates missing NPCs,
 * grows them for the current day and sorts by attack; rankedByPoints, possibleThieves and
 * opponentByRoleId start from its result. Growth empties an NPC's equipment and books, and
 * dressNpcForShow fills them again on demand at unchanged power. SeasonRanking takes a closed
 * ranking from the shared account or ranks the current points, and stores nothing until close() is
 * called.
 */
#include "standin/Opponents.h"

#include <algorithm>
#include <cmath>

#include "standin/Books.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/RewardCentre.h"
#include "standin/Social.h"

namespace {

constexpr int npcCount = 48;
constexpr const char* npcGuilds[] = {"青竹帮", "听雨楼", "聚义堂", "", "落霞谷"};

// The rank that fighters usually have at a level. Ranks need a minimum level.
int usualRankAt(int level) {
    // Starts from one rank per 12 levels and steps down while the table asks for a higher level:
    // level 30 tries rank 2, then 1.
    int rank = level / 12;
    while (rank > 0 && level < designTable("data_jinjie_jinjie").find(rank)["level"][1].toInt()) --rank;
    return rank;
}

// The level that a player usually reaches after so many days.
double levelAfterDays(double days) {
    // Gives 20 on day 1 and about 44.6 on day 10. The days must be above 0, where the logarithm is
    // defined.
    return 20 + 10.7 * std::log(days);
}
// Inverse of levelAfterDays, which turns a start level into days already played: level 8 gives
// about 0.33 days, level 20 gives 1.
double daysUntilLevel(double level) {
    return std::exp((level - 20) / 10.7);
}

// Wraps round at the end of the table: number 35 in 20 rows takes row 15. The table must not be
// empty.
Json rowFor(const Json& rows, int number) {
    return rows[std::ptrdiff_t(std::size_t(number) % rows.listSize())];
}

// Creates an NPC. The same number always gives the same one.
void createNpc(Account& rival, int number) {
    const bool man = number % 3 != 0;
    rival["name"] =
        rowFor(designTable("data_playername_first_name").rows(), number * 7)["name"].toString() +
        rowFor(designTable(man ? "data_playername_male" : "data_playername_female").rows(), number * 5)["name"]
            .toString();
    rival["guildName"] = npcGuilds[std::size_t(number) % std::size(npcGuilds)];
    rival["charm"] = number * 37 % 900;
    rival["lives"] = 1;
    rival["new"] = 0;
    rival["resId"] = man ? 1 : 2;
}

// Sets an NPC's level, which grows with the days since the start, and heroes that match it. Half of the NPCs begin
// below level 24 and grow slowly, so that new players find opponents they can defeat.
void growNpc(Account& rival, int number, long long days) {
    constexpr int lowest = 8, highest = 70;
    // The square puts more NPCs at the low end: number 1 begins at 8 + 62 * 47 * 47 / 2304 = 67,
    // number 24 at 23 and number 48 at 8.
    const int before = npcCount - number, first = lowest + (highest - lowest) * before * before / (npcCount * npcCount);
    const double pace = 0.2 + 0.6 * before / npcCount + 0.08 * (number % 6);
    // The start level is turned into days, the gained days are added and the sum is turned back:
    // number 48 reaches level 39 after 30 days. The 0.01 keeps rounding in exp and log from
    // costing a whole level in the cast.
    const int level = int(levelAfterDays(daysUntilLevel(first) + pace * double(days)) + 0.01),
              rank = usualRankAt(level);
    rival["level"] = level;
    rival["cls"] = rank;
    rival["star"] = designTable("data_card_card").find(1)["star"][rank];
    std::vector<Json> heroes;
    for (const Json& card : designTable("data_card_card").rows())
        if (card["hero"].toInt() == 1 && card["star"][0].toInt() >= 4) heroes.push_back(card["id"]);
    const std::size_t start = std::size_t(number * 7), stride = std::size_t(1 + number % 9);  // no hero comes twice
    // Continues after the heroes the NPC already has, so growing keeps the earlier ones. NPC 1
    // takes entries 7, 9 and 11 of the pool first, wrapped to its size.
    for (int i = int(rival.itemsIn(BagKind::Hero).listSize()); i < openLineUpSlots(rival); ++i)
        rival.addRewards(Json::object(
            {{"t", int(ItemKind::Hero)}, {"id", heroes[(start + std::size_t(i) * stride) % heroes.size()]}}));
    int place = 0;
    for (const Json& hero : rival.itemsIn(BagKind::Hero)) {
        // The first hero is the NPC's own figure, card 1 or 2, and gets its name below; the others
        // keep the card they came with.
        const Json card = ++place == 1 ? rival["resId"] : hero["resId"];
        std::vector<Json::Entry> entries = {{"pos", place},
                                            {"resId", card},
                                            {"level", level},
                                            {"cls", rank},
                                            {"star", designTable("data_card_card").find(card)["star"][rank]}};
        if (place == 1) entries.emplace_back("name", rival["name"]);
        rival.changeItem(BagKind::Hero, hero["_id"], entries);
    }
    // The empty equipment list also tells dressNpcForShow that this NPC needs dressing again at
    // its new level.
    for (const BagKind bag : {BagKind::Equipment, BagKind::Book})  // until `dressNpcForShow` gives new ones
        rival.storedValueFor("bag", int(bag)) = Json::array({});
    // Aims at 75 to 105 percent of the expected power: number 7 gets 75, number 6 gets 105. Comes
    // last, when levels, stars and bags are settled.
    scaleLineUpToPower(rival, expectedPower(level) * (75 + 5 * (number % 7)) / 100);
}

}  // namespace

std::vector<std::string> accountsByPower(Account& account) {
    std::vector<std::string> all = allAccounts(account);
    if (std::ranges::find(all, account.name) == all.end()) all.push_back(account.name);
    Account::StoredValue began = account.accounts().shared()["rivalsBegan"];
    if (began.isNull()) began = currentDay();
    for (int number = 1; number <= npcCount; ++number) {
        all.push_back(fmt::format("rival{}", number));
        Account& rival = account.accounts().account(all.back());
        if (rival["name"].isNull()) createNpc(rival, number);
        if (rival["grownOn"].toLong() == currentDay()) continue;
        rival["grownOn"] = currentDay();
        growNpc(rival, number, std::max(currentDay() - began.toLong(), 0ll));
    }
    std::ranges::stable_sort(all, std::greater(), [&](const std::string& name) {
        return account.accounts().account(name)["attack"].toLong();
    });
    return all;
}

void requireFreeName(const Account& account, const std::string& name) {
    std::vector<std::string> all = allAccounts(account);
    // NPC names count only once rivalsBegan is stored; before that accountsByPower has not named
    // any NPC.
    for (int number = 1; number <= npcCount && !account.accounts().shared()["rivalsBegan"].isNull(); ++number)
        all.push_back(fmt::format("rival{}", number));
    for (const std::string& one : all)
        if (one != account.name && account.accounts().account(one)["name"].toString() == name)
            throw RequestRefused{"此名号已有人使用，请另取一个"};
}

void dressNpcForShow(Account& rival) {
    if (!isNpc(rival) || rival.itemsIn(BagKind::Equipment).listSize() > 0) return;
    // Read before anything is put on, because the last step scales the line-up back to this value.
    const long long power = rival["attack"].toLong();
    // Level 30 gives suit 3 and quality 2, level 11 gives 1 and 1.
    const int level = rival["level"].toInt(), suit = 1 + level / 12, quality = 1 + suit / 2;
    std::vector<Json> pieces, books[2];
    for (const Json& item : designTable("data_item_item").rows()) {
        const int slot = item["pos"].toInt();
        const bool isBook = item["type"].toInt() == int(ItemKind::Book) && (slot == 5 || slot == 6);
        if (item["Suit"].toInt() == suit) pieces.push_back(item);
        if (isBook && item["quality"].toInt() == quality) books[slot - 5].push_back(item);
    }
    if (level < 12) pieces.resize(pieces.size() / 2);  // More pieces would add too much power.
    for (const Json& hero : rival.itemsIn(BagKind::Hero)) {
        if (hero["pos"].toInt() == 0) continue;
        const auto wear = [&](BagKind bag, const Json& item) {
            rival.addRewards(itemRecord(item["type"], item["id"], 1));
            // Takes the last item of the bag as the one just added, which relies on addRewards
            // appending new items at the end.
            const Json all = rival.itemsIn(bag), thing = all[std::ptrdiff_t(all.listSize()) - 1];
            rival.changeItem(bag, thing["_id"], {{"pos", hero["pos"]}, {"cid", hero["resId"]}, {"level", level / 3}});
            if (bag == BagKind::Book)
                rival.changeItem(bag, thing["_id"], {{"baseRate", bookRates(thing.with({{"level", level / 3}}))}});
        };
        for (const Json& piece : pieces) wear(BagKind::Equipment, piece);
        // The hero's card number picks the book, so the choice does not vary between calls at one
        // level: card 13 among 5 books takes index 3.
        for (const auto& some : books)
            if (level >= 10 && !some.empty())
                wear(BagKind::Book, some[std::size_t(hero["resId"].toInt()) % some.size()]);
    }
    scaleLineUpToPower(rival, power);
}

// Starts from the order by power and sorts stably, so of two accounts with equal points the
// stronger one comes first.
std::vector<std::string> rankedByPoints(Account& account, const std::function<long long(const Account& one)>& points) {
    std::vector<std::string> all = accountsByPower(account);
    const auto pointsByName = [&](const std::string& name) { return points(account.accounts().account(name)); };
    std::erase_if(all, [&](const std::string& name) { return pointsByName(name) <= 0; });
    std::ranges::stable_sort(all, std::greater(), pointsByName);
    return all;
}

std::vector<std::string> possibleThieves(Account& account) {
    std::vector<std::string> all = withoutOtherPlayers(accountsByPower(account), account);
    std::erase(all, account.name);
    return all;
}

std::vector<std::string> withoutOtherPlayers(std::vector<std::string> all, const Account& account) {
    std::erase_if(
        all, [&](const std::string& name) { return name != account.name && !isNpc(account.accounts().account(name)); });
    return all;
}

SeasonRanking::SeasonRanking(Account& account, StoredName storedName, long long season,
                             const std::function<long long(const Account& one)>& points)
    : shared_(account.accounts().shared()), storedName_(storedName), season_(season) {
    const Json closed = shared_[storedName];
    // A stored ranking of this very season is taken as it is, whatever points were earned since.
    // Otherwise the current points are ranked.
    if (closed["season"].toLong() == season) {
        for (const Json& row : closed["all"]) rows_.push_back({row[0].toString(), row[1].toLong()});
        return;
    }
    for (const std::string& name : rankedByPoints(account, points))
        rows_.push_back({name, points(account.accounts().account(name))});
}

// Stores name and points as pairs, the form the constructor reads back. One stored name holds one
// season, so closing replaces an earlier one.
void SeasonRanking::close() {
    std::vector<Json> all;
    for (const Row& row : rows_) all.push_back(Json::array({row.name, row.points}));
    shared_[storedName_] = Json::object({{"season", season_}, {"all", all}});
}

std::vector<std::string> SeasonRanking::accountNames() const {
    std::vector<std::string> all;
    for (const Row& row : rows_) all.push_back(row.name);
    return all;
}

int SeasonRanking::positionOf(const std::string& name) const {
    const auto row = std::ranges::find(rows_, name, &Row::name);
    return row == rows_.end() ? 0 : int(row - rows_.begin()) + 1;
}

long long SeasonRanking::pointsOf(const std::string& name) const {
    const int place = positionOf(name);
    return place ? rows_[std::size_t(place) - 1].points : 0;
}

std::vector<Json> lineUpReply(const Account& account) {
    std::vector<Json> team;
    // Heroes at pos 0 do not fight and are left out. The reply's pos is the hero's cell, or else
    // the place in the line-up.
    for (const Json& hero : account.itemsIn(BagKind::Hero))
        if (hero["pos"].toInt() > 0)
            team.push_back(Json::object({{"resId", hero["resId"]},
                                         {"cls", hero["cls"]},
                                         {"level", hero["level"]},
                                         {"star", hero["star"]},
                                         {"pos", hero["cell"].toInt(hero["pos"].toInt())}}));
    return team;
}

Json opponentReply(const Account& account) {
    return Json::object({{"acc", account.name},
                         {"roleId", account["id"]},
                         {"name", account["name"]},
                         {"level", account["level"]},
                         {"attack", account["attack"]},
                         {"faction", account["guildName"].toString()},
                         {"cards", lineUpReply(account)}});
}

Json opponentCheckReply(const Account& account, bool isStillThere, const Json& cards) {
    enum { MayFight = 1, Changed, BagsFull };
    // A vanished opponent outweighs full bags: with both, the answer is 2, though the full bags
    // are still listed.
    const std::vector<Json> full = account.fullBagsForAny(cards);
    return Json::object({{"0", ""}, {"1", !isStillThere ? Changed : !full.empty() ? BagsFull : MayFight}, {"2", full}});
}

std::vector<Json> giveFirstCard(Account& account, std::vector<Json> cards, long long seed) {
    // Seed 7 with cards A, B and C gives 7 % 3 = 1 and the order B, C, A. There must be at least
    // one card, and the seed must not be negative.
    std::ranges::rotate(cards, cards.begin() + seed % (long long)cards.size());
    addOrSetAside(account, cards[0]);
    return cards;
}

Json contestBattleReply(const BattleOutcome& fight, const Account& account, const Account& rival, const Json& cards,
                        const Json& gains) {
    return Json::object({{"0", ""},
                         {"1", Json::array({fight.isWon ? 1 : 2})},
                         {"2", Json::array({Json::parse(fight.record)})},
                         {"3", cards},
                         {"4", gains},
                         {"5", Json::object({{"attack1", account["attack"]},
                                             {"attack2", rival["attack"]},
                                             {"name1", account["name"]},
                                             {"name2", rival["name"]}})},
                         {"7", account["level"]},
                         {"8", account["exp"]}});
}

Account& opponentByRoleId(Account& account, const Json& roleId) {
    // This creates and grows NPCs first if need be. Ids are compared as text, so a number matches
    // the same digits in a string.
    for (const std::string& name : accountsByPower(account))
        if (Account& one = account.accounts().account(name); one["id"].toString() == roleId.toString()) return one;
    throw RequestRefused{ErrorCode::PlayerNotFound};
}

const StoredNamesRegistration opponentsStoredNames = {"grownOn", "rivalsBegan"};
