/*
 * Sells goods for gold in two shops, one with offers whose price climbs during the day and one
 * with packs that need a sum of recharges. Both take their goods from design tables and keep the
 * day's purchases in one map, stored as "shopping", from which the remaining numbers and the
 * offers' prices are worked out again for each request. A purchase first makes its checks, then
 * takes the gold, raises the count and hands out the goods. The price has to be computed before
 * the count is raised, because it depends on that count.
 */
#include "data/Price.h"
#include "standin/Account.h"
#include "standin/DesignTables.h"
#include "standin/Payments.h"
#include "standin/Rewards.h"
#include "standin/Unlocks.h"

// The shop for gold: items, many of which get dearer during a day, and packs for players who have recharged.
namespace {

constexpr int goldCurrency = 1;

// The offers. Prices rise by `rise` with each purchase, at most `rises` times a day. A negative `limit` means that
// there is none. If `allows` names a VIP privilege, that is the limit.
const Table& offers() {
    return designTable("data_goldshop");
}

// Offers are found by their `item` column, which is also what the replies send as `id`. If two
// rows sold the same item, only the first could be bought.
Json requestedOffer(const Json& id) {
    const Json offer = offers().firstWhere([&](const Json& row) { return row["item"].toInt() == id.toInt(); });
    // Throwing here lets the callers read the columns without a check of their own.
    if (offer.isNull()) throw RequestRefused{"商店不出售此物"};
    return offer;
}

// How many were bought today. Keys are unique among all shops of this file.
long long boughtToday(const Account& account, const std::string& what) {
    // An item that was not bought yet has no entry, which has to read as 0.
    return account.todaysValue("shopping")[what].toLong();
}

// Both shops share the map, so it is written back as a whole with one entry changed. Buying 2 and
// later 3 leaves 5.
void addPurchase(Account& account, const std::string& what, long long number) {
    Account::StoredValue bought = account.todaysValue("shopping");
    bought = bought.with({{what, bought[what].toLong() + number}});
}

// A named privilege replaces the `limit` column entirely; the two are not added.
long long dailyLimit(const Account& account, const Json& offer) {
    const std::string allows = offer["allows"].toString();
    return allows.empty() ? offer["limit"].toLong() : vipLimit(account, allows.c_str());
}

// How many can still be bought today. A negative number means that there is no limit.
long long remainingToday(const Account& account, const Json& offer) {
    const long long limit = dailyLimit(account, offer);
    // Without the lower bound, a limit of 3 after 5 purchases would give -2, and callers would
    // take that for an offer without a limit.
    return limit < 0 ? limit : std::max(0ll, limit - boughtToday(account, offer["item"].toString()));
}

// The total for the next `number` pieces, not the price of one. With a price of 10, a rise of 5,
// at most 2 rises and 1 piece bought, three more cost 15 + 20 + 20 = 55.
long long priceOf(const Account& account, const Json& offer, int number) {
    const Price price{.basePrice = offer["price"].toLong(),
                      .increasePerPurchase = offer["rise"].toLong(),
                      .maxIncreases = offer["rises"].toInt(),
                      .alreadyBoughtCount = int(boughtToday(account, offer["item"].toString()))};
    return price.totalForNext(number);
}

Json offerReply(const Account& account, const Json& parameters) {
    const Json offer = requestedOffer(parameters["id"]);
    return Json::object({{"0", ""},
                         {"1", Json::object({{"gold", account["gold"]},
                                             {"cnt", remainingToday(account, offer)},
                                             {"coin", priceOf(account, offer, 1)},
                                             {"id", offer["item"]},
                                             {"coinType", goldCurrency}})},
                         {"2", account.itemCount(offer["item"].toInt())}});
}

// The reply holds two parallel lists: the entry at a position in `states` belongs to the offer at
// the same position in `goods`. Both must therefore grow in the same pass.
Json listOffers(const Account& account) {
    std::vector<Json> goods, states;
    for (const Json& offer : offers().rows()) {
        goods.push_back(Json::object({{"id", offer["item"]},
                                      {"itemId", offer["item"]},
                                      {"price", offer["price"]},
                                      {"addPrice", offer["rise"]},
                                      {"maxN", offer["rises"]},
                                      {"coinType", goldCurrency}}));
        // `max` and `cnt` are negative for an offer without a limit and go to the client like
        // that.
        states.push_back(
            Json::object({{"max", dailyLimit(account, offer)},
                          {"cnt", remainingToday(account, offer)},
                          {"hadBuy", boughtToday(account, offer["item"].toString())},
                          {"hadCnt", account.itemCount(ItemKind(offer["type"].toInt()), offer["item"].toInt())}}));
    }
    return Json::object({{"0", ""}, {"1", goods}, {"2", states}});
}

Json buyOffer(Account& account, const Json& parameters) {
    const Json offer = requestedOffer(parameters["id"]);
    const int number = parameters["n"].toInt();
    const long long left = remainingToday(account, offer);
    // The upper bound counts only if `left` is not negative, but a number below 1 is refused for
    // every offer.
    if (number < 1 || (left >= 0 && number > left)) throw RequestRefused{ErrorCode::NoPurchasesLeft};
    const long long price = priceOf(account, offer, number);
    // `coin` is the sum that the client expects to pay. If the price has risen since it was shown,
    // the purchase is refused instead of costing more; if `coin` is higher, only the computed
    // price is taken.
    if (parameters["coin"].toLong() < price) throw RequestRefused{"价格已变动，请重新选择"};
    account.pay("gold", price);
    addPurchase(account, offer["item"].toString(), number);
    // With `auto` 1 the items are used at once: the player gets what the row in data_uses yields,
    // once for each piece. Items without such a row go to the account as they are, even with
    // `auto`.
    const Json use = designTable("data_uses").find(offer["item"]);
    if (parameters["auto"].toInt() == 1 && !use.isNull())
        for (int i = 0; i < number; ++i) account.addRewards(rewardsFromRow(use, rewardColumns));
    else
        account.addRewards(itemRecordFromRow(offer, number));
    return Json::object({{"0", ""},
                         {"1", Json::object({{"hadBuy", boughtToday(account, offer["item"].toString())}})},
                         {"2", account["gold"]},
                         {"3", account["silver"]}});
}

// The packs of the second shop, which open with the sum of all recharges.
const Table& packs() {
    return designTable("data_packs");
}

// The prefix keeps packs apart from offers in the shared map: pack 12 counts as "pack12", item 12
// as "12".
std::string packKey(const Json& pack) {
    return "pack" + pack["id"].toString();
}

Json mallReply(const Account& account) {
    const long long charge = totalRechargedYuan(account);
    std::vector<Json> goods;
    for (const Json& pack : packs().rows()) {
        const long long left = pack["limit"].toLong() - boughtToday(account, packKey(pack));
        // Packs that are still closed are listed too. `status` is 0 while the recharges are too
        // low, even if none are left, 1 if the pack can be bought, and 2 if today's number is used
        // up. With `needs` 100, a charge of 99 gives 0 and one of 100 gives 1 or 2.
        goods.push_back(Json::object({{"id", pack["id"]},
                                      {"shopId", pack["id"]},
                                      {"rewardIds", Json::array({pack["item"]})},
                                      {"rewardNums", Json::array({pack["num"]})},
                                      {"price", pack["price"]},
                                      {"num", left},
                                      {"coinType", goldCurrency},
                                      {"description", fmt::format("累计充值{}元", pack["needs"].toLong())},
                                      {"status", charge < pack["needs"].toLong() ? 0
                                                 : left > 0                      ? 1
                                                                                 : 2}}));
    }
    return Json::object({{"charge", charge}, {"list", goods}});
}

// `shopType` is the id of the pack and `id` the item in it, so a request whose two parts do not
// match is refused.
Json buyPack(Account& account, const Json& parameters) {
    const Json pack = packs().find(parameters["shopType"]);
    const int number = parameters["n"].toInt();
    if (pack.isNull() || pack["item"].toInt() != parameters["id"].toInt()) throw RequestRefused{"商店不出售此物"};
    if (totalRechargedYuan(account) < pack["needs"].toLong()) throw RequestRefused{"累计充值不足"};
    if (number < 1 || number > pack["limit"].toLong() - boughtToday(account, packKey(pack)))
        throw RequestRefused{ErrorCode::NoPurchasesLeft};
    // Packs have a fixed price, whatever was bought before: three at 20 cost 60.
    account.pay("gold", number * pack["price"].toLong());
    addPurchase(account, packKey(pack), number);
    account.addRewards(itemRecordFromRow(pack, number));
    return Json::object({{"0", ""}});
}

}  // namespace

const StoredNamesRegistration shopStoredNames = {"shopping"};
const HandlerRegistration shopHandlers = {{"shop.oList", offerReply},
                                          {"shop.list", listOffers},
                                          {"shop.buy", buyOffer},
                                          {"mall.info", mallReply},
                                          {"mall.buy", buyPack}};
