/*
 * Lets the player draw from one of two pools, each with its own prize cells, cost and lit cell.
 * load() takes the prizes and costs of both from one reply, so switching pools with turnTo() needs
 * only show() afterwards and no request. A draw goes from win() through draws_ to runTo(), which
 * moves the light to the cell named in the reply and then shows the rewards. While the light runs,
 * runs_ keeps the tabs from switching.
 */
#include "game/Luck/LuckyPool.h"

#include "data/Activities.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Core/Navigator.h"
#include "game/Luck/LimitHeroModel.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Jumps.h"
#include "ui/PrizesBox.h"
#include "ui/RewardView.h"
#include "ui/Scenery.h"

namespace {

constexpr int pets = 2, points = 1;  // what it is about, and what it takes
constexpr int usualWay = 30;         // of the light, three times around, before it goes on to its cell
constexpr double rest = 0.5;         // before the prize is shown

// The pool that the player has turned to last: another window and a new day build the page anew.
struct LastPool {
    int number = 2;  // the great one
};
const ActivityPage luckyPool{nbActivityShowType::luckyPool, {.build = makePage<LuckyPool>()}};

}  // namespace

LuckyPool::LuckyPool(Size size) : Page(size, "luck/pool"), draws_(*this) {
    showScenery(ui, "sceneSprite", "luck/pool");
    ui.show("all", false);
    pool_ = Pool(context().model<LastPool>().number);
    const auto choose = [this](int tab) {
        if (runs_) return false;
        turnTo(Pool(tab + 1));
        show();
        return true;
    };
    tabs({"btn_common", "btn_supper"}, choose, pool_ - 1);
    onTap("helpBtn", [this] {
        openOnce<HelpBox>({.about = !forPoints_ ? Help::GoldPool : forPets_ ? Help::PointsPool : Help::CardPool});
    });
    onTap("btn_rankList",
          [this] { send(request::luckyPlayers, {}, {.then = [this](const Value& reply) { showRanks(reply); }}); });
    onTap("drawBtn", [this] { win(); });
    // The cells of both pools lie in one list: cell 3 of pool 2 has the index cells + 2.
    for (int cell = 1; cell <= cells; ++cell)
        onTap(fmt::format("cell{}", cell),
              [this, cell] { showInfo(prizes_.at(std::size_t((pool_ - 1) * cells + cell - 1))); });
    renew();
}

void LuckyPool::renew() {
    fetch(*this, request::luckyPool, {}, [this](const Value& reply) { load(reply); });
}

void LuckyPool::load(const Value& reply) {
    forPets_ = reply["activityType"].toInt() == pets;
    forPoints_ = reply["costType"].toInt() == points;
    points_ = reply["point"].toInt();
    cost_ = {reply["cost"][0].toInt(), reply["cost"][1].toInt()};
    prizes_ = rewardsFrom(reply["bonus"]);
    // The other methods index two full pools of cells, so a shorter list is filled up here and a
    // longer one cut.
    prizes_.resize(2 * cells);
    ui.text("datesLabel", tr("@ActivityTime", dateText(reply["startTime"]), dateText(reply["endTime"])));
    ui.text("time_lbl", tr(forPets_ ? "@Luckysm2" : "@Luckysm1"));
    period_.show(ui["timeCountDown"], Moment(dateOf(reply["endTimeMS"])), {.style = TimeStyle::Days});
    ui.show("all", true);
    show();
}

// Does not redraw the cells or the price, so show() has to follow, as it does in runTo().
void LuckyPool::turnTo(Pool pool) {
    pool_ = pool;
    context().model<LastPool>().number = pool;
    tabs().mark(pool - 1);
}

void LuckyPool::show() {
    for (int cell = 1; cell <= cells; ++cell) {
        const Reward& prize = prizes_[std::size_t((pool_ - 1) * cells + cell - 1)];
        ui.icon(fmt::format("cell{}", cell), prize, {.count = prize.count, .name = true});
    }
    light(cell_[std::size_t(pool_) - 1]);
    showPrice(ui, "draw", price());
    const int cost = cost_[std::size_t(pool_) - 1];
    ui.show("pointsNode", forPoints_);
    // At 30 points and a cost of 40 the bar is three quarters full; a cost of 0 counts as 1 to
    // avoid dividing by zero.
    ui.share("energy", std::min(1.f, float(points_) / float(std::max(cost, 1))));
    ui.text("mValue", tr("@pointsOf", points_, cost));
    ui.text("drawBtn", tr(forPoints_ && !enoughPoints() ? "@Luckyqzm" : "@Luckycq"));
}

DrawPrice LuckyPool::price() const {
    const int cost = cost_[std::size_t(pool_) - 1];
    if (forPoints_) return {.text = tr("@pointsCost", cost)};
    return {.cost = {Thing::item(Cost::gold), cost}};
}

void LuckyPool::light(int cell) {
    for (int i = 1; i <= cells; ++i) ui.show(fmt::format("light{}", i), i == cell);
}

void LuckyPool::earnPoints() const {
    if (!forPets_) return navigator().changeState(GAME_STATE::STATE_SHOP);
    if (mayOpen(OPENCHECK_TYPE::TianJiangMengChong))
        navigator().changeState(GAME_STATE::STATE_JINGCAI_HUODONG, int(nbActivityShowType::chongwuchouka));
}

void LuckyPool::win() {
    // Without enough points the button leads elsewhere instead of drawing, to match the text that
    // show() gives it.
    if (forPoints_ && !enoughPoints()) return earnPoints();
    const auto keep = [](const Value& reply) { won(rewardsFrom(reply["getItem"])); };
    // The pool is captured when the draw is sent, since pool_ may change before the reply; the
    // clamp keeps the index within the cells.
    const auto then = [this, pool = pool_](const Value& reply) {
        if (forPoints_) points_ = reply["point"].toInt();
        turnTo(pool);  // he may have looked at the other one meanwhile
        runTo(std::clamp(reply["index"].toInt(), 1, cells), rewardsFrom(reply["getItem"]));
    };
    draws_.draw(request::drawFromPool, {{"actType", int(pool_)}},
                {.keep = keep, .then = then, .doubtful = [this] { renew(); }, .price = price().money()},
                Needs::nothing(), price());
}

void LuckyPool::runTo(int cell, List<Reward> prizes) {
    // cell_ still holds the old cell here, so show() lights the start of the run and already shows
    // the new points.
    show();
    runs_ = true;
    const int from = std::exchange(cell_[std::size_t(pool_) - 1], cell);
    // The way is the usual rounds plus the distance between the cells. If there are 10 cells, a
    // run from 8 to 3 takes 30 + 3 - 8 = 25 steps and ends at (8 - 1 + 25) % 10 + 1 = 3. usualWay
    // must stay a multiple of cells, or the light would stop at the wrong one. Adding 0.5 rounds
    // to the nearest step.
    runAndRest(
        *this, usualWay + cell - from, [=, this](double gone) { light((from - 1 + int(gone + 0.5)) % cells + 1); },
        [=, this] {
            runs_ = false;
            showRewards(prizes);
        },
        rest);
}

void LuckyPool::showRanks(const Value& reply) {
    PrizesBox::Options options{.title = tr("@LuckyList")};
    options.heading = tr("@luckyPoints", reply["point"].toInt(), placeText(reply["rank"].toInt()));
    for (const Value& one : reply["ranks"]) {
        // The rank follows from the order of the list: with no place added yet, the first entry
        // gets 1.
        const int rank = int(options.places.size()) + 1;
        const Value row = table("data_lucky_jiangli_lucky_jiangli").first([=](const Value& line) {
            return line["id"].toInt() == rank;
        });  // those behind the last of its lines win nothing
        options.places.push_back({fmt::format("{}. {}\n{}", rank, one["name"].toString(), one["point"].toString()),
                                  row.isNull() ? List<Reward>() : rewardsFrom(Value::array({row}))});
    }
    open<PrizesBox>(options);
}
