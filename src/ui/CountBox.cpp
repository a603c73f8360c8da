/*
 * Connects a stepper with the labels and the confirm button of a popup that asks for a count. Each
 * reported count rewrites the note and the cost and decides whether confirming is possible. On
 * confirmation the count is read from the stepper, checked against the price and handed to `done`.
 */
#include "ui/CountBox.h"

#include "data/Texts.h"
#include "engine/Element.h"
#include "ui/CountStepper.h"
#include "ui/Paying.h"

namespace {

Words priceOf(const Price& price, int count) {
    std::string rises;
    if (price.rise > 0 && price.rises == Price::always) rises = tr("@PriceRises", price.rise);
    // The highest price is the first one plus all rises: 50 with 5 rises of 10 gives 100.
    if (price.rise > 0 && price.rises != Price::always)
        rises = tr("@PriceRisesUpTo", price.rise, price.first + price.rise * price.rises);
    return {Piece::image(pictureOf(price.currency)),
            {fmt::format(" {}", fmt::group_digits(price.of(count))),
             palette(price.together(count).enough() ? "gold" : "bad")},
            {rises.empty() ? "" : "\n" + rises, palette("note"), 20}};
}

}  // namespace

CountBox::CountBox(Options options) : Popup({.layout = "public/count_box", .closesOnShade = false}) {
    ui.text("titleLabel", options.title);
    ui.get<RichText>("textLabel").setWords(std::move(options.text));
    auto& stepper = ui.get<CountStepper>("stepper");
    const auto changed = [this, note = std::move(options.note), price = options.price](int count) {
        if (note) ui.get<RichText>("noteLabel").setWords(note(count));
        if (price) ui.get<RichText>("costLabel").setWords(priceOf(*price, count));
        // A count of 0 leaves nothing to confirm.
        ui.enable("confirmBtn", count > 0);
    };
    stepper.open({.most = options.most, .full = std::move(options.full), .changed = changed});
    on(offersChanged, [this] { close(); });  // how many there are, and for how much, may be another by now
    onTap("cancelBtn", [this] { close(); }, {.sound = sfx::close});
    onTap("confirmBtn",
          [this, &stepper, price = options.price, closes = options.closes, done = std::move(options.done)] {
              const int count = stepper.count();
              // Returning here skips both `done` and closing, so the player can choose a smaller
              // count.
              if (price && !mayPay(price->together(count))) return;
              tell(done, count);
              if (closes) close();
          });
}
