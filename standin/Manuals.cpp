/*
 * Works out what the next step in studying a manual costs and where it leads, carries it out on
 * request, and adds up the costs and bonuses of what has been studied. StudyStep holds the rules
 * for a single step. studyManual applies one and previews the next, while studyCosts replays them
 * from the start. studiedPointCount turns floor and level into one running number, by which the
 * cost and bonus tables are searched.
 */
#include "standin/Manuals.h"

#include <map>

#include "data/OptionalColumnsRegistrar.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/LineUp.h"

// Manuals are studied point by point and floor by floor.
namespace {

// StudyStep builds the names of the item columns from "break" or "cost" plus "Type", "Id" or
// "Num", so renaming one means changing it there too.
const OptionalColumnsRegistrar optionalCostColumns{
    "data_mijicost_mijicost", {"breakXiuwei", "breakType", "breakId", "breakNum", "costType", "costId", "costNum"}};

constexpr BagKind bag = BagKind::Manual;

Json manualRow(const Json& manual) {
    return designTable("data_miji_miji").find(manual["resId"]);
}

// The next step of a manual: its costs, and the floor and level that it leads to. There is none if
// `isComplete`.
struct StudyStep {
    bool opensNextFloor = false, isComplete = false;
    long long insight = 0;
    std::vector<Json> items;
    std::vector<Json::Entry> nextValues;

    explicit StudyStep(const Json& manual) {
        const Json row = manualRow(manual);
        opensNextFloor = manual["level"].toInt() >= row["number"].toInt();
        isComplete = opensNextFloor && manual["floor"].toInt() >= row["height"].toInt();
        // Costs and nextValues stay empty, so callers check isComplete before they apply a step.
        if (isComplete) return;
        const int floor = manual["floor"].toInt(), level = manual["level"].toInt();
        nextValues = {{"floor", floor + opensNextFloor}, {"level", opensNextFloor ? 0 : level + 1}};
        // A row holds the cost of its point and of the break after it. With 10 points a floor,
        // floor 2 and level 3 look up point 14, while floor 2 and level 10 look up the break
        // columns of point 20.
        const int place = studiedPointCount(manual) + (opensNextFloor ? 0 : 1);
        const Json cost = designTable("data_mijicost_mijicost").firstWhere([&](const Json& one) {
            return one["attarr"].toInt() == row["costId"].toInt() && one["lv"].toInt() == place;
        });
        insight = cost[opensNextFloor ? "breakXiuwei" : "xiuwei"].toLong();
        const std::string kind = opensNextFloor ? "break" : "cost";
        for (int i = 0; i < int(cost[kind + "Id"].listSize()); ++i)
            items.push_back(itemRecord(cost[kind + "Type"][i], cost[kind + "Id"][i], cost[kind + "Num"][i].toLong()));
    }
};

Json studyManual(Account& account, const Json& parameters) {
    const Json id = parameters["id"];
    // A preview skips the payment and the change and only gets the answer below.
    if (parameters["op"].toInt() != previewOperation) {
        const Json manual = account.findItem(bag, id);
        const StudyStep step(manual);
        if (step.isComplete) throw RequestRefused{ErrorCode::ManualFullyStudied};
        account.pay("xiuwei", step.insight);
        for (const Json& item : step.items) account.takeItems(item["id"].toInt(), item["n"].toLong());
        changeLineUp(account, [&] { account.changeItem(bag, id, step.nextValues); });
    }
    // Read again, so that the answer shows the floor and level just reached and the costs of the
    // step after them.
    const Json manual = account.findItem(bag, id);
    const StudyStep next(manual);
    std::vector<Json> cost;
    for (const Json& one : next.items)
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
    // Floor 0 counts as floor 1. With 10 points a floor, floor 3 and level 4 give 24.
    return (std::max(manual["floor"].toInt(), 1) - 1) * manualRow(manual)["number"].toInt() + manual["level"].toInt();
}

std::vector<Json> studyCosts(const Json& manual) {
    constexpr int insight = 19;
    std::map<std::pair<int, int>, long long> sums;
    const int floor = manual["floor"].toInt(1), level = manual["level"].toInt();
    // Floor 2 and level 3 with 10 points a floor take 14 steps: ten points, one break and three
    // points. An unstudied manual takes none.
    for (Json young = manual.with({{"floor", 1}, {"level", 0}});
         young["floor"].toInt() < floor || young["level"].toInt() < level;) {
        const StudyStep step(young);
        // Ends the loop if the manual claims more than its table allows, as a complete step would
        // no longer advance it.
        if (step.isComplete) break;
        sums[{int(ItemKind::Prop), insight}] += step.insight;
        for (const Json& one : step.items) sums[{one["t"].toInt(), one["id"].toInt()}] += one["n"].toLong();
        young = young.with(step.nextValues);
    }
    std::vector<Json> all;
    for (const auto& [item, number] : sums) all.push_back(itemRecord(item.first, item.second, number));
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

const HandlerRegistration manualsHandlers = {{"cheats.study", studyManual}};
