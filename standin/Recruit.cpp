/*
 * Sells hero draws of three kinds and reports their state. A request is checked, then paid, then
 * drawn hero by hero; each draw picks a quality by chance, raises it where a promise applies and
 * takes a random card of that quality. Two stored values per kind link the requests: "recruited"
 * counts the draws and "recruitFree" holds the time of the next free one.
 */
#include "standin/Recruit.h"

#include <algorithm>

#include "standin/DesignTables.h"
#include "standin/Draws.h"
#include "standin/RandomDraw.h"

// Recruiting heroes: novices for a token, adepts and masters for gold, or free from time to time.
namespace {

constexpr int tokenId = 4001, greatTokenId = 4015;
// Every tenth hero has at least this quality.
constexpr int promisedQuality = 5, promiseInterval = 10;

// The values arrive as the request parameter "t" and index `recruitKinds`, whose entry 0 is empty
// for that reason.
enum { Novice = 1, Adept, Master };
struct RecruitKind {
    int price, priceForTen, freePauseSeconds;
    // The lowest quality of the first hero.
    int firstHeroQuality;
    // In percent, by quality.
    int qualityChances[7];
    // Points for the lucky pool.
    int luckyPoolPoints;
};
// Each row of chances has to add up to 100, or the search in `drawHeroFor` could run past its end.
// Only masters have a price for ten, as no other kind is sold in tens.
constexpr RecruitKind recruitKinds[] = {{},
                                        {0, 0, 0, 0, {0, 0, 60, 35, 5, 0, 0}, 5},
                                        {500, 0, secondsPerDay, 4, {0, 0, 0, 75, 22, 3, 0}, 20},
                                        {1500, 13888, 2 * secondsPerDay, promisedQuality, {0, 0, 0, 0, 80, 18, 2}, 60}};

long long secondsUntilFree(const Account& account, int kind) {
    return std::max(0ll, account.storedValueFor("recruitFree", kind).toLong() - nowSeconds());
}

// The number of heroes before the next one with a promised quality.
int heroesUntilPromise(const Account& account) {
    // With 1 recruited the result is 8, with 9 it is 0, so the tenth is promised, and with 10 it
    // is 9 again. The very first master counts as promised too.
    const int came = account.storedValueFor("recruited", int(Master)).toInt();
    return came == 0 ? 0 : (promiseInterval - 1 - came % promiseInterval) % promiseInterval;
}

int drawHeroFor(Account& account, int kind) {
    const RecruitKind& way = recruitKinds[kind];
    const int came = account.storedValueFor("recruited", kind).toInt();
    // A roll of 80 for an adept passes the 75 of quality 3, leaves 5 and stops at quality 4, as 5
    // is below 22.
    int roll = drawRandomBelow(account, 100), quality = 0;
    while (roll >= way.qualityChances[quality]) roll -= way.qualityChances[quality++];
    if (came == 0) quality = std::max(quality, way.firstHeroQuality);
    // This has to read the count before it is raised below; otherwise the promise would fall on
    // the ninth hero.
    if (kind == Master && heroesUntilPromise(account) == 0) quality = std::max(quality, promisedQuality);
    account.storedValueFor("recruited", kind) = came + 1;
    return randomRecruitableHero(account, quality);
}

Json recruitStateReply(const Account& account) {
    const auto came = [&](int kind) { return Json(int(account.storedValueFor("recruited", kind).toInt() > 0)); };
    return Json::object(
        {{"0", ""},
         {"1", Json::object({{"n", account.itemCount(tokenId)}, {"count", account.itemCount(greatTokenId)}})},
         {"2", Json::array({secondsUntilFree(account, Adept), secondsUntilFree(account, Master)})},
         {"3", heroesUntilPromise(account)},
         {"4", Json::array({came(Novice), came(Adept), came(Master)})}});
}

void payForRecruiting(Account& account, int kind, int heroes) {
    const RecruitKind& way = recruitKinds[kind];
    if (kind == Novice) return account.takeItems(tokenId, 1);
    if (heroes == 10) {
        // Ten heroes cost one great token if there is one, and gold otherwise.
        if (account.itemCount(greatTokenId) > 0) return account.takeItems(greatTokenId, 1);
        return account.pay("gold", way.priceForTen);
    }
    if (secondsUntilFree(account, kind) > 0) return account.pay("gold", way.price);
    // Reached only by a single free draw; a paid one leaves the waiting time as it is.
    account.storedValueFor("recruitFree", kind) = nowSeconds() + way.freePauseSeconds;
}

Json recruitHeroes(Account& account, const Json& parameters) {
    const int kind = parameters["t"].toInt(), heroes = parameters["n"].toInt();
    if (kind < Novice || kind > Master || (heroes != 1 && (heroes != 10 || kind != Master))) throw RequestRefused{};
    // Space is checked before payment, so a refusal here costs nothing.
    const int places = account.capacityReply(BagKind::Hero)["places"].toInt();
    if (heroes > 1 && int(account.itemsIn(BagKind::Hero).listSize()) + heroes > places)
        throw RequestRefused{ErrorCode::NoSpaceForTenHeroes};
    payForRecruiting(account, kind, heroes);
    std::vector<Json> come;
    // Each draw raises the count by 1, so ten masters in a row include a promised one.
    for (int i = 0; i < heroes; ++i) come.push_back(recruitHero(account, drawHeroFor(account, kind)));
    account.recordDeed("recruit", heroes);
    return Json::object({{"0", ""},
                         {"1", come},
                         {"2", kind == Novice ? 0 : secondsUntilFree(account, kind)},
                         {"3", account["gold"]},
                         {"4", heroesUntilPromise(account)},
                         {"5", account["silver"]},
                         {"6", addLuckyPoolPoints(account, recruitKinds[kind].luckyPoolPoints * heroes)}});
}

}  // namespace

int freeRecruitCount(const Account& account) {
    return (secondsUntilFree(account, Adept) == 0) + (secondsUntilFree(account, Master) == 0);
}

int randomRecruitableHero(Account& account, int quality) {
    std::vector<int> cards;
    for (const Json& row : designTable("data_jiuguan_jiuguan").rows())
        if (designTable("data_card_card").find(row["cardid"])["star"][0].toInt() == quality)
            cards.push_back(row["cardid"].toInt());
    return cards.at(std::size_t(drawRandomBelow(account, int(cards.size()))));
}

Json recruitHero(Account& account, int card) {
    account.addRewards(itemRecord(int(ItemKind::Hero), card, 1));
    // The last hero in the bag is taken to be the new one, which holds only while `addRewards`
    // appends.
    const Json all = account.itemsIn(BagKind::Hero);
    return Json::object({{"id", card}, {"objId", all[int(all.listSize()) - 1]["_id"]}});
}

const StoredNamesRegistration recruitStoredNames = {"recruited", "recruitFree"};
const HandlerRegistration recruitHandlers = {{"shop.stat", recruitStateReply}, {"shop.wine", recruitHeroes}};
