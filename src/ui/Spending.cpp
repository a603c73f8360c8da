#include "ui/Spending.h"

#include "data/Texts.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

bool checkAffordable(const Price& price, const std::string& shortageMessageOverride) {
    const bool isAffordable = price.canTryToPay();
    if (!isAffordable)
        showToast(shortageMessageOverride.empty() ? shortageText(price.currency) : shortageMessageOverride);
    return isAffordable;
}

void confirmLargeSpending(const Scope& owner, const Price& price, Scope::Handler then,
                          const LargeSpendingOptions& options) {
    // Only amounts above what a player gets free in a day are confirmed.
    constexpr long long dailyFreeGold = 400;
    if (!checkAffordable(price, options.shortageMessageOverride)) return;
    // Without enough money the server will reject the request anyway, so that there is no question.
    const bool isShort = !price.hasNoKnownShortage() && !options.isPriceUpperLimit;
    if (price.currency != Currency::Gold || price.totalForNext() <= dailyFreeGold || isShort) return then();
    const auto continueIfAffordable = [=, then = std::move(then)] {
        if (checkAffordable(price, options.shortageMessageOverride)) then();
    };
    const std::string text = options.isPriceUpperLimit
                                 ? tr("@SpendsGoldAtMost", std::min(price.totalForNext(), purse()[price.currency]))
                                 : tr("@SpendsGold", price.totalForNext());
    openPopup<QuestionPopup>({.text = text, .onConfirmed = owner.onlyWhileAlive(continueIfAffordable)});
}
