/*
 * Lets a member start a run in the guild's workshop, follow it and end it early for gold. load
 * takes over the whole state from a reply: the lines, the run under way and the tries left;
 * refresh draws all of it and starts the countdown. begin settles which try is used and start
 * sends it, while a run ends through finish, the countdown or a later load. Pay is booked by
 * keepPay and shown by showPay, two separate steps, so that showing it never books it twice.
 */
#include "game/Guild/Workshop.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Guild/BuildingHead.h"
#include "game/Player/Gains.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"
#include "ui/Countdown.h"
#include "ui/Paying.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum GUILD_ZF_WORK_TYPE;

constexpr GUILD_BUILD_TYPE shop = GUILD_BUILD_TYPE::zuofang;
constexpr int noTries = 2900027, noGoldToHurry = 2900047, noGoldForMore = 2900050, noGoldToEnd = 2900051;

// The pay of a run that is over comes with whatever asks about the workshop.
List<Reward> paidBy(const Value& reply) {
    return rewardsFrom(reply["rewardList"]);
}

// A reply without pay changes nothing, so this can hang on any question about the workshop,
// whether or not a run has ended.
void keepPay(const Value& reply) {
    if (const auto pay = paidBy(reply); !pay.empty()) won(pay);
}

// What the run under way will bring, until the player has seen it: the answer that pays may get lost.
struct Due {
    List<Reward> pay;
};
// It is kept in the context and not in the popup, so that a workshop opened later can still show
// the pay of a run begun before.
List<Reward>& due() {
    return context().model<Due>().pay;
}

// What the reply tells comes first, and what was expected stands in for it when empty: with 40
// pieces due and no list in the reply, 40 are shown. The exchange empties due() in either case, so
// the same pay is not shown again next time.
void showPay(const List<Reward>& told) {
    const List<Reward> expected = std::exchange(due(), {});
    showRewards(told.empty() ? expected : told);
}

}  // namespace

Workshop::Workshop(const Options& options) : Popup({.layout = "guild/workshop"}) {
    tabs({"choose_btn_1", "choose_btn_2"}, [this](int line) { choose(std::size_t(line)); });
    onTap("normalBtn", [this] { begin(normal); });
    onTap("fastBtn", [this] { begin(fast); });
    onTap("endBtn", [this] { finish(); });
    showBuilding(*this, ui, shop, [this](const Value& reply) {
        // No reply leaves open what has happened, so everything is asked anew. Otherwise just the
        // lines are taken over, and the run and the tries stay.
        if (reply.isNull()) return renew();
        loadLines(reply["typeList"]);
        refresh();
    });
    load(options.reply);
}

void Workshop::load(const Value& told) {
    ownGuild().set({.funds = told["currentUnionMoney"]});
    ownGuild().setLevel(shop, told["workShopLevel"]);
    // The lines come before the run, as line_ is an index into them and is sought by the id of the
    // running one.
    loadLines(told["typeList"]);
    // isWork is 0 while a run is under way; a missing value reads as 1, thus as none. With no run,
    // the loop is skipped and the player's own choice of line stays.
    works_ = told["isWork"].toInt(1) == 0;
    for (std::size_t i = 0; works_ && i < lines_.size(); ++i)
        if (lines_[i].id == told["workType"].toInt()) line_ = i;
    pace_ = told["overtimeflag"].toInt() == int(fast) ? fast : normal;
    if (works_) until_ = Moment::in(told["surplusTime"]);
    count(told["freeCount"], told["extNum"], told["extGoldNum"]);
    refresh();
    // load runs in the constructor too, so the pay waits until that is through. It is copied out
    // of the reply, which may be gone by then. The refresh before has left due() alone, since no
    // run is under way.
    if (!works_) after(0, [pay = paidBy(told)] { showPay(pay); });
}

// An answer got lost, and what was asked for may have been done.
void Workshop::renew() {
    fetch(*this, {request::workshop, {}, {.keep = keepPay, .then = [this](const Value& reply) { load(reply); }}});
}

void Workshop::loadLines(const Value& lines) {
    // An empty list keeps the former lines. It also guards the subtraction at the end, which would
    // wrap around with no lines.
    if (lines.size() == 0) return;
    lines_.clear();
    for (const Value& one : lines)
        lines_.push_back({one["id"].toInt(), one["isOpen"].toInt() == 0, one,
                          table("data_union_gongfang_union_gongfang").find(one["id"])});
    // Fewer lines may have come than before: with line_ at 1 and one line left, it becomes 0.
    line_ = std::min(line_, lines_.size() - 1);
}

void Workshop::choose(std::size_t line) {
    // A tab without a line is ignored, and the refresh puts the mark back on the current one.
    if (line < lines_.size()) line_ = line;
    refresh();
}

// Takes single values because the replies of load and start name these fields differently. Free
// tries are used up first, then paid ones at price_ gold each.
void Workshop::count(const Value& free, const Value& more, const Value& price) {
    free_ = free.toInt();
    more_ = more.toInt();
    price_ = price.toInt();
}

void Workshop::refresh() {
    ui.text("own_gold_lbl", tr("@Own") + std::to_string(player().gold()));
    ui.text("countLabel", free_ > 0   ? tr("@FreeRuns", free_)
                          : more_ > 0 ? tr("@PaidRuns", more_, price_)
                                      : errorText(noTries));
    // During a run the other line is hidden, so line_ keeps pointing to the one that works.
    for (std::size_t i = 0; i < 2; ++i)
        ui.show(fmt::format("choose_btn_{}", i + 1), i < lines_.size() && (!works_ || i == line_));
    ui.show("buildRow", !lines_.empty() && !works_);
    ui.show("workRow", !lines_.empty() && works_);
    // Everything below reads lines_[line_], which needs at least one line.
    if (lines_.empty()) return;
    tabs().mark(int(line_));
    const Line& line = lines_[line_];
    const Thing product{.kind = ITEM_TYPE(line.told["itemType"].toInt()), .id = line.told["itemId"].toInt()};
    // Noted at each refresh during a run and left untouched after it, so the amount for the chosen
    // pace is still there when the run ends.
    if (works_) due() = {Reward{product, line.told[pace_ == fast ? "fastNum" : "normalNum"].toLong()}};
    ui.icon("iconSprite", product);
    ui.text("lineLabel", line.row[line.open ? "unlock" : "lock"].toString());
    ui.text("normalLabel", fmt::format("{}{}{}", tr("@Increase"), line.told["normalNum"].toLong(), product.name()));
    ui.text("fastLabel", fmt::format("{}{}{}", tr("@Increase"), line.told["fastNum"].toLong(), product.name()));
    ui.text("normalPrice", free_ > 0 ? tr("@FreeRun") : more_ > 0 ? tr("@RunForGold", price_) : "");
    // The fast run costs its surcharge plus the price of the try, unless that is free: with 50 and
    // 20 it shows 50 for a free try and 70 for a paid one.
    ui.text("fastPrice", std::to_string(line.row["fast_build_gold"].toInt() + (free_ > 0 ? 0 : price_)));
    ui.show("fastCost", free_ > 0 || more_ > 0);
    ui.text("paceLabel", tr(pace_ == fast ? "@FastRun" : "@NormalRun"));
    ui.text("endPrice", line.row["end_cost_gold"].toString());
    if (!works_) return stopCountdown(ui["restLabel"]);
    // Whether the run is over is the servers' word.
    const auto then = [this](const Value& reply) {
        // isOver is 0 once the run has ended. If not, the clock is set to at least 3 seconds and
        // the refresh starts the countdown again, so the question comes back until the servers
        // agree.
        if (reply["isOver"].toInt() == 0) return ended(reply["rewardList"]);
        until_ = Moment::in(std::max(3, reply["leftTime"].toInt()));
        refresh();
    };
    countDown(ui["restLabel"], until_, Question{request::workTime, {{"type", 1}}, {.keep = keepPay, .then = then}});
}

void Workshop::begin(GUILD_ZF_WORK_TYPE pace) {
    // A free try needs no consent; a paid one is named with its full price first.
    if (free_ > 0) return start(pace);
    if (more_ <= 0) return toast(errorText(noTries));
    const int hurry = pace == fast ? lines_[line_].row["fast_build_gold"].toInt() : 0;
    const std::string runs = tr(pace == fast ? "@FastRunMore" : "@Putongewaicishu");
    open<Ask>({.text = markup(tr("@PurchaseAdditional", price_ + hurry, runs)), .yes = [=, this] {
                   if (mayPay({.first = price_}, errorText(noGoldForMore))) start(pace);
               }});
}

void Workshop::start(GUILD_ZF_WORK_TYPE pace) {
    const Line& line = lines_[line_];
    if (pace == fast && !mayPay({.first = line.row["fast_build_gold"].toLong()}, errorText(noGoldToHurry))) return;
    const auto then = [=, this](const Value& reply) {
        // Run, pace and end must be set before the refresh, which derives the pay due and the
        // countdown from them.
        works_ = true;
        pace_ = pace;
        until_ = Moment::in(reply["surplusTime"]);
        count(reply["freeCount"], reply["extCount"], reply["extCostGold"]);
        refresh();
    };
    send(request::startWork, {{"unionid", ownGuild().id()}, {"overtimeflag", int(pace)}, {"worktype", line.id}},
         {.then = then, .doubtful = [this] { renew(); }});
}

void Workshop::finish() {
    // By the local clock the run has ended, so the state is loaded afresh and its pay comes along
    // with that.
    if (until_.over()) return renew();  // nobody pays for what is over
    if (!mayPay({.first = lines_[line_].row["end_cost_gold"].toLong()}, errorText(noGoldToEnd))) return;
    send(request::takeWork, {{"unionId", ownGuild().id()}},
         {.keep = keepPay,
          .then = [this](const Value& reply) { ended(reply["rewardList"]); },
          .doubtful = [this] { renew(); }});
}

void Workshop::ended(const Value& gains) {
    // The run is closed before the refresh, which would otherwise start its countdown again.
    works_ = false;
    refresh();
    showPay(rewardsFrom(gains));
}

void visitWorkshop(Scope& asking) {
    const Question question = askGuild(request::workshop);
    Answer answer = question.answer;
    // Setting keep replaces the handler that askGuild gave, so that one is called first from
    // within. The pay is booked here, and the popup's first load shows it.
    answer.keep = [keep = answer.keep](const Value& reply) {
        keep(reply);
        keepPay(reply);
    };
    answer.then = [](const Value& reply) { openPopup<Workshop>({reply}); };
    send(asking, question.request, question.values, answer);
}
