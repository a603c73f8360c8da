/*
 * Builds the popup for one chest from the options alone: the number of items decides its height,
 * and the claim state and points decide what the button does. A tap hands the claim to the screen
 * that opened the popup, which has to send any request itself.
 */
#include "ui/PointsChestPopup.h"

#include "data/NoticeNames.h"
#include "ui/RewardsView.h"

namespace {

constexpr std::size_t itemsPerLine = 4, maxLineCount = 3;
constexpr float lineHeight = 136, otherHeight = 232;

Size sizeFor(std::size_t itemCount) {
    // Adding itemsPerLine - 1 rounds the division up: 9 items give 12 / 4 = 3 lines and a height
    // of 232 + 408 = 640. The width of 0 leaves that dimension to the layout.
    return {0, otherHeight + lineHeight * float(std::clamp<std::size_t>((itemCount + itemsPerLine - 1) / itemsPerLine,
                                                                        1, maxLineCount))};
}

}  // namespace

PointsChestPopup::PointsChestPopup(Options options)
    : Popup({.layout = "public/points", .panelSize = sizeFor(options.items.size())}) {
    if (!options.title.empty()) ui.setText("titleLabel", options.title);
    ui.setText("scoreLabel", std::to_string(options.neededPoints));
    ui.get<RewardsView>("rewards").setRewards(options.items);
    ui.setVisible("okBtn", !options.isClaimed);
    // Exactly the needed number of points is enough.
    ui.setEnabled("okBtn", options.ownedPoints >= options.neededPoints);
    ui.setVisible("takenSprite", options.isClaimed);
    onTap("okBtn", [this, onClaim = options.onClaim] {
        // The claim comes first because close() calls the close handler, which would otherwise run
        // before it.
        notifyOpener(onClaim);
        close();
    });
    // On a new day, the chests of the day before can no longer be opened here.
    onNotice(NoticeKey::offersChanged, [this] { close(); });
    nameForGuide("lingqu_confirm", "okBtn");
}
