/*
 * Lays out one icon and one count label for each cost, centered in the width of the view.
 * Everything is rebuilt from `costs_` whenever the costs, the size or the player's gold or silver
 * change, so no icon or label may be kept across a refresh.
 */
#include "ui/CostView.h"

#include "data/ItemStack.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "engine/Text.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/UiController.h"

namespace {

constexpr float gap = 32, minGap = 6, countHeight = 24;
constexpr long long wan = 10'000, largeCount = 10 * wan, maxShownCount = wan * wan * wan;

// Large numbers need no decimals if the player has much more than needed.
std::string ownedCountText(const ItemCost& cost) {
    const long long ownedCount = cost.ownedCount();
    // With 1,234,567 owned and 500,000 needed, this gives 1,230,000; with 700,000 needed, the
    // exact number stays, since half of what is owned is less.
    return abbreviateAboveFiveDigits(
        ownedCount >= largeCount && ownedCount / 2 > cost.neededCount ? ownedCount / wan * wan : ownedCount);
}

}  // namespace

long long ItemCost::ownedCount() const {
    return !isGoldOrSilver() ? reportedOwnedCount : id == goldId ? player().gold() : player().silver();
}

CostView::CostView(float iconSize) : Widget({0, iconSize + countHeight}), iconSize_(iconSize) {
    setAnchor({0.5f, 0.5f});
    onNotice(NoticeKey::goldChanged, [this] { refresh(); });
    onNotice(NoticeKey::silverChanged, [this] { refresh(); });
}

void CostView::setCosts(List<ItemCost> costs) {
    costs_ = std::move(costs);
    refresh();
}

void CostView::refresh() {
    destroyChildren();
    const float costCount = float(costs_.size());
    // A view without a width gets full cells. Otherwise they shrink to fit: three costs in a width
    // of 200 get cells of about 66.7 and icons of about 60.7.
    const float cellWidth = size().width > 0 ? std::min(iconSize_ + gap, size().width / costCount) : iconSize_ + gap;
    const float shownIconSize = std::min(iconSize_, cellWidth - minGap);
    // This is the center of the first icon: three cells of 108 in a width of 400 have their
    // centers at 92, 200 and 308.
    float x = (size().width - cellWidth * (costCount - 1)) / 2;
    for (const ItemCost& cost : costs_) {
        auto& icon = makeChild<ItemIcon>(shownIconSize);
        icon.setPosition({x, size().height - iconSize_ / 2});
        icon.showItem(cost);
        // The handler copies the cost, because `setCosts` replaces the list that the reference
        // points into.
        makeTappable(icon, [cost] { showItemInfo(cost, {.ownedFragmentCountToShow = cost.ownedCount()}); },
                     {.soundName = sfx::confirm});
        auto& countLabel = makeChild<Text>(
            cost.isGoldOrSilver()
                ? abbreviateAboveFiveDigits(cost.neededCount)
                : fmt::format("{}/{}", ownedCountText(cost), abbreviateAboveFiveDigits(cost.neededCount)),
            TextStyle{.fontSize = 19,
                      .color = paletteColor(cost.exceedsOwnedCount() ? "bad" : "good"),
                      .boxWidth = cellWidth - 2,
                      .wrapsLines = false,
                      .align = Align::Center,
                      .fit = TextFit::Shrink});
        // The label's color still shows whether the player has enough.
        if (countLabel.isTruncated()) countLabel.setText(abbreviateAboveFiveDigits(cost.neededCount));
        // Rounding up keeps the shown need from being too low: 1,234,567 becomes 1,240,000. The
        // cap keeps the addition from overflowing.
        if (countLabel.isTruncated() && cost.neededCount > wan)
            countLabel.setText(
                abbreviateAboveFourDigits((std::min(cost.neededCount, maxShownCount) + wan - 1) / wan * wan));
        countLabel.place(
            {.offset = Point{x, size().height - iconSize_ - countHeight / 2}, .anchor = Point{0.5f, 0.5f}});
        x += cellWidth;
    }
}
