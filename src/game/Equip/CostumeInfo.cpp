/*
 * Shows one owned costume with its level, values, time left and description, and offers to change
 * it, take it off or strengthen it. The popup works on its own copy of the costume, which
 * `refresh` first updates from `player().costumes()` and then reads for the labels. Strengthening
 * goes through `CostumeBox`, whose closing leads back into `refresh` and the `changed` callback.
 */
#include "game/Equip/CostumeInfo.h"

#include "data/GameTime.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/CostumeBox.h"
#include "game/Equip/Wardrobe.h"
#include "game/Player/OwnLineUp.h"
#include "ui/Countdown.h"
#include "ui/Lore.h"
#include "ui/Sections.h"
#include "ui/ThingCard.h"
#include "ui/Toast.h"

namespace {

constexpr float aroundStory = 500;

Words storyOf(const Owned& costume) {
    Lore lore;
    lore.costume(costume, costume.level);
    lore.part("@Introduction", costume.describe());
    return lore.text;
}

}  // namespace

// The base class is built first, so `options.costume` is still whole for the size; after the move,
// `costume_` has to be copied from `options_`.
CostumeInfo::CostumeInfo(Options options)
    : Popup({.layout = "equip/costume", .size = sizeForStory(storyOf(options.costume), aroundStory)}),
      options_(std::move(options)),
      costume_(options_.costume) {
    onTap("changeBtn", [this] {
        tell(options_.change);
        close();
    });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("qiangHuBtn", [this] { strengthen(); });
    ui.show("changeBtn", bool(options_.change));
    ui.show("takeOffBtn", bool(options_.change));
    refresh();
}

void CostumeInfo::refresh() {
    // If the costume is no longer found, the last known copy stays on show.
    if (const Maybe<const Owned> now = player().costumes().find(costume_.object)) costume_ = *now;
    const bool lasts = ::lasts(costume_);
    ui.get<ThingCard>("card").show(costume_);
    // At costume level 12 and player level 40 this reads 12/40 if `lasts` holds, otherwise 12/12.
    ui.text("levelLabel",
            tr("@Level", fmt::format("{}/{}", costume_.level, lasts ? player().level() : costume_.level)));
    List<std::string> values;
    for (const Change& value : givenBy(costume_)) values.push_back(propertyText(value.property, value.now));
    ui.text("valuesLabel", fmt::format("{}", fmt::join(values, "\n")));
    ui.show("qiangHuBtn", lasts && costume_.row()["lvlup"].toInt() == 1);
    showTimeLeft(ui["timeLabel"], costume_, [this] { refresh(); });
    // Has to follow `showTimeLeft`, which is handed the same label.
    if (lasts) ui.text("timeLabel", fmt::format("{} {}", tr("@fashionJianghuStar"), costume_.row()["star"].toInt()));
    fillWith(ui.get<ScrollView>("scroll"), storyOf(costume_));
}

void CostumeInfo::takeOff() {
    ownLineUp().takeOff(*this, costume_.kind, costume_.place, costume_.slot, [this](bool done) {
        if (!done) return;
        tell(options_.changed);
        close();
    });
}

void CostumeInfo::strengthen() {
    if (costume_.level >= player().level()) return toast(tr("@sz_yijingdingji"));
    open<CostumeBox>({.costume = costume_}).onClosed(guard([this] {
        refresh();
        tell(options_.changed);
    }));
}
