#include "data/Levels.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {

// The first row of a feature counts.
Value ruleOf(OPENCHECK_TYPE feature) {
    return table("data_open_open").first([&](const Value& row) { return row["system"].toInt() == int(feature); });
}

}  // namespace

Unlock unlock(OPENCHECK_TYPE feature) {
    const Value rule = ruleOf(feature);
    const bool level = player().level() >= rule["level"][0].toInt(), vip = player().vip() >= rule["vip"].toInt();
    const bool either = rule["need_all"].toInt() == 2;
    return {either ? level || vip : level && vip, rule["prompt1"].toString()};
}

Unlock unlockSpeed(int step) {
    const int level = table("data_item_speed").find(step)["level"].toInt();
    if (player().level() >= level) return {};
    return {false, fmt::format("[{}{}{}{}", level, tr("@kaifang"), step, tr("@beisu"))};
}

int placeLevel(OPENCHECK_TYPE feature, int place) {
    return ruleOf(feature)["level"][place].toInt();
}

int openPlaces(OPENCHECK_TYPE feature, int level) {
    const Value levels = ruleOf(feature)["level"];
    return int(
        std::count_if(levels.begin(), levels.end(), [&](const Value& needed) { return needed.toInt() <= level; }));
}

std::vector<OPENCHECK_TYPE> openedBetween(int before, int now) {
    std::vector<OPENCHECK_TYPE> opened;
    if (player().inReview() && player().level() >= 24) return opened;
    for (int level = before + 1; level <= now; ++level)
        for (const Value& rule : table("data_open_open").rows()) {
            const Value levels = rule["arr_needLevel"];
            const auto isThis = [&](const Value& told) { return told.toInt() == level; };
            if (rule["prama_num"].toInt() > 0 && std::any_of(levels.begin(), levels.end(), isThis))
                opened.push_back(OPENCHECK_TYPE(rule["system"].toInt()));
        }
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
