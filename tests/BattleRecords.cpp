/*
 * Makes up a battle and writes it as a JSON record while it is being fought. Fight enlists both
 * sides, then lets the living soldiers take turns round by round; each turn first ticks the
 * burdens and then performs an action, which may contain talents, blows, buffs and nested answers.
 * These helpers change the soldiers at once and return or append the text that describes the
 * change, so the order of calls is also the order of the story. All randomness comes from one
 * generator seeded by the battle, which makes a record repeatable.
 */
#include "tests/BattleRecords.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <random>

#include "data/HeroCard.h"
#include "data/Tables.h"

namespace {

// A buff on a soldier, counted down at the start of its owner's turns. With rounds at 1 it acts on
// the next turn (1 becomes 0) and ends on the one after (0 becomes -1).
struct Burden {
    int buff, rounds;
};

// The fallen stay in the list with a life of 0, so code that looks for fighters must check life.
// `full` is the life at the start and the upper limit for healing.
struct Soldier {
    int side, place, card, cls;
    long long life, full;
    int attack, anger;
    int skill, rage, group, partner;
    std::vector<Burden> burdens;

    // Has no braces of its own, because callers place it inside a larger object.
    std::string spot() const { return fmt::format(R"("s":{},"p":{})", side, place); }
    bool has(int effect) const {
        return std::ranges::any_of(
            burdens, [&](const Burden& b) { return table("data_buff_buff").find(b.buff)["effect"].toInt() == effect; });
    }
};

class Fight {
public:
    // The own side is enlisted first, which fixes both the order of the random draws and the order
    // of turns within a round.
    explicit Fight(const MadeBattle& battle) : battle_(battle), chance_(battle.seed) {
        enlist(1, battle.own);
        enlist(2, battle.enemies);
    }

    // Call it once per Fight: it uses up the soldiers and appends to steps_.
    std::string tell() {
        steps_.push_back(fmt::format(R"({{"f1":[{}],"f2":[{}]}})", lineUp(1), lineUp(2)));
        for (round_ = 1; round_ <= battle_.rounds && alive(1) && alive(2); ++round_)
            for (Soldier& soldier : all_)
                if (soldier.life > 0 && alive(1) && alive(2)) turn(soldier);
        // A fight through all 30 rounds leaves round_ at 31, which is cut back to 30 here.
        const int last = std::min(round_, battle_.rounds);
        steps_.push_back(fmt::format(R"({{"n":{},"t":9,"win":{}}})", last, alive(1) && !alive(2) ? 1 : 0));
        return fmt::format(R"({{"d":[{}],"f1":{{{}}},"f2":{{{}}}}})", fmt::join(steps_, ","), lives(1), lives(2));
    }

private:
    // Both ends are included. Each call advances chance_, so adding, removing or moving one
    // changes what follows for the same seed.
    int any(int least, int most) { return std::uniform_int_distribution<int>(least, most)(chance_); }
    bool one(int in) { return any(1, in) == 1; }

    void enlist(int side, const std::vector<int>& cards) {
        for (int place = 1; place <= int(cards.size()); ++place) {
            const int id = cards[std::size_t(place) - 1];
            // An empty place is skipped but still counted, so {0, 107} puts the card at place 2.
            if (id == 0) continue;
            const int cls = side == 1 ? 4 : 0;
            const HeroCard card(id, cls);
            // A base of 1000 and a draw of 30 give 3000. Multiplying before dividing keeps the
            // tenths.
            const long long life = card["base"][0].toLong(600) * any(28, 36) / 10;
            all_.push_back({.side = side,
                            .place = place,
                            .card = id,
                            .cls = cls,
                            .life = life,
                            .full = life,
                            .attack = std::max(20, card["base"][1].toInt(80)),
                            .anger = any(0, 3),
                            .skill = card.ofClass("skill").toInt(),
                            .rage = card.ofClass("angerSkill").toInt(),
                            .group = side == 1 ? card.ofClass("groupSkill").toInt() : 0,
                            .partner = side == 1 && card.row().has("groupNeed") ? card["groupNeed"][0].toInt() : 0,
                            .burdens = {}});
        }
    }

    bool alive(int side) const {
        return std::ranges::any_of(all_, [&](const Soldier& s) { return s.side == side && s.life > 0; });
    }

    std::string lineUp(int side) const {
        std::vector<std::string> cards;
        for (const Soldier& s : all_)
            if (s.side == side)
                cards.push_back(
                    fmt::format(R"({{"id":{},"cls":{},"pos":{},"life":{},"initLife":{},"anger":{},"scale":{}}})",
                                s.card, s.cls, s.place, s.life, s.full, s.anger, side == 2 ? battle_.large : 1));
        return fmt::format("{}", fmt::join(cards, ","));
    }

    std::string lives(int side) const {
        std::vector<std::string> lives;
        for (const Soldier& s : all_)
            if (s.side == side) lives.push_back(fmt::format(R"("{}":{})", s.place, s.life));
        return fmt::format("{}", fmt::join(lives, ","));
    }

    void turn(Soldier& soldier) {
        // The index moves on only when nothing was erased, since erasing shifts the next burden
        // into the current position. The loop stops as soon as a tick kills the soldier.
        for (std::size_t i = 0; i < soldier.burdens.size() && soldier.life > 0;) {
            Burden& burden = soldier.burdens[i];
            const bool ends = --burden.rounds < 0;
            tick(soldier, burden.buff, !ends);
            ends ? void(soldier.burdens.erase(soldier.burdens.begin() + std::ptrdiff_t(i))) : void(++i);
        }
        // Checked after the ticks, so a burden that has just ended no longer holds its owner back,
        // while one still running costs the action but keeps its tick in the record.
        if (soldier.life <= 0 || soldier.has(6) || soldier.has(8) || !alive(3 - soldier.side)) return;
        steps_.push_back(fmt::format(R"({{"n":{},"t":3,{}}})", round_, action(soldier, 0)));
    }

    void tick(Soldier& soldier, int buff, bool acts) {
        const int effect = table("data_buff_buff").find(buff)["effect"].toInt();
        const bool hurts = effect == 4 || effect == 5 || effect == 16 || effect == 17, heals = effect == 3;
        long long change = 0;
        // Limited to the remaining life, so life cannot go below 0: with 1200 full and a draw of
        // 12 the loss is 100, but only 60 if 60 are left.
        if (acts && hurts) change = -std::min(soldier.life, soldier.full / any(12, 30));
        if (acts && heals) change = std::min(soldier.full - soldier.life, soldier.full / 15);
        soldier.life += change;
        // Two parallel lists: 21 goes with the change of life, 79 with the change of anger.
        std::string keys = "21", values = std::to_string(change);
        if (acts && effect == 16 && soldier.anger > 0) {
            --soldier.anger;
            keys += ",79";
            values += ",-1";
        }
        steps_.push_back(fmt::format(R"({{"n":{},"t":4,{},"b":{},"eff":{},"k":[{}],"v":[{}],"l":{}}})", round_,
                                     soldier.spot(), buff, acts ? 1 : 0, hurts || heals ? keys : "",
                                     hurts || heals ? values : "", soldier.life));
    }

    // Returns up to `most` different living soldiers in random order. The pointers lead into all_,
    // which must therefore not grow once the constructor has finished.
    std::vector<Soldier*> pick(int side, int most) {
        std::vector<Soldier*> found;
        for (Soldier& s : all_)
            if (s.side == side && s.life > 0) found.push_back(&s);
        std::ranges::shuffle(found, chance_);
        if (int(found.size()) > most) found.resize(std::size_t(most));
        return found;
    }

    // All but its number and kind. `depth` is how many it answers to, `at` whom.
    std::string action(Soldier& actor, int depth, Soldier* at = nullptr) {
        std::vector<std::string> talents;
        // Only at depth 0, so an action shown by a talent cannot start another talent. It comes
        // before anger is read: a talent that lifts anger from 3 to 4 makes this very action a
        // raging one.
        if (depth == 0 && one(9)) talents.push_back(talent(actor, depth));

        const bool raging = depth == 0 && actor.anger >= 4;
        // Only the own side gets a group skill in enlist. The partner's card must also be alive.
        const bool together = raging && actor.group && one(2) && std::ranges::any_of(all_, [&](const Soldier& s) {
                                  return s.card == actor.partner && s.life > 0;
                              });
        // Nested actions use 99; otherwise a joint skill goes before the rage skill, and that
        // before the normal one.
        const int skill = depth > 0 ? 99 : together ? actor.group : raging ? actor.rage : actor.skill;
        const bool heals = table("data_battleskill_battleskill").find(skill)["beEffect"].toString() == "hit_heal";
        // Must happen before the blows, because each of them states the actor's anger after the
        // action.
        actor.anger = raging ? 0 : actor.anger + 1;

        const std::vector<Soldier*> targets =
            at ? std::vector{at} : pick(heals ? actor.side : 3 - actor.side, raging ? any(2, 6) : 1);
        std::vector<std::string> blows, angers;
        for (Soldier* target : targets) {
            blows.push_back(heals ? healing(actor, *target) : blow(actor, *target, raging ? 1.5 : 1));
            if (raging && !heals && target->life > 0 && one(5)) {
                // Anger of 0 can only rise here, which keeps it from becoming negative.
                const int change = target->anger > 0 && one(2) ? -1 : 1;
                target->anger += change;
                angers.push_back(fmt::format(R"({{{},"a":{}}})", target->spot(), change));
            }
        }

        std::string more;
        if (!targets.empty() && targets[0]->life > 0 && one(raging ? 2 : 8))
            more += fmt::format(R"(,"buff":[{}])", buff(*targets[0], heals));
        // The first target may strike back, and be answered once more: depths 0, 1 and 2, where
        // the last gets no reply. Without this limit the recursion would end only by chance. The
        // actor becomes the sole target.
        if (!heals && depth < 2 && !targets.empty() && targets[0]->life > 0 && !targets[0]->has(6) && actor.life > 0 &&
            one(7))
            more += fmt::format(R"(,"fb":[{{{}}}])", action(*targets[0], depth + 1, &actor));
        if (!angers.empty()) more += fmt::format(R"(,"ta":[{}])", fmt::join(angers, ","));
        if (!talents.empty()) more += fmt::format(R"(,"tal":[{}])", fmt::join(talents, ","));
        return fmt::format(R"({},"skill":{},"a":0,"tr":[{}]{})", actor.spot(), skill, fmt::join(blows, ","), more);
    }

    std::string blow(Soldier& actor, Soldier& target, double force) {
        // A dodge excludes the other three, while a critical blow can also be blocked.
        const bool dodges = one(12), critical = !dodges && one(6), blocks = !dodges && one(9),
                   shrugs = !dodges && one(40);
        long long damage = 0;
        if (!dodges && !shrugs) {
            // Attack 100, force 1.5 and a draw of 100 make 150, halved to 75 by a block, then 76
            // with the added 1. That 1 lets a landed blow always hurt, and the limit makes the
            // damage equal the life really lost.
            damage = (long long)(actor.attack * force * any(80, 130) / 100.0 * (critical ? 1.8 : 1) *
                                 (blocks ? 0.5 : 1) * (actor.side == 1 ? battle_.strength : 1));
            damage = std::min(damage + 1, target.life);
        }
        target.life -= damage;
        if (damage > 0) ++target.anger;
        std::vector<int> marks;
        if (dodges) marks.push_back(1);
        if (critical) marks.push_back(2);
        if (blocks) marks.push_back(3);
        const bool thrown = one(30);
        return fmt::format(R"({{{},"l":{},"a":{},"d":{},"h":0,"cnt":{},"st":[{}],"sa":{},"im":{},"ms":{},"mp":{}}})",
                           target.spot(), target.life, target.anger, damage, one(4) ? any(2, 4) : 1,
                           fmt::join(marks, ","), actor.anger, shrugs ? any(1, 2) : 0, thrown ? target.side : 0,
                           thrown ? any(1, 6) : 0);
    }

    std::string healing(Soldier& actor, Soldier& target) {
        // Limited to the missing life, so a target at full life is still listed, with a gain of 0.
        const long long gain = std::min(target.full - target.life, (long long)(actor.attack * 1.2));
        target.life += gain;
        return fmt::format(R"({{{},"l":{},"a":{},"d":0,"h":{},"cnt":1,"st":[4],"sa":{},"im":0,"ms":0,"mp":0}})",
                           target.spot(), target.life, target.anger, gain, actor.anger);
    }

    std::string buff(Soldier& target, bool good) {
        static const std::vector<int> goods = {5, 9, 14, 16, 18, 19, 20},
                                      bads = {1, 2, 3, 4, 6, 7, 10, 11, 12, 13, 15, 17};
        const std::vector<int>& all = good ? goods : bads;
        const int id = all[std::size_t(any(0, int(all.size()) - 1))];
        // One in eight is only reported with isMian 1 and leaves the burdens untouched.
        if (one(8)) return fmt::format(R"({{{},"b":{},"replaceId":0,"isMian":1}})", target.spot(), id);
        const auto before = std::ranges::find(target.burdens, id, &Burden::buff);
        const int replaced = before == target.burdens.end() ? 0 : id;
        // The old one goes first, so a soldier carries each buff at most once and its rounds start
        // afresh.
        if (replaced) target.burdens.erase(before);
        target.burdens.push_back({id, any(1, 2)});
        return fmt::format(R"({{{},"b":{},"replaceId":{},"isMian":0}})", target.spot(), id, replaced);
    }

    // One that shows itself before the skill.
    std::string talent(Soldier& actor, int depth) {
        // Collected once, on first use, so the tables must be readable by then. At least one row
        // needs show 1, or there would be nothing to draw from.
        static const std::vector<int> early = [] {
            std::vector<int> ids;
            for (const Value& row : table("data_talent_talent").rows())
                if (row["show"].toInt() == 1) ids.push_back(row["id"].toInt());
            return ids;
        }();
        std::string changes, skills;
        if (one(2)) {
            const long long gain = std::min(actor.full - actor.life, actor.full / 20);
            actor.life += gain;
            changes = fmt::format(R"({{{},"idx":21,"val":{},"l":0}})", actor.spot(), gain);
        } else {
            ++actor.anger;
            // The anger under 79 is really raised; the 30 under 32 is only told and changes
            // nothing in this class.
            changes = fmt::format(R"({{{0},"idx":79,"val":1,"l":0}},{{{0},"idx":32,"val":30,"l":0}})", actor.spot());
        }
        if (one(4)) skills = fmt::format("{{{}}}", action(actor, depth + 1));
        return fmt::format(R"({{{},"sid":{},"prop":[{}],"skill":[{}]}})", actor.spot(),
                           early[std::size_t(any(0, int(early.size()) - 1))], changes, skills);
    }

    // Only a reference, so the battle must outlive the Fight.
    const MadeBattle& battle_;
    std::mt19937 chance_;
    std::vector<Soldier> all_;
    std::vector<std::string> steps_;
    int round_ = 0;
};

}  // namespace

std::string recordOf(const MadeBattle& battle) {
    return Fight(battle).tell();
}

// `more` follows a comma, so it must hold at least one member and no outer braces.
std::string battleReply(const MadeBattle& battle, const std::string& more) {
    return fmt::format(R"({{"0":"","1":[],"2":[{}],{}}})", recordOf(battle), more);
}
