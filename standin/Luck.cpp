/*
 * Runs several games of chance that share one path: check that the activity is open and the
 * request is valid, use up a free try or charge gold, draw by weight or by chance, give the prizes
 * and reply with the new state. Tries are counted per day, while the treasures in the ground stay
 * on the account and the stock of fish on an account shared by all. Guessing is a chain: a won
 * guess earns a card to turn, and cards left over are paid out when the day ends. hidden,
 * bestCatches and cardsOf renew their state when read, so they must run before that state is used.
 */
#include "standin/Luck.h"

#include <algorithm>

#include "data/SomeRows.h"
#include "standin/Calendar.h"
#include "standin/Chance.h"
#include "standin/Design.h"
#include "standin/Endings.h"
#include "standin/Opens.h"
#include "standin/Welfare.h"

// Draws that run for some days: the wheel at the palace, the treasures below the ground, pets and fish; and the
// swordsman who likes wine. On average they give what they take.
namespace {

using enum nbActivityShowType;

constexpr int noTries = 1500802;

// Whoever wants more of them than there are reads how many that is.
void needTries(long long left, int wanted) {
    // None left has to be tested first, or it would be reported as a text with 0 in it. With 3
    // left, a wish for 10 gets the text with 3, and a wish for 3 passes.
    if (left <= 0) throw Refused{noTries};
    if (left < wanted) throw Refused{0, fmt::format("今日只剩{}次", left)};
}

// Worth what a turn costs. One in ten brings twice as many.
std::vector<Value> slots() {
    return lotsOf("wheel");
}
// The free turn is not counted in turnsADay, so a player can have 201 turns a day. It does earn
// credit like a paid one.
constexpr int turnCosts = 50, freeTurns = 1, turnsADay = 200, creditOfTurn = 10;

Value wheelState(Account& account) {
    const int used = account.today("wheelFree").toInt();
    return Value::object({{"credit", account["credits"].toLong()},
                          {"surTimes", turnsADay - account.today("wheelTurns").toInt()},
                          {"freeTimes", std::max(0, freeTurns - used)},
                          {"countDown", leftOf(huanggongTanBao)},
                          {"startT", seasonOf(huanggongTanBao).from},
                          {"endT", lastMoment(huanggongTanBao)}});
}

Value wheel(Account& account) {
    std::vector<Value> all;
    // The ids count from 1 in the order of the table. turnWheel reports its position by the same
    // count, so both must go through the slots in the same order.
    for (const Value& slot : slots())
        all.push_back(Value::object({{"id", all.size() + 1}, {"itemDisplay", slot["item"]}}));
    const Value activity = Value::object({{"type", 3},
                                          {"price", turnCosts},
                                          {"sepcialPos", Value::array({10})},
                                          {"sepcialPosGoods", Value::array({0, 0, 0, 0, 0, 0, 0, 0, 0, 1})}});
    return Value::object({{"activeData", activity}, {"roleDataState", wheelState(account)}, {"rouletteState", all}});
}

Value slotPreview(Account&, const Value& asked) {
    // An id outside 1 to 10 is moved to the nearest end, so 0 shows the first slot and 25 the
    // tenth. The table must have at least ten slots for this index to be valid.
    const Value slot = slots()[std::size_t(std::clamp(asked["id"].toInt(), 1, 10) - 1)];
    // Each list holds the slot twice, first with the plain number and then with the doubled one
    // that a lucky turn brings.
    return Value::object({{"itemType", Value::array({slot["type"], slot["type"]})},
                          {"itemId", Value::array({slot["item"], slot["item"]})},
                          {"itemCnt", Value::array({slot["num"], slot["num"].toLong() * 2})}});
}

Value turnWheel(Account& account, const Value& asked) {
    needs(huanggongTanBao);
    const int turns = asked["num"].toInt();
    if (turns != 1 && turns != 10) throw Refused{};
    const int used = account.today("wheelFree").toInt(), count = account.today("wheelTurns").toInt();
    // Only a single turn can be free. Ten turns are paid in full, 500 gold, even if the free turn
    // is still there, and they leave it unused.
    if (turns == 1 && used < freeTurns) {
        account.today("wheelFree") = used + 1;
    } else {
        // Tested before the gold is spent, so that a request for too many turns costs nothing.
        needTries(turnsADay - count, turns);
        account.spend("gold", turnCosts * turns);
        account.today("wheelTurns") = count + turns;
    }
    account["credits"] = account["credits"].toLong() + creditOfTurn * turns;

    const std::vector<Value> all = slots();
    std::vector<Value> won;
    long position = 1;
    for (int i = 0; i < turns; ++i) {
        // This must stay a reference into the vector: the next line gets the position from the
        // distance to the first element, which a copy would not have.
        const Value& slot = drawnFrom(account, all);
        // Overwritten by each turn, so after ten turns the reply names the slot of the last one.
        position = &slot - all.data() + 1;
        won.push_back(prizeIn(slot, chance(account, 10) == 0 ? 2 : 1));
    }
    account.give(won);
    return wheelState(account).with(
        {{"checkBag", Value::array({})}, {"position", position}, {"itemAry", asThings(won)}});
}

// What may lie below the ground, and how often, stands in a pool that the page shows. Worth 30 on average.
const SomeRows somePools{"data_daojuku_daojuku", {"arr_weight"}};
// The row of the pool that hidden draws from. The page gets the same number as libId, so both
// speak of one pool.
constexpr int mazePool = 99;
// Gives a bare weight the form that drawnFrom can draw from. Which treasure it was follows from
// its place in the vector.
struct Odds {
    int weight;
};
constexpr int digCosts = 30, refillCosts = 20, digsADay = 24, freeDigs = 1, slotCount = 8;

// What lies below the ground, by slot; it is another set each day.
Value hidden(Account& account) {
    // The mark belongs to the day, the treasures do not. When the mark is gone, because of a new
    // day or because refillMaze cleared it, the old set is replaced here.
    if (!account.today("mazeHidden").toBool()) {
        const Value pool = design("data_daojuku_daojuku").find(mazePool);
        std::vector<Odds> treasures;
        for (const Value& weight : pool["arr_weight"]) treasures.push_back({weight.toInt()});
        std::vector<Value::Entry> all;
        for (int slot = 1; slot <= slotCount; ++slot) {
            // The place of the drawn weight is also the index into the pool's lists of types,
            // items and numbers, which have to run in parallel. Nothing is taken out after a draw,
            // so the same treasure can lie in several slots.
            const auto which = &drawnFrom(account, treasures) - treasures.data();
            all.emplace_back(std::to_string(slot),
                             prize(pool["arr_type"][which], pool["arr_item"][which], pool["arr_num"][which].toLong()));
        }
        account["maze"] = Value::object(all);
        // A new set starts with no slot dug. Without this, slots dug in the old set would count as
        // open in the new one.
        account["mazeDug"] = Value::array({});
        account.today("mazeHidden") = 1;
    }
    return account["maze"];
}

std::vector<Value::Entry> mazeState(Account& account) {
    // The slots dug belong to the current set, so hidden must have run today before this is right.
    const int left = slotCount - int(account["mazeDug"].size());
    // Digging all the rest costs a tenth less: with 5 slots left it is 30 * 5 * 9 / 10 = 135
    // instead of 150. digMaze charges by the same formula, and the two must stay equal.
    return {{"surGoldTimes", digsADay - account.today("mazeDigs").toInt()},
            {"freeTimes", std::max(0, freeDigs - account.today("mazeFree").toInt())},
            {"digOneGold", digCosts},
            {"digAllGold", digCosts * left * 9 / 10},
            {"remainFreeDigTime", 0}};
}

Value maze(Account& account) {
    // Has to come first, as it may draw a new set and empty the list of dug slots that the reply
    // reads below.
    const Value all = hidden(account);
    return Value::object({{"nowTime", leftOf(migongWaBao)},
                          {"refreshCost", refillCosts},
                          {"treasuryMap", all},
                          {"hasGetAry", account["mazeDug"]},
                          {"remainReFreshTime", 0},
                          {"startT", seasonOf(migongWaBao).from},
                          {"endT", lastMoment(migongWaBao)},
                          {"libId", mazePool}})
        .with(mazeState(account));
}

Value refillMaze(Account& account) {
    needs(migongWaBao);
    // The page was opened on an earlier day and shows an old set. Nothing is charged; entering the
    // maze again lays out today's.
    if (!account.today("mazeHidden").toBool()) return Value::object({{"isOtherDay", 1}});
    // A new set is of no use to somebody who has neither a paid nor a free dig left, so it is not
    // sold.
    if (account.today("mazeDigs").toInt() >= digsADay && account.today("mazeFree").toInt() >= freeDigs)
        throw Refused{noTries};
    account.spend("gold", refillCosts);
    // Clearing the mark is what makes hidden draw again. It also closes all slots.
    account.today("mazeHidden") = 0;
    const Value all = hidden(account);
    return Value::object({{"isOtherDay", 0}, {"treasuryMap", all}, {"remainReFreshTime", 0}}).with(mazeState(account));
}

Value digMaze(Account& account, const Value& asked) {
    needs(migongWaBao);
    if (!account.today("mazeHidden").toBool()) return Value::object({{"isOtherDay", 1}});
    const bool all = asked["type"].toInt() == 2;
    std::vector<int> closed;
    for (int slot = 1; slot <= slotCount; ++slot)
        if (!isAmong(account["mazeDug"], slot)) closed.push_back(slot);
    // Digging all at once is for players with a VIP level. An empty list must be refused here,
    // since a single dig draws one of its elements.
    if (closed.empty() || (all && account["vip"].toInt() == 0)) throw Refused{};
    // The free dig opens one slot and is not counted in digsADay. Digging all never uses it.
    if (!all && account.today("mazeFree").toInt() < freeDigs) {
        account.today("mazeFree") = account.today("mazeFree").toInt() + 1;
    } else {
        const int digs = all ? int(closed.size()) : 1;
        // Digging all counts one dig for each closed slot: after 20 paid digs, 5 closed slots are
        // refused because only 4 digs are left.
        needTries(digsADay - account.today("mazeDigs").toInt(), digs);
        account.spend("gold", all ? digCosts * digs * 9 / 10 : digCosts);
        account.today("mazeDigs") = account.today("mazeDigs").toInt() + digs;
    }
    // The player does not choose the slot: a single dig opens a random one of those still closed.
    if (!all) closed = {closed[std::size_t(chance(account, int(closed.size())))]};
    std::vector<Value::Entry> found;
    std::vector<Value> won;
    for (const int slot : closed) {
        won.push_back(account["maze"][std::to_string(slot)]);
        found.emplace_back(std::to_string(slot), won.back());
        account["mazeDug"].add(slot);
    }
    account.give(won);
    return Value::object({{"isOtherDay", 0}, {"checkBag", Value::array({})}, {"treasuryMap", Value::object(found)}})
        .with(mazeState(account));
}

constexpr int petCosts = 1000, tenPetsCost = 8888, freePets = 1;

Value petState(Account& account) {
    return Value::object({{"lastTimes", std::max(0, freePets - account.today("petsFree").toInt())},
                          {"goldCost1", petCosts},
                          {"goldCost10", tenPetsCost},
                          {"startTime", seasonOf(chongwuchouka).from},
                          {"endTime", lastMoment(chongwuchouka)}});
}

// What the preview shows: a third are pets, the others what pets need.
Value drawPets(Account& account, const Value& asked) {
    needs(chongwuchouka);
    const int draws = asked["n"].toInt();
    if (draws != 1 && draws != 10) throw Refused{};
    // Refers to the stored count, so the assignment below is what uses up the free draw. The reply
    // reads the count again.
    Account::Kept used = account.today("petsFree");
    if (draws == 1 && used.toInt() < freePets)
        used = used.toInt() + 1;
    else
        account.spend("gold", draws == 1 ? petCosts : tenPetsCost);
    const Value row = design("data_daojuku_daojuku").find(100);
    // Holds indexes and not items, because type, item and number of a prize stand in three
    // parallel lists.
    std::vector<int> pets, others;
    for (int i = 0; i < int(row["arr_item"].size()); ++i)
        (row["arr_type"][i].toInt() == int(ITEM_TYPE::chongwu) ? pets : others).push_back(i);
    std::vector<Value> won;
    for (int i = 0; i < draws; ++i) {
        // The last of ten draws is always a pet. With one in three for the other nine, ten draws
        // bring four pets on average.
        const bool pet = chance(account, 3) == 0 || (draws == 10 && i == 9);
        const std::vector<int>& from = pet ? pets : others;
        // Within its group each entry is equally likely. The pool needs at least one pet and one
        // other item, or there is nothing to choose from.
        const int at = from[std::size_t(chance(account, int(from.size())))];
        won.push_back(prize(row["arr_type"][at], row["arr_item"][at], row["arr_num"][at].toLong(1)));
    }
    account.give(won);
    return Value::object({{"lastMoney", account["gold"]},
                          {"lastFreeTimes", std::max(0, freePets - account.today("petsFree").toInt())},
                          {"list", won},
                          {"addLuckValue", 0}});
}

// Of the best there is only a `stock` for all players.
const SomeRows someFish{"data_lots", {"pool", "stock"}};
std::vector<Value> catches() {
    return lotsOf("lake");
}
constexpr int castCosts = 50;

// What is left of the best, for everybody.
Value bestCatches(Account& account) {
    Account& shared = account.all.shared();
    // The first request of a new season empties the count of what was caught. Whoever reads that
    // count has to call this function first.
    if (shared["fishSeason"].toLong() != seasonOf(diaoyu).first) {
        shared["fishSeason"] = seasonOf(diaoyu).first;
        shared["fished"] = Value::object({});
    }
    std::vector<Value> all;
    // A stock of 0 means that the catch is not limited, so it is not listed among the best.
    for (const Value& one : catches())
        if (const int stock = one["stock"].toInt(); stock > 0)
            all.push_back(Value::object({{"id", one["item"]},
                                         {"type", one["type"]},
                                         {"num", stock},
                                         {"residueNum", stock - shared["fished"][one["item"].toString()].toInt()},
                                         {"poolId", one["pool"]}}));
    return all;
}

Value lake(Account& account) {
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"drawConsumeGoldNum", Value::object({{"1", castCosts}})},
                                                    {"activityEndTime", seasonOf(diaoyu).to / 1000},
                                                    {"bestItem", bestCatches(account)}})}});
}

Value fish(Account& account, const Value& asked) {
    needs(diaoyu);
    const int casts = asked["t"].toInt();
    if (casts != 1 && casts != 10) throw Refused{};
    account.spend("gold", castCosts * casts);
    // The result is not needed here, but the call starts the count anew if the season has changed.
    bestCatches(account);
    Account& shared = account.all.shared();
    const std::vector<Value> all = catches();
    std::vector<Value> caught, pools;
    for (int i = 0; i < casts; ++i) {
        // A copy, because the catch may be replaced below.
        Value one = drawnFrom(account, all);
        const std::string key = one["item"].toString();
        const int stock = one["stock"].toInt(), taken = shared["fished"][key].toInt();
        // The count is read again for each cast, so ten casts in one request cannot exceed the
        // stock. With a stock of 5 and 4 taken, the next cast gets the fifth and the one after it
        // gets the first row of the table instead. The order of the rows therefore matters.
        if (stock > 0 && taken >= stock)
            one = all[0];
        else if (stock > 0)
            shared["fished"] = shared["fished"].with({{key, taken + 1}});
        caught.push_back(prizeIn(one));
        pools.push_back(one["pool"]);
    }
    account.give(caught);
    return Value::object({{"0", ""},
                          {"rtnObj", Value::object({{"gold", account["gold"]},
                                                    {"items", bestCatches(account)},
                                                    {"rewardItem", caught},
                                                    {"poolId", pools}})}});
}

constexpr int wineCosts = 20, cardsInDeck = 3;

int guessesLeft(Account& account) {
    // Each wine that was bought adds one guess: with 5 allowed, 2 wines and 6 guesses made, 1 is
    // left.
    return allowed(account, "guesses") + account.today("wine").toInt() - account.today("guesses").toInt();
}
int flipsLeft(Account& account) {
    const int turned = int(account.today("cards").entries().size());
    // Each won guess earns one card. Those already turned are three for each finished deck and the
    // ones in the present deck: 5 won, 1 deck and 1 turned leave 1.
    return account.today("guessesWon").toInt() - cardsInDeck * account.today("decks").toInt() - turned;
}

// Once all have been turned, new ones come for whoever may turn more.
Value cardsOf(Account& account) {
    const Value cards = account.today("cards");
    // A fully turned deck stays in view until there is another card to turn. Before the first card
    // of the day nothing is stored, and the caller gets an empty object.
    if (int(cards.entries().size()) < cardsInDeck || flipsLeft(account) <= 0)
        return cards.isObject() ? cards : Value::object({});
    // Both steps belong together: three cards move from the present deck to the finished ones, so
    // flipsLeft stays the same. With 4 won it is 4 - 0 - 3 before and 4 - 3 - 0 after.
    account.today("decks") = account.today("decks").toInt() + 1;
    account.today("cards") = Value::object({});
    return Value::object({});
}

// Each offer of wine costs as much more.
int wineCost(Account& account) {
    // The price follows from the wines already bought today: 20, then 40, then 60.
    return wineCosts * (1 + account.today("wine").toInt());
}

Value guessingState(Account& account) {
    const Value cards = cardsOf(account);
    return Value::object({{"guessCount", guessesLeft(account)},
                          {"chooseCount", flipsLeft(account)},
                          {"buyGold", wineCost(account)},
                          {"itemList", giftCalled("cardsOfGuessing")},
                          {"choosePosList", cards},
                          {"endTime", beginOf(today() + 1) - moment()}});
}

Value guess(Account& account) {
    needTries(guessesLeft(account), 1);
    account.today("guesses") = account.today("guesses").toInt() + 1;
    // Three of five outcomes win. The result is 1 or 0, so it can be added to the count as it is.
    const int won = chance(account, 5) < 3;
    account.today("guessesWon") = account.today("guessesWon").toInt() + won;
    return Value::object({{"win", won}, {"guessCount", guessesLeft(account)}, {"chooseCount", flipsLeft(account)}});
}

// Which one lies there.
int turn(Account& account, int place) {
    // Needs a card left to turn: only then does cardsOf replace a full deck, so that the list
    // below cannot run empty. The caller must also pass a place that is not turned yet.
    const Value before = cardsOf(account);
    std::vector<int> hidden = {0, 1, 2};
    for (const auto& [card, which] : before.entries()) std::erase(hidden, which.toInt());
    // The place does not decide what lies there. If item 2 has been shown, the next card is 0 or 1
    // by chance, and three cards always show all three items.
    const int which = hidden[std::size_t(chance(account, int(hidden.size())))];
    account.today("cards") = before.with({{std::to_string(place), which}});
    return which;
}

Value turnCard(Account& account, const Value& asked) {
    // A request without a place gives -1, which is refused below.
    const int place = asked["pos"].toInt(-1);
    if (flipsLeft(account) <= 0 || cardsOf(account).has(std::to_string(place)) || place < 0 || place >= cardsInDeck)
        throw Refused{};
    const int which = turn(account, place);
    const Value item = giftCalled("cardsOfGuessing")[std::size_t(which)];
    account.give(item);
    return Value::object({{"chooseCnt", flipsLeft(account)}, {"item", item}, {"index", which}});
}

// At midnight, the cards that somebody has won and not turned.
void endDay(Account& account) {
    constexpr int reason = 27;
    for (Account* one : players(account)) {
        std::vector<Value> won;
        // Goes round the places and turns free ones until no card is left. With 5 won and only
        // place 1 turned, it turns 0 and 2, then 0 and 1 of a new deck. It ends because cardsOf
        // leaves a free place as long as cards are left.
        for (int place = 0; flipsLeft(*one) > 0; place = (place + 1) % cardsInDeck)
            if (!cardsOf(*one).has(std::to_string(place)))
                won.push_back(giftCalled("cardsOfGuessing")[std::size_t(turn(*one, place))]);
        if (!won.empty()) setAside(*one, reason, asThings(won));
    }
}

Value offerWine(Account& account) {
    // Wine is sold only when all guesses are used, so it buys one guess at a time.
    if (guessesLeft(account) > 0) throw Refused{};
    // Must come before the count goes up, because the price is worked out from that count.
    account.spend("gold", wineCost(account));
    account.today("wine") = account.today("wine").toInt() + 1;
    return Value::object({{"gold", account["gold"]}, {"spend", wineCost(account)}});
}

}  // namespace

// Keeps the order of the table, on which the wheel's positions and the replacement for sold-out
// fish depend. A name without rows gives an empty list.
std::vector<Value> lotsOf(const std::string& draw) {
    std::vector<Value> all;
    for (const Value& row : design("data_lots").rows())
        if (row["draw"].toString() == draw) all.push_back(row);
    return all;
}

// The names of stored values of three kinds: most count for one day, the maze and its dug slots
// stay on the account, and the two for fish are kept on the shared account.
const Keeps luckKeeps = {"wheelFree", "wheelTurns", "maze",     "mazeDigs", "mazeDug",
                         "mazeFree",  "mazeHidden", "petsFree", "fished",   "fishSeason",
                         "guesses",   "guessesWon", "wine",     "cards",    "decks"};
const Answers luckAnswers = {{"activity.rouletteEnter", wheel},
                             {"activity.roulettePreview", slotPreview},
                             {"activity.rouletteOp", turnWheel},
                             {"activity.mazeEnter", maze},
                             {"activity.mazeRefresh", refillMaze},
                             {"activity.mazeDig", digMaze},
                             {"activity.petchoukatimes", petState},
                             {"activity.petchouka", drawPets},
                             {"activity.fishing", lake},
                             {"activity.dofishing", fish},
                             {"activity.guessinfo", guessingState},
                             {"activity.guessing", guess},
                             {"activity.guesschoose", turnCard},
                             {"activity.guessbuy", offerWine}};
const Endings luckEndings = {{[](Account&) { return endOf(EveryDay); }, endDay}};
// Tells when something free waits for the player. For guessing, a won card that has not been
// turned counts as well as a guess that is left.
const Waiting freeTurn{huanggongTanBao,
                       [](Account&account) {
                           return isOpen(account, OPENCHECK_TYPE::TanBao) &&
                                  account.today("wheelFree").toInt() < freeTurns;
                       }},
    freeDig{migongWaBao,
            [](Account&account) {
                return isOpen(account, OPENCHECK_TYPE::WaBao) && account.today("mazeFree").toInt() < freeDigs;
            }},
    freePet{chongwuchouka,
            [](Account&account) {
                return isOpen(account, OPENCHECK_TYPE::TianJiangMengChong) &&
                       account.today("petsFree").toInt() < freePets;
            }},
    freeWine{CaiQuan, [](Account&account) { return guessesLeft(account) > 0 || flipsLeft(account) > 0; }};
