#include "data/Levels.h"

#include <map>
#include <set>

#include "data/Player.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

const SomeRows someLevels{"data_shengji_shengji", {"type", "item", "num2"}};

// The first row of a feature counts.
Value ruleOf(OPENCHECK_TYPE feature) {
    return table("data_open_open").first([&](const Value& row) { return row["system"].toInt() == int(feature); });
}

}  // namespace

Unlock unlock(OPENCHECK_TYPE feature) {
    const Value rule = ruleOf(feature);
    const int needed = rule["level"][0].toInt();
    const bool level = player().level() >= needed, vip = player().vip() >= rule["vip"].toInt();
    const bool either = rule["need_all"].toInt() == 2;
    return {either ? level || vip : level && vip, rule["prompt1"].toString(), level ? 0 : needed};
}

Unlock unlockSpeed(int step) {
    const int level = table("data_item_speed").find(step)["level"].toInt();
    if (player().level() >= level) return {};
    return {false, fmt::format("[{}{}{}{}", level, tr("@kaifang"), step, tr("@beisu")), level};
}

int placeLevel(OPENCHECK_TYPE feature, int place) {
    return ruleOf(feature)["level"][place].toInt();
}

int openPlaces(OPENCHECK_TYPE feature, int level) {
    const Value levels = ruleOf(feature)["level"];
    return int(
        std::count_if(levels.begin(), levels.end(), [&](const Value& needed) { return needed.toInt() <= level; }));
}

List<OPENCHECK_TYPE> openedBetween(int before, int now) {
    if (player().inReview() && player().level() >= 24) return {};
    std::multimap<int, OPENCHECK_TYPE> byLevel;
    for (const Value& rule : table("data_open_open").rows()) {
        if (rule["prama_num"].toInt() <= 0) continue;
        std::set<int> levels;
        for (const Value& told : rule["arr_needLevel"]) levels.insert(told.toInt());
        for (const int level : levels)
            if (level > before && level <= now) byLevel.emplace(level, OPENCHECK_TYPE(rule["system"].toInt()));
    }
    List<OPENCHECK_TYPE> opened;
    for (const auto& [level, feature] : byLevel) opened.push_back(feature);
    return opened;
}

LevelGain gainedBetween(int before, int now) {
    LevelGain gain;
    for (const Value& step : table("data_shengji_shengji").rows()) {
        if (step["uplevel"].toInt() > now) break;
        gain.heroes = step["num"].toInt();
        if (step["level"].toInt() < before) continue;
        gain.energy += step["naili"].toInt();
        gain.gold += step["coin"].toInt();
    }
    return gain;
}

Value vipRow(int vip) {
    Value last;
    for (const Value& row : table("data_viplevel_viplevel").rows())
        if (row["vip"].toInt() == vip) last = row;
    return last;
}
