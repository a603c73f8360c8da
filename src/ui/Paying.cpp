#include "ui/Paying.h"

#include "data/Texts.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

bool mayPay(const Price& price, const std::string& otherwise) {
    const bool may = price.payable();
    if (!may) toast(otherwise.empty() ? shortageOf(price.currency) : otherwise);
    return may;
}

void spend(const Scope& asking, const Price& price, Scope::Handler then) {
    constexpr long long aDaysGold = 400;
    if (price.currency != Currency::Gold || price.of() <= aDaysGold) return then();
    openPopup<Ask>({.text = tr("@SpendsGold", price.of()), .yes = asking.guard(std::move(then))});
}
