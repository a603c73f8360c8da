/*
 * Answers the requests about heroes: showing and locking them, raising their level, rank and
 * talents, selling them, and listing the collection. Handlers read hero records from the bag and
 * find the fixed data of a hero in the design tables by `resId`. Levels and ranks are written
 * through growHero, talents inside changeLineUp. Where a request has a preview, `op` skips the
 * changes and the same code builds the reply. A hero record is read before a change, so code that
 * needs the new values reads it again. The functions after the namespace work out a hero's first
 * talents, rank materials and training costs.
 */
#include "standin/Hero.h"

#include <algorithm>

#include "data/Price.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"
#include "standin/UsableItems.h"

// Heroes: their levels, ranks and talents, and the collection.
namespace {

constexpr BagKind heroBag = BagKind::Hero;
// The currency's number doubles as an item id, because takeItems expects an item number.
constexpr int heroEssenceItem = int(Currency::HeroEssence);
constexpr int maxRank = 10, talentResetGold = 50;

// The bag record holds what changes about a hero; `resId` leads to the row with what is the same
// for all copies.
Json heroRow(const Json& hero) {
    return designTable("data_card_card").find(hero["resId"]);
}

// `star` lists the stars by rank, starting at rank 0. Ranks past the end keep the last entry: with
// three entries, rank 5 reads index 2.
int starsAtRank(const Json& card, int rank) {
    return card["star"][std::min<std::ptrdiff_t>(rank, std::ptrdiff_t(card["star"].listSize()) - 1)].toInt(1);
}

// Adds only the first four values, which are health, attack and the two defences in the order of
// heroPageValues. Longer lists are cut, so the sum of two hero pages has four entries.
std::vector<Json> sumOf(const Json& a, const Json& b) {
    std::vector<Json> all;
    for (int i = 0; i < 4; ++i) all.push_back(a[i].toLong() + b[i].toLong());
    return all;
}

// `now` holds the changed fields, and `hero` is the record from before the change. The rank and
// stars of the player's own figure are also stored on the account, where the line-up and battles
// read them, so both places must change together.
void growHero(Account& account, const Json& hero, int levels, int ranks, const std::vector<Json::Entry>& now) {
    if (isOwnFigure(hero))
        for (const auto& [key, value] : now)
            if (key.toString() == "cls" || key.toString() == "star") account.storedValueByName(key.toString()) = value;
    account.changeItem(heroBag, hero["_id"], now);
    account.trainHero(hero, levels, ranks);
}

// What so many levels and ranks would add to the values on the hero's page.
std::vector<Json> valuesGainedBy(const Account& account, const Json& hero, int levels, int ranks) {
    // Compares two whole hero pages instead of the base values alone, so that bonuses which depend
    // on the base are part of the gain. Nothing is stored; the grown hero is only a copy.
    const Json grown = hero.with({{"base", sumOf(hero["base"], baseValuesFor(heroRow(hero), levels, ranks))}});
    const std::vector<Json> before = heroPageValues(account, hero), after = heroPageValues(account, grown);
    std::vector<Json> more;
    for (std::size_t i = 0; i < 4; ++i) more.push_back(after[i].toLong() - before[i].toLong());
    return more;
}

Json heroReply(const Account& account, const Json& parameters) {
    // The reply gives page values as `base` in place of the stored base values, which have no
    // bonuses in them.
    const Json hero = account.findItem(heroBag, parameters["cid"]), card = heroRow(hero);
    std::vector<Json> manuals;
    // Manuals belong to a slot of the line-up and not to a hero. The test for a `pos` above 0 is
    // needed because a hero outside the line-up and an unworn manual both have 0 and would match.
    for (const Json& manual : account.itemsIn(BagKind::Manual))
        if (hero["pos"].toInt() > 0 && manual["pos"].toInt() == hero["pos"].toInt()) manuals.push_back(manual);
    return Json::object({{"0", ""},
                         {"1", hero.with({{"lead", card["lead"]},
                                          {"base", heroPageValues(account, hero)},
                                          {"relation", activeFates(account, hero)},
                                          {"shenPt", hero["shenPt"].toInt()}})},
                         {"2", account["level"]},
                         {"3", manuals}});
}

// A lock other than 0 keeps the hero from being fed to another one or sold.
Json setLocked(Account& account, const Json& parameters) {
    account.changeItem(heroBag, parameters["id"], {{"lock", parameters["lock"].toInt()}});
    return Json::object({{"0", ""}});
}

// In this row `exp` and `sumexp` are lists by star, so callers index them with star - 1.
Json levelRow(int level) {
    return designTable("data_carden_carden").find(level);
}

// Feeds heroes to another one, or only previews the result. Experience beyond the player's level is kept.
Json feedHeroes(Account& account, const Json& parameters) {
    // The first id is the hero who grows; the ids after it are the food.
    const std::vector<Json> ids = splitIds(parameters["cids"]);
    if (ids.empty()) throw RequestRefused{};
    const Json hero = account.findItem(heroBag, ids.front());
    // The stars are held to 1 to 6 so that star - 1 gives an index from 0 to 5 in the lists of the
    // level table.
    const int star = std::clamp(hero["star"].toInt(), 1, 6), before = hero["level"].toInt();
    long long gained = 0;
    for (std::size_t i = 1; i < ids.size(); ++i) {
        const Json food = account.findItem(heroBag, ids[i]);
        // Heroes in the line-up or in a support place, locked heroes and heroes with a rank cannot
        // be food. This also holds for a preview.
        if (food["pos"].toInt() || food["lock"].toInt() || food["cls"].toInt() || food["supportPos"].toInt())
            throw RequestRefused{ErrorCode::HeroInLineUp, "this hero is in use"};
        // A hero is worth the experience of its own row, plus what it has within its level, plus
        // the sum for the levels behind it. With 100, 20 and 500 it gives 620.
        gained += heroRow(food)["exp"].toLong() + food["curExp"].toLong() +
                  levelRow(food["level"].toInt())["sumexp"][std::clamp(food["star"].toInt(), 1, 6) - 1].toLong();
    }
    const auto [level, experience] =
        levelAfterExperience(hero, hero["curExp"].toLong() + gained, account["level"].toInt());
    // Must be worked out before growHero, while the account still has the old state.
    const std::vector<Json> more = valuesGainedBy(account, hero, level - before, 0);
    const bool done = parameters["op"].toInt() != previewOperation;
    if (done) {
        // Only a real feeding is refused here, so a hero at the player's level can still be
        // previewed.
        if (before >= account["level"].toInt()) throw RequestRefused{ErrorCode::HeroAtPlayerLevel};
        // One silver is paid for each point of experience gained: 620 experience costs 620 silver.
        account.pay("silver", gained);
        account.recordDeed("train", 1);
        growHero(account, hero, level - before, 0, {{"level", level}, {"curExp", experience}});
        // Starts at the second id, because the first one is the hero who has just grown.
        account.removeItems(heroBag, std::vector<Json>(ids.begin() + 1, ids.end()));
    }
    // A preview shows the old level and experience beside the new ones, with gain and cost. After
    // the feeding both pairs hold the new values and the cost is 0.
    return Json::object(
        {{"0", ""},
         {"1", hero.with({{"id", hero["_id"]},
                          {"base", heroPageValues(account, done ? account.findItem(heroBag, hero["_id"]) : hero)},
                          {"add", done ? valuesGainedBy(account, hero, 0, 0) : more},
                          {"cost", done ? 0 : gained},
                          {"curLv", done ? level : before},
                          {"lv", level},
                          {"curExp", done ? experience : hero["curExp"].toLong()},
                          {"exp", experience},
                          {"limit", levelRow(level)["exp"][star - 1]}})},
         {"2", account["silver"]}});
}

// Each step raises the hero by one level. Experience within the old level is kept.
Json feedEssence(Account& account, const Json& parameters) {
    // The price of a step in essence is half of the level's experience, rounded down but at least
    // 1; silver is twice that. 101 experience costs 50 essence and 100 silver, and 1 experience
    // costs 1 and 2.
    const auto essenceFor = [&](const Json& hero) {
        const int star = std::clamp(hero["star"].toInt(), 1, 6);
        return std::max(levelRow(hero["level"].toInt())["exp"][star - 1].toLong() / 2, 1ll);
    };
    Json hero = account.findItem(heroBag, parameters["id"]);
    // A preview runs no step at all and goes straight to the reply. Without `n`, one step is made.
    for (int step = 0; parameters["op"].toInt() != previewOperation && step < parameters["n"].toInt(1); ++step) {
        // When a later step is not possible, the loop just ends, and the levels gained so far stay
        // and are reported. The first step goes on to the level check below instead, so that a
        // request which can do nothing is not answered as a success there.
        const bool possible = hero["level"].toInt() < account["level"].toInt() &&
                              account["soul"].toLong() >= essenceFor(hero) &&
                              account["silver"].toLong() >= essenceFor(hero) * 2;
        if (!possible && step > 0) break;
        if (hero["level"].toInt() >= account["level"].toInt()) throw RequestRefused{ErrorCode::HeroAtPlayerLevel};
        // Both prices are taken before the hero grows, as essenceFor depends on the level that is
        // being left.
        account.takeItems(heroEssenceItem, essenceFor(hero));
        account.pay("silver", essenceFor(hero) * 2);
        account.recordDeed("train", 1);
        growHero(account, hero, 1, 0, {{"level", hero["level"].toInt() + 1}});
        // The next step needs the new level for its check and its price, and so does the reply.
        hero = account.findItem(heroBag, parameters["id"]);
    }
    // Gain and costs are those of the following level, also after real steps, so the page can
    // offer the next one at once.
    return Json::object({{"0", ""},
                         {"1", hero.with({{"id", hero["_id"]},
                                          {"base", heroPageValues(account, hero)},
                                          {"add", valuesGainedBy(account, hero, 1, 0)},
                                          {"cost", essenceFor(hero) * 2},
                                          {"lv", hero["level"]},
                                          {"exp", essenceFor(hero) * 2},
                                          {"hun", Json::array({account["soul"], essenceFor(hero)})}})},
                         {"2", account["silver"]}});
}

// The materials of a step, with the needed amount `n1` and the owned amount `n2`.
std::vector<Json> materialRecords(const Account& account, const Json& hero, int rank) {
    // Copies of a hero are counted with the same usableItems call that raiseRank later uses to
    // pick them, so that the count and the choice agree. Other materials are counted by item
    // number.
    std::vector<Json> all;
    for (const Json& one : rankMaterials(hero, rank)) {
        const bool isHero = one["t"].toInt() == int(ItemKind::Hero);
        const Json there = isHero ? Json(usableItems(account, ItemKind::Hero, one["id"].toInt(), hero["_id"]).size())
                                  : Json(account.itemCount(one["id"].toInt()));
        all.push_back(Json::object({{"id", one["id"]}, {"t", one["t"]}, {"n1", one["n"]}, {"n2", there}}));
    }
    return all;
}

// Goes from a talent to its line, whose lists are by level: `arr_talent[i]` is the talent at level
// i + 1, `arr_cond[i]` the rank needed for that level, and `arr_point[i]` the points for going
// from level i + 1 to i + 2.
Json talentLineOf(const Json& talent) {
    const Json line = designTable("data_talent_talent").find(talent)["shentong"];
    return designTable("data_shentong_shentong").find(line);
}

// The levels of all talents at a rank. The first level of a talent comes with the rank that it needs.
std::vector<Json> talentLevelsAtRank(const Json& hero, int rank) {
    std::vector<Json> levels;
    for (int place = 0; place < int(hero["shenIDAry"].listSize()); ++place) {
        const bool opens = talentLineOf(hero["shenIDAry"][place])["arr_cond"][0].toInt() <= rank;
        // A level that was already reached is never lowered. If the first level needs rank 3, a
        // closed talent stays at 0 at rank 2 and becomes 1 at rank 3, while one at level 4 stays
        // at 4.
        levels.push_back(std::max(hero["shenLvAry"][place].toInt(), opens ? 1 : 0));
    }
    return levels;
}

Json raiseRank(Account& account, const Json& parameters) {
    Json hero = account.findItem(heroBag, parameters["id"]);
    const Json card = heroRow(hero);
    // Both lambdas look at `hero` when they are called. In a raise from rank 2 they speak of rank
    // 3, and once the record has been read again below, of rank 4.
    const auto next = [&] { return hero["cls"].toInt() + 1; };
    const auto silver = [&] { return silverForRank(card, next()); };
    std::vector<Json> used;
    if (parameters["op"].toInt() != previewOperation) {
        if (next() > maxRank) throw RequestRefused{ErrorCode::HeroAtMaxRank};
        const Json gate = designTable("data_jinjie_jinjie").find(next());
        // The table has two level limits for each rank: the first for the player's own figure, the
        // second for other heroes.
        if (hero["level"].toInt() < gate["level"][isOwnFigure(hero) ? 0 : 1].toInt())
            throw RequestRefused{ErrorCode::InvalidParameters, "the hero's level is too low"};
        const std::vector<Json> materials = materialRecords(account, hero, next());
        // The whole list is checked before silver or materials are taken, so this refusal leaves
        // the account as it was.
        for (const Json& one : materials)
            if (one["n2"].toLong() < one["n1"].toLong()) throw RequestRefused{ErrorCode::NotEnoughRankMaterials};
        account.pay("silver", silver());
        for (const Json& one : materials) {
            if (one["t"].toInt() != int(ItemKind::Hero)) {
                account.takeItems(one["id"].toInt(), one["n1"].toLong());
                continue;
            }
            used = usableItems(account, ItemKind::Hero, one["id"].toInt(), hero["_id"]);
            // The check above made sure that there are at least `n1` copies, so this only shortens
            // the list. The copies taken are also sent in the reply.
            used.resize(std::size_t(one["n1"].toInt()));
            account.removeItems(heroBag, used);
        }
        // Everything is worked out from the old record, where next() is still the new rank. The
        // points for rank 3 are entry 2 of the card's `arr_point`.
        growHero(account, hero, 0, 1,
                 {{"cls", next()},
                  {"star", starsAtRank(card, next())},
                  {"shenLvAry", talentLevelsAtRank(hero, next())},
                  {"shenPt", hero["shenPt"].toInt() + card["arr_point"][next() - 1].toInt()}});
        hero = account.findItem(heroBag, parameters["id"]);
    }
    const auto recordAtRank = [&](int rank, const Json& base) {
        return Json::object({{"id", hero["_id"]},
                             {"resId", hero["resId"]},
                             {"cls", rank},
                             {"star", starsAtRank(card, rank)},
                             {"lv", hero["level"]},
                             {"base", base}});
    };
    // Looked up after the raise, so a hero who has just reached rank 10 is shown without a next
    // rank, materials or price.
    const bool last = next() > maxRank;
    return Json::object(
        {{"0", ""},
         {"1", last ? 0 : 1},
         {"2", recordAtRank(hero["cls"].toInt(), heroPageValues(account, hero))},
         {"3", last ? Json::object({{"resId", hero["resId"]}})
                    : recordAtRank(next(), sumOf(heroPageValues(account, hero), valuesGainedBy(account, hero, 0, 1)))},
         {"4", last ? std::vector<Json>() : materialRecords(account, hero, next())},
         {"5", last ? 0 : silver()},
         {"8", used},
         {"9", hero["shenIDAry"]}});
}

Json talentsReply(const std::vector<Json>& ids, const std::vector<Json>& levels, int points) {
    return Json::object({{"0", ""}, {"1", ids}, {"2", levels}, {"3", points}});
}

Json raiseTalent(Account& account, const Json& parameters) {
    const Json hero = account.findItem(heroBag, parameters["id"]);
    const int place = parameters["ind"].toInt(), level = hero["shenLvAry"][place].toInt();
    const Json line = talentLineOf(hero["shenIDAry"][place]);
    // Opening a talent costs nothing. From level 2 to 3 the price is `arr_point[1]`.
    const int points = level > 0 ? line["arr_point"][level - 1].toInt() : 0;
    // The length is tested first, as a talent at its last level has no further condition to read.
    if (level >= int(line["arr_talent"].listSize()) || line["arr_cond"][level].toInt() > hero["cls"].toInt())
        throw RequestRefused{ErrorCode::InvalidParameters, "the hero's rank is too low"};
    if (hero["shenPt"].toInt() < points)
        throw RequestRefused{ErrorCode::InvalidParameters, "the hero has too few talent points"};
    std::vector<Json> ids(hero["shenIDAry"].begin(), hero["shenIDAry"].end());
    std::vector<Json> levels(hero["shenLvAry"].begin(), hero["shenLvAry"].end());
    // at() throws for a place outside the list, before anything is stored.
    ids.at(std::size_t(place)) = line["arr_talent"][level];
    levels.at(std::size_t(place)) = level + 1;
    const int left = hero["shenPt"].toInt() - points;
    changeLineUp(account, [&] {
        // Talent ids, levels and points describe one state and are therefore written in a single
        // change.
        account.changeItem(heroBag, hero["_id"], {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", left}});
    });
    return Json::object({{"0", ""}, {"1", ids[std::size_t(place)]}, {"2", level + 1}, {"3", left}});
}

Json resetTalents(Account& account, const Json& parameters) {
    const Json hero = account.findItem(heroBag, parameters["id"]);
    // Level 1 costs no points, so without a higher level there is nothing to give back, and no
    // gold is taken.
    if (std::ranges::none_of(hero["shenLvAry"], [](const Json& level) { return level.toInt() > 1; }))
        throw RequestRefused{"尚未升级神通，无需重置"};
    account.pay("gold", talentResetGold);
    std::vector<Json> ids, levels;
    int points = hero["shenPt"].toInt();
    for (int place = 0; place < int(hero["shenIDAry"].listSize()); ++place) {
        const Json line = talentLineOf(hero["shenIDAry"][place]);
        const int level = hero["shenLvAry"][place].toInt();
        // Adds up the price of each step made: a talent at level 4 returns entries 0, 1 and 2 of
        // `arr_point`.
        for (int i = 1; i < level; ++i) points += line["arr_point"][i - 1].toInt();
        ids.push_back(line["arr_talent"][0]);
        // Open talents go back to level 1, and closed ones stay at 0.
        levels.push_back(std::min(level, 1));
    }
    changeLineUp(account, [&] {
        account.changeItem(heroBag, hero["_id"], {{"shenIDAry", ids}, {"shenLvAry", levels}, {"shenPt", points}});
    });
    return talentsReply(ids, levels, points);
}

Json sellHeroes(Account& account, const Json& parameters) {
    long long silver = 0;
    for (const Json& id : splitIds(parameters["cids"])) {
        const Json hero = account.findItem(heroBag, id), card = heroRow(hero);
        if (hero["pos"].toInt() || hero["supportPos"].toInt() || hero["lock"].toInt() || hero["cls"].toInt() ||
            card["sale"].toInt() != 1)
            throw RequestRefused{ErrorCode::HeroInLineUp, "this hero cannot be sold"};
        // The silver is added up here and credited once after the loop. The reply holds the sum
        // and the new total.
        silver += card["price"].toLong();
        account.removeItems(heroBag, id);
    }
    account["silver"] += silver;
    return Json::object({{"0", ""}, {"1", Json::array({silver, account["silver"]})}});
}

// The collection has all that the player owns or once owned.
Json listCollection(Account& account) {
    // Adds what is in the bag to the stored list and saves it, so that a kind stays known after
    // its last copy is gone. Copies count once: with 5 stored and 5, 7 and 7 in the bag, the list
    // becomes 5 and 7.
    const auto collected = [&](StoredName key, BagKind bag) {
        std::vector<Json> ids(account[key].begin(), account[key].end());
        for (const Json& item : account.itemsIn(bag))
            if (std::ranges::none_of(ids, [&](const Json& id) { return id.toInt() == item["resId"].toInt(); }))
                ids.push_back(item["resId"]);
        account[key] = ids;
        return ids;
    };
    return Json::object({{"0", ""},
                         {"card", collected("knownHeroes", heroBag)},
                         {"equip", collected("knownEquipment", BagKind::Equipment)},
                         {"gong", collected("knownBooks", BagKind::Book)},
                         {"cheats", collected("knownManuals", BagKind::Manual)},
                         {"pet", collected("knownPets", BagKind::Pet)}});
}

}  // namespace

std::vector<Json> initialTalents(const Json& heroRow) {
    std::vector<Json> talents;
    // The row names talent groups, and the first talent of a group ends in 1: group 12 starts with
    // 121.
    for (const Json& group : heroRow["talent"]) talents.push_back(group.toInt() * 10 + 1);
    return talents;
}

// Heroes need iron, and wood or silk; the player's own figure needs jade at last. Heroes with few stars also need
// another copy of themselves.
std::vector<Json> rankMaterials(const Json& hero, int rank) {
    constexpr int iron = 201, wood = 204, best = 2, jade = 211;
    const bool own = isOwnFigure(hero);
    if (own && rank == 1) return {};  // The first rank is taught by the tutorial.
    // Ranks 1 to 3 use grade 0, ranks 4 to 6 grade 1 and ranks 7 to 10 grade 2; without the limit,
    // rank 10 would get 3. The grade is added to the item number, so rank 5 takes 20 of item 202
    // and, for other heroes, 10 of item 205.
    const int grade = std::min((rank - 1) / 3, best);
    std::vector<Json> all = {itemRecord(ItemKind::Material, iron + grade, 4 * rank)};
    // From rank 7 on, the own figure's second material is jade, one for each rank number: 8 at
    // rank 8. Rank 1 has no second material.
    if (own && grade == best)
        all.push_back(itemRecord(ItemKind::Material, jade, rank));
    else if (rank > 1)
        all.push_back(itemRecord(ItemKind::Material, wood + grade, 2 * rank));
    // The stars that count are those before the step, at the rank being left.
    if (starsAtRank(heroRow(hero), rank - 1) <= 2 && !own) all.push_back(itemRecord(ItemKind::Hero, hero["resId"], 1));
    return all;
}

// All experience counts as if it came from hero essence, of which a step takes half as much as silver.
std::vector<Json> trainingCosts(const Json& hero) {
    const Json card = heroRow(hero);
    const int star = std::clamp(card["star"][0].toInt(), 1, 6);
    // Experience of all levels behind the hero plus the part within the current one. With 1000 and
    // 101, the list starts with 1101 silver and 550 essence.
    const long long learnt = levelRow(hero["level"].toInt())["sumexp"][star - 1].toLong() + hero["curExp"].toLong();
    std::vector<Json> all = {itemRecord(Currency::Silver, learnt), itemRecord(Currency::HeroEssence, learnt / 2)};
    // Each rank adds its own records, so the same item can occur several times in the list; they
    // are not added up here.
    for (int rank = 1; rank <= hero["cls"].toInt(); ++rank) {
        all.push_back(itemRecord(Currency::Silver, silverForRank(card, rank)));
        std::ranges::copy(rankMaterials(hero, rank), std::back_inserter(all));
    }
    return all;
}

// The names of the requests with the handlers that answer them. A handler that changes nothing can
// take a const account, and one without parameters can leave them out.
const HandlerRegistration heroHandlers = {
    {"card.msg", heroReply},          {"card.lock", setLocked},  {"card.lvUp", feedHeroes},
    {"card.soulUp", feedEssence},     {"card.clsUp", raiseRank}, {"card.shenUp", raiseTalent},
    {"card.shenReset", resetTalents}, {"card.sell", sellHeroes}, {"handbook.getAll", listCollection},
};
