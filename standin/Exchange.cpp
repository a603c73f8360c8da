/*
 * Runs two ways of trading items: a timed exchange, where offers from a table take several items
 * and give others, and a merchant with eight randomly drawn goods. The exchange keeps only how
 * often each offer can still be taken, as a list in table order, and starts it afresh for each
 * period. The merchant keeps the ids and remaining purchases of the drawn goods, and looks up
 * prices in the table when they are shown or bought. Rerolls are paid from saved free ones first
 * and then with gold, up to a daily limit.
 */
#include <algorithm>

#include "data/BagItem.h"
#include "data/Price.h"
#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/DesignTables.h"
#include "standin/RandomDraw.h"
#include "standin/Rewards.h"
#include "standin/Unlocks.h"
#include "standin/UsableItems.h"

// The exchange of items, which runs for a week, and the shop of the mysterious merchant.
namespace {

using enum ItemKind;
using enum HubPageId;

// The offers. What an offer gives is worth slightly more than what it takes.
const Table& offers() {
    return designTable("data_exchanges");
}

List<ItemStack> costsOf(const Json& offer) {
    return itemStacksInRow(offer, {"takeTypes", "takeIds", "takeNums"});
}

// The items that an offer gives. Some offers change their pattern each time the exchange runs.
List<ItemStack> rewardsOf(const Json& offer) {
    constexpr long long fortnight = 14;
    // The first day of the season stays the same while the exchange runs, so the pattern cannot
    // change between listing and taking an offer.
    const int time = int(activitySeason(TimedExchange).firstDay / fortnight);
    List<ItemStack> all = itemStacksInRow(offer, rewardColumns);
    // An offer without `patterns` counts as having one, and the remainder is then 0. With 3
    // patterns and a first day of 1400, time is 100, the remainder is 1, and the next higher id is
    // given. The ids of all patterns therefore have to follow each other.
    for (ItemStack& one : all) one.id += time % offer["patterns"].toInt(1);
    return all;
}

// Items that stack are counted by their number. Of the others each piece is a record of its own,
// and only pieces that usableItems returns count.
long long countHeld(const Account& account, const ItemStack& part) {
    return hasItemStacks(bagKindFor(part.kind)) ? account.itemCount(part.kind, part.id)
                                                : std::ssize(usableItems(account, part.kind, part.id));
}

void takeItems(Account& account, const ItemStack& part) {
    // Also makes sure that the resize below only shortens the list. Growing it would add empty
    // records to those being removed.
    if (countHeld(account, part) < part.count) throw RequestRefused{ErrorCode::NotEnoughItems};
    if (hasItemStacks(bagKindFor(part.kind))) return account.takeItems(part.id, part.count);
    std::vector<Json> used = usableItems(account, part.kind, part.id);
    // Keeps the first pieces in the order of usableItems; the player has no choice which ones go.
    used.resize(std::size_t(part.count));
    account.removeItems(bagKindFor(part.kind), used);
}

// `had` tells how many the player holds, for what an offer takes as well as for what it gives.
std::vector<Json> itemRecords(const Account& account, const List<ItemStack>& parts) {
    std::vector<Json> all;
    for (const ItemStack& part : parts)
        all.push_back(Json::object(
            {{"id", part.id}, {"type", part.kind}, {"num", part.count}, {"had", countHeld(account, part)}}));
    return all;
}

// How often each offer can still be taken, in the order of the table.
Account::StoredValue remainingTimes(Account& account) {
    Account::StoredValue left = account.valueForPeriod(activitySeason(TimedExchange).firstDay, "exchangesLeft");
    // A list whose length differs from the table, such as one not filled yet, is replaced by the
    // full counts. Adding or removing an offer during a period therefore resets the counts of all
    // offers.
    if (int(left.listSize()) != offers().size()) {
        std::vector<Json> times;
        for (const Json& offer : offers().rows()) times.push_back(offer["times"]);
        left = times;
    }
    return left;
}

Json offerRecord(const Account& account, const Json& offer) {
    return Json::object(
        {{"exchItem", itemRecords(account, costsOf(offer))}, {"exchRst", itemRecords(account, rewardsOf(offer))}});
}

Json listExchanges(Account& account) {
    const Json left = remainingTimes(account);
    std::vector<Json> all;
    for (const Json& offer : offers().rows())
        all.push_back(Json::object({{"id", offer["id"]},
                                    {"type", offer["takeIds"].listSize() > 3 ? 2 : 1},
                                    {"tagName", offer["name"]},
                                    {"totalNum", offer["times"]},
                                    {"exchNum", left[std::ptrdiff_t(all.size())]},
                                    {"isRefresh", 0},
                                    {"refGold", 0},
                                    {"refFreeNum", 0},
                                    {"exchExp", offerRecord(account, offer)}}));
    return Json::object({{"list", all},
                         {"start", activitySeason(TimedExchange).beginsAtMs},
                         {"end", lastShownMs(TimedExchange)},
                         {"now", nowMs()}});
}

Json exchangeItems(Account& account, const Json& parameters) {
    if (!isActivityRunning(TimedExchange)) throw RequestRefused{ErrorCode::ActivityOver};
    // The id is used as a place in the table, counted from 1, so the ids of the offers have to
    // follow the order of the rows. An id of 0 becomes a huge unsigned number and is refused by
    // the check of the size.
    const std::size_t which = std::size_t(parameters["exchId"].toInt() - 1);
    Account::StoredValue kept = remainingTimes(account);
    // The counts are changed in a copy and written back as a whole at the end.
    std::vector<Json> left(kept.begin(), kept.end());
    if (which >= left.size() || left[which].toInt() <= 0) throw RequestRefused{ErrorCode::NoExchangesLeft};
    const Json offer = offers().rows()[std::ptrdiff_t(which)];
    std::vector<Json> given;
    for (const ItemStack& part : rewardsOf(offer)) given.push_back(itemRecord(int(part.kind), part.id, part.count));
    for (const ItemStack& part : costsOf(offer)) takeItems(account, part);
    account.addRewards(given);
    left[which] = left[which].toInt() - 1;
    kept = left;
    // Built after the trade, so the numbers held in this reply are already the new ones.
    return Json::object({{"exchExp", offerRecord(account, offer)}, {"exchNum", left[which]}});
}

Json previewExchanges(Account&) {
    std::vector<Json> rows;
    for (const Json& offer : offers().rows()) {
        // Kinds and ids alternate in one string: kind 1 with id 5 and kind 2 with id 7 become
        // `1;5;2;7`.
        std::string view;
        for (const ItemStack& part : rewardsOf(offer))
            view += fmt::format("{}{};{}", view.empty() ? "" : ";", int(part.kind), part.id);
        rows.push_back(Json::object({{"tagName", offer["name"]}, {"view", view}}));
    }
    return Json::object({{"list", rows}});
}

// All items that the merchant may offer.
const Table& merchantGoods() {
    return designTable("data_merchant");
}
constexpr std::size_t offerCount = 8;
constexpr int hoursPerFreeReroll = 4, rerollGold = 20;
// Sent to the client under key 5, to tell what the next reroll costs.
enum RerollCost { Free = 1, Gold = 3 };

// Adds the free rerolls that have become due, and returns the time until the next one. It is 0 if there are as many as
// can be saved up.
long long updateFreeRerolls(Account& account) {
    constexpr long long wait = hoursPerFreeReroll * 3600;
    const int mostFree = vipLimit(account, "freeWares");
    Account::StoredValue since = account["mysterySince"], free = account["mysteryFree"];
    if (since.isNull()) {
        since = nowSeconds();
        free = 1;
    }
    // Moves on by whole waits of 14400 seconds, so that time already waited is not lost. With none
    // saved, room for three and 9 hours gone, two are added, `since` moves by 8 hours, and 3 hours
    // remain.
    for (; free.toInt() < mostFree && nowSeconds() - since.toLong() >= wait; free = free.toInt() + 1)
        since = since.toLong() + wait;
    // Time does not count while the store is full. The wait for the next one starts when a reroll
    // is used.
    if (free.toInt() >= mostFree) since = nowSeconds();
    return free.toInt() >= mostFree ? 0 : since.toLong() + wait - nowSeconds();
}

// The maximum keeps the result at 0 if today's count is above the limit.
int remainingPaidRerolls(const Account& account) {
    return std::max(0, vipLimit(account, "paidWares") - account.todaysValue("mysteryChanges").toInt());
}

// Draws different items from the table, and stores their ids and how often each can be bought.
void drawOffers(Account& account) {
    std::vector<Json> lot;
    const auto has = [&](const Json& id) {
        return std::ranges::any_of(lot, [&](const Json& one) { return one["ware"].toInt() == id.toInt(); });
    };
    const std::vector<Json> all(merchantGoods().rows().begin(), merchantGoods().rows().end());
    // Draws again when an item is already in the lot. The table must therefore have at least eight
    // different ids that can be drawn, or the loop does not end.
    while (lot.size() < offerCount)
        if (const Json ware = drawWeighted(account, all); !has(ware["id"]))
            lot.push_back(Json::object({{"ware", ware["id"]}, {"left", ware["times"]}}));
    account["mysteryLot"] = lot;
}

Json showMerchant(Account& account, const Json& parameters) {
    // Comes first, so that a reroll that has just become due is used before gold is asked for.
    updateFreeRerolls(account);
    if (parameters["refresh"].toInt() == 1) {
        if (Account::StoredValue free = account["mysteryFree"]; free.toInt() > 0) {
            free = free.toInt() - 1;
        } else {
            // Both the limit and the payment come before the draw, so a refused reroll leaves the
            // goods as they were.
            if (remainingPaidRerolls(account) == 0) throw RequestRefused{ErrorCode::NoPaidRerollsLeft};
            account.pay("gold", rerollGold);
            account.todaysValue("mysteryChanges") += 1;
        }
        drawOffers(account);
    }
    // The first visit gets its goods without using up a reroll.
    if (account["mysteryLot"].isNull()) drawOffers(account);

    std::vector<Json> lot;
    for (const Json& one : account["mysteryLot"]) {
        const Json ware = merchantGoods().find(one["ware"]);
        // The id sent is the place in the lot, counted from 1, and not the id in the table.
        // buyFromMerchant turns it back into an index.
        lot.push_back(Json::object({{"id", lot.size() + 1},
                                    {"itemId", ware["item"]},
                                    {"type", ware["type"]},
                                    {"num", ware["num"]},
                                    {"money", ware["money"]},
                                    {"price", ware["price"]},
                                    {"upLimit", one["left"]}}));
    }
    // Decides keys 4 and 5 together: with free rerolls left the client gets their number,
    // otherwise the player's gold and the price type for it.
    const int free = account["mysteryFree"].toInt();
    return Json::object({{"0", ""},
                         {"1", lot},
                         {"2", updateFreeRerolls(account)},
                         {"3", account["hunYuVal"]},
                         {"4", free > 0 ? Json(free) : account["gold"]},
                         {"5", free > 0 ? Free : Gold},
                         {"6", rerollGold},
                         {"7", vipLimit(account, "freeWares")},
                         {"8", remainingPaidRerolls(account)},
                         {"9", account["petSoul"]}});
}

Json freeRerollsReply(Account& account) {
    const long long left = updateFreeRerolls(account);
    return Json::object({{"0", ""}, {"1", left}, {"2", account["mysteryFree"]}});
}

Json buyFromMerchant(Account& account, const Json& parameters) {
    const int place = parameters["id"].toInt() - 1;
    // A copy, which has to be written back to `mysteryLot` after the purchase. Until a first visit
    // has drawn goods, the check of the place below refuses any purchase.
    std::vector<Json> lot(account["mysteryLot"].begin(), account["mysteryLot"].end());
    if (place < 0 || place >= int(lot.size()) || lot[std::size_t(place)]["left"].toInt() <= 0)
        throw RequestRefused{ErrorCode::NoExchangesLeft};
    Json& one = lot[std::size_t(place)];
    const Json ware = merchantGoods().find(one["ware"]);
    // `money` is the id of an item that serves as currency, so paying takes that item from the
    // player.
    account.takeItems(ware["money"].toInt(), ware["price"].toLong());
    account.addRewards(itemRecordFromRow(ware));
    one = one.with({{"left", one["left"].toInt() - 1}});
    account["mysteryLot"] = lot;
    account.recordDeed("mysteryShop", 1);
    return Json::object(
        {{"0", ""}, {"1", Json::array({})}, {"2", account["hunYuVal"]}, {"3", one["left"]}, {"4", account["petSoul"]}});
}
// Registered together with buyFromMerchant. It fills key 1 with the bags, where a successful
// purchase sends an empty list.
Json fullBagsForGoods(const Json& bags) {
    return Json::object({{"0", ""}, {"1", bags}});
}

}  // namespace

const StoredNamesRegistration exchangeStoredNames = {"exchangesLeft", "mysteryLot", "mysterySince", "mysteryFree",
                                                     "mysteryChanges"};
const HandlerRegistration exchangeHandlers = {
    {"exch.list", listExchanges},        {"exch.exch", exchangeItems},
    {"exch.award", previewExchanges},    {"shenmi.list", showMerchant},
    {"shenmi.verify", freeRerollsReply}, {"shenmi.exchange", {buyFromMerchant, fullBagsForGoods}}};
