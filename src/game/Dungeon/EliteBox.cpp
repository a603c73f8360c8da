/*
 * Fills the box of an elite dungeon from its table row and leads into the fight, handing over
 * nothing but the dungeon's id.
 */
#include "game/Dungeon/EliteBox.h"

#include "data/Reward.h"
#include "data/Tables.h"
#include "game/Core/Navigator.h"
#include "ui/ItemIcon.h"
#include "ui/RewardView.h"

EliteBox::EliteBox(const Options& options) : Popup({.layout = "dungeon/elite"}) {
    const Value row = table("data_jingyingfuben_jingyingfuben").find(options.dungeon);
    ui.text("titleLabel", row["name"].toString());
    ui.picture("bannerSprite", fmt::format("ui/ui_jingying_fb/{}.png", row["icon"].toString()));
    ui.picture("bossSprite", bossPicture(row["boss"].toString(), 3));
    ui.text("silverLabel", countText(row["silver"].toLong()));
    ui.text("soulLabel", countText(row["xiahun"].toLong()));
    const Value powers = row["arr_fight"];  // of those who wait there, one wave after the other
    // Shows the strength of the last wave: with 3 waves, that is the value at index 2.
    ui.text("powerLabel", countText(powers[std::ptrdiff_t(powers.size()) - 1].toLong()));
    List<Reward> drops;
    for (const Value& id : row["arr_icon"]) drops.push_back({Thing::item(id.toInt())});
    ui.get<RewardView>("drops").set(drops);
    // The id is copied into the handler because `options` is a reference that need not outlive the
    // constructor, while the tap comes later.
    onTap("fightBtn",
          [id = options.dungeon] { navigator().changeState(GAME_STATE::STATE_JINGYING_BATTLE, Value(id)); });
    guide("jingying_infobox_zhandou", "fightBtn");
}
