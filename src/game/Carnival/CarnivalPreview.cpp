/*
 * Looks up the row of a carnival kind and writes it into the layout while the popup is
 * constructed. Heroes become rewards in one view, and seven numbered groups of labels take the
 * texts of the days.
 */
#include "game/Carnival/CarnivalPreview.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/RewardView.h"

CarnivalPreview::CarnivalPreview(const Options& options) : Popup({.layout = "carnival/preview"}) {
    // The enum counts from 0 and the rows from 1, so kind 2 uses row 3.
    const Value row = table("data_kaifushuoming_sheet1").find(int(options.kind) + 1);
    List<Reward> heroes;
    for (const Value& card : row["card_id"]) heroes.push_back({{.kind = ITEM_TYPE::xiake, .id = card.toInt()}});
    ui.get<RewardView>("itemview").set(std::move(heroes));
    for (int day = 1; day <= 7; ++day) {
        const std::string place = std::to_string(day);
        ui.text("day" + place, fmt::format("{}{}{}", tr("@DI"), day, tr("@Day")));
        ui.text("what" + place, row["shop_des"][day - 1].toString());
        ui.text("limit" + place,
                fmt::format("{}{}{}", tr("@limit"), row["shop_limit"][day - 1].toString(), tr("@limitNum")));
    }
}
