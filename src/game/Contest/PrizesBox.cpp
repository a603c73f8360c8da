/*
 * Fills a popup with a heading and one row per place, each with its title and rewards.
 */
#include "game/Contest/PrizesBox.h"

#include "ui/RewardView.h"
#include "ui/RowList.h"

PrizesBox::PrizesBox(const Options& options) : Popup({.layout = "contest/prizes"}) {
    ui.text("headingLabel", options.heading);
    const auto bind = [](Ui& row, const Place& place) {
        row.text("titleLabel", place.title);
        row.get<RewardView>("rewards").set(place.prizes);
    };
    RowList<Place> rows;
    // The row source owns a copy of the places, independent of the caller's options.
    rows.open(ui["listView"],
              {.rows = [places = options.places] { return places; }, .layout = "contest/prizes_row", .bind = bind});
}
