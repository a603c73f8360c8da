/*
 * Builds the contest's screen from a list of pages chosen by phase, and keeps it in step with the
 * shared contest state. The constructor remembers the phase it draws in shownPhase_. Polling, and
 * one extra fetch when the scene becomes active, both end in handlePhaseChange, which compares
 * that memory with the state. A change that needs other pages replaces the screen, while a smaller
 * one updates the title and lets the open page load again.
 */
#include "game/CrossContest/CrossContestScene.h"

#include <fmt/ranges.h>

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/ChampionsPage.h"
#include "game/CrossContest/SchedulePage.h"
#include "game/CrossContest/SelectionPage.h"
#include "game/CrossContest/SelectionRankingPage.h"
#include "game/CrossContest/SignUpPage.h"
#include "game/Owned/OwnedScene.h"
#include "game/Trade/ExchangeShops.h"
#include "ui/HelpPopup.h"
#include "ui/Toast.h"

namespace {

// The position in a list, counted from 1, is the page number, and the title key identifies a page
// across phases. If these lists change, haveSamePages in handlePhaseChange must still agree with
// them.
List<PageEntry> pagesOf(CrossContestPhase phase) {
    const PageEntry schedule{"@kfs_juesaisaicheng", {}, pageBuilder<SchedulePage>()},
        shop{"@kfs_duihuan", {}, pageBuilder<ShopPage>(exchangeShopConfig(ExchangeShopKind::CrossContest))};
    if (phase == CrossContestPhase::Selection)
        return {{"@kfs_xuanbasai", {}, pageBuilder<SelectionPage>()},
                {"@kfs_paihangbang", {}, pageBuilder<SelectionRankingPage>()},
                shop,
                {"@kfs_wangjiehuigu", {}, pageBuilder<ChampionsPage>(true)}};
    if (phase == CrossContestPhase::SignUp) return {{"@kfs_baoming", {}, pageBuilder<SignUpPage>()}, schedule, shop};
    return {{"@kfs_wulinyinghao", {}, pageBuilder<ChampionsPage>(false)}, schedule, shop};
}

std::string rules() {
    const std::string text = table("data_message_message").find(int(HelpTopic::CrossContest))["text"].toString();
    return fillNumberedPlaceholders(text, {fmt::format("{}", fmt::join(crossContest().serverNames(), "、"))});
}

}  // namespace

// shownPhase_ is declared before pageArea_ and so is initialized first, which pagesOf(shownPhase_)
// relies on.
CrossContestScene::CrossContestScene(int pageNumber)
    : BaseScene({.secondBarLayout = "kuafu/tabs",
                 .backgroundPicture = crossContest().phase() == CrossContestPhase::Selection
                                          ? FrameOptions().backgroundPicture
                                          : "kuafu/arena",
                 .showsStaminaInsteadOfMoney = true}),
      shownPhase_(crossContest().phase()),
      pageArea_(addPages(pagesOf(shownPhase_), pageNumber)) {
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.text = rules(), .title = tr("@ActivityHelpTitle")}); });
    pollPhase(*this, [this] { handlePhaseChange(); });
    showPhaseTitle();
}

void CrossContestScene::onEnterActiveScene() {
    playThemeMusic();
    // The phase may have changed while another screen covered this one.
    fetchPhase(*this, [this] { handlePhaseChange(); });
}

void CrossContestScene::goBack() {
    navigator().goToScreen(ScreenId::ChallengesScreen);
}

// If the new phase has other pages, the screen is built again. Otherwise only the title and the page change.
void CrossContestScene::handlePhaseChange() {
    const CrossContestPhase now = crossContest().phase();
    if (now == shownPhase_) return;
    // This relies on the order of the enumerators. From RoundOf16 to BeforeQuarterFinals the pages
    // stay, but from SignUp to BracketDraw the screen is replaced.
    const auto haveSamePages = [](CrossContestPhase a, CrossContestPhase b) {
        return a > CrossContestPhase::SignUp && b > CrossContestPhase::SignUp;
    };
    if (!haveSamePages(now, shownPhase_))
        return navigator().openNewScreen(ScreenId::CrossContestScreen, samePageNumberIn(now));
    // This must come before showPhaseTitle, which reads shownPhase_.
    shownPhase_ = now;
    showPhaseTitle();
    if (pageArea_.page()) pageArea_.page()->refetch();
}

// Returns the number of the page that is open now, or 1 if the new phase does not have it.
int CrossContestScene::samePageNumberIn(CrossContestPhase newPhase) const {
    // shownPhase_ must still hold the old phase here. When Selection gives way to SignUp, an open
    // shop is found again as page 3, while the ranking on page 2 has no counterpart and leads to
    // page 1.
    const List<PageEntry> currentPages = pagesOf(shownPhase_), newPages = pagesOf(newPhase);
    const auto same = std::ranges::find(newPages, currentPages[std::size_t(locationInScreen().toInt(1)) - 1].titleKey,
                                        &PageEntry::titleKey);
    return same == newPages.end() ? 1 : int(same - newPages.begin()) + 1;
}

void CrossContestScene::showPhaseTitle() {
    const Json row = table("data_kuafuzhanconfig_kuafuzhanconfig").find(int(shownPhase_));
    ui.setText("kuafu_state_title", row["onthetittle"].toInt(1) == 1 ? phaseName(shownPhase_) : "");
}
