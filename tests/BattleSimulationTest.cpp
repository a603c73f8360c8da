/*
 * Checks the battle simulation from outside, through the outcome it returns and the record it
 * writes. Statistical tests fight many battles with fixed seeds and count wins, misses or critical
 * hits; the others give fighters chosen talents and look for the beats these must leave in the
 * parsed record. The BattleValues tests go through server commands instead and compare the hero
 * values in different replies with those used in battle. Most fighters come either from
 * scaledToPower, which sets the strength of a side, or from gifted, which gives equal base values
 * so that only the talents differ.
 */
#include "data/FighterDefinition.h"
#include "data/ItemStack.h"
#include "data/Tables.h"
#include "game/Battle/BattleRecord.h"
#include "standin/BattleSetup.h"
#include "standin/LineUp.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using BattleValues = ServerTest;

namespace {

// Returns how often heroes with this share of a stage's power win there, from 0 to 1.
double chances(int stage, double share) {
    // The seeds are the same in each call, so the result is repeatable. It is a multiple of 1/60,
    // and exactly 1 means that all 60 fights were won.
    constexpr int fights = 60;
    const std::vector<BattleFighter> enemies = scaledToPower(stageEnemies(stage), 50000),
                                     own = scaledToPower({107, 104, 111, 136, 109, 112}, 50000 * share);
    int won = 0;
    for (unsigned seed = 1; seed <= fights; ++seed)
        won += simulateBattle({.seed = seed * 7919, .ownFighters = own, .enemies = enemies}).isWon;
    return double(won) / fights;
}

// SecondBlow has no number of its own and takes 1007, one more than Leech, so an entry placed
// between them would change it.
enum Talent { Righteous = 1003, Leech = 1006, SecondBlow, Riposte = 1013, Renewal = 1016, Planner = 1019 };
enum { Discord = 1020, Venom = 1023, Thunder = 1025, Kindness = 1030 };

BattleFighter gifted(int card, int cls, const Bonuses& gifts) {
    BattleFighter one(card, cls, {100'000, 1000, 100, 100});
    one.values.bonuses.add(gifts);
    return one;
}

// Returns all beats of one kind, with their rounds.
template <class B>
std::vector<std::pair<int, B>> beatsOf(const BattleSetup& fight) {
    // Works on the parsed record rather than on the simulation's own state, so the tests see what
    // a player would be shown. Beats are copied, since the record is gone when this returns.
    std::vector<std::pair<int, B>> all;
    // `turns` is a data member, so the loop keeps the temporary BattleRecord alive; with a
    // function returning a reference it would not.
    for (const BattleRecord::Turn& turn : BattleRecord(Json::parse(simulateBattle(fight).record)).turns)
        for (const Beat& beat : turn.beats)
            if (const B* one = std::get_if<B>(&beat)) all.emplace_back(turn.roundNumber, *one);
    return all;
}

}  // namespace

TEST(BattleSimulation, EveryStageHasItsBossAndStatesItsPower) {
    const TestGame game;
    for (const Json& stage : table("data_battle_battle").rows()) {
        SCOPED_TRACE(stage["name"].toString());
        const std::vector<BattleFighter> enemies = stageEnemies(stage["id"].toInt());
        int there = 0;
        for (const BattleFighter& enemy : enemies)
            if (enemy.heroId) there += FighterDefinition(enemy.heroId, 0).isKnown();
        EXPECT_GE(there, 2);
        // The boss stands at index 1. Of 50000 in total it must hold less than 40000, which leaves
        // over 10000 to the others.
        EXPECT_LT(scaledToPower(enemies, 50000)[1].values.power(), 40000) << "The boss must have helpers.";
        EXPECT_EQ(FighterDefinition(enemies[1].heroId)["arr_icon"][0].toString(), stage["icon"].toString());
        // Grades count from 1 in the describe fields but from 0 in arr_fight.
        for (int grade = 1; grade <= stage["star"].toInt(); ++grade)
            EXPECT_EQ(stage[fmt::format("describe{}", grade)].toString(),
                      "战力 " + abbreviateAboveFiveDigits(stage["arr_fight"][grade - 1].toLong()));
    }
}

TEST(BattleSimulation, TheStrongerSideWinsBattles) {
    const TestGame game;
    for (const int stage : {110303, 120506, 140306}) {
        // Against 50000 the own side has about 71,429 here, then 31,250, and about 43,478 in the
        // last comparison. As the first must win all 60 fights, the last holds if the slightly
        // weaker side loses at least one.
        EXPECT_EQ(chances(stage, 1 / 0.7), 1);
        EXPECT_EQ(chances(stage, 1 / 1.6), 0);
        EXPECT_GT(chances(stage, 1 / 0.7), chances(stage, 1 / 1.15)) << "Between equal sides the result must be open.";
    }
}

TEST(BattleSimulation, HeroesDescribedAsWomenAreFemaleInBattles) {
    const TestGame game;
    // Works in one direction only: a card whose description contains the word must have sex 2, but
    // a card with sex 2 need not contain it.
    for (const Json& card : table("data_card_card").rows())
        EXPECT_TRUE(card["sex"].toInt() == 2 || card["describe"].toString().find("她") == std::string::npos)
            << card["name"].toString();
}

TEST_F(BattleValues, AllRepliesAndBattlesUseTheSameHeroValues) {
    const Json lineUp = ask("fmt.list")["1"], owned = ask("packet.list", {{"t", 8}})["1"];
    const Json fighters = ask("battle.pve", {{"id", 110102}, {"type", 1}})["2"][0]["d"][0]["f1"];
    // Must stop the test on a mismatch, because the loop below uses the same index for both lists.
    ASSERT_EQ(fighters.listSize(), lineUp.listSize());
    long long power = 0;
    for (int place = 0; place < int(lineUp.listSize()); ++place) {
        const Json hero = lineUp[place], life = hero["base"][0];
        EXPECT_EQ(fighters[place]["initLife"].toLong(), life.toLong());
        EXPECT_EQ(ask("card.msg", {{"cid", hero["_id"]}})["1"]["base"][0].toLong(), life.toLong());
        const auto same = [&](const Json& one) { return one["_id"].toString() == hero["_id"].toString(); };
        // The owned heroes may be in another order than the line-up, so they are matched by _id.
        const auto listed = std::find_if(owned.begin(), owned.end(), same);
        ASSERT_NE(listed, owned.end());
        EXPECT_EQ((*listed)["base"][0].toLong(), life.toLong());
        // Weights of the four base values in the power: 1000, 100, 50 and 50 make 1000 + 600 + 250
        // + 250 = 2100.
        constexpr int weights[] = {1, 6, 5, 5};
        for (int i = 0; i < 4; ++i) power += weights[i] * hero["base"][i].toLong();
    }
    EXPECT_EQ(player["attack"].toLong(), power);

    const Json two = fmt::format("[[{},1],[{},2],]", lineUp[0]["_id"].toString(), lineUp[1]["_id"].toString());
    // Three commands state the power of the same two heroes and must agree; the last reads back
    // what the second has saved.
    const long long together = ask("swordfight.combat", {{"fmt", two}})["zdl"].toLong();
    EXPECT_EQ(ask("actbattle.save", {{"aid", 2}, {"fmt", two}})["zhandouLi"].toLong(), together);
    EXPECT_EQ(ask("actbattle.actDetail", {{"aid", 2}})["attrack"].toLong(), together);
}

TEST_F(BattleValues, TheHeroPageShowsAllBonusesUsedInBattles) {
    Account& somebody = players.account("gaoshan");
    // The order matters: entry i is compared with base[4 + i], so 61 belongs to base[4] and 76 to
    // base[11].
    constexpr int bonuses[] = {61, 62, 63, 64, 65, 66, 75, 76}, piercing = 65, fiercer = 75;
    const auto pageOf = [&](const Json& hero) {
        return askAs(somebody, "card.msg", {{"cid", hero["_id"]}})["1"]["base"];
    };
    for (const Json& hero : somebody.itemsIn(BagKind::Hero))
        for (int i = 0; i < int(std::size(bonuses)); ++i)
            EXPECT_EQ(pageOf(hero)[4 + i].toLong(),
                      (long long)battleFighterOf(somebody, hero).values.bonuses[bonuses[i]]);
    const Json own = somebody.findItem(BagKind::Hero, "hero1");
    EXPECT_GT(battleFighterOf(somebody, own).values.bonuses[piercing], 0) << "A manual must give this bonus.";
    EXPECT_GT(battleFighterOf(somebody, own).values.bonuses[fiercer], 0);

    // Read before the reset, because the command changes the account itself.
    const long long before = somebody["attack"].toLong();
    askAs(somebody, "card.shenReset", {{"id", own["_id"]}});
    EXPECT_LT(somebody["attack"].toLong(), before) << "Talents must be part of the power.";

    // A studied manual takes precedence over the skill of a costume.
    somebody.changeItem(BagKind::Equipment, "robe3", {{"pos", 1}, {"level", 20}});
    EXPECT_EQ(battleFighterOf(somebody, own).skillId, 105);
    EXPECT_EQ(battleFighterOf(somebody, own).rageSkillId, 1202);
    // The robe stays on; only the added manual turns the rage skill from 1202 into 1124.
    somebody.changeItem(BagKind::Manual, "new83", {{"pos", 0}});
    EXPECT_EQ(battleFighterOf(somebody, own).rageSkillId, 1124);

    // An inner manual has no effect on heroes without a rank.
    constexpr int second = 2, fury = 1008;
    for (const Json& hero : somebody.itemsIn(BagKind::Hero)) {
        // Compares each hero with a copy whose rank is 0. The two sums must differ for the hero at
        // position 2 and for no other, so the manual's effect may neither be missing nor spread.
        const double untaught = BonusSum(somebody, hero.with({{"cls", 0}}))[fury], all = BonusSum(somebody, hero)[fury];
        EXPECT_EQ(untaught < all, hero["pos"].toInt() == second);
    }

    // Supporters pass on a share of the values that their page shows.
    somebody.addRewards(Json::parse(R"({"t": 8, "id": 111})"));
    // Taken after the reward, so that the last entry is the new hero rather than one of the
    // line-up.
    const Json heroes = somebody.itemsIn(BagKind::Hero), last = heroes[std::ptrdiff_t(heroes.listSize()) - 1];
    somebody["supports"] = Json::parse(R"({"1": {"level": 0, "hero": ""}})");
    askAs(somebody, "fmt.changeHelp", {{"id", last["_id"]}, {"pos", 1}});
    const Json told = askAs(somebody, "fmt.helpLine"), life = pageOf(last)[0];
    EXPECT_GT(life.toLong(), last["base"][0].toLong()) << "Fates and meridians must raise the health.";
    EXPECT_EQ(told["supports"]["1"]["base"][0].toLong(), life.toLong());
    // Four percent in whole numbers: a life of 2570 gives 10280 / 100 = 102.
    EXPECT_EQ(told["totalProArr"][0].toLong(), life.toLong() * 4 / 100);
}

// Some modes, such as the tower, continue with the remaining health on the next day.
TEST(BattleSimulation, BattlesStateTheRemainingHealth) {
    const TestGame game;
    // A 0 leaves its cell empty, so the two heroes are at indexes 1 and 3, and healthByCell uses
    // the same indexes.
    std::vector<BattleFighter> own = scaledToPower({0, 107, 0, 104}, 20000);
    own[1].healthShare = 0.5;
    own[3].healthShare = 0;
    const BattleOutcome fight = simulateBattle({.ownFighters = own, .enemies = scaledToPower({0, 11011}, 5000)});
    EXPECT_TRUE(fight.isWon);
    EXPECT_GT(fight.healthByCell[1], 0);
    // The share refers to full health, not to the health at the start of this battle, so without
    // healing it cannot pass 0.5.
    EXPECT_LE(fight.healthByCell[1], 0.5);
    EXPECT_EQ(fight.healthByCell[3], 0);
    const Json first = Json::parse(fight.record)["d"][0]["f1"];
    EXPECT_EQ(first.listSize(), 1u) << "Fallen heroes must stay away.";
    // The record holds whole numbers, so half the health is only met approximately.
    EXPECT_NEAR(first[0]["life"].toDouble() / first[0]["initLife"].toDouble(), 0.5, 0.01);
}

// Players see their progress in the damage, even where one hit is enough. The damage to bosses is added up on the
// screen, so it must not exceed their health.
TEST(BattleSimulation, DamageCanExceedTheHealthOfAllButBosses) {
    const TestGame game;
    const auto told = [](double large) {
        long long damage = 0;
        const BattleOutcome fight =
            simulateBattle({.ownFighters = scaledToPower({107}, 50000), .enemies = {0, 11011}, .enemyScale = large});
        const Json record = Json::parse(fight.record);
        // Adds up the damage straight from the text: from each "l" it goes on to the next "d" and
        // reads the number up to the comma. The 4 is the length of that key with its quotes and
        // colon. A "d" must follow each "l", or the search would run off the end.
        for (std::string_view rest = fight.record; rest.find(R"("l":)") != rest.npos;) {
            rest.remove_prefix(rest.find(R"("l":)"));
            rest.remove_prefix(rest.find(R"("d":)") + 4);
            damage += Json(rest.substr(0, rest.find(','))).toLong();
        }
        return std::pair(damage, record["d"][0]["f2"][0]["initLife"].toLong());
    };
    // At scale 1 the single enemy takes more than twice its health in stated damage; at 1.5 the
    // sum must match its health exactly.
    EXPECT_GT(told(1).first, 2 * told(1).second);
    EXPECT_EQ(told(1.5).first, told(1.5).second);
}

TEST(BattleSimulation, ASkillThatRaisesAttackAddsItsBuff) {
    const TestGame game;
    constexpr int rider = 61011, emboldened = 14;
    const Json record = Json::parse(
        simulateBattle({.ownFighters = scaledToPower({107}, 50000), .enemies = scaledToPower({rider}, 50000)}).record);
    // The comma belongs to the search text, so that 14 does not also match a longer number such as
    // 140.
    EXPECT_NE(record.toJson().find(fmt::format(R"("b":{},)", emboldened)), std::string::npos) << record;
}

// The changes in a record must add up to the rage that the next hit states.
TEST(BattleSimulation, RecordedRageChangesAddUp) {
    const TestGame game;
    std::vector<int> heroes;
    for (const Json& card : table("data_card_card").rows())
        if (card["hero"].toInt() == 1) heroes.push_back(card["id"].toInt());
    int changes = 0;
    for (unsigned seed = 1; seed <= 100; ++seed) {
        BattleSetup fight{.seed = seed * 7919, .ownFighters = {}, .enemies = {}};
        // The first six go to the own side, the rest to the enemies. Seed 1 starts at index 12 and
        // goes on in steps of 5, wrapping at the end of the list, so the seeds bring different
        // teams and ranks from 0 to 9.
        for (unsigned i = 0; i < 12; ++i)
            (i < 6 ? fight.ownFighters : fight.enemies)
                .push_back(gifted(heroes[(seed * 12 + i * 5) % heroes.size()], int(seed % 10),
                                  {{Righteous, 20}, {SecondBlow, 20}, {Riposte, 20}, {Planner, 20}, {Discord, 20}}));
        const BattleRecord record(Json::parse(simulateBattle(fight).record));
        // A running account of each fighter's rage by side and cell, opened with the values of the
        // line-up and then moved only by what the record states.
        std::map<BattlePosition, long long> anger;
        for (const Fighter& one : record.playerFighters) anger[{1, one.cellNumber}] = one.rage;
        for (const Fighter& one : record.enemies) anger[{2, one.cellNumber}] = one.rage;
        for (const BattleRecord::Turn& turn : record.turns)
            for (const Beat& beat : turn.beats) {
                if (const auto* change = std::get_if<PropertyChangeBeat>(&beat); change && change->propertyId == 79)
                    anger[change->fighter] += change->change;
                const auto* skill = std::get_if<SkillBeat>(&beat);
                if (!skill) continue;
                for (const Hit& blow : skill->hits) {
                    // Compared before this skill's own rageChanges are added, so the order of
                    // these steps matters. An actor that hits itself is left out, as its rage is
                    // taken over from actorRageAfter below.
                    ASSERT_TRUE(blow.target == skill->actor || *blow.rageAfter == anger[blow.target])
                        << seed << ", turn " << turn.recordEntryNumber;
                    anger[skill->actor] = *blow.actorRageAfter;
                }
                for (const SkillBeat::RageChange& change : skill->rageChanges)
                    anger[change.fighter] += change.change, ++changes;
            }
    }
    // Makes sure that enough changes occurred for the comparison to mean something.
    EXPECT_GT(changes, 100);
}

TEST(BattleSimulation, BothSidesCanUseJointAttacks) {
    const TestGame game;
    constexpr int brothers = 1301;
    const std::vector<BattleFighter> pair = {gifted(104, 3, {}), gifted(111, 3, {})};
    std::set<int> sides;
    // Both sides field the same pair, so a side missing from the set cannot be explained by its
    // heroes.
    for (const auto& [round, skill] : beatsOf<SkillBeat>({.ownFighters = pair, .enemies = pair}))
        if (skill.skillId == brothers) sides.insert(skill.actor.sideNumber);
    EXPECT_EQ(sides, (std::set{1, 2}));
}

TEST(BattleSimulation, ASecondAttackHasAllEffectsOfTheFirst) {
    const TestGame game;
    constexpr int counterattack = 99;
    const BattleSetup fight{.maxRounds = 2,
                            .ownFighters = {gifted(147, 0, {{SecondBlow, 100}, {Venom, 100}})},
                            .enemies = {gifted(11011, 0, {})}};
    int blows = 0;
    for (const auto& [round, skill] : beatsOf<SkillBeat>(fight))
        blows += skill.actor.sideNumber == 1 && skill.skillId != counterattack;
    // Two rounds with two attacks each. Counterattacks also appear as skills of this side and are
    // left out of the count.
    EXPECT_EQ(blows, 4);
    EXPECT_EQ(beatsOf<BuffAddedBeat>(fight).size(), 4u) << "Each attack must poison.";
}

// Healing works each round even if the hero cannot act, but not while it is forbidden.
TEST(BattleSimulation, HealingWorksEachRoundUnlessItIsForbidden) {
    const TestGame game;
    constexpr int forbids = 1214;
    for (const bool forbidden : {false, true}) {
        BattleSetup fight{.maxRounds = 8,
                          .ownFighters = {gifted(147, 0, {{Renewal, 1}, {Kindness, 1}, {Leech, 50}})},
                          .enemies = {gifted(11011, 0, {{Thunder, forbidden ? 0 : 100}})}};
        // Starting at half health leaves room for healing.
        fight.ownFighters[0].healthShare = 0.5;
        // Replaces both skills, so the enemy uses the forbidding one whether or not it has enough
        // rage. Thunder is 0 in this case, which lets the hero act.
        if (forbidden) fight.enemies[0].skillId = fight.enemies[0].rageSkillId = forbids;
        int acted = 0, healed = 0;
        for (const auto& [round, skill] : beatsOf<SkillBeat>(fight)) acted += round > 1 && skill.actor.sideNumber == 1;
        // Round 1 is left out of all three counts, since the enemy's effects need not be in force
        // from its beginning.
        for (const auto& [round, gain] : beatsOf<PropertyChangeBeat>(fight)) healed += round > 1;
        for (const auto& [round, tick] : beatsOf<BuffTickOrEndBeat>(fight))
            healed += round > 1 && tick.firstPropertyChange.value_or(0) > 0;
        EXPECT_EQ(acted > 0, forbidden) << "The hero must be stunned all the time.";
        // Rounds 2 to 8 are seven rounds with two gains each, hence 14.
        EXPECT_EQ(healed, forbidden ? 0 : 14);
    }
}

TEST(BattleSimulation, MissesAndCriticalHitsHaveTheirStatedChance) {
    const TestGame game;
    // Twelve equal fighters without gifts, so that no talent shifts the chances, and with much
    // health, so that the battles last long enough to give many blows.
    const std::vector<BattleFighter> six(6, BattleFighter(107, 0, {1'000'000, 1000, 100, 100}));
    double blows = 0, missed = 0, critical = 0;
    for (unsigned seed = 1; seed <= 300; ++seed)
        for (const auto& [round, skill] : beatsOf<SkillBeat>({.seed = seed * 7919, .ownFighters = six, .enemies = six}))
            for (const Hit& blow : skill.hits) {
                blows += !blow.isHealing;
                missed += blow.isDodged;
                critical += blow.isCritical;
            }
    EXPECT_GT(blows, 100'000);
    // With 100,000 blows the standard error of a share of 0.05 is about 0.0007, so the tolerance
    // is roughly two of them. Fixed seeds keep the result from wavering between runs, but a change
    // in the order of random draws can move it.
    EXPECT_NEAR(missed / blows, 0.05, 0.0015);
    // Critical hits are measured among the blows that landed, so misses must be taken off first.
    EXPECT_NEAR(critical / (blows - missed), 0.1, 0.002);
}

// Records are simulated again from their seeds, so they must be the same on each machine.
TEST(BattleSimulation, TheSameSeedGivesTheSameRecord) {
    const TestGame game;
    const BattleOutcome fight = simulateBattle({.seed = 7});
    EXPECT_EQ(fight.record, simulateBattle({.seed = 7}).record);
    // Shows that the seed has an effect at all; a simulation that ignored it would pass the line
    // above.
    EXPECT_NE(fight.record, simulateBattle({.seed = 8}).record);
}
