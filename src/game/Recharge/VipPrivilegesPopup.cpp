#include "game/Recharge/VipPrivilegesPopup.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "ui/RichText.h"
#include "ui/RowList.h"

namespace {

List<Json> privileges() {
    const Json rows =
        table(player().isInStoreReview() ? "data_viplimit_viplimit_shen" : "data_viplimit_viplimit").rows();
    return {rows.begin(), rows.end()};
}

Json privilegesOf(int vip) {
    for (const Json& row : privileges())
        if (row["vip"].toInt() == vip) return row;
    return {};
}

Json limitsOf(int vip) {
    return table("data_viplimit_viplimit").firstWhere([&](const Json& row) { return row["vip"].toInt() == vip; });
}

// Lines such as "每日可购买#stamina#枚体力丹" contain the names of limits, whose values are in the same row. New lines
// and higher limits are highlighted.
RichString listed(const Json& privilege) {
    const int vip = privilege["vip"].toInt();
    const Json limits = limitsOf(vip), limitsBefore = limitsOf(vip - 1), linesBefore = privilegesOf(vip - 1)["limit"];
    RichString words;
    for (const Json& each : privilege["limit"]) {
        const bool isNew = vip > 0 && std::none_of(linesBefore.begin(), linesBefore.end(), [&](const Json& before) {
                               return before.toString() == each.toString();
                           });
        const std::optional<AdaptiveColor> ink =
            isNew ? std::optional<AdaptiveColor>(paletteColor("good")) : std::nullopt;
        words.runs.push_back({words.runs.empty() ? "❀" : "\n❀", paletteColor("note")});
        std::string line = each.toString();
        for (const auto& [name, limit] : limits.entries()) {
            const std::string hole = '#' + name.toString() + '#';
            const std::size_t at = line.find(hole);
            if (at == line.npos) continue;
            const bool isHigher = vip > 0 && limit.toInt() > limitsBefore[name.toString()].toInt();
            words.runs.push_back({line.substr(0, at), ink});
            words.runs.push_back({limit.toString(), isHigher ? paletteColor("good") : ink});
            line.erase(0, at + hole.size());
        }
        words.runs.push_back({line, ink});
    }
    return words;
}

}  // namespace

std::string vipPicture(int level) {
    return fmt::format("vip?level={}", level);
}

void showVipProgress(Ui& ui, int level, long long exp, long long neededExp) {
    ui.setPicture("vipSprite", vipPicture(level));
    ui.setText("vipExpLabel", fmt::format("{}/{}", exp, neededExp));
    const bool rises = neededExp > 0 && vipLevelRow(level + 1)["open"].toInt() == 1;
    ui.get<Gauge>("vipGauge").setShare(rises ? float(exp) / float(neededExp) : 1);
}

VipPrivilegesPopup::VipPrivilegesPopup(const Options& options) : Popup({.layout = "recharge/privileges"}) {
    showVipProgress(ui, options.level, options.exp, options.neededExp);
    RowList<Json> rows;
    rows.attachTo(ui["listView"], {.records = privileges,
                                   .layout = "recharge/privileges_row",
                                   .fillRow =
                                       [](Ui& row, const Json& level) {
                                           row.setPicture("vipSprite", vipPicture(level["vip"].toInt()));
                                           row.get<RichText>("textLabel").setText(listed(level));
                                       },
                                   .gap = 7});
    // Scrolling from the end puts the player's level at the top.
    rows.scrollToRow(rows.rowCount() - 1, false);
    rows.scrollToRow(options.level, false);
}

VipLevelUpPopup::VipLevelUpPopup(const Options& options) : Popup({.layout = "recharge/risen", .hasGlow = true}) {
    ui.setPicture("vipSprite", vipPicture(options.level));
    ui.setText("titleLabel", tr("@VipRisen", options.level));
    ui.get<RichText>("textLabel").setText(listed(privilegesOf(options.level)));
    showEffect(*this, *this, "shengji", {.parentShare = Point{0.5f, 0.7f}, .zOrder = 2, .scale = 1.3f});
    audio().play("u_shengji");
}
