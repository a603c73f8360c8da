/*
 * Shows up to ten won spirits on a dark panel, best first, which fades and removes itself. The
 * constructor sorts, lays out and animates the spirits and plays the sound; onEnter starts the
 * countdown to removal. showWon puts a new panel in place of the previous one.
 */
#include "game/Spirit/SpiritsWon.h"

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "engine/Text.h"

namespace {

constexpr std::size_t most = 10, inLine = 5;
constexpr int rare = 4;
constexpr Size cell{106, 128};
constexpr double eachLater = 0.05, stays = 2, fades = 0.5;

}  // namespace

SpiritsWon::SpiritsWon(List<Owned> won) {
    // Sorting comes before the cut to ten, so that the best spirits stay.
    std::ranges::stable_sort(won, std::greater(),
                             [](const Owned& spirit) { return std::pair(spirit.quality(), spirit.id); });
    if (won.size() > most) won.resize(most);
    // Lines are rounded up: 7 spirits take 2 lines and 5 columns, 3 spirits take 1 line and 3
    // columns.
    const std::size_t lines = (won.size() + inLine - 1) / inLine, columns = std::min(won.size(), inLine);
    setSize({float(columns) * cell.width + 36, float(lines) * cell.height + 28});
    setAnchor({0.5f, 0.5f});
    setGround(Ground::Dark);
    const Size room = size();
    make<Picture>("plate/tip", room).place({.from = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    for (std::size_t i = 0; i < won.size(); ++i) {
        // Counts the spirits in this line, so that a short last line is centred. For the last of
        // 7, i is 6 and its line starts at 5, which leaves 2 in the line and puts it 53 right of
        // the middle.
        const std::size_t inThis = std::min(inLine, won.size() - i / inLine * inLine);
        const float x = room.width / 2 + (float(i % inLine) - float(inThis - 1) / 2) * cell.width;
        const float y = room.height - 14 - (float(i / inLine) + 0.5f) * cell.height;
        Node& spirit = make<Node>(cell);
        spirit.place({.at = Point{x, y}, .anchor = Point{0.5f, 0.5f}});
        spirit.make<Effect>(won[i].row()["icon"].toString())
            .place({.at = Point{cell.width / 2, cell.height - 48}, .anchor = Point{0.5f, 0.5f}});
        spirit
            .make<Text>(won[i].name(), TextStyle{.size = 20,
                                                 .color = won[i].color(),
                                                 .width = cell.width,
                                                 .wrap = false,
                                                 .align = Align::Center,
                                                 .fit = Fit::Shrink})
            .place({.at = Point{cell.width / 2, 14}, .anchor = Point{0.5f, 0.5f}});
        spirit.setScale(0.01f);
        // The tenth spirit waits 0.45 seconds and has its full size after 0.7, well before the
        // panel starts to fade.
        run(spirit, sequence(wait(eachLater * double(i)), scaleTo(0.25, 1, Ease::Back)));
    }
    // After sorting, the first spirit has the highest quality, so it alone decides the sound.
    sound().play(!won.empty() && won.front().quality() >= rare ? "u_zhenqi_zhenxi" : "u_zhenqi");
}

void SpiritsWon::onEnter() {
    run(*this, sequence(wait(stays), fadeTo(fades, 0), removeSelf()));
}

void showWon(Node& place, List<Owned> won) {
    // Also clears the place when nothing was won.
    place.removeChildren();
    if (!won.empty()) place.add(std::make_unique<SpiritsWon>(std::move(won)), {.from = Point{0.5f, 0.5f}});
}
