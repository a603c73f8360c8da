#include "standin/Equipment.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "data/Owned.h"
#include "standin/Design.h"
#include "standin/LineUp.h"

// Equipment and costumes and their growth. What a piece gives is told with it, its reforging included.
namespace {

constexpr BAG_TYPE bag = BAG_TYPE::zhuangbei;
constexpr int goldItem = 1, silverItem = 2, stone = 4011, tassel = 4091, temperingStone = 4088, atTheTop = 500009;

double reforgedBy(const Value& piece, const Value& property) {
    for (const Value& bonus : piece["props"])
        if (bonus["idx"].toInt() == property.toInt()) return bonus["val"].toDouble();
    return 0;
}

double ownValue(const Value& item, const Value& property, int level) {
    for (int i = 0; i < int(item["arr_nature"].size()); ++i)
        if (item["arr_nature"][i].toInt() == property.toInt())
            return item["arr_value"][i].toDouble() + item["arr_addition"][i].toDouble() * level;
    return 0;
}

Value change(Account& account, const Value& piece, std::vector<Value::Entry> entries) {
    const std::vector<Value> base = baseOf(piece.with(entries));
    entries.push_back({"base", base});
    changeLineUp(account, [&] { account.change(bag, piece["_id"], entries); });
    return piece.with(entries);
}

long long strengthenCost(const Value& piece, int level) {
    const Value item = itemOf(piece);
    const Value costs = design("data_equipen_equipen").find(level + 1)["coin"];
    const long long usual = costs[std::clamp(piece["star"].toInt(), 1, 5) - 1].toLong();
    return (usual * item["ratio"].toLong(10000) + 5000) / 10000;
}

// A blow counts double now and then, and three times even less often.
int levelsOf(Account& account) {
    const int blow = account["blows"].toInt() + 1;
    account["blows"] = blow;
    return blow % 11 == 0 ? 3 : blow % 4 == 0 ? 2 : 1;
}

Value strengthen(Account& account, const Value& asked) {
    const Value piece = account.find(bag, asked["id"]);
    const int most = 2 * account["level"].toInt();
    int level = piece["level"].toInt();
    if (level >= most) throw Refused{atTheTop};
    long long paid = 0;
    std::vector<Value> blows;
    const int inARow = design("data_config_config").one()["max_strengthen_num"].toInt();
    const int goal = std::min(most, level + (asked["auto"].toInt() ? inARow : 1));
    while (level < goal) {
        const long long cost = strengthenCost(piece, level);
        if (!blows.empty() && account["silver"].toLong() < cost) break;
        account.spend("silver", cost);
        paid += cost;
        const int levels = std::min(levelsOf(account), most - level);
        level += levels;
        blows.push_back(Value::object({{"lv", levels}, {"coin", cost}}));
    }
    account.did("forge", std::ssize(blows));
    const long long worth = piece["silver"].toLong() + paid / 2;
    change(account, piece, {{"level", level}, {"silver", worth}});
    return Value::object({{"0", ""}, {"1", blows}, {"2", level}, {"3", account["silver"]}, {"4", worth}});
}

// Five lists side by side: which properties, their own values, what reforging adds, and what is pending.
Value reforging(const Value& piece, std::vector<Value::Entry> more) {
    const Value item = itemOf(piece);
    std::vector<Value> ids, own, bonuses, pending;
    for (int i = 0; i < int(item["arr_xilian"].size()); ++i) {
        const Value id = item["arr_xilian"][i];
        ids.push_back(id);
        own.push_back(ownValue(item, id, piece["level"].toInt()));
        bonuses.push_back(reforgedBy(piece, id));
        pending.push_back(piece["propsWait"][i].toInt());
    }
    more.insert(more.end(), {{"0", ""}, {"1", ids}, {"2", own}, {"3", bonuses}, {"4", pending}});
    return Value::object(more);
}

Value reforgingState(Account& account, const Value& asked) {
    return reforging(account.find(bag, asked["id"]), {{"5", account.count(stone)}});
}

// A property that can be reforged: what it has of that, the most it may have, and what the tries have changed.
struct Reforging {
    double has, most, change = 0;
    bool atTheTop() const { return has + change >= most; }
};

// Each try costs the same; none is made or paid once all properties are at their top, or when he has nothing left for
// another one.
Value reforge(Account& account, const Value& asked) {
    const Value piece = account.find(bag, asked["id"]), item = itemOf(piece);
    constexpr double shares[] = {0.01, 0.025, 0.144};  // of the most that there may be, by what a try costs
    const int kind = std::clamp(asked["t"].toInt(), 1, int(std::size(shares)));
    const Value costs = design("data_baptize_baptize").find(kind)["arr_silver"];
    long long most = std::max(asked["n"].toInt(), 1);
    constexpr int paidWith[] = {silverItem, goldItem, stone};
    for (int i = 0; i < int(std::size(paidWith)); ++i)
        if (const long long cost = costs[i].toLong(); cost > 0)
            most = std::clamp(account.count(paidWith[i]) / cost, 1ll, most);
    std::vector<Reforging> all;
    for (int i = 0; i < int(item["arr_xilian"].size()); ++i)
        all.push_back({reforgedBy(piece, item["arr_xilian"][i]),
                       std::floor(item["arr_beginning"][i].toDouble() * (1 + piece["level"].toInt() / 10.0) * 0.2)});
    int times = 0;
    for (; times < most && !std::ranges::all_of(all, &Reforging::atTheTop); ++times) {
        const bool fails = (account["reforged"].toInt() + times + 1) % 5 == 0;
        for (Reforging& one : all) {
            const double gain = std::max(1.0, std::round(one.most * shares[kind - 1])),
                         step = fails ? -std::round(gain / 2) : gain;
            one.change = std::clamp(one.change + step, -one.has, std::max(one.most - one.has, -one.has));
        }
    }
    if (times == 0) throw Refused{0, "洗炼已达上限"};
    if (account.count(stone) < costs[2].toLong() * times) throw Refused{0, "洗炼石数量不足"};
    const long long silver = costs[0].toLong() * times, stones = costs[2].toLong() * times;
    account.spend("silver", silver);
    account.spend("gold", costs[1].toLong() * times);
    account.take(stone, stones);
    account["reforged"] = account["reforged"].toInt() + times;
    std::vector<Value> pending;
    for (const Reforging& one : all) pending.push_back(one.change);
    const Value before = piece["reforgedWith"];
    account.change(bag, asked["id"],
                   {{"propsWait", pending},
                    {"reforgedWith", Value::array({before[0].toLong() + silver, before[1].toLong() + stones})}});
    return reforging(account.find(bag, asked["id"]),
                     {{"5", account["silver"]}, {"6", account["gold"]}, {"7", account.count(stone)}});
}

Value keepReforged(Account& account, const Value& asked) {
    const Value piece = account.find(bag, asked["id"]), item = itemOf(piece);
    if (piece["propsWait"].size() == 0) throw Refused{-2, "nothing is pending"};
    std::vector<Value> bonuses;
    for (int i = 0; i < int(item["arr_xilian"].size()); ++i) {
        const Value id = item["arr_xilian"][i];
        if (const double sum = reforgedBy(piece, id) + piece["propsWait"][i].toDouble(); sum > 0)
            bonuses.push_back(Value::object({{"idx", id}, {"val", sum}}));
    }
    const Value kept = change(account, piece, {{"props", bonuses}, {"propsWait", Value::array({})}});
    return reforging(kept, {{"5", account["silver"]}, {"6", account["gold"]}});
}

Value sell(Account& account, const Value& asked) {
    long long silver = 0;
    std::istringstream ids(asked["eids"].toString());
    for (std::string id; std::getline(ids, id, ',');) {
        const Value piece = account.find(bag, id);
        if (piece["pos"].toInt() > 0) throw Refused{-2, "somebody wears it"};
        silver += piece["silver"].toLong();
        account.remove(bag, id);
    }
    account["silver"] = account["silver"].toLong() + silver;
    return Value::object({{"0", ""}, {"1", Value::array({silver, account["silver"]})}});
}

Value costumes(Account& account) {
    return Value::array({Value::array({}), account.count(tassel)});
}

Value strengthenCostume(Account& account, const Value& asked) {
    const Value costume = account.find(bag, asked["id"]);
    const Value step = design("data_fashionup_fashionup").find(costume["level"].toInt() + 1);
    const int price = itemOf(costume)["quality"].toInt() == 5 ? 1 : 0;
    if (step.isNull() || step["leadlevel"].toInt() > account["level"].toInt()) throw Refused{atTheTop};
    account.spend("silver", step["coin"][price].toLong());
    account.take(tassel, step["exp"][price].toLong());
    const Value stronger = change(account, costume, {{"level", costume["level"].toInt() + 1}});
    return Value::array({"", stronger, account["silver"], account.count(tassel)});
}

// How far the slots of a place are, kept by place and slot: "tempered1.2".
Account::Kept temperedOf(Account& account, const Value& place, int slot) {
    return account.at("tempered", fmt::format("{}.{}", place.toInt(), slot));
}

Value tempered(Account& account, const Value& place, const Value& piece) {
    const int slot = piece["subpos"].toInt();
    const Value now = temperedOf(account, place, slot);
    return Value::object({{"id", piece["_id"]},
                          {"resId", piece["resId"]},
                          {"pos", slot},
                          {"cls", now["cls"].toInt()},
                          {"exp", now["exp"].toInt()}});
}

Value temperingState(Account& account, const Value& asked) {
    std::vector<Value> slots;
    for (const Value& piece : account.list(bag))
        if (piece["pos"].toInt() == asked["order"].toInt() && piece["subpos"].toInt() <= 4)
            slots.push_back(tempered(account, asked["order"], piece));
    return Value::object({{"0", ""}, {"equipList", slots}, {"quench", account.count(temperingStone)}});
}

// The tries of one press: all are paid, and one of them may have brought the level at once.
Value temper(Account& account, const Value& asked) {
    const int slot = asked["pos"].toInt(), tries = asked["qnum"].toInt() + asked["cnum"].toInt();
    Account::Kept now = temperedOf(account, asked["order"], slot);
    const Value row = design("data_equipquench_equipquench").find(slot);
    int level = now["cls"].toInt();
    if (level >= row["limit"].toInt()) throw Refused{atTheTop};
    account.spend("silver", tries * row["arr_silver"][level].toLong());
    account.take(temperingStone, tries * row["arr_quench"][level].toLong());
    long long exp = now["exp"].toLong() + tries * row["arr_get_exp"][level].toLong();
    if (asked["cnum"].toInt() > 0 || exp >= row["arr_exp"][level].toLong()) {
        ++level;
        exp = 0;
    }
    changeLineUp(account, [&] { now = Value::object({{"cls", level}, {"exp", exp}}); });
    for (const Value& piece : account.list(bag))
        if (piece["pos"].toInt() == asked["order"].toInt() && piece["subpos"].toInt() == slot)
            return Value::object({{"0", ""},
                                  {"equip", tempered(account, asked["order"], piece)},
                                  {"quench", account.count(temperingStone)},
                                  {"sliver", account["silver"]}});
    throw Refused{-2, "nothing is worn there"};
}

// How far the masters of a place are, by what they look at there.
struct Masters {
    std::vector<Value> pieces, books;
    int tempering, reading, refining;

    Masters(Account& account, const Value& place) {
        std::vector<int> stages, levels, refined;
        for (const Value& piece : account.list(bag))
            if (piece["pos"].toInt() == place.toInt() && piece["subpos"].toInt() <= 4) {
                pieces.push_back(tempered(account, place, piece));
                stages.push_back(pieces.back()["cls"].toInt());
            }
        for (const Value& book : account.list(BAG_TYPE::wuxue))
            if (book["pos"].toInt() == place.toInt()) {
                const auto steps = design("data_refine_refine").find(book["resId"])["arr_nature2"].size();
                levels.push_back(book["level"].toInt());
                refined.push_back(steps > 0 ? book["propsN"].toInt() / int(steps) : 0);
                books.push_back(book.with({{"id", book["_id"]}, {"refLevel", refined.back()}}));
            }
        tempering = reached(stages, 4, "que_stage", "arr_que_nature");
        reading = reached(levels, 2, "str_level", "arr_str_nature");
        refining = reached(refined, 2, "ref_level", "arr_ref_nature");
    }

private:
    static int reached(const std::vector<int>& pupils, std::size_t complete, const char* needs, const char* gives) {
        int level = 0;
        for (const Value& row : design("data_equipmaster_equipmaster").rows()) {
            const bool ready = std::ranges::all_of(pupils, [&](int value) { return value >= row[needs].toInt(); });
            if (pupils.size() < complete || row[gives].size() == 0 || !ready) break;
            ++level;
        }
        return level;
    }
};

Value masters(Account& account, const Value& asked) {
    const Masters all(account, asked["order"]);
    return Value::object({{"0", ""},
                          {"equipList", all.pieces},
                          {"gongList", all.books},
                          {"quenchLevel", all.tempering},
                          {"gongLVLevel", all.reading},
                          {"gongPropLevel", all.refining}});
}

}  // namespace

std::vector<Value> baseOf(const Value& piece) {
    std::vector<Value> base;
    for (const int property : EQUIP_BASE_PROP_MAPPPING) {
        const double own = ownValue(itemOf(piece), property, piece["level"].toInt());
        base.push_back(own > 0 ? own + reforgedBy(piece, property) : 0);
    }
    return base;
}

std::vector<Value> forgedWith(const Value& piece) {
    const Value reforged = piece["reforgedWith"];
    const long long levels = 2 * (piece["silver"].toLong() - itemOf(piece)["price"].toLong());
    return {prize(ITEM_TYPE::daoju, silverItem, levels + reforged[0].toLong()), prize(stone, reforged[1].toLong())};
}

Gifts wornGives(Account& account, const Value& piece) {
    constexpr const char* columns[] = {"arr_hp", "arr_attack", "arr_defense", "arr_defenseM"};
    const std::vector<Value> base = baseOf(piece);
    const int slot = piece["subpos"].toInt(), level = temperedOf(account, piece["pos"], slot)["cls"].toInt();
    const Value row = design("data_equipquench_equipquench").find(slot);
    Gifts all;
    for (std::size_t i = 0; i < base.size(); ++i) {
        const int property = EQUIP_BASE_PROP_MAPPPING[i];
        const double more = level > 0 && i < std::size(columns) ? row[columns[i]][level - 1].toDouble() : 0;
        const double own = std::ceil(base[i].toDouble() * (10000 + more) / 10000);
        all.emplace_back(property, own > 0 ? own : reforgedBy(piece, property));
    }
    return all;
}

Gifts mastersGive(Account& account, int place) {
    const Masters masters(account, place);
    Gifts all;
    for (const auto& [level, which] :
         {std::pair(masters.tempering, "que"), {masters.reading, "str"}, {masters.refining, "ref"}}) {
        const Value row = design("data_equipmaster_equipmaster").find(level);
        const Value properties = row[fmt::format("arr_{}_nature", which)];
        for (int i = 0; i < int(properties.size()); ++i)
            all.emplace_back(properties[i].toInt(), row[fmt::format("arr_{}_value", which)][i].toDouble());
    }
    return all;
}

int placesTaken(const Value& things) {
    return int(std::ranges::count_if(
        things, [](const Value& thing) { return thing["type"].toInt() != int(ITEM_TYPE::shizhuang); }));
}

Value temperedSlots(Account& account, int place) {
    std::vector<Value> slots;
    for (int slot = 1; slot <= 4; ++slot)
        if (const int level = temperedOf(account, place, slot)["cls"].toInt(); level > 0)
            slots.push_back(Value::object({{"pos", slot}, {"cls", level}}));
    return slots;
}

const Keeps equipmentKeeps = {"tempered", "reforged", "blows"};
const Answers equipmentAnswers = {{"equip.lvUp", strengthen},
                                  {"equip.propState", reforgingState},
                                  {"equip.prop", reforge},
                                  {"equip.propRepl", keepReforged},
                                  {"equip.sell", sell},
                                  {"fashion.listFashion", costumes},
                                  {"fashion.lvUp", strengthenCostume},
                                  {"quench.view", temperingState},
                                  {"quench.quench", temper},
                                  {"quench.master", masters}};
