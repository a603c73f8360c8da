/*
 * Fills a popup about one piece of equipment and leads on to improving it, replacing it or taking
 * it off. The constructor draws the content at once from its options, and again when line-up data
 * that it still lacked has come in. Both drawings go through fill, which works everything out anew
 * from options_. When one of the buttons has done its work, the opener is told through a callback
 * and the popup closes.
 */
#include "game/Equip/EquipmentInfo.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Equip/ReforgeBox.h"
#include "game/Equip/StrengthenBox.h"
#include "game/Player/OwnLineUp.h"
#include "net/Renew.h"
#include "ui/ItemIcon.h"
#include "ui/Jumps.h"
#include "ui/Lore.h"
#include "ui/Motions.h"
#include "ui/Sections.h"
#include "ui/SuitView.h"
#include "ui/ThingCard.h"

namespace {

constexpr float highest = 960, withoutStory = 560;

// What each way to make it better has added so far.
Lore growthOf(const Owned& piece, int tempered, int mostLevel) {
    // Strengthening, tempering and reforging each get a part, in this order. A part without gains
    // is left out together with its heading, so an unimproved piece gives an empty result, and
    // fill then skips the section.
    const Value row = piece.row();
    Lore lore;
    const auto part = [&lore](std::string_view name, const std::string& level, const List<std::string>& gains) {
        if (gains.empty()) return;
        lore.part(name);
        lore.text.pieces.push_back({fmt::format("{}{}\n", level, fmt::join(gains, "　"))});
    };
    const auto levelOf = [](int level, int most) { return fmt::format("{}/{}　", levelText(level), most); };

    List<std::string> gains;
    // The two lists are read in parallel: an addition of 2.5 per level gives 10 at level 4.
    // Without the check, level 0 would list each property with a gain of zero.
    if (piece.level > 0)
        for (int i = 0; i < int(row["arr_nature"].size()); ++i)
            gains.push_back(
                propertyText(row["arr_nature"][i].toInt(), row["arr_addition"][i].toDouble() * piece.level));
    part("@Intensify", levelOf(piece.level, mostLevel), gains);

    // One list serves all three parts, so it has to be emptied in between. A share of 0.06 is
    // written as +6%.
    gains.clear();
    for (const int property : EQUIP_BASE_PROP_MAPPPING)
        if (const double share = temperedShare(piece.slot, property, tempered); share > 0)
            gains.push_back(fmt::format("{}+{:.0f}%", propertyName(property), share * 100));
    part("@RefinementGive", levelOf(tempered, table("data_equipquench_equipquench").find(piece.slot)["limit"].toInt()),
         gains);

    gains.clear();
    for (const Value& bonus : piece.record["props"])
        if (const double value = bonus["val"].toDouble(); value != 0)  // a worse one took it away
            gains.push_back(propertyText(bonus["idx"].toInt(), value));
    part("@Baptize", "", gains);
    return lore;
}

// Takes the tall size for a suit, a level or reforging entries. Tempering does not count here.
Size sizeFor(const Owned& piece) {
    const bool hasStory = piece.row()["Suit"].toInt() > 0 || piece.level > 0 || piece.record["props"].size() > 0;
    return popupSize(hasStory ? highest : withoutStory);
}

}  // namespace

// The base class is built before options_, so sizeFor reads options.piece before it is moved from.
EquipmentInfo::EquipmentInfo(Options options)
    : Popup({.layout = "public/worn", .size = sizeFor(options.piece)}), options_(std::move(options)) {
    onTap("qiangHuBtn", [this] { improve<StrengthenBox>(OPENCHECK_TYPE::ZhuangBei_QiangHua); });
    onTap("xiLianBtn", [this] { improve<ReforgeBox>(OPENCHECK_TYPE::XiLian); });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("changeBtn", [this] {
        tell(options_.change);
        close();
    });
    guide("equip_info_qianghua_btn", "qiangHuBtn");
    // An owner of 0 stands for the player himself. For anyone else both ways to improve stay
    // hidden.
    ui.show("qiangHuBtn", options_.owner == 0);
    showLock(ui["qiangHuBtn"], OPENCHECK_TYPE::ZhuangBei_QiangHua);
    showLock(ui["xiLianBtn"], OPENCHECK_TYPE::XiLian);
    ui.show("xiLianBtn", options_.owner == 0 && options_.piece.row()["polish"].toInt() == 1);
    ui.show("changeBtn", bool(options_.change));
    ui.show("takeOffBtn", bool(options_.change));
    fill();  // the room that the buttons leave

    const auto missing = [this] { return isWearerKnown() ? List<Question>() : ownLineUp().questions(); };
    keepAsking(*this, missing, [this] {
        if (const Maybe<const LineUpHero> wearer = ownLineUp().at(options_.piece.place)) options_.wearer = *wearer;
        fill();
    });
}

// The screen may have opened without the line-up, which tells what else the wearer has on.
bool EquipmentInfo::isWearerKnown() const {
    // One reason is enough. The player's own line-up cannot tell who wears another player's piece,
    // and at place 0 there is nobody to look up. The last condition ends the waiting when the
    // line-up is current but has no hero there.
    return options_.wearer || options_.owner > 0 || options_.piece.place == 0 || !ownLineUp().outdated();
}

void EquipmentInfo::fill() {
    const Owned& piece = options_.piece;
    const int tempered = temperedFor(piece, options_.wearer ? &*options_.wearer : nullptr);
    ui.get<ThingCard>("card").show(piece, gradeNote(tempered));
    ui.text("levelLabel", tr("@Level", piece.level));
    List<std::string> values;
    for (const Change& value : givenBy(piece, tempered)) values.push_back(propertyText(value.property, value.now));
    ui.text("valuesLabel", fmt::format("{}", fmt::join(values, "\n")));
    ui.text("wearerLabel", piece.wearer > 0 ? tr("@EquipAt", options_.wearer ? options_.wearer->name()
                                                                             : Thing::hero(piece.wearer).name())
                                            : "");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float room = scroll.size().width;
    List<int> worn;
    if (options_.wearer)
        for (const Worn& one : options_.wearer->worn(ITEM_TYPE::zhuangbei)) worn.push_back(one.id);
    Lore introduction;
    introduction.part("@Introduction", piece.describe());
    List<std::unique_ptr<Node>> parts;
    if (Lore growth = growthOf(piece, tempered, mostStrengthened(options_.owner)); !growth.text.pieces.empty())
        parts.push_back(storyPart(std::move(growth.text), room));
    // Until the wearer is known, worn is empty and the suit would be built as if nothing else were
    // on.
    if (auto suit = isWearerKnown() ? suitOf(piece, worn, room) : nullptr) parts.push_back(std::move(suit));
    parts.push_back(storyPart(std::move(introduction.text), room));
    fillWith(scroll, std::move(parts));
}

void EquipmentInfo::takeOff() {
    const Owned& piece = options_.piece;
    // If this fails, the popup stays open and the opener hears nothing.
    ownLineUp().takeOff(*this, piece.kind, piece.place, piece.slot, [this](bool done) {
        if (!done) return;
        tell(options_.changed);
        close();
    });
}

// What opened it sees the piece as it is then; this popup has told what was before.
template <class Box>
void EquipmentInfo::improve(OPENCHECK_TYPE feature) {
    // Nothing happens while the feature is closed to the player. Otherwise the opener is told as
    // soon as the box closes, whether or not the piece got better in it.
    if (!mayOpen(feature)) return;
    run(*this, giveWay());
    open<Box>({.piece = options_.piece}).onClosed(guard([this] {
        tell(options_.changed);
        close();
    }));
}
