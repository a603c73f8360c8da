#include "game/Equip/EquipScene.h"

#include "data/Player.h"
#include "data/Rank.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Core/Navigator.h"
#include "game/Equip/CostumeBox.h"
#include "game/Equip/CostumeInfo.h"
#include "game/Equip/EquipRows.h"
#include "game/Equip/EquipmentInfo.h"
#include "game/Equip/ReforgeBox.h"
#include "game/Equip/StrengthenBox.h"
#include "game/Equip/Wardrobe.h"
#include "game/Player/OwnLineUp.h"
#include "net/Renew.h"
#include "net/requests/Equipment.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/Jumps.h"

namespace {

using enum ITEM_TYPE;

constexpr int noneChosen = 500011;
constexpr int bagFull = 3;  // a message

List<Ware> piecesToSell() {
    List<Ware> wares;
    for (const Owned& piece : ranked(spares(player().equipment().all())))
        if (piece.row()["sale"].toInt() != 0) wares.push_back(wareOf(piece, piece.record["silver"].toLong()));
    return wares;
}

Sale saleOfPieces() {
    Sale sale = saleOf(zhuangbei, errorText(noneChosen), piecesToSell, request::sellEquipment, "eids");
    sale.layout = "public/sold_gear";
    sale.bind = bindSoldPiece;
    return sale;
}

}  // namespace

EquipScene::EquipScene(int page) {
    showBadges(*this, ui, {{"tab3", {Badge::Equipment}}});
    setPages({pieces(), costumes(),
              fragmentPage({.kind = zhuangbei_suipian,
                            .title = tr("@sz_suipian"),
                            .compound = tr("@Compound"),
                            .made = tr("@composeSuc"),
                            .full = messageText(bagFull),
                            .badge = Badge::Equipment})},
             page);
}

OwnedPage EquipScene::pieces() {
    const auto renewed = [this] { renew(); };
    const auto strengthen = [=, this](const Owned& piece, bool many) {
        if (mayOpen(OPENCHECK_TYPE::ZhuangBei_QiangHua))
            open<StrengthenBox>({.piece = piece, .many = many}).onClosed(guard(renewed));
    };
    const auto reforge = [=, this](const Owned& piece) {
        if (mayOpen(OPENCHECK_TYPE::XiLian)) open<ReforgeBox>({.piece = piece}).onClosed(guard(renewed));
    };
    RowList<Owned>::Rows rows{.rows = [] { return ranked(player().equipment().all()); },
                              .layout = "equip/piece_row",
                              .bind = bindPiece,
                              .touch = {{"qianghuaBtn", [=](const Owned& piece) { strengthen(piece, false); }},
                                        {"autoBtn", [=](const Owned& piece) { strengthen(piece, true); }},
                                        {"jinglianBtn", reforge},
                                        {"iconSprite", [this](const Owned& piece) { look(piece); }}},
                              .empty = tr("@NothingHere")};
    return {.title = tr("@Equit"),
            .rows = OwnedPage::listOf<Owned>(std::move(rows)),
            .outdated = [] { return ownLineUp().questions({zhuangbei}); },
            .held = [] { return int(player().equipment().all().size()); },
            .bag = BAG_TYPE::zhuangbei,
            .sale = saleOfPieces()};
}

OwnedPage EquipScene::costumes() {
    const auto renewed = [this] { renew(); };
    const auto strengthen = [=, this](const Owned& costume) {
        open<CostumeBox>({.costume = costume}).onClosed(guard(renewed));
    };
    const auto look = [=, this](const Owned& costume) {
        open<CostumeInfo>({.costume = costume}).onClosed(guard(renewed));
    };
    RowList<Owned>::Rows rows{.rows = [] { return ranked(player().costumes().all()); },
                              .layout = "equip/costume_row",
                              .bind = bindCostume,
                              .touch = {{"checkBtn", strengthen}, {"iconSprite", look}},
                              .empty = tr("@NothingHere")};
    return {.title = tr("@shizhuang"),
            .rows = OwnedPage::listOf<Owned>(std::move(rows)),
            .outdated = [] { return outdated({shizhuang}); },
            .held = [] { return int(player().costumes().all().size()); },
            .places = table("data_config_config").one()["max_shizhuang_num"].toInt()};
}

void EquipScene::look(const Owned& piece) {
    EquipmentInfo::Options options{.piece = piece};
    if (const Maybe<const LineUpHero> wearer = ownLineUp().at(piece.place)) options.wearer = *wearer;
    open<EquipmentInfo>(std::move(options)).onClosed([this] { renew(); });
}

void addEquipmentScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        player().equipment().outdate();
        return optional(ownLineUp().questions({zhuangbei}));
    };
    const auto build = [](const Value& page, const List<Value>&) {
        return std::make_unique<EquipScene>(std::clamp(page.toInt(), 1, 3) - 1);
    };
    navigator.add(GAME_STATE::STATE_EQUIPMENT, {.fetch = fetch, .build = build});
}
