#include "game/Equip/EquipmentInfoPopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Equip/Equipment.h"
#include "game/Equip/ReforgePopup.h"
#include "game/Equip/StrengthenPopup.h"
#include "game/Player/OwnLineUp.h"
#include "net/Refetch.h"
#include "ui/Animations.h"
#include "ui/ItemCard.h"
#include "ui/ItemDescription.h"
#include "ui/ItemIcon.h"
#include "ui/NavigationButtons.h"
#include "ui/Sections.h"
#include "ui/SuitView.h"

namespace {

constexpr float highest = 960, withoutStory = 560;

// Describes what strengthening, tempering and reforging have added to the piece.
ItemDescription growthOf(const OwnedItem& piece, int tempered, int mostLevel) {
    const Json row = piece.row();
    ItemDescription lore;
    const auto part = [&lore](std::string_view name, const std::string& level, const List<std::string>& gains) {
        if (gains.empty()) return;
        lore.addSection(name);
        lore.content.runs.push_back({fmt::format("{}{}\n", level, fmt::join(gains, "　"))});
    };
    const auto levelOf = [](int level, int most) { return fmt::format("{}/{}　", levelText(level), most); };

    List<std::string> gains;
    if (piece.level > 0)
        for (int i = 0; i < int(row["arr_nature"].size()); ++i)
            gains.push_back(
                propertyText(row["arr_nature"][i].toInt(), row["arr_addition"][i].toDouble() * piece.level));
    part("@Intensify", levelOf(piece.level, mostLevel), gains);

    gains.clear();
    for (const int property : equipmentBasePropertyIds)
        if (const double share = temperingBonusShare(piece.equipmentSlot, property, tempered); share > 0)
            gains.push_back(fmt::format("{}+{:.0f}%", propertyName(property), share * 100));
    part("@RefinementGive",
         levelOf(tempered, table("data_equipquench_equipquench").find(piece.equipmentSlot)["limit"].toInt()), gains);

    gains.clear();
    for (const Json& bonus : piece.record["props"])
        if (const double value = bonus["val"].toDouble(); value != 0)  // Reforging can also end at zero.
            gains.push_back(propertyText(bonus["idx"].toInt(), value));
    part("@Baptize", "", gains);
    return lore;
}

Size sizeFor(const OwnedItem& piece) {
    const bool hasStory = piece.row()["Suit"].toInt() > 0 || piece.level > 0 || piece.record["props"].size() > 0;
    return popupSizeForHeight(hasStory ? highest : withoutStory);
}

}  // namespace

EquipmentInfoPopup::EquipmentInfoPopup(Options options)
    : Popup({.layout = "public/worn", .panelSize = sizeFor(options.piece)}), options_(std::move(options)) {
    onTap("qiangHuBtn", [this] { openImprovement<StrengthenPopup>(Feature::EquipmentStrengthening); });
    onTap("xiLianBtn", [this] { openImprovement<ReforgePopup>(Feature::Reforging); });
    onTap("takeOffBtn", [this] { takeOff(); });
    onTap("changeBtn", [this] {
        notifyOpener(options_.onReplace);
        close();
    });
    nameForGuide("equip_info_qianghua_btn", "qiangHuBtn");
    ui.setVisible("qiangHuBtn", options_.ownerLevel == 0);
    showFeatureLock(ui["qiangHuBtn"], Feature::EquipmentStrengthening);
    showFeatureLock(ui["xiLianBtn"], Feature::Reforging);
    ui.setVisible("xiLianBtn", options_.ownerLevel == 0 && options_.piece.row()["polish"].toInt() == 1);
    ui.setVisible("changeBtn", bool(options_.onReplace));
    ui.setVisible("takeOffBtn", bool(options_.onReplace));
    showPiece();

    const auto missing = [this] { return isWearerKnown() ? List<Request>() : ownLineUp().outdatedRequests(); };
    keepAsking(*this, missing, [this] {
        if (const CheckedPointer<const LineUpHero> wearer = ownLineUp().heroAt(options_.piece.lineUpSlot))
            options_.wearer = *wearer;
        showPiece();
    });
}

// The wearer is missing if the line-up had not been fetched when the popup opened. The suit depends on what else the
// wearer has on.
bool EquipmentInfoPopup::isWearerKnown() const {
    return options_.wearer || options_.ownerLevel > 0 || options_.piece.lineUpSlot == 0 || !ownLineUp().isOutdated();
}

void EquipmentInfoPopup::showPiece() {
    const OwnedItem& piece = options_.piece;
    const int tempered = temperingLevelOf(piece, options_.wearer ? &*options_.wearer : nullptr);
    ui.get<ItemCard>("card").showItem(piece, gradeSuffix(tempered));
    ui.setText("levelLabel", tr("@Level", piece.level));
    List<std::string> values;
    for (const PropertyChange& value : equipmentProperties(piece, tempered))
        values.push_back(propertyText(value.propertyId, value.before));
    ui.setText("valuesLabel", fmt::format("{}", fmt::join(values, "\n")));
    ui.setText("wearerLabel",
               piece.wearerCardId > 0
                   ? tr("@EquipAt", options_.wearer ? options_.wearer->name() : Item::hero(piece.wearerCardId).name())
                   : "");

    auto& scroll = ui.get<ScrollView>("scroll");
    const float room = scroll.size().width;
    List<int> worn;
    if (options_.wearer)
        for (const WornItem& one : options_.wearer->wornItem(ItemKind::Equipment)) worn.push_back(one.id);
    ItemDescription introduction;
    introduction.addSection("@Introduction", piece.description());
    List<std::unique_ptr<Node>> parts;
    if (ItemDescription growth = growthOf(piece, tempered, maxStrengthenLevel(options_.ownerLevel));
        !growth.content.runs.empty())
        parts.push_back(makeTextSection(std::move(growth.content), room));
    if (auto suit = isWearerKnown() ? makeSuitView(piece, worn, room) : nullptr) parts.push_back(std::move(suit));
    parts.push_back(makeTextSection(std::move(introduction.content), room));
    setScrollContent(scroll, std::move(parts));
}

void EquipmentInfoPopup::takeOff() {
    const OwnedItem& piece = options_.piece;
    ownLineUp().takeOff(*this, piece.kind, piece.lineUpSlot, piece.equipmentSlot, [this](bool done) {
        if (!done) return;
        notifyOpener(options_.onChanged);
        close();
    });
}

// This popup closes after the improvement, because its content is outdated then. The opener updates itself.
template <class Box>
void EquipmentInfoPopup::openImprovement(Feature feature) {
    if (!checkAccess(feature)) return;
    runAction(*this, fadeOutAndHide());
    open<Box>({.piece = options_.piece}).onClosed(onlyWhileAlive([this] {
        notifyOpener(options_.onChanged);
        close();
    }));
}
