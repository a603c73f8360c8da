/*
 * Shows item stacks as icons in a scrollable strip or grid, and wraps them in popups for received
 * and purchased items. The style fixes the height and scroll direction at construction, while
 * `setRewards` works out columns and padding each time it is called. The list view gets callbacks
 * that create cells, fill them and react to taps, all working on one shared list. Closing a
 * rewards popup, or having no rewards at all, leads to the caller's `onClosed`.
 */
#include "ui/RewardsView.h"

#include "data/BagItem.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/PendingCalls.h"
#include "ui/Badges.h"
#include "ui/ItemInfo.h"
#include "ui/Overlay.h"
#include "ui/Popup.h"
#include "ui/PopupSize.h"

namespace {

constexpr float nameHeight = 44, iconMargin = 20;
constexpr float lineGap = 8;

Size cellSize(const RewardsView::Style& style) {
    return {style.iconSize + iconMargin, style.iconSize + (style.showsNames ? nameHeight : 0)};
}

// Returns whether the item can be exchanged for one of several others.
bool isChoice(const ItemStack& reward) {
    // Other kinds of items count as used directly, so a `BagItem` is looked up only for props.
    const BagItem::UseMode use = reward.kind == ItemKind::Prop ? BagItem(reward.id).useMode() : BagItem::UseDirectly;
    return use == BagItem::ChooseReward || use == BagItem::ChooseTreasure;
}

struct Cell : Node {
    Cell(const RewardsView::Style& style, Size size) : Node(size), icon(makeChild<ItemIcon>(style.iconSize)) {
        // Hangs the icon from the middle of the top edge, which leaves the space for the name
        // below it.
        icon.place({.offset = Point{size.width / 2, size.height}, .anchor = Point{0.5f, 1}});
    }
    ItemIcon& icon;
};

struct ReceivedRewardsPopup : Popup {
    static constexpr std::size_t maxLargeIcons = 3;

    // The width is fixed, and the height grows by whole lines of five icons: 11 items need (11 +
    // 4) / 5 = 3 lines, so a height of 168 + 3 * 136 = 576 is requested.
    static Size sizeFor(std::size_t itemCount) {
        constexpr std::size_t itemsPerLine = 5;
        constexpr float lineHeight = 136, otherHeight = 168;
        return {
            560,
            popupSizeForHeight(otherHeight + lineHeight * float((itemCount + itemsPerLine - 1) / itemsPerLine)).height};
    }

    ReceivedRewardsPopup(List<ItemStack> rewards, const std::string& title)
        : Popup(rewards.size() <= maxLargeIcons
                    ? PanelOptions{.layout = "public/rewards_few", .hasGlow = true}
                    : PanelOptions{.layout = "public/rewards", .panelSize = sizeFor(rewards.size()), .hasGlow = true}) {
        if (!title.empty()) ui.setText("titleLabel", title);
        // `rewards` must stay intact until here, since the base class initializer reads its size
        // to choose between the two layouts.
        ui.get<RewardsView>("rewards").setRewards(std::move(rewards));
        onTap("confirmBtn", [this] { close(); });
        for (const char* key : {"lingqu_confirm", "lingqu_close_btn"}) nameForGuide(key, "confirmBtn");
    }
};

struct PurchasedItemPopup : Popup {
    PurchasedItemPopup(const ItemStack& item, bool isExchange) : Popup({.layout = "public/bought"}) {
        ui.setText("titleLabel", tr(isExchange ? "@Exchanged" : "@Bought"));
        ui.setIcon("iconSprite", item);
        ui.setText("nameLabel", item.name(), item.color());
        ui.setText("countLabel", tr("@Count", abbreviateAboveFiveDigits(item.count)));
        ui.setText("infoLabel", item.description());
        onTap("confirmBtn", [this] { close(); });
    }
};

}  // namespace

RewardsView::RewardsView(const Style& style)
    : ListView({0, cellSize(style).height},
               style.columnCount == Style::allInOneStrip ? ScrollDirection::Horizontal : ScrollDirection::Vertical),
      style_(style) {}

void RewardsView::setRewards(List<ItemStack> rewards, const std::function<bool(const ItemStack&)>& isHighlighted) {
    const Size usedCellSize = cellSize(style_);
    const auto sharedRewards = std::make_shared<const List<ItemStack>>(std::move(rewards));
    // An empty list still gets one column, as a count of 0 is raised to 1; this also keeps the
    // division of items into lines meaningful.
    const int count = int(sharedRewards->size()), columnCount = std::clamp(count, 1, std::max(1, style_.columnCount));

    RowSource rows;
    rows.rowCount = [count] { return count; };
    rows.makeRow = [style = style_, usedCellSize] { return std::make_unique<Cell>(style, usedCellSize); };
    rows.fillRow = [sharedRewards, isHighlighted, showsNames = style_.showsNames](Node& node, int index) {
        const ItemStack& reward = (*sharedRewards)[std::size_t(index)];
        // The cast relies on `makeRow` above, which creates nothing but `Cell` nodes.
        ItemIcon& icon = static_cast<Cell&>(node).icon;
        icon.showItem(
            reward,
            {.count = reward.count, .hasGlow = isHighlighted && isHighlighted(reward), .showsName = showsNames});
        // Choices attract attention only if the caller passed `isHighlighted`, but then even those
        // for which it returns false.
        attractAttention(icon, isHighlighted && isChoice(reward));
    };
    rows.onRowTap = [sharedRewards](int index, Node&, ScenePoint) {
        audio().play(sfx::confirm);
        showItemInfo((*sharedRewards)[std::size_t(index)]);
    };
    rows.rowsPerLine = columnCount;
    // Short lists are centered.
    if (style_.columnCount != Style::allInOneStrip) {
        rows.rowGap = lineGap;
        // The width is read now, so the view needs its size before this call. With a width of 560
        // and three cells of 104, (560 - 312) / 2 = 124 is left on each side; cells wider than the
        // view get 0 instead of a negative padding.
        rows.padding.left = std::max(0.f, (size().width - float(columnCount) * usedCellSize.width) / 2);
        // The last column needs no gap beside it.
        rows.padding.right = rows.padding.left + rows.rowGap;
    } else if (style_.isStripCentered) {
        rows.padding.left = std::max(0.f, (size().width - float(count) * usedCellSize.width) / 2);
    }
    setRows(std::move(rows));
}

void showRewards(List<ItemStack> rewards, const std::string& title, std::function<void()> onClosed) {
    if (rewards.empty()) {
        // The handler is deferred instead of being called from here, so the caller's current code
        // finishes before `onClosed` runs.
        if (onClosed) callAfterCurrentHandler(overlay(), std::move(onClosed));
        return;
    }
    auto popup = std::make_unique<ReceivedRewardsPopup>(std::move(rewards), title);
    popup->setCloseHandler(std::move(onClosed));
    openPopup(std::move(popup));
}

void showPurchasedItem(const ItemStack& item, bool isExchange) {
    openPopup<PurchasedItemPopup>(item, isExchange);
}
