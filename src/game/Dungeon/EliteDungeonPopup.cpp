/*
 * Fills the popup from the dungeon's table row alone and opens the battle screen with the
 * dungeon's id. Lock and tries are not checked here, so the caller must do that before opening it,
 * as `DungeonsScene` does.
 */
#include "game/Dungeon/EliteDungeonPopup.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "game/Core/Navigator.h"
#include "ui/ItemIcon.h"
#include "ui/RewardsView.h"

EliteDungeonPopup::EliteDungeonPopup(int dungeonId) : Popup({.layout = "dungeon/elite"}) {
    const Json row = table("data_jingyingfuben_jingyingfuben").find(dungeonId);
    ui.setText("titleLabel", row["name"].toString());
    ui.setPicture("bannerSprite", fmt::format("ui/ui_jingying_fb/{}.png", row["icon"].toString()));
    ui.setPicture("bossSprite", bossPictureName(row["boss"].toString(), 3));
    ui.setText("silverLabel", abbreviateAboveFiveDigits(row["silver"].toLong()));
    ui.setText("soulLabel", abbreviateAboveFiveDigits(row["xiahun"].toLong()));
    const Json powers = row["arr_fight"];  // There is one value for each wave.
    // The recommended power is that of the last wave: with 3 waves, the value at index 2.
    ui.setText("powerLabel", abbreviateAboveFiveDigits(powers[std::ptrdiff_t(powers.listSize()) - 1].toLong()));
    List<ItemStack> drops;
    // The table gives just item ids for the drops, so each stack is made without an amount.
    for (const Json& id : row["arr_icon"]) drops.push_back({Item::fromItemTable(id.toInt())});
    ui.get<RewardsView>("drops").setRewards(drops);
    onTap("fightBtn", [dungeonId] { navigator().goToScreen(ScreenId::EliteDungeonBattleScreen, Json(dungeonId)); });
    nameForGuide("jingying_infobox_zhandou", "fightBtn");
}
