#include "game/Recharge/VipPrivileges.h"

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "ui/RowList.h"

namespace {

List<Value> privileges() {
    const Value rows = table(player().inReview() ? "data_viplimit_viplimit_shen" : "data_viplimit_viplimit").rows();
    return {rows.begin(), rows.end()};
}

// Lines name the limits that they tell, as "每日可购买#stamina#枚体力丹" does; these stand in the row, where servers
// read them, too.
std::string listed(const Value& privilege) {
    std::string text;
    for (const Value& line : privilege["limit"]) text += (text.empty() ? "❀" : "\n❀") + line.toString();
    const Value level = table("data_viplimit_viplimit").first([&](const Value& row) {
        return row["vip"].toInt() == privilege["vip"].toInt();
    });
    for (const auto& [name, number] : level.entries()) {
        const std::string hole = '#' + name.toString() + '#';
        if (const std::size_t at = text.find(hole); at != text.npos) text.replace(at, hole.size(), number.toString());
    }
    return text;
}

}  // namespace

std::string vipPicture(int level) {
    return fmt::format("vip?level={}", level);
}

void showVip(Ui& ui, int level, long long exp, long long full) {
    ui.picture("vipSprite", vipPicture(level));
    ui.text("vipExpLabel", fmt::format("{}/{}", exp, full));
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
                                       row.text("textLabel", listed(level));
                                   },
                               .gap = 7});
    rows.show(rows.count() - 1, false);  // so that his level comes to the top
    rows.show(options.level, false);
}

VipRisen::VipRisen(const Options& options) : Popup({.layout = "recharge/risen", .shines = true}) {
    ui.picture("vipSprite", vipPicture(options.level));
    ui.text("titleLabel", tr("@VipRisen", options.level));
    for (const Value& row : privileges())
        if (row["vip"].toInt() == options.level) ui.text("textLabel", listed(row));
    showEffect(*this, *this, "shengji", {.from = Point{0.5f, 0.7f}, .z = 2, .scale = 1.3f});
    sound().play("u_shengji");
}
