#include <random>

#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"
#include "standin/Opens.h"

// Spirits are gathered by luck: from each of the five ways the next spirit may come from the one above, or it begins
// anew. They are fed with each other, and what is not kept becomes experience that buys pills.
namespace {

constexpr BAG_TYPE bag = BAG_TYPE::zhenqi;
constexpr int ways = 5, higher = 4, pill = 56, soldPill = 3041;
constexpr int one = 1, ten = 3, fifty = 50;
constexpr long long eachPill = 1000;
constexpr int noSuchThing = -2, noRoomForTen = 2300011, noRoom = 2300012, noneChosen = 2300014, closed = 2300015,
              alreadyHigher = 2300016, notFood = 300001, tooLittle = 300001;

int roomIn(Account& account) {
    return account.room(bag)["places"].toInt() - int(account.list(bag).size());
}

int wayOf(Account& account) {
    return std::clamp(account["spiritWay"].toInt(1), 1, ways);
}

Value rowOf(const char* table, Account& account) {
    return design(table).find(wayOf(account));
}

// The same player gathers the same each time, so that scripts can tell what comes. The first one can be worn: that is
// what it is gathered for.
int draw(Account& account) {
    const long long drawn = account["spiritsDrawn"].toLong() + 1;
    const bool first = drawn == 1;
    account["spiritsDrawn"] = drawn;
    std::mt19937 chance{unsigned(drawn * 7919 + 5)};
    const auto upTo = [&](int most) { return int(chance() % unsigned(most)); };
    const Value qualities = rowOf("data_juyuan_juyuan", account)["arr_quality"];
    const int quality = qualities[upTo(10) < 7 && !first ? 0 : 1].toInt();
    std::vector<int> candidates;
    for (const Value& item : design("data_item_item").rows())
        if (item["type"].toInt() == int(ITEM_TYPE::zhenqi) && item["quality"].toInt() == quality &&
            (!first || item["arr_nature"].size() > 0))
            candidates.push_back(item["id"].toInt());
    const bool rises = upTo(10000) < rowOf("data_collect_collect", account)["prob"].toInt();
    account["spiritWay"] = rises ? wayOf(account) + 1 : 1;
    return candidates[std::size_t(upTo(int(candidates.size())))];
}

Value received(Account& account, int item) {
    account.give(Value::object({{"t", int(ITEM_TYPE::zhenqi)}, {"id", item}}));
    const Value all = account.list(bag);
    return all[int(all.size()) - 1];
}

Value collect(Account& account, const Value& asked) {
    std::vector<Value> won;
    if (asked.has("t")) {
        const int kind = asked["t"].toInt(), number = kind == ten ? 10 : 1;
        if (kind != one && kind != ten) throw Refused{noSuchThing};
        if (kind == ten && !isOpen(account, OPENCHECK_TYPE::LianShici_Zhenqi)) throw Refused{noSuchThing};
        if (roomIn(account) < number) throw Refused{kind == ten ? noRoomForTen : noRoom};
        account.spend("silver", kind == ten ? design("data_config_config").one()["collTenSilver"].toLong()
                                            : rowOf("data_collect_collect", account)["price"].toLong());
        for (int i = 0; i < number; ++i) won.push_back(received(account, draw(account)));
        account.did("gather", number);
    }
    return Value::object({{"0", ""},
                          {"1", won},
                          {"2", wayOf(account)},
                          {"3", account["silver"]},
                          {"4", account.count(pill)},
                          {"5", account["gold"]}});
}

Value raise(Account& account) {
    if (wayOf(account) >= higher) throw Refused{alreadyHigher};
    if (account.count(pill) > 0)
        account.take(pill, 1);
    else
        account.spend("gold", design("data_config_config").one()["juYuanGold"].toLong());
    account["spiritWay"] = higher;
    return Value::object({{"0", ""}, {"1", higher}, {"2", account["gold"]}, {"3", account.count(pill)}});
}

// Up to fifty, as long as there is room for what is kept.
Value convert(Account& account, const Value& asked) {
    if (!isOpen(account, OPENCHECK_TYPE::Zhenqi_ZhuanHuan)) throw Refused{closed};
    if (asked["ids"].size() == 0) throw Refused{noneChosen};
    for (const Value& quality : asked["ids"])
        if (quality.toInt() != 4 && quality.toInt() != 5) throw Refused{noSuchThing};
    if (roomIn(account) < 1) throw Refused{noRoom};
    const long long price = design("data_config_config").one()["collTenSilver"].toLong() / 10;
    account.spend("silver", price * fifty);
    std::vector<Value> kept, rest;
    for (int i = 0; i < fifty; ++i) {
        if (roomIn(account) < 1) {
            account["silver"] = account["silver"].toLong() + price * (fifty - i);
            break;
        }
        const int item = draw(account);
        const Value row = design("data_item_item").find(item);
        if (isAmong(asked["ids"], row["quality"])) {
            kept.push_back(received(account, item));
            continue;
        }
        rest.push_back(Value::object({{"_id", fmt::format("spent{}", i)}, {"resId", item}, {"level", 0}}));
        account["spareSpirits"] = account["spareSpirits"].toLong() + row["price"].toLong();
    }
    account.did("gather", std::ssize(kept) + std::ssize(rest));
    return Value::object({{"0", account["spareSpirits"].toLong()},
                          {"1", Value::object({{"need", kept}, {"consume", rest}})},
                          {"2", wayOf(account)},
                          {"3", account["silver"]}});
}

Value exchange(Account& account, const Value& asked) {
    const int count = asked["count"].toInt();
    if (count < 1) throw Refused{noSuchThing};
    if (account["spareSpirits"].toLong() < count * eachPill) throw Refused{tooLittle};
    if (roomIn(account) < count) throw Refused{noRoom};
    account["spareSpirits"] = account["spareSpirits"].toLong() - count * eachPill;
    std::vector<Value> pills;
    for (int i = 0; i < count; ++i) pills.push_back(received(account, soldPill));
    return Value::object({{"0", account["spareSpirits"].toLong()}, {"1", pills}});
}

long long expAt(const char* column, const Value& spirit, int level) {
    return design("data_soul_soul").find(level + 1)[column][itemOf(spirit)["quality"].toInt() - 1].toLong();
}

Value feed(Account& account, const Value& asked) {
    const Value spirit = account.find(bag, asked["id"]), row = itemOf(spirit);
    const int highest = design("data_shangxiansheding_shangxiansheding").find(5)["level"].toInt();
    int level = spirit["level"].toInt();
    if (row["arr_nature"].size() == 0 || asked["ids"].size() == 0 || level >= highest) throw Refused{notFood};
    long long exp = spirit["curExp"].toLong();
    for (const Value& id : asked["ids"]) {
        const Value food = account.find(bag, id);
        if (food["pos"].toInt() > 0 || food["_id"].toString() == spirit["_id"].toString() ||
            itemOf(food)["quality"].toInt() > row["quality"].toInt())
            throw Refused{notFood, "this spirit is needed"};
        exp +=
            itemOf(food)["price"].toLong() + expAt("arr_sumexp", food, food["level"].toInt()) + food["curExp"].toLong();
        account.remove(bag, id);
    }
    for (; level < highest && exp >= expAt("arr_exp", spirit, level); ++level) exp -= expAt("arr_exp", spirit, level);
    std::vector<Value> props;
    for (int i = 0; i < int(row["arr_nature"].size()); ++i)
        props.push_back(Value::object({{"idx", row["arr_nature"][i]},
                                       {"val", row["arr_value"][i].toInt() + row["arr_addition"][i].toInt() * level}}));
    const std::vector<Value::Entry> now = {{"level", level}, {"curExp", exp}, {"props", props}};
    changeLineUp(account, [&] { account.change(bag, asked["id"], now); });
    return Value::object({{"0", ""}, {"1", Value::object(now)}});
}

}  // namespace

const Keeps spiritsKeeps = {"spareSpirits", "spiritWay", "spiritsDrawn"};
const Answers spiritsAnswers = {{"yuan.collect", collect},
                                {"yuan.useItem", raise},
                                {"yuan.exchangeExp", convert},
                                {"yuan.exchangeItem", exchange},
                                {"yuan.lvUp", feed}};
