/*
 * Shows a list of items in a popup that grows with the number of lines, and reads such lists from
 * the table of pools. The popup has nothing to report to its opener, so its button merely closes
 * it.
 */
#include "ui/PossibleRewardsPopup.h"

#include "data/Tables.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"

namespace {

constexpr int itemsPerLine = 4, maxLineCount = 5;
constexpr float lineHeight = 138, otherHeight = 190;

Size sizeFor(std::size_t itemCount) {
    // 9 items give (9 + 3) / 4 = 3 lines and a wanted height of 190 + 414 = 604, which the screen
    // may still reduce. An empty list keeps one line, and from 17 items on the height stays at
    // five.
    const int lineCount = std::clamp((int(itemCount) + itemsPerLine - 1) / itemsPerLine, 1, maxLineCount);
    return {580, popupSizeForHeight(otherHeight + lineHeight * float(lineCount)).height};
}

}  // namespace

PossibleRewardsPopup::PossibleRewardsPopup(const List<ItemStack>& items)
    : Popup({.layout = "public/preview", .panelSize = sizeFor(items.size())}) {
    ui.get<RewardsView>("rewards").setRewards(items);
    onTap("okBtn", [this] { close(); }, {.soundName = sfx::close});
}

List<ItemStack> poolItems(const Json& poolId) {
    return itemStacksInRow(table("data_daojuku_daojuku").find(poolId), {"arr_type", "arr_item", "arr_num"});
}
