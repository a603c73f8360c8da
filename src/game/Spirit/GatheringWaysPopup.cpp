/*
 * Explains one way of gathering at a time, with its picture, name, description and the spirits it
 * can bring. Tapping a tab leads to `showWay`, which stores the number of the way and refreshes
 * the list; the list then reads that number to collect its spirits from the item table.
 */
#include "game/Spirit/GatheringWaysPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Palette.h"
#include "game/Spirit/SpiritRows.h"
#include "ui/ItemInfo.h"
#include "ui/PopupSize.h"
#include "ui/RichText.h"

namespace {

constexpr float maxHeight = 860;

// Lists the best spirits first.
List<Item> spiritsFrom(const Json& wayRow) {
    List<Item> spirits;
    const Json qualities = wayRow["arr_quality"];
    for (const Json& row : table("data_item_item").rows())
        if (row["type"].toInt() == int(ItemKind::Spirit) && qualities.containsNumber(row["quality"].toInt()))
            spirits.push_back(Item::fromItemTable(row["id"].toInt()));
    // The sort is stable, so spirits of the same quality stay in the order of the table.
    std::ranges::stable_sort(spirits, std::greater(), &Item::quality);
    return spirits;
}

}  // namespace

GatheringWaysPopup::GatheringWaysPopup()
    : Popup({.layout = "spirit/guide", .panelSize = popupSizeForHeight(maxHeight)}) {
    const Table& ways = table("data_juyuan_juyuan");
    // Rows are looked up by tab number, so the ways have to be numbered from 1 without gaps.
    ui.forEach("tab", 1, ways.size(),
               [&](Node& tab, int way) { static_cast<Button&>(tab).setTitle(ways.find(way)["name"].toString()); });
    spiritsOfShownWay_.attachTo(
        ui["listView"], {.records = [this] { return spiritsFrom(table("data_juyuan_juyuan").find(shownWayNumber_)); },
                         .layout = "spirit/cell",
                         .fillRow = [](Ui& cell, const Item& spirit) { fillSpiritCell(cell, spirit, ""); },
                         .onRowTap = [](const Item& spirit) { showItemInfo(spirit); },
                         .columnCount = 3,
                         .hasArrows = true});
    // Tabs count from 0 and ways from 1. A sixth way would also need its tab in this list.
    setUpTabs({"tab1", "tab2", "tab3", "tab4", "tab5"}, [this](int tab) { showWay(tab + 1); });
    showWay(1);
}

void GatheringWaysPopup::showWay(int wayNumber) {
    // The number has to be set before the list is refreshed at the end.
    shownWayNumber_ = wayNumber;
    const Json row = table("data_juyuan_juyuan").find(wayNumber);
    ui.setPicture("iconImageSprite", fmt::format("spirit_p_{}.png", wayNumber));
    // The number of the way also serves as the quality that colours its name.
    ui.setText("nameLabel", row["name"].toString(), qualityColor(wayNumber));
    ui.get<RichText>("spiritDescLabel").setText(parseMarkup(row["explain"].toString()));
    spiritsOfShownWay_.refresh(ScrollReset::ToStart);
}
