/*
 * Shows two pools of ten prizes and draws from the chosen one. A reply of the state request fills
 * the prizes, costs and points, and refreshPrizesAndPrice derives the display from these and
 * pool_. A draw's reply first returns to the pool it was made in, then runs the light from its
 * last resting cell to the drawn one, and shows the rewards afterwards. Pools and cells count from
 * 1, so array and list indexes subtract 1. While the light runs, the tabs refuse to change the
 * pool, because the run and the shown prizes must belong together.
 */
#include "game/Luck/LuckyPoolPage.h"

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "game/Luck/LimitedHeroes.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/FeatureLock.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Landscape.h"
#include "ui/PrizesPopup.h"
#include "ui/RewardsView.h"

namespace {

constexpr int petActivityType = 2, pointsCostType = 1;
// The light runs around three times before it continues to the drawn cell.
constexpr int cellsBeforeResult = 30;
constexpr double resultPauseSeconds = 0.5;

// Keeps the chosen pool when the page is built again after a resize or at midnight.
struct LastShownPool {
    // Pool 2 is the great one.
    int number = 2;
};
const HubPageRegistrar luckyPool{HubPageId::LuckyPool, {.build = pageBuilder<LuckyPoolPage>()}};

}  // namespace

LuckyPoolPage::LuckyPoolPage(Size size) : Page(size, "luck/pool"), draws_(*this) {
    showLandscape(ui, "sceneSprite", "luck/pool");
    // Stays hidden until loadAndShow has filled the prizes and prices.
    ui.setVisible("all", false);
    // This must precede setUpTabs, which takes its first tab from pool_.
    pool_ = Pool(context().model<LastShownPool>().number);
    // Tabs count from 0 and pools from 1, so tab 1 opens pool 2. The result tells whether the tab
    // may open.
    const auto openPool = [this](int tab) {
        if (isLightRunning_) return false;
        choosePool(Pool(tab + 1));
        return true;
    };
    setUpTabs({"btn_common", "btn_supper"}, openPool, pool_ - 1);
    // The cost type is asked first, because the source of the points only matters when a draw
    // costs points.
    onTap("helpBtn", [this] {
        findOrOpen<HelpPopup>({.topic = !costsPointsInsteadOfGold_ ? HelpTopic::GoldPool
                                        : pointsComeFromPetDraws_  ? HelpTopic::PointsPool
                                                                   : HelpTopic::CardPool});
    });
    onTap("btn_rankList", [this] {
        send(request::luckyPoolRanking, {}, {.then = [this](const Json& reply) { openRankingPopup(reply); }});
    });
    onTap("drawBtn", [this] { drawOrOpenPointSource(); });
    // The handlers are set once and read pool_ at the touch, so they serve both pools. Cell 3 of
    // the great pool gives index (2 - 1) * 10 + 3 - 1 = 12.
    for (int cell = 1; cell <= cellCount; ++cell)
        onTap(fmt::format("cell{}", cell),
              [this, cell] { showItemInfo(prizesOfBothPools_.at(std::size_t((pool_ - 1) * cellCount + cell - 1))); });
    refetch();
}

void LuckyPoolPage::refetch() {
    fetchUntilSuccessful(*this, request::luckyPoolState, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void LuckyPoolPage::loadAndShow(const Json& reply) {
    pointsComeFromPetDraws_ = reply["activityType"].toInt() == petActivityType;
    costsPointsInsteadOfGold_ = reply["costType"].toInt() == pointsCostType;
    points_ = reply["point"].toInt();
    // The order matches pool_ - 1: first the common pool's cost, then the great one's.
    costPerDrawByPool_ = {reply["cost"][0].toInt(), reply["cost"][1].toInt()};
    prizesOfBothPools_ = itemStacksFrom(reply["bonus"]);
    // The highest index used is 19, for cell 10 of pool 2. A shorter list is padded to twenty
    // entries and a longer one is cut.
    prizesOfBothPools_.resize(2 * cellCount);
    ui.setText("datesLabel", tr("@ActivityTime", dateText(reply["startTime"]), dateText(reply["endTime"])));
    ui.setText("time_lbl", tr(pointsComeFromPetDraws_ ? "@Luckysm2" : "@Luckysm1"));
    endCountdown_.showCountdownAndReportEnd(ui["timeCountDown"], TimePoint(unixSecondsFrom(reply["endTimeMS"])),
                                            {.timeFormat = DurationFormat::DaysAndTime});
    ui.setVisible("all", true);
    refreshPrizesAndPrice();
}

// Both a touched tab and a draw's reply come here. The tab is selected without its handler, since
// that handler calls this method itself.
void LuckyPoolPage::choosePool(Pool pool) {
    pool_ = pool;
    context().model<LastShownPool>().number = pool;
    tabs().selectWithoutHandler(pool - 1);
    refreshPrizesAndPrice();
}

void LuckyPoolPage::refreshPrizesAndPrice() {
    for (int cell = 1; cell <= cellCount; ++cell) {
        const ItemStack& item = prizesOfBothPools_[std::size_t((pool_ - 1) * cellCount + cell - 1)];
        ui.setIcon(fmt::format("cell{}", cell), item, {.count = item.count, .showsName = true});
    }
    // Each pool remembers its own resting cell, so changing pools puts the light back where it
    // last stopped there.
    lightCell(lastCellNumberByPool_[std::size_t(pool_) - 1]);
    showDrawPrice(ui, "draw", price());
    const int cost = costPerDrawByPool_[std::size_t(pool_) - 1];
    ui.setVisible("pointsNode", costsPointsInsteadOfGold_);
    // The divisor is at least 1, so a cost of 0 does not divide by zero, and the share is capped
    // at full. With a cost of 20, 5 points give 0.25 and 30 points give 1.
    ui.setShare("energy", std::min(1.f, float(points_) / float(std::max(cost, 1))));
    ui.setText("mValue", tr("@pointsOf", points_, cost));
    // This is the same condition as in drawOrOpenPointSource, so the label matches what a touch
    // will do. Change both together.
    ui.setText("drawBtn", tr(costsPointsInsteadOfGold_ && !hasEnoughPoints() ? "@Luckyqzm" : "@Luckycq"));
}

// A price in points is only a text, and the gold cost keeps its default. Only a gold price fills
// the cost.
DrawPrice LuckyPoolPage::price() const {
    const int cost = costPerDrawByPool_[std::size_t(pool_) - 1];
    if (costsPointsInsteadOfGold_) return {.otherPriceText = tr("@pointsCost", cost)};
    return {.cost = {Item::fromItemTable(ItemCost::goldId), cost}};
}

// Sets each of the ten lights, so no caller has to switch off the previous one.
void LuckyPoolPage::lightCell(int cellNumber) {
    for (int i = 1; i <= cellCount; ++i) ui.setVisible(fmt::format("light{}", i), i == cellNumber);
}

// Only the way to the pet draws checks access first. The shop opens without a check.
void LuckyPoolPage::openPointSource() const {
    if (!pointsComeFromPetDraws_) return navigator().goToScreen(ScreenId::ShopScreen);
    if (checkAccess(Feature::PetDraw)) navigator().goToScreen(ScreenId::ActivityHubScreen, int(HubPageId::PetDraw));
}

void LuckyPoolPage::drawOrOpenPointSource() {
    if (costsPointsInsteadOfGold_ && !hasEnoughPoints()) return openPointSource();
    // This captures nothing of the page and works from the reply alone.
    const auto updateModels = [](const Json& reply) { applyGains(itemStacksFrom(reply["getItem"])); };
    // Keeps the pool of the touch by value, because pool_ can change before the reply comes. The
    // points are stored before choosePool, which redraws the bar and the button from them.
    const auto then = [this, pool = pool_](const Json& reply) {
        if (costsPointsInsteadOfGold_) points_ = reply["point"].toInt();
        // The player may have opened the other pool meanwhile.
        choosePool(pool);
        // The index is later used for an array and for the light, so it is forced into 1 to 10: a
        // 0 becomes 1 and a 12 becomes 10.
        runLightThenShowRewards(std::clamp(reply["index"].toInt(), 1, cellCount), itemStacksFrom(reply["getItem"]));
    };
    // After a lost reply the page cannot tell whether the draw took place, so it fetches the state
    // again.
    draws_.confirmDraw(request::drawFromLuckyPool, {{"actType", int(pool_)}},
                       {.updateModels = updateModels,
                        .then = then,
                        .onLostReply = [this] { refetch(); },
                        .priceToDeduct = price().moneyPrice()},
                       Requirement::none(), price());
}

void LuckyPoolPage::runLightThenShowRewards(int cellNumber, List<ItemStack> rewards) {
    isLightRunning_ = true;
    // Stores the new resting cell and keeps the old one as the start of the run.
    const int from = std::exchange(lastCellNumberByPool_[std::size_t(pool_) - 1], cellNumber);
    // From cell 4 to cell 2 the light takes 30 + 2 - 4 = 28 steps and ends at (4 - 1 + 28) % 10 +
    // 1 = 2. Subtracting 1 before the remainder and adding it afterwards keeps the numbers in 1 to
    // 10, and the 0.5 rounds to the nearest cell.
    spinToResult(
        *this, cellsBeforeResult + cellNumber - from,
        [=, this](double passedCells) { lightCell((from - 1 + int(passedCells + 0.5)) % cellCount + 1); },
        [=, this] {
            // From here on the tabs work again, also while the rewards are shown.
            isLightRunning_ = false;
            showRewards(rewards);
        },
        resultPauseSeconds);
}

void LuckyPoolPage::openRankingPopup(const Json& reply) {
    PrizesPopup::Options options{.title = tr("@LuckyList")};
    options.heading = tr("@luckyPoints", reply["point"].toInt(), rankingPositionText(reply["rank"].toInt()));
    for (const Json& record : reply["ranks"]) {
        // The rank comes from the order of the records, so each record must add exactly one group,
        // even one without prizes. The first record finds no groups and gets rank 1.
        const int rank = int(options.groups.size()) + 1;
        // Players below the last rank of the table win nothing.
        const Json row = table("data_lucky_jiangli_lucky_jiangli").firstWhere([=](const Json& line) {
            return line["id"].toInt() == rank;
        });
        options.groups.push_back(
            {fmt::format("{}. {}\n{}", rank, record["name"].toString(), record["point"].toString()),
             row.isNull() ? List<ItemStack>() : itemStacksFrom(Json::array({row}))});
    }
    open<PrizesPopup>(options);
}
