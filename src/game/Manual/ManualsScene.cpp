#include "game/Manual/ManualsScene.h"

#include "data/Manual.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Manual/ManualInfo.h"
#include "game/Manual/Manuals.h"
#include "net/Renew.h"
#include "ui/AskFirst.h"
#include "ui/Badges.h"
#include "ui/ItemIcon.h"

namespace {

void bindManual(Ui& row, const Owned& manual) {
    const int floor = manual.record["floor"].toInt(1);
    const Teaching lesson = taughtBy(manual.id, floor);
    row.icon("iconSprite", manual);
    row.text("nameLabel", manual.name(), manual.color());
    row.text("lvLabel", fmt::format("{}　{}", tr(lesson.kind == Teaching::Talent ? "@InnerManual" : "@SkillManual"),
                                    tr("@CheatsCeng", floor)));
    row.text("skillLabel", fmt::format("{}　{}", lesson.name, lesson.text));
    row.text("equipHeroName", manual.wearer > 0 ? tr("@EquipAt", Thing::hero(manual.wearer).name()) : "");
}

}  // namespace

ManualsScene::ManualsScene(int page) {
    showBadges(*this, ui, {{"tab2", {Badge::Manuals}}});
    setPages({manuals(), fragmentPage({.kind = ITEM_TYPE::xinfa_suipian,
                                       .title = tr("@sz_suipian"),
                                       .compound = tr("@Compound"),
                                       .made = tr("@CheatsCompoundSucceed"),
                                       .full = tr("@ManualBagFull"),
                                       .badge = Badge::Manuals,
                                       .dropped = false})},
             page);
    leadTo(GAME_STATE::STATE_HANDBOOK_CHEATS, {"@Roam", GAME_STATE::STATE_CHUANGDANG});
}

OwnedPage ManualsScene::manuals() {
    const auto renewed = [this] { renew(); };
    const auto study = [=, this](const Owned& manual) { studyManual(*this, manual, renewed); };
    const auto look = [=, this](const Owned& manual) { open<ManualInfo>({.manual = manual}).onClosed(guard(renewed)); };
    RowList<Owned>::Rows rows{.rows = [this] { return order_.of(ranked(player().manuals().all())); },
                              .layout = "manual/row",
                              .bind = bindManual,
                              .touch = {{"yanxiBtn", study}},
                              .tap = look,
                              .empty = tr("@NoManuals")};
    const auto inNewOrder = [this, list = OwnedPage::listOf<Owned>(std::move(rows))](Node& place) {
        order_.forget();
        return list(place);
    };
    return {.title = tr("@Cheats"),
            .rows = inNewOrder,
            .outdated = [] { return outdated({ITEM_TYPE::cheats}); },
            .held = [] { return int(player().manuals().all().size()); },
            .bag = BAG_TYPE::cheats};
}

void addManualScreens(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        player().manuals().outdate();
        return optional(outdated({ITEM_TYPE::cheats}));
    };
    const auto build = [](const Value& page, const List<Value>&) {
        return std::make_unique<ManualsScene>(page.toInt() == 2 ? 1 : 0);
    };
    navigator.add(GAME_STATE::STATE_MIJI, {.rules = {OPENCHECK_TYPE::Cheats}, .fetch = fetch, .build = build});
}
