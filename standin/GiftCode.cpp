#include "standin/Account.h"

// Gift codes. Each account can use a code once.
namespace {

enum Refusal { Taken = 0, Unknown = -1, Over = -2 };

Json refuse(Refusal why) {
    return Json::object({{"0", std::to_string(why)}});
}

Json redeem(Account& account, const Json& asked, const Json& told) {
    const std::string code = asked["cdkey"].toString();
    const Json gift = told["codes"][code];
    if (gift.isNull()) return refuse(Unknown);
    if (gift.size() == 0) return refuse(Over);
    if (account.storedValueFor("code", code).toBool()) return refuse(Taken);
    account.storedValueFor("code", code) = true;
    account.addRewards(gift);
    return Json::object({{"0", ""}, {"1", gift}, {"2", Json::array({account["gold"], account["silver"]})}});
}

}  // namespace

const StoredNamesRegistration giftCodeKeeps = {"code"};
const HandlerRegistration giftCodeAnswers = {{"gift.cdkey", redeem}};
