/*
 * Lists places with their prizes, one row each, in a popup whose height follows the number of
 * places. Before the list is opened, the place with the most prizes settles which row layout all
 * of them use.
 */
#include "ui/PrizesBox.h"

#include "data/Texts.h"
#include "ui/RewardView.h"
#include "ui/RowList.h"
#include "ui/Sections.h"

namespace {

constexpr std::size_t inStrip = 3;  // more of them stand in lines

// As high as all places, if the screen allows it.
Size sizeFor(std::size_t places) {
    constexpr float usual = 800, place = 160, around = 138;
    // Up to 4 places fit the usual height, as 138 + 640 = 778 is below 800, while 5 places ask for
    // 938. The screen's limit is applied last, so it wins even over the usual height.
    return {0, std::min(tallPopup().height, std::max(usual, around + place * float(places)))};
}

}  // namespace

PrizesBox::PrizesBox(const Options& options)
    : Popup({.layout = "public/prizes", .size = sizeFor(options.places.size())}) {
    if (!options.title.empty()) ui.text("titleLabel", options.title);
    ui.text("headingLabel", options.heading);
    // A single place with more than three prizes switches every row to the layout with lines,
    // since the list takes one layout for all.
    const bool many =
        std::ranges::any_of(options.places, [](const Place& place) { return place.prizes.size() > inStrip; });
    const auto bind = [many](Ui& row, const Place& place) {
        row.text("titleLabel", place.title);
        auto& rewards = row.get<RewardView>("rewards");
        rewards.set(place.prizes);
        // The content has its height only after the prizes are set, so the view is resized
        // afterwards.
        if (many) rewards.setSize({rewards.size().width, rewards.content().size().height});
    };
    RowList<Place> rows;
    rows.open(ui["listView"], {.rows = [places = options.places] { return places; },
                               .layout = many ? "public/prizes_many" : "public/prizes_row",
                               .bind = bind,
                               .empty = tr("@NothingHere")});
}
