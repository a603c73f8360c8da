#include "game/Core/BottomBar.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "ui/Badges.h"

namespace {

struct Way {
    const char* button;
    GAME_STATE screen;
    std::array<const char*, 2> guides;  // its keys for the guided start
};
constexpr Way ways[] = {
    {"mainSceneBtn", GAME_STATE::STATE_MAIN_MENU, {"zhujiemian_btn_shouye", "zhenrong_btn_shouye"}},
    {"formSettingBtn", GAME_STATE::STATE_ZHENRONG, {"zhujiemian_btn_zhenrong"}},
    {"battleBtn", GAME_STATE::STATE_FUBEN, {"zhenrong_btn_fuben"}},
    {"activityBtn", GAME_STATE::STATE_HUODONG, {"zhujiemian_btn_huodong"}},
    {"bagBtn", GAME_STATE::STATE_BEIBAO, {"zhujiemian_btn_beibao"}},
    {"shopBtn", GAME_STATE::STATE_SHOP, {"zhujiemian_btn_shangcheng"}},
};
constexpr float lift = 8;  // of the lit one

// Beginners are shown where the adventure goes on.
bool isBeginner() {
    const Value config = table("data_config_config").one();
    return player().level() >= config["tip_jianghu_level_begin"].toInt() &&
           player().level() < config["tip_jianghu_level"].toInt();
}

}  // namespace

BottomBar::BottomBar(Leave leave) : Screen(static_cast<Widget&>(*this)) {
    Node& bar = load("public/bottom_frame", *this);
    setSize(bar.size());
    setAnchor({0.5f, 0});
    bar.setPosition({size().width / 2, size().height / 2});

    for (const Way& way : ways)
        onTap(way.button, [leave, screen = way.screen] { leave([screen] { navigator().changeState(screen); }); });
    on(NoticeKey::MainMenuScene_Update, [this] { greyLocked(); });
    showBadges(
        *this, ui,
        {{"formSettingBtn", {Badge::BetterEquipment}},
         {"battleBtn", {Badge::CampaignChests}},
         {"bagBtn", {Badge::GiftPacks}},
         {"shopBtn", {Badge::Recruiting}, BadgeLook::Dot, [] { return navigator().isOpen(GAME_STATE::STATE_SHOP); }}});
}

void BottomBar::onEnter() {
    GAME_STATE here = navigator().currentState();
    if (here == GAME_STATE::STATE_SUBMAP) here = GAME_STATE::STATE_FUBEN;
    for (const Way& way : ways) {
        Button& button = ui.get<Button>(way.button);
        const bool lit = way.screen == here;
        if (lit != button.selected()) button.setY(button.position().y + (lit ? lift : -lift));
        button.setSelected(lit);
        for (const char* key : way.guides)
            if (key && way.screen != navigator().currentState()) guide(key, button);
    }
    pointToStages(isBeginner() && here != GAME_STATE::STATE_FUBEN);
    greyLocked();
}

// A touch on a locked one tells the level that opens it.
void BottomBar::greyLocked() {
    for (const Way& way : ways) ui[way.button].setGrey(!navigator().isOpen(way.screen));
}

void BottomBar::pointToStages(bool wanted) {
    if (wanted == bool(arrow_)) return;
    if (wanted)
        arrow_ = showEffect(*this, ui["battleBtn"], "guide_arrow",
                            {.at = Point{0, -13}, .from = Point{0.5f, 1}, .z = 20, .scale = 0.53f, .loop = true});
    else
        arrow_->remove();
}
