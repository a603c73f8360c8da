/*
 * Plays many simulated battles and measures in their records whether skills and talents do what
 * their descriptions say. `Seen` turns battle records into lists of hits, skill uses, buffs and
 * property changes, and adds up over several battles. The skill test fills one `SkillWords` per
 * skill, then cuts out of the description each phrase that matches a row of `skillPromises`, and
 * nothing may be left over. The talent test fights the same battles with and without a talent and
 * hands both results to the `Measure` in `talentPromises`, whose percentage must be near the one
 * in the text.
 */
#include <functional>
#include <regex>
#include <set>
#include <span>

#include "data/Tables.h"
#include "game/Battle/BattleRecord.h"
#include "standin/BattleSetup.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using TalentDescriptions = ServerTest;

// Compares the descriptions of skills and talents with simulated battles. A phrase that no check here knows fails the
// test: add one that measures its effect.
namespace {

// Buff ids as they appear in the battle record. Unnumbered names count on from the one before, so
// Silenced is 2, Frozen 3 and Burning 11.
enum { Stunned = 1, Silenced, Frozen, NoHealing = 6, Poisoned = 10, Burning, Bleeding = 13 };
// These three change the damage of hits, which is why `SkillWords::changes` looks at them alone.
enum { Emboldened = 14, Daunted, Shielded };
// Property ids, compared with the `propertyId` of a property change.
enum { Life = 21, Anger = 79 };
// The first two are skill ids, the third is the attack value that the expected damage and healing
// are computed from.
constexpr int plain = 10, counterattack = 99, attack = 1000;
constexpr double begins = 0.28;         // The share of health with which all begin.
constexpr long long life = 10'000'000;  // So much that nobody falls by accident.

// Collects all that a battle shows, with the buffs that both sides have at that moment.
struct Seen {
    using Bears = std::set<int>;
    // One blow on one target. `his` holds the buffs of the attacker when the skill began, `theirs`
    // those of the target before this skill could add any.
    struct SeenHit {
        BattlePosition by, on;
        int skill = 0, round = 0;
        Hit blow;
        Bears his, theirs;
        bool fatal = false;  // The damage was at least the remaining health.
        // Healing, dodged and critical blows would distort an average of the damage.
        bool usual() const { return !blow.isHealing && !blow.isDodged && !blow.isCritical; }
    };
    // One skill beat. The targets are sets, so somebody who is hit twice counts once, and `angers`
    // adds up the rage changes of each fighter.
    struct Use {
        BattlePosition by;
        int skill = 0;
        std::set<BattlePosition> enemies, friends;  // Both are relative to the acting hero.
        std::map<BattlePosition, long long> angers;
        Bears his;
        std::map<BattlePosition, Bears> theirs;
    };
    // A buff that was laid on somebody, or that failed because the target is immune.
    struct Laid {
        BattlePosition by, on;
        int buff = 0;
        bool immune = false;
    };
    // A property change, with the talent that was shown last before it in the same turn.
    struct Gain {
        BattlePosition by, on;
        int talent = 0, property = 0;
        long long change = 0;
    };
    std::vector<SeenHit> hits;
    std::vector<Use> uses;
    std::vector<Laid> laid;
    std::vector<Gain> gains;
    std::vector<std::pair<BattlePosition, int>> talents;
    std::map<std::pair<int, int>, std::set<int>> lasted;  // By side and buff: the numbers of turns that it lasted.
    std::map<int, long long> ticks;                       // By buff: the health that it took.
    // The maximum health by position. Each battle overwrites it, so it holds the values of the
    // last one.
    std::map<BattlePosition, long long> full;

    // Plays one battle and appends what it shows, so that calls for several seeds add up. Buffs
    // and remaining health are tracked in local maps, which start anew with each battle.
    void watch(const BattleSetup& fight) {
        const BattleRecord record(Json::parse(simulateBattle(fight).record));
        // By fighter and buff: the number of turns felt so far. An entry exists as long as the
        // buff is borne.
        std::map<BattlePosition, std::map<int, int>> borne;
        std::map<BattlePosition, long long> left;
        for (const int side : {1, 2})
            for (const Fighter& one : side == 1 ? record.playerFighters : record.enemies) {
                left[{side, one.cellNumber}] = one.health;
                full[{side, one.cellNumber}] = one.maxHealth;
            }
        const auto bears = [&](BattlePosition spot) {
            Bears all;
            for (const auto& [buff, felt] : borne[spot]) all.insert(buff);
            return all;
        };
        for (const BattleRecord::Turn& turn : record.turns) {
            // Starts empty in each turn, so a property change is not credited to a talent from an
            // earlier turn.
            std::pair<BattlePosition, int> talent;
            for (const Beat& beat : turn.beats) {
                if (const auto* skill = std::get_if<SkillBeat>(&beat)) {
                    // The buffs of the actor are read before the hits are walked through, and all
                    // hits of this use share them.
                    Use use{.by = skill->actor, .skill = skill->skillId, .his = bears(skill->actor)};
                    for (const Hit& blow : skill->hits) {
                        (blow.target.sideNumber == use.by.sideNumber ? use.friends : use.enemies).insert(blow.target);
                        use.theirs[blow.target] = bears(blow.target);
                        // Whether the hit is fatal is decided against the health before the blow,
                        // so this must come before `left` is updated.
                        hits.push_back({use.by, blow.target, use.skill, turn.roundNumber, blow, use.his,
                                        bears(blow.target), blow.damage >= left[blow.target]});
                        left[blow.target] = *blow.healthAfter;
                    }
                    for (const auto& change : skill->rageChanges) use.angers[change.fighter] += change.change;
                    uses.push_back(use);
                } else if (const auto* buff = std::get_if<BuffAddedBeat>(&beat)) {
                    // The buff is credited to the actor of the latest skill beat. This relies on
                    // buff beats following the skill that laid them.
                    laid.push_back({uses.back().by, buff->fighter, buff->buffId, buff->isFighterImmune});
                    // A buff that replaces another starts at -100, so its count stays negative and
                    // its length is not recorded. An example: two active turns and an end give 2
                    // for a fresh buff, but -98 for a replacement.
                    if (!buff->isFighterImmune) borne[buff->fighter][buff->buffId] = buff->replacedBuffId ? -100 : 0;
                } else if (const auto* tick = std::get_if<BuffTickOrEndBeat>(&beat)) {
                    // A reference into the map, which the erase at the end of this branch makes
                    // invalid. Nothing may use it after that.
                    int& felt = borne[tick->fighter][tick->buffId];
                    felt += tick->isStillActive;
                    // Lost health is a negative change, so subtracting it makes the sum positive.
                    ticks[tick->buffId] -= tick->firstPropertyChange.value_or(0);
                    left[tick->fighter] = tick->healthAfter.value_or(0);
                    if (tick->isStillActive) continue;
                    if (felt >= 0) lasted[{tick->fighter.sideNumber, tick->buffId}].insert(felt);
                    borne[tick->fighter].erase(tick->buffId);
                } else if (const auto* shown = std::get_if<TalentBeat>(&beat)) {
                    talent = {shown->fighter, shown->talentId / 10};
                    talents.push_back(talent);
                } else if (const auto* gain = std::get_if<PropertyChangeBeat>(&beat)) {
                    gains.push_back({talent.first, gain->fighter, talent.second, gain->propertyId, gain->change});
                    // Health also changes outside of hits and ticks. Without this, `fatal` would
                    // compare with an outdated value.
                    if (gain->propertyId == Life) left[gain->fighter] += gain->change;
                }
            }
        }
    }

    // Returns the average damage of the hits that `counts` accepts. Without such a hit it is 0/0,
    // which is not a number and fails every EXPECT_NEAR, so a missing effect does not pass
    // unnoticed.
    template <class F>
    double damage(const F& counts) const {  // Counts only ordinary hits.
        double sum = 0, number = 0;
        for (const SeenHit& hit : hits)
            if (hit.usual() && counts(hit)) sum += double(hit.blow.damage), ++number;
        return sum / number;
    }
    // Returns the share, from 0 to 1, of the elements that `counts` accepts. As with `damage`, an
    // empty list gives no number.
    template <class Of, class F>
    static double share(const Of& all, const F& counts) {
        return double(std::ranges::count_if(all, counts)) / double(all.size());
    }
    template <class F>
    std::vector<SeenHit> hitsThat(const F& count) const {
        std::vector<SeenHit> some;
        std::ranges::copy_if(hits, std::back_inserter(some), count);
        return some;
    }
};

// Makes a fighter whose health and attack are the same for every card, so that results can be
// compared with fixed numbers. Unless told otherwise, he uses the plain attack with full rage,
// too.
BattleFighter somebody(int card, int skill = plain, int rage = plain) {
    BattleFighter one(card, 0, {life, attack, 0, 0});
    one.skillId = skill;
    one.rageSkillId = rage;
    one.healthShare = begins;
    return one;
}

// The first of the own fighters stands here, on cell 1 of side 1. He is the one who uses the
// tested skill.
constexpr BattlePosition hero{1, 1};

// Skills

struct SkillWords {
    int skill;
    Seen seen;
    // The uses of the tested skill by the hero, without his other attacks and those of the others.
    std::vector<Seen::Use> uses;

    // The enemies are three men in front and three women behind them.
    explicit SkillWords(int id) : skill(id) {
        // A skill with a rage sprite must go into the rage slot, any other into the normal slot.
        // The remaining slot gets the plain attack, so that the tested skill stands out.
        const bool rages = table("data_battleskill_battleskill").find(id).has("rageSpriteName");
        // The seeds are fixed and differ widely. Thirty battles give enough uses to judge effects
        // that come only by chance.
        for (unsigned seed = 1; seed <= 30; ++seed) {
            BattleSetup fight{.seed = seed * 7919, .maxRounds = 16};
            fight.ownFighters = {somebody(104, rages ? plain : id, rages ? id : plain)};
            // The order gives the cells: these three stand on 1 to 3, the women added below on 4
            // to 6. Their rage skills matter as well: 1202 is the `cure` that the check for
            // prevented healing needs.
            fight.enemies = {somebody(11011, plain, 1010), somebody(11012, plain, 1010), somebody(11013, plain, 1202)};
            for (const int card : {107, 111, 112, 113, 105}) fight.ownFighters.push_back(somebody(card));
            for (const int rage : {1010, 1010, 1302}) fight.enemies.push_back(somebody(108, plain, rage));
            seen.watch(fight);
        }
        // Runs after the last battle, because `seen.uses` is complete only then.
        std::ranges::copy_if(seen.uses, std::back_inserter(uses),
                             [&](const Seen::Use& use) { return use.by == hero && use.skill == id; });
    }

    bool mine(const Seen::SeenHit& hit) const { return hit.by == hero && hit.skill == skill; }

    // Checks that no use hits a cell outside `places` and that the largest number of enemies hit
    // at once is `most`. A single use may reach fewer.
    void reaches(std::size_t most, const std::set<int>& places) const {
        std::size_t reached = 0;
        for (const Seen::Use& use : uses) {
            reached = std::max(reached, use.enemies.size());
            for (const BattlePosition spot : use.enemies)
                EXPECT_TRUE(places.contains(spot.cellNumber)) << spot.cellNumber;
        }
        EXPECT_EQ(reached, most);
    }
    // Here each use must reach exactly this many, with the hero himself included if he is a
    // target.
    void reachesFriends(std::size_t count) const {
        for (const Seen::Use& use : uses) EXPECT_EQ(use.friends.size(), count);
    }
    // A skill of 100% is expected to deal twice the attack on average. An example: 150% means
    // 3000, and from 2880 to 3120 is accepted. Hits under a buff of the hero are left out, as it
    // could change the damage.
    void takes(int share) const {
        const double damage = seen.damage([&](const Seen::SeenHit& hit) { return mine(hit) && hit.his.empty(); });
        EXPECT_NEAR(damage / (2 * attack), share / 100.0, share / 100.0 * 0.04);
    }
    // Healing must be exact and the same every time: 120% of 1000 attack is 1200. A second amount,
    // or none at all, fails.
    void heals(int share) const {
        std::set<long long> healed;
        for (const Seen::SeenHit& hit : seen.hits)
            if (mine(hit) && hit.blow.isHealing && hit.his.empty()) healed.insert(hit.blow.healingAmount);
        EXPECT_EQ(healed, std::set<long long>{attack * share / 100});
    }
    // A gain must touch six fighters in each use. For the amount it is enough that one fighter on
    // the right side, own for a gain and enemy for a loss, shows it once, because other rage
    // changes of the same use are added to the sum.
    void angers(int change) const {
        for (const Seen::Use& use : uses)
            EXPECT_TRUE(change < 0 || use.angers.size() == 6) << "All six heroes must be included.";
        const bool shows = std::ranges::any_of(uses, [&](const Seen::Use& use) {
            return std::ranges::any_of(use.angers, [&](const auto& one) {
                return one.second == change && (one.first.sideNumber == 1) == (change > 0);
            });
        });
        EXPECT_TRUE(shows);
    }
    // Checks that all enemies who were reached get the buff, or `perhaps` only some.
    void lays(int buff, bool perhaps) const {
        // Immune targets count as well, since the attempt was made. An example: 40 uses on three
        // enemies reach 120, so a certain buff must come 120 times and one by chance at least once
        // but fewer than 72 times.
        double reached = 0, bear = 0;
        for (const Seen::Use& use : uses) reached += double(use.enemies.size());
        for (const Seen::Laid& one : seen.laid) bear += one.by == hero && one.buff == buff;
        EXPECT_GT(bear, 0);
        EXPECT_TRUE(perhaps ? bear < reached * 0.6 : bear == reached) << bear << " of " << reached;
    }
    // Depends on the line-up in the constructor, where the men stand on cells 1 to 3.
    void laysOnMenOnly() const {
        for (const Seen::Laid& one : seen.laid) EXPECT_TRUE(one.by != hero || one.on.cellNumber <= 3);
    }
    // The lengths are kept by side and buff and not by who laid it, so everyone who lays this buff
    // on that side must do so for the same number of rounds. If no length was recorded, `at`
    // throws and the test fails.
    void lasts(int rounds) const {
        for (const Seen::Laid& one : seen.laid)
            EXPECT_TRUE(one.by != hero || seen.lasted.at({one.on.sideNumber, one.buff}) == std::set{rounds})
                << one.buff;
    }
    // Checks that nobody does `acting` while he bears the buff. The first line makes sure that
    // such actions occur at all, or else the second would prove nothing.
    void keepsFrom(const std::function<bool(const Seen::Use&)>& acting, int buff) const {
        EXPECT_TRUE(std::ranges::any_of(seen.uses, acting));
        for (const Seen::Use& use : seen.uses) EXPECT_FALSE(acting(use) && use.his.contains(buff));
    }
    // Returns by how many percent a buff changes the ordinary hits that its side deals or takes.
    double changes(int buff, bool dealt) const {
        // Drops buffs such as poison that do not matter here, so that hits are not excluded
        // because of them.
        const auto changed = [](const Seen::Bears& bears) {
            Seen::Bears some;
            for (const int one : {Emboldened, Daunted, Shielded})
                if (bears.contains(one)) some.insert(one);
            return some;
        };
        // Averages the plain hits where the side in question bears exactly `borne` and the other
        // side none of the three buffs, so that no second buff mixes in.
        const auto blows = [&](const Seen::Bears& borne) {
            return seen.damage([&](const Seen::SeenHit& hit) {
                const Seen::Bears his = changed(hit.his), theirs = changed(hit.theirs);
                return hit.skill == plain && (dealt ? his : theirs) == borne && (dealt ? theirs : his).empty();
            });
        };
        // An example: averages of 2400 with the buff and 2000 without it give 20. A weakening
        // gives a negative number.
        return 100 * (blows({buff}) / blows({}) - 1);
    }
};

using Shows = std::function<void(const SkillWords&, int number, bool perhaps)>;

// Regular expressions with their checks, tried from top to bottom. What matches is cut out of the
// description, so a longer phrase must stand before one that is part of it: 敌方前排单体 would otherwise
// be taken for the whole front row and leave 单体 behind. The first group, if there is one, is
// passed as `number`.
const std::pair<const char*, Shows> skillPromises[] = {
    {"敌方前排单体",
     [](auto& w, int, bool) {
         w.reaches(1, {1, 2, 3});
     }},
    {"敌方后排单体",
     [](auto& w, int, bool) {
         w.reaches(1, {4, 5, 6});
     }},
    {"敌方单体",
     [](auto& w, int, bool) {
         w.reaches(1, {1, 2, 3, 4, 5, 6});
     }},
    {"敌方(?:前|一)排",
     [](auto& w, int, bool) {
         w.reaches(3, {1, 2, 3});
     }},
    {"敌方后排",
     [](auto& w, int, bool) {
         w.reaches(3, {4, 5, 6});
     }},
    {"敌方一列",
     [](auto& w, int, bool) {
         // The hero stands on cell 1, so the column opposite him is cells 1 and 4.
         w.reaches(2, {1, 4});
     }},
    {"敌方随机三个目标",
     [](auto& w, int, bool) {
         w.reaches(3, {1, 2, 3, 4, 5, 6});
     }},
    {"敌方全体",
     [](auto& w, int, bool) {
         w.reaches(6, {1, 2, 3, 4, 5, 6});
     }},
    {"造成(\\d+)%攻击伤害", [](auto& w, int number, bool) { w.takes(number); }},
    {"连出两(?:剑|招)，共",
     [](auto& w, int, bool) {
         // Both blows arrive as one hit with a count of 2, so `takes` compares their total damage.
         // Every other hit must count 1.
         for (const Seen::SeenHit& hit : w.seen.hits) EXPECT_EQ(hit.blow.hitCount, w.mine(hit) ? 2 : 1);
     }},
    {"暴击几率提升(\\d+)%",
     [](auto& w, int number, bool) {
         // Dodged hits are left out because they cannot show a critical one. The check adds 10
         // points for the ordinary chance: 30% in the text means 0.4, give or take 0.08.
         const auto all = w.seen.hitsThat([&](const Seen::SeenHit& hit) { return w.mine(hit) && !hit.blow.isDodged; });
         EXPECT_NEAR(Seen::share(all, [](const Seen::SeenHit& hit) { return hit.blow.isCritical; }),
                     0.1 + number / 100.0, 0.08);
     }},
    {"我方全体受到的伤害降低(\\d+)%",
     [](auto& w, int number, bool) {
         w.reachesFriends(6);
         // Less damage is a negative change, hence the sign. Three points of difference are
         // accepted.
         EXPECT_NEAR(w.changes(Shielded, false), -number, 3);
     }},
    {"我方全体攻击提升(\\d+)%",
     [](auto& w, int number, bool) {
         w.reachesFriends(6);
         EXPECT_NEAR(w.changes(Emboldened, true), number, 3);
     }},
    {"我方全体恢复相当于攻击(\\d+)%的生命",
     [](auto& w, int number, bool) {
         w.reachesFriends(6);
         w.heals(number);
     }},
    {"我方生命最低的两人恢复相当于攻击(\\d+)%的生命",
     [](auto& w, int number, bool) {
         w.reachesFriends(2);
         w.heals(number);
     }},
    {"清除异常状态",
     [](auto& w, int, bool) {
         // The set is sorted, so its first element is the shortest time that burning lasted on the
         // own side. It must have ended before a third turn.
         EXPECT_LT(*w.seen.lasted.at({1, Burning}).begin(), 3);
     }},
    {"恢复一点怒气", [](auto& w, int, bool) { w.angers(1); }},
    {"降低目标一点怒气", [](auto& w, int, bool) { w.angers(-1); }},
    {"自身攻击提升", [](auto& w, int, bool) { EXPECT_GT(w.changes(Emboldened, true), 15); }},
    {"降低目标攻击", [](auto& w, int, bool) { EXPECT_LT(w.changes(Daunted, true), -15); }},
    {"男性", [](auto& w, int, bool) { w.laysOnMenOnly(); }},
    {"眩晕",
     [](auto& w, int, bool perhaps) {
         w.lays(Stunned, perhaps);
         w.keepsFrom([](const Seen::Use& use) { return use.by.sideNumber == 2; }, Stunned);
     }},
    {"冰冻",
     [](auto& w, int, bool perhaps) {
         w.lays(Frozen, perhaps);
         w.keepsFrom([](const Seen::Use& use) { return use.by.sideNumber == 2; }, Frozen);
     }},
    {"封住目标怒气",
     [](auto& w, int, bool perhaps) {
         w.lays(Silenced, perhaps);
         // Rage skills have ids above 1000, while the plain attack and the counterattack lie
         // below. Those two remain allowed under this buff.
         w.keepsFrom([](const Seen::Use& use) { return use.by.sideNumber == 2 && use.skill > 1000; }, Silenced);
     }},
    {"无法接受治疗",
     [](auto& w, int, bool perhaps) {
         w.lays(NoHealing, perhaps);
         for (const Seen::SeenHit& hit : w.seen.hits)
             EXPECT_TRUE(hit.blow.healingAmount == 0 || !hit.theirs.contains(NoHealing));
     }},
    {"中毒",
     [](auto& w, int, bool perhaps) {
         w.lays(Poisoned, perhaps);
         // `at` throws if the buff never took effect, which fails the test as well.
         EXPECT_GT(w.seen.ticks.at(Poisoned), 0);
     }},
    {"灼烧",
     [](auto& w, int, bool perhaps) {
         w.lays(Burning, perhaps);
         EXPECT_GT(w.seen.ticks.at(Burning), 0);
     }},
    {"流血",
     [](auto& w, int, bool perhaps) {
         w.lays(Bleeding, perhaps);
         EXPECT_GT(w.seen.ticks.at(Bleeding), 0);
     }},
    {"(?:持续)?两回合", [](auto& w, int, bool) { w.lasts(2); }},
    {"三回合", [](auto& w, int, bool) { w.lasts(3); }},
    {"受到攻击后还击",
     [](auto& w, int, bool) {
         EXPECT_TRUE(std::ranges::any_of(
             w.seen.uses, [](const auto& use) { return use.skill == counterattack && use.by.sideNumber == 2; }));
     }},
};

// These phrases promise no effect.
constexpr const char* colour[] = {"【物理】", "【法术】", "【治疗】", "【守护】", "【鼓舞】", "【合击】", "隐去身形",
                                  "龙虎齐出", "风助火势", "二人并肩", "琴声引凤", "戟舞相和", "有几率",   "并",
                                  "使",       "目标",     "对",       "为",       "，"};

// Erases every occurrence of the known words, in the order of the list. The search starts over
// after each one, so it also finds a word that an erasure has joined together. The list must not
// contain an empty word, because that would be found forever.
std::string without(std::string words, std::span<const char* const> known) {
    for (const std::string_view word : known)
        for (std::size_t at; (at = words.find(word)) != words.npos;) words.erase(at, word.size());
    return words;
}

// Talents

// Three heroes have the talent: two in front, and one behind who falls at once. The comrade in front has none.
constexpr BattlePosition bearer{1, 2}, healer{1, 3}, comrade{1, 1}, weak{1, 6};
// Skill ids. `spells` and `ice` are the two that `isSpell` recognises, `cure` is the rage skill of
// the healer.
constexpr int blades = 1212, spells = 1260, ice = 1223, cure = 1202;

// Fights the same battles for any talent. With 0 nobody has one, which gives the values to compare
// with.
Seen withTalent(Account& account, int talent) {
    const auto warrior = [&](int card, int skill, int rage, bool has, long long lives = life) {
        // Everybody gets the talent in his list, but with level 0 unless `has` is set. Bearers get
        // the level from the last digit of the id.
        const Json one = Json::object({{"resId", card},
                                       {"pos", 0},
                                       {"shenIDAry", Json::array({talent})},
                                       {"shenLvAry", Json::array({has ? talent % 10 : 0})}});
        BattleFighter made = somebody(card, skill, rage);
        // Replaces the fixed values of `somebody` by ones that include the bonuses of the account
        // and the talent. This is how a talent that raises the health reaches `Seen::full`.
        made.values = FighterValues(BonusSum(account, one), Json::array({lives, attack, 0, 0}));
        return made;
    };
    Seen seen;
    constexpr unsigned fights = 150;  // So many battles show each chance within a few points.
    // The order gives the cells again: the two zeros fill 4 and 5, so that the weak one stands on
    // 6. He has 100 health instead of ten million, so an ordinary hit is fatal to him.
    for (unsigned seed = 1; seed <= fights; ++seed)
        seen.watch({.seed = seed * 7919,
                    .maxRounds = 11,
                    .ownFighters = {warrior(159, blades, spells, false), warrior(159, blades, spells, true),
                                    warrior(159, blades, cure, true), 0, 0, warrior(159, plain, plain, true, 100)},
                    .enemies = {warrior(11011, blades, 1012, false), warrior(11012, blades, 1012, false),
                                warrior(11013, blades, spells, false), warrior(11011, blades, 1012, false),
                                warrior(11012, blades, spells, false), warrior(11013, spells, ice, false)}});
    return seen;
}

using Hits = std::function<bool(const Seen::SeenHit&)>;
using Measure = std::function<double(const Seen& with, const Seen& without)>;

// Counterattacks are left out here and in `on`, because their damage would blur the average of the
// chosen skills.
Hits by(BattlePosition spot) {
    return [=](const Seen::SeenHit& hit) { return hit.by == spot && hit.skill != counterattack; };
}
Hits on(BattlePosition spot) {
    return [=](const Seen::SeenHit& hit) { return hit.on == spot && hit.skill != counterattack; };
}
Hits both(const Hits& a, const Hits& b) {
    // Captures copies, as the returned function outlives the arguments.
    return [=](const Seen::SeenHit& hit) { return a(hit) && b(hit); };
}
bool isSpell(const Seen::SeenHit& hit) {
    return hit.skill == spells || hit.skill == ice;
}

// All measures are percentages. This one tells how much stronger certain hits are.
Measure stronger(const Hits& which) {
    // An example: averages of 2200 with the talent and 2000 without it give 10. Talents that
    // reduce damage give negative values, which is why their rows multiply by a negative number.
    return
        [=](const Seen& with, const Seen& without) { return 100 * (with.damage(which) / without.damage(which) - 1); };
}
// Returns the largest single amount that the healer restored to `who`, or 0 if there was none.
double healed(const Seen& seen, BattlePosition who) {
    long long most = 0;
    for (const Seen::SeenHit& hit : seen.hits)
        if (hit.by == healer && hit.on == who) most = std::max(most, hit.blow.healingAmount);
    return double(most);
}
// Compares the healing of the comrade, who has no talent himself, so the difference comes from the
// healer.
double healsMore(const Seen& with, const Seen& without) {
    return 100 * (healed(with, comrade) / healed(without, comrade) - 1);
}
// Returns how much more often certain hits have a result.
Measure oftener(const Hits& which, const Hits& comes) {
    // The result is a difference in points, not a ratio: 25% with the talent and 10% without it
    // give 15.
    return [=](const Seen& with, const Seen& without) {
        return 100 * (Seen::share(with.hitsThat(which), comes) - Seen::share(without.hitsThat(which), comes));
    };
}
// Returns how often something happens for each use of a skill by the bearer.
Measure each(int skill, const std::function<double(const Seen&)>& count) {
    // Needs no comparison, so the second argument is ignored. An example: 60 events in 150 uses
    // give 40.
    return [=](const Seen& with, const Seen&) {
        return 100 * count(with) / double(std::ranges::count_if(with.uses, [=](const Seen::Use& use) {
                   return use.by == bearer && use.skill == skill;
               }));
    };
}
// Counts the changes of exactly this amount that a talent of the bearer caused for `who`. The
// talent is given as its line, without the level.
std::function<double(const Seen&)> gains(int talent, int property, long long change, BattlePosition who) {
    return [=](const Seen& seen) {
        return double(std::ranges::count_if(seen.gains, [=](const Seen::Gain& gain) {
            return gain.by == bearer && gain.talent == talent && gain.property == property && gain.change == change &&
                   gain.on == who;
        }));
    };
}
// Returns the largest share of the full health that the talent restores at once.
Measure recovers(int talent) {
    // The largest value is taken, not the average, so a single full effect is enough.
    return [=](const Seen& with, const Seen&) {
        double most = 0;
        for (const Seen::Gain& gain : with.gains)
            if (gain.by == bearer && gain.talent == talent)
                most = std::max(most, double(gain.change) / double(with.full.at(gain.on)));
        return 100 * most;
    };
}
// Returns how many of the bearer's hits add a buff.
Measure lays(int buff) {
    // Attempts on immune targets count too, as the chance applies to the attempt. Counterattacks
    // are not among the hits.
    return [=](const Seen& with, const Seen&) {
        return 100 *
               double(std::ranges::count_if(
                   with.laid, [=](const Seen::Laid& one) { return one.by == bearer && one.buff == buff; })) /
               double(with.hitsThat(by(bearer)).size());
    };
}

struct TalentWords {
    // The id of the talent line, by which the test finds the row.
    int line;
    Measure shows;
    double times = 1;   // Multiplies the number in the description.
    double within = 5;  // The accepted difference.
};
const TalentWords talentPromises[] = {
    {1001, stronger(by(bearer))},
    {1002,
     [](const Seen& with, const Seen& without) {
         // More than the maximum health must grow: the bearer must also receive more from the same
         // healer than the comrade does.
         EXPECT_GT(healed(with, bearer), healed(with, comrade));
         return 100 * (double(with.full.at(bearer)) / double(without.full.at(bearer)) - 1);
     }},
    {1003, each(blades, gains(1003, Anger, 1, comrade))},
    {1004, stronger(both(by(bearer), [](const Seen::SeenHit& hit) { return hit.on.cellNumber <= 3; }))},
    {1005, stronger(both(by(bearer), [](const Seen::SeenHit& hit) { return hit.on.cellNumber > 3; }))},
    {1006,
     [](const Seen& with, const Seen&) {
         // Relates the health that the bearer gained to the damage that he dealt.
         double taken = 0, gained = 0;
         for (const Seen::SeenHit& hit : with.hitsThat(by(bearer))) taken += double(hit.blow.damage);
         for (const Seen::Gain& gain : with.gains) gained += gain.by == bearer ? double(gain.change) : 0;
         return 100 * gained / taken;
     }},
    {1007,
     [](const Seen& with, const Seen&) {
         // Each time the talent shows, it adds one more use of the skill. These extra uses are
         // subtracted to get the chances it had: 130 uses with 30 extra ones give 30 of 100.
         const double all = double(std::ranges::count_if(
                          with.uses, [](const Seen::Use&use) { return use.by == bearer && use.skill == blades; })),
                      more = double(std::ranges::count(with.talents, std::pair(bearer, 1007)));
         return 100 * more / (all - more);
     }},
    {1008, stronger(both(by(bearer), isSpell))},
    {1009, oftener(by(bearer), [](const Seen::SeenHit& hit) { return hit.blow.isCritical; })},
    {1010, stronger(both(on(bearer), std::not_fn(isSpell))), -1},
    {1011, stronger(both(on(bearer), isSpell)), -1},
    {1012, stronger(on(bearer)), -1},
    {1013,
     // Counterattacks answer rage attacks, too. Hits that may stun the bearer do not count.
     [](const Seen& with, const Seen&) {
         double hits = 0, answers = 0;
         for (std::size_t i = 0; i < with.uses.size(); ++i) {
             const Seen::Use& use = with.uses[i];
             if (use.skill != spells || use.by.sideNumber == 1 || !use.enemies.contains(bearer)) continue;
             if (use.theirs.at(bearer).empty()) ++hits;
             // The counterattacks that answer a skill follow it directly in the list, so the run
             // of them is read up to the first other skill.
             for (std::size_t next = i + 1; next < with.uses.size() && with.uses[next].skill == counterattack; ++next)
                 answers += with.uses[next].by == bearer;
         }
         return 100 * answers / hits;
     }},
    {1014, stronger(on(comrade)), -2},
    {1015, healsMore},
    {1016, recovers(1016)},
    {1017,
     [](const Seen& with, const Seen&) {
         double all = 0, immune = 0;
         for (const Seen::Laid& one : with.laid)
             if (one.on == bearer && (one.buff == Stunned || one.buff == Frozen)) ++all, immune += one.immune;
         return 100 * immune / all;
     }},
    {1018, stronger(by(comrade)), 3},
    {1019, each(spells, gains(1019, Anger, 2, bearer))},
    {1020,
     [](const Seen& with, const Seen&) {
         // A target without rage has none to lose, so the chance is measured by the hits that
         // leave it some.
         const auto angry =
             with.hitsThat(both(by(bearer), [](const Seen::SeenHit& hit) { return hit.blow.rageAfter > 0; }));
         return 100 *
                double(std::ranges::count_if(with.gains,
                                             [](const Seen::Gain& gain) {
                                                 return gain.by == bearer && gain.property == Anger &&
                                                        gain.change == -1 && gain.on.sideNumber == 2;
                                             })) /
                double(angry.size());
     }},
    {1021, stronger(on(bearer)), -1},
    {1022, lays(Burning)},
    {1023, lays(Poisoned)},
    {1024, lays(Frozen)},
    {1025, lays(Stunned)},
    {1026, oftener(on(bearer), [](const Seen::SeenHit& hit) { return hit.blow.isDodged; })},
    {1027, stronger(both(by(bearer), [](const Seen::SeenHit& hit) { return hit.round == 1; }))},
    {1028, oftener(on(bearer), [](const Seen::SeenHit& hit) { return hit.blow.isDodged; }), 1 - begins},
    {1029, healsMore},
    {1030, recovers(1030)},
    {1031, stronger(on(comrade)), -3},
    {1032,
     oftener(both(on(weak), [](const Seen::SeenHit& hit) { return hit.fatal; }),
             [](const Seen::SeenHit& hit) { return hit.blow.healthAfter > 0; }),
     1, 12},
};

}  // namespace

TEST(SkillDescriptions, EffectsOfSkillsMatchTheirDescriptions) {
    const TestGame game;
    for (const Json& row : table("data_battleskill_battleskill").rows()) {
        std::string words = row["desc"].toString();
        SCOPED_TRACE(row["id"].toString() + " " + words);
        // Plays all battles for this skill, before any phrase is looked at.
        const SkillWords skill(row["id"].toInt());
        // Without a use of the skill most checks would pass or fail for no reason. This ends the
        // whole test, so later rows are not checked then.
        ASSERT_FALSE(skill.uses.empty());
        // Applies to the whole description: if a chance is mentioned anywhere, every buff in it is
        // checked as uncertain.
        const bool perhaps = words.find("有几率") != words.npos;
        // An example: 对敌方单体造成120%攻击伤害 first loses 敌方单体, then the damage phrase with 120 as its
        // number. What remains is 对, which `colour` lists, so the result is empty.
        for (const auto& [pattern, shows] : skillPromises) {
            std::smatch found;
            if (!std::regex_search(words, found, std::regex(pattern))) continue;
            shows(skill, found.size() > 1 ? std::stoi(found[1]) : 0, perhaps);
            // `found` points into `words`, so the new text is put together first and `found` must
            // not be used afterwards.
            words = found.prefix().str() + found.suffix().str();
        }
        EXPECT_EQ(without(words, colour), "") << "Add a check for this phrase to skillPromises.";
    }
}

TEST_F(TalentDescriptions, EffectsOfTalentsMatchTheirDescriptions) {
    // Fought once and compared with every talent.
    const Seen without = withTalent(player, 0);
    for (const Json& line : table("data_shentong_shentong").rows()) {
        // Tests the last talent of the line, whose id also carries the level that `withTalent`
        // uses.
        const Json best = line["arr_talent"][int(line["arr_talent"].listSize()) - 1];
        const std::string words = table("data_talent_talent").find(best)["type"].toString();
        SCOPED_TRACE(best.toString() + " " + words);
        const auto promise = std::ranges::find(talentPromises, line["id"].toInt(), &TalentWords::line);
        ASSERT_NE(promise, std::end(talentPromises)) << "Add a check for this talent to talentPromises.";
        const Seen with = withTalent(player, best.toInt());
        EXPECT_NEAR(promise->shows(with, without), promise->times * percentFromText(words), promise->within);
    }
}
