#include "standin/Account.h"

// Gift codes. Each account can use a code once.
namespace {

enum CodeError { Taken = 0, Unknown = -1, Over = -2 };

Json errorReply(CodeError why) {
    return Json::object({{"0", std::to_string(why)}});
}

Json redeemCode(Account& account, const Json& parameters, const Json& fileReply) {
    const std::string code = parameters["cdkey"].toString();
    const Json gift = fileReply["codes"][code];
    // The file keeps codes that are over, with an empty list. For unknown codes it has no list.
    if (gift.isNull()) return errorReply(Unknown);
    if (gift.listSize() == 0) return errorReply(Over);
    if (account.storedValueFor("code", code).toBool()) return errorReply(Taken);
    account.storedValueFor("code", code) = true;
    account.addRewards(gift);
    return Json::object({{"0", ""}, {"1", gift}, {"2", Json::array({account["gold"], account["silver"]})}});
}

}  // namespace

const StoredNamesRegistration giftCodeStoredNames = {"code"};
const HandlerRegistration giftCodeHandlers = {{"gift.cdkey", redeemCode}};
