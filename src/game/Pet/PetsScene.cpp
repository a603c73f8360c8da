#include "game/Pet/PetsScene.h"

#include "data/Player.h"
#include "data/Rank.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Pet/PetAdvancement.h"
#include "game/Pet/PetBox.h"
#include "game/Pet/PetFeeding.h"
#include "game/Pet/PetRows.h"
#include "game/Pet/Pets.h"
#include "net/Renew.h"
#include "net/requests/Pet.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/ItemInfo.h"
#include "ui/Jumps.h"

namespace {

constexpr int bagFull = 34;  // a message

Sale saleOfPets() {
    Sale sale = saleOf(ITEM_TYPE::chongwu, tr("@NoPetChosen"), petsToSell, request::sellPets, "cids");
    sale.layout = "pet/sell_row";
    sale.bind = bindSoldPet;
    sale.gained = [](const Value& reply) { return reply["show"]; };
    return sale;
}

}  // namespace

PetsScene::PetsScene(int page) {
    showBadges(*this, ui, {{"tab2", {Badge::Pets}}});
    leadTo(GAME_STATE::STATE_HANDBOOK_PET);
    setPages({pets(), fragmentPage({.kind = ITEM_TYPE::chongwu_suipian,
                                    .title = tr("@petSpirit"),
                                    .compound = tr("@Compound"),
                                    .made = tr("@pet") + tr("@composeSuc"),
                                    .full = messageText(bagFull),
                                    .badge = Badge::Pets,
                                    .dropped = false})},
             page);
}

OwnedPage PetsScene::pets() {
    const auto renewed = [this] { renew(); };
    const auto look = [=, this](const Owned& pet) { open<PetBox>({.pet = pet.object}).onClosed(renewed); };
    const auto advance = [=, this](const Owned& pet) {
        if (mayOpen(OPENCHECK_TYPE::XiaKe_JinJie)) open<PetAdvancement>({.pet = pet.object}).onClosed(renewed);
    };
    RowList<Owned>::Rows rows{
        .rows = [] { return ranked(player().pets().all()); },
        .layout = "pet/row",
        .bind = bindPet,
        .touch = {{"qianghuaBtn", [this](const Owned& pet) { openPetFeeding(*this, pet.object); }},
                  {"jinjieBtn", advance},
                  {"iconSprite", look}},
        .empty = tr("@NoPets")};
    return {.title = tr("@pet"),
            .rows = OwnedPage::listOf<Owned>(std::move(rows)),
            .outdated = [] { return outdated({ITEM_TYPE::chongwu}); },
            .held = [] { return int(player().pets().all().size()); },
            .bag = BAG_TYPE::chongwu,
            .sale = saleOfPets(),
            .shown =
                [this] {
                    if (Ui* first = list().rowUi(0)) {
                        guide("herolist_zhujue_jinjie_btn", (*first)["jinjieBtn"]);
                        guide("herolist_zhujue_head_btn", (*first)["iconSprite"]);
                    }
                }};
}

void addPetScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        player().pets().outdate();
        return optional(outdated({ITEM_TYPE::chongwu}));
    };
    const auto build = [](const Value& page, const List<Value>&) {
        return std::make_unique<PetsScene>(page.toInt() == 2 ? 1 : 0);
    };
    const auto look = [](const Thing& pet, const Owned* own, const std::string& progress) -> std::unique_ptr<Popup> {
        if (onlyFeeds(pet)) return nullptr;
        return std::make_unique<PetBox>(PetBox::Options{.other = own ? *own : petOfKind(pet.id), .note = progress});
    };
    setInfoPopup(ITEM_TYPE::chongwu, look);
    navigator.add(GAME_STATE::STATE_PET, {.rules = {OPENCHECK_TYPE::ChongWu}, .fetch = fetch, .build = build});
}
