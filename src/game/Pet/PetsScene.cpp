/*
 * Builds the screen with a page of pets and a page of pet fragments, and registers it with the
 * navigator. A link has the pet list fetched, and the scene's rows then read `player().pets()`
 * directly. Taps on a row lead to training, advancement or details, and when one of the two popups
 * closes, the scene refetches its data. The registration also supplies the popup that describes a
 * pet as an item.
 */
#include "game/Pet/PetsScene.h"

#include "data/ItemOrder.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Pet/PetAdvancementPopup.h"
#include "game/Pet/PetPopup.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/PetTrainingScene.h"
#include "game/Pet/Pets.h"
#include "net/Refetch.h"
#include "net/requests/Pet.h"
#include "ui/Badges.h"
#include "ui/FeatureLock.h"
#include "ui/ItemInfo.h"
#include "ui/Prefetch.h"

namespace {

constexpr int bagFullMessage = 34;

SalePageOptions saleOfPets() {
    SalePageOptions sale =
        ownedItemSalePageOptions(ItemKind::Pet, tr("@NoPetChosen"), sellablePets, request::sellPets, "cids");
    sale.rowLayout = "pet/sell_row";
    sale.fillRow = fillSellablePetRow;
    // The reply to a sale carries the gained silver under the key `show`.
    sale.silverGained = [](const Json& reply) { return reply["show"]; };
    return sale;
}

}  // namespace

PetsScene::PetsScene(int pageIndex) {
    bindBadges(*this, ui, {{"tab2", {Badge::Pets}}});
    setLinkButtons(ScreenId::PetCollectionScreen);
    // The order fixes the page numbers: index 0 is the pets, index 1 the fragments. The link
    // handling in `registerPetsScreen` relies on it.
    setUpPages({makePetPage(), makeFragmentPage({.fragmentKind = ItemKind::PetFragment,
                                                 .pageTitle = tr("@petSpirit"),
                                                 .combineButtonText = tr("@Compound"),
                                                 .combinedMessage = tr("@pet") + tr("@composeSuc"),
                                                 .noRoomMessage = messageText(bagFullMessage),
                                                 .combinableCountBadge = Badge::Pets,
                                                 .isFoundInStages = false})},
               pageIndex);
}

OwnedPage PetsScene::makePetPage() {
    const auto onChanged = [this] { refetch(); };
    // The tap handlers run after this function has returned, so `onChanged` is copied into them. A
    // reference to it would dangle.
    const auto showDetails = [=, this](const OwnedItem& pet) {
        open<PetPopup>({.petInstanceId = pet.instanceId}).setCloseHandler(onChanged);
    };
    const auto checkThenOpenAdvancement = [=, this](const OwnedItem& pet) {
        if (checkAccess(Feature::HeroAdvancement)) open<PetAdvancementPopup>(pet.instanceId).setCloseHandler(onChanged);
    };
    RowList<OwnedItem>::Options rows{
        .records = [] { return sortedByPriority(player().pets().all()); },
        .layout = "pet/row",
        .fillRow = fillPetRow,
        .onPartTap = {{"qianghuaBtn", [this](const OwnedItem& pet) { openPetTrainingScene(*this, pet.instanceId); }},
                      {"jinjieBtn", checkThenOpenAdvancement},
                      {"iconSprite", showDetails}},
        .emptyText = tr("@NoPets")};
    return {.title = tr("@pet"),
            .attachList = OwnedPage::listAttacher<OwnedItem>(std::move(rows)),
            .outdatedRequests = [] { return outdatedListRequests({ItemKind::Pet}); },
            .usedCapacity = [] { return int(player().pets().all().size()); },
            .bagKind = BagKind::Pet,
            .sale = saleOfPets(),
            .onRefreshed =
                [this] {
                    // Without pets there is no first row, hence the null check. The names are set
                    // after a refresh because another pet may have moved to the top.
                    if (Ui* first = rowList().visibleRowUi(0)) {
                        nameForGuide("herolist_zhujue_jinjie_btn", (*first)["jinjieBtn"]);
                        nameForGuide("herolist_zhujue_head_btn", (*first)["iconSprite"]);
                    }
                }};
}

void registerPetsScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        // Lists that are not outdated yield no request, so without this mark a list that was
        // loaded before would not be fetched again.
        player().pets().markOutdated();
        return asOptional(outdatedListRequests({ItemKind::Pet}));
    };
    const auto build = [](const Json& page, const List<Json>&) {
        // Links count from 1, so page 2 becomes index 1. Other numbers open the pets at index 0.
        return std::make_unique<PetsScene>(page.toInt() == 2 ? 1 : 0);
    };
    const auto makePetPopup = [](const Item& pet, const OwnedItem* ownedPet,
                                 const std::string& progress) -> std::unique_ptr<Popup> {
        if (isPetFood(pet)) return nullptr;
        // An owned pet is shown with its real state, while an item without one gets a preview made
        // from its id.
        return std::make_unique<PetPopup>(
            PetPopup::Options{.readOnlyPet = ownedPet ? *ownedPet : makePreviewPet(pet.id), .noWearerText = progress});
    };
    registerItemInfoPopup(ItemKind::Pet, makePetPopup);
    navigator.add(ScreenId::PetsScreen, {.sufficientFeatures = {Feature::Pets}, .requests = fetch, .build = build});
}
