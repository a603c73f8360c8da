#include "game/CrossContest/CrossPrizes.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/RewardView.h"
#include "ui/RowList.h"

CrossPrizes::CrossPrizes(const Options& options) : Popup({.layout = "kuafu/prizes"}) {
    ui.text("headingLabel", options.title);
    const auto places = [of = options.of] {
        std::vector<Value> rows;
        for (const Value& row : table("data_kuafu_jiangli_kuafu_jiangli").rows())
            if (const int type = row["rewardtype"].toInt(); of == Selection ? type == 1 : type == 2 || type == 3)
                rows.push_back(row);
        return rows;
    };
    const auto bind = [](Ui& row, const Value& place) {
        row.text("titleLabel", place["title"].toString());
        row.get<RewardView>("rewards").set(rewardsOf(place, {"type", "itemid", "num"}));
    };
    RowList<Value> list;
    list.open(ui["listView"], {.rows = places, .layout = "kuafu/prizes_row", .bind = bind});
}
