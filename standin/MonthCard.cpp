/*
 * Keeps a month card as the day on which it ends and gives one gift on each day before that. The
 * remaining days are computed from this day, and showing, buying and claiming all rest on them. A
 * gift is claimed by the player or put into the reward centre; both ways look at the same mark of
 * today and use the same table row.
 */
#include "standin/MonthCard.h"

#include <algorithm>

#include "standin/Calendar.h"
#include "standin/DeadlineRegistration.h"
#include "standin/DesignTables.h"
#include "standin/Payments.h"
#include "standin/RewardCentre.h"
#include "standin/Rewards.h"

namespace {

constexpr long long monthCardDays = 30, renewableBelowDays = 3;

Json monthCardRow() {
    return designTable("data_yueka_yueka").find(2);
}
// In isget, 1 means that today's gift was taken and 2 that it was not.
Json monthCardReply(const Account& account) {
    return Json::object({{"days", remainingMonthCardDays(account)},
                         {"isCanBuy", int(canBuyMonthCard(account))},
                         {"isget", account.todaysValue("monthCardGift").toBool() ? 1 : 2},
                         {"cost", monthCardYuan},
                         {"getGold", monthCardGold},
                         {"type", monthCardProductId}});
}
Json takeMonthCard(Account& account) {
    if (remainingMonthCardDays(account) == 0) throw RequestRefused{ErrorCode::NoMonthCard};
    markTakenToday(account, "monthCardGift");
    account.addRewards(rewardCentreItemsFrom(monthCardRow()));
    return Json::object({{"getResult", 1}});
}

}  // namespace

// The end day itself has no gift: with an end of 130, day 100 has 30 days left, day 129 one and
// day 130 none. An expired card gives 0, never less.
long long remainingMonthCardDays(const Account& account) {
    return std::max(0ll, account["monthCardUntil"].toLong() - currentDay());
}

bool canBuyMonthCard(const Account& account) {
    return remainingMonthCardDays(account) < renewableBelowDays;
}

// Days left are added to the new ones: with 2 left on day 100 the card ends on day 132. An expired
// card starts from today.
void activateMonthCard(Account& account) {
    account["monthCardUntil"] = currentDay() + remainingMonthCardDays(account) + monthCardDays;
}

// Must run while the day of the gift is still the current one, because it reads today's mark and
// today's remainder.
void setMonthCardGiftAside(Account& account) {
    constexpr int reason = 9;
    // Skipped days prolong the card instead (see `monthCardExtension`).
    const bool isSkippedDay = account.accounts().shared()["leftOut"].toBool();
    const long long left = remainingMonthCardDays(account);
    // Passes on the days left after this one: 4 if 5 remain with today.
    if (left > 0 && !isSkippedDay && !account.todaysValue("monthCardGift").toBool())
        addToRewardCentre(account, reason, rewardCentreItemsFrom(monthCardRow()), {left - 1});
}

// Here the current day is already the one after the gap. With 3 days skipped and today 108, an end
// of 106 becomes 109, while a card that ended on 105 had run out before the gap and stays so.
const SkippedDaysListener monthCardExtension([](Account& account, long long days) {
    const long long until = account["monthCardUntil"].toLong();
    if (until > currentDay() - days) account["monthCardUntil"] = until + days;
});
const StoredNamesRegistration monthCardStoredNames = {"monthCardUntil", "monthCardGift"};
const HandlerRegistration monthCardHandlers = {{"mCard.actPage", monthCardReply}, {"mCard.get", takeMonthCard}};
const WaitingRule monthCardWaiting{HubPageId::MonthCard, [](const Account& account) {
                                       return remainingMonthCardDays(account) > 0 &&
                                              !account.todaysValue("monthCardGift").toBool();
                                   }};
