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

// The shop tells anew what is left whenever it is opened, and stays the same for whoever is choosing something there.
struct CrossShop : CrossPage {
    explicit CrossShop(Size size) : CrossPage(size, "") {}
    void refresh() override {
        if (shop_) return shop_->load();
        shop_ = &make<ShopPage>(size(), exchangeShop(ExchangeShop::ENUM_KUAFU_SHOP_TYPE));
    }
    ShopPage* shop_ = nullptr;
};

template <class P, class... A>
auto maker(A... more) {
    return [=](Size size) { return std::make_unique<P>(size, more...); };
}

std::string rules() {
    const std::string text = table("data_message_message").find(int(Help::CrossServerContest))["text"].toString();
    std::string names;
    for (const std::string& name : crossContest().servers()) names += name + "、";
    return fillText(text, {names});
}

}  // namespace

std::vector<CrossContestScene::Page> CrossContestScene::pagesOf(KuafuState phase) {
    const Page schedule{"@kfs_juesaisaicheng", maker<SchedulePage>()}, shop{"@kfs_duihuan", maker<CrossShop>()};
    if (phase == KuafuState::xuanba)
        return {{"@kfs_xuanbasai", maker<SelectionPage>()},
                {"@kfs_paihangbang", maker<SelectionRanks>()},
                shop,
                {"@kfs_wangjiehuigu", maker<ChampionsPage>(true)}};
    if (phase == KuafuState::apply) return {{"@kfs_baoming", maker<SignUpPage>()}, schedule, shop};
    return {{"@kfs_wulinyinghao", maker<ChampionsPage>(false)}, schedule, shop};
}

CrossContestScene::CrossContestScene()
    : BaseScene({.subTop = "kuafu/tabs",
                 .background = crossContest().phase() == KuafuState::xuanba ? Frame().background : "kuafu/arena",
                 .stamina = true}),
      phase_(crossContest().phase()),
      pages_(pagesOf(phase_)) {
    std::vector<std::string> titles;
    for (const Page& page : pages_) titles.push_back(tr(page.title));
    nameTabs(ui, titles);
    tabs({"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { show(tab); });
    onTap("desc_Btn", [this] { open<HelpBox>({.text = rules(), .title = tr("@ActivityHelpTitle")}); });
    followContest(*this, [this] { follow(); });
    tellPhase();
    show(0);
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
    if (!sameSort(now, phase_)) return navigator().setState(GAME_STATE::STATE_KUAFU_MAIN);
    phase_ = now;
    tellPhase();
    show(tabs().current());
}

void CrossContestScene::tellPhase() {
    const Value row = table("data_kuafuzhanconfig_kuafuzhanconfig").find(int(phase_));
    ui.text("kuafu_state_title", row["onthetittle"].toInt(1) == 1 ? nameOf(phase_) : "");
}

void CrossContestScene::show(int tab) {
    for (Page& page : pages_)
        if (page.page) page.page->setVisible(false);
    Page& chosen = pages_[std::size_t(tab)];
    if (!chosen.page) {
        const Rect box = contentBox();
        chosen.page = &add(chosen.make({box.width, box.height}), {.at = Point{box.x, box.y}, .z = 1});
    }
    chosen.page->setVisible(true);
    chosen.page->refresh();
}
