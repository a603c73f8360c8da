/*
 * Shows one way of gathering at a time, with its picture, name, explanation and the spirits it can
 * bring. The list computes its rows from way_, so turnTo stores the new way before it refreshes
 * the list.
 */
#include "game/Spirit/SpiritGuide.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Element.h"
#include "game/Spirit/SpiritRows.h"
#include "ui/ItemInfo.h"
#include "ui/RichText.h"
#include "ui/Sections.h"

namespace {

constexpr float highest = 860;

// The best first.
List<Thing> spiritsOf(const Value& way) {
    List<Thing> all;
    const Value qualities = way["arr_quality"];
    // A way names its spirits by quality alone: with 2 and 3 in arr_quality, it lists the items of
    // the spirit type that have one of these qualities.
    for (const Value& row : table("data_item_item").rows())
        if (row["type"].toInt() == int(ITEM_TYPE::zhenqi) && qualities.holds(row["quality"].toInt()))
            all.push_back(Thing::item(row["id"].toInt()));
    // Spirits of equal quality keep their order from the item table.
    std::ranges::stable_sort(all, std::greater(), &Thing::quality);
    return all;
}

}  // namespace

SpiritGuide::SpiritGuide(Options) : Popup({.layout = "spirit/guide", .size = popupSize(highest)}) {
    const Table& ways = table("data_juyuan_juyuan");
    ui.each("tab", 1, ways.size(),
            [&](Node& tab, int way) { static_cast<Button&>(tab).setTitle(ways.find(way)["name"].toString()); });
    spirits_.open(ui["listView"], {.rows = [this] { return spiritsOf(table("data_juyuan_juyuan").find(way_)); },
                                   .layout = "spirit/cell",
                                   .bind = [](Ui& cell, const Thing& spirit) { bindSpiritCell(cell, spirit, ""); },
                                   .tap = [](const Thing& spirit) { showInfo(spirit); },
                                   .columns = 3,
                                   .arrows = true});
    // Tabs count from 0 and ways from 1, so the first tab turns to way 1.
    tabs({"tab1", "tab2", "tab3", "tab4", "tab5"}, [this](int tab) { turnTo(tab + 1); });
    turnTo(1);
}

void SpiritGuide::turnTo(int way) {
    way_ = way;
    const Value row = table("data_juyuan_juyuan").find(way);
    ui.picture("iconImageSprite", fmt::format("spirit_p_{}.png", way));
    ui.text("nameLabel", row["name"].toString(), qualityColor(way));
    ui.get<RichText>("spiritDescLabel").setWords(markup(row["explain"].toString()));
    spirits_.refresh(Keep::Top);
}
