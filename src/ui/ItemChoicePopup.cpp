/*
 * Lets the player pick one item from a list and confirm the choice. A tap on a row stores its
 * index and refreshes the list, which moves the check mark because `fillRow` compares each row
 * with the stored index. The opener receives the index within `options.items`, not the item.
 */
#include "ui/ItemChoicePopup.h"

#include "data/Texts.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Toast.h"

namespace {

constexpr float rowHeight = 124, otherHeight = 172, textHeight = 44, maxHeight = 760;

Size sizeFor(const ItemChoicePopup::Options& options) {
    const float usedTextHeight = options.text.empty() ? 0 : textHeight;
    // Four items with a text need 172 + 44 + 496 = 712 points; five would need 836 and are cut to
    // 760, so the list has to scroll.
    return {580, std::min(otherHeight + usedTextHeight + rowHeight * float(options.items.size()), maxHeight)};
}

}  // namespace

ItemChoicePopup::ItemChoicePopup(Options options)
    : Popup({.layout = "public/choose", .panelSize = sizeFor(options), .closesOnTapOutside = false}) {
    ui.setText("titleLabel", options.title);
    ui.setText("textLabel", options.text);
    // The options are captured by copy, because rows are also filled after the constructor and its
    // parameter are gone.
    const auto fillRow = [=, this](Ui& row, int itemIndex) {
        const std::size_t index = std::size_t(itemIndex);
        const ItemStack& item = options.items[index];
        row.setIcon("iconSprite", item, {.count = item.count, .hasGlow = options.iconsGlow});
        row.setText("nameLabel", item.name(), item.color());
        // The list of overrides may be shorter than the items; the remaining rows show the item's
        // own description.
        row.setText("descLabel", index < options.descriptionOverrides.size() ? options.descriptionOverrides[index]
                                                                             : item.description());
        row.setPicture("checkSprite", itemIndex == chosenIndex_ ? "radio/on" : "radio/off");
    };
    const auto selectItem = [this](int itemIndex) {
        chosenIndex_ = itemIndex;
        list_.refresh();
    };
    const auto itemIndexes = [count = int(options.items.size())] {
        List<int> indexes;
        for (int itemIndex = 0; itemIndex < count; ++itemIndex) indexes.push_back(itemIndex);
        return indexes;
    };
    list_.attachTo(ui["choiceView"],
                   {.records = itemIndexes,
                    .layout = "public/pick_row",
                    .fillRow = fillRow,
                    .onPartTap = {{"iconSprite", [items = options.items](
                                                     int itemIndex) { showItemInfo(items[std::size_t(itemIndex)]); }}},
                    .onRowTap = selectItem});
    onTap("confirmBtn", [this, onChosen = options.onChosen] {
        // A negative index means that no row has been tapped yet; the popup then stays open.
        if (chosenIndex_ < 0) return showToast(tr("@xuanzeduihuan"));
        notifyOpener(onChosen, chosenIndex_);
        close();
    });
}
