#include "ui/PrizesBox.h"

#include "ui/RewardView.h"
#include "ui/RowList.h"

namespace {
constexpr std::size_t inStrip = 4;  // more of them stand in lines
}

PrizesBox::PrizesBox(const Options& options) : Popup({.layout = "public/prizes"}) {
    if (!options.title.empty()) ui.text("titleLabel", options.title);
    ui.text("headingLabel", options.heading);
    const bool many =
        std::ranges::any_of(options.places, [](const Place& place) { return place.prizes.size() > inStrip; });
    const auto bind = [many](Ui& row, const Place& place) {
        row.text("titleLabel", place.title);
        auto& rewards = row.get<RewardView>("rewards");
        rewards.set(place.prizes);
        if (many) rewards.setSize({rewards.size().width, rewards.content().size().height});
    };
    RowList<Place> rows;
    rows.open(ui["listView"], {.rows = [places = options.places] { return places; },
                               .layout = many ? "public/prizes_many" : "public/prizes_row",
                               .bind = bind});
}
