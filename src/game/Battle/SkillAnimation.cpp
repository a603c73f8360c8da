#include "game/Battle/SkillAnimation.h"

#include <cmath>
#include <numbers>

#include "data/FighterData.h"
#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/EffectDefinition.h"
#include "engine/ParticleEffect.h"
#include "game/Core/DeviceStrength.h"

namespace {

const OptionalColumns someEffects{"data_effect_effect", {"effZorder", "particle"}};
const OptionalColumns someMoves{"data_card_move_card_move", {"animName"}};
const OptionalColumns someSkills{"data_battleskill_battleskill", {"rageSpriteName"}};

constexpr float high = BattleCard::height, wide = BattleCard::width;
// Several hits on the same target are spread over this many seconds.
constexpr double severalHits = 0.24;
// Two heroes take this many seconds to meet for a joint skill.
constexpr double meeting = 0.5;
// The name of a skill is shown for this many seconds.
constexpr double callSeconds = 1;
// The z-order of the acting card. All others have 100.
constexpr int acting = 200;
// An attacker first draws back for this many seconds, which are part of the time for the whole move.
constexpr double windUp = 0.07;
constexpr float windUpLength = 16;
// The field stays dark for this many seconds after a skill, in case the next one needs it dark, too.
constexpr double afterglow = 0.06;

double seconds(const Json& milliseconds) {
    return milliseconds.toDouble() / 1000;
}

float angle(Point from, Point to) {
    return 90 - std::atan2(to.y - from.y, to.x - from.x) * 180 / std::numbers::pi_v<float>;
}

// Returns the picture of the particles that accompany an effect, or "" if there are none.
std::string particleOf(const Json& effect) {
    const std::string name = effect["particle"].toString("0");
    return name == "0" || name.empty() ? "" : "effect/" + name;
}

// The animation of a single skill. Its callbacks share ownership of it, so it is destroyed when the last one has run or
// was cancelled.
class SkillAnimation : public std::enable_shared_from_this<SkillAnimation> {
public:
    SkillAnimation(BattleField& field, const SkillBeat& skill, Scope::Handler done)
        : field_(field),
          skill_(skill),
          row_(table("data_battleskill_battleskill").find(skill.skillId)),
          then_(std::move(done)),
          appliedHits_(skill.hits.size()) {}

    void playSound() {
        if (BattleCard* actor = field_.card(skill_.actor)) actor->setZOrder(acting);
        const Json steps = isActorAlive() ? columnForDevice("arr_funcs") : Json();
        openSteps_ = int(steps.size()) + 1;
        for (const Json& step : steps) runStep(step);
        endStep();
    }

private:
    enum Kind { End, Flight, Move, Pause, Rage, Combined };

    // Each of these columns has a simpler variant for weak devices, whose name ends in 2.
    Json columnForDevice(const std::string& column) const { return row_[isStrongDevice() ? column : column + "2"]; }

    bool isActorAlive() const {
        const BattleCard* actor = field_.card(skill_.actor);
        return actor && actor->isAlive();
    }

    void runStep(const Json& step) {
        const int id = step[1].toInt();
        if (!isOver_) switch (step[0].toInt()) {
                case End:
                    endSkill();
                    break;
                case Flight:
                    playEffect(table("data_effect_effect").find(id));
                    break;
                case Move:
                    playCardMove(table("data_card_move_card_move").find(id));
                    break;
                case Pause:
                    scheduleSteps(table("data_card_rotation_card_rotation").find(id));
                    break;
                case Rage:
                    playRageSkill(table("data_special_special").find(id));
                    break;
                case Combined:
                    playJointSkill(table("data_special_special").find(id));
                    break;
            }
        endStep();
    }

    // If the script has no step that ends the skill, the skill ends with the last step.
    void endStep() {
        if (--openSteps_ == 0) endSkill();
    }

    // `extraDelaySeconds` delays the first step beyond the delay in the row.
    void scheduleSteps(const Json& row, double extraDelaySeconds = 0, bool skipsDelays = false) {
        const Json steps = row["arr_funcs"], delays = row["arr_funcDelay"];
        for (int i = 0; i < int(std::min(steps.size(), delays.size())); ++i) {
            ++openSteps_;
            field_.runAfter(skipsDelays ? 0 : seconds(delays[i]) + (i == 0 ? extraDelaySeconds : 0),
                            [self = shared_from_this(), step = steps[i]] { self->runStep(step); });
        }
    }

    void playEffect(const Json& row) {
        List<List<Point>> ways;
        for (const Json& code : row["arr_movePos"])
            if (List<Point> points = effectPositions(code.toInt()); !points.empty()) ways.push_back(std::move(points));
        std::size_t copies = 1;
        for (const auto& points : ways) copies = std::max(copies, points.size());
        for (std::size_t copy = 0; copy < copies; ++copy) {
            List<Point> way;
            for (const auto& points : ways) way.push_back(points[copy < points.size() ? copy : 0]);
            playEffect(row, way, copies > 1 ? std::optional(copy) : std::nullopt);
        }
        if (row["isPlayName"].toInt() == 1) showSkillName();
        if (const std::string sound = row["sfx"].toString("0"); sound != "0") playSound(sound);
        field_.shakeScreen(row["shake"].toInt());
        scheduleSteps(row);
    }

    void playEffect(const Json& row, const List<Point>& way, std::optional<std::size_t> target) {
        if (way.empty()) return;
        enum Turn { AsDrawn = 1, UpsideDown, Ahead };
        const int turn = row["flipDir"].toInt();
        // Many effects at once are smaller, so that they do not cover each other.
        const bool crowd = target && skill_.hits.size() > 3;
        const float scale = float(row["scale"].toDouble(1000)) / 1000 * (crowd ? 0.75f : 1);
        const bool below = row.has("effZorder") && row["effZorder"].toInt() == 0;
        EffectOptions how{
            .offset = way.front(), .scale = scale, .onFinished = [self = shared_from_this()] { self->endStep(); }};
        if (row["isEffect"].toInt() == 1)
            how.eventHandlers["atkEff"] = [self = shared_from_this(), target] { self->applyHits(target); };
        ++openSteps_;
        Effect& effect = showEffect(field_, below ? field_.layerBelow() : field_.layerAbove(),
                                    row["effectName"].toString(), std::move(how));
        const bool isFlipped = turn == UpsideDown && skill_.actor.side == 2;
        if (isFlipped) effect.setScale(scale, -scale);
        if (const std::string picture = particleOf(row); !picture.empty()) {
            ParticleOptions trail{.lifeSeconds = 0.5f, .isLooping = true, .pictureName = picture};
            if (way.size() > 1) {
                // The particles trail behind the effect, which may itself be turned in the direction of its movement.
                const Point last = way.back(), mirrored{last.x, 2 * way.front().y - last.y};
                trail.directionDegrees = 180 + (turn == Ahead ? 0 : angle(way.front(), isFlipped ? mirrored : last));
                trail.spreadDegrees = 20;
                trail.pointsPerSecond = 450;
                trail.particleSize = 9;
            }
            effect.addChild(std::make_unique<ParticleEffect>(trail), {.parentShare = Point{0.5f, 0.5f}, .zOrder = -1});
        }
        List<Action> legs;
        for (std::size_t i = 1; i < way.size(); ++i) {
            if (turn == Ahead) legs.push_back(rotateTo(0, angle(way[i - 1], way[i])));
            legs.push_back(moveTo(seconds(row["arr_moveTime"][std::ptrdiff_t(i) - 1]), way[i]));
        }
        if (!legs.empty()) field_.runAction(effect, allInSequence(std::move(legs)));
    }

    void applyHits(std::optional<std::size_t> target) {
        bool first = true;
        for (std::size_t i = 0; i < skill_.hits.size(); ++i) {
            if ((target && *target != i) || appliedHits_[i]) continue;
            appliedHits_[i] = true;
            const Hit& blow = skill_.hits[i];
            const BattleCard* card = field_.card(blow.target);
            if (!card || !card->isAlive()) continue;
            const long long before = card->health(), after = blow.healthAfter.value_or(before);
            for (int hit = 1; hit <= blow.hitCount; ++hit) {
                const long long life = before + (after - before) * hit / blow.hitCount;
                const auto strike = [self = shared_from_this(), &blow, hit, life, heard = first] {
                    self->applyHit(blow, hit, life, heard);
                };
                if (hit == 1)
                    strike();
                else
                    field_.runAfter(severalHits * (hit - 1) / blow.hitCount, strike);
            }
            first = false;
        }
    }

    void applyHit(const Hit& blow, int hit, long long health, bool heard) {
        BattleCard* card = field_.card(blow.target);
        if (!card || isOver_) return;
        const long long part = ((blow.isHealing ? blow.healing : blow.damage) + blow.hitCount - 1) / blow.hitCount;
        // Fighters die only at the end of the skill.
        health > 0 ? card->setHealth(health) : card->showHealth(0);
        if (hit == 1) showHitWords(blow, *card);

        if (heard) {
            if (const std::string sound = columnForDevice("sfx").toString("0"); sound != "0") playSound(sound);
            field_.shakeScreen(columnForDevice("shake").toInt());
        }
        field_.runAction(card->figure(), ::playClip(blow.isDodged ? "dodge" : blow.isHealing ? "heal" : "hit"));
        if (blow.isDodged) return;
        if (const std::string effect = columnForDevice("beEffect").toString("0"); effect != "0")
            showEffect(field_, field_.layerAbove(), effect, {.offset = card->position() + Point{0, 14}});
        if (part == 0) return;
        const bool critical = blow.isCritical && !blow.isHealing;
        field_.showNumber(*card, part,
                          blow.isHealing ? BattleField::NumberKind::Healing
                          : critical     ? BattleField::NumberKind::Critical
                                         : BattleField::NumberKind::Damage,
                          blow.hitCount > 1 ? hit : 0);
        if (critical) field_.shakeScreen(1);
        if (blow.isHealing) return;
        const bool heavy = (critical || health <= 0) && hit == blow.hitCount;
        if (heavy) field_.freezeBriefly();
        playRecoil(*card, heavy ? 26.f : 12.f);
    }

    // The card is pushed back, away from the attacker.
    void playRecoil(BattleCard& card, float distance) {
        if (skill_.actor.side == card.battlePosition.side) return;
        const Point rest{wide / 2, high / 2},
            back{wide / 2, high / 2 + distance * BattleField::forwardDirection(skill_.actor.side)};
        field_.runAction(card.figure(), sequence(moveTo(0.04, back, Easing::Out), moveTo(0.16, rest, Easing::InOut)));
    }

    void showHitWords(const Hit& blow, BattleCard& card) {
        if (BattleCard* actor = field_.card(skill_.actor); actor && blow.actorRageAfter)
            actor->setRage(*blow.actorRageAfter);
        if (blow.rageAfter) card.setRage(*blow.rageAfter);
        // The words stand above each other.
        int words = 0;
        const auto say = [&](const char* word, BattleField::WordStyle tone) {
            field_.showWord(card, tr(word), tone, words++);
        };
        if (blow.isDodged) say("@BattleDodged", BattleField::WordStyle::Swift);
        if (blow.isCritical) say("@BattleCritical", BattleField::WordStyle::Hot);
        if (blow.isBlocked) {
            say("@BattleBlocked", BattleField::WordStyle::Hard);
            playSound("gedang");
        }
        if (blow.immunity != Hit::Immunity::None)
            say(blow.immunity == Hit::Immunity::Physical ? "@BattleImmuneForce" : "@BattleImmuneMagic",
                BattleField::WordStyle::Gold);
    }

    void playCardMove(const Json& row) {
        std::string movement = row["animName"].toString("0");
        const bool plain = movement == "trick" || movement.starts_with("skill_yinshen");
        if (skill_.actor.side == 2 && !plain && movement != "0") movement += "Up";
        const float speed = float(row["animSpeed"].toDouble(1000)) / 1000;
        for (BattleCard* card : row["target"].toInt() == 2 ? targets() : List<BattleCard*>{field_.card(skill_.actor)}) {
            if (!card) continue;
            if (movement != "0") field_.runAction(card->figure(), ::playClip(movement, {.speedFactor = speed}));
            List<Action> legs;
            Point at = card->position();
            for (int i = 0; i < int(row["arr_pos"].size()); ++i) {
                at = cardPosition(row["arr_pos"][i].toInt(), *card, at);
                const double takes = seconds(row["arr_time"][i]);
                const bool lunges = i == 0 && movement.starts_with("attack") && takes > 2 * windUp;
                if (lunges) {
                    const Point back{0, -windUpLength * BattleField::forwardDirection(card->battlePosition.side)};
                    legs.push_back(moveBy(windUp, back, Easing::Out));
                }
                legs.push_back(lunges ? moveTo(takes - windUp, at, Easing::In) : moveTo(takes, at, Easing::InOut));
            }
            field_.runAction(*card, allInSequence(std::move(legs)));
        }
        for (const Hit& blow : skill_.hits)
            if (BattleCard* card = field_.card(blow.target); card && blow.knockedTo.side != 0) {
                card->setZOrder(120);
                field_.runAction(*card, moveTo(0.15, targetPosition(blow), Easing::Out));
            }
        scheduleSteps(row);
    }

    List<BattleCard*> targets() const {
        List<BattleCard*> cards;
        for (const Hit& blow : skill_.hits)
            if (BattleCard* card = field_.card(blow.target)) cards.push_back(card);
        return cards;
    }

    // A target that is knocked to another cell is half a card closer to the middle.
    Point targetPosition(const Hit& blow) const {
        if (blow.knockedTo.side == 0) return field_.positionOf(blow.target);
        return field_.positionOf(blow.knockedTo) +
               Point{0, BattleField::forwardDirection(blow.knockedTo.side) * high / 2};
    }

    BattlePosition firstTarget() const {
        if (skill_.hits.empty()) return {3 - skill_.actor.side, 2};
        const Hit& blow = skill_.hits.front();
        return blow.knockedTo.side ? blow.knockedTo : blow.target;
    }

    // Returns the start and end positions of effects for their code in the tables. Code 3 has one position for each
    // target.
    List<Point> effectPositions(int code) const {
        const BattlePosition me = skill_.actor, first = firstTarget();
        const float width = field_.size().width, height = field_.size().height;
        const auto edge = [&](int side) { return side == 2 ? height : 0.f; };
        const BattleCard* actor = field_.card(me);
        const Point here = actor ? actor->position() : field_.positionOf(me);
        switch (code) {
            case 1:
                return {here};
            case 2:
                return {here + Point{0, 0.9f * high * BattleField::forwardDirection(me.side)}};
            case 3: {
                List<Point> places;
                for (const Hit& blow : skill_.hits) places.push_back(targetPosition(blow));
                return places;
            }
            case 4:
                return {field_.centerOf(first.side)};
            case 5:
                return {{width / 2, height / 2}};
            case 6:
                return {field_.centerOf(me.side)};
            case 7:
                return {{width / 2, edge(first.side)}};
            case 8:
                return {{width / 2, edge(me.side)}};
            case 9:
                return {{here.x, edge(me.side)}};
            case 10:
                return {{field_.positionOf(first).x, edge(first.side)}};
            case 11:
                return {field_.positionOf(first.frontCell())};
            case 12:
                return {field_.positionOf({first.side, first.cell > 3 ? 5 : 2})};
            default:
                return {};
        }
    }

    // Returns the position that a card moves to for its code in the tables. Attackers stop in front of their target.
    Point cardPosition(int code, const BattleCard& mover, Point now) const {
        const BattlePosition first = firstTarget();
        const Point struck = skill_.hits.empty() ? field_.positionOf(first) : targetPosition(skill_.hits.front());
        const float on = BattleField::forwardDirection(mover.battlePosition.side);
        const auto before = [&](BattlePosition spot) {
            return field_.positionOf(spot) + Point{0, high * BattleField::forwardDirection(first.side)};
        };
        const float beyond = first.side == 2 ? field_.size().height + high : -high;
        switch (code) {
            case 2:
                return struck + Point{0, -high * on};
            case 3:
                return struck;
            case 4:
                return {field_.size().width / 2, field_.size().height / 2};
            case 5:
                return before(first.frontCell());
            case 6:
                return before({first.side, 2});
            case 7:
                return before({first.side, skill_.hits.empty() ? 2 : skill_.hits.back().target.cell});
            case 8:
                return before({first.side, first.cell > 3 ? 5 : 2});
            case 9:
                return now + Point{-0.9f * wide, 0};
            case 10:
                return now + Point{0.9f * wide, 0};
            case 11:
                return now + Point{0, 0.9f * high * on};
            case 13:
                return {field_.positionOf(first).x, beyond};
            case 14:
                return {field_.size().width / 2, beyond};
            default:
                return now;
        }
    }

    void showSkillName() {
        BattleCard* actor = field_.card(skill_.actor);
        if (!actor) return;
        Effect& flash = showEffect(field_, field_.layerAbove(), "nuqidonghua", {.zOrder = 50});
        field_.keepAtCard(flash, *actor, {0, -20}, callSeconds);
        flash.attachmentNode("anger_ttf")
            .makeChild<Text>(row_["name"].toString(), TextStyle{.fontSize = 30,
                                                                .color = rgb(0xfff2d2),
                                                                .outlineColor = rgb(0x5a1712),
                                                                .outlineWidth = 3,
                                                                .letterSpacing = 3})
            .setAnchor({0.5f, 0.5f});
    }

    // The sizes in the table refer to a picture that was 1.5 times smaller than the present one.
    void showCalligraphy(Point at, float size) {
        constexpr float drawn = 1.5f;
        const std::string name = row_["rageSpriteName"].toString();
        if (name.empty()) return;
        Picture& words = field_.layerAbove().makeChild<Picture>("image_name/rage_image/" + name + ".png");
        words.place({.offset = at, .zOrder = 60});
        words.setScale(4 / drawn);
        words.setOpacity(0);
        field_.runAction(words, sequence(together(scaleTo(0.1, size / drawn, Easing::In), fadeTo(0.1, 255)), wait(0.6),
                                         together(moveBy(0.2, {-600, 0}, Easing::In), fadeTo(0.2, 0)), destroySelf()));
    }

    List<BattleCard*> actorAndTargets() const {
        List<BattleCard*> cards = targets();
        cards.push_back(field_.card(skill_.actor));
        return cards;
    }

    // Heroes of the player's side first move to the front. Enemies skip this part.
    void playRageSkill(const Json& row) {
        field_.fadeOutNumbers();
        field_.highlightCards(actorAndTargets());
        BattleCard& actor = *field_.card(skill_.actor);
        if (actor.battlePosition.side != 1) {
            showSkillName();
            return scheduleSteps(row, 0, true);
        }
        if (const std::string voice = FighterData(actor.heroId)["battleSound"].toString(); !voice.empty())
            audio().play("sound/person/" + voice, AudioPlayer::Kind::Voice);
        playSound("skill_nuqidonghua");
        const double grow = seconds(row["rage_bigger"]), stay = seconds(row["rage_stay"]),
                     shrink = seconds(row["rage_smaller"]);
        // The name of the skill stands slightly below the centre, with the hero above it.
        const double low = table("data_atk_number_time_time").onlyRow()["anger_posy"].toDouble() / 1000;
        const Point caption{field_.size().width / 2, field_.size().height * float(0.5 + low)};
        const Point front = caption + Point{0, 0.95f * high};
        actor.setZOrder(2500);
        field_.runAction(
            actor, sequence(together(moveTo(grow, front, Easing::Out), scaleTo(grow, 1.9f, Easing::Out)), wait(stay),
                            together(moveTo(shrink, field_.positionOf(actor.battlePosition)),
                                     scaleTo(shrink, actor.usualScale))));
        showEffect(field_, field_.layerAbove(), "nuqiji_zi", {.offset = caption, .zOrder = 40});
        showEffect(field_, field_.layerAbove(), "dazhaoshifang", {.offset = front, .zOrder = 30});
        showCalligraphy(caption, float(row["fontRate"].toDouble(1000)) / 1000);
        scheduleSteps(row);
    }

    // Two heroes perform the skill together. A partner who is not on the field appears as a guest.
    void playJointSkill(const Json& row) {
        BattleCard& actor = *field_.card(skill_.actor);
        const int wanted = FighterData(actor.heroId)["groupNeed"][0].toInt();
        BattleCard* partner = nullptr;
        for (BattleCard* card : field_.cards(actor.battlePosition.side))
            if (card->heroId == wanted && card->isAlive()) partner = card;

        List<BattleCard*> seen = actorAndTargets();
        if (partner) seen.push_back(partner);
        field_.fadeOutNumbers();
        field_.highlightCards(seen);
        if (actor.battlePosition.side != 1) {
            showSkillName();
            return scheduleSteps(row, 0, true);
        }
        const bool guest = !partner && wanted;
        if (guest) partner = &field_.addGuestCard({.heroId = wanted}, actor.battlePosition.side);

        const Point middle{field_.size().width / 2, field_.size().height * 0.5f};
        showEffect(field_, field_.layerAbove(), "hetiji_2", {.offset = middle, .zOrder = -10, .scale = 0.75f});
        showEffect(field_, field_.layerAbove(), "hetiji_1?word=" + row_["name"].toString(),
                   {.offset = middle + Point{0, -1.15f * high}, .zOrder = 20, .scale = 0.85f});
        playSound("skill_nuqidonghua");
        const auto meet = [&](BattleCard& card, float side, Point back, Scope::Handler then) {
            card.setZOrder(2500);
            const Point aside = middle + Point{side * 0.85f * wide, 0};
            field_.runAction(
                card,
                sequence(together(moveTo(0.2, aside, Easing::Back), scaleTo(0.2, 1.5f)), moveBy(0.42, {side * -10, 0}),
                         together(moveTo(0.13, back), scaleTo(0.13, card.usualScale))),
                std::move(then));
        };
        meet(actor, -1, field_.positionOf(actor.battlePosition), {});
        if (guest) {
            const Point outside{field_.size().width + wide, middle.y};
            partner->setPosition(outside);
            meet(*partner, 1, outside, [partner] { partner->destroy(); });
        } else if (partner) {
            meet(*partner, 1, field_.positionOf(partner->battlePosition), {});
        }
        scheduleSteps(row, meeting);
    }

    void endSkill() {
        if (isOver_) return;
        if (std::ranges::count(appliedHits_, false) > 0) {
            // The script had no effect for these hits.
            applyHits({});
            return field_.runAfter(severalHits, [self = shared_from_this()] { self->endSkill(); }), void();
        }
        isOver_ = true;
        for (const Hit& blow : skill_.hits) {
            BattleCard* card = field_.card(blow.target);
            if (!card || !card->isAlive()) continue;
            const long long life = blow.healthAfter.value_or(card->health());
            life > 0 ? card->setHealth(life) : field_.playDeath(*card);
        }
        for (const SkillBeat::RageChange& change : skill_.rageChanges)
            if (BattleCard* card = field_.card(change.fighter); card && card->isAlive()) {
                // If the fighter was hit as well, the change is relative to the rage after that hit, because the card's
                // rage may already include the change.
                const auto own = std::ranges::find(skill_.hits, change.fighter, &Hit::target);
                const bool told = own != skill_.hits.end() && own->rageAfter;
                card->setRage((told ? *own->rageAfter : card->rage()) + change.change);
                field_.showPropertyChange(*card, tr("@BattleAnger"), change.change > 0);
            }
        if (row_["sum"].toInt() == 1) showTotalDamage();

        const double back = seconds(table("data_atk_number_time_time").onlyRow()["back_time"]);
        field_.endHighlightAfter(back + afterglow);
        field_.returnCards(back);
        field_.runAfter(back, [self = shared_from_this()] {
            for (const int side : {1, 2})
                for (BattleCard* card : self->field_.cards(side)) card->setZOrder(100);
            self->then_();
        });
    }

    void showTotalDamage() {
        const long long sum = skill_.totalDamage(3 - skill_.actor.side);
        if (sum == 0) return;
        const Point at{field_.size().width - 140, field_.size().height / 2};
        Effect& banner = showEffect(field_, field_.numbers(), "zongshanghai", {.offset = at, .zOrder = 90});
        banner.attachmentNode("gunbai")
            .makeChild<Text>(
                fmt::format("-{}", sum),
                TextStyle{.fontSize = 44, .color = rgb(0xffd640), .outlineColor = rgb(0x8c1206), .outlineWidth = 4})
            .place({.offset = Point{0, -6}, .anchor = Point{0.5f, 0.5f}});
    }

    void playSound(const std::string& name) { audio().play("sound/skill/" + name); }

    BattleField& field_;
    const SkillBeat skill_;
    const Json row_;
    const Scope::Handler then_;
    List<char> appliedHits_;
    // The number of steps and effects that have not ended yet.
    int openSteps_ = 0;
    bool isOver_ = false;
};

}  // namespace

void playSkill(BattleField& field, const SkillBeat& skill, Scope::Handler then) {
    std::make_shared<SkillAnimation>(field, skill, std::move(then))->playSound();
}

namespace {

void collectEffect(const std::string& name, std::set<std::string>& pictures) {
    if (name.empty() || name == "0") return;
    const std::shared_ptr<const EffectDefinition> figure = effectLibrary().get(name);
    for (const AnimationClip& movement : figure->clips)
        for (const EffectLayer& layer : movement.layers)
            if (!layer.pictureName.empty()) pictures.insert(layer.pictureName);
}

// Scripts can contain further scripts. The limit ends those that contain themselves.
constexpr int deepest = 10;

void collectSteps(const Json& skill, const Json& steps, std::set<std::string>& pictures, int depth = 0) {
    static constexpr const char* tables[] = {"data_effect_effect", "data_card_move_card_move",
                                             "data_card_rotation_card_rotation", "data_special_special",
                                             "data_special_special"};
    for (const Json& step : steps) {
        const int kind = step[0].toInt();
        if (kind < 1 || kind > 5 || depth == deepest) continue;
        const Json row = table(tables[kind - 1]).find(step[1]);
        if (kind == 1) collectEffect(row["effectName"].toString(), pictures);
        if (const std::string particle = kind == 1 ? particleOf(row) : ""; !particle.empty()) pictures.insert(particle);
        if (kind == 4) pictures.insert("image_name/rage_image/" + skill["rageSpriteName"].toString() + ".png");
        if (kind == 5) collectEffect("hetiji_2", pictures);
        if (kind == 5) collectEffect("hetiji_1?word=" + skill["name"].toString(), pictures);
        collectSteps(skill, row["arr_funcs"], pictures, depth + 1);
    }
}

}  // namespace

void collectSkillPictures(const BattleRecord& record, std::set<std::string>& pictures) {
    for (const char* always : {"card", "siwang_qishou", "nuqidonghua", "nuqiji_zi", "dazhaoshifang", "zongshanghai"})
        collectEffect(always, pictures);
    std::set<int> skills;
    for (const BattleRecord::Turn& turn : record.turns)
        for (const Beat& beat : turn.beats) {
            if (const auto* skill = std::get_if<SkillBeat>(&beat)) skills.insert(skill->skillId);
            if (const auto* buff = std::get_if<BuffAddedBeat>(&beat))
                collectEffect(table("data_buff_buff").find(buff->buffId)["special"].toString(), pictures);
        }
    for (const int id : skills) {
        const Json skill = table("data_battleskill_battleskill").find(id);
        collectEffect(skill["beEffect"].toString(), pictures);
        collectSteps(skill, skill["arr_funcs"], pictures);
    }
}
