/*
 * Shows the heroes of one group in lines of five and reports the one touched. A tab changes
 * group_, and the refresh that follows builds the lines again through lines(). choose() closes the
 * scene before it calls back.
 */
#include "game/Favour/FavourGallery.h"

#include "data/Texts.h"
#include "ui/ItemIcon.h"

namespace {
constexpr std::size_t inLine = 5;
}

FavourGallery::FavourGallery(Favour::Group group, std::function<void(int)> chosen)
    : BaseScene({.content = "favour/gallery"}), group_(group), chosen_(std::move(chosen)) {
    ui.text("allLoveLabel", std::to_string(favours().total()));
    // The last line may be short, so cells past its end are hidden and skipped before line[i] is
    // read.
    const auto bind = [](Ui& row, const Line& line) {
        for (std::size_t i = 0; i < inLine; ++i) {
            const std::string number = std::to_string(i + 1);
            row.show("headIcon_" + number, i < line.size());
            if (i >= line.size()) continue;
            row.icon("iconSprite_" + number, line[i].hero());
            row.text("loveLabel_" + number, std::to_string(line[i].level));
            row.text("heroNameLabel_" + number, line[i].hero().name(), line[i].hero().color());
        }
    };
    RowList<Line>::Rows rows{.rows = [this] { return lines(); }, .layout = "favour/heads", .bind = bind};
    // Part names count from 1 and indices from 0, so headIcon_1 picks line[0].
    for (std::size_t i = 0; i < inLine; ++i)
        rows.touch.emplace_back(fmt::format("headIcon_{}", i + 1),
                                [this, i](const Line& line) { choose(line[i].card); });
    rows.empty = tr("@NothingHere");
    list_.open(ui["scrollListView"], std::move(rows));
    tabs(
        {"tab1", "tab2", "tab3"},
        [this](int tab) {
            // Tabs count from 0 and groups from 1. again() passes group_ on, so a rebuilt scene
            // opens on the same tab.
            group_ = Favour::Group(tab + 1);
            list_.refresh(Keep::Top);
        },
        int(group) - 1);
    list_.refresh();
}

List<FavourGallery::Line> FavourGallery::lines() const {
    List<Line> all;
    for (const Favour& favour : favours().of(group_)) {
        // Opens a new line at the start and after each full one, so 12 heroes give lines of 5, 5
        // and 2, and none gives an empty list.
        if (all.empty() || all.back().size() == inLine) all.emplace_back();
        all.back().push_back(favour);
    }
    return all;
}

void FavourGallery::choose(int card) {
    const auto chosen = chosen_;  // this scene ends with the next line
    stage().pop(*this);
    if (chosen) chosen(card);
}
