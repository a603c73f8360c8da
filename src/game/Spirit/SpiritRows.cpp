/*
 * Fills the rows and cells that show spirits in lists; the cell for an owned spirit is the general
 * one with the level as its count text.
 */
#include "game/Spirit/SpiritRows.h"

#include "data/Texts.h"
#include "game/Spirit/SpiritGrowth.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

void fillSpiritRow(Ui& row, const OwnedItem& spirit) {
    row.setIcon("iconSprite", spirit);
    row.setText("itemNameLabel", spirit.name(), spirit.color());
    row.setText("lvLabel", levelText(spirit.level));
    row.get<Stars>("stars").setCount(spirit.quality());
    row.setText("propLabel", fmt::format("{}", fmt::join(spiritPropertyTexts(spirit), "　")));
    // The label is set in both cases, so that a row filled again for an unworn spirit loses the
    // earlier hero's name.
    row.setText("equipHeroName",
                spirit.wearerCardId > 0 ? tr("@zhuangbeiyu") + Item::hero(spirit.wearerCardId).name() : "");
    // Food pills have no properties to raise, so they get no button.
    row.setVisible("upgradeBtn", !isFoodPill(spirit));
    // The grey button still works, so that a tap shows the reason.
    row["upgradeBtn"].setGreyscale(spirit.level >= spiritLevels.maxLevel());
}

void fillSpiritCell(Ui& cell, const Item& spirit, const std::string& countText, bool isChosen) {
    cell.setIcon("iconSprite", spirit, {.countTextOverride = countText, .showsName = true});
    cell.setVisible("checkSprite", isChosen);
}

void fillSpiritCell(Ui& cell, const OwnedItem& spirit, bool isChosen) {
    fillSpiritCell(cell, spirit, std::to_string(spirit.level), isChosen);
}
