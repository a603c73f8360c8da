/*
 * Lets the player pick a hero from one of three groups. heroRows() cuts the current group into
 * rows of five, fillRow draws them, and a tap leads to chooseHeroAndClose(). The group lives in
 * group_, which the tabs change before they refresh the list.
 */
#include "game/Favour/FavourHeroPickerScene.h"

#include "data/Texts.h"
#include "ui/ItemIcon.h"

namespace {
// Has to match the numbered headIcon_ parts of the row layout.
constexpr std::size_t heroesPerRow = 5;
}

FavourHeroPickerScene::FavourHeroPickerScene(Favour::Group group, std::function<void(int)> onChosen)
    : BaseScene({.contentLayout = "favour/gallery"}), group_(group), onChosen_(std::move(onChosen)) {
    ui.setText("allLoveLabel", std::to_string(favours().totalLevels()));
    const auto fillRow = [](Ui& row, const HeroRow& heroRow) {
        for (std::size_t i = 0; i < heroesPerRow; ++i) {
            const std::string number = std::to_string(i + 1);
            // Cells are reused for rows of different length, so visibility is set both ways before
            // the missing heroes are skipped.
            row.setVisible("headIcon_" + number, i < heroRow.size());
            if (i >= heroRow.size()) continue;
            row.setIcon("iconSprite_" + number, heroRow[i].hero());
            row.setText("loveLabel_" + number, std::to_string(heroRow[i].level));
            row.setText("heroNameLabel_" + number, heroRow[i].hero().name(), heroRow[i].hero().color());
        }
    };
    RowList<HeroRow>::Options rows{
        .records = [this] { return heroRows(); }, .layout = "favour/heads", .fillRow = fillRow};
    // The captured index is from 0 while the part name is from 1: headIcon_5 reads heroRow[4].
    for (std::size_t i = 0; i < heroesPerRow; ++i)
        rows.onPartTap.emplace_back(fmt::format("headIcon_{}", i + 1),
                                    [this, i](const HeroRow& heroRow) { chooseHeroAndClose(heroRow[i].heroId); });
    rows.emptyText = tr("@NothingHere");
    list_.attachTo(ui["scrollListView"], std::move(rows));
    setUpTabs(
        {"tab1", "tab2", "tab3"},
        [this](int tab) {
            group_ = Favour::Group(tab + 1);
            // Another group is another list, so scrolling starts over.
            list_.refresh(ScrollReset::ToStart);
        },
        int(group) - 1);
    list_.refresh();
}

List<FavourHeroPickerScene::HeroRow> FavourHeroPickerScene::heroRows() const {
    List<HeroRow> all;
    for (const Favour& favour : favours().favoursOf(group_)) {
        // A row is added only when a hero needs it, so exactly 10 heroes make two rows and no
        // empty third.
        if (all.empty() || all.back().size() == heroesPerRow) all.emplace_back();
        all.back().push_back(favour);
    }
    return all;
}

// After the pop only the parameter and the local copy may be used, not members. The callback thus
// runs with this scene already closed.
void FavourHeroPickerScene::chooseHeroAndClose(int heroId) {
    const auto onChosen = onChosen_;  // `pop` deletes this scene.
    scenes().pop(*this);
    if (onChosen) onChosen(heroId);
}
