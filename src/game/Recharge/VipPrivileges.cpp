/*
 * Shows what the VIP levels allow, both as a full list and for a level just reached. Rows come
 * from the privilege tables; listed() turns one row into coloured text by filling the named limits
 * into its lines and comparing them with the level before. showVip() fills the picture, label and
 * gauge of the progress and is also used outside this popup.
 */
#include "game/Recharge/VipPrivileges.h"

#include <algorithm>

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "ui/RichText.h"
#include "ui/RowList.h"

namespace {

// Only the lines follow the review table. limitsOf() reads the ordinary one in both cases, so the
// numbers stay the same.
List<Value> privileges() {
    const Value rows = table(player().inReview() ? "data_viplimit_viplimit_shen" : "data_viplimit_viplimit").rows();
    return {rows.begin(), rows.end()};
}

// A level without a row yields an empty value, so listed() finds no lines before it.
Value privilegesOf(int vip) {
    for (const Value& row : privileges())
        if (row["vip"].toInt() == vip) return row;
    return {};
}

Value limitsOf(int vip) {
    return table("data_viplimit_viplimit").first([&](const Value& row) { return row["vip"].toInt() == vip; });
}

// Lines name the limits that they tell, as "每日可购买#stamina#枚体力丹" does; these stand in the row, where servers
// read them, too. What a level adds to the one before stands out: new lines, and higher limits.
Words listed(const Value& privilege) {
    // Level 0 has nothing before it to compare with, so the checks for vip > 0 below keep it from
    // standing out as a whole.
    const int vip = privilege["vip"].toInt();
    const Value limits = limitsOf(vip), limitsBefore = limitsOf(vip - 1), linesBefore = privilegesOf(vip - 1)["limit"];
    Words words;
    for (const Value& each : privilege["limit"]) {
        // Lines are compared with their holes unfilled. If only the number of a line rises, the
        // line is not new and just the number is coloured.
        const bool isNew = vip > 0 && std::none_of(linesBefore.begin(), linesBefore.end(), [&](const Value& before) {
                               return before.toString() == each.toString();
                           });
        const std::optional<Ink> ink = isNew ? std::optional<Ink>(palette("good")) : std::nullopt;
        words.pieces.push_back({words.pieces.empty() ? "❀" : "\n❀", palette("note")});
        std::string line = each.toString();
        // With a stamina of 5, "每日可购买#stamina#枚体力丹" becomes "每日可购买", "5" and the rest "枚体力丹". Each
        // found hole is cut off with the text before it and the search goes on in the rest, so
        // several holes in a line have to follow the order of the entries.
        for (const auto& [name, limit] : limits.entries()) {
            const std::string hole = '#' + name.toString() + '#';
            const std::size_t at = line.find(hole);
            if (at == line.npos) continue;
            const bool isHigher = vip > 0 && limit.toInt() > limitsBefore[name.toString()].toInt();
            words.pieces.push_back({line.substr(0, at), ink});
            words.pieces.push_back({limit.toString(), isHigher ? palette("good") : ink});
            line.erase(0, at + hole.size());
        }
        words.pieces.push_back({line, ink});
    }
    return words;
}

}  // namespace

std::string vipPicture(int level) {
    return fmt::format("vip?level={}", level);
}

void showVip(Ui& ui, int level, long long exp, long long full) {
    ui.picture("vipSprite", vipPicture(level));
    ui.text("vipExpLabel", fmt::format("{}/{}", exp, full));
    // Also guards the division: without a positive need or an open next level the gauge is simply
    // full. 120 of 500 fills it to 0.24.
    const bool rises = full > 0 && vipRow(level + 1)["open"].toInt() == 1;
    ui.get<Gauge>("vipGauge").setShare(rises ? float(exp) / float(full) : 1);
}

VipPrivileges::VipPrivileges(const Options& options) : Popup({.layout = "recharge/privileges"}) {
    showVip(ui, options.level, options.exp, options.full);
    RowList<Value> rows;
    rows.open(ui["listView"], {.rows = privileges,
                               .layout = "recharge/privileges_row",
                               .bind =
                                   [](Ui& row, const Value& level) {
                                       row.picture("vipSprite", vipPicture(level["vip"].toInt()));
                                       row.get<RichText>("textLabel").setWords(listed(level));
                                   },
                               .gap = 7});
    rows.show(rows.count() - 1, false);  // so that his level comes to the top
    // The level serves as row number, which relies on rows that start at level 0 and rise by one.
    rows.show(options.level, false);
}

// Uses the same text as the list, so what is new at this level stands out here, too.
VipRisen::VipRisen(const Options& options) : Popup({.layout = "recharge/risen", .shines = true}) {
    ui.picture("vipSprite", vipPicture(options.level));
    ui.text("titleLabel", tr("@VipRisen", options.level));
    ui.get<RichText>("textLabel").setWords(listed(privilegesOf(options.level)));
    showEffect(*this, *this, "shengji", {.from = Point{0.5f, 0.7f}, .z = 2, .scale = 1.3f});
    sound().play("u_shengji");
}
