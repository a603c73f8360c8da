/*
 * Presents VIP privileges in two popups, one with all levels and one for a level that was just
 * reached. Both build their text with privilegesText(), which takes the lines of a level, replaces
 * the placeholders with that level's limits and colours what is better than one level below.
 * showVipProgress() is shared with the recharge popup and shows how far the next level is.
 */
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

// During a store review, the lines come from a separate table. The limits do not: limitRow()
// always uses the regular table.
List<Json> privilegeRows() {
    const Json rows =
        table(player().isInStoreReview() ? "data_viplimit_viplimit_shen" : "data_viplimit_viplimit").rows();
    return {rows.begin(), rows.end()};
}

// Returns an empty record if the level has no row. privilegesText() relies on this when it asks
// for the level before the first one.
Json privilegeRow(int vip) {
    for (const Json& row : privilegeRows())
        if (row["vip"].toInt() == vip) return row;
    return {};
}

Json limitRow(int vip) {
    return table("data_viplimit_viplimit").firstWhere([&](const Json& row) { return row["vip"].toInt() == vip; });
}

// Lines such as "每日可购买#stamina#枚体力丹" contain the names of limits, whose values are in the same row. New lines
// and higher limits are highlighted.
RichString privilegesText(const Json& row) {
    // At level 0 there is no lower level, and everything would count as new or higher. The
    // conditions vip > 0 prevent that.
    const int vip = row["vip"].toInt();
    const Json limits = limitRow(vip), limitsBefore = limitRow(vip - 1), linesBefore = privilegeRow(vip - 1)["limit"];
    RichString text;
    for (const Json& lineRecord : row["limit"]) {
        // The comparison uses the lines with their placeholders, not the filled text. A line that
        // stays the same apart from its value keeps its normal colour, and only the value can be
        // highlighted.
        const bool isNew = vip > 0 && std::none_of(linesBefore.begin(), linesBefore.end(), [&](const Json& lineBefore) {
                               return lineBefore.toString() == lineRecord.toString();
                           });
        const std::optional<AdaptiveColor> color =
            isNew ? std::optional<AdaptiveColor>(paletteColor("good")) : std::nullopt;
        text.runs.push_back({text.runs.empty() ? "❀" : "\n❀", paletteColor("note")});
        std::string line = lineRecord.toString();
        // Splits the line at each placeholder. For "每日可购买#stamina#枚体力丹" and a limit of 5, the runs
        // are "每日可购买", "5" and, after the loop, "枚体力丹". The handled part is erased, so later names
        // are searched only in the remainder and must appear there in the order of entries().
        for (const auto& [name, limit] : limits.entries()) {
            const std::string placeholder = '#' + name.toString() + '#';
            const std::size_t position = line.find(placeholder);
            if (position == line.npos) continue;
            const bool isHigher = vip > 0 && limit.toInt() > limitsBefore[name.toString()].toInt();
            text.runs.push_back({line.substr(0, position), color});
            text.runs.push_back({limit.toString(), isHigher ? paletteColor("good") : color});
            line.erase(0, position + placeholder.size());
        }
        text.runs.push_back({line, color});
    }
    return text;
}

}  // namespace

std::string vipPictureName(int level) {
    return fmt::format("vip?level={}", level);
}

void showVipProgress(Ui& ui, int level, long long exp, long long neededExp) {
    ui.setPicture("vipSprite", vipPictureName(level));
    ui.setText("vipExpLabel", fmt::format("{}/{}", exp, neededExp));
    // Checking neededExp first keeps the division below from dividing by zero. Without a next
    // level the gauge is full; with 120 of 500 it stands at 0.24.
    const bool hasNextLevel = neededExp > 0 && vipLevelRow(level + 1)["open"].toInt() == 1;
    ui.get<Gauge>("vipGauge").setShare(hasNextLevel ? float(exp) / float(neededExp) : 1);
}

VipPrivilegesPopup::VipPrivilegesPopup(int playerVipLevel, long long exp, long long neededExp)
    : Popup({.layout = "recharge/privileges"}) {
    showVipProgress(ui, playerVipLevel, exp, neededExp);
    RowList<Json> rows;
    rows.attachTo(ui["listView"], {.records = privilegeRows,
                                   .layout = "recharge/privileges_row",
                                   .fillRow =
                                       [](Ui& row, const Json& level) {
                                           row.setPicture("vipSprite", vipPictureName(level["vip"].toInt()));
                                           row.get<RichText>("textLabel").setText(privilegesText(level));
                                       },
                                   .gap = 7});
    // Scrolling from the end puts the player's level at the top.
    rows.scrollToRow(rows.rowCount() - 1, ScrollMotion::Instant);
    // Passes a level where a row number is expected, so the table must begin with level 0 and have
    // no gaps.
    rows.scrollToRow(playerVipLevel, ScrollMotion::Instant);
}

// The text comes from the row of the new level and highlights its changes from the level before,
// just as in the full list.
VipLevelUpPopup::VipLevelUpPopup(int level) : Popup({.layout = "recharge/risen", .hasGlow = true}) {
    ui.setPicture("vipSprite", vipPictureName(level));
    ui.setText("titleLabel", tr("@VipRisen", level));
    ui.get<RichText>("textLabel").setText(privilegesText(privilegeRow(level)));
    playEffectOnce(*this, *this, "shengji", {.parentAnchor = Point{0.5f, 0.7f}, .zOrder = 2, .scale = 1.3f});
    audio().play("u_shengji");
}
