/*
 * Shows each row of the achievement table as reached or still open, measured against a total that
 * stays fixed for the scene. The rows need nothing but the table and that total.
 */
#include "game/Favour/FavourFeats.h"

#include "data/Tables.h"
#include "data/Texts.h"

FavourFeats::FavourFeats(int total) : BaseScene({.content = "favour/feats"}), total_(total) {
    ui.text("allLoveLabel", std::to_string(total));
    const auto bind = [total](Ui& row, const Value& feat) {
        const int needed = feat["good"].toInt();
        // Meeting the target exactly counts as reached. This one flag chooses the effect's colour
        // and whether the label or the bar is shown.
        const bool reached = needed <= total;
        const std::string frame = std::to_string(feat["quality"].toInt());
        row.picture("iconSprite", fmt::format("icon/frame_{}?glyph={}", frame, needed));
        row.text("nameLabel", feat["name"].toString(), palette("quality" + frame));
        row.text("targetLabel", feat["condition"].toString() + std::to_string(needed));
        row.text("effectLabel", feat["effect"].toString(), palette(reached ? "good" : "grey"));
        row.show("reachedLabel", reached);
        row.show("barBg", !reached);
        // A target of 0 is divided as 1. For an open one, 30 of 120 gives a quarter of the bar.
        row.share("expBar", float(total) / float(std::max(needed, 1)));
        row.text("expLabel", fmt::format("{}/{}", total, needed));
    };
    list_.open(ui["scrollListView"], {.rows =
                                          [] {
                                              // The table's rows are copied into the list type
                                              // that the view expects.
                                              const auto& rows = table("data_starachieve_starachieve").rows();
                                              return List<Value>(rows.begin(), rows.end());
                                          },
                                      .layout = "favour/feat",
                                      .bind = bind});
}
