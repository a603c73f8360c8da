#include "ui/Spending.h"

#include "data/Texts.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

bool checkAffordable(const Price& price, const std::string& shortageMessage) {
    const bool isAffordable = price.canTryToPay();
    if (!isAffordable) showToast(shortageMessage.empty() ? shortageText(price.currency) : shortageMessage);
    return isAffordable;
}

void confirmSpending(const Scope& owner, const Price& price, Scope::Handler then, const SpendingOptions& options) {
    constexpr long long dailyFreeGold = 400;
    if (!checkAffordable(price, options.shortageMessage)) return;
    // Without enough money the server will reject the request anyway, so that there is no question.
    const bool isShort = !price.hasNoKnownShortage() && !options.isPriceUpperLimit;
    if (price.currency != Currency::Gold || price.totalForNext() <= dailyFreeGold || isShort) return then();
    const auto continueIfAffordable = [=, then = std::move(then)] {
        if (checkAffordable(price, options.shortageMessage)) then();
    };
    const std::string text = options.isPriceUpperLimit
                                 ? tr("@SpendsGoldAtMost", std::min(price.totalForNext(), purse()[price.currency]))
                                 : tr("@SpendsGold", price.totalForNext());
    openPopup<QuestionPopup>({.text = text, .onConfirmed = owner.onlyWhileAlive(continueIfAffordable)});
}
