#include "data/HeroCard.h"
#include "data/Tables.h"
#include "standin/Account.h"
#include "standin/Fight.h"
#include "standin/LineUp.h"
#include "tests/TestGame.h"

namespace {

// How often somebody with that share of a stage's power wins there.
double chances(int stage, double share) {
    // Seeds 1 to 60, each times 7919, make the share of wins the same in each run. Both sides are
    // scaled to a total power, the enemies to 50000.
    constexpr int fights = 60;
    const std::vector<Warrior> enemies = withPower(enemiesOf(stage), 50000),
                               own = withPower({107, 104, 111, 136, 109, 112}, 50000 * share);
    int won = 0;
    for (unsigned seed = 1; seed <= fights; ++seed)
        won += fought({.seed = seed * 7919, .own = own, .enemies = enemies}).won;
    // Without the cast, whole numbers would be divided and 45 wins of 60 give 0 instead of 0.75.
    return double(won) / fights;
}

}  // namespace

TEST(Fight, EveryStageHasItsMasterAndTellsHowStrongHeIs) {
    const TestGame game;
    for (const Value& stage : table("data_battle_battle").rows()) {
        SCOPED_TRACE(stage["name"].toString());
        const std::vector<Warrior> enemies = enemiesOf(stage["id"].toInt());
        int there = 0;
        for (const Warrior& enemy : enemies)
            if (enemy.card) there += HeroCard(enemy.card, 0).known();
        EXPECT_GE(there, 2);
        // The master stands at index 1. With less than 40000 of the 50000 to himself, more than
        // 10000 is left to his helpers.
        EXPECT_LT(withPower(enemies, 50000)[1].values.power(), 40000) << "and helps him";
        EXPECT_EQ(HeroCard(enemies[1].card)["arr_icon"][0].toString(), stage["icon"].toString());
        // Grades count from 1 but arr_fight from 0, so describe1 belongs to the first entry.
        for (int grade = 1; grade <= stage["star"].toInt(); ++grade)
            EXPECT_EQ(stage[fmt::format("describe{}", grade)].toString(),
                      fmt::format("战力 {}", fmt::group_digits(stage["arr_fight"][grade - 1].toInt())));
    }
}

TEST(Fight, PowerDecides) {
    const TestGame game;
    // With 1 / 0.7, about 1.43 times the enemies' power, all 60 fights are won, and with 1 / 1.6,
    // about 0.63 times, none. At 1 / 1.15, about 0.87 times, some must be lost.
    for (const int stage : {110303, 120506, 140306}) {
        EXPECT_EQ(chances(stage, 1 / 0.7), 1);
        EXPECT_EQ(chances(stage, 1 / 1.6), 0);
        EXPECT_GT(chances(stage, 1 / 0.7), chances(stage, 1 / 1.15)) << "near his own strength it is open";
    }
}

TEST(Fight, AllScreensAndEveryBattleSpeakOfTheSameValues) {
    Standin servers;
    servers.account([](Account& account) {
        const auto ask = [&](const char* request, const std::vector<Value::Entry>& values) {
            return carryOut(account, request, Value::object(values));
        };
        const Value lineUp = ask("fmt.list", {})["1"], owned = ask("packet.list", {{"t", 8}})["1"];
        // The fighters of the first round, whose initLife is compared place by place with the
        // line-up, so both must have the same order.
        const Value fighters = ask("battle.pve", {{"id", 110102}, {"type", 1}})["2"][0]["d"][0]["f1"];
        ASSERT_EQ(fighters.size(), lineUp.size());
        long long power = 0;
        for (int place = 0; place < int(lineUp.size()); ++place) {
            const Value hero = lineUp[place], life = hero["base"][0];
            EXPECT_EQ(fighters[place]["initLife"].toLong(), life.toLong());
            EXPECT_EQ(ask("card.msg", {{"cid", hero["_id"]}})["1"]["base"][0].toLong(), life.toLong());
            const auto same = [&](const Value& one) { return one["_id"].toString() == hero["_id"].toString(); };
            const auto listed = std::find_if(owned.begin(), owned.end(), same);
            ASSERT_NE(listed, owned.end());
            EXPECT_EQ((*listed)["base"][0].toLong(), life.toLong());
            // Power is the weighted sum of the first four values: 100, 10, 10 and 10 would give
            // 100 + 60 + 50 + 50 = 260.
            constexpr int weights[] = {1, 6, 5, 5};
            for (int i = 0; i < 4; ++i) power += weights[i] * hero["base"][i].toLong();
        }
        EXPECT_EQ(account["attack"].toLong(), power);

        const Value two = fmt::format("[[{},1],[{},2],]", lineUp[0]["_id"].toString(), lineUp[1]["_id"].toString());
        const long long together = ask("swordfight.combat", {{"fmt", two}})["zdl"].toLong();
        // Saving must come before actDetail, which reads the stored line-up back.
        EXPECT_EQ(ask("actbattle.save", {{"aid", 2}, {"fmt", two}})["zhandouLi"].toLong(), together);
        EXPECT_EQ(ask("actbattle.actDetail", {{"aid", 2}})["attrack"].toLong(), together);
    });
}

TEST(Fight, HisPageTellsAllThatHeFightsWith) {
    Standin servers;
    servers.account(
        [](Account& account) {
            // The order matters: entry i must belong to base[4 + i] on the page, from 61 at index
            // 4 to 76 at index 11.
            constexpr int bonuses[] = {61, 62, 63, 64, 65, 66, 75, 76}, piercing = 65, fiercer = 75;
            const auto ask = [&](const char* request, const std::vector<Value::Entry>& values) {
                return carryOut(account, request, Value::object(values));
            };
            const auto pageOf = [&](const Value& hero) { return ask("card.msg", {{"cid", hero["_id"]}})["1"]["base"]; };
            for (const Value& hero : account.list(BAG_TYPE::xiake))
                for (int i = 0; i < int(std::size(bonuses)); ++i)
                    EXPECT_EQ(pageOf(hero)[4 + i].toLong(),
                              (long long)warriorOf(account, hero).values.worth[bonuses[i]]);
            const Value own = account.find(BAG_TYPE::xiake, "hero1");
            EXPECT_GT(warriorOf(account, own).values.worth[piercing], 0) << "his manual gives some";
            EXPECT_GT(warriorOf(account, own).values.worth[fiercer], 0);

            const long long before = account["attack"].toLong();
            ask("card.shenReset", {{"id", own["_id"]}});
            EXPECT_LT(account["attack"].toLong(), before) << "talents are part of his power";

            // What he has studied comes before what a costume teaches.
            account.change(BAG_TYPE::zhuangbei, "robe3", {{"pos", 1}, {"level", 20}});
            EXPECT_EQ(warriorOf(account, own).skill, 105);
            EXPECT_EQ(warriorOf(account, own).rage, 1202);
            // The robe alone gave rage 1202. Once this book is studied it takes precedence,
            // although the robe is still worn.
            account.change(BAG_TYPE::cheats, "new83", {{"pos", 0}});
            EXPECT_EQ(warriorOf(account, own).rage, 1124);

            // A supporter passes on a share of what his page shows.
            account.give(Value::parse(R"({"t": 8, "id": 111})"));
            // The last hero in the bag is the one just given. His place among the supporters has
            // to exist, empty and at level 0, before he can take it.
            const Value heroes = account.list(BAG_TYPE::xiake), last = heroes[std::ptrdiff_t(heroes.size()) - 1];
            account["supports"] = Value::parse(R"({"1": {"level": 0, "hero": ""}})");
            ask("fmt.changeHelp", {{"id", last["_id"]}, {"pos", 1}});
            const Value told = ask("fmt.helpLine", {}), life = pageOf(last)[0];
            EXPECT_GT(life.toLong(), last["base"][0].toLong()) << "fates and meridians make him stronger";
            EXPECT_EQ(told["supports"]["1"]["base"][0].toLong(), life.toLong());
            // At level 0 the share is 4 percent in whole numbers: a life of 1234 passes on 49.
            EXPECT_EQ(told["totalProArr"][0].toLong(), life.toLong() * 4 / 100);
        },
        "gaoshan");
}

// So that a wound of today is there tomorrow, as towers want it.
TEST(Fight, WoundsAreTold) {
    const TestGame game;
    // Places 0 and 2 are empty. Health is a share of the full life, so the warrior at 1 starts
    // with half and the one at 3 has already fallen.
    std::vector<Warrior> own = withPower({0, 107, 0, 104}, 20000);
    own[1].health = 0.5;
    own[3].health = 0;
    const Fought fight = fought({.own = own, .enemies = withPower({0, 11011}, 5000)});
    EXPECT_TRUE(fight.won);
    EXPECT_GT(fight.health[1], 0);
    EXPECT_LE(fight.health[1], 0.5);
    EXPECT_EQ(fight.health[3], 0);
    const Value first = Value::parse(fight.record)["d"][0]["f1"];
    EXPECT_EQ(first.size(), 1u) << "who has fallen stays away";
    EXPECT_NEAR(first[0]["life"].toDouble() / first[0]["initLife"].toDouble(), 0.5, 0.01);
}

// Growth is seen in the figures, also where one blow is enough; what bosses lose is added up on the screen.
TEST(Fight, ABlowIsToldWholeUnlessItHitsABoss) {
    const TestGame game;
    const auto told = [](double large) {
        long long damage = 0;
        const Fought fight = fought({.own = withPower({107}, 50000), .enemies = {0, 11011}, .large = large});
        const Value record = Value::parse(fight.record);
        // Adds up the damage in the record: it goes to each "l", then past the four characters of
        // the next "d": and reads the number up to the comma. It relies on a "d" following each
        // "l".
        for (std::string_view rest = fight.record; rest.find(R"("l":)") != rest.npos;) {
            rest.remove_prefix(rest.find(R"("l":)"));
            rest.remove_prefix(rest.find(R"("d":)") + 4);
            damage += Value(rest.substr(0, rest.find(','))).toLong();
        }
        return std::pair(damage, record["d"][0]["f2"][0]["initLife"].toLong());
    };
    // With large at 1 the whole blow is told, more than twice the life it meets. With 1.5, as for
    // a boss, the damage adds up to exactly his life.
    EXPECT_GT(told(1).first, 2 * told(1).second);
    EXPECT_EQ(told(1.5).first, told(1.5).second);
}

TEST(Fight, WhoeverSaysThatHisAttackRisesStrikesHarderThen) {
    const TestGame game;
    constexpr int rider = 61011, emboldened = 14;
    const Value record =
        Value::parse(fought({.own = withPower({107}, 50000), .enemies = withPower({rider}, 50000)}).record);
    // The comma ends the number, so 14 is not found in 140.
    EXPECT_NE(record.toJson().find(fmt::format(R"("b":{},)", emboldened)), std::string::npos) << record;
}

// The same on every machine: records are told again from their seeds.
TEST(Fight, ASeedAlwaysTellsTheSame) {
    const TestGame game;
    const Fought fight = fought({.seed = 7});
    EXPECT_EQ(fight.record, fought({.seed = 7}).record);
    // Without this check a fight that ignored its seed would pass as well.
    EXPECT_NE(fight.record, fought({.seed = 8}).record);
}
