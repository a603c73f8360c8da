#include "game/Spirit/SpiritRows.h"

#include "data/Texts.h"
#include "game/Spirit/SpiritGrowth.h"
#include "ui/ItemIcon.h"
#include "ui/Stars.h"

void bindSpiritRow(Ui& row, const Owned& spirit) {
    row.icon("iconSprite", spirit);
    row.text("itemNameLabel", spirit.name(), spirit.color());
    row.text("lvLabel", levelText(spirit.level));
    row.get<Stars>("stars").set(spirit.quality());
    row.text("propLabel", fmt::format("{}", fmt::join(spiritLines(spirit), "　")));
    row.text("equipHeroName", spirit.wearer > 0 ? tr("@zhuangbeiyu") + Thing::hero(spirit.wearer).name() : "");
    row.show("upgradeBtn", !isFood(spirit));
    row["upgradeBtn"].setGrey(spirit.level >= spiritLevels.highest());  // a tap still tells why
}

void bindSpiritCell(Ui& cell, const Thing& spirit, const std::string& note, bool chosen) {
    cell.icon("iconSprite", spirit, {.note = note, .name = true});
    cell.show("checkSprite", chosen);
}

void bindSpiritCell(Ui& cell, const Owned& spirit, bool chosen) {
    bindSpiritCell(cell, spirit, std::to_string(spirit.level), chosen);
}
