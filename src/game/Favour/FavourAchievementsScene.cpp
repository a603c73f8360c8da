#include "game/Favour/FavourAchievementsScene.h"

#include "data/Tables.h"
#include "data/Texts.h"

FavourAchievementsScene::FavourAchievementsScene(int total)
    : BaseScene({.contentLayout = "favour/feats"}), totalLevels_(total) {
    ui.setText("allLoveLabel", std::to_string(total));
    const auto bind = [total](Ui& row, const Json& feat) {
        const int needed = feat["good"].toInt();
        const bool reached = needed <= total;
        const std::string frame = std::to_string(feat["quality"].toInt());
        row.setPicture("iconSprite", fmt::format("icon/frame_{}?glyph={}", frame, needed));
        row.setText("nameLabel", feat["name"].toString(), paletteColor("quality" + frame));
        row.setText("targetLabel", feat["condition"].toString() + std::to_string(needed));
        row.setText("effectLabel", feat["effect"].toString(), paletteColor(reached ? "good" : "grey"));
        row.setVisible("reachedLabel", reached);
        row.setVisible("barBg", !reached);
        row.setShare("expBar", float(total) / float(std::max(needed, 1)));
        row.setText("expLabel", fmt::format("{}/{}", total, needed));
    };
    list_.attachTo(ui["scrollListView"], {.records =
                                              [] {
                                                  const auto& rows = table("data_starachieve_starachieve").rows();
                                                  return List<Json>(rows.begin(), rows.end());
                                              },
                                          .layout = "favour/feat",
                                          .fillRow = bind});
}
