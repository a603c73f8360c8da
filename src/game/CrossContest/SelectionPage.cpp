/*
 * Lists opponents to challenge and works out the remaining fights from a setting and two counts,
 * the tries used and bought today. Loading the page and asking for other opponents both pass their
 * reply to loadAndShow, which replaces the opponents and both counts together. A successful
 * purchase raises the count of bought tries on the spot, without loading the page again.
 */
#include "game/CrossContest/SelectionPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/CrossContest/AttackersPopup.h"
#include "game/CrossContest/CrossContest.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/ExtraTries.h"
#include "ui/Toast.h"

namespace {

// These are ids of `crossContestSettingRow`.
enum { FreeTries = 1, FirstPrice, PriceIncrease, MaxBoughtTries };
// These are ids of texts in the table of errors.
constexpr int notEnoughGoldText = 1602, limitReachedText = 1500706;
// Larger numbers in a reply are not plausible.
constexpr int maxPlausibleTries = 9999;
// The results of buying tries.
enum { NotEnoughGold = 1, LimitReached, Bought };

}  // namespace

SelectionPage::SelectionPage(Size size) : Page(size, "kuafu/selection") {
    list_.attachTo(ui["xuanba_listView"], {.records = [this] { return opponents_; },
                                           .layout = contestantRowLayout,
                                           .fillRow =
                                               [](Ui& row, const Contestant& one) {
                                                   ContestantRowOptions options = crossContestRowOptions(one);
                                                   if (!one.isSelf) options.actionTitle = tr("@Challenge");
                                                   ::fillContestantRow(row, one, options);
                                               },
                                           .onPartTap = {{"actionBtn",
                                                          [this](const Contestant& one) {
                                                              openOpponentPopup(
                                                                  *this, one, CrossFightKind::FromOpponentList,
                                                                  remainingFightsToday(), [this] { refetch(); });
                                                          }}},
                                           .lastVisitOffsetKey = "xuanba_list"});
    // The popup gets a function instead of a number, so each call uses the counts as they are
    // then. The popup for an opponent gets the number as it is at the tap.
    onTap("defend_info_Btn",
          [this] { open<AttackersPopup>({.remainingFightsToday = [this] { return remainingFightsToday(); }}); });
    onTap("buy_times_btn", [this] { offerMoreTries(); });
    onTap("refresh_countdown", [this] {
        // Without a reply, the list may have changed or not.
        const auto onLostReply = [this] { refetch(); };
        send(request::replaceCrossContestOpponents, {},
             {.then = [this](const Json& reply) { loadAndShow(reply); }, .onLostReply = onLostReply});
    });
    // The board stays hidden until loadAndShow has the first reply, so no empty values appear
    // before that.
    ui.setVisible("board", false);
    refetch();
}

void SelectionPage::refetch() {
    fetchUntilSuccessful(*this, request::crossContestRanking, {{"type", 0}},
                         [this](const Json& reply) { loadAndShow(reply); });
}

void SelectionPage::loadAndShow(const Json& reply) {
    ui.setVisible("board");
    opponents_ = contestantsFrom(reply["result"]);
    // A count of -3 becomes 0 and one of 20000 becomes 9999, which keeps the arithmetic in
    // remainingFightsToday within a small range.
    usedTriesToday_ = std::clamp(reply["battleNumber"].toInt(), 0, maxPlausibleTries);
    boughtTriesToday_ = std::clamp(reply["buyNumber"].toInt(), 0, maxPlausibleTries);
    // The list reads opponents_ through its records function, so the new opponents must be stored
    // before this call.
    list_.refresh();
    ui.setText("jifen_num", reply["point"].toString("0"));
    ui.setText("rank_num", reply["rank"].toString("0"));
    ui.setText("time_num", std::to_string(remainingFightsToday()));

    // The button works during the countdown as well, because the servers decide whether a refresh is allowed.
    const TimePoint refreshAt(unixSecondsFrom(reply["battleRefresh"]));
    // The label has two states: the plain text once a refresh is due, and the same text followed
    // by the time left until then. The countdown ends by calling this too.
    const auto onReady = [this] { ui.setText("refreshLabel", tr("@ShuaXinDuiShou")); };
    if (refreshAt.hasPassed())
        onReady();
    else
        startCountdown(ui["refreshLabel"], refreshAt, onReady,
                       {.timeFormat = DurationFormat::MinutesSeconds, .textTemplate = tr("@ShuaXinDuiShou") + " #v1#"});
}

int SelectionPage::remainingFightsToday() const {
    // With 5 free tries, 2 bought and 4 used, 3 fights remain.
    return crossContestSettingRow(FreeTries)["value"].toInt() + boughtTriesToday_ - usedTriesToday_;
}

void SelectionPage::offerMoreTries() {
    const Price price{.basePrice = crossContestSettingRow(FirstPrice)["value"].toInt(),
                      .increasePerPurchase = crossContestSettingRow(PriceIncrease)["value"].toInt(),
                      .alreadyBoughtCount = boughtTriesToday_};
    // The request is built after this method has returned, so price is captured by copy. It keeps
    // the count of bought tries from the moment of the offer.
    const auto buyRequest = [=, this](int count) {
        // The cost is worked out when the request is built, before the count of bought tries can
        // rise. Gold is deducted only if the reply says Bought.
        const auto updateModels = [cost = price.asSinglePurchase(count)](const Json& reply) {
            if (reply["result"].toInt() == Bought) cost.deductFromPurse();
        };
        // A refusal also arrives here, as a result in the reply. Lack of gold leads to a new fetch
        // of the player's stats, and a reached limit to a new fetch of this page, because that is
        // where the outdated number came from.
        const auto then = [=, this](const Json& reply) {
            const int result = reply["result"].toInt();
            if (result == Bought) boughtTriesToday_ += count;
            ui.setText("time_num", std::to_string(remainingFightsToday()));
            if (result == NotEnoughGold) {
                playerStatsRefetch().refetch();
                showToast(errorText(notEnoughGoldText));
            } else if (result == LimitReached) {
                refetch();
                showToast(errorText(limitReachedText));
            }
        };
        // After a failure, the counts are taken from the servers again.
        const auto onFailure = [this](const RequestError&) { refetch(); };
        return Request{request::buyCrossContestTries,
                       {{"number", count}},
                       {.updateModels = updateModels, .then = then, .onFailure = onFailure}};
    };
    // With a maximum of 10 and 4 already bought, 6 more are on offer. If more were bought than the
    // setting allows, the count is 0 and not negative.
    confirmBuyingTries(*this, {.triesName = tr("@kuafuChallegeTimes"),
                               .price = price,
                               .purchasableCount = std::max(
                                   0, crossContestSettingRow(MaxBoughtTries)["value"].toInt() - boughtTriesToday_),
                               .requirement = Requirement::none(),
                               .buyRequest = buyRequest});
}
