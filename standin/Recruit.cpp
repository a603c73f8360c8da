#include "standin/Recruit.h"

#include <algorithm>

#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Luck.h"

// Heroes who come for a token, for gold, or free from time to time.
namespace {

constexpr int token = 4001, greatToken = 4015, fewPlaces = 3900031;
constexpr int sure = 5, everyTenth = 10;  // the quality that is promised, and when

struct Way {
    int price, priceOfTen, pause;
    int first;    // what the first one has at least
    int odds[7];  // of a hundred, by quality
    int luck;     // in points for the lucky pool
};
constexpr Way ways[] = {{},
                        {0, 0, 0, 0, {0, 0, 60, 35, 5, 0, 0}, 5},
                        {500, 0, aDay, 4, {0, 0, 0, 75, 22, 3, 0}, 20},
                        {1500, 13888, 2 * aDay, sure, {0, 0, 0, 0, 80, 18, 2}, 60}};

long long now() {
    return moment() / 1000;
}

long long untilFree(Account& account, int kind) {
    return std::max(0ll, account.at("recruitFree", kind).toLong() - now());
}

// Masters before the next one of whom something is promised.
int untilSure(Account& account) {
    const int came = account["recruited3"].toInt();
    return came == 0 ? 0 : (everyTenth - 1 - came % everyTenth) % everyTenth;
}

int cardOf(Account& account, int kind) {
    const Way& way = ways[kind];
    const int came = account.at("recruited", kind).toInt();
    int roll = chance(account, 100), quality = 0;
    while (roll >= way.odds[quality]) roll -= way.odds[quality++];
    if (came == 0) quality = std::max(quality, way.first);
    if (kind == 3 && untilSure(account) == 0) quality = std::max(quality, sure);
    account.at("recruited", kind) = came + 1;
    return anyHero(account, quality);
}

Value state(Account& account) {
    const auto came = [&](int kind) { return Value(int(account.at("recruited", kind).toInt() > 0)); };
    return Value::object({{"0", ""},
                          {"1", Value::object({{"n", account.count(token)}, {"count", account.count(greatToken)}})},
                          {"2", Value::array({untilFree(account, 2), untilFree(account, 3)})},
                          {"3", untilSure(account)},
                          {"4", Value::array({came(1), came(2), came(3)})}});
}

void pay(Account& account, int kind, int heroes) {
    const Way& way = ways[kind];
    if (kind == 1) return account.take(token, 1);
    if (heroes == 10) {
        if (account.count(greatToken) > 0) return account.take(greatToken, 1);
        return account.spend("gold", way.priceOfTen);
    }
    if (untilFree(account, kind) > 0) return account.spend("gold", way.price);
    account.at("recruitFree", kind) = now() + way.pause;
}

Value recruit(Account& account, const Value& asked) {
    const int kind = asked["t"].toInt(), heroes = asked["n"].toInt();
    if (kind < 1 || kind > 3 || (heroes != 1 && (heroes != 10 || kind != 3))) throw Refused{};
    const int places = account.room(BAG_TYPE::xiake)["places"].toInt();
    if (heroes > 1 && int(account.list(BAG_TYPE::xiake).size()) + heroes > places) throw Refused{fewPlaces};
    pay(account, kind, heroes);
    std::vector<Value> come;
    for (int i = 0; i < heroes; ++i) come.push_back(join(account, cardOf(account, kind)));
    account.did("recruit", heroes);
    return Value::object({{"0", ""},
                          {"1", come},
                          {"2", kind == 1 ? 0 : untilFree(account, kind)},
                          {"3", account["gold"]},
                          {"4", untilSure(account)},
                          {"5", account["silver"]},
                          {"6", earnLuck(account, ways[kind].luck * heroes)}});
}

}  // namespace

int freeRecruits(Account& account) {
    return (untilFree(account, 2) == 0) + (untilFree(account, 3) == 0);
}

int anyHero(Account& account, int quality) {
    std::vector<int> cards;
    for (const Value& row : design("data_jiuguan_jiuguan").rows())
        if (design("data_card_card").find(row["cardid"])["star"][0].toInt() == quality)
            cards.push_back(row["cardid"].toInt());
    return cards.at(std::size_t(chance(account, int(cards.size()))));
}

Value join(Account& account, int card) {
    account.give(prize(int(ITEM_TYPE::xiake), card, 1));
    const Value all = account.list(BAG_TYPE::xiake);
    return Value::object({{"id", card}, {"objId", all[int(all.size()) - 1]["_id"]}});
}

const Keeps recruitKeeps = {"recruited", "recruitFree"};
const Answers recruitAnswers = {{"shop.stat", state}, {"shop.wine", recruit}};
