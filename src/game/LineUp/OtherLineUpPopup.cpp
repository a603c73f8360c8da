#include "game/LineUp/OtherLineUpPopup.h"

#include "engine/SceneManager.h"
#include "game/Equip/EquipmentInfoPopup.h"
#include "game/Manual/ManualInfoPopup.h"
#include "game/Pet/PetSkillPopup.h"
#include "game/Skill/BookInfoPopup.h"
#include "game/Spirit/SpiritGrowth.h"
#include "net/requests/LineUp.h"
#include "ui/ItemInfo.h"

namespace {

constexpr float verticalMargin = 24, maxHeight = 1100;

std::string lineUpTitle(const LineUp& lineUp) {
    const CheckedPointer<const LineUpHero> self = lineUp.heroAt(1);
    const std::string guildName = lineUp.reply()["4"].toString(), name = self ? self->name() : "";
    return guildName.empty() ? name : fmt::format("{}  [{}]", name, guildName);
}

}  // namespace

OtherLineUpPopup::OtherLineUpPopup(LineUp lineUp)
    : Popup({.layout = "lineup/other",
             .panelSize = {632, std::min(maxHeight, scenes().topSceneSize().height - verticalMargin)}}),
      lineUp_(std::move(lineUp)) {
    ui.setText("titleLabel", lineUpTitle(lineUp_));
    Node& container = ui["viewPlace"];
    container.addChild(
        std::make_unique<LineUpView>(
            container.size(),
            LineUpView::Options{
                .lineUp = [this]() -> const LineUp& { return lineUp_; },
                .ownerLevel = [this] { return lineUp_.heroAt(1) ? lineUp_.heroAt(1)->level : 0; },
                .onSlotTap = [this](const LineUpHero& hero, const LineUpView::ItemSlot& slot) { showItem(hero, slot); },
            }),
        {.parentAnchor = Point{0.5f, 0.5f}});
}

void OtherLineUpPopup::showItem(const LineUpHero& hero, const LineUpView::ItemSlot& slot) {
    if (!slot.wornItem) return;
    const CheckedPointer<const LineUpHero> self = lineUp_.heroAt(1);
    if (slot.kind == ItemKind::Equipment)
        open<EquipmentInfoPopup>(
            {.piece = *slot.wornItem, .wearer = hero, .otherPlayerLevel = self ? self->level : hero.level});
    else if (slot.kind == ItemKind::Book)
        open<BookInfoPopup>({.book = *slot.wornItem, .isForeign = true});
    else if (slot.kind == ItemKind::Manual)
        open<ManualInfoPopup>({.manual = *slot.wornItem, .isForeign = true});
    else if (slot.kind == ItemKind::PetSkill)
        open<PetSkillPopup>(
            {.pet = *hero.wornItem(ItemKind::Pet, LineUp::Pet), .skillId = slot.wornItem->id, .isReadOnly = true});
    else if (slot.kind == ItemKind::Spirit)
        openSpiritInfo(*slot.wornItem);
    else
        showItemInfo(*slot.wornItem);
}

void openOtherLineUp(Scope& owner, const std::string& account, std::function<void()> onClosed) {
    const auto then = [onClosed](const Json& reply) {
        openPopup<OtherLineUpPopup>(LineUp(reply)).setCloseHandler(onClosed);
    };
    send(owner, request::lineUp, {{"acc2", account}}, {.then = then});
}
