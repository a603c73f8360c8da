/*
 * Turns trades into a list of steps, which say what goes in and what comes out, and then searches
 * for prices at which no step gains. Shops and item actions are tried on a very rich account:
 * note() compares the holdings before and after an action and puts the account back, so steps
 * don't influence each other. Exchange offers, timed wares and journeys are worked out from server
 * lists and design tables instead. Both ways name things by the same text keys, which is what lets
 * the final test link the output of one step to the input of another.
 */
#include <cmath>
#include <map>

#include "data/BagItem.h"
#include "tests/ServerTest.h"

// Carries out each purchase, sale, merge, melting, exchange and rebirth once against the stand-in servers, and notes
// what it took and gave. If there are prices at which none of these steps makes a profit, no loop of them does either.
namespace {

constexpr double day = 86400;
// Item ids up to this one are counted as currencies, and higher ids as contents of the bags.
constexpr int lastCurrency = 19;
constexpr int innerNotes = 5844, outerNotes = 5845;  // Books are fed with these.

using Holdings = std::map<std::string, double>;  // Amounts by bag and item id.

// A positive change is something gained and a negative one something given up, both for a single
// run of the step.
struct Step {
    std::string name;
    Holdings change;
};

// held() sees these bags and no others, so a gain that lands in a bag missing here would not be
// noted. The fixture also makes room in each of them.
constexpr BagKind bags[] = {BagKind::Equipment,
                            BagKind::EquipmentFragment,
                            BagKind::Book,
                            BagKind::Soul,
                            BagKind::Spirit,
                            BagKind::Prop,
                            BagKind::Hero,
                            BagKind::InnerBookFragment,
                            BagKind::OuterBookFragment,
                            BagKind::Pet,
                            BagKind::PetFragment,
                            BagKind::Gift,
                            BagKind::Manual,
                            BagKind::ManualFragment};

// The keys look like "currency 2", or the bag number followed by the item id. They must stay the
// same as those from bagged(), or the test would take one item for two different things.
Holdings held(Account& account) {
    Holdings all;
    for (int currency = 1; currency <= lastCurrency; ++currency)
        all[fmt::format("currency {}", currency)] = double(account.itemCount(currency));
    for (const BagKind bag : bags)
        for (const Json& thing : account.itemsIn(bag)) {
            // Stacks carry an itemId and a count, single things a resId, and these count as one
            // each. Two copies of a hero therefore add up to 2, whatever their training, because
            // levels do not appear in the key.
            const bool isStack = thing.has("itemCnt");
            const Json id = thing[isStack ? "itemId" : "resId"];
            if (id.toInt() > lastCurrency)
                all[fmt::format("{} {}", int(bag), id.toInt())] += isStack ? thing["itemCnt"].toDouble() : 1;
        }
    return all;
}

// The constructor makes the account rich enough that level, room or a lack of money should not be
// the reason for a refusal, since a refused action leaves no step behind.
struct TradeLoops : ServerTest {
    TradeLoops() {
        me["name"] = "商人";
        me.raiseLevel(100);
        me["vip"] = 15;
        me["recharged"] = 1'000'000;
        for (const BagKind bag : bags) me.storedValueFor("room", int(bag)) = Json::object({{"places", 9999}});
        for (int currency = 1; currency <= lastCurrency; ++currency)
            me.addRewards(itemRecord(7, currency, 1'000'000'000));
        for (const int needed : {201,  202,  203,  204,  205,  206,  60,   4088, 4091, 4092,
                                 4093, 4002, 4003, 4004, 4006, 4011, 4076, 4077, 4078, 4079})
            me.addRewards(itemRecord(designTable("data_item_item").find(needed)["type"], needed, 1'000'000));
        // This must come last, because note() returns to this record, and anything given to the
        // account later is gone after the next note().
        rich = me.record();
    }

    // Returns whether the servers have accepted the request.
    bool tryRequest(const std::string& request, const std::vector<Json::Entry>& values) {
        return !isRefusal(askAs(me, request, values));
    }

    // Notes what the action changes, unless it is refused, and restores the account.
    void note(const std::string& name, const std::function<bool()>& act, double times = 1) {
        // Items that a caller adds before note() are already part of this count, so using them up
        // shows as a loss. Items added inside act would show as a gain.
        const Holdings before = held(me);
        if (act()) {
            Step step{name, {}};
            // The change is the amount after minus the amount before, divided by times. Silver
            // that falls from 1000 to 400 in one run gives -600, and 300 silver gained over 200
            // uses gives 1.5 for one use.
            for (const auto& [thing, number] : held(me)) step.change[thing] += number / times;
            for (const auto& [thing, number] : before) step.change[thing] -= number / times;
            // Unchanged things cancel out, apart from tiny remainders of the divisions. An action
            // without any net change adds no step.
            std::erase_if(step.change, [](const auto& one) { return std::abs(one.second) < 1e-9; });
            if (!step.change.empty()) steps.push_back(step);
        }
        // This also happens after a refusal, so items that the caller added for the attempt
        // disappear too.
        me.restore(rich);
    }

    void shops() {
        for (const Json& offer : askAs(me, "shop.list")["1"])
            note(fmt::format("shop {}", offer["id"].toInt()), [&] {
                return tryRequest("shop.buy", {{"id", offer["id"]}, {"n", 1}, {"coin", offer["price"]}});
            });
        for (const Json& pack : askAs(me, "mall.info")["list"])
            note(fmt::format("mall {}", pack["id"].toInt()), [&] {
                return tryRequest("mall.buy", {{"shopType", pack["shopId"]}, {"id", pack["rewardIds"][0]}, {"n", 1}});
            });
        for (const Json& ware : designTable("data_shop_jingjichang_shop_jingjichang").rows())
            note(fmt::format("contest {}", ware["id"].toInt()), [&] {
                std::vector<Json::Entry> asked = {{"id", ware["id"]}, {"num", 1}};
                if (ware["shoptype"].toInt() > 1) asked.push_back({"shopType", ware["shoptype"]});
                return tryRequest("arena.exchange", asked);
            });
        for (const Json& ware : designTable("data_biwu_shop_biwu_shop").rows())
            note(fmt::format("tournament {}", ware["id"].toInt()), [&] {
                return tryRequest("tournament.exchange", {{"itemId", ware["id"]}, {"num", 1}});
            });
        // The list is asked for on 30 successive days to find different wares.
        for (int lot = 0; lot < 30; ++lot) {
            setMachineDate(noon + lot * day);
            for (const Json& ware : askAs(me, "shenmi.list")["1"]) {
                // note() goes back to the rich record, which is older than this list. The record
                // taken here brings back the state after the listing, so that the next ware of the
                // same day can be bought from it.
                const Json shown = me.record();
                note(fmt::format("merchant {}", ware["itemId"].toInt()), [&] {
                    return tryRequest("shenmi.exchange", {{"id", ware["id"]}});
                });
                me.restore(shown);
            }
            me.restore(rich);
        }
        // Later steps are meant to run at the usual date, so the clock is set back.
        setMachineDate(noon);
    }

    static std::string bagged(const Json& kind, const Json& id) {
        return id.toInt() <= lastCurrency ? fmt::format("currency {}", id.toInt())
                                          : fmt::format("{} {}", int(bagKindFor(ItemKind(kind.toInt()))), id.toInt());
    }

    // These offers are not carried out: they take and give exactly what they state.
    void offers() {
        for (int fortnight = 0; fortnight < 6; ++fortnight) {
            setMachineDate(noon + fortnight * 14 * day);
            for (const Json& offer : askAs(me, "exch.list")["list"]) {
                Step step{offer["tagName"].toString(), {}};
                // Adding with signs lets repeated parts add up, and something that is both taken
                // and given is reduced to its net change.
                for (const Json& part : offer["exchExp"]["exchItem"])
                    step.change[bagged(part["type"], part["id"])] -= part["num"].toDouble();
                for (const Json& part : offer["exchExp"]["exchRst"])
                    step.change[bagged(part["type"], part["id"])] += part["num"].toDouble();
                steps.push_back(step);
            }
        }
        setMachineDate(noon);
        for (const Json& ware : designTable("data_xianshishangdian_xianshishangdian").rows()) {
            Step step{fmt::format("timed {}", ware["id"].toInt()), {}};
            // Wares with ids above 100 are charged in currency 14, the others in gold, which is
            // currency 1.
            step.change[ware["id"].toInt() > 100 ? "currency 14" : "currency 1"] -= ware["price"].toDouble();
            step.change[bagged(ware["type"], ware["itemid"])] += ware["num"].toDouble();
            steps.push_back(step);
        }
    }

    // Adds what journeys bring on average.
    void journeys() {
        // Adds the expected finds of a drop group. With rows of 10 and 2 items, weights 1 and 3,
        // and 4 draws, the first brings 10 * 4 * 1/4 = 10 on average and the second 2 * 4 * 3/4 =
        // 6. If the weights sum to zero, each row counts in full.
        const auto events = [](Step& step, const Json& group, double times) {
            double weights = 0;
            std::vector<Json> finds;
            for (const Json& row : designTable("data_chuangdangdrop_chuangdangdrop").rows())
                if (row["group"].toInt() == group.toInt()) finds.push_back(row), weights += row["weight"].toDouble();
            for (const Json& row : finds)
                step.change[bagged(row["type"], row["itemId"])] +=
                    row["num"].toDouble() * times * (weights > 0 ? row["weight"].toDouble() / weights : 1);
        };
        for (const Json& province : designTable("data_chuangdang_chuangdang").rows())
            for (int kind = 0; kind < 2; ++kind)
                for (int length = 0; length < 3; ++length) {
                    Step step{fmt::format("journey {}.{}.{}", province["id"].toInt(), kind, length), {}};
                    step.change[kind ? "currency 1" : "currency 3"] -=
                        province[kind ? "yuanbao" : "tili"][length].toDouble();
                    // Random finds come once per interval, so a wait of three intervals counts as
                    // three draws. The fixed drop counts 1, 2 or 3 times, depending on the length.
                    events(step, province["randomDrop"][kind],
                           province["waitTime"][length].toDouble() / province["timeInterval"][kind].toDouble());
                    events(step, province["fixedDrop"][kind], length + 1);
                    steps.push_back(step);
                }
    }

    // Uses, sells and melts items, and trains them before they are sold, melted or reborn.
    void things() {
        using enum ItemKind;
        for (const Json& row : designTable("data_item_item").rows()) {
            const int id = row["id"].toInt();
            const auto kind = ItemKind(row["type"].toInt());
            if (id <= lastCurrency) continue;
            // These can be trained, so grown() handles them.
            if (kind == Equipment || kind == Costume || kind == Book) {
                grown(kind, id, kind == Book ? BagKind::Book : BagKind::Equipment);
                continue;
            }
            if (kind == Spirit) continue;
            // Parts are used in the number that para1 asks for. With a para1 of 30, one request
            // uses 30 pieces and is noted as a single run, so the step shows the price of the
            // whole item.
            const long long needed = row["para1"].isList() ? 1 : std::max(row["para1"].toLong(1), 1ll);
            const bool isPart = kind != Prop && kind != Gift && kind != Material;
            const int times = isPart ? 1 : 200;  // Many results are random, so their average counts.
            me.addRewards(itemRecord(int(kind), id, isPart ? needed : times));
            note(
                fmt::format("use {}", id),
                [&] {
                    return tryRequest("packet.use",
                                      {{"id", id}, {"num", isPart ? needed : times}, {"name", row["para2"][0]}});
                },
                times);
            if (kind != Prop || row["sale"].toInt() != 1) continue;
            // The note() above has restored the account, so the item has to be given again before
            // it can be sold.
            me.addRewards(itemRecord(int(kind), id, 1));
            note(fmt::format("sell {}", id), [&] { return tryRequest("packet.sell", {{"ids", id}}); });
        }
        for (const Json& row : designTable("data_card_card").rows())
            if (row["hero"].toInt() == 1 && row["id"].toInt() > 100) grown(Hero, row["id"].toInt(), BagKind::Hero);
        for (const Json& row : designTable("data_pet_pet").rows()) grown(Pet, row["id"].toInt(), BagKind::Pet);
        for (const Json& row : designTable("data_miji_miji").rows()) grown(Manual, row["id"].toInt(), BagKind::Manual);
    }
    // Tries melting, selling and rebirth on an untrained copy, a slightly trained one and a highly
    // trained one, since a refund for training could exceed its cost. Kinds not named in the
    // choice below are melted as pets, so a new kind needs its own branch.
    void grown(ItemKind kind, int id, BagKind bag) {
        const auto furnace = kind == ItemKind::Hero        ? FurnaceInputKind::Hero
                             : kind == ItemKind::Equipment ? FurnaceInputKind::Equipment
                             : kind == ItemKind::Book      ? FurnaceInputKind::Book
                             : kind == ItemKind::Costume   ? FurnaceInputKind::Costume
                             : kind == ItemKind::Manual    ? FurnaceInputKind::Manual
                                                           : FurnaceInputKind::Pet;
        // Refusals are ignored here: training goes as far as the servers allow, and what it did
        // cost still counts in the step.
        const auto grow = [&](const Json& one, int levels) {
            if (levels > 0 && kind == ItemKind::Hero)
                tryRequest("card.soulUp", {{"op", 2}, {"id", one}, {"n", levels}});
            // A level of 80 means 12 rounds, 1 means one round and 0 none, so the number is a
            // measure of effort and not the level reached.
            for (int step = 0; step < std::min(levels, 12); ++step) {
                if (kind == ItemKind::Equipment) {
                    tryRequest("equip.lvUp", {{"id", one}, {"auto", int(levels > 1)}});
                    tryRequest("equip.prop", {{"id", one}, {"t", 1 + step % 3}, {"n", 10}});
                    tryRequest("equip.propRepl", {{"id", one}});
                }
                if (kind == ItemKind::Hero) tryRequest("card.clsUp", {{"op", 2}, {"id", one}});
                if (kind == ItemKind::Pet) tryRequest("pet.lvUp", {{"op", 2}, {"petId", one}, {"count", 50}});
                if (kind == ItemKind::Pet) tryRequest("pet.clsUp", {{"op", 2}, {"id", one}});
                if (kind == ItemKind::Costume) tryRequest("fashion.lvUp", {{"id", one}});
                if (kind == ItemKind::Manual) tryRequest("cheats.study", {{"op", 2}, {"id", one}});
                if (kind == ItemKind::Book) tryRequest("gong.propUp", {{"op", 2}, {"id", one}});
            }
            // The notes were put into the bag by afterwards(). At 80 there are up to 8 of each
            // sort, and each request names the book first and then the notes that it consumes.
            if (levels > 0 && kind == ItemKind::Book)
                for (const Json& notes : me.itemsIn(bag))
                    if (notes["resId"].toInt() == innerNotes || notes["resId"].toInt() == outerNotes)
                        tryRequest("gong.lvUp", {{"op", 2}, {"cids", one.toString() + "," + notes["_id"].toString()}});
        };
        for (const int levels : {0, 1, 80}) {
            const auto afterwards = [&](const char* what, const std::function<bool(const Json& one)>& act) {
                // The copy is added before note() counts the holdings, so melting or selling it
                // appears as a loss of the item.
                const Json one = addItemTo(me, bag, kind, id);
                if (kind == ItemKind::Book)  // The book is fed with these, one for each step.
                    for (const int notes : {innerNotes, outerNotes})
                        me.addRewards(itemRecord(kind, notes, std::min(levels, 8)));
                // Training runs inside the action, so its costs belong to the step. The comma
                // passes on the result of act alone, and if that is refused, the training is
                // dropped with it.
                note(fmt::format("{} {} of level +{}", what, id, levels), [&] { return grow(one, levels), act(one); });
            };
            afterwards("melt", [&](const Json& one) {
                return tryRequest("furnace.furnace", {{"type", int(furnace)}, {"ids", Json::array({one})}});
            });
            // Costumes and manuals return false and so leave no selling step.
            afterwards("sell", [&](const Json& one) {
                return kind == ItemKind::Equipment ? tryRequest("equip.sell", {{"eids", one}})
                       : kind == ItemKind::Book    ? tryRequest("gong.sell", {{"cids", one}})
                       : kind == ItemKind::Hero    ? tryRequest("card.sell", {{"cids", one}})
                       : kind == ItemKind::Pet     ? tryRequest("pet.sell", {{"cids", one}})
                                                   : false;
            });
            afterwards("rebirth", [&](const Json& one) {
                return tryRequest("furnace.reborn", {{"type", int(furnace)}, {"id", one}});
            });
        }
    }

    Account& me = players.account("shangren");
    Json rich;
    std::vector<Step> steps;
};

}  // namespace

TEST_F(TradeLoops, NoLoopOfTradesMakesAProfit) {
    shops();
    offers();
    journeys();
    things();
    // If the servers refused nearly everything, there would be few steps and no loop to find, and
    // the test would pass without having checked much.
    EXPECT_GT(steps.size(), 500u);

    // Prices are in gold, and silver has at least its start price. A step that gives more than it takes raises the
    // prices of the other things that it takes. With a profitable loop this never ends, and a step that takes only gold
    // has no price to raise.
    const std::string gold = "currency 1", silver = "currency 2";
    std::map<std::string, double> prices = {{gold, 1}, {silver, 0.001}};
    std::map<std::string, double> still;
    // Prices raised by one step already apply to the next steps of the same round. A round without
    // a profitable step ends the search, and after 300 rounds the steps that still gain are
    // reported.
    for (int round = 0; round < 300; ++round) {
        still.clear();
        for (const Step& step : steps) {
            double brought = 0, taken = 0, paid = 0;
            // The nested choice picks the sum to add to: things gained, gold paid, or other things
            // taken. A thing seen for the first time gets a tiny price, which later steps can
            // raise.
            for (const auto& [thing, number] : step.change)
                (number > 0      ? brought
                 : thing == gold ? paid
                                 : taken) += std::abs(number) * prices.try_emplace(thing, 1e-6).first->second;
            // The small margin keeps steps that just break even from counting as profitable
            // through rounding.
            if (brought <= (taken + paid) * (1 + 1e-9)) continue;
            still[step.name] = brought / (taken + paid);
            // The new prices make the step break even. If it takes 10 gold and 5 of a thing worth
            // 1 each and brings 20 gold, that price is multiplied by (20 - 10) / 5 = 2, and the
            // input is then worth 10 + 10 = 20. Gold keeps its price of 1 as the fixed measure.
            for (const auto& [thing, number] : step.change)
                if (number < 0 && thing != gold) prices[thing] *= (brought - paid) / taken;
        }
        if (still.empty()) break;
    }
    for (const auto& [name, gain] : still)
        ADD_FAILURE() << name << " is part of a profitable loop and multiplies its input by " << gain;
}
