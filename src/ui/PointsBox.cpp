/*
 * Fills a popup with the content of a chest and the points it needs. Its button is hidden once the
 * chest is taken, disabled while points are lacking, and otherwise calls the given handler and
 * closes the popup.
 */
#include "ui/PointsBox.h"

#include "ui/RewardView.h"

namespace {

constexpr std::size_t inLine = 4, mostLines = 3;
constexpr float line = 136, around = 232;

Size sizeFor(std::size_t things) {
    // Rounds up to full lines: 5 things need (5 + 3) / 4 = 2 lines, so the height is 232 + 2 * 136
    // = 504. No things still get one line, and more than 12 get no more than three.
    return {0, around + line * float(std::clamp<std::size_t>((things + inLine - 1) / inLine, 1, mostLines))};
}

}  // namespace

PointsBox::PointsBox(Options options) : Popup({.layout = "public/points", .size = sizeFor(options.things.size())}) {
    if (!options.title.empty()) ui.text("titleLabel", options.title);
    ui.text("scoreLabel", std::to_string(options.needed));
    ui.get<RewardView>("rewards").set(options.things);
    ui.show("okBtn", !options.taken);
    ui.enable("okBtn", options.points >= options.needed);
    ui.show("takenSprite", options.taken);
    onTap("okBtn", [this, take = options.take] {
        tell(take);
        close();
    });
    on(offersChanged, [this] { close(); });  // yesterday's chests wait elsewhere
    guide("lingqu_confirm", "okBtn");
}
