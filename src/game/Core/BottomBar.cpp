/*
 * Builds the main menu and keeps it in step with the current screen and the player's data. One
 * table ties the buttons to their screens, and tap handlers, highlighting and greying out all loop
 * over it. The constructor connects taps, notices and badges; onEnterActiveScene then sets what
 * depends on the screen. A tap does not navigate by itself but hands the jump to the guard, which
 * decides whether it runs.
 */
#include "game/Core/BottomBar.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "engine/Effect.h"
#include "game/Core/Navigator.h"
#include "ui/Badges.h"

namespace {

struct MenuEntry {
    const char* buttonName;
    ScreenId screen;
    // Entries with one key leave the second element null, so loops over the keys must check for
    // that.
    std::array<const char*, 2> guideKeys;
};
constexpr MenuEntry menuEntries[] = {
    {"mainSceneBtn", ScreenId::HomeScreen, {"zhujiemian_btn_shouye", "zhenrong_btn_shouye"}},
    {"formSettingBtn", ScreenId::LineUpScreen, {"zhujiemian_btn_zhenrong"}},
    {"battleBtn", ScreenId::CampaignScreen, {"zhenrong_btn_fuben"}},
    {"activityBtn", ScreenId::ChallengesScreen, {"zhujiemian_btn_huodong"}},
    {"bagBtn", ScreenId::BagScreen, {"zhujiemian_btn_beibao"}},
    {"shopBtn", ScreenId::ShopScreen, {"zhujiemian_btn_shangcheng"}},
};
// The button of the current screen stands this much higher.
constexpr float currentButtonLift = 8;

// An arrow shows beginners where the campaign continues.
bool isBeginner() {
    const Json config = table("data_config_config").onlyRow();
    // The lower level is included and the upper one is not: limits of 5 and 10 cover the levels 5
    // to 9.
    return player().level() >= config["tip_jianghu_level_begin"].toInt() &&
           player().level() < config["tip_jianghu_level"].toInt();
}

}  // namespace

BottomBar::BottomBar(LeaveGuard confirmLeaving) : UiController(static_cast<Widget&>(*this)) {
    Node& bar = addLayout("public/bottom_frame", *this);
    setSize(bar.size());
    setAnchor({0.5f, 0});
    bar.setPosition({size().width / 2, size().height / 2});

    for (const MenuEntry& entry : menuEntries)
        onTap(entry.buttonName, [confirmLeaving, screen = entry.screen] {
            // The guard and the screen are held by copy, as the constructor's parameter is gone
            // when the tap comes.
            confirmLeaving([screen] { navigator().goToScreen(screen); });
        });
    // A change of the player, such as a new level, may unlock a screen while the bar is showing.
    onNotice(NoticeKey::playerChanged, [this] { greyOutLockedButtons(); });
    bindBadges(*this, ui,
               {{"formSettingBtn", {Badge::BetterEquipment}},
                {"battleBtn", {Badge::CampaignChests}},
                {"bagBtn", {Badge::GiftPacks}},
                {"shopBtn", {Badge::Recruiting}, BadgeStyle::Dot, [] {
                     return navigator().isUnlocked(ScreenId::ShopScreen);
                 }}});
}

void BottomBar::onEnterActiveScene() {
    ScreenId currentScreen = navigator().currentScreenId();
    // Chapters have no button of their own, so they count as part of the campaign.
    if (currentScreen == ScreenId::ChapterScreen) currentScreen = ScreenId::CampaignScreen;
    for (const MenuEntry& entry : menuEntries) {
        Button& button = ui.get<Button>(entry.buttonName);
        const bool isCurrent = entry.screen == currentScreen;
        // The lift is relative, so it may only be applied when the state changes. A button at 40
        // goes to 48, stays there when the same screen is entered again, and returns to 40 later.
        // setSelected must follow, since isSelected still tells the previous state here.
        if (isCurrent != button.isSelected())
            button.setY(button.position().y + (isCurrent ? currentButtonLift : -currentButtonLift));
        button.setSelected(isCurrent);
        // This compares with the real screen, so on a chapter the campaign button is highlighted
        // but still named for the guide.
        for (const char* key : entry.guideKeys)
            if (key && entry.screen != navigator().currentScreenId()) nameForGuide(key, button);
    }
    setCampaignArrowVisible(isBeginner() && currentScreen != ScreenId::CampaignScreen);
    greyOutLockedButtons();
}

// Grey buttons still receive taps, which show the level that unlocks them.
void BottomBar::greyOutLockedButtons() {
    for (const MenuEntry& entry : menuEntries) ui[entry.buttonName].setGreyscale(!navigator().isUnlocked(entry.screen));
}

void BottomBar::setCampaignArrowVisible(bool isVisible) {
    // The weak reference is empty when no arrow exists, so repeated calls neither add a second
    // arrow nor destroy a missing one.
    if (isVisible == bool(campaignArrow_)) return;
    if (isVisible)
        campaignArrow_ =
            loopEffect(*this, ui["battleBtn"], "guide_arrow",
                       {.position = Point{0, -13}, .parentAnchor = Point{0.5f, 1}, .zOrder = 20, .scale = 0.53f});
    else
        campaignArrow_->destroy();
}
