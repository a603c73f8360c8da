#include "standin/Manuals.h"

#include <map>

#include "data/OptionalColumns.h"
#include "standin/Account.h"
#include "standin/Design.h"
#include "standin/LineUp.h"

// Manuals are studied point by point and floor by floor.
namespace {

const OptionalColumns someCosts{"data_mijicost_mijicost",
                                {"breakXiuwei", "breakType", "breakId", "breakNum", "costType", "costId", "costNum"}};

constexpr BagKind bag = BagKind::Manual;
constexpr int ask = 1, complete = 2200003;

Json rowOf(const Json& manual) {
    return designTable("data_miji_miji").find(manual["resId"]);
}

// The next step of a manual: its costs, and the floor and level that it leads to. There is none if `ends`.
struct Step {
    bool breaks = false, ends = false;
    long long insight = 0;
    std::vector<Json> things;
    std::vector<Json::Entry> next;

    explicit Step(const Json& manual) {
        const Json row = rowOf(manual);
        breaks = manual["level"].toInt() >= row["number"].toInt();
        ends = breaks && manual["floor"].toInt() >= row["height"].toInt();
        if (ends) return;
        const int floor = manual["floor"].toInt(), level = manual["level"].toInt();
        next = {{"floor", floor + breaks}, {"level", breaks ? 0 : level + 1}};
        const int place = studiedPointCount(manual) + (breaks ? 0 : 1);
        const Json cost = designTable("data_mijicost_mijicost").firstWhere([&](const Json& one) {
            return one["attarr"].toInt() == row["costId"].toInt() && one["lv"].toInt() == place;
        });
        insight = cost[breaks ? "breakXiuwei" : "xiuwei"].toLong();
        const std::string kind = breaks ? "break" : "cost";
        for (int i = 0; i < int(cost[kind + "Id"].size()); ++i)
            things.push_back(itemRecord(cost[kind + "Type"][i], cost[kind + "Id"][i], cost[kind + "Num"][i].toLong()));
    }
};

Json study(Account& account, const Json& asked) {
    const Json id = asked["id"];
    if (asked["op"].toInt() != ask) {
        const Json manual = account.findItem(bag, id);
        const Step step(manual);
        if (step.ends) throw RequestRefused{complete};
        account.pay("xiuwei", step.insight);
        for (const Json& thing : step.things) account.takeItems(thing["id"].toInt(), thing["n"].toLong());
        changeLineUp(account, [&] { account.changeItem(bag, id, step.next); });
    }
    const Json manual = account.findItem(bag, id);
    const Step next(manual);
    std::vector<Json> cost;
    for (const Json& one : next.things)
        cost.push_back(Json::object(
            {{"id", one["id"]}, {"t", one["t"]}, {"n1", account.itemCount(one["id"].toInt())}, {"n2", one["n"]}}));
    return Json::object({{"floor", manual["floor"]},
                         {"level", manual["level"]},
                         {"props", manualBonuses(manual)},
                         {"removeIds", Json::array({})},
                         {"xiuwei", account["xiuwei"]},
                         {"costXiuwei", next.insight},
                         {"cost", cost}});
}

}  // namespace

int studiedPointCount(const Json& manual) {
    return (std::max(manual["floor"].toInt(), 1) - 1) * rowOf(manual)["number"].toInt() + manual["level"].toInt();
}

std::vector<Json> studyCosts(const Json& manual) {
    constexpr int insight = 19;
    std::map<std::pair<int, int>, long long> sums;
    const int floor = manual["floor"].toInt(1), level = manual["level"].toInt();
    for (Json young = manual.with({{"floor", 1}, {"level", 0}});
         young["floor"].toInt() < floor || young["level"].toInt() < level;) {
        const Step step(young);
        if (step.ends) break;
        sums[{int(ItemKind::Prop), insight}] += step.insight;
        for (const Json& one : step.things) sums[{one["t"].toInt(), one["id"].toInt()}] += one["n"].toLong();
        young = young.with(step.next);
    }
    std::vector<Json> all;
    for (const auto& [thing, number] : sums) all.push_back(itemRecord(thing.first, thing.second, number));
    return all;
}

std::vector<Json> manualBonuses(const Json& manual) {
    std::map<int, long long> sums;
    for (const Json& point : designTable("data_mijiatt_mijiatt").rows())
        if (point["attarr"].toInt() == manual["resId"].toInt() && point["lv"].toInt() <= studiedPointCount(manual))
            for (const Json& property : point["type"]) sums[property.toInt()] += point["number"].toLong();
    std::vector<Json> all;
    for (const auto& [property, sum] : sums) all.push_back(Json::object({{"idx", property}, {"val", sum}}));
    return all;
}

const HandlerRegistration manualsAnswers = {{"cheats.study", study}};
