#include "game/Player/Gains.h"

#include "data/Player.h"
#include "data/Price.h"
#include "game/Core/Heart.h"
#include "game/Player/Bag.h"

namespace {

constexpr int spiritPill = 56;  // counted with the spirits

long long sumOf(const List<Reward>& things, int item) {
    long long sum = 0;
    for (const Reward& thing : things)
        if (thing.id == item && bagOf(thing.kind) == BAG_TYPE::daoju) sum += thing.count;
    return sum;
}

Value moneyNow(const Value& heard, long long before, long long more) {
    return heard.isNull() && more > 0 ? Value(before + more) : Value();
}

}  // namespace

bool isMoney(const Reward& thing) {
    return bagOf(thing.kind) == BAG_TYPE::daoju &&
           (thing.id == int(Currency::Gold) || thing.id == int(Currency::Silver));
}

void won(const List<Reward>& things, const Value& pages) {
    const auto& [gold, silver] = player().heard();
    player().setMoney({.gold = moneyNow(gold, player().gold(), sumOf(things, int(Currency::Gold))),
                       .silver = moneyNow(silver, player().silver(), sumOf(things, int(Currency::Silver)))});
    // Gifts stand on two of its pages, so all of them are told or none.
    if (pages.size() > 1 || !things.empty()) bag().load(pages);
    for (const Reward& thing : things)  // of books it is never told all
        if (thing.kind == ITEM_TYPE::wuxue || std::ranges::find(Bag::pages, bagOf(thing.kind)) == std::end(Bag::pages))
            player().outdate(thing.kind);
    if (sumOf(things, spiritPill) > 0) player().spirits().outdate();
    if (things.empty() || !std::ranges::all_of(things, isMoney)) heart().askForPlayer();
}

void wonInFight(const Value& reply) {
    List<Reward> things = rewardsFrom(reply["3"]);
    for (const Reward& coin : rewardsFrom(reply["4"])) things.push_back(coin);
    won(things);
}
