/*
 * Checks whether the player may pay, and asks before a larger sum of gold is spent.
 */
#include "ui/Paying.h"

#include "data/Texts.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

bool mayPay(const Price& price, const std::string& otherwise) {
    const bool may = price.payable();
    if (!may) toast(otherwise.empty() ? shortageOf(price.currency) : otherwise);
    return may;
}

void spend(const Scope& asking, const Price& price, Scope::Handler then, const Spending& how) {
    constexpr long long aDaysGold = 400;
    if (!mayPay(price, how.tooPoor)) return;
    const bool lacks = !price.enough() && !how.atMost;  // as the servers will say
    // 400 gold are spent without a question, 401 need a yes.
    if (price.currency != Currency::Gold || price.of() <= aDaysGold || lacks) return then();
    // Checked again, because the purse may have changed while the question was open.
    const auto pay = [=, then = std::move(then)] {
        if (mayPay(price, how.tooPoor)) then();
    };
    const std::string text = how.atMost ? tr("@SpendsGoldAtMost", std::min(price.of(), purse()[price.currency]))
                                        : tr("@SpendsGold", price.of());
    openPopup<Ask>({.text = text, .yes = asking.guard(pay)});
}
