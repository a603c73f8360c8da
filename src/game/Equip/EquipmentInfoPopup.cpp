/*
 * Presents one piece of equipment with its values, improvements, suit and description, and starts
 * the actions on it. It first shows what the options hold. If the wearer's data is incomplete, the
 * line-up is requested and showPiece runs again with the hero found there, deriving everything
 * from options_ each time. Taking off and improving end in onChanged, replacing ends in onReplace,
 * and the popup closes afterwards.
 */
#include "game/Equip/EquipmentInfoPopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Equip/ReforgePopup.h"
#include "game/Equip/StrengthenEquipmentPopup.h"
#include "game/Player/OwnLineUp.h"
#include "net/Refetch.h"
#include "ui/Animations.h"
#include "ui/FeatureLock.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"
#include "ui/SuitView.h"

namespace {

constexpr float maxPanelHeight = 960, heightWithoutDetails = 560;

// Describes what strengthening, tempering and reforging have added to the piece.
ItemDescription improvementsOf(const OwnedItem& piece, int temperingLevel, int maxLevel) {
    // Collects one section per kind of improvement. addPart drops a section without gains, heading
    // included, so an unimproved piece yields no runs and showPiece leaves the whole block out.
    const Json row = piece.row();
    ItemDescription description;
    const auto addPart = [&description](std::string_view name, const std::string& level,
                                        const List<std::string>& gains) {
        if (gains.empty()) return;
        description.addSection(name);
        description.content.runs.push_back({fmt::format("{}{}\n", level, fmt::join(gains, "　"))});
    };
    const auto levelOf = [](int level, int limit) { return fmt::format("{}/{}　", levelText(level), limit); };

    List<std::string> gains;
    // An entry of arr_nature names a property, and the entry of arr_addition at the same index is
    // its gain per level: 1.5 at level 20 is shown as 30. At level 0 the list stays empty instead
    // of showing zeros.
    if (piece.level > 0)
        for (int i = 0; i < int(row["arr_nature"].listSize()); ++i)
            gains.push_back(
                propertyText(row["arr_nature"][i].toInt(), row["arr_addition"][i].toDouble() * piece.level));
    addPart("@Intensify", levelOf(piece.level, maxLevel), gains);

    // Tempering gives a percentage, so a share of 0.12 becomes +12%. The slot number, not the
    // piece itself, selects both the share and the limit behind the slash.
    gains.clear();
    for (const int property : equipmentBasePropertyIds)
        if (const double share = temperingBonusShare(piece.wornOrFittingSlotNumber, property, temperingLevel);
            share > 0)
            gains.push_back(fmt::format("{}+{:.0f}%", propertyName(property), share * 100));
    addPart("@RefinementGive",
            levelOf(temperingLevel,
                    table("data_equipquench_equipquench").find(piece.wornOrFittingSlotNumber)["limit"].toInt()),
            gains);

    gains.clear();
    for (const Json& bonus : piece.record["props"])
        if (const double value = bonus["val"].toDouble(); value != 0)  // Reforging can also end at zero.
            gains.push_back(propertyText(bonus["idx"].toInt(), value));
    addPart("@Baptize", "", gains);
    return description;
}

// The height is chosen once, before line-up data can arrive, so it goes by the piece alone.
// Tempering, which depends on the wearer, plays no part.
Size sizeFor(const OwnedItem& piece) {
    const bool hasDetails = piece.row()["Suit"].toInt() > 0 || piece.level > 0 || piece.record["props"].listSize() > 0;
    return popupSizeForHeight(hasDetails ? maxPanelHeight : heightWithoutDetails);
}

}  // namespace

// The Popup base is initialised first, so sizeFor reads options.piece while it is still intact.
// Only then is it moved into options_.
EquipmentInfoPopup::EquipmentInfoPopup(Options options)
    : Popup({.layout = "public/worn", .panelSize = sizeFor(options.piece)}), options_(std::move(options)) {
    onTap("qiangHuBtn", [this] { switchToImprovement<StrengthenEquipmentPopup>(Feature::EquipmentStrengthening); });
    onTap("xiLianBtn", [this] { switchToImprovement<ReforgePopup>(Feature::Reforging); });
    onTap("takeOffBtn", [this] { takeOffAndClose(); });
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    nameForGuide("equip_info_qianghua_btn", "qiangHuBtn");
    // No level of another player means that the piece is the player's own. Reforging also needs a
    // polish of 1 in the item's row.
    ui.setVisible("qiangHuBtn", !options_.otherPlayerLevel);
    updateFeatureLock(ui["qiangHuBtn"], Feature::EquipmentStrengthening);
    updateFeatureLock(ui["xiLianBtn"], Feature::Reforging);
    ui.setVisible("xiLianBtn", !options_.otherPlayerLevel && options_.piece.row()["polish"].toInt() == 1);
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
    showPiece();

    const auto missingRequests = [this] {
        return isWearerDataComplete() ? List<Request>() : ownLineUp().outdatedLineUpAndItemRequests();
    };
    refetchUntilComplete(*this, missingRequests, [this] {
        // The wearer is replaced only if the line-up has a hero in that slot. The redraw follows
        // in either case.
        if (const CheckedPointer<const LineUpHero> wearer = ownLineUp().heroAt(options_.piece.lineUpSlotNumber))
            options_.wearer = *wearer;
        showPiece();
    });
}

// The wearer is missing if the line-up had not been fetched when the popup opened. The suit depends on what else the
// wearer has on.
bool EquipmentInfoPopup::isWearerDataComplete() const {
    // Any one condition suffices. Another player's piece cannot be looked up in the own line-up,
    // and slot 0 has no hero to wait for. The last condition stops the waiting when the line-up is
    // current but names no hero.
    return options_.wearer || options_.otherPlayerLevel || options_.piece.lineUpSlotNumber == 0 ||
           !ownLineUp().isOutdated();
}

void EquipmentInfoPopup::showPiece() {
    const OwnedItem& piece = options_.piece;
    // Without a wearer the level is 0, so the first drawing may show lower values than the one
    // after the line-up has arrived.
    const int temperingLevel = temperingLevelOf(piece, options_.wearer ? &*options_.wearer : nullptr);
    ui.get<ItemCard>("card").showItem(piece, gradeSuffix(temperingLevel));
    ui.setText("levelLabel", tr("@Level", piece.level));
    List<std::string> values;
    for (const PropertyChange& value : currentEquipmentProperties(piece, temperingLevel))
        values.push_back(propertyText(value.propertyId, value.before));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(values, "\n")));
    ui.setText("wearerLabel",
               piece.wearerCardId > 0
                   ? tr("@EquipAt", options_.wearer ? options_.wearer->name() : Item::hero(piece.wearerCardId).name())
                   : "");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float contentWidth = scroll.size().width;
    List<int> wornItemIds;
    if (options_.wearer)
        for (const WornItem& item : options_.wearer->wornItemsOf(ItemKind::Equipment)) wornItemIds.push_back(item.id);
    ItemDescription introduction;
    introduction.addSection("@Introduction", piece.description());
    List<std::unique_ptr<Node>> parts;
    if (ItemDescription improvements =
            improvementsOf(piece, temperingLevel, maxStrengthenLevel(options_.otherPlayerLevel));
        !improvements.content.runs.empty())
        parts.push_back(makeBodyText(std::move(improvements.content), contentWidth));
    // While the wearer's data is missing, wornItemIds is empty and would make the rest of the suit
    // look unworn, so the suit waits for the redraw.
    if (auto suit = isWearerDataComplete() ? makeSuitViewIfAny(piece, wornItemIds, contentWidth) : nullptr)
        parts.push_back(std::move(suit));
    parts.push_back(makeBodyText(std::move(introduction.content), contentWidth));
    setContentKeepingOffset(scroll, std::move(parts));
}

void EquipmentInfoPopup::takeOffAndClose() {
    const OwnedItem& piece = options_.piece;
    // After a failure the popup stays open and onChanged is not called.
    ownLineUp().takeOff(*this, piece.kind, piece.lineUpSlotNumber, piece.wornOrFittingSlotNumber, [this](bool isDone) {
        if (!isDone) return;
        notifyOpener(options_.onChanged);
        close();
    });
}

// This popup closes after the improvement, because its content is outdated then. The opener updates itself.
template <class ImprovementPopup>
void EquipmentInfoPopup::switchToImprovement(Feature requiredFeature) {
    // onChanged is called when the improvement popup closes, whether or not anything was improved.
    // The handler uses this popup, so it must not run once the popup is gone.
    if (!checkAccess(requiredFeature)) return;
    runAction(*this, fadeOutAndHide());
    open<ImprovementPopup>({.piece = options_.piece}).setCloseHandler(onlyWhileAlive([this] {
        notifyOpener(options_.onChanged);
        close();
    }));
}
