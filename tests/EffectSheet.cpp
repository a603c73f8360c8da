/*
 * Draws the clips of the game's effects into numbered pictures for a person to look at. The test
 * lists the clips once, then starts the engine anew for each sheet and fills a scene with up to
 * `rows` clips. `drawRow` shows a clip in six cells and slows or speeds each so that all reach
 * their moments together, when the screenshot is taken.
 */
#include <gtest/gtest.h>

#include "TemporaryFolder.h"
#include "engine/App.h"
#include "engine/Effect.h"
#include "engine/EffectDefinition.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Picture.h"
#include "engine/SceneManager.h"

namespace {

// Edge of a square cell, including the gap of 1 to the next one.
constexpr float cell = 106;
constexpr int rows = 14;
// One for each column, as a fraction of the clip's length.
constexpr double moments[] = {0.12, 0.32, 0.52, 0.78, 0.35, 0.6};

// Draws one clip at several moments: on the battlefield, over a card, and on parchment.
void drawRow(Scene& scene, const std::string& name, const AnimationClip& movement, float y) {
    for (int column = 0; column < 6; ++column) {
        const Color color = column < 4 ? rgb(0x2e3a36) : rgb(0xf0e2c0);
        auto& ground = scene.addChild(std::make_unique<ColorLayer>(Size{cell - 1, cell - 1}, color),
                                      {.offset = Point{column * cell, y}});
        // Keeps effects that reach beyond their size from covering the neighbouring cells.
        ground.setClipsChildren(true);
        auto effect = std::make_unique<Effect>(name);
        // Shrinks large effects but never enlarges small ones: a longest side of 204 gives 102 /
        // 204 = 0.5.
        const float fit = std::min(1.f, (cell - 4) / std::max(effect->size().width, effect->size().height));
        // The card is added before the effect, so it lies below, and it has the same scale, so
        // their proportions stay true.
        if (column == 2 || column == 3)
            ground
                .addChild(std::make_unique<Picture>("effect/card?tint=4&glyph=张&label=张飞"),
                          {.parentAnchor = Point{0.5f, 0.5f}})
                .setScale(fit);
        Effect& shown = ground.addChild(std::move(effect), {.parentAnchor = Point{0.5f, 0.5f}});
        shown.setScale(fit);
        // One second takes the clip to its moment.
        shown.setTimeScale(float(moments[column]) * movement.durationSeconds);
        // For a clip of 2 seconds and the moment 0.32 the time scale is 0.64. An empty name stands
        // for an effect without named movements.
        scene.runAction(shown, movement.name.empty() ? playClip() : playClip(movement.name));
    }
    const std::string label = movement.name.empty() ? name : name + ": " + movement.name;
    scene.addChild(std::make_unique<Text>(label, TextStyle{.fontSize = 10, .outlineColor = {0, 0, 0, 255}}),
                   {.offset = Point{3, y + 2}, .anchor = Point{}});
}

}  // namespace

// This is not a check: it draws every effect into shots/effects-*.png.
TEST(Effects, DISABLED_Sheet) {
    // Pairs of effect and movement. The list outlives the contexts, so it is read only for the
    // first sheet.
    std::vector<std::pair<std::string, std::string>> all;
    // The first round must run with an empty list, because it fills it. With 30 clips the sheets
    // start at 0, 14 and 28.
    for (int sheet = 0; sheet == 0 || std::size_t(sheet * rows) < all.size(); ++sheet) {
        const TemporaryFolder folder;
        Context context{LaunchOptions{.dataFolder = folder,
                                      .windowWidth = 1280,
                                      .windowHeight = int(cell * rows * 2),
                                      .isOffscreen = true,
                                      .randomSeed = 7}};
        app();
        if (all.empty())
            for (const std::string& file : files().relativePathsDirectlyIn("effects", ".json"))
                for (const auto& [name, says] : Json::parse(files().read(file).value_or("")).entries())
                    if (says.has("layers") || says.has("movements"))
                        for (const AnimationClip& movement : effectLibrary().getOrDefault(name.toString())->clips)
                            all.emplace_back(name.toString(), movement.name);
        auto made = std::make_unique<Scene>();
        Scene& scene = *made;
        // The last sheet may have fewer rows.
        for (int row = 0; row < rows && std::size_t(sheet * rows + row) < all.size(); ++row) {
            const auto& [name, movement] = all[std::size_t(sheet * rows + row)];
            const auto figure = effectLibrary().getOrDefault(name);
            // The name came from the clips of this same effect, so the search finds it.
            const auto found =
                std::find_if(figure->clips.begin(), figure->clips.end(),
                             [&, wanted = movement](const AnimationClip& m) { return m.name == wanted; });
            drawRow(scene, name, *found, scene.size().height - float(row + 1) * cell);
        }
        scenes().replaceAll(std::move(made), 0);
        // Lets the clips run through the second on which `drawRow` bases its time scales.
        for (int frame = 0; frame < 61; ++frame) app().runFrame();
        EXPECT_TRUE(app().saveScreenshot("shots/effects-" + std::to_string(sheet + 1) + ".png"));
    }
}
