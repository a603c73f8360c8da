/*
 * Plays out a battle between two line-ups by chance and tells it as JSON text. A Ring turns the
 * line-ups into Soldiers, and tell() leads them through the rounds: a turn first settles the
 * soldier's burdens, then action() picks a skill and targets and calls blow() or healing(), which
 * change the soldiers and return the text for it. All draws come from one generator seeded by the
 * fight, so adding or reordering a draw changes everything after it. The functions below the class
 * build line-ups, repeat fights until the outcome suits, and wrap a record into a reply.
 */
#include "standin/Fight.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "standin/Account.h"
#include "standin/Design.h"

namespace {

// A buff that a soldier carries. The rounds go down at the start of each of his turns, and below 0
// it is removed: one given for 2 rounds acts on two turns and ends on the third.
struct Burden {
    int buff, rounds;
};

// One card's state during the fight. Side 1 is the own one and 2 the enemies, so 3 - side is the
// opposite one. Life stays between 0 and full because each change is capped where it is made.
struct Soldier {
    int side, place, card, cls;
    long long life, full;
    int attack, anger;
    int skill, rage, group, partner;
    std::vector<Burden> burdens;

    // Two members without braces, to be placed inside a larger object.
    std::string spot() const { return fmt::format(R"("s":{},"p":{})", side, place); }
    bool has(int effect) const {
        return std::ranges::any_of(burdens, [&](const Burden& b) {
            return design("data_buff_buff").find(b.buff)["effect"].toInt() == effect;
        });
    }
};

// Enemies are told in full in tables of their own.
Value cardOf(int id) {
    const Value listed = design("data_card_card").find(id);
    // A card whose table is "card_3" is read from data_card_3_card; with "0" or nothing the listed
    // row itself is used.
    const std::string part = listed["table"].toString("0");
    return part == "0" ? listed : design("data_" + part + "_card").find(id);
}

// What is true of a card in a class; the last one told serves all above it.
Value ofClass(const Value& card, std::string_view column, int cls) {
    // With three entries, class 4 reads entry 2.
    return card[column][std::min(cls, int(card[column].size()) - 1)];
}

class Ring {
public:
    // The own side is enlisted first and therefore also acts first in each round. Nobody joins
    // later, so pointers into all_ hold for the whole fight.
    explicit Ring(const Fight& battle) : battle_(battle), chance_(battle.seed) {
        enlist(1, battle.own);
        enlist(2, battle.enemies);
    }

    Fought tell() {
        // Has to come before the first turn, since it tells life and anger as they are at the
        // start.
        steps_.push_back(fmt::format(R"({{"f1":[{}],"f2":[{}]}})", lineUp(1), lineUp(2)));
        // Both sides are checked again before each turn, because one may fall in the middle of a
        // round.
        for (round_ = 1; round_ <= battle_.rounds && alive(1) && alive(2); ++round_)
            for (Soldier& soldier : all_)
                if (soldier.life > 0 && alive(1) && alive(2)) turn(soldier);
        // When all 30 rounds are used up, round_ stands at 31.
        const int last = std::min(round_, battle_.rounds);
        // If time runs out the enemies are still alive, which counts as a defeat.
        const bool won = alive(1) && !alive(2);
        steps_.push_back(fmt::format(R"({{"n":{},"t":9,"win":{}}})", last, int(won)));
        return {
            .record =
                fmt::format(R"({{"d":[{}],"f1":{{{}}},"f2":{{{}}}}})", fmt::join(steps_, ","), lives(1), lives(2)),
            .won = won,
            .rounds = last,
            .fallen = int(std::ranges::count_if(all_, [](const Soldier& s) { return s.side == 1 && s.life <= 0; }))};
    }

private:
    // Both ends are included.
    int any(int least, int most) { return std::uniform_int_distribution<int>(least, most)(chance_); }
    bool one(int in) { return any(1, in) == 1; }

    void enlist(int side, const std::vector<Warrior>& warriors) {
        for (int place = 1; place <= int(warriors.size()); ++place) {
            const auto [id, asked] = warriors[std::size_t(place) - 1];
            if (id == 0) continue;
            const int cls = asked != Warrior::usual ? asked : side == 1 ? 4 : 0;
            const Value card = cardOf(id);
            // A base of 600 gives 1680 to 2160. Multiplying before dividing keeps the tenths.
            const long long life = card["base"][0].toLong(600) * any(28, 36) / 10;
            // Anger starts below the 4 that a rage needs. Enemies get no group skill, and 0 stands
            // for none.
            all_.push_back({.side = side,
                            .place = place,
                            .card = id,
                            .cls = cls,
                            .life = life,
                            .full = life,
                            .attack = std::max(20, card["base"][1].toInt(80)),
                            .anger = any(0, 3),
                            .skill = ofClass(card, "skill", cls).toInt(),
                            .rage = ofClass(card, "angerSkill", cls).toInt(),
                            .group = side == 1 ? ofClass(card, "groupSkill", cls).toInt() : 0,
                            .partner = side == 1 && card.has("groupNeed") ? card["groupNeed"][0].toInt() : 0,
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
        // After an erase the next burden has moved to index i, so i grows only if nothing was
        // removed. A soldier killed by one burden is spared the rest.
        for (std::size_t i = 0; i < soldier.burdens.size() && soldier.life > 0;) {
            Burden& burden = soldier.burdens[i];
            const bool ends = --burden.rounds < 0;
            tick(soldier, burden.buff, !ends);
            ends ? void(soldier.burdens.erase(soldier.burdens.begin() + std::ptrdiff_t(i))) : void(++i);
        }
        // Checked after the burdens were settled: a holding effect in its last round still costs
        // this turn, and one removed just now does not.
        if (soldier.life <= 0 || soldier.has(6) || soldier.has(8) || !alive(3 - soldier.side)) return;
        steps_.push_back(fmt::format(R"({{"n":{},"t":3,{}}})", round_, action(soldier, 0)));
    }

    // Settles one burden. When it ends, `acts` is false and the step is told without any change to
    // the soldier.
    void tick(Soldier& soldier, int buff, bool acts) {
        const int effect = design("data_buff_buff").find(buff)["effect"].toInt();
        const bool hurts = effect == 4 || effect == 5 || effect == 16 || effect == 17, heals = effect == 3;
        long long change = 0;
        // With a full life of 1800 this takes 60 to 150, and the healing below gives up to 120.
        if (acts && hurts) change = -std::min(soldier.life, soldier.full / any(12, 30));
        if (acts && heals) change = std::min(soldier.full - soldier.life, soldier.full / 15);
        soldier.life += change;
        std::string keys = "21", values = std::to_string(change);
        // Effect 16 takes anger as well as life; keys and values must grow together, as they are
        // matched by position.
        if (acts && effect == 16 && soldier.anger > 0) {
            --soldier.anger;
            keys += ",79";
            values += ",-1";
        }
        steps_.push_back(fmt::format(R"({{"n":{},"t":4,{},"b":{},"eff":{},"k":[{}],"v":[{}],"l":{}}})", round_,
                                     soldier.spot(), buff, acts ? 1 : 0, hurts || heals ? keys : "",
                                     hurts || heals ? values : "", soldier.life));
    }

    // Up to `most` living soldiers of a side in random order. The first one matters: action()
    // gives him the buff and the chance to strike back.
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
        // Talents come before the check for rage, since the anger they bring may be what sets it
        // off. At greater depth there are none, so a talent's own skill cannot start another.
        std::vector<std::string> talents;
        if (depth == 0 && one(9)) talents.push_back(talent(actor, depth));

        const bool raging = depth == 0 && actor.anger >= 4;
        // The group skill needs a rage, a coin toss and a living soldier with the partner's card.
        const bool together = raging && actor.group && one(2) && std::ranges::any_of(all_, [&](const Soldier& s) {
                                  return s.card == actor.partner && s.life > 0;
                              });
        const int skill = depth > 0 ? 99 : together ? actor.group : raging ? actor.rage : actor.skill;
        const bool heals = design("data_battleskill_battleskill").find(skill)["beEffect"].toString() == "hit_heal";
        // A rage uses up all anger; any other action adds 1, answers included.
        actor.anger = raging ? 0 : actor.anger + 1;

        // An answer goes to whoever struck. Otherwise healing looks among the actor's own side,
        // himself included, and a rage reaches 2 to 6 soldiers instead of one.
        const std::vector<Soldier*> targets =
            at ? std::vector{at} : pick(heals ? actor.side : 3 - actor.side, raging ? any(2, 6) : 1);
        std::vector<std::string> blows, angers;
        for (Soldier* target : targets) {
            blows.push_back(heals ? healing(actor, *target) : blow(actor, *target, raging ? 1.5 : 1));
            if (raging && !heals && target->life > 0 && one(5)) {
                // Someone without anger cannot lose any, so he gains 1.
                const int change = target->anger > 0 && one(2) ? -1 : 1;
                target->anger += change;
                angers.push_back(fmt::format(R"({{{},"a":{}}})", target->spot(), change));
            }
        }

        std::string more;
        if (!targets.empty() && targets[0]->life > 0 && one(raging ? 2 : 8))
            more += fmt::format(R"(,"buff":[{}])", buff(*targets[0], heals));
        // The first target may strike back through a nested action. Depth 2 gets no answer, which
        // ends the recursion. The buff was given above, so an effect 6 from it already prevents
        // the answer.
        if (!heals && depth < 2 && !targets.empty() && targets[0]->life > 0 && !targets[0]->has(6) && actor.life > 0 &&
            one(7))
            more += fmt::format(R"(,"fb":[{{{}}}])", action(*targets[0], depth + 1, &actor));
        if (!angers.empty()) more += fmt::format(R"(,"ta":[{}])", fmt::join(angers, ","));
        if (!talents.empty()) more += fmt::format(R"(,"tal":[{}])", fmt::join(talents, ","));
        return fmt::format(R"({},"skill":{},"a":0,"tr":[{}]{})", actor.spot(), skill, fmt::join(blows, ","), more);
    }

    std::string blow(Soldier& actor, Soldier& target, double force) {
        // A dodge rules out the other three, and they are then not drawn at all.
        const bool dodges = one(12), critical = !dodges && one(6), blocks = !dodges && one(9),
                   shrugs = !dodges && one(40);
        long long damage = 0;
        if (!dodges && !shrugs) {
            // Attack 80 with force 1, a draw of 100 and a block gives 40, told as 41 after the
            // next step. The fight's strength favours the own side alone.
            damage = (long long)(actor.attack * force * any(80, 130) / 100.0 * (critical ? 1.8 : 1) *
                                 (blocks ? 0.5 : 1) * (actor.side == 1 ? battle_.strength : 1));
            // The added 1 makes every blow that lands cost something, and the cap keeps life from
            // going below 0.
            damage = std::min(damage + 1, target.life);
        }
        target.life -= damage;
        if (damage > 0) ++target.anger;
        std::vector<int> marks;
        if (dodges) marks.push_back(1);
        if (critical) marks.push_back(2);
        if (blocks) marks.push_back(3);
        // Goes into the told text alone; the target keeps his place here.
        const bool thrown = one(30);
        return fmt::format(R"({{{},"l":{},"a":{},"d":{},"h":0,"cnt":{},"st":[{}],"sa":{},"im":{},"ms":{},"mp":{}}})",
                           target.spot(), target.life, target.anger, damage, one(4) ? any(2, 4) : 1,
                           fmt::join(marks, ","), actor.anger, shrugs ? any(1, 2) : 0, thrown ? target.side : 0,
                           thrown ? any(1, 6) : 0);
    }

    std::string healing(Soldier& actor, Soldier& target) {
        // Attack 100 heals 120, or just what is missing if that is less.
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
        // One in eight is told as warded off and leaves no burden.
        if (one(8)) return fmt::format(R"({{{},"b":{},"replaceId":0,"isMian":1}})", target.spot(), id);
        // The same buff is replaced rather than stacked, so a soldier has at most one burden of
        // each id.
        const auto before = std::ranges::find(target.burdens, id, &Burden::buff);
        const int replaced = before == target.burdens.end() ? 0 : id;
        if (replaced) target.burdens.erase(before);
        target.burdens.push_back({id, any(1, 2)});
        return fmt::format(R"({{{},"b":{},"replaceId":{},"isMian":0}})", target.spot(), id, replaced);
    }

    // One that shows itself before the skill.
    std::string talent(Soldier& actor, int depth) {
        // Read from the table once, at the first talent. The pick below needs at least one such
        // row.
        static const std::vector<int> early = [] {
            std::vector<int> ids;
            for (const Value& row : design("data_talent_talent").rows())
                if (row["show"].toInt() == 1) ids.push_back(row["id"].toInt());
            return ids;
        }();
        std::string changes, skills;
        // Half of the talents heal a twentieth of full life, the others add 1 anger.
        if (one(2)) {
            const long long gain = std::min(actor.full - actor.life, actor.full / 20);
            actor.life += gain;
            changes = fmt::format(R"({{{},"idx":21,"val":{},"l":0}})", actor.spot(), gain);
        } else {
            ++actor.anger;
            changes = fmt::format(R"({{{0},"idx":79,"val":1,"l":0}},{{{0},"idx":32,"val":30,"l":0}})", actor.spot());
        }
        // This skill runs at once, so its blows have already changed life and anger when the main
        // action goes on.
        if (one(4)) skills = fmt::format("{{{}}}", action(actor, depth + 1));
        return fmt::format(R"({{{},"sid":{},"prop":[{}],"skill":[{}]}})", actor.spot(),
                           early[std::size_t(any(0, int(early.size()) - 1))], changes, skills);
    }

    // Held by reference, so the fight has to outlive the Ring.
    const Fight& battle_;
    std::mt19937 chance_;
    std::vector<Soldier> all_;
    std::vector<std::string> steps_;
    int round_ = 0;
};

}  // namespace

Fought fought(const Fight& fight) {
    return Ring(fight).tell();
}

// Repeats the fight with new seeds until it fits. After 60 further tries the last result is
// returned even if it does not.
Fought fought(Fight fight, const std::function<bool(const Fought&)>& fits) {
    const Fight asked = fight;
    Fought result = fought(fight);
    for (int tries = 1; !fits(result) && tries <= 60; ++tries) {
        // Tries 1 and 2 multiply and divide by 1.3, tries 3 and 4 by 1.69, each from the strength
        // first asked for.
        const double more = std::pow(1.3, (tries + 1) / 2);  // by turns stronger and weaker
        fight.strength = tries % 2 ? asked.strength * more : asked.strength / more;
        ++fight.seed;
        result = fought(fight);
    }
    return result;
}

std::vector<Warrior> warriorsOf(const Account& account) {
    std::vector<Warrior> own(6, 0);
    for (const Value& hero : account.list(BAG_TYPE::xiake)) {
        // The cell decides the place, with pos as its fallback. Heroes without a pos stay out, and
        // of two on one place the later one stands.
        const int place = hero["pos"].toInt() > 0 ? hero["cell"].toInt(hero["pos"].toInt()) : 0;
        if (place > 0 && place <= 6) own[std::size_t(place) - 1] = {hero["resId"].toInt(), hero["cls"].toInt()};
    }
    return own;
}

Fought foughtBy(Account& own, Account& other) {
    constexpr int mostRounds = 7;
    // The higher attack decides who should win, and a tie goes to the own side. The fight is then
    // repeated until it agrees and is short enough.
    const bool wins = own["attack"].toLong() >= other["attack"].toLong();
    return fought({.seed = unsigned(seconds()), .own = warriorsOf(own), .enemies = warriorsOf(other)},
                  [wins](const Fought& way) { return way.won == wins && way.rounds <= mostRounds; });
}

std::vector<Warrior> enemiesOf(int stage) {
    const Value row = design("data_battle_battle").find(stage);
    // Stage 130105 gives 3.
    const int province = stage / 10000 % 10;  // enemies are numbered by it
    const auto looksSo = [&](const Value& card) { return card["arr_icon"][0].toString() == row["icon"].toString(); };
    const int master = design("data_card_card").first(looksSo)["id"].toInt();
    std::vector<int> others;
    // Type 1 in province 3 admits cards of up to 2 stars.
    for (const Value& card : design(fmt::format("data_card_{}_card", province)).rows())
        if (card["star"][0].toInt() <= row["type"].toInt() + province / 2) others.push_back(card["id"].toInt());
    std::vector<Warrior> enemies(6, 0);
    enemies[1] = master;
    // Indices in the order they are filled. Index 1 is missing because the master stands there.
    static constexpr int around[] = {3, 5, 0, 2, 4};
    // Stage 130105 of type 1 has 1 + 2 + 1 = 4 people around the master. They are taken in a row
    // from an offset given by the stage, so the same stage has the same enemies.
    const int count = std::min(1 + stage % 100 / 2 + row["type"].toInt(), 5);
    for (int i = 0; i < count && !others.empty(); ++i)
        enemies[std::size_t(around[i])] = others[std::size_t(stage + i) % others.size()];
    return enemies;
}

std::string battleReply(const Fight& fight, const std::string& more) {
    return battleReply(fought(fight), more);
}

std::string battleReply(const Fought& fought, const std::string& more) {
    // `more` follows a comma, so it must hold at least one member, without outer braces.
    return fmt::format(R"({{"0":"","1":[],"2":[{}],{}}})", fought.record, more);
}
