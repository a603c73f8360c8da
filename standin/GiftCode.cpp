#include "standin/Account.h"

// Codes in exchange for gifts: each once for everybody.
namespace {

enum Refusal { Taken = 0, Unknown = -1, Over = -2 };

Value refuse(Refusal why) {
    return Value::object({{"0", std::to_string(why)}});
}

Value redeem(Account& account, const Value& asked, const Value& told) {
    const std::string code = asked["cdkey"].toString();
    const Value gift = told["codes"][code];
    if (gift.isNull()) return refuse(Unknown);
    if (gift.size() == 0) return refuse(Over);
    if (account.at("code", code).toBool()) return refuse(Taken);
    account.at("code", code) = true;
    account.give(gift);
    return Value::object({{"0", ""}, {"1", gift}, {"2", Value::array({account["gold"], account["silver"]})}});
}

}  // namespace

const Keeps giftCodeKeeps = {"code"};
const Answers giftCodeAnswers = {{"gift.cdkey", redeem}};
