/*
 * Collects several hundred trades as vectors of what one execution takes and brings, then looks
 * for prices that explain them all. The fixture makes one account rich and keeps that record; a
 * trade runs through note, which compares the holdings before and after and restores the record,
 * so the trades do not influence each other. Some offers are read from lists and tables instead of
 * being carried out. The test first fills steps and then raises prices round by round until no
 * step gains or the rounds run out.
 */
#include <cmath>
#include <map>

#include "data/Item.h"
#include "standin/Account.h"
#include "standin/Design.h"
#include "tests/OwnFiles.h"

// Whatever can be bought, sold, merged, melted, exchanged or made young again is carried out once against the stand-in
// servers, and what it has taken and brought is noted. If there are prices at which none of these steps gains anything,
// no loop of them does either, however long it is.
namespace {

// Seconds. Lists that depend on the day are reached by moving the clock in multiples of day.
constexpr double date = 1'400'040'000, day = 86400;
// Items numbered up to this one are counted as currencies and not as things in a bag.
constexpr int lastCurrency = 19;

using Holdings = std::map<std::string, double>;  // by bag and number

// What one execution changes: positive numbers are brought, negative ones are taken.
struct Step {
    std::string name;
    Holdings change;
};

// Both the counting and the generous room go by this list, so a thing that lands in another bag
// would not show up in a step.
constexpr BAG_TYPE bags[] = {BAG_TYPE::zhuangbei,       BAG_TYPE::zhuangbei_suipian,
                             BAG_TYPE::wuxue,           BAG_TYPE::canhun,
                             BAG_TYPE::zhenqi,          BAG_TYPE::daoju,
                             BAG_TYPE::xiake,           BAG_TYPE::neigong_suipian,
                             BAG_TYPE::waigong_suipian, BAG_TYPE::chongwu,
                             BAG_TYPE::chongwu_suipian, BAG_TYPE::lipin,
                             BAG_TYPE::cheats,          BAG_TYPE::cheats_suipian};

Holdings held(Account& account) {
    Holdings all;
    for (int currency = 1; currency <= lastCurrency; ++currency)
        all[fmt::format("currency {}", currency)] = double(account.count(currency));
    for (const BAG_TYPE bag : bags)
        for (const Value& thing : account.list(bag)) {
            // A stack has an id and a number. Other things are single records with a "resId" and
            // count as one each, whatever their level.
            const bool isStack = thing.has("itemCnt");
            const Value id = thing[isStack ? "itemId" : "resId"];
            // Currencies were already taken from the account's counters above, and counting them
            // here too would double them.
            if (id.toInt() > lastCurrency)
                all[fmt::format("{} {}", int(bag), id.toInt())] += isStack ? thing["itemCnt"].toDouble() : 1;
        }
    return all;
}

struct Bargains : OwnFiles {
    Bargains() {
        setClock(date);
        me["name"] = "商人";
        me.grow(100);
        me["vip"] = 15;
        me["recharged"] = 1'000'000;
        // With this much room no trade is refused because a bag is full.
        for (const BAG_TYPE bag : bags) me.at("room", int(bag)) = Value::object({{"places", 9999}});
        for (int currency = 1; currency <= lastCurrency; ++currency) me.give(prize(7, currency, 1'000'000'000));
        // Materials and keys that trades use up. They are given in advance, and their use appears
        // as a cost in the step.
        for (const int needed : {201, 202, 203, 204, 205, 206, 60, 4088, 4091, 4092, 4093, 4002, 4003, 4004, 4006})
            me.give(prize(design("data_item_item").find(needed)["type"], needed, 1'000'000));
        // Taken after all gifts, as each trade starts from this record.
        rich = me.record();
    }
    ~Bargains() override { setClock(0); }

    // A refusal can come as a number or as a text, so both have to be absent.
    bool ask(const std::string& request, const std::vector<Value::Entry>& values) {
        const Value reply = carryOut(me, request, Value::object(values));
        return reply["errCode"].toInt() == 0 && reply["err"].toString().empty();
    }

    // With something of his own, if it needs that; nothing is noted if he is refused.
    void note(const std::string& name, const std::function<bool()>& act, double times = 1) {
        // A thing that the trade uses up has to be given before this call. Then it is part of the
        // holdings, and its loss becomes a cost.
        const Holdings before = held(me);
        if (act()) {
            Step step{name, {}};
            // The numbers are divided by the executions: 200 uses that consume 200 boxes and bring
            // 500 silver become -1 box and +2.5 silver.
            for (const auto& [thing, number] : held(me)) step.change[thing] += number / times;
            for (const auto& [thing, number] : before) step.change[thing] -= number / times;
            // Things that did not change leave zeros, or tiny remainders from the division.
            std::erase_if(step.change, [](const auto& one) { return std::abs(one.second) < 1e-9; });
            if (!step.change.empty()) steps.push_back(step);
        }
        // Restored after a refusal as well, since a refused act may follow steps that have already
        // changed the account.
        me.restore(rich);
    }
    Value given(ITEM_TYPE kind, int id, BAG_TYPE bag) {
        me.give(prize(int(kind), id, 1));
        // The new thing is expected at the end of its bag, from where its own id is read.
        const Value things = me.list(bag);
        return things[std::ptrdiff_t(things.size()) - 1]["_id"];
    }

    void shops() {
        for (const Value& offer : carryOut(me, "shop.list", {})["1"])
            note(fmt::format("shop {}", offer["id"].toInt()), [&] {
                return ask("shop.buy", {{"id", offer["id"]}, {"n", 1}, {"coin", offer["price"]}});
            });
        for (const Value& pack : carryOut(me, "mall.info", {})["list"])
            note(fmt::format("mall {}", pack["id"].toInt()), [&] {
                return ask("mall.buy", {{"shopType", pack["shopId"]}, {"id", pack["rewardIds"][0]}, {"n", 1}});
            });
        for (const Value& ware : design("data_shop_jingjichang_shop_jingjichang").rows())
            note(fmt::format("contest {}", ware["id"].toInt()), [&] {
                std::vector<Value::Entry> asked = {{"id", ware["id"]}, {"num", 1}};
                // The first kind of shop is asked for without this value.
                if (ware["shoptype"].toInt() > 1) asked.push_back({"shopType", ware["shoptype"]});
                return ask("arena.exchange", asked);
            });
        for (const Value& ware : design("data_biwu_shop_biwu_shop").rows())
            note(fmt::format("tournament {}", ware["id"].toInt()), [&] {
                return ask("tournament.exchange", {{"itemId", ware["id"]}, {"num", 1}});
            });
        // The merchant's wares change with the day, so 30 days are visited to meet many of them.
        for (int lot = 0; lot < 30; ++lot) {
            setClock(date + lot * day);
            for (const Value& ware : carryOut(me, "shenmi.list", {})["1"]) {
                // Listing the wares changes the account, and note returns to the rich record from
                // before that. The record is therefore put back after each purchase, so that the
                // next ware is still on offer.
                const Value shown = me.record();
                note(fmt::format("merchant {}", ware["itemId"].toInt()), [&] {
                    return ask("shenmi.exchange", {{"id", ware["id"]}});
                });
                me.restore(shown);
            }
            me.restore(rich);
        }
        setClock(date);
    }

    // What is told of them is enough: they take and give no less.
    void offers() {
        // Builds the same keys as held does. Otherwise a thing from an offer would have another
        // price than the same thing in a shop.
        const auto bagged = [](const Value& kind, const Value& id) {
            return id.toInt() <= lastCurrency ? fmt::format("currency {}", id.toInt())
                                              : fmt::format("{} {}", int(bagOf(ITEM_TYPE(kind.toInt()))), id.toInt());
        };
        // Six visits, 14 days apart, collect the exchanges of different periods.
        for (int fortnight = 0; fortnight < 6; ++fortnight) {
            setClock(date + fortnight * 14 * day);
            for (const Value& offer : carryOut(me, "exch.list", {})["list"]) {
                Step step{offer["tagName"].toString(), {}};
                // What is handed in is subtracted and the result is added, so a thing on both
                // sides counts with its difference.
                for (const Value& part : offer["exchExp"]["exchItem"])
                    step.change[bagged(part["type"], part["id"])] -= part["num"].toDouble();
                for (const Value& part : offer["exchExp"]["exchRst"])
                    step.change[bagged(part["type"], part["id"])] += part["num"].toDouble();
                steps.push_back(step);
            }
        }
        setClock(date);
        for (const Value& ware : design("data_xianshishangdian_xianshishangdian").rows()) {
            Step step{fmt::format("timed {}", ware["id"].toInt()), {}};
            // Wares numbered above 100 are paid in currency 14, the others in gold.
            step.change[ware["id"].toInt() > 100 ? "currency 14" : "currency 1"] -= ware["price"].toDouble();
            step.change[bagged(ware["type"], ware["itemid"])] += ware["num"].toDouble();
            steps.push_back(step);
        }
    }

    // Things are used, sold, melted, and strengthened before they are sold, melted or made young again.
    void things() {
        using enum ITEM_TYPE;
        for (const Value& row : design("data_item_item").rows()) {
            const int id = row["id"].toInt();
            const auto kind = ITEM_TYPE(row["type"].toInt());
            if (id <= lastCurrency) continue;
            if (kind == zhuangbei || kind == wuxue) {
                grown(kind, id, kind == zhuangbei ? BAG_TYPE::zhuangbei : BAG_TYPE::wuxue);
                continue;
            }
            if (kind == shizhuang || kind == zhenqi) continue;
            // For parts this is the number that makes one whole thing. A list in this column is no
            // such number and counts as 1, and so does anything smaller.
            const long long needed = row["para1"].isList() ? 1 : std::max(row["para1"].toLong(1), 1ll);
            const bool isPart = kind != daoju && kind != lipin && kind != cailiao;
            // The average over 200 uses stands for one use. Merging parts has a fixed result, so
            // once is enough.
            const int times = isPart ? 1 : 200;  // many of them are a matter of luck
            me.give(prize(int(kind), id, isPart ? needed : times));
            note(
                fmt::format("use {}", id),
                [&] {
                    return ask("packet.use", {{"id", id}, {"num", isPart ? needed : times}, {"name", row["para2"][0]}});
                },
                times);
            if (kind != daoju || row["sale"].toInt() != 1) continue;
            // Given again, as note has restored the record without it.
            me.give(prize(int(kind), id, 1));
            note(fmt::format("sell {}", id), [&] { return ask("packet.sell", {{"ids", id}}); });
        }
        for (const Value& row : design("data_card_card").rows())
            if (row["hero"].toInt() == 1 && row["id"].toInt() > 100) grown(xiake, row["id"].toInt(), BAG_TYPE::xiake);
        for (const Value& row : design("data_pet_pet").rows()) grown(chongwu, row["id"].toInt(), BAG_TYPE::chongwu);
    }
    void grown(ITEM_TYPE kind, int id, BAG_TYPE bag) {
        const auto furnace = kind == ITEM_TYPE::xiake       ? LIAN_HUA_TYEP::HERO
                             : kind == ITEM_TYPE::zhuangbei ? LIAN_HUA_TYEP::EQUIP
                             : kind == ITEM_TYPE::wuxue     ? LIAN_HUA_TYEP::SKILL
                                                            : LIAN_HUA_TYEP::PET;
        // Refusals are ignored here: a step that is refused leaves the thing as it is, and what
        // the others cost is in the holdings.
        const auto grow = [&](const Value& one, int levels) {
            if (levels > 0 && kind == ITEM_TYPE::xiake) ask("card.soulUp", {{"op", 2}, {"id", one}, {"n", levels}});
            // The 80 levels are reached in at most 12 rounds, as equipment is then strengthened
            // automatically and pets take 50 at a time.
            for (int step = 0; step < std::min(levels, 12); ++step) {
                if (kind == ITEM_TYPE::zhuangbei) ask("equip.lvUp", {{"id", one}, {"auto", int(levels > 1)}});
                if (kind == ITEM_TYPE::xiake) ask("card.clsUp", {{"op", 2}, {"id", one}});
                if (kind == ITEM_TYPE::chongwu) ask("pet.lvUp", {{"op", 2}, {"petId", one}, {"count", 50}});
                if (kind == ITEM_TYPE::chongwu) ask("pet.clsUp", {{"op", 2}, {"id", one}});
            }
        };
        for (const int levels : {0, 1, 80}) {
            // There is no strengthening for this kind in grow, so higher levels would repeat the
            // first case.
            if (levels > 0 && kind == ITEM_TYPE::wuxue) break;
            const auto afterwards = [&](const char* what, const std::function<bool(const Value& one)>& act) {
                // Each act needs a thing of its own, since note takes the last one away with the
                // restored record.
                const Value one = given(kind, id, bag);
                // The comma runs the strengthening first and returns the answer of the act alone.
                // Both lie between the two counts, so the cost of growing is part of the step.
                note(fmt::format("{} {} of level +{}", what, id, levels), [&] { return grow(one, levels), act(one); });
            };
            afterwards("melt", [&](const Value& one) {
                return ask("furnace.furnace", {{"type", int(furnace)}, {"ids", Value::array({one})}});
            });
            afterwards("sell", [&](const Value& one) {
                return kind == ITEM_TYPE::zhuangbei ? ask("equip.sell", {{"eids", one}})
                       : kind == ITEM_TYPE::wuxue   ? ask("gong.sell", {{"cids", one}})
                       : kind == ITEM_TYPE::xiake   ? ask("card.sell", {{"cids", one}})
                                                    : ask("pet.sell", {{"cids", one}});
            });
            afterwards("rebirth", [&](const Value& one) {
                return ask("furnace.reborn", {{"type", int(furnace)}, {"id", one}});
            });
        }
    }

    Accounts all{"standin/accounts"};
    // Refers into all, which therefore has to be declared before it.
    Account& me = all.of("shangren");
    Value rich;
    std::vector<Step> steps;
};

}  // namespace

TEST_F(Bargains, NoLoopOfThemPays) {
    shops();
    offers();
    things();
    // Guards against a run in which most trades were refused, which would find no loop either.
    EXPECT_GT(steps.size(), 500u);

    // In gold, which has its price, as silver has at least. Whatever brings more than it takes makes dearer what else
    // it takes; a loop that pays never comes to an end, and gold that buys too much has nothing else to make dearer.
    const std::string gold = "currency 1", silver = "currency 2";
    // Other things begin at 1e-6 when they are first met. Starting low matters, because prices are
    // only ever raised.
    std::map<std::string, double> prices = {{gold, 1}, {silver, 0.001}};
    std::map<std::string, double> still;
    for (int round = 0; round < 300; ++round) {
        still.clear();
        for (const Step& step : steps) {
            double brought = 0, taken = 0, paid = 0;
            // Sorts each amount into one of three sums by its sign; gold that is taken is kept
            // apart, as its price is fixed.
            for (const auto& [thing, number] : step.change)
                (number > 0      ? brought
                 : thing == gold ? paid
                                 : taken) += std::abs(number) * prices.try_emplace(thing, 1e-6).first->second;
            // The small tolerance keeps rounding errors from counting as gains.
            if (brought <= (taken + paid) * (1 + 1e-9)) continue;
            still[step.name] = brought / (taken + paid);
            // Raises what is taken until the step is even: with 10 brought, 4 paid in gold and 3
            // taken otherwise, the factor is (10 - 4) / 3 = 2, and 4 + 6 = 10. If gold is all that
            // is taken, nothing can be raised and the step stays in still.
            for (const auto& [thing, number] : step.change)
                if (number < 0 && thing != gold) prices[thing] *= (brought - paid) / taken;
        }
        // A whole round without a gain means that fitting prices are found.
        if (still.empty()) break;
    }
    // These steps still gained in the last round, and the number is the ratio of what they brought
    // to what they took.
    for (const auto& [name, gain] : still)
        ADD_FAILURE() << name << " is part of a loop that pays, " << gain << " times";
}
