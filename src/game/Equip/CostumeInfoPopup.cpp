#include "game/Equip/CostumeInfoPopup.h"

#include "data/GameTime.h"
#include "data/Player.h"
#include "data/Property.h"
#include "data/Texts.h"
#include "game/Equip/CostumeMaterials.h"
#include "game/Equip/CostumePopup.h"
#include "game/Player/OwnLineUp.h"
#include "ui/Countdown.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float aroundStory = 500;

RichString storyOf(const OwnedItem& costume) {
    ItemDescription lore;
    lore.addCostume(costume, costume.level);
    lore.addSection("@Introduction", costume.description());
    return lore.content;
}

}  // namespace

CostumeInfoPopup::CostumeInfoPopup(Options options)
    : Popup({.layout = "equip/costume", .panelSize = popupSizeForText(storyOf(options.costume), aroundStory)}),
      options_(std::move(options)),
      costume_(options_.costume) {
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("qiangHuBtn", [this] { strengthen(); });
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
    refresh();
}

void CostumeInfoPopup::refresh() {
    if (const CheckedPointer<const OwnedItem> now = player().costumes().find(costume_.instanceId)) costume_ = *now;
    const bool lasts = ::isPermanent(costume_);
    ui.get<ItemCard>("card").showItem(costume_);
    ui.setText("levelLabel",
               tr("@Level", fmt::format("{}/{}", costume_.level, lasts ? player().level() : costume_.level)));
    List<std::string> values;
    for (const PropertyChange& value : costumeProperties(costume_))
        values.push_back(propertyText(value.propertyId, value.before));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(values, "\n")));
    ui.setVisible("qiangHuBtn", lasts && costume_.row()["lvlup"].toInt() == 1);
    showRemainingTime(ui["timeLabel"], costume_, [this] { refresh(); });
    if (lasts) ui.setText("timeLabel", fmt::format("{} {}", tr("@fashionJianghuStar"), costume_.row()["star"].toInt()));
    setScrollContent(ui.get<ScrollView>("scroll"), storyOf(costume_));
}

void CostumeInfoPopup::takeOff() {
    ownLineUp().takeOff(*this, costume_.kind, costume_.lineUpSlot, costume_.equipmentSlot, [this](bool done) {
        if (!done) return;
        notifyOpener(options_.onChanged);
        close();
    });
}

void CostumeInfoPopup::strengthen() {
    if (costume_.level >= player().level()) return showToast(tr("@sz_yijingdingji"));
    open<CostumePopup>({.costume = costume_}).onClosed(onlyWhileAlive([this] {
        refresh();
        notifyOpener(options_.onChanged);
    }));
}
