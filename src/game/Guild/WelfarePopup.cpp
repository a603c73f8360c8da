/*
 * Runs the guild's welfare popup: a list of offers that members claim and leaders start. A full
 * reply passes through loadAndShow, which stores the balances, replaces welfares_ and refreshes
 * the rows; polling and recovery after a lost reply use the same path. Claiming and starting
 * instead patch a single entry when their own reply arrives, with the balances handled separately
 * in updateModels. The handlers hold ids rather than references to entries, because any full reply
 * invalidates those.
 */
#include "game/Guild/WelfarePopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Guild/SetOpeningTimesPopup.h"
#include "game/Player/Gains.h"
#include "game/Player/Guild.h"
#include "game/Player/GuildTexts.h"
#include "net/requests/Guild.h"
#include "ui/Countdown.h"
#include "ui/RewardsView.h"
#include "ui/RichText.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

using enum GuildWelfareStatus;

constexpr int weeklyGiftId = int(GuildWelfareKind::WeeklyGift);
constexpr int noContributionError = 2900014, noFundsError = 2900015;
constexpr double pollIntervalSeconds = 5;

// The same column serves both kinds of offer: isBelowRequiredLevel compares it with the player's
// level for the weekly gift and with the building's level for a feast.
int requiredLevel(int id) {
    return table("data_union_fuli_union_fuli").find(id)["level"].toInt();
}

}  // namespace

WelfarePopup::WelfarePopup(const Json& welfareReply) : Popup({.layout = "guild/welfare"}) {
    // The list reads welfares_ through a callback, so changing an entry has no visible effect
    // until rows_.refresh() is called.
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return welfares_; },
                    .layout = "guild/welfare_row",
                    .fillRow = [this](Ui& row, const Welfare& welfare) { fillRow(row, welfare); },
                    .onPartTap = {{"takeBtn", [this](const Welfare& welfare) { claimOrBuyReward(welfare); }},
                                  {"openBtn", [this](const Welfare& welfare) { startFeast(welfare); }}}});
    loadAndShow(welfareReply);
    Request request = requestUpdatingOwnPost(request::guildWelfare);
    // A feast may begin at any time.
    request.handlers.then = [this](const Json& reply) {
        // The reply is used as long as at least one offer is not open yet. With all of them open
        // or ended, a running feast is kept current by the request of its countdown instead.
        if (std::ranges::count(welfares_, NotOpen, &Welfare::openingStatus) > 0) loadAndShow(reply);
    };
    poll(*this, pollIntervalSeconds, request);
}

void WelfarePopup::loadAndShow(const Json& reply) {
    // The order matters: fillRow compares costs with the guild's funds and the player's
    // contribution, so stale balances would give the wrong grey state.
    ownGuild().applyUpdate({.funds = reply["unionCurrentMoney"]});
    purse().setAmount(Currency::Contribution, reply["lastContribute"]);
    welfares_.clear();
    // The flag isGet is inverted: 0 becomes isClaimed = true, and other numbers become false. The
    // remaining seconds are turned into an end time, so that later refreshes do not restart the
    // countdown.
    for (const Json& record : reply["welfList"])
        welfares_.push_back({record, record["isGet"].toInt() == 0, GuildWelfareStatus(record["isOpen"].toInt()),
                             TimePoint::in(record["leftTime"])});
    rows_.refresh();
}

// The server may have carried out a request whose reply was lost.
void WelfarePopup::refetch() {
    fetchUntilSuccessful(*this, request::guildWelfare, {}, [this](const Json& reply) { loadAndShow(reply); });
}

Price WelfarePopup::weeklyGiftPriceOf(const Welfare& welfare) {
    return {Currency::Contribution, welfare.record["costNum"].toLong()};
}

bool WelfarePopup::exceedsGuildFunds(const Welfare& welfare) {
    // A cost equal to the funds is affordable: with funds of 500, a cost of 500 passes and 501
    // does not.
    return welfare.record["costNum"].toLong() > ownGuild().funds();
}

bool WelfarePopup::isBelowRequiredLevel(const Welfare& welfare) {
    const int id = welfare.record["id"].toInt();
    // A level of 0 is unknown.
    const int level = id == weeklyGiftId ? player().level() : ownGuild().buildingLevel();
    // Without the first condition, an unknown level would be below any positive requirement and
    // grey the button for no reason.
    return level > 0 && level < requiredLevel(id);
}

// Requires an id that is in welfares_, since there is no result for a missing one. Do not keep the
// reference across loadAndShow, which clears the list.
WelfarePopup::Welfare& WelfarePopup::welfareById(int id) {
    return *std::ranges::find_if(welfares_, [=](const Welfare& welfare) { return welfare.record["id"].toInt() == id; });
}

// Sets every part of the row each time, including the hidden ones, so nothing depends on what the
// row showed before.
void WelfarePopup::fillRow(Ui& row, const Welfare& welfare) {
    const int id = welfare.record["id"].toInt();
    const Json texts = table("data_union_fuli_union_fuli").find(id);
    row.setText("titleLabel", texts["title"].toString());
    row.get<RichText>("contentLabel")
        .setText(parseMarkup(fillPercentS(texts["content"].toString(),
                                          {welfare.record["addPhy"].toString(), welfare.record["addRes"].toString()})));
    row.get<RichText>("needLabel").setText(parseMarkup(texts["need"].toString()));
    row.get<RichText>("costLabel").setText(parseMarkup(texts["cost"].toString()));
    // An offer is either open or not yet open, so the two buttons cannot appear together. If
    // neither does, the state label below says why.
    row.setVisible("takeBtn", welfare.openingStatus == Open && !welfare.isClaimed);
    row.setVisible("openBtn", welfare.openingStatus == NotOpen && ownGuild().canManage());
    const bool isLevelTooLow = isBelowRequiredLevel(welfare);
    // Grey buttons stay enabled, so that a tap shows the reason.
    row["takeBtn"].setGreyscale(isLevelTooLow || (id == weeklyGiftId && !weeklyGiftPriceOf(welfare).canTryToPay()));
    row["openBtn"].setGreyscale(isLevelTooLow || exceedsGuildFunds(welfare));
    row.setText("stateLabel", welfare.openingStatus == Ended                                ? tr("@FeastIsOver")
                              : welfare.openingStatus == NotOpen && !ownGuild().canManage() ? tr("@ChaToBeUnlock")
                              : welfare.openingStatus == Open && welfare.isClaimed          ? tr("@WasTaken")
                                                                                            : "");
    const bool isFeastRunning = welfare.openingStatus == Open && id != weeklyGiftId;
    row.setVisible("restLabel", isFeastRunning);
    // Stopping comes first and without a condition, because a row whose feast has ended would
    // otherwise keep its old countdown.
    stopCountdown(row["restLabel"]);
    const auto then = [=, this](const Json& reply) {
        // Here 0 stands for "over", as with isGet. A feast that goes on gets at least three
        // seconds: a reply of 0 seconds left becomes 3, while 40 stays 40. This spaces out the
        // requests when the local clock runs slightly ahead of the server.
        const bool isOver = reply["isOver"].toInt() == 0;
        welfareById(id).openingStatus = isOver ? Ended : Open;
        welfareById(id).feastEndsAt = TimePoint::in(isOver ? 0 : std::max(3, reply["leftTime"].toInt()));
        rows_.refresh();
    };
    if (isFeastRunning)
        startCountdown(row["restLabel"], welfare.feastEndsAt,
                       Request{request::guildActivityTime, {{"id", id}}, {.then = then}},
                       {.timeFormat = DurationFormat::MinutesSeconds, .textTemplate = tr("@bbqtimeremain")});
    // The fallback of -1 makes a missing time look like an unset one, and both are shown in the
    // "bad" color.
    const int openingMinute = welfare.record["autoTime"].toInt(-1);
    row.setVisible("autoRow", welfare.record["canSetup"].toInt() == 1);
    row.setText("autoLabel", openingTimeText(openingMinute), paletteColor(openingMinute < 0 ? "bad" : "good"));
}

void WelfarePopup::claimOrBuyReward(const Welfare& welfare) {
    const int id = welfare.record["id"].toInt();
    // Feasts are free for the member who claims, so their price stays empty.
    const Price price = id == weeklyGiftId ? weeklyGiftPriceOf(welfare) : Price();
    if (!checkAffordable(price, errorText(noContributionError))) return;
    // The price is captured by value and the popup is not captured at all, so this handler needs
    // neither the row's entry nor the popup itself.
    const auto updateModels = [price](const Json& reply) {
        // "gift" holds the new balance, not a difference. If the balance was 500 and the price
        // 200, a reply with 300 sets 300, and a reply without it leads to the deduction of 200.
        if (reply.has("gift"))
            purse().setAmount(Currency::Contribution, reply["gift"]);
        else
            price.deductFromPurse();
        applyGains(itemStacksFrom(reply["rewardList"]));
    };
    const auto then = [=, this](const Json& reply) {
        // Marking the entry and refreshing hides the claim button before the rewards are shown.
        welfareById(id).isClaimed = true;
        rows_.refresh();
        showRewards(itemStacksFrom(reply["rewardList"]));
    };
    send(request::claimGuildReward, {{"id", id}},
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }});
}

void WelfarePopup::startFeast(const Welfare& welfare) {
    const int id = welfare.record["id"].toInt();
    // Missing funds end the attempt here. The level message is shown in addition to the funds
    // message, not in its place.
    if (exceedsGuildFunds(welfare)) {
        if (isBelowRequiredLevel(welfare))
            showToast(tr("@FeastNeedsHall", requiredLevel(id)));  // More funds alone would not help.
        return showToast(errorText(noFundsError));
    }
    const auto updateModels = [](const Json& reply) { ownGuild().applyUpdate({.funds = reply["unionCurrentMoney"]}); };
    const auto then = [=, this](const Json& reply) {
        Welfare& feast = welfareById(id);
        feast.openingStatus = Open;
        // Starting makes the rewards claimable again. If isClaimed stayed true from the earlier
        // record, fillRow would show the feast as taken.
        feast.isClaimed = false;
        feast.feastEndsAt = TimePoint::in(reply["surplusTime"]);
        rows_.refresh();
    };
    send(request::openGuildActivity, {{"id", id}},
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }});
}

void openWelfare(Scope& owner) {
    const Request request = requestUpdatingOwnPost(request::guildWelfare);
    // Copying the handlers keeps what requestUpdatingOwnPost has set up, and replacing `then` adds
    // the opening of the popup.
    ReplyHandlers handlers = request.handlers;
    handlers.then = [](const Json& reply) { openPopup<WelfarePopup>(reply); };
    send(owner, request.type, request.values, handlers);
}
