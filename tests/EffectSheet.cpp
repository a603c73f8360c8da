#include <gtest/gtest.h>

#include "TemporaryFolder.h"
#include "engine/App.h"
#include "engine/Effect.h"
#include "engine/Figure.h"
#include "engine/Files.h"
#include "engine/Picture.h"
#include "engine/Stage.h"
#include "engine/Value.h"

namespace {

constexpr float cell = 106;
constexpr int rows = 14;
constexpr double moments[] = {0.12, 0.32, 0.52, 0.78, 0.35, 0.6};

// One movement at several moments: on the battle field, over a card, and on parchment.
void drawRow(Scene& scene, const std::string& name, const Movement& movement, float y) {
    for (int column = 0; column < 6; ++column) {
        const Color color = column < 4 ? rgb(0x2e3a36) : rgb(0xf0e2c0);
        auto& ground =
            scene.add(std::make_unique<ColorLayer>(Size{cell - 1, cell - 1}, color), {.at = Point{column * cell, y}});
        ground.setClip(true);
        auto effect = std::make_unique<Effect>(name);
        const float fit = std::min(1.f, (cell - 4) / std::max(effect->size().width, effect->size().height));
        if (column == 2 || column == 3)
            ground.add(std::make_unique<Picture>("effect/card?tint=4&glyph=张&label=张飞"), {.from = Point{0.5f, 0.5f}})
                .setScale(fit);
        Effect& shown = ground.add(std::move(effect), {.from = Point{0.5f, 0.5f}});
        shown.setScale(fit);
        shown.setSpeed(float(moments[column]) * movement.seconds);  // so that a second takes it there
        scene.run(shown, movement.name.empty() ? play() : play(movement.name));
    }
    const std::string label = movement.name.empty() ? name : name + ": " + movement.name;
    scene.add(std::make_unique<Text>(label, TextStyle{.size = 10, .outline = {0, 0, 0, 255}}),
              {.at = Point{3, y + 2}, .anchor = Point{}});
}

}  // namespace

// Not a check but a look: draws every effect into shots/effects-*.png.
TEST(Effects, DISABLED_Sheet) {
    std::vector<std::pair<std::string, std::string>> all;
    for (int sheet = 0; sheet == 0 || std::size_t(sheet * rows) < all.size(); ++sheet) {
        const TemporaryFolder folder;
        Context context{
            Options{.data = folder, .width = 1280, .height = int(cell * rows * 2), .offscreen = true, .seed = 7}};
        app();
        if (all.empty())
            for (const std::string& file : files().list("effects", ".json"))
                for (const auto& [name, says] : Value::parse(files().read(file).value_or("")).entries())
                    if (says.has("layers") || says.has("movements"))
                        for (const Movement& movement : figures().get(name.toString())->movements)
                            all.emplace_back(name.toString(), movement.name);
        auto made = std::make_unique<Scene>();
        Scene& scene = *made;
        for (int row = 0; row < rows && std::size_t(sheet * rows + row) < all.size(); ++row) {
            const auto& [name, movement] = all[std::size_t(sheet * rows + row)];
            const auto figure = figures().get(name);
            const auto found = std::find_if(figure->movements.begin(), figure->movements.end(),
                                            [&, wanted = movement](const Movement& m) { return m.name == wanted; });
            drawRow(scene, name, *found, scene.size().height - float(row + 1) * cell);
        }
        stage().replace(std::move(made), 0);
        for (int frame = 0; frame < 61; ++frame) app().frame();
        EXPECT_TRUE(app().screenshot("shots/effects-" + std::to_string(sheet + 1) + ".png"));
    }
}
