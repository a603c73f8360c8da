#include "game/Payback/PaybackPage.h"

#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "net/requests/Activity.h"
#include "ui/ActivityPeriod.h"

struct PaybackKind {
    GiftPage::Requests servers;
    bool withClock = false;
};

namespace {

constexpr PaybackKind ofTime{{request::rechargeStatus, request::takeRechargeGift, "activityId"}},
    ofAll{{request::newRechargeStatus, request::takeNewRechargeGift, "activityId"}},
    ofHours{{request::timedRechargeStatus, request::takeTimedRechargeGift, "activityId"}, true};

// Tasks of this type have their goal in the second parameter.
constexpr int eachOfTwo = 1008;
constexpr long long thousand = 1000;

// Costumes differ for male and female figures, so the box that contains them is shown instead.
List<ItemStack> thingsOf(const Json& step) {
    List<ItemStack> things = itemStacksInRow(step, {"rewardTypes", "rewardIds", "rewardNums"});
    for (ItemStack& thing : things)
        if (thing.kind == ItemKind::Costume) thing.kind = ItemKind::Prop;
    return things;
}

// Steps without a state are not meant for this player.
List<Gift> giftsFrom(const Json& reply) {
    struct Step {
        int order;
        Gift gift;
    };
    List<Step> steps;
    const Json states = reply["roleStatus"]["receiveRewardList"];
    for (const Json& step : reply["recharge"]) {
        const Json state = states[step["id"].toString()];
        if (state.isNull()) continue;
        const bool second = step["property"].toInt() == eachOfTwo;
        steps.push_back({step["renWuPaiXu"].toInt(),
                         {.state = Gift::State(std::clamp(state.toInt(), 0, 2)),
                          .giftId = step["id"].toInt(),
                          .title = step["name"].toString() + (second ? "，" : ""),
                          .progress = reply["rechargeCnt"].toLong(),
                          .goal = (second ? step["prams"][1] : step["prams"]).toLong(),
                          .items = thingsOf(step),
                          .isHighlighted = isTopGrade}});
    }
    std::ranges::stable_sort(steps, {}, &Step::order);
    List<Gift> gifts;
    for (Step& step : steps) gifts.push_back(std::move(step.gift));
    return gifts;
}
PageEntry::Builder pageOf(const PaybackKind& kind) {
    return [&kind](Size size, const List<Json>& replies) {
        return std::make_unique<PaybackPage>(size, replies.at(0), replies.at(1), kind);
    };
}

// Both requests are sent before the page opens, so that the previous page stays until this one is complete.
const HubPageRegistration pages[] = {
    {HubPageId::RechargeGifts,
     {.requests = {{request::rechargeGifts}, {request::rechargeStatus}}, .build = pageOf(ofTime)}},
    {paybackForEverybody,
     {.requests = {{request::newRechargeGifts}, {request::newRechargeStatus}}, .build = pageOf(ofAll)}},
    {HubPageId::TimedRecharge,
     {.requests = {{request::timedRechargeGifts}, {request::timedRechargeStatus}}, .build = pageOf(ofHours)}}};

}  // namespace

PaybackPage::PaybackPage(Size size, const Json& period, const Json& status, const PaybackKind& kind)
    : GiftPage(size, kind.servers),
      periodText_((kind.withClock ? "" : tr("@PaybackPeriod")) +
                  dateRangeText(period["starTime"], period["endTime"], kind.withClock)) {
    // The player may have just bought gold, which counts here.
    onNotice(NoticeKey::goldChanged, [this] { refetch(); });
    load(status);
}

List<Gift> PaybackPage::readGifts(const Json& status) {
    showHeader("", periodText_, TimePoint::in(status["countDown"].toLong() / thousand));
    return giftsFrom(status);
}

void PaybackPage::takeGift(const Gift& gift, ClaimOptions how) {
    how.onTaken = [](const Json&) { player().markOutdated(ItemKind::Costume); };
    how.onBeforeRewards = [this](const Json& reply) { giftList_.setGifts(giftsFrom(reply)); };
    GiftPage::takeGift(gift, std::move(how));
}
