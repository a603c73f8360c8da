/*
 * Keeps a working copy of the choice, which taps change and the rows read to draw their check
 * marks. After each change the sum and the rows are drawn anew. The opener learns of the choice
 * only through `submitChoice`, so leaving without it changes nothing there.
 */
#include "game/Owned/ItemPickerPopup.h"

#include "data/Texts.h"
#include "ui/PopupSize.h"
#include "ui/Toast.h"

namespace {
constexpr float maxHeight = 820;
}

ItemPickerPopup::ItemPickerPopup(Options options)
    : Popup({.layout = "public/pick", .panelSize = popupSizeForHeight(maxHeight), .closesOnTapOutside = false}),
      options_(std::move(options)),
      chosenIds_(options_.chosenIds) {
    ui.setText("titleLabel", options_.title);
    const auto fillRow = [this](Ui& row, const SaleOrFoodItem& item) {
        options_.fillRow(row, item);
        const bool isChosen = std::ranges::count(chosenIds_, item.instanceOrItemId) > 0;
        row.setPicture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
    };
    list_.attachTo(ui["listView"], {.records = [this] { return options_.items; },
                                    .layout = "public/pick_row",
                                    .fillRow = fillRow,
                                    .onRowTap = [this](const SaleOrFoodItem& item) { toggleItem(item); },
                                    .emptyText = tr("@NothingHere")});
    onTap("confirmBtn", [this] { submitChoice(); });
    refresh();
}

void ItemPickerPopup::toggleItem(const SaleOrFoodItem& item) {
    // Erasing first means that a chosen item can be taken out even at a limit. The total is tested
    // before adding, so the last item may overshoot: with 100 sufficient and 90 chosen, an item
    // worth 30 is still accepted, and the next one is refused.
    if (!std::erase(chosenIds_, item.instanceOrItemId)) {
        if (chosenIds_.size() >= options_.maxCount) return showToast(options_.maxReachedMessage);
        if (chosenTotalValue() >= options_.sufficientTotalValue) return showToast(options_.sufficientMessage);
        chosenIds_.push_back(item.instanceOrItemId);
    }
    refresh();
}

long long ItemPickerPopup::chosenTotalValue() const {
    long long sum = 0;
    // Chosen ids that are not among the offered items add nothing here, though they count towards
    // `maxCount`.
    for (const SaleOrFoodItem& item : options_.items)
        if (std::ranges::count(chosenIds_, item.instanceOrItemId)) sum += item.unitSilverOrExperience;
    return sum;
}

void ItemPickerPopup::refresh() {
    const std::size_t count = chosenIds_.size();
    ui.setText("sumLabel", options_.sumTextOverride
                               ? options_.sumTextOverride(int(count), chosenTotalValue())
                               : fmt::format("{}{}/{}　{}", options_.countPrefix, count, options_.maxCount,
                                             tr("@ExpAdd", chosenTotalValue())));
    list_.refresh();
}

void ItemPickerPopup::goBack() {
    if (options_.submitsChoiceOnClose)
        submitChoice();
    else
        close();
}

void ItemPickerPopup::submitChoice() {
    // An empty choice is passed on too, so the opener can clear its own.
    notifyOpener(options_.onChosen, chosenIds_);
    close();
}
