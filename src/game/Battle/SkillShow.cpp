/*
 * Acts out one skill of a fight as its table rows describe, and lists beforehand the pictures that
 * the rows call for. The script is a tree: each step names a row, which starts effects, movements
 * or sounds and may schedule further steps. A counter of open steps and effects tells when the
 * script has run out. Effects can deal the blows on their way, and finish() deals those that are
 * left, sets the final life and anger, sends the cards home and reports back. Collecting walks the
 * same tree without any timing, so the two must agree on step kinds and picture names.
 */
#include "game/Battle/SkillShow.h"

#include <cmath>
#include <numbers>

#include "data/HeroCard.h"
#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Figure.h"
#include "engine/Particles.h"
#include "engine/Sound.h"
#include "game/Core/Device.h"

namespace {

const SomeRows someEffects{"data_effect_effect", {"effZorder", "particle"}};
const SomeRows someMoves{"data_card_move_card_move", {"animName"}};
const SomeRows someSkills{"data_battleskill_battleskill", {"rageSpriteName"}};

constexpr float high = BattleCard::height, wide = BattleCard::width;
constexpr double severalHits = 0.24;  // seconds over which they are spread
constexpr double meeting = 0.5;       // seconds that two heroes take to come together
constexpr double callSeconds = 1;     // that the name of a skill can be read
constexpr int acting = 200;           // how high those stand who do something; all others stand at 100
constexpr double windUp = 0.07;       // of the time that an attacker takes to his target:
constexpr float windUpLength = 16;    // he draws back first
constexpr double afterglow = 0.06;    // seconds until it gets light, unless the next one acts in the dark, too

double seconds(const Value& milliseconds) {
    return milliseconds.toDouble() / 1000;
}

// In degrees, 0 towards larger y and growing clockwise: straight along y, atan2 gives 90 and the
// result is 0; straight along x, it gives 0 and the result is 90.
float angle(Point from, Point to) {
    return 90 - std::atan2(to.y - from.y, to.x - from.x) * 180 / std::numbers::pi_v<float>;
}

// The picture of the particles that go with an effect; "": there are none.
std::string particleOf(const Value& effect) {
    const std::string name = effect["particle"].toString("0");
    return name == "0" || name.empty() ? "" : "effect/" + name;
}

// One skill under way. What it has started holds on to it, so it goes when all of that has ended or was dropped.
class SkillShow : public std::enable_shared_from_this<SkillShow> {
public:
    // The skill is copied but the field is only referred to, so the field must outlive the show.
    // landed_ gets one flag for each blow, at the same index.
    SkillShow(BattleField& field, const SkillBeat& skill, Scope::Handler done)
        : field_(field),
          skill_(skill),
          row_(table("data_battleskill_battleskill").find(skill.skill)),
          done_(std::move(done)),
          landed_(skill.blows.size()) {}

    // Counts all steps before running the first, plus one that play() itself holds, so the count
    // can't reach 0 inside the loop. With two steps it begins at 3 and the last close() gives up
    // the extra one. Without an actor there are no steps, the count goes from 1 to 0, and finish()
    // deals the blows at once.
    void play() {
        if (BattleCard* actor = field_.card(skill_.actor)) actor->setZ(acting);
        const Value steps = actorThere() ? told("arr_funcs") : Value();
        open_ = int(steps.size()) + 1;
        for (const Value& step : steps) run(step);
        close();
    }

private:
    // These are the numbers in the first column of a step. Flight to Combined, 1 to 5, also pick
    // the table in collectSteps, whose list has to keep the same order.
    enum Kind { End, Flight, Move, Pause, Rage, Combined };

    // Each has a simpler sister for weak phones.
    Value told(const std::string& column) const { return row_[isStrongDevice() ? column : column + "2"]; }

    bool actorThere() const {
        const BattleCard* actor = field_.card(skill_.actor);
        return actor && actor->alive();
    }

    // A step is a pair of kind and row id. Whoever calls this has already counted the step in
    // open_; it is given back only at the bottom, after the row has counted what it starts itself,
    // so a script with something to follow does not end in between. Once the show is over nothing
    // more is started, but the count is still kept. An unknown kind does nothing.
    void run(const Value& step) {
        const int id = step[1].toInt();
        if (!over_) switch (step[0].toInt()) {
                case End:
                    finish();
                    break;
                case Flight:
                    fly(table("data_effect_effect").find(id));
                    break;
                case Move:
                    move(table("data_card_move_card_move").find(id));
                    break;
                case Pause:
                    goOn(table("data_card_rotation_card_rotation").find(id));
                    break;
                case Rage:
                    rage(table("data_special_special").find(id));
                    break;
                case Combined:
                    combine(table("data_special_special").find(id));
                    break;
            }
        close();
    }

    // A script that never says that it ends does so with the last of its steps.
    void close() {
        if (--open_ == 0) finish();
    }

    // The first step can come later than the row says.
    void goOn(const Value& row, double later = 0, bool atOnce = false) {
        // All delays run from this call, not from the step before, and the shorter of the two
        // lists decides how many steps there are. Each step is counted before its timer is set, to
        // outlast the caller's own close(). Only the first is put off by `later`: delays of 200
        // and 900 ms with 0.5 s more give 0.7 s and 0.9 s.
        const Value steps = row["arr_funcs"], delays = row["arr_funcDelay"];
        for (int i = 0; i < int(std::min(steps.size(), delays.size())); ++i) {
            ++open_;
            field_.after(atOnce ? 0 : seconds(delays[i]) + (i == 0 ? later : 0),
                         [self = shared_from_this(), step = steps[i]] { self->run(step); });
        }
    }

    // Effects

    void fly(const Value& row) {
        // Each code gives one stop of the way, as a list of points; codes that give none drop out.
        // The longest list sets the number of copies, and shorter lists lend their first point to
        // the rest. With three blows, codes 2 and 3 give lists of 1 and 3 points, so three effects
        // leave from before the actor, each for its own target.
        List<List<Point>> ways;
        for (const Value& code : row["arr_movePos"])
            if (List<Point> points = aims(code.toInt()); !points.empty()) ways.push_back(std::move(points));
        std::size_t copies = 1;
        for (const auto& points : ways) copies = std::max(copies, points.size());
        for (std::size_t copy = 0; copy < copies; ++copy) {
            List<Point> way;
            for (const auto& points : ways) way.push_back(points[copy < points.size() ? copy : 0]);
            // The copy's number serves as the index of its blow. That holds because aims() returns
            // several points only for code 3, one per blow in order. A single copy gets no index
            // and so deals all blows.
            fly(row, way, copies > 1 ? std::optional(copy) : std::nullopt);
        }
        // Name, sound and shaking belong to the row, so they come once however many copies fly.
        // The next steps are timed from the start of the flight, not from its arrival.
        if (row["isPlayName"].toInt() == 1) callName();
        if (const std::string sound = row["sfx"].toString("0"); sound != "0") play(sound);
        field_.tremble(row["shake"].toInt());
        goOn(row);
    }

    void fly(const Value& row, const List<Point>& way, std::optional<std::size_t> target) {
        if (way.empty()) return;
        enum Turn { AsDrawn = 1, UpsideDown, Ahead };
        const int turn = row["flipDir"].toInt();
        const bool crowd = target && skill_.blows.size() > 3;  // many at once stay out of each other's way
        // Rows give the scale in thousandths: 1200 means 1.2, or 0.9 when more than three blows
        // each have their own copy.
        const float scale = float(row["scale"].toDouble(1000)) / 1000 * (crowd ? 0.75f : 1);
        // Only a row that has the column, with 0 in it, puts its effect beneath the cards; a row
        // without it stays above.
        const bool below = row.has("effZorder") && row["effZorder"].toInt() == 0;
        Show how{.at = way.front(), .scale = scale, .done = [self = shared_from_this()] { self->close(); }};
        // The figure's own "atkEff" event sets the moment of the blow. If it never comes, the
        // blows stay unlanded and finish() deals them.
        if (row["isEffect"].toInt() == 1)
            how.events["atkEff"] = [self = shared_from_this(), target] { self->land(target); };
        // Counted before the effect is made, because its `done` gives this one back through
        // close().
        ++open_;
        Effect& effect =
            showEffect(field_, below ? field_.below() : field_.above(), row["effectName"].toString(), std::move(how));
        const bool isFlipped = turn == UpsideDown && skill_.actor.side == 2;
        if (isFlipped) effect.setScale(scale, -scale);
        if (const std::string picture = particleOf(row); !picture.empty()) {
            Burst trail{.life = 0.5f, .loop = true, .picture = picture};
            if (way.size() > 1) {  // behind the effect, which may be turned the way it goes
                // The trail flies opposite to the way from the first point to the last. It belongs
                // to the effect and turns with it: an effect that is rotated ahead needs just 180,
                // and for one flipped upside down the end point is mirrored first, so that the
                // flip puts it right. From y 100 to y 300, the mirrored end is at y -100.
                const Point last = way.back(), mirrored{last.x, 2 * way.front().y - last.y};
                trail.direction = 180 + (turn == Ahead ? 0 : angle(way.front(), isFlipped ? mirrored : last));
                trail.spread = 20;
                trail.speed = 450;
                trail.size = 9;
            }
            effect.add(std::make_unique<Particles>(trail), {.from = Point{0.5f, 0.5f}, .z = -1});
        }
        List<Action> legs;
        // The effect already stands at the first point, so leg i takes time i - 1. An effect with
        // a single point gets no legs and plays where it is.
        for (std::size_t i = 1; i < way.size(); ++i) {
            if (turn == Ahead) legs.push_back(rotateTo(0, angle(way[i - 1], way[i])));
            legs.push_back(moveTo(seconds(row["arr_moveTime"][std::ptrdiff_t(i) - 1]), way[i]));
        }
        if (!legs.empty()) field_.run(effect, inSequence(std::move(legs)));
    }

    // Blows

    void land(std::optional<std::size_t> target) {
        // Deals one blow, or without a target all that have not landed yet. `first` is true for
        // the first living card of this call only, so that a skill that hits many makes its sound
        // and shakes the field as if it hit one.
        bool first = true;
        for (std::size_t i = 0; i < skill_.blows.size(); ++i) {
            if ((target && *target != i) || landed_[i]) continue;
            // Marked even if the card turns out to be gone or fallen; otherwise finish() would
            // take the blow for one still to be dealt.
            landed_[i] = true;
            const Blow& blow = skill_.blows[i];
            const BattleCard* card = field_.card(blow.spot);
            if (!card || !card->alive()) continue;
            const long long before = card->lifeLeft(), after = blow.life.value_or(before);
            for (int hit = 1; hit <= blow.hits; ++hit) {
                // Life moves in even parts from what the card has now to what the blow leaves, and
                // ends there exactly: from 100 to 40 in three hits it shows 80, 60 and 40. A blow
                // that tells no life leaves it as it is.
                const long long life = before + (after - before) * hit / blow.hits;
                // The blow is held by reference for later hits. It lies in skill_, which `self`
                // keeps alive until the last timer has run.
                const auto strike = [self = shared_from_this(), &blow, hit, life, heard = first] {
                    self->strike(blow, hit, life, heard);
                };
                // The first hit comes within this call, the others spread behind it: three hits
                // come at 0, 0.08 and 0.16 s.
                if (hit == 1)
                    strike();
                else
                    field_.after(severalHits * (hit - 1) / blow.hits, strike);
            }
            first = false;
        }
    }

    // The card is looked up anew for each hit, since it can have left the field between two. After
    // finish() has set the final values, a late hit must not put an earlier life back.
    void strike(const Blow& blow, int hit, long long life, bool heard) {
        BattleCard* card = field_.card(blow.spot);
        if (!card || over_) return;
        // Rounded up, so that a small amount never shows as 0: 100 in three hits shows 34 each
        // time, and 2 shows 1 each time. The numbers can thus add up to more than the whole; the
        // life shown does not depend on them.
        const long long part = ((blow.heals ? blow.healing : blow.damage) + blow.hits - 1) / blow.hits;
        life > 0 ? card->setLife(life) : card->showLife(0);  // who falls does so at the end
        // Words and anger belong to the blow, not to its hits, so they come with the first one
        // only.
        if (hit == 1) mark(blow, *card);

        if (heard) {
            if (const std::string sound = told("sfx").toString("0"); sound != "0") play(sound);
            field_.tremble(told("shake").toInt());
        }
        // The `::` is needed because the member play(), which makes sounds, hides the function of
        // the same name that moves a figure.
        field_.run(card->figure(), ::play(blow.dodged ? "dodge" : blow.heals ? "heal" : "hit"));
        if (blow.dodged) return;
        if (const std::string effect = told("beEffect").toString("0"); effect != "0")
            showEffect(field_, field_.above(), effect, {.at = card->position() + Point{0, 14}});
        if (part == 0) return;
        const bool critical = blow.critical && !blow.heals;
        field_.showNumber(*card, part,
                          blow.heals ? BattleField::Look::Healing
                          : critical ? BattleField::Look::Critical
                                     : BattleField::Look::Wound,
                          blow.hits > 1 ? hit : 0);
        if (critical) field_.tremble(1);
        if (blow.heals) return;
        // A critical blow or one that takes the last life jolts the field and pushes twice as far,
        // but only with its last hit; those before it get the small push.
        const bool heavy = (critical || life <= 0) && hit == blow.hits;
        if (heavy) field_.jolt();
        recoil(*card, heavy ? 26.f : 12.f);
    }

    // Pushed back by the blow, away from whoever dealt it.
    void recoil(BattleCard& card, float by) {
        // No push among those of one side. The figure moves inside its card, around the card's
        // middle, so this does not disturb a movement that the card itself is making at the same
        // time.
        if (skill_.actor.side == card.spot.side) return;
        const Point rest{wide / 2, high / 2}, back{wide / 2, high / 2 + by * BattleField::ahead(skill_.actor.side)};
        field_.run(card.figure(), sequence(moveTo(0.04, back, Ease::Out), moveTo(0.16, rest, Ease::InOut)));
    }

    void mark(const Blow& blow, BattleCard& card) {
        // Blows carry the anger as it stands afterwards, not as a change, so it is set here.
        // finish() adds the separate changes later.
        if (BattleCard* actor = field_.card(skill_.actor); actor && blow.actorAnger) actor->setAnger(*blow.actorAnger);
        if (blow.anger) card.setAnger(*blow.anger);
        int words = 0;  // above each other
        const auto say = [&](const char* word, BattleField::Tone tone) {
            field_.showWord(card, tr(word), tone, words++);
        };
        if (blow.dodged) say("@BattleDodged", BattleField::Tone::Swift);
        if (blow.critical) say("@BattleCritical", BattleField::Tone::Hot);
        if (blow.blocked) {
            say("@BattleBlocked", BattleField::Tone::Hard);
            play("gedang");
        }
        if (blow.immune != Blow::Immune::No)
            say(blow.immune == Blow::Immune::ToForce ? "@BattleImmuneForce" : "@BattleImmuneMagic",
                BattleField::Tone::Gold);
    }

    // Cards

    void move(const Value& row) {
        // Side 2 has its own movements, named with "Up" at the end; "trick" and those beginning
        // with "skill_yinshen" serve both sides. "0" means that the card may travel but its figure
        // plays nothing.
        std::string movement = row["animName"].toString("0");
        const bool plain = movement == "trick" || movement.starts_with("skill_yinshen");
        if (skill_.actor.side == 2 && !plain && movement != "0") movement += "Up";
        const float speed = float(row["animSpeed"].toDouble(1000)) / 1000;
        for (BattleCard* card : row["target"].toInt() == 2 ? targets() : List<BattleCard*>{field_.card(skill_.actor)}) {
            if (!card) continue;
            if (movement != "0") field_.run(card->figure(), ::play(movement, {.speed = speed}));
            List<Action> legs;
            Point at = card->position();
            for (int i = 0; i < int(row["arr_pos"].size()); ++i) {
                // Each goal starts from the one before, not from where the card is at the moment,
                // so steps to the side add up along the way.
                at = goal(row["arr_pos"][i].toInt(), *card, at);
                const double takes = seconds(row["arr_time"][i]);
                // The time for drawing back is taken from the first leg, so the attack still
                // arrives when the row says: 300 ms become 0.07 s back and 0.23 s forward. Legs of
                // 0.14 s or less are too short for it. The goal is absolute, so drawing back does
                // not shift it.
                const bool lunges = i == 0 && movement.starts_with("attack") && takes > 2 * windUp;
                if (lunges) {
                    const Point back{0, -windUpLength * BattleField::ahead(card->spot.side)};
                    legs.push_back(moveBy(windUp, back, Ease::Out));
                }
                legs.push_back(lunges ? moveTo(takes - windUp, at, Ease::In) : moveTo(takes, at, Ease::InOut));
            }
            field_.run(*card, inSequence(std::move(legs)));
        }
        // Thrown targets go to their new place with any movement row, whomever the row itself
        // moves. At 120 they pass over the cards at rest but beneath those who act.
        for (const Blow& blow : skill_.blows)
            if (BattleCard* card = field_.card(blow.spot); card && blow.thrownTo.side != 0) {
                card->setZ(120);
                field_.run(*card, moveTo(0.15, standing(blow), Ease::Out));
            }
        goOn(row);
    }

    List<BattleCard*> targets() const {
        List<BattleCard*> cards;
        for (const Blow& blow : skill_.blows)
            if (BattleCard* card = field_.card(blow.spot)) cards.push_back(card);
        return cards;
    }

    // Where the target of a blow is; thrown somewhere else, it stands half a card towards the middle.
    Point standing(const Blow& blow) const {
        if (blow.thrownTo.side == 0) return field_.place(blow.spot);
        return field_.place(blow.thrownTo) + Point{0, BattleField::ahead(blow.thrownTo.side) * high / 2};
    }

    Spot firstTarget() const {
        // A skill without blows still needs something to aim at: place 2 of the other side, as 3 -
        // side turns 1 into 2 and 2 into 1.
        if (skill_.blows.empty()) return {3 - skill_.actor.side, 2};
        const Blow& blow = skill_.blows.front();
        return blow.thrownTo.side ? blow.thrownTo : blow.spot;
    }

    // The places that effects start from and fly to, by their numbers in the tables.
    List<Point> aims(int code) const {
        // Starts from where the actor is now, which may be halfway through a movement, or from his
        // cell if he is not on the field. An unknown code returns no point, which takes that stop
        // out of the way.
        const Spot me = skill_.actor, first = firstTarget();
        const float width = field_.size().width, height = field_.size().height;
        const auto edge = [&](int side) { return side == 2 ? height : 0.f; };
        const BattleCard* actor = field_.card(me);
        const Point here = actor ? actor->position() : field_.place(me);
        switch (code) {
            case 1:
                return {here};
            case 2:
                return {here + Point{0, 0.9f * high * BattleField::ahead(me.side)}};
            case 3: {
                List<Point> places;
                for (const Blow& blow : skill_.blows) places.push_back(standing(blow));
                return places;
            }
            case 4:
                return {field_.middle(first.side)};
            case 5:
                return {{width / 2, height / 2}};
            case 6:
                return {field_.middle(me.side)};
            case 7:
                return {{width / 2, edge(first.side)}};
            case 8:
                return {{width / 2, edge(me.side)}};
            case 9:
                return {{here.x, edge(me.side)}};
            case 10:
                return {{field_.place(first).x, edge(first.side)}};
            case 11:
                return {field_.place(first.inFront())};
            case 12:
                return {field_.place({first.side, first.place > 3 ? 5 : 2})};
            default:
                return {};
        }
    }

    // The same for cards, which stop in front of what they strike.
    Point goal(int code, const BattleCard& mover, Point now) const {
        // Codes 2 and 3 go by where the target stands after being thrown; 5 to 8 go by cells and
        // stop a card's height before them. Codes 9 to 11 are relative to `now`, the goal before,
        // so 9 followed by 10 leads back. Unknown codes stay there, which makes a pause as long as
        // their time.
        const Spot first = firstTarget();
        const Point struck = skill_.blows.empty() ? field_.place(first) : standing(skill_.blows.front());
        const float on = BattleField::ahead(mover.spot.side);
        const auto before = [&](Spot spot) {
            return field_.place(spot) + Point{0, high * BattleField::ahead(first.side)};
        };
        // One card's height outside the field, past the edge on the target's side.
        const float beyond = first.side == 2 ? field_.size().height + high : -high;
        switch (code) {
            case 2:
                return struck + Point{0, -high * on};
            case 3:
                return struck;
            case 4:
                return {field_.size().width / 2, field_.size().height / 2};
            case 5:
                return before(first.inFront());
            case 6:
                return before({first.side, 2});
            case 7:
                return before({first.side, skill_.blows.empty() ? 2 : skill_.blows.back().spot.place});
            case 8:
                return before({first.side, first.place > 3 ? 5 : 2});
            case 9:
                return now + Point{-0.9f * wide, 0};
            case 10:
                return now + Point{0.9f * wide, 0};
            case 11:
                return now + Point{0, 0.9f * high * on};
            case 13:
                return {field_.place(first).x, beyond};
            case 14:
                return {field_.size().width / 2, beyond};
            default:
                return now;
        }
    }

    // Great moments

    void callName() {
        // The show does not count this effect, so it neither delays the end nor is waited for.
        BattleCard* actor = field_.card(skill_.actor);
        if (!actor) return;
        Effect& flash = showEffect(field_, field_.above(), "nuqidonghua", {.z = 50});
        field_.follow(flash, *actor, {0, -20}, callSeconds);
        flash.part("anger_ttf")
            .make<Text>(
                row_["name"].toString(),
                TextStyle{
                    .size = 30, .color = rgb(0xfff2d2), .outline = rgb(0x5a1712), .outlineWidth = 3, .spacing = 3})
            .setAnchor({0.5f, 0.5f});
    }

    // Rows count by a smaller picture than there is.
    void brush(Point at, float size) {
        constexpr float drawn = 1.5f;
        const std::string name = row_["rageSpriteName"].toString();
        if (name.empty()) return;
        Picture& words = field_.above().make<Picture>("image_name/rage_image/" + name + ".png");
        words.place({.at = at, .z = 60});
        // Begins large and invisible, and drops to its size in 0.1 s. For a size of 1 the scale
        // goes from about 2.67 to 0.67. After 0.6 s it leaves to the left and removes itself, 0.9
        // s after it began.
        words.setScale(4 / drawn);
        words.setOpacity(0);
        field_.run(words, sequence(together(scaleTo(0.1, size / drawn, Ease::In), fadeTo(0.1, 255)), wait(0.6),
                                   together(moveBy(0.2, {-600, 0}, Ease::In), fadeTo(0.2, 0)), removeSelf()));
    }

    List<BattleCard*> involved() const {
        List<BattleCard*> cards = targets();
        cards.push_back(field_.card(skill_.actor));
        return cards;
    }

    // One's own heroes step before the player first; an enemy loses no time over it.
    void rage(const Value& row) {
        // Needs the actor on the field; play() sees to that before it runs any script.
        field_.fadeNumbers();
        field_.spotlight(involved());
        BattleCard& actor = *field_.card(skill_.actor);
        if (actor.spot.side != 1) {
            callName();
            // Drops the delays of the row: all its next steps come with no delay.
            return goOn(row, 0, true);
        }
        if (const std::string voice = HeroCard(actor.hero)["battleSound"].toString(); !voice.empty())
            sound().play("sound/person/" + voice, Sound::Kind::Voice);
        play("skill_nuqidonghua");
        // The actor's way forward and back runs beside the script: the next steps are timed from
        // now and do not wait for his return.
        const double grow = seconds(row["rage_bigger"]), stay = seconds(row["rage_stay"]),
                     shrink = seconds(row["rage_smaller"]);
        // His name for it stands somewhat below the middle, and he above that.
        const double low = table("data_atk_number_time_time").one()["anger_posy"].toDouble() / 1000;
        // The row of times gives the distance from the middle in thousandths of the height: -100
        // would put the caption at 0.4 of it.
        const Point caption{field_.size().width / 2, field_.size().height * float(0.5 + low)};
        const Point front = caption + Point{0, 0.95f * high};
        // Stays this high until the cards are home; finish() then sets every card back to 100.
        actor.setZ(2500);
        field_.run(actor, sequence(together(moveTo(grow, front, Ease::Out), scaleTo(grow, 1.9f, Ease::Out)), wait(stay),
                                   together(moveTo(shrink, field_.place(actor.spot)), scaleTo(shrink, actor.large))));
        showEffect(field_, field_.above(), "nuqiji_zi", {.at = caption, .z = 40});
        showEffect(field_, field_.above(), "dazhaoshifang", {.at = front, .z = 30});
        brush(caption, float(row["fontRate"].toDouble(1000)) / 1000);
        goOn(row);
    }

    // Two heroes fly together; the partner comes even if he does not fight here.
    void combine(const Value& row) {
        BattleCard& actor = *field_.card(skill_.actor);
        // The first hero in the list is the partner. Only a living card of the same side will do;
        // if there is none, a guest takes the part below. With 0 there is no partner, and the
        // actor goes alone.
        const int wanted = HeroCard(actor.hero)["groupNeed"][0].toInt();
        BattleCard* partner = nullptr;
        for (BattleCard* card : field_.cards(actor.spot.side))
            if (card->hero == wanted && card->alive()) partner = card;

        List<BattleCard*> seen = involved();
        if (partner) seen.push_back(partner);
        field_.fadeNumbers();
        field_.spotlight(seen);
        if (actor.spot.side != 1) {
            callName();
            return goOn(row, 0, true);
        }
        const bool guest = !partner && wanted;
        if (guest) partner = &field_.guest({.card = wanted}, actor.spot.side);

        const Point middle{field_.size().width / 2, field_.size().height * 0.5f};
        showEffect(field_, field_.above(), "hetiji_2", {.at = middle, .z = -10, .scale = 0.75f});
        showEffect(field_, field_.above(), "hetiji_1?word=" + row_["name"].toString(),
                   {.at = middle + Point{0, -1.15f * high}, .z = 20, .scale = 0.85f});
        play("skill_nuqidonghua");
        // `side` is -1 for the left and 1 for the right. A card takes 0.2 s to get beside the
        // middle, moves 10 closer during 0.42 s, and is back in its size 0.13 s later, 0.75 s in
        // all.
        const auto meet = [&](BattleCard& card, float side, Point back, Scope::Handler then) {
            card.setZ(2500);
            const Point aside = middle + Point{side * 0.85f * wide, 0};
            field_.run(card,
                       sequence(together(moveTo(0.2, aside, Ease::Back), scaleTo(0.2, 1.5f)),
                                moveBy(0.42, {side * -10, 0}), together(moveTo(0.13, back), scaleTo(0.13, card.large))),
                       std::move(then));
        };
        meet(actor, -1, field_.place(actor.spot), {});
        if (guest) {
            // The guest has no cell to return to: it comes from beyond the right edge, goes back
            // there, and is removed once its movement has ended.
            const Point outside{field_.size().width + wide, middle.y};
            partner->setPosition(outside);
            meet(*partner, 1, outside, [partner] { partner->remove(); });
        } else if (partner) {
            meet(*partner, 1, field_.place(partner->spot), {});
        }
        // The first step waits 0.5 s longer than its row says, by when both stand together: they
        // arrive after 0.2 s and part after 0.62 s.
        goOn(row, meeting);
    }

    // The end

    void finish() {
        // An End step and the count reaching 0 can both lead here; over_ lets only one of them set
        // the final state.
        if (over_) return;
        if (std::ranges::count(landed_, false) > 0) {  // no effect has dealt these blows
            // Deals all that is left and comes back after 0.24 s. Every flag is set by then, even
            // for cards that are gone, so this happens once at most.
            land({});
            return field_.after(severalHits, [self = shared_from_this()] { self->finish(); }), void();
        }
        over_ = true;
        for (const Blow& blow : skill_.blows) {
            BattleCard* card = field_.card(blow.spot);
            if (!card || !card->alive()) continue;
            // The final life comes from the blow itself, whatever its hits have shown so far. Only
            // here does a card fall; until then one without life shows 0.
            const long long life = blow.life.value_or(card->lifeLeft());
            life > 0 ? card->setLife(life) : field_.fall(*card);
        }
        for (const SkillBeat::Anger& change : skill_.angers)
            if (BattleCard* card = field_.card(change.spot); card && card->alive()) {
                // On top of what its own blow tells: those on others may count the change already.
                const auto own = std::ranges::find(skill_.blows, change.spot, &Blow::spot);
                // For example, a blow leaves its card 2 anger and a change adds 2: the result is
                // 4, even if a blow on someone else has already set the card to 4. Without such a
                // blow, the change goes on top of what the card has.
                const bool told = own != skill_.blows.end() && own->anger;
                card->setAnger((told ? *own->anger : card->anger()) + change.change);
                field_.showChange(*card, tr("@BattleAnger"), change.change > 0);
            }
        if (row_["sum"].toInt() == 1) showSum();

        const double back = seconds(table("data_atk_number_time_time").one()["back_time"]);
        field_.lightUp(back + afterglow);
        field_.home(back);
        // Waits just as long as the way home takes. Cards keep their height until then, so that
        // they don't slip beneath others on the way, and done_ comes last, when all are in order.
        field_.after(back, [self = shared_from_this()] {
            for (const int side : {1, 2})
                for (BattleCard* card : self->field_.cards(side)) card->setZ(100);
            self->done_();
        });
    }

    void showSum() {
        // Counts the damage to the other side only; without any there is no banner.
        const long long sum = skill_.damage(3 - skill_.actor.side);
        if (sum == 0) return;
        const Point at{field_.size().width - 140, field_.size().height / 2};
        Effect& banner = showEffect(field_, field_.numbers(), "zongshanghai", {.at = at, .z = 90});
        banner.part("gunbai")
            .make<Text>(fmt::format("-{}", sum),
                        TextStyle{.size = 44, .color = rgb(0xffd640), .outline = rgb(0x8c1206), .outlineWidth = 4})
            .place({.at = Point{0, -6}, .anchor = Point{0.5f, 0.5f}});
    }

    void play(const std::string& name) { sound().play("sound/skill/" + name); }

    BattleField& field_;
    // Own copy, never changed: hits that are still to come point into its blows.
    const SkillBeat skill_;
    const Value row_;
    const Scope::Handler done_;
    // By index of the blow: set once it has been dealt or its card was found missing.
    List<char> landed_;
    int open_ = 0;  // steps and effects that have not ended
    // Set when the final state is being applied; from then on steps and hits do nothing.
    bool over_ = false;
};

}  // namespace

void playSkill(BattleField& field, const SkillBeat& skill, Scope::Handler done) {
    // Nobody keeps the pointer: the timers and effects that play() starts hold the show. It must
    // be a shared one before play() runs, as shared_from_this() needs an owner.
    std::make_shared<SkillShow>(field, skill, std::move(done))->play();
}

namespace {

void collectEffect(const std::string& name, std::set<std::string>& pictures) {
    if (name.empty() || name == "0") return;
    const std::shared_ptr<const Figure> figure = figures().get(name);
    // Takes in all movements of the figure, not just the one that will be played. The set drops
    // pictures that several layers share.
    for (const Movement& movement : figure->movements)
        for (const Layer& layer : movement.layers)
            if (!layer.picture.empty()) pictures.insert(layer.picture);
}

constexpr int deepest = 10;  // of scripts within scripts; one that leads back to itself ends there

void collectSteps(const Value& skill, const Value& steps, std::set<std::string>& pictures, int depth = 0) {
    static constexpr const char* tables[] = {"data_effect_effect", "data_card_move_card_move",
                                             "data_card_rotation_card_rotation", "data_special_special",
                                             "data_special_special"};
    for (const Value& step : steps) {
        const int kind = step[0].toInt();
        // End, 0, has no row to look into. Steps at depths 0 to 9 are followed, those at 10 are
        // not, which is what stops a script that leads back to itself.
        if (kind < 1 || kind > 5 || depth == deepest) continue;
        const Value row = table(tables[kind - 1]).find(step[1]);
        if (kind == 1) collectEffect(row["effectName"].toString(), pictures);
        if (const std::string particle = kind == 1 ? particleOf(row) : ""; !particle.empty()) pictures.insert(particle);
        // The picture and the effects that brush() and combine() show are not in the rows, so
        // their names are put together here in just the same way; a change there has to be made
        // here, too.
        if (kind == 4) pictures.insert("image_name/rage_image/" + skill["rageSpriteName"].toString() + ".png");
        if (kind == 5) collectEffect("hetiji_2", pictures);
        if (kind == 5) collectEffect("hetiji_1?word=" + skill["name"].toString(), pictures);
        collectSteps(skill, row["arr_funcs"], pictures, depth + 1);
    }
}

}  // namespace

void collectPictures(const BattleRecord& record, std::set<std::string>& pictures) {
    // These are fetched for every fight, as no row names them; the last four are shown by
    // callName(), rage() and showSum().
    for (const char* always : {"card", "siwang_qishou", "nuqidonghua", "nuqiji_zi", "dazhaoshifang", "zongshanghai"})
        collectEffect(always, pictures);
    // A set, so that the script of a skill used in many turns is walked only once.
    std::set<int> skills;
    for (const BattleRecord::Turn& turn : record.turns)
        for (const Beat& beat : turn.beats) {
            if (const auto* skill = std::get_if<SkillBeat>(&beat)) skills.insert(skill->skill);
            if (const auto* buff = std::get_if<BuffBeat>(&beat))
                collectEffect(table("data_buff_buff").find(buff->buff)["special"].toString(), pictures);
        }
    for (const int id : skills) {
        const Value skill = table("data_battleskill_battleskill").find(id);
        collectEffect(skill["beEffect"].toString(), pictures);
        collectSteps(skill, skill["arr_funcs"], pictures);
    }
}
