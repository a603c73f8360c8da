/*
 * Fills a list with the rows of the achievement table and compares each with one total given at
 * construction. The total never changes during the scene's life, so a resized copy needs nothing
 * else.
 */
#include "game/Favour/FavourAchievementsScene.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Palette.h"

FavourAchievementsScene::FavourAchievementsScene(int totalLevels)
    : BaseScene({.contentLayout = "favour/feats"}), totalLevels_(totalLevels) {
    ui.setText("allLoveLabel", std::to_string(totalLevels));
    // The total is captured by value, so the row filler does not depend on the scene.
    const auto fillRow = [totalLevels](Ui& row, const Json& achievement) {
        const int needed = achievement["good"].toInt();
        const bool isReached = needed <= totalLevels;
        // The quality picks both the frame and the colour of the name: 3 gives frame_3 and
        // quality3.
        const std::string frame = std::to_string(achievement["quality"].toInt());
        row.setPicture("iconSprite", fmt::format("icon/frame_{}?glyph={}", frame, needed));
        row.setText("nameLabel", achievement["name"].toString(), paletteColor("quality" + frame));
        row.setText("targetLabel", achievement["condition"].toString() + std::to_string(needed));
        row.setText("effectLabel", achievement["effect"].toString(), paletteColor(isReached ? "good" : "grey"));
        row.setVisible("reachedLabel", isReached);
        row.setVisible("barBg", !isReached);
        // The max() avoids a division by zero. A total of 150 of 200 fills 0.75; a reached target
        // can exceed 1, but its barBg is hidden.
        row.setShare("expBar", float(totalLevels) / float(std::max(needed, 1)));
        row.setText("expLabel", fmt::format("{}/{}", totalLevels, needed));
    };
    list_.attachTo(ui["scrollListView"], {.records =
                                              [] {
                                                  const auto& rows = table("data_starachieve_starachieve").rows();
                                                  return List<Json>(rows.begin(), rows.end());
                                              },
                                          .layout = "favour/feat",
                                          .fillRow = fillRow});
}
