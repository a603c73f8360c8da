/*
 * Lets the player pick a count and confirm it, with an optional note and price that follow the
 * count. The stepper owns the number and calls `onCountChanged`, which updates the labels and the
 * confirm button. Confirming reads the number again, checks the price if there is one, and only
 * then tells the opener.
 */
#include "ui/CountPopup.h"

#include "data/NoticeNames.h"
#include "data/Texts.h"
#include "engine/Palette.h"
#include "ui/CountStepper.h"
#include "ui/Spending.h"

namespace {

RichString priceText(const Price& price, int count) {
    std::string riseText;
    if (price.increasePerPurchase > 0 && price.maxIncreases == Price::unlimitedIncreases)
        riseText = tr("@PriceRises", price.increasePerPurchase);
    if (price.increasePerPurchase > 0 && price.maxIncreases != Price::unlimitedIncreases)
        riseText = tr("@PriceRisesUpTo", price.increasePerPurchase,
                      price.basePrice + price.increasePerPurchase * price.maxIncreases);
    return {TextRun::image(currencyPictureName(price.currency)),
            {" " + groupedDigits(price.totalForNext(count)),
             paletteColor(price.asSinglePurchase(count).hasNoKnownShortage() ? "gold" : "bad")},
            {riseText.empty() ? "" : "\n" + riseText, paletteColor("note"), 20}};
}

}  // namespace

CountPopup::CountPopup(Options options) : Popup({.layout = "public/count_box", .closesOnTapOutside = false}) {
    ui.setText("titleLabel", options.title);
    ui.get<RichText>("textLabel").setText(std::move(options.text));
    auto& stepper = ui.get<CountStepper>("stepper");
    const auto onCountChanged = [this, noteFor = std::move(options.noteFor), price = options.price](int count) {
        if (noteFor) ui.get<RichText>("noteLabel").setText(noteFor(count));
        if (price) ui.get<RichText>("costLabel").setText(priceText(*price, count));
        // The stepper reports 0 if `maxCount` is 0, and then there is nothing to confirm.
        ui.setEnabled("confirmBtn", count > 0);
    };
    // `configure` already calls `onCountChanged` once, which fills the labels and sets the button
    // before the first tap.
    stepper.configure({.maxCount = options.maxCount,
                       .maxReachedMessageOverride = std::move(options.maxReachedMessageOverride),
                       .onInitialOrNewCount = onCountChanged});
    // The price and the maximum may have changed.
    onNotice(NoticeKey::offersChanged, [this] { close(); });
    onTap("cancelBtn", [this] { close(); }, {.soundName = sfx::close});
    onTap("confirmBtn", [this, &stepper, price = options.price, closesOnConfirm = options.closesOnConfirm,
                         onConfirmed = std::move(options.onConfirmed)] {
        const int count = stepper.count();
        if (price && !checkAffordable(price->asSinglePurchase(count))) return;
        notifyOpener(onConfirmed, count);
        if (closesOnConfirm) close();
    });
}
