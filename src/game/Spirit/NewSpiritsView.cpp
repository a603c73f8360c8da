/*
 * Shows a sorted selection of spirits on a plate for about two and a half seconds. The constructor
 * does the whole layout, starts the staggered growth of the cells and plays the sound, while
 * onEnter starts the countdown to removal. showNewSpirits takes away the former view first, so two
 * never overlap in the same parent.
 */
#include "game/Spirit/NewSpiritsView.h"

#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Text.h"

namespace {

constexpr std::size_t most = 10, inLine = 5;
constexpr int rare = 4;
constexpr Size cell{106, 128};
constexpr double eachLater = 0.05, stays = 2, fades = 0.5;

}  // namespace

NewSpiritsView::NewSpiritsView(List<OwnedItem> won) {
    // Comparing pairs makes the id decide between equal qualities. The later resize and the look
    // at front() both rely on this descending order.
    std::ranges::stable_sort(won, std::greater(),
                             [](const OwnedItem& spirit) { return std::pair(spirit.quality(), spirit.id); });
    if (won.size() > most) won.resize(most);
    // Fewer than five spirits make the plate narrower: 3 give one line and 3 columns, so 3 * 106 +
    // 36 = 354 by 156.
    const std::size_t lines = (won.size() + inLine - 1) / inLine, columns = std::min(won.size(), inLine);
    setSize({float(columns) * cell.width + 36, float(lines) * cell.height + 28});
    setAnchor({0.5f, 0.5f});
    setTextBackground(Background::Dark);
    const Size room = size();
    makeChild<Picture>("plate/tip", room).place({.parentShare = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    for (std::size_t i = 0; i < won.size(); ++i) {
        // A last line that is not full is centred by its own count. For 8 spirits the second line
        // has 8 - 5 = 3, and its first one sits one cell, 106, left of the middle.
        const std::size_t inThis = std::min(inLine, won.size() - i / inLine * inLine);
        const float x = room.width / 2 + (float(i % inLine) - float(inThis - 1) / 2) * cell.width;
        // Later lines get a smaller y: with two lines the height is 284, and the centres are at
        // 206 and 78.
        const float y = room.height - 14 - (float(i / inLine) + 0.5f) * cell.height;
        Node& spirit = makeChild<Node>(cell);
        spirit.place({.offset = Point{x, y}, .anchor = Point{0.5f, 0.5f}});
        spirit.makeChild<Effect>(won[i].row()["icon"].toString())
            .place({.offset = Point{cell.width / 2, cell.height - 48}, .anchor = Point{0.5f, 0.5f}});
        spirit
            .makeChild<Text>(won[i].name(), TextStyle{.fontSize = 20,
                                                      .color = won[i].color(),
                                                      .boxWidth = cell.width,
                                                      .wrapsLines = false,
                                                      .align = Align::Center,
                                                      .fit = TextFit::Shrink})
            .place({.offset = Point{cell.width / 2, 14}, .anchor = Point{0.5f, 0.5f}});
        spirit.setScale(0.01f);
        runAction(spirit, sequence(wait(eachLater * double(i)), scaleTo(0.25, 1, Easing::Back)));
    }
    // The check for an empty list has to come first, because front() needs an element.
    audio().play(!won.empty() && won.front().quality() >= rare ? "u_zhenqi_zhenxi" : "u_zhenqi");
}

void NewSpiritsView::onEnter() {
    // The steps run one after another, so the view is destroyed only after it has faded out.
    runAction(*this, sequence(wait(stays), fadeTo(fades, 0), destroySelf()));
}

void showNewSpirits(Node& parent, List<OwnedItem> newSpirits) {
    parent.destroyChildren();
    if (!newSpirits.empty())
        parent.addChild(std::make_unique<NewSpiritsView>(std::move(newSpirits)), {.parentShare = Point{0.5f, 0.5f}});
}
