#include "game/Guild/WorkshopPopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHead.h"
#include "game/Player/Gains.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardView.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

using enum WorkshopPace;

constexpr GuildBuilding shop = GuildBuilding::Workshop;
constexpr int noTries = 2900027, noGoldToHurry = 2900047, noGoldForMore = 2900050, noGoldToEnd = 2900051;

// Any reply about the workshop may contain the rewards of a finished job.
List<ItemStack> paidBy(const Json& reply) {
    return itemStacksFrom(reply["rewardList"]);
}

void keepPay(const Json& reply) {
    if (const auto pay = paidBy(reply); !pay.empty()) addGains(pay);
}

// Keeps the expected rewards of the running job until they have been shown, in case the reply that pays them is lost.
struct Due {
    List<ItemStack> pay;
};
List<ItemStack>& due() {
    return context().model<Due>().pay;
}

void showPay(const List<ItemStack>& told) {
    const List<ItemStack> expected = std::exchange(due(), {});
    showRewards(told.empty() ? expected : told);
}

}  // namespace

WorkshopPopup::WorkshopPopup(const Options& options) : Popup({.layout = "guild/workshop"}) {
    tabs({"choose_btn_1", "choose_btn_2"}, [this](int line) { chooseRecipe(std::size_t(line)); });
    onTap("normalBtn", [this] { confirmStart(Normal); });
    onTap("fastBtn", [this] { confirmStart(Fast); });
    onTap("endBtn", [this] { finishWork(); });
    showBuildingHeader(*this, ui, shop, [this](const Json& reply) {
        if (reply.isNull()) return refetch();
        loadRecipes(reply["typeList"]);
        refresh();
    });
    load(options.reply);
}

void WorkshopPopup::load(const Json& reply) {
    ownGuild().update({.funds = reply["currentUnionMoney"]});
    ownGuild().setBuildingLevel(shop, reply["workShopLevel"]);
    loadRecipes(reply["typeList"]);
    isWorking_ = reply["isWork"].toInt(1) == 0;
    for (std::size_t i = 0; isWorking_ && i < recipes_.size(); ++i)
        if (recipes_[i].id == reply["workType"].toInt()) recipeIndex_ = i;
    workKind_ = reply["overtimeflag"].toInt() == int(Fast) ? Fast : Normal;
    if (isWorking_) finishesAt_ = TimePoint::in(reply["surplusTime"]);
    loadRunCounts(reply["freeCount"], reply["extNum"], reply["extGoldNum"]);
    refresh();
    if (!isWorking_) runAfter(0, [pay = paidBy(reply)] { showPay(pay); });
}

// The server may have carried out a request whose reply was lost.
void WorkshopPopup::refetch() {
    fetchWithRetries(
        *this,
        {request::workshopState, {}, {.updateModels = keepPay, .then = [this](const Json& reply) { load(reply); }}});
}

void WorkshopPopup::loadRecipes(const Json& lines) {
    if (lines.size() == 0) return;
    recipes_.clear();
    for (const Json& one : lines)
        recipes_.push_back({one["id"].toInt(), one["isOpen"].toInt() == 0, one,
                            table("data_union_gongfang_union_gongfang").find(one["id"])});
    recipeIndex_ = std::min(recipeIndex_, recipes_.size() - 1);
}

void WorkshopPopup::chooseRecipe(std::size_t recipeIndex) {
    if (recipeIndex < recipes_.size()) recipeIndex_ = recipeIndex;
    refresh();
}

void WorkshopPopup::loadRunCounts(const Json& freeRuns, const Json& purchasableRuns, const Json& price) {
    freeRuns_ = freeRuns.toInt();
    purchasableRuns_ = purchasableRuns.toInt();
    runPriceGold_ = price.toInt();
}

void WorkshopPopup::refresh() {
    ui.setText("own_gold_lbl", tr("@Own") + std::to_string(player().gold()));
    ui.setText("countLabel", freeRuns_ > 0          ? tr("@FreeRuns", freeRuns_)
                             : purchasableRuns_ > 0 ? tr("@PaidRuns", purchasableRuns_, runPriceGold_)
                                                    : errorText(noTries));
    for (std::size_t i = 0; i < 2; ++i)
        ui.setVisible(fmt::format("choose_btn_{}", i + 1), i < recipes_.size() && (!isWorking_ || i == recipeIndex_));
    ui.setVisible("buildRow", !recipes_.empty() && !isWorking_);
    ui.setVisible("workRow", !recipes_.empty() && isWorking_);
    if (recipes_.empty()) return;
    tabs().markSelected(int(recipeIndex_));
    const Recipe& line = recipes_[recipeIndex_];
    const Item product{.kind = ItemKind(line.record["itemType"].toInt()), .id = line.record["itemId"].toInt()};
    if (isWorking_) due() = {ItemStack{product, line.record[workKind_ == Fast ? "fastNum" : "normalNum"].toLong()}};
    ui.setIcon("iconSprite", product);
    ui.setText("lineLabel", line.row[line.isOpen ? "unlock" : "lock"].toString());
    ui.setText("normalLabel",
               fmt::format("{}{}{}", tr("@Increase"), line.record["normalNum"].toLong(), product.name()));
    ui.setText("fastLabel", fmt::format("{}{}{}", tr("@Increase"), line.record["fastNum"].toLong(), product.name()));
    ui.setText("normalPrice", freeRuns_ > 0          ? tr("@FreeRun")
                              : purchasableRuns_ > 0 ? tr("@RunForGold", runPriceGold_)
                                                     : "");
    ui.setText("fastPrice", std::to_string(line.row["fast_build_gold"].toInt() + (freeRuns_ > 0 ? 0 : runPriceGold_)));
    ui.setVisible("fastCost", freeRuns_ > 0 || purchasableRuns_ > 0);
    ui.setText("paceLabel", tr(workKind_ == Fast ? "@FastRun" : "@NormalRun"));
    ui.setText("endPrice", line.row["end_cost_gold"].toString());
    if (!isWorking_) return stopCountdown(ui["restLabel"]);
    // Only the server knows whether the job is finished.
    const auto then = [this](const Json& reply) {
        if (reply["isOver"].toInt() == 0) return showYield(reply["rewardList"]);
        finishesAt_ = TimePoint::in(std::max(3, reply["leftTime"].toInt()));
        refresh();
    };
    startCountdown(ui["restLabel"], finishesAt_,
                   Request{request::workshopTime, {{"type", 1}}, {.updateModels = keepPay, .then = then}});
}

void WorkshopPopup::confirmStart(WorkshopPace workKind) {
    if (freeRuns_ > 0) return startWork(workKind);
    if (purchasableRuns_ <= 0) return showToast(errorText(noTries));
    const int hurry = workKind == Fast ? recipes_[recipeIndex_].row["fast_build_gold"].toInt() : 0;
    const std::string runs = tr(workKind == Fast ? "@FastRunMore" : "@Putongewaicishu");
    open<QuestionPopup>(
        {.text = parseMarkup(tr("@PurchaseAdditional", runPriceGold_ + hurry, runs)), .onConfirmed = [=, this] {
             if (checkAffordable({.basePrice = runPriceGold_}, errorText(noGoldForMore))) startWork(workKind);
         }});
}

void WorkshopPopup::startWork(WorkshopPace workKind) {
    const Recipe& line = recipes_[recipeIndex_];
    if (workKind == Fast &&
        !checkAffordable({.basePrice = line.row["fast_build_gold"].toLong()}, errorText(noGoldToHurry)))
        return;
    const auto then = [=, this](const Json& reply) {
        isWorking_ = true;
        workKind_ = workKind;
        finishesAt_ = TimePoint::in(reply["surplusTime"]);
        loadRunCounts(reply["freeCount"], reply["extCount"], reply["extCostGold"]);
        refresh();
    };
    send(request::startWorkshopJob,
         {{"unionid", ownGuild().id()}, {"overtimeflag", int(workKind)}, {"worktype", line.id}},
         {.then = then, .onLostReply = [this] { refetch(); }});
}

void WorkshopPopup::finishWork() {
    if (finishesAt_.hasPassed()) return refetch();  // The job is finished and costs nothing any more.
    if (!checkAffordable({.basePrice = recipes_[recipeIndex_].row["end_cost_gold"].toLong()}, errorText(noGoldToEnd)))
        return;
    send(request::takeWorkshopReward, {{"unionId", ownGuild().id()}},
         {.updateModels = keepPay,
          .then = [this](const Json& reply) { showYield(reply["rewardList"]); },
          .onLostReply = [this] { refetch(); }});
}

void WorkshopPopup::showYield(const Json& gains) {
    isWorking_ = false;
    refresh();
    showPay(itemStacksFrom(gains));
}

void openWorkshop(Scope& owner) {
    const Request question = guildRequest(request::workshopState);
    ReplyHandlers answer = question.handlers;
    answer.updateModels = [keep = answer.updateModels](const Json& reply) {
        keep(reply);
        keepPay(reply);
    };
    answer.then = [](const Json& reply) { openPopup<WorkshopPopup>({reply}); };
    send(owner, question.type, question.values, answer);
}
