/*
 * Fills the popup's layout once, in the constructor, from the table row of the given carnival
 * kind. The heroes go to one rewards view, and each of the seven days gets a title, a description
 * and a limit.
 */
#include "game/Carnival/CarnivalHighlightsPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/RewardsView.h"

CarnivalHighlightsPopup::CarnivalHighlightsPopup(CarnivalKind kind) : Popup({.layout = "carnival/preview"}) {
    // Row ids start one above the enum values, so kind 0 reads row 1.
    const Json row = table("data_kaifushuoming_sheet1").find(int(kind) + 1);
    List<ItemStack> heroes;
    for (const Json& card : row["card_id"]) heroes.push_back({{.kind = ItemKind::Hero, .id = card.toInt()}});
    ui.get<RewardsView>("itemview").setRewards(std::move(heroes));
    for (int day = 1; day <= 7; ++day) {
        const std::string number = std::to_string(day);
        ui.setText("day" + number, fmt::format("{}{}{}", tr("@DI"), day, tr("@Day")));
        ui.setText("what" + number, row["shop_des"][day - 1].toString());
        ui.setText("limit" + number,
                   fmt::format("{}{}{}", tr("@limit"), row["shop_limit"][day - 1].toString(), tr("@limitNum")));
    }
}
