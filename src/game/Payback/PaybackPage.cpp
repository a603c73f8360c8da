#include "game/Payback/PaybackPage.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Payback/ActivityTasksPage.h"
#include "game/Payback/LoginGiftsPage.h"
#include "net/requests/Activity.h"
#include "net/requests/Welfare.h"

struct PaybackKind {
    const Request &period, &status, &take;
    bool withClock = false;  // its dates tell the time of day, too
};

namespace {

constexpr PaybackKind ofTime{request::rechargeGifts, request::rechargeStatus, request::takeRechargeGift},
    ofAll{request::newRechargeGifts, request::newRechargeStatus, request::takeNewRechargeGift},
    ofHours{request::timedRechargeGifts, request::timedRechargeStatus, request::takeTimedRechargeGift, true};

constexpr int eachOfTwo = 1008;  // a kind whose goal is its second number
constexpr long long thousand = 1000;

// A costume is the player's own, whoever he is: here it shows as the box that brings it.
std::vector<Reward> thingsOf(const Value& step) {
    std::vector<Reward> things = rewardsOf(step, {"rewardTypes", "rewardIds", "rewardNums"});
    for (Reward& thing : things)
        if (thing.kind == ITEM_TYPE::shizhuang) thing.kind = ITEM_TYPE::daoju;
    return things;
}

// Steps that the server says nothing of are not for this player.
std::vector<Gift> giftsFrom(const Value& reply) {
    struct Step {
        int order;
        Gift gift;
    };
    std::vector<Step> steps;
    const Value states = reply["roleStatus"]["receiveRewardList"];
    for (const Value& step : reply["recharge"]) {
        const Value state = states[step["id"].toString()];
        if (state.isNull()) continue;
        const bool second = step["property"].toInt() == eachOfTwo;
        steps.push_back({step["renWuPaiXu"].toInt(),
                         {.state = Gift::State(std::clamp(state.toInt(), 0, 2)),
                          .id = step["id"].toInt(),
                          .title = step["name"].toString() + (second ? "，" : ""),
                          .done = reply["rechargeCnt"].toLong(),
                          .goal = (second ? step["prams"][1] : step["prams"]).toLong(),
                          .things = thingsOf(step),
                          .shines = isTopGrade}});
    }
    std::ranges::stable_sort(steps, {}, &Step::order);
    std::vector<Gift> gifts;
    for (Step& step : steps) gifts.push_back(std::move(step.gift));
    return gifts;
}

}  // namespace

PaybackPage::PaybackPage(Size size, const Value& period, const PaybackKind* kind)
    : Page(size, "payback/payback"), kind_(*kind) {
    ui.text("periodLabel", datesText(period["starTime"], period["endTime"], kind_.withClock));
    ui.show("periodTitle", !kind_.withClock);
    const auto take = [this](const Gift& gift, Claim how) {
        how.taken = [](const Value&) { player().outdate(ITEM_TYPE::shizhuang); };
        how.show = [this](const Value& reply) { gifts_.set(giftsFrom(reply)); };
        if (period_.isOn()) claim(*this, kind_.take, {{"activityId", gift.id}}, std::move(how));
    };
    gifts_.open(ui["listView"], {.take = take, .renew = [this] { renew(); }});
    on(NoticeKey::CommonUpdate_Label_Gold, [this] { renew(); });  // some may have been bought just now
    renew();
}

void PaybackPage::renew() {
    fetch(*this, kind_.status, {}, [this](const Value& reply) { show(reply); });
}

void PaybackPage::show(const Value& reply) {
    gifts_.set(giftsFrom(reply));
    period_.show(ui["restLabel"], Moment::in(reply["countDown"].toLong() / thousand), {.style = TimeStyle::Signs});
}

void addPaybacks(Navigator&) {
    using enum nbActivityShowType;
    activityPages().add(LeijiLogin,
                        {.fetch = {{request::loginGifts}}, .build = makePage<LoginGiftsPage>(), .once = true});
    activityPages().add(DialyActivity, {.fetch = {{request::taskList}}, .build = makePage<ActivityTasksPage>()});
    activityPages().add(chongzhihuikui, {.fetch = {{request::rechargeGifts}}, .build = makePage<PaybackPage>(&ofTime)});
    activityPages().add(paybackForAll,
                        {.fetch = {{request::newRechargeGifts}}, .build = makePage<PaybackPage>(&ofAll)});
    activityPages().add(xianShiChongZhi,
                        {.fetch = {{request::timedRechargeGifts}}, .build = makePage<PaybackPage>(&ofHours)});
}
