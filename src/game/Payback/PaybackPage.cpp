#include "game/Payback/PaybackPage.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "net/requests/Activity.h"
#include "ui/Period.h"

struct PaybackKind {
    GiftPage::Servers servers;
    bool withClock = false;  // its dates tell the time of day, too
};

namespace {

constexpr PaybackKind ofTime{{request::rechargeStatus, request::takeRechargeGift, "activityId"}},
    ofAll{{request::newRechargeStatus, request::takeNewRechargeGift, "activityId"}},
    ofHours{{request::timedRechargeStatus, request::takeTimedRechargeGift, "activityId"}, true};

constexpr int eachOfTwo = 1008;  // a kind whose goal is its second number
constexpr long long thousand = 1000;

// A costume is the player's own, whoever he is: here it shows as the box that brings it.
List<Reward> thingsOf(const Value& step) {
    List<Reward> things = rewardsOf(step, {"rewardTypes", "rewardIds", "rewardNums"});
    for (Reward& thing : things)
        if (thing.kind == ITEM_TYPE::shizhuang) thing.kind = ITEM_TYPE::daoju;
    return things;
}

// Steps that the server says nothing of are not for this player.
List<Gift> giftsFrom(const Value& reply) {
    struct Step {
        int order;
        Gift gift;
    };
    List<Step> steps;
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
    List<Gift> gifts;
    for (Step& step : steps) gifts.push_back(std::move(step.gift));
    return gifts;
}
PageEntry::Build pageOf(const PaybackKind& kind) {
    return [&kind](Size size, const List<Value>& replies) {
        return std::make_unique<PaybackPage>(size, replies.at(0), replies.at(1), kind);
    };
}

// Both are asked for at first, so that the page before stays until this one is complete.
const ActivityPage pages[] = {
    {nbActivityShowType::chongzhihuikui,
     {.fetch = {{request::rechargeGifts}, {request::rechargeStatus}}, .build = pageOf(ofTime)}},
    {paybackForAll, {.fetch = {{request::newRechargeGifts}, {request::newRechargeStatus}}, .build = pageOf(ofAll)}},
    {nbActivityShowType::xianShiChongZhi,
     {.fetch = {{request::timedRechargeGifts}, {request::timedRechargeStatus}}, .build = pageOf(ofHours)}}};

}  // namespace

PaybackPage::PaybackPage(Size size, const Value& period, const Value& status, const PaybackKind& kind)
    : GiftPage(size, kind.servers),
      dates_((kind.withClock ? "" : tr("@PaybackPeriod")) +
             datesText(period["starTime"], period["endTime"], kind.withClock)) {
    on(NoticeKey::CommonUpdate_Label_Gold, [this] { renew(); });  // some may have been bought just now
    show(status);
}

List<Gift> PaybackPage::read(const Value& status) {
    showHead("", dates_, Moment::in(status["countDown"].toLong() / thousand));
    return giftsFrom(status);
}

void PaybackPage::take(const Gift& gift, Claim how) {
    how.taken = [](const Value&) { player().outdate(ITEM_TYPE::shizhuang); };
    how.show = [this](const Value& reply) { gifts_.set(giftsFrom(reply)); };
    GiftPage::take(gift, std::move(how));
}
