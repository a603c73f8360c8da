#include "ui/Paying.h"

#include "ui/Toast.h"

bool mayPay(const Price& price, const std::string& otherwise) {
    const bool may = price.payable();
    if (!may) toast(otherwise.empty() ? shortageOf(price.currency) : otherwise);
    return may;
}
