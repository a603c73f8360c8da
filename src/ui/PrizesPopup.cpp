/*
 * Shows groups of prizes as rows of a list. The constructor first inspects all groups to choose a
 * common row layout, then gives the list a function for the records and one that fills a row. Both
 * functions own what they need, so the list doesn't depend on the options passed in.
 */
#include "ui/PrizesPopup.h"

#include "data/Texts.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"
#include "ui/RowList.h"

namespace {

// More prizes are arranged in several lines.
constexpr std::size_t maxPrizesInStrip = 3;

Size sizeFor(std::size_t groupCount) {
    constexpr float minHeight = 800, groupHeight = 160, otherHeight = 138;
    // 10 groups ask for 138 + 1600 = 1738 and are cut to tallPopupHeight(), which is at most 1200;
    // the rest has to be scrolled. The minimum of 800 also yields to a low screen.
    return {0, std::min(tallPopupHeight(), std::max(minHeight, otherHeight + groupHeight * float(groupCount)))};
}

}  // namespace

PrizesPopup::PrizesPopup(const Options& options)
    : Popup({.layout = "public/prizes", .panelSize = sizeFor(options.groups.size())}) {
    if (!options.title.empty()) ui.setText("titleLabel", options.title);
    ui.setText("headingLabel", options.heading);
    const bool hasManyPrizes = std::ranges::any_of(
        options.groups, [](const PrizeGroup& group) { return group.prizes.size() > maxPrizesInStrip; });
    const auto fillRow = [hasManyPrizes](Ui& row, const PrizeGroup& group) {
        row.setText("titleLabel", group.title);
        auto& rewards = row.get<RewardsView>("rewards");
        rewards.setRewards(group.prizes);
        // Rows with several lines take the height of their content, which is known only after
        // setRewards(). In the strip layout the view keeps its size.
        if (hasManyPrizes) rewards.setSize({rewards.size().width, rewards.content().size().height});
    };
    RowList<PrizeGroup> rows;
    // The groups are copied because options is only a reference, which may be gone when the list
    // asks for its records.
    rows.attachTo(ui["listView"], {.records = [groups = options.groups] { return groups; },
                                   .layout = hasManyPrizes ? "public/prizes_many" : "public/prizes_row",
                                   .fillRow = fillRow,
                                   .emptyText = tr("@NothingHere")});
}
