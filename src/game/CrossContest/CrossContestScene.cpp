#include "game/CrossContest/CrossContestScene.h"

#include <fmt/ranges.h>

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Sound.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/ChampionsPage.h"
#include "game/CrossContest/SchedulePage.h"
#include "game/CrossContest/SelectionPage.h"
#include "game/CrossContest/SelectionRanks.h"
#include "game/CrossContest/SignUpPage.h"
#include "game/Owned/OwnedScene.h"
#include "game/Trade/ExchangeShops.h"
#include "ui/HelpBox.h"
#include "ui/Toast.h"

namespace {

List<PageEntry> pagesOf(KuafuState phase) {
    const PageEntry schedule{"@kfs_juesaisaicheng", {}, makePage<SchedulePage>()},
        shop{"@kfs_duihuan", {}, makePage<ShopPage>(exchangeShop(ExchangeShop::ENUM_KUAFU_SHOP_TYPE))};
    if (phase == KuafuState::xuanba)
        return {{"@kfs_xuanbasai", {}, makePage<SelectionPage>()},
                {"@kfs_paihangbang", {}, makePage<SelectionRanks>()},
                shop,
                {"@kfs_wangjiehuigu", {}, makePage<ChampionsPage>(true)}};
    if (phase == KuafuState::apply) return {{"@kfs_baoming", {}, makePage<SignUpPage>()}, schedule, shop};
    return {{"@kfs_wulinyinghao", {}, makePage<ChampionsPage>(false)}, schedule, shop};
}

std::string rules() {
    const std::string text = table("data_message_message").find(int(Help::CrossServerContest))["text"].toString();
    return fillText(text, {fmt::format("{}", fmt::join(crossContest().servers(), "、"))});
}

}  // namespace

CrossContestScene::CrossContestScene(int page)
    : BaseScene({.subTop = "kuafu/tabs",
                 .background = crossContest().phase() == KuafuState::xuanba ? Frame().background : "kuafu/arena",
                 .stamina = true}),
      phase_(crossContest().phase()),
      room_(pages(pagesOf(phase_), page)) {
    onTap("helpBtn", [this] { openOnce<HelpBox>({.text = rules(), .title = tr("@ActivityHelpTitle")}); });
    followContest(*this, [this] { follow(); });
    tellPhase();
}

void CrossContestScene::onEnter() {
    sound().music(titleMusic());
    askForPhase(*this, [this] { follow(); });  // it may have ended while another screen lay over this one
}

void CrossContestScene::back() {
    navigator().changeState(GAME_STATE::STATE_HUODONG);
}

// A phase with other pages builds the screen anew, with whatever lies over it; of the others only the title changes.
void CrossContestScene::follow() {
    const KuafuState now = crossContest().phase();
    if (now == phase_) return;
    const auto sameSort = [](KuafuState a, KuafuState b) { return a > KuafuState::apply && b > KuafuState::apply; };
    if (!sameSort(now, phase_)) return navigator().setState(GAME_STATE::STATE_KUAFU_MAIN, pageIn(now));
    phase_ = now;
    tellPhase();
    if (room_.page()) room_.page()->renew();
}

// The one that is open, where that phase has it, too.
int CrossContestScene::pageIn(KuafuState phase) const {
    const List<PageEntry> here = pagesOf(phase_), there = pagesOf(phase);
    const auto same = std::ranges::find(there, here[std::size_t(spot().toInt(1)) - 1].title, &PageEntry::title);
    return same == there.end() ? 1 : int(same - there.begin()) + 1;
}

void CrossContestScene::tellPhase() {
    const Value row = table("data_kuafuzhanconfig_kuafuzhanconfig").find(int(phase_));
    ui.text("kuafu_state_title", row["onthetittle"].toInt(1) == 1 ? nameOf(phase_) : "");
}
