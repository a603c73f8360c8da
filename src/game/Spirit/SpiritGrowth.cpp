#include "game/Spirit/SpiritGrowth.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "engine/Stage.h"
#include "game/Spirit/SpiritFeeding.h"
#include "net/Renew.h"
#include "ui/Toast.h"

bool isFood(const Thing& spirit) {
    return spirit.row()["arr_nature"].size() == 0;
}

std::string spiritSort(const Thing& spirit) {
    return table("data_jingyuantype_jingyuantype").find(spirit.row()["pos"])["name"].toString();
}

List<Owned> foodsForSpirit(const Owned& spirit) {
    List<Owned> all;
    for (const Owned& food : spares(player().spirits().all()))
        if (food.object != spirit.object && food.quality() <= spirit.quality()) all.push_back(food);
    return all;
}

long long spiritAsFood(const Owned& spirit) {
    return spirit.row()["price"].toLong() + spiritLevels.gatheredBy(spirit);
}

List<Change> spiritGives(const Owned& spirit, int atLevel) {
    const auto then = valuesAt(spirit, atLevel);
    List<Change> all;
    for (const Value& property : spirit.record["props"]) {
        Change change{property["val"].toDouble(), property["val"].toDouble(), property["idx"].toInt()};
        for (const auto& [grown, value] : then)
            if (grown == change.property && atLevel > spirit.level) change.after = value;
        all.push_back(change);
    }
    return all;
}

List<std::string> spiritLines(const Owned& spirit) {
    if (isFood(spirit)) return {tr("@jingyan1") + std::to_string(spiritAsFood(spirit))};
    List<std::string> lines;
    for (const Value& property : spirit.record["props"])
        lines.push_back(propertyText(property["idx"].toInt(), property["val"].toDouble(),
                                     {.decimals = 0, .round = PropertyStyle::Down}));
    return lines;
}

// What becomes of the spirit meanwhile is known by then.
void feedSpirit(Widget& asking, const Owned& spirit) {
    renew(asking, {ITEM_TYPE::zhenqi}, [&asking, object = spirit.object] {
        if (!player().spirits().find(object)) return toast(tr("@shujuyc"));
        stage().push(asking, std::make_unique<SpiritFeeding>(object));
    });
}

void showSpirit(const Owned& spirit, List<InfoLook::Action> actions) {
    showInfo(spirit, {.values = fmt::format("{}\n{}\n{}", spiritSort(spirit), tr("@Level", spirit.level),
                                            fmt::join(spiritLines(spirit), "\n")),
                      .actions = std::move(actions)});
}

void showOwnSpirit(Widget& asking, const Owned& spirit, std::function<void()> change) {
    const auto feed = [&asking, spirit] { isFood(spirit) ? toast(tr("@zhenqibksj")) : feedSpirit(asking, spirit); };
    List<InfoLook::Action> actions{{tr("@FeedSpirit"), asking.guard(feed)}};
    if (change) actions.push_back({tr("@genghuan"), std::move(change)});
    showSpirit(spirit, std::move(actions));
}
