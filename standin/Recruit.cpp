#include "standin/Recruit.h"

#include <algorithm>

#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Luck.h"

// Recruiting heroes for a token, for gold, or free from time to time.
namespace {

constexpr int token = 4001, greatToken = 4015, fewPlaces = 3900031;
// Every tenth hero has at least this quality.
constexpr int sure = 5, everyTenth = 10;

struct Way {
    int price, priceOfTen, pause;
    // The lowest quality of the first hero.
    int first;
    // Chances in percent, by quality.
    int odds[7];
    // Points for the lucky pool.
    int luck;
};
constexpr Way ways[] = {{},
                        {0, 0, 0, 0, {0, 0, 60, 35, 5, 0, 0}, 5},
                        {500, 0, secondsPerDay, 4, {0, 0, 0, 75, 22, 3, 0}, 20},
                        {1500, 13888, 2 * secondsPerDay, sure, {0, 0, 0, 0, 80, 18, 2}, 60}};

long long now() {
    return nowMs() / 1000;
}

long long untilFree(Account& account, int kind) {
    return std::max(0ll, account.storedValueFor("recruitFree", kind).toLong() - now());
}

// The number of heroes before the next one with a promised quality.
int untilSure(Account& account) {
    const int came = account["recruited3"].toInt();
    return came == 0 ? 0 : (everyTenth - 1 - came % everyTenth) % everyTenth;
}

int cardOf(Account& account, int kind) {
    const Way& way = ways[kind];
    const int came = account.storedValueFor("recruited", kind).toInt();
    int roll = randomBelow(account, 100), quality = 0;
    while (roll >= way.odds[quality]) roll -= way.odds[quality++];
    if (came == 0) quality = std::max(quality, way.first);
    if (kind == 3 && untilSure(account) == 0) quality = std::max(quality, sure);
    account.storedValueFor("recruited", kind) = came + 1;
    return randomRecruitableHero(account, quality);
}

Json state(Account& account) {
    const auto came = [&](int kind) { return Json(int(account.storedValueFor("recruited", kind).toInt() > 0)); };
    return Json::object(
        {{"0", ""},
         {"1", Json::object({{"n", account.itemCount(token)}, {"count", account.itemCount(greatToken)}})},
         {"2", Json::array({untilFree(account, 2), untilFree(account, 3)})},
         {"3", untilSure(account)},
         {"4", Json::array({came(1), came(2), came(3)})}});
}

void pay(Account& account, int kind, int heroes) {
    const Way& way = ways[kind];
    if (kind == 1) return account.takeItems(token, 1);
    if (heroes == 10) {
        if (account.itemCount(greatToken) > 0) return account.takeItems(greatToken, 1);
        return account.pay("gold", way.priceOfTen);
    }
    if (untilFree(account, kind) > 0) return account.pay("gold", way.price);
    account.storedValueFor("recruitFree", kind) = now() + way.pause;
}

Json recruit(Account& account, const Json& asked) {
    const int kind = asked["t"].toInt(), heroes = asked["n"].toInt();
    if (kind < 1 || kind > 3 || (heroes != 1 && (heroes != 10 || kind != 3))) throw RequestRefused{};
    const int places = account.capacityReply(BagKind::Hero)["places"].toInt();
    if (heroes > 1 && int(account.itemsIn(BagKind::Hero).size()) + heroes > places) throw RequestRefused{fewPlaces};
    pay(account, kind, heroes);
    std::vector<Json> come;
    for (int i = 0; i < heroes; ++i) come.push_back(recruitHero(account, cardOf(account, kind)));
    account.recordDeed("recruit", heroes);
    return Json::object({{"0", ""},
                         {"1", come},
                         {"2", kind == 1 ? 0 : untilFree(account, kind)},
                         {"3", account["gold"]},
                         {"4", untilSure(account)},
                         {"5", account["silver"]},
                         {"6", addLuckyPoolPoints(account, ways[kind].luck * heroes)}});
}

}  // namespace

int freeRecruitCount(Account& account) {
    return (untilFree(account, 2) == 0) + (untilFree(account, 3) == 0);
}

int randomRecruitableHero(Account& account, int quality) {
    std::vector<int> cards;
    for (const Json& row : designTable("data_jiuguan_jiuguan").rows())
        if (designTable("data_card_card").find(row["cardid"])["star"][0].toInt() == quality)
            cards.push_back(row["cardid"].toInt());
    return cards.at(std::size_t(randomBelow(account, int(cards.size()))));
}

Json recruitHero(Account& account, int card) {
    account.addRewards(itemRecord(int(ItemKind::Hero), card, 1));
    const Json all = account.itemsIn(BagKind::Hero);
    return Json::object({{"id", card}, {"objId", all[int(all.size()) - 1]["_id"]}});
}

const StoredNamesRegistration recruitKeeps = {"recruited", "recruitFree"};
const HandlerRegistration recruitAnswers = {{"shop.stat", state}, {"shop.wine", recruit}};
