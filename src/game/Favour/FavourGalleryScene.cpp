/*
 * Presents a group of heroes, five to a line, and hands the id of the tapped one to a callback.
 * Tabs switch group_ and refresh the list, which asks heroLines() for its records. The scene is
 * popped before the callback runs.
 */
#include "game/Favour/FavourGalleryScene.h"

#include "data/Texts.h"
#include "ui/ItemIcon.h"

namespace {
constexpr std::size_t inLine = 5;
}

FavourGalleryScene::FavourGalleryScene(Favour::Group group, std::function<void(int)> chosen)
    : BaseScene({.contentLayout = "favour/gallery"}), group_(group), onChosen_(std::move(chosen)) {
    ui.setText("allLoveLabel", std::to_string(favours().totalLevels()));
    const auto bind = [](Ui& row, const HeroLine& line) {
        for (std::size_t i = 0; i < inLine; ++i) {
            const std::string number = std::to_string(i + 1);
            // A line with 2 heroes shows cells 1 and 2 and hides 3 to 5, whose indices do not
            // exist.
            row.setVisible("headIcon_" + number, i < line.size());
            if (i >= line.size()) continue;
            row.setIcon("iconSprite_" + number, line[i].hero());
            row.setText("loveLabel_" + number, std::to_string(line[i].level));
            row.setText("heroNameLabel_" + number, line[i].hero().name(), line[i].hero().color());
        }
    };
    RowList<HeroLine>::Options rows{
        .records = [this] { return heroLines(); }, .layout = "favour/heads", .fillRow = bind};
    // A handler is added for each cell, with its index captured by value. It reads the line
    // without a bounds check, so it counts on unused cells being hidden.
    for (std::size_t i = 0; i < inLine; ++i)
        rows.onPartTap.emplace_back(fmt::format("headIcon_{}", i + 1),
                                    [this, i](const HeroLine& line) { chooseHero(line[i].heroId); });
    rows.emptyText = tr("@NothingHere");
    list_.attachTo(ui["scrollListView"], std::move(rows));
    tabs(
        {"tab1", "tab2", "tab3"},
        [this](int tab) {
            // The first tab is group 1, hence the + 1 here and the - 1 for the starting tab.
            group_ = Favour::Group(tab + 1);
            list_.refresh(ScrollReset::ToStart);
        },
        int(group) - 1);
    list_.refresh();
}

List<FavourGalleryScene::HeroLine> FavourGalleryScene::heroLines() const {
    List<HeroLine> all;
    for (const Favour& favour : favours().favoursOf(group_)) {
        // The empty check must come first, because back() needs an element. Seven heroes give
        // lines of 5 and 2.
        if (all.empty() || all.back().size() == inLine) all.emplace_back();
        all.back().push_back(favour);
    }
    return all;
}

// The id is passed by value, so it outlives the line it was read from. An empty callback just
// closes the scene.
void FavourGalleryScene::chooseHero(int heroId) {
    const auto chosen = onChosen_;  // `pop` deletes this scene.
    scenes().pop(*this);
    if (chosen) chosen(heroId);
}
