/*
 * Shows a list of rewards of which one can be marked, and reports its place on confirmation. The
 * box is sized by the number of things before the list is filled, and `chosen_` links taps, radio
 * pictures and the confirm button.
 */
#include "ui/ChooseBox.h"

#include "data/Texts.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Toast.h"

namespace {

constexpr float eachRow = 124, aroundRows = 172, textHeight = 44, highest = 760;

Size sizeFor(const ChooseBox::Options& options) {
    const float text = options.text.empty() ? 0 : textHeight;
    // Three things with a text need 172 + 44 + 372 = 588; five would need 836 and are cut to 760.
    return {580, std::min(aroundRows + text + eachRow * float(options.things.size()), highest)};
}

}  // namespace

ChooseBox::ChooseBox(Options options)
    : Popup({.layout = "public/choose", .size = sizeFor(options), .closesOnShade = false}) {
    ui.text("titleLabel", options.title);
    ui.text("textLabel", options.text);
    // The copied options live on in this function after the constructor's argument is gone.
    const auto bind = [=, this](Ui& row, int place) {
        const std::size_t at = std::size_t(place);
        const Reward& thing = options.things[at];
        row.icon("iconSprite", thing, {.count = thing.count, .glow = options.glow});
        row.text("nameLabel", thing.name(), thing.color());
        row.text("descLabel", at < options.notes.size() ? options.notes[at] : thing.describe());
        row.picture("checkSprite", place == chosen_ ? "radio/on" : "radio/off");
    };
    const auto choose = [this](int place) {
        // This must precede the refresh, because `bind` compares each place with `chosen_`.
        chosen_ = place;
        list_.refresh();
    };
    const auto places = [count = int(options.things.size())] {
        List<int> all;
        for (int place = 0; place < count; ++place) all.push_back(place);
        return all;
    };
    list_.open(
        ui["choiceView"],
        {.rows = places,
         .layout = "public/pick_row",
         .bind = bind,
         .touch = {{"iconSprite", [things = options.things](int place) { showInfo(things[std::size_t(place)]); }}},
         .tap = choose});
    onTap("confirmBtn", [this, done = options.done] {
        // Until a row is tapped, `chosen_` is -1, and the box stays open.
        if (chosen_ < 0) return toast(tr("@xuanzeduihuan"));
        tell(done, chosen_);
        close();
    });
}
