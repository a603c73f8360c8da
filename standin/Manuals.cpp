#include "standin/Manuals.h"

#include <map>

#include "data/SomeRows.h"
#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"

// Manuals are studied point by point, and floor by floor.
namespace {

const SomeRows someCosts{"data_mijicost_mijicost",
                         {"breakXiuwei", "breakType", "breakId", "breakNum", "costType", "costId", "costNum"}};

constexpr BAG_TYPE bag = BAG_TYPE::cheats;
constexpr int ask = 1, complete = 2200003;

Value rowOf(const Value& manual) {
    return design("data_miji_miji").find(manual["resId"]);
}

// What the next step takes, and where it leads. Whoever has no more to learn pays nothing.
struct Step {
    bool breaks = false, ends = false;
    long long insight = 0;
    std::vector<Value> things;  // as rewards are told
    std::vector<Value::Entry> next;

    explicit Step(const Value& manual) {
        const Value row = rowOf(manual);
        breaks = manual["level"].toInt() >= row["number"].toInt();
        ends = breaks && manual["floor"].toInt() >= row["height"].toInt();
        if (ends) return;
        const int floor = manual["floor"].toInt(), level = manual["level"].toInt();
        next = {{"floor", floor + breaks}, {"level", breaks ? 0 : level + 1}};
        const int place = pointsOf(manual) + (breaks ? 0 : 1);
        const Value cost = design("data_mijicost_mijicost").first([&](const Value& one) {
            return one["attarr"].toInt() == row["costId"].toInt() && one["lv"].toInt() == place;
        });
        insight = cost[breaks ? "breakXiuwei" : "xiuwei"].toLong();
        const std::string kind = breaks ? "break" : "cost";
        for (int i = 0; i < int(cost[kind + "Id"].size()); ++i)
            things.push_back(prize(cost[kind + "Type"][i], cost[kind + "Id"][i], cost[kind + "Num"][i].toLong()));
    }
};

Value study(Account& account, const Value& asked) {
    const Value id = asked["id"];
    if (asked["op"].toInt() != ask) {
        const Value manual = account.find(bag, id);
        const Step step(manual);
        if (step.ends) throw Refused{complete};
        account.spend("xiuwei", step.insight);
        for (const Value& thing : step.things) account.take(thing["id"].toInt(), thing["n"].toLong());
        changeLineUp(account, [&] { account.change(bag, id, step.next); });
    }
    const Value manual = account.find(bag, id);
    const Step next(manual);
    std::vector<Value> cost;
    for (const Value& one : next.things)
        cost.push_back(Value::object(
            {{"id", one["id"]}, {"t", one["t"]}, {"n1", account.count(one["id"].toInt())}, {"n2", one["n"]}}));
    return Value::object({{"floor", manual["floor"]},
                          {"level", manual["level"]},
                          {"props", givenBy(manual)},
                          {"removeIds", Value::array({})},
                          {"xiuwei", account["xiuwei"]},
                          {"costXiuwei", next.insight},
                          {"cost", cost}});
}

}  // namespace

int pointsOf(const Value& manual) {
    return (std::max(manual["floor"].toInt(), 1) - 1) * rowOf(manual)["number"].toInt() + manual["level"].toInt();
}

std::vector<Value> studiedWith(const Value& manual) {
    constexpr int insight = 19;
    std::map<std::pair<int, int>, long long> sums;
    const int floor = manual["floor"].toInt(1), level = manual["level"].toInt();
    for (Value young = manual.with({{"floor", 1}, {"level", 0}});
         young["floor"].toInt() < floor || young["level"].toInt() < level;) {
        const Step step(young);
        if (step.ends) break;
        sums[{int(ITEM_TYPE::daoju), insight}] += step.insight;
        for (const Value& one : step.things) sums[{one["t"].toInt(), one["id"].toInt()}] += one["n"].toLong();
        young = young.with(step.next);
    }
    std::vector<Value> all;
    for (const auto& [thing, number] : sums) all.push_back(prize(thing.first, thing.second, number));
    return all;
}

std::vector<Value> givenBy(const Value& manual) {
    std::map<int, long long> sums;
    for (const Value& point : design("data_mijiatt_mijiatt").rows())
        if (point["attarr"].toInt() == manual["resId"].toInt() && point["lv"].toInt() <= pointsOf(manual))
            for (const Value& property : point["type"]) sums[property.toInt()] += point["number"].toLong();
    std::vector<Value> all;
    for (const auto& [property, sum] : sums) all.push_back(Value::object({{"idx", property}, {"val", sum}}));
    return all;
}

const Answers manualsAnswers = {{"cheats.study", study}};
