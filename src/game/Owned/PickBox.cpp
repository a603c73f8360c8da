/*
 * Shows a list of things with checkboxes and hands the IDs of the picked ones to the caller. A tap
 * runs choose, which changes options_.chosen, and refresh then redraws the rows and the sum line
 * from it. The confirm button reports the choice through answer, and so does going back, unless
 * only a confirmed choice counts.
 */
#include "game/Owned/PickBox.h"

#include "data/Texts.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {
constexpr float highest = 820;
}

PickBox::PickBox(Options options)
    : Popup({.layout = "public/pick", .size = popupSize(highest), .closesOnShade = false}),
      options_(std::move(options)) {
    ui.text("titleLabel", options_.title);
    const auto bind = [this](Ui& row, const Ware& thing) {
        options_.bind(row, thing);
        const bool isChosen = std::ranges::count(options_.chosen, thing.object) > 0;
        row.picture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
    };
    list_.open(ui["listView"], {.rows = [this] { return options_.things; },
                                .layout = "public/pick_row",
                                .bind = bind,
                                .tap = [this](const Ware& thing) { choose(thing); },
                                .empty = tr("@NothingHere")});
    onTap("confirmBtn", [this] { answer(); });
    refresh();
}

void PickBox::choose(const Ware& thing) {
    // A tap on a chosen thing only removes it, so the two limits apply to additions alone. The
    // worth is tested before the new thing is added: with enough at 100 and 90 chosen, a thing
    // worth 50 is still accepted, and only the next one is refused.
    if (!std::erase(options_.chosen, thing.object)) {
        if (options_.chosen.size() >= options_.most) return toast(options_.full);
        if (worth() >= options_.enough) return toast(options_.satisfied);
        options_.chosen.push_back(thing.object);
    }
    refresh();
}

long long PickBox::worth() const {
    long long sum = 0;
    // Chosen IDs that are not among the things add nothing here, although they count towards most.
    for (const Ware& thing : options_.things)
        if (std::ranges::count(options_.chosen, thing.object)) sum += thing.price;
    return sum;
}

void PickBox::refresh() {
    const std::size_t count = options_.chosen.size();
    ui.text("sumLabel", options_.summed ? options_.summed(int(count), worth())
                                        : fmt::format("{}{}/{}　{}", options_.counted, count, options_.most,
                                                      tr("@ExpAdd", worth())));
    list_.refresh();
}

void PickBox::back() {
    options_.onlyConfirmed ? close() : answer();
}

void PickBox::answer() {
    tell(options_.done, options_.chosen);
    close();
}
