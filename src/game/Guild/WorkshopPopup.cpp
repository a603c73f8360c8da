/*
 * Shows the workshop's state and carries out the player's choices in it: picking a job kind,
 * starting a job, waiting for it or paying to end it. A state reply goes through loadAndShow into
 * the members, and refresh draws the popup from those members and the player's gold. Handlers of
 * later replies change the members first and then call refresh again. Booking rewards is separate
 * from showing them: addRewards does the first while models are updated, showJobRewards the
 * second. A lost reply to starting or ending a job leads to refetch, which reads the whole state
 * anew.
 */
#include "game/Guild/WorkshopPopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHeader.h"
#include "game/Player/Gains.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

using enum WorkshopPace;

constexpr GuildBuilding workshop = GuildBuilding::Workshop;
constexpr int noJobsError = 2900027, noGoldForFastJobError = 2900047, noGoldForJobError = 2900050,
              noGoldToFinishError = 2900051;

// Any reply about the workshop may contain the rewards of a finished job.
List<ItemStack> rewardsFrom(const Json& reply) {
    return itemStacksFrom(reply["rewardList"]);
}

// Books rewards into the player's data without showing anything. An empty list is skipped, so
// requests can use this for replies that may or may not pay out.
void addRewards(const Json& reply) {
    if (const auto rewards = rewardsFrom(reply); !rewards.empty()) applyGains(rewards);
}

// Keeps the expected rewards of the running job until they have been shown, in case the reply that pays them is lost.
struct ExpectedRewards {
    List<ItemStack> rewards;
};
// The list belongs to the context and not to the popup, so a popup opened later can still show
// what an earlier one expected.
List<ItemStack>& expectedRewards() {
    return context().model<ExpectedRewards>().rewards;
}

// Rewards in the reply win; the expected ones only fill in for an empty list. With 50 expected and
// none in the reply, 50 are shown; with 60 in the reply, 60 are shown. The exchange empties the
// stored list in both cases, so the same expectation is not shown twice.
void showJobRewards(const List<ItemStack>& rewards) {
    const List<ItemStack> expected = std::exchange(expectedRewards(), {});
    showRewards(rewards.empty() ? expected : rewards);
}

}  // namespace

WorkshopPopup::WorkshopPopup(const Json& stateReply) : Popup({.layout = "guild/workshop"}) {
    setUpTabs({"choose_btn_1", "choose_btn_2"}, [this](int jobKindIndex) { showJobKind(std::size_t(jobKindIndex)); });
    onTap("normalBtn", [this] { confirmJob(Normal); });
    onTap("fastBtn", [this] { confirmJob(Fast); });
    onTap("endBtn", [this] { buyJobCompletion(); });
    // A null reply brings no state to draw from, so everything is fetched again. Otherwise only
    // the job kinds are replaced, while the running job and the job counts stay as they are.
    setUpBuildingHeader(*this, ui, workshop, [this](const Json& reply) {
        if (reply.isNull()) return refetch();
        loadJobKinds(reply["typeList"]);
        refresh();
    });
    // Comes last because refresh selects a tab, which needs the tabs set up above.
    loadAndShow(stateReply);
}

void WorkshopPopup::loadAndShow(const Json& reply) {
    ownGuild().applyUpdate({.funds = reply["currentUnionMoney"]});
    ownGuild().setBuildingLevel(workshop, reply["workShopLevel"]);
    loadJobKinds(reply["typeList"]);
    // Zero means that a job is running. The fallback of 1 makes a reply without this field count
    // as idle.
    isWorking_ = reply["isWork"].toInt(1) == 0;
    // The selection must point at the running job, because refresh and buyJobCompletion take its
    // yield and its price from the selected kind. If no id matches, the selection stays where it
    // was.
    for (std::size_t i = 0; isWorking_ && i < jobKinds_.size(); ++i)
        if (jobKinds_[i].id == reply["workType"].toInt()) jobKindIndex_ = i;
    pace_ = reply["overtimeflag"].toInt() == int(Fast) ? Fast : Normal;
    if (isWorking_) finishesAt_ = TimePoint::in(reply["surplusTime"]);
    storeJobCounts(reply["freeCount"], reply["extNum"], reply["extGoldNum"]);
    refresh();
    // Delayed because the constructor also comes through here, before the popup is fully built.
    // The rewards are read from the reply now and captured as a copy, so the delayed call does not
    // depend on the reply.
    if (!isWorking_) runAfter(0, [rewards = rewardsFrom(reply)] { showJobRewards(rewards); });
}

// The server may have carried out a request whose reply was lost.
void WorkshopPopup::refetch() {
    fetchUntilSuccessful(*this,
                         {request::workshopState, {}, {.updateModels = addRewards, .then = [this](const Json& reply) {
                                                           loadAndShow(reply);
                                                       }}});
}

// An empty list keeps the kinds loaded before. Past that check there is at least one kind, so
// size() - 1 cannot wrap around, and a selection beyond a shorter list moves to its end: index 1
// with one kind left becomes 0.
void WorkshopPopup::loadJobKinds(const Json& records) {
    if (records.listSize() == 0) return;
    jobKinds_.clear();
    // In isOpen, zero means unlocked. `record` keeps the server's yields and product, `row` the
    // table's prices and texts for the same id.
    for (const Json& record : records)
        jobKinds_.push_back({record["id"].toInt(), record["isOpen"].toInt() == 0, record,
                             table("data_union_gongfang_union_gongfang").find(record["id"])});
    jobKindIndex_ = std::min(jobKindIndex_, jobKinds_.size() - 1);
}

void WorkshopPopup::showJobKind(std::size_t jobKindIndex) {
    if (jobKindIndex < jobKinds_.size()) jobKindIndex_ = jobKindIndex;
    refresh();
}

// Takes single values instead of a reply because the state reply and the start reply name the last
// two differently.
void WorkshopPopup::storeJobCounts(const Json& freeJobs, const Json& purchasableJobs, const Json& priceGold) {
    remainingFreeJobs_ = freeJobs.toInt();
    purchasableJobs_ = purchasableJobs.toInt();
    extraJobPriceGold_ = priceGold.toInt();
}

void WorkshopPopup::refresh() {
    ui.setText("own_gold_lbl", tr("@Own") + std::to_string(player().gold()));
    ui.setText("countLabel", remainingFreeJobs_ > 0 ? tr("@FreeRuns", remainingFreeJobs_)
                             : purchasableJobs_ > 0 ? tr("@PaidRuns", purchasableJobs_, extraJobPriceGold_)
                                                    : errorText(noJobsError));
    // An idle workshop shows a tab for each loaded kind, up to two. A running job leaves just its
    // own: with index 1, the first tab disappears and the second stays.
    for (std::size_t i = 0; i < 2; ++i)
        ui.setVisible(fmt::format("choose_btn_{}", i + 1), i < jobKinds_.size() && (!isWorking_ || i == jobKindIndex_));
    ui.setVisible("buildRow", !jobKinds_.empty() && !isWorking_);
    ui.setVisible("workRow", !jobKinds_.empty() && isWorking_);
    if (jobKinds_.empty()) return;
    // The tab handler is showJobKind, which calls refresh, so running it from here would never
    // end.
    tabs().selectWithoutHandler(int(jobKindIndex_));
    const JobKind& jobKind = jobKinds_[jobKindIndex_];
    const Item product{.kind = ItemKind(jobKind.record["itemType"].toInt()), .id = jobKind.record["itemId"].toInt()};
    // Written while a job runs and left alone otherwise, so the expectation survives the refresh
    // that follows the job's end and is still there for showJobRewards.
    if (isWorking_)
        expectedRewards() = {ItemStack{product, jobKind.record[pace_ == Fast ? "fastNum" : "normalNum"].toLong()}};
    ui.setIcon("iconSprite", product);
    ui.setText("lineLabel", jobKind.row[jobKind.isUnlocked ? "unlock" : "lock"].toString());
    ui.setText("normalLabel",
               fmt::format("{}{}{}", tr("@Increase"), jobKind.record["normalNum"].toLong(), product.name()));
    ui.setText("fastLabel", fmt::format("{}{}{}", tr("@Increase"), jobKind.record["fastNum"].toLong(), product.name()));
    ui.setText("normalPrice", remainingFreeJobs_ > 0 ? tr("@FreeRun")
                              : purchasableJobs_ > 0 ? tr("@RunForGold", extraJobPriceGold_)
                                                     : "");
    // The surcharge for a fast job comes on top of the price of an extra job. With a surcharge of
    // 20 and an extra price of 50 this shows 20 while free jobs remain and 70 afterwards.
    ui.setText("fastPrice", std::to_string(jobKind.row["fast_build_gold"].toInt() +
                                           (remainingFreeJobs_ > 0 ? 0 : extraJobPriceGold_)));
    ui.setVisible("fastCost", remainingFreeJobs_ > 0 || purchasableJobs_ > 0);
    ui.setText("paceLabel", tr(pace_ == Fast ? "@FastRun" : "@NormalRun"));
    ui.setText("endPrice", jobKind.row["end_cost_gold"].toString());
    if (!isWorking_) return stopCountdown(ui["restLabel"]);
    // Only the server knows whether the job is finished.
    const auto then = [this](const Json& reply) {
        if (reply["isOver"].toInt() == 0) return endJobAndShowRewards(reply["rewardList"]);
        // Waiting at least three seconds keeps the popup from asking in quick succession: with 0
        // or 1 second left, the next question still comes after 3. The refresh restarts the
        // countdown with the new time.
        finishesAt_ = TimePoint::in(std::max(3, reply["leftTime"].toInt()));
        refresh();
    };
    startCountdown(ui["restLabel"], finishesAt_,
                   Request{request::workshopTime, {{"type", 1}}, {.updateModels = addRewards, .then = then}});
}

// A free job starts without a question. An extra one first names its full price, for example 50
// for a normal job and 50 + 20 = 70 for a fast one.
void WorkshopPopup::confirmJob(WorkshopPace pace) {
    if (remainingFreeJobs_ > 0) return startJob(pace);
    if (purchasableJobs_ <= 0) return showToast(errorText(noJobsError));
    const int fastPriceGold = pace == Fast ? jobKinds_[jobKindIndex_].row["fast_build_gold"].toInt() : 0;
    const std::string jobText = tr(pace == Fast ? "@FastRunMore" : "@Putongewaicishu");
    open<QuestionPopup>({.text = parseMarkup(tr("@PurchaseAdditional", extraJobPriceGold_ + fastPriceGold, jobText)),
                         .onConfirmed = [=, this] {
                             if (checkAffordable({.basePrice = extraJobPriceGold_}, errorText(noGoldForJobError)))
                                 startJob(pace);
                         }});
}

void WorkshopPopup::startJob(WorkshopPace pace) {
    const JobKind& jobKind = jobKinds_[jobKindIndex_];
    const long long fastJobPriceGold =
        jobKind.row["fast_build_gold"].toLong() + (remainingFreeJobs_ > 0 ? 0 : extraJobPriceGold_);
    if (pace == Fast && !checkAffordable({.basePrice = fastJobPriceGold}, errorText(noGoldForFastJobError))) return;
    // The members change when the server has accepted the job and not before, so a refused request
    // leaves the popup idle.
    const auto then = [=, this](const Json& reply) {
        isWorking_ = true;
        pace_ = pace;
        finishesAt_ = TimePoint::in(reply["surplusTime"]);
        storeJobCounts(reply["freeCount"], reply["extCount"], reply["extCostGold"]);
        refresh();
    };
    send(request::startWorkshopJob,
         {{"unionid", ownGuild().id()}, {"overtimeflag", int(pace)}, {"worktype", jobKind.id}},
         {.then = then, .onLostReply = [this] { refetch(); }});
}

void WorkshopPopup::buyJobCompletion() {
    if (finishesAt_.hasPassed()) return refetch();  // The job is finished and costs nothing any more.
    if (!checkAffordable({.basePrice = jobKinds_[jobKindIndex_].row["end_cost_gold"].toLong()},
                         errorText(noGoldToFinishError)))
        return;
    send(request::claimWorkshopReward, {{"unionId", ownGuild().id()}},
         {.updateModels = addRewards,
          .then = [this](const Json& reply) { endJobAndShowRewards(reply["rewardList"]); },
          .onLostReply = [this] { refetch(); }});
}

// The flag must be cleared before refresh, which would otherwise store the expected rewards again
// and restart the countdown.
void WorkshopPopup::endJobAndShowRewards(const Json& paidRewards) {
    isWorking_ = false;
    refresh();
    showJobRewards(itemStacksFrom(paidRewards));
}

void openWorkshop(Scope& owner) {
    const Request request = requestUpdatingOwnPost(request::workshopState);
    ReplyHandlers handlers = request.handlers;
    // The request already has an updateModels of its own. It is captured as a copy and called
    // first, because the assignment replaces it.
    handlers.updateModels = [updateModels = handlers.updateModels](const Json& reply) {
        updateModels(reply);
        addRewards(reply);
    };
    handlers.then = [](const Json& reply) { openPopup<WorkshopPopup>(reply); };
    send(owner, request.type, request.values, handlers);
}
