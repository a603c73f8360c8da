#include "game/LineUp/OtherLineUp.h"

#include "engine/Stage.h"
#include "game/Equip/EquipmentInfo.h"
#include "game/Manual/ManualInfo.h"
#include "game/Pet/PetSkillBox.h"
#include "game/Skill/BookInfo.h"
#include "game/Spirit/SpiritGrowth.h"
#include "net/requests/LineUp.h"
#include "ui/ItemInfo.h"

namespace {

constexpr float beside = 24, highest = 1100;

std::string titleOf(const LineUp& lineUp) {
    const Maybe<const LineUpHero> self = lineUp.at(1);
    const std::string guild = lineUp.guild(), name = self ? self->name() : "";
    return guild.empty() ? name : fmt::format("{}  [{}]", name, guild);
}

}  // namespace

OtherLineUp::OtherLineUp(Options options)
    : Popup({.layout = "lineup/other", .size = {632, std::min(highest, stage().room().height - beside)}}),
      lineUp_(std::move(options.lineUp)) {
    ui.text("titleLabel", titleOf(lineUp_));
    Node& room = ui["viewPlace"];
    room.add(std::make_unique<LineUpView>(
                 room.size(),
                 LineUpView::Rules{
                     .lineUp = [this]() -> const LineUp& { return lineUp_; },
                     .level = [this] { return lineUp_.at(1) ? lineUp_.at(1)->level : 0; },
                     .onSlot = [this](const LineUpHero& hero, const LineUpView::Slot& slot) { look(hero, slot); },
                 }),
             {.from = Point{0.5f, 0.5f}});
}

void OtherLineUp::look(const LineUpHero& hero, const LineUpView::Slot& slot) {
    if (!slot.worn) return;
    const Maybe<const LineUpHero> self = lineUp_.at(1);
    if (slot.kind == ITEM_TYPE::zhuangbei)
        open<EquipmentInfo>({.piece = *slot.worn, .wearer = hero, .owner = self ? self->level : hero.level});
    else if (slot.kind == ITEM_TYPE::wuxue)
        open<BookInfo>({.book = *slot.worn, .foreign = true});
    else if (slot.kind == ITEM_TYPE::cheats)
        open<ManualInfo>({.manual = *slot.worn, .foreign = true});
    else if (slot.kind == ITEM_TYPE::chongwu_jineng)
        open<PetSkillBox>(
            {.pet = *hero.worn(ITEM_TYPE::chongwu, LineUp::Pet), .skill = slot.worn->id, .foreign = true});
    else if (slot.kind == ITEM_TYPE::zhenqi)
        showSpirit(*slot.worn);
    else
        showInfo(*slot.worn);
}

void showLineUp(Scope& asking, const std::string& account, std::function<void()> closed) {
    const auto then = [closed](const Value& reply) { openPopup<OtherLineUp>({LineUp(reply)}).onClosed(closed); };
    send(asking, request::lineUp, {{"acc2", account}}, {.then = then});
}
