/*
 * Builds the screen with the manuals on one page and their fragments on the other, and registers
 * it with the navigator. The manual rows are read from the player's data, sorted by priority and
 * passed through `order_`. Tapping a row or its study button opens a popup, and closing that popup
 * refetches, so that changes made there appear in the list.
 */
#include "game/Manual/ManualsScene.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Manual/ManualInfoPopup.h"
#include "game/Manual/Manuals.h"
#include "net/Refetch.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"
#include "ui/Prefetch.h"

namespace {

void fillManualRow(Ui& row, const OwnedItem& manual) {
    const int floor = manual.record["floor"].toInt(1);
    // The ability depends on the floor as well as on the manual, so the row's text changes after a
    // breakthrough.
    const ManualAbility skill = manualAbilityAt(manual.id, floor);
    row.setIcon("iconSprite", manual);
    row.setText("nameLabel", manual.name(), manual.color());
    row.setText("lvLabel",
                fmt::format("{}　{}", tr(skill.kind == ManualAbility::Talent ? "@InnerManual" : "@SkillManual"),
                            tr("@CheatsCeng", floor)));
    row.setText("skillLabel", fmt::format("{}　{}", skill.name, skill.description));
    // A card id of 0 means that no hero wears the manual; the label is then emptied.
    row.setText("equipHeroName", manual.wearerCardId > 0 ? tr("@EquipAt", Item::hero(manual.wearerCardId).name()) : "");
}

}  // namespace

ManualsScene::ManualsScene(int pageIndex) {
    bindBadges(*this, ui, {{"tab2", {Badge::Manuals}}});
    // The order of the pages matters: index 0 is the manuals and index 1 the fragments, and
    // registerManualsScreen picks the page by these indices.
    setUpPages({makeManualPage(), makeFragmentPage({.fragmentKind = ItemKind::TalentManualFragment,
                                                    .pageTitle = tr("@sz_suipian"),
                                                    .combineButtonText = tr("@Compound"),
                                                    .combinedMessage = tr("@CheatsCompoundSucceed"),
                                                    .noRoomMessage = tr("@ManualBagFull"),
                                                    .combinableCountBadge = Badge::Manuals,
                                                    .isFoundInStages = false})},
               pageIndex);
    setLinkButtons(ScreenId::ManualCollectionScreen, {"@Roam", ScreenId::RoamingScreen});
}

OwnedPage ManualsScene::makeManualPage() {
    const auto onChanged = [this] { refetch(); };
    // openManualStudy itself ties the callback to the life of this scene, so it is passed bare
    // here. The details popup below has no such helper and needs onlyWhileAlive.
    const auto study = [=, this](const OwnedItem& manual) { openManualStudy(*this, manual, onChanged); };
    const auto showDetails = [=, this](const OwnedItem& manual) {
        open<ManualInfoPopup>({.manual = manual}).setCloseHandler(onlyWhileAlive(onChanged));
    };
    // The records are given as a function, not as a list, so that each call reads the manuals the
    // player has at that moment.
    RowList<OwnedItem>::Options rows{
        .records = [this] { return order_.applyTo(sortedByPriority(player().manuals().all())); },
        .layout = "manual/row",
        .fillRow = fillManualRow,
        .onPartTap = {{"yanxiBtn", study}},
        .onRowTap = showDetails,
        .emptyText = tr("@NoManuals")};
    // Attaching the list resets `order_` first, so that an opened page starts from a fresh order.
    // A refetch through onChanged does not reset it. The row options are moved into the attacher,
    // which the lambda keeps for later calls.
    const auto openInNewOrder = [this, list = OwnedPage::listAttacher<OwnedItem>(std::move(rows))](Node& node) {
        order_.reset();
        return list(node);
    };
    return {.title = tr("@Cheats"),
            .attachList = openInNewOrder,
            .outdatedRequests = [] { return outdatedListRequests({ItemKind::Manual}); },
            .usedCapacity = [] { return int(player().manuals().all().size()); },
            .bagKind = BagKind::Manual};
}

void registerManualsScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        // Marking the list as outdated has to come first, because the next line asks just for the
        // requests of outdated lists.
        player().manuals().markOutdated();
        return asOptional(outdatedListRequests({ItemKind::Manual}));
    };
    const auto build = [](const Json& page, const List<Json>&) {
        // Links count from 1 and pages from 0: 2 opens the fragments at index 1, while 1, a
        // missing number or any other opens the manuals at index 0.
        return std::make_unique<ManualsScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(ScreenId::ManualsScreen,
                  {.sufficientFeatures = {Feature::Manuals}, .requests = fetch, .build = build});
}
