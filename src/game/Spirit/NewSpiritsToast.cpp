/*
 * Lays out spirits as centred rows of icons with names on a dark plate that pops up with a sound
 * and later removes itself. The constructor sorts, cuts, sizes and fills the plate in that order,
 * because the size depends on how many spirits the cut leaves. The time until fading runs from
 * entering the scene, not from construction. replaceShownNewSpirits empties the parent before it
 * adds a toast.
 */
#include "game/Spirit/NewSpiritsToast.h"

#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Text.h"

namespace {

constexpr std::size_t maxSpirits = 10, spiritsPerRow = 5;
constexpr int minRareQuality = 4;
constexpr Size cellSize{106, 128};
constexpr double delayPerSpiritSeconds = 0.05, visibleSeconds = 2, fadeSeconds = 0.5;

}  // namespace

NewSpiritsToast::NewSpiritsToast(List<OwnedItem> newSpirits) {
    // The order is by quality, then by id, both descending. It must come before the cut, so that
    // the lowest are dropped, and it puts the best in front for the choice of the sound.
    std::ranges::stable_sort(newSpirits, std::greater(),
                             [](const OwnedItem& spirit) { return std::pair(spirit.quality(), spirit.id); });
    if (newSpirits.size() > maxSpirits) newSpirits.resize(maxSpirits);
    // The division rounds up: 7 spirits give (7 + 4) / 5 = 2 rows and 5 columns, so the plate
    // measures 566 by 284.
    const std::size_t rowCount = (newSpirits.size() + spiritsPerRow - 1) / spiritsPerRow,
                      columns = std::min(newSpirits.size(), spiritsPerRow);
    setSize({float(columns) * cellSize.width + 36, float(rowCount) * cellSize.height + 28});
    setAnchor({0.5f, 0.5f});
    setAdaptiveColorBackground(Background::Dark);
    const Size availableSize = size();
    makeChild<Picture>("plate/tip", availableSize)
        .place({.parentAnchor = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}});
    for (std::size_t i = 0; i < newSpirits.size(); ++i) {
        // The product is the index where the row starts. With 7 spirits, i = 6 lies in a row of 7
        // - 5 = 2 and is centred 53 to the right of the middle.
        const std::size_t inThisRow = std::min(spiritsPerRow, newSpirits.size() - i / spiritsPerRow * spiritsPerRow);
        const float x =
            availableSize.width / 2 + (float(i % spiritsPerRow) - float(inThisRow - 1) / 2) * cellSize.width;
        const float y = availableSize.height - 14 - (float(i / spiritsPerRow) + 0.5f) * cellSize.height;
        Node& spirit = makeChild<Node>(cellSize);
        spirit.place({.offset = Point{x, y}, .anchor = Point{0.5f, 0.5f}});
        spirit.makeChild<Effect>(newSpirits[i].row()["icon"].toString())
            .place({.offset = Point{cellSize.width / 2, cellSize.height - 48}, .anchor = Point{0.5f, 0.5f}});
        spirit
            .makeChild<Text>(newSpirits[i].name(), TextStyle{.fontSize = 20,
                                                             .color = newSpirits[i].color(),
                                                             .boxWidth = cellSize.width,
                                                             .wrapsLines = false,
                                                             .align = Align::Center,
                                                             .fit = TextFit::Shrink})
            .place({.offset = Point{cellSize.width / 2, 14}, .anchor = Point{0.5f, 0.5f}});
        spirit.setScale(0.01f);
        // The tenth spirit starts after 0.45 s and has its full size at 0.7 s, well within the
        // visible time.
        runAction(spirit, sequence(wait(delayPerSpiritSeconds * double(i)), scaleTo(0.25, 1, Easing::Back)));
    }
    audio().play(!newSpirits.empty() && newSpirits.front().quality() >= minRareQuality ? "u_zhenqi_zhenxi"
                                                                                       : "u_zhenqi");
}

void NewSpiritsToast::onEnterActiveScene() {
    runAction(*this, sequence(wait(visibleSeconds), fadeTo(fadeSeconds, 0), destroySelf()));
}

void replaceShownNewSpirits(Node& parent, List<OwnedItem> newSpirits) {
    // This removes whatever the parent holds, so the parent should serve for toasts alone. An
    // empty list just clears it.
    parent.destroyChildren();
    if (!newSpirits.empty())
        parent.addChild(std::make_unique<NewSpiritsToast>(std::move(newSpirits)), {.parentAnchor = Point{0.5f, 0.5f}});
}
