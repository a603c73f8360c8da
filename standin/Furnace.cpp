#include <algorithm>

#include "data/BagItem.h"
#include "data/TrainingProgress.h"
#include "standin/Account.h"
#include "standin/Books.h"
#include "standin/Design.h"
#include "standin/Equipment.h"
#include "standin/Hero.h"
#include "standin/Manuals.h"
#include "standin/Pets.h"

// The furnace turns items into materials, or resets them and gives back what was spent on them.
namespace {

struct Kind {
    BagKind bag;
    const char* table;
    // The id of the item that is given besides silver, and its amount for each star.
    int gives;
    int each;
};
enum { Heroes, Equipment, Books, Pets, Costumes, Manuals };
constexpr Kind kinds[] = {
    {BagKind::Hero, "data_card_card", 7, 40},        {BagKind::Equipment, "data_item_item", 4011, 2},
    {BagKind::Book, "data_item_item", 10, 6},        {BagKind::Pet, "data_pet_pet", 60, 3},
    {BagKind::Equipment, "data_item_item", 4091, 4}, {BagKind::Manual, "data_miji_miji", 19, 100},
};
constexpr int silver = 2, eachStar = 20;
constexpr int silverForStar = 400;

bool isOf(int kind, const Json& thing) {
    const bool isCostume = thing["type"].toInt() == int(ItemKind::Costume);
    return kinds[kind].bag != BagKind::Equipment || isCostume == (kind == Costumes);
}

int starsOf(int kind, const Json& thing) {
    const Json own = thing["star"];
    return std::max((own.isNull() ? designTable(kinds[kind].table).find(thing["resId"])["quality"] : own).toInt(1), 1);
}

bool hasGrown(int kind, const Json& thing) {
    return thing["level"].toInt() > initialLevel(kinds[kind].bag) || thing["curExp"].toLong() > 0 ||
           thing["cls"].toInt() > 0 || thing["floor"].toInt() > 1 || thing["propsN"].toInt() > 0 ||
           (kinds[kind].bag == BagKind::Equipment && thing["props"].size() > 0);
}

// What resetting an item gives back. It is never more than was spent, so that resetting again and again brings nothing.
std::vector<Json> spentOn(int kind, const Json& thing) {
    if (kind == Heroes) return trainingCosts(thing);
    if (kind == Pets) return petTrainingCosts(thing);
    if (kind == Manuals) return studyCosts(thing);
    if (kind == Equipment) return forgingCosts(thing);
    const int level = thing["level"].toInt(), stars = starsOf(kind, thing);
    const auto at = [](const char* table, int id, const char* column, int quality) {
        const Json sums = designTable(table).find(id)[column];
        return sums[std::clamp(quality, 1, std::max(int(sums.size()), 1)) - 1].toLong();
    };
    long long spent = 0;
    if (kind == Books && stars > 1)
        spent = 5 * (stars - 1) *
                (at("data_kongfu_kongfu", level + 1, "sumexp", stars) - at("data_kongfu_kongfu", 2, "sumexp", stars) +
                 thing["curExp"].toLong());
    if (kind == Costumes) spent = at("data_fashionup_fashionup", level, "sumcoin", stars == 5 ? 2 : 1);
    std::vector<Json> all = kind == Books ? refiningCosts(thing) : std::vector<Json>();
    all.push_back(itemRecord(ItemKind::Prop, silver, spent));
    return all;
}

void add(std::vector<Json>& sum, const Json& gain) {
    const auto same = [&](const Json& one) {
        return one["id"].toInt() == gain["id"].toInt() && one["t"].toInt() == gain["t"].toInt();
    };
    const auto known = std::ranges::find_if(sum, same);
    if (known == sum.end())
        sum.push_back(gain);
    else
        *known = known->with({{"n", (*known)["n"].toLong() + gain["n"].toLong()}});
}

// The items that come out. Melting gives back half of what was spent, and materials. Resetting gives back all of it.
Json gains(int kind, const Json& thing, bool melted) {
    std::vector<Json> spent, all;
    for (const Json& one : spentOn(kind, thing)) add(spent, one);
    const int stars = starsOf(kind, thing);
    if (melted) {
        all.push_back(itemRecord(kinds[kind].gives, kinds[kind].each * stars));
        all.push_back(itemRecord(ItemKind::Prop, silver, silverForStar * stars));
    }
    for (const Json& one : spent)
        if (const long long number = one["n"].toLong() / (melted ? 2 : 1); number > 0)
            add(all, one.with({{"n", number}}));
    return all;
}

// The values that the furnace shows. For costumes these are physique, strength, comprehension, and the health and
// attack of their level.
Json baseIn(int kind, const Json& thing) {
    if (kind == Books) return thing["baseRate"];
    if (kind == Equipment) return pieceValues(thing);
    if (kind != Costumes) return thing["base"];
    const Json row = designTable(kinds[kind].table).find(thing["resId"]);
    std::vector<Json> base;
    for (int i = 0; i < 5; ++i)
        base.push_back(row["arr_value"][i].toLong() + row["arr_addition"][i].toLong() * thing["level"].toLong());
    return base;
}

Json entryOf(int kind, const Json& thing) {
    const bool free = thing["pos"].toInt() == 0 && thing["lock"].toInt() != 1 && thing["supportPos"].toInt() == 0;
    const bool own = kind == Heroes && isOwnFigure(thing);
    return thing.with({{"id", thing["_id"]},
                       {"level", thing["floor"].toInt(thing["level"].toInt())},
                       {"refining", int(free && !own)},
                       {"reborn", int(free && !own && kind != Costumes && hasGrown(kind, thing))},
                       {"base", baseIn(kind, thing)},
                       {"cost", eachStar * starsOf(kind, thing)},
                       {"rtn", gains(kind, thing, true)},
                       {"rtnReborn", gains(kind, thing, false)}});
}

Json list(Account& account) {
    std::vector<Json::Entry> reply{{"0", ""}};
    for (int kind = 0; kind < int(std::size(kinds)); ++kind) {
        std::vector<Json> entries;
        for (const Json& thing : account.itemsIn(kinds[kind].bag))
            if (isOf(kind, thing)) entries.push_back(entryOf(kind, thing));
        reply.push_back({std::to_string(kind + 1), entries});
    }
    return Json::object(reply);
}

int kindIn(const Json& asked) {
    return std::clamp(asked["type"].toInt(), 1, int(std::size(kinds))) - 1;
}

Json melt(Account& account, const Json& asked) {
    const int kind = kindIn(asked);
    std::vector<Json> sum;
    for (const Json& id : asked["ids"]) {
        const Json entry = entryOf(kind, account.findItem(kinds[kind].bag, id));
        if (entry["refining"].toInt() != 1) throw RequestRefused{-2, "it is still needed"};
        for (const Json& gain : entry["rtn"]) add(sum, gain);
        account.removeItems(kinds[kind].bag, id);
    }
    account.addRewards(sum);
    return Json::object({{"0", ""}, {"1", sum}});
}

Json fullForReturned(const Json& bags) {
    return Json::object({{"0", ""}, {"1", Json::array({})}, {"3", bags}});
}
Json rebirth(Account& account, const Json& asked) {
    const int kind = kindIn(asked);
    const BagKind bag = kinds[kind].bag;
    const Json entry = entryOf(kind, account.findItem(bag, asked["id"]));
    if (entry["reborn"].toInt() != 1) throw RequestRefused{-2, "it is as it was"};
    account.pay("gold", entry["cost"].toLong());
    account.addRewards(entry["rtnReborn"]);
    std::vector<Json::Entry> young{{"level", initialLevel(bag)}, {"cls", 0}, {"curExp", 0}};
    if (entry.has("floor")) young.push_back({"floor", 1});
    if (bag == BagKind::Book) young.push_back({"propsN", 0});
    if (bag == BagKind::Equipment)
        for (const char* reforging : {"props", "propsWait", "reforgedWith"})
            young.push_back({reforging, Json::array({})});
    const Json first = designTable(kinds[kind].table).find(entry["resId"]);
    if (bag == BagKind::Equipment)
        young.insert(young.end(), {{"base", pieceValues(entry.with(young))}, {"silver", first["price"]}});
    else if (bag == BagKind::Hero || bag == BagKind::Pet)
        young.push_back({"base", first["base"]});
    if (bag == BagKind::Book) young.push_back({"baseRate", bookRates(entry.with(young))});
    if (bag == BagKind::Pet) young.push_back({"skillLevels", Json::array({})});
    if (bag == BagKind::Hero)
        young.insert(young.end(), {{"star", first["star"][0]},
                                   {"shenIDAry", initialTalents(first)},
                                   {"shenLvAry", Json::array({0, 0, 0})},
                                   {"shenPt", 0}});
    account.changeItem(bag, asked["id"], young);
    return Json::object({{"0", ""},
                         {"1", entry["rtnReborn"]},
                         {"2", Json::array({entryOf(kind, account.findItem(bag, asked["id"]))})},
                         {"4", account["gold"]}});
}

}  // namespace

const HandlerRegistration furnaceAnswers = {
    {"furnace.flist", list}, {"furnace.furnace", melt}, {"furnace.reborn", {rebirth, fullForReturned}}};
