/*
 * Builds the tabbed screen of the player's equipment, costumes and fragments, and registers it for
 * navigation. Each page is a description made of callbacks: where its records come from, how a row
 * is filled and what a tap on a part opens. Popups opened from the rows change the player's
 * models, and closing one triggers a refetch, which brings the page up to date. Navigation first
 * collects the outdated requests and then builds the scene with a page index.
 */
#include "game/Equip/EquipScene.h"

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Core/Navigator.h"
#include "game/Equip/CostumeInfoPopup.h"
#include "game/Equip/Costumes.h"
#include "game/Equip/EquipRows.h"
#include "game/Equip/EquipmentInfoPopup.h"
#include "game/Equip/ReforgePopup.h"
#include "game/Equip/StrengthenCostumePopup.h"
#include "game/Equip/StrengthenEquipmentPopup.h"
#include "game/Player/OwnLineUp.h"
#include "net/Refetch.h"
#include "net/requests/Equipment.h"
#include "ui/Badges.h"
#include "ui/FeatureLock.h"
#include "ui/Prefetch.h"

namespace {

using enum ItemKind;

constexpr int nothingChosenError = 500011;
constexpr int bagFullMessage = 3;

List<SaleOrFoodItem> sellablePieces() {
    List<SaleOrFoodItem> items;
    // Pieces in use or locked are filtered out first, then those whose table row has no `sale`
    // flag.
    for (const OwnedItem& piece : sortedByPriority(itemsNotInUseOrLocked(player().equipment().all())))
        if (piece.row()["sale"].toInt() != 0)
            items.push_back(saleOrFoodItemFrom(piece, piece.record["silver"].toLong()));
    return items;
}

SalePageOptions saleOfPieces() {
    SalePageOptions sale = ownedItemSalePageOptions(Equipment, errorText(nothingChosenError), sellablePieces,
                                                    request::sellEquipment, "eids");
    sale.rowLayout = "public/sold_gear";
    // Sale entries are not owned items, so this page needs the row function that looks the piece
    // up first.
    sale.fillRow = fillSellableEquipmentRow;
    return sale;
}

}  // namespace

EquipScene::EquipScene(int pageIndex) {
    bindBadges(*this, ui, {{"tab3", {Badge::Equipment}}});
    // The order of the pages gives `pageIndex` its meaning: 0 is equipment, 1 costumes and 2
    // fragments. The badge on `tab3` belongs to the last of them.
    setUpPages({makeEquipmentPage(), makeCostumePage(),
                makeFragmentPage({.fragmentKind = EquipmentFragment,
                                  .pageTitle = tr("@sz_suipian"),
                                  .combineButtonText = tr("@Compound"),
                                  .combinedMessage = tr("@composeSuc"),
                                  .noRoomMessage = messageText(bagFullMessage),
                                  .combinableCountBadge = Badge::Equipment})},
               pageIndex);
}

OwnedPage EquipScene::makeEquipmentPage() {
    // Shared by both popups below; `onlyWhileAlive` guards it, since the popup may close after the
    // scene is gone.
    const auto refetchPage = [this] { refetch(); };
    const auto strengthen = [=, this](const StrengthenEquipmentPopup::Options& options) {
        // Without access nothing opens, so there is no close handler and no refetch.
        if (checkAccess(Feature::EquipmentStrengthening))
            open<StrengthenEquipmentPopup>(options).setCloseHandler(onlyWhileAlive(refetchPage));
    };
    const auto reforge = [=, this](const OwnedItem& piece) {
        if (checkAccess(Feature::Reforging))
            open<ReforgePopup>({.piece = piece}).setCloseHandler(onlyWhileAlive(refetchPage));
    };
    RowList<OwnedItem>::Options rows{
        .records = [] { return sortedByPriority(player().equipment().all()); },
        .layout = "equip/piece_row",
        .fillRow = fillEquipmentRow,
        .onPartTap = {{"qianghuaBtn", [=](const OwnedItem& piece) { strengthen({.piece = piece}); }},
                      {"autoBtn",
                       [=](const OwnedItem& piece) { strengthen({.piece = piece, .startsAutoStrengthening = true}); }},
                      {"jinglianBtn", reforge},
                      {"iconSprite", [this](const OwnedItem& piece) { openEquipmentInfo(piece); }}},
        .emptyText = tr("@NothingHere")};
    return {.title = tr("@Equit"),
            .attachList = OwnedPage::listAttacher<OwnedItem>(std::move(rows)),
            .outdatedRequests = [] { return ownLineUp().outdatedLineUpAndItemRequests({Equipment}); },
            .usedCapacity = [] { return int(player().equipment().all().size()); },
            .bagKind = BagKind::Equipment,
            .sale = saleOfPieces()};
}

OwnedPage EquipScene::makeCostumePage() {
    const auto refetchPage = [this] { refetch(); };
    // No access check here; `fillCostumeRow` already hides the button on costumes that cannot be
    // strengthened.
    const auto strengthen = [=, this](const OwnedItem& costume) {
        open<StrengthenCostumePopup>(costume).setCloseHandler(onlyWhileAlive(refetchPage));
    };
    const auto showCostume = [=, this](const OwnedItem& costume) {
        open<CostumeInfoPopup>({.costume = costume}).setCloseHandler(onlyWhileAlive(refetchPage));
    };
    RowList<OwnedItem>::Options rows{.records = [] { return sortedByPriority(player().costumes().all()); },
                                     .layout = "equip/costume_row",
                                     .fillRow = fillCostumeRow,
                                     .onPartTap = {{"checkBtn", strengthen}, {"iconSprite", showCostume}},
                                     .emptyText = tr("@NothingHere")};
    // Unlike equipment, costumes have no sale and no bag kind; their capacity is a fixed number
    // from the config table.
    return {.title = tr("@shizhuang"),
            .attachList = OwnedPage::listAttacher<OwnedItem>(std::move(rows)),
            .outdatedRequests = [] { return outdatedListRequests({Costume}); },
            .usedCapacity = [] { return int(player().costumes().all().size()); },
            .fixedCapacity = table("data_config_config").onlyRow()["max_shizhuang_num"].toInt()};
}

void EquipScene::openEquipmentInfo(const OwnedItem& piece) {
    EquipmentInfoPopup::Options options{.piece = piece};
    // If no hero stands in the piece's line-up slot, `wearer` keeps its default.
    if (const CheckedPointer<const LineUpHero> wearer = ownLineUp().heroAt(piece.lineUpSlotNumber))
        options.wearer = *wearer;
    open<EquipmentInfoPopup>(std::move(options)).setCloseHandler([this] { refetch(); });
}

void registerEquipmentScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        // Marked before the requests are collected, so that opening the screen asks for the
        // equipment again even if a list is already held.
        player().equipment().markOutdated();
        return asOptional(ownLineUp().outdatedLineUpAndItemRequests({Equipment}));
    };
    const auto build = [](const Json& page, const List<Json>&) {
        // Turns the page number into an index and keeps it in range: 2 becomes 1, while 0 becomes
        // 0 and 7 becomes 2.
        return std::make_unique<EquipScene>(std::clamp(page.toInt(), 1, 3) - 1);
    };
    navigator.add(ScreenId::EquipmentScreen, {.requests = fetch, .build = build});
}
