/*
 * Plays one skill of a battle by running its script from the data tables, and lists the pictures
 * that such scripts need beforehand. A script is a list of steps, and a step can start effects,
 * card moves or a staged entrance and then schedule further steps with delays. A counter of open
 * steps, shared by all callbacks, tells when nothing is left to play. Effects can apply the hits
 * while the script runs. The end of the skill applies those that remain, sets the final health and
 * rage, sends the cards home and then calls the handler. The picture collector walks the same
 * scripts without playing them.
 */
#include "game/Battle/SkillAnimation.h"

#include <cmath>
#include <numbers>

#include "data/FighterDefinition.h"
#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/EffectDefinition.h"
#include "engine/ParticleEffect.h"
#include "game/Core/DeviceStrength.h"

namespace {

// Rows may lack these columns, and the animation allows for that: `effZorder` is tested with
// `has`, `particle` and `animName` are read as "0", and an empty `rageSpriteName` shows no
// calligraphy.
const OptionalColumnsRegistrar someEffects{"data_effect_effect", {"effZorder", "particle"}};
const OptionalColumnsRegistrar someMoves{"data_card_move_card_move", {"animName"}};
const OptionalColumnsRegistrar someSkills{"data_battleskill_battleskill", {"rageSpriteName"}};

constexpr float cardHeight = BattleCard::height, cardWidth = BattleCard::width;
// Several hits on the same target are spread over this many seconds.
constexpr double multipleHitsSeconds = 0.24;
// Two heroes take this many seconds to meet for a joint skill.
constexpr double jointSkillDelaySeconds = 0.5;
// The name of a skill is shown for this many seconds.
constexpr double skillNameSeconds = 1;
// The z-order of the acting card. All others have 100.
constexpr int actorZOrder = 200;
// An attacker first draws back for this many seconds, which are part of the time for the whole move.
constexpr double windUpSeconds = 0.07;
constexpr float windUpDistance = 16;
// The field stays dark for this many seconds after a skill, in case the next one needs it dark, too.
constexpr double highlightEndDelaySeconds = 0.06;

// The tables keep times as whole milliseconds, so 250 becomes 0.25.
double secondsFrom(const Json& milliseconds) {
    return milliseconds.toDouble() / 1000;
}

// The angle is measured clockwise from straight up. A target at the same x and a larger y gives 90
// - 90 = 0, one to the right gives 90 - 0 = 90, and one straight below gives 90 + 90 = 180.
float directionDegrees(Point from, Point to) {
    return 90 - std::atan2(to.y - from.y, to.x - from.x) * 180 / std::numbers::pi_v<float>;
}

// Returns the picture of the particles that accompany an effect, or "" if there are none.
std::string particlePictureName(const Json& effect) {
    const std::string name = effect["particle"].toString("0");
    return name == "0" || name.empty() ? "" : "effect/" + name;
}

// The numbers are those in the scripts of the tables.
enum class StepKind { End, PlayEffect, MoveCards, Wait, RageSkill, JointSkill };

// A step is a list with its kind first and the id of its row second. A number that matches no kind
// does nothing in `runStep` except count as ended.
StepKind kindOf(const Json& step) {
    return StepKind(step[0].toInt());
}

// Returns the details of a step, which are in a different table for each kind. The end has none.
Json rowOf(const Json& step) {
    // Both kinds of staged skill share one table. The empty result for the end has no `arr_funcs`,
    // so code that looks for further steps finds none.
    switch (kindOf(step)) {
        case StepKind::PlayEffect:
            return table("data_effect_effect").find(step[1]);
        case StepKind::MoveCards:
            return table("data_card_move_card_move").find(step[1]);
        case StepKind::Wait:
            return table("data_card_rotation_card_rotation").find(step[1]);
        case StepKind::RageSkill:
        case StepKind::JointSkill:
            return table("data_special_special").find(step[1]);
        default:
            return {};
    }
}

// Changes the delays with which `scheduleSteps` starts the steps of a row. By default they stay as
// they are in the table. If the delays are skipped, the extra delay is not used either.
struct StepTiming {
    // This is added to the delay of the first step.
    double extraDelaySeconds = 0;
    // The delays in the table are ignored.
    bool skipsDelays = false;
};

// The animation of a single skill. Its callbacks share ownership of it, so it is destroyed when the last one has run or
// was cancelled.
class SkillAnimation : public std::enable_shared_from_this<SkillAnimation> {
public:
    // The skill is copied, because callbacks refer to its hits long after the caller has returned.
    // `appliedHits_` gets one flag for each hit, in the same order, and they all start as false.
    SkillAnimation(BattleField& field, const SkillBeat& skill, Scope::Handler then)
        : field_(field),
          skill_(skill),
          row_(table("data_battleskill_battleskill").find(skill.skillId)),
          then_(std::move(then)),
          appliedHits_(skill.hits.size()) {}

    void start() {
        if (BattleCard* actor = field_.livingOrDeadCard(skill_.actor)) actor->setZOrder(actorZOrder);
        // A dead or absent actor plays no script, but its hits still count: with no steps,
        // `endSkill` runs at once and applies them.
        const Json steps = isActorAlive() ? columnForDevice("arr_funcs") : Json();
        // The extra one stands for this method itself and is given back by the `endStep` after the
        // loop. An empty script therefore goes from 1 to 0 and ends the skill, while two steps
        // that finish at once go 3, 2, 1, 0.
        openSteps_ = int(steps.listSize()) + 1;
        for (const Json& step : steps) runStep(step);
        endStep();
    }

private:
    // Each of these columns has a simpler variant for weak devices, whose name ends in 2.
    Json columnForDevice(const std::string& column) const { return row_[isStrongDevice() ? column : column + "2"]; }

    bool isActorAlive() const {
        const BattleCard* actor = field_.livingOrDeadCard(skill_.actor);
        return actor && actor->isAlive();
    }

    // Whatever a step starts is added to `openSteps_` before the step itself ends here. A step
    // that plays one effect and schedules two more steps raises the count by 3 and then lowers it
    // by 1, so the skill can't end too early. Once the skill is over, late steps only count
    // themselves out.
    void runStep(const Json& step) {
        if (isOver_) return endStep();
        const StepKind kind = kindOf(step);
        const Json row = rowOf(step);
        if (kind == StepKind::End) endSkill();
        if (kind == StepKind::PlayEffect) playEffect(row);
        if (kind == StepKind::MoveCards) playCardMove(row);
        if (kind == StepKind::Wait) scheduleSteps(row);
        if (kind == StepKind::RageSkill) playRageSkill(row);
        if (kind == StepKind::JointSkill) playJointSkill(row);
        endStep();
    }

    // If the script has no step that ends the skill, the skill ends with the last step.
    void endStep() {
        if (--openSteps_ == 0) endSkill();
    }

    // Steps and delays are paired by index, and the shorter list decides how many run. Each delay
    // counts from this call and not from the step before. With delays of 100 and 300 and an extra
    // delay of 0.5 seconds, the steps start after 0.6 and 0.3 seconds.
    void scheduleSteps(const Json& row, StepTiming timing = {}) {
        const Json steps = row["arr_funcs"], delays = row["arr_funcDelay"];
        for (int i = 0; i < int(std::min(steps.listSize(), delays.listSize())); ++i) {
            // Counted before it is scheduled, so that the waiting step keeps the skill open.
            ++openSteps_;
            field_.runAfter(timing.skipsDelays ? 0 : secondsFrom(delays[i]) + (i == 0 ? timing.extraDelaySeconds : 0),
                            [self = shared_from_this(), step = steps[i]] { self->runStep(step); });
        }
    }

    // Each code in `arr_movePos` is one stop on the way of the effect. The codes 1 and 3 with
    // three targets give one start and three ends, so three copies fly from the actor, each to its
    // own target. A stop with a single point is shared by all copies, and a code without points is
    // left out.
    void playEffect(const Json& row) {
        List<List<Point>> paths;
        for (const Json& code : row["arr_movePos"])
            if (List<Point> points = effectPositions(code.toInt()); !points.empty()) paths.push_back(std::move(points));
        std::size_t copyCount = 1;
        for (const auto& points : paths) copyCount = std::max(copyCount, points.size());
        for (std::size_t copy = 0; copy < copyCount; ++copy) {
            List<Point> path;
            for (const auto& points : paths) path.push_back(points[copy < points.size() ? copy : 0]);
            // With several copies, the number of the copy is also the index of its hit, because
            // code 3 lists the targets in the order of the hits. A single copy gets no index and
            // so applies all hits.
            playEffect(row, path, copyCount > 1 ? std::optional(copy) : std::nullopt);
        }
        // The name, the sound and the shaking belong to the row, so they happen once however many
        // copies fly. The next steps are scheduled even if no copy had a position, so the script
        // goes on.
        if (row["isPlayName"].toInt() == 1) showSkillName();
        if (const std::string sound = row["sfx"].toString("0"); sound != "0") playSound(sound);
        field_.shakeScreen(row["shake"].toInt());
        scheduleSteps(row);
    }

    void playEffect(const Json& row, const List<Point>& path, std::optional<std::size_t> target) {
        if (path.empty()) return;
        enum Turn { AsDrawn = 1, UpsideDown, Ahead };
        // The value `UpsideDown` mirrors the effect for side 2 only, and `Ahead` turns it in the
        // direction of each leg.
        const int turn = row["flipDir"].toInt();
        // Many effects at once are smaller, so that they do not cover each other.
        const bool isOneOfMany = target && skill_.hits.size() > 3;
        // The scale is in thousandths and is 1 if missing. A value of 800 gives 0.8, or 0.6 for
        // one of four copies.
        const float scale = float(row["scale"].toDouble(1000)) / 1000 * (isOneOfMany ? 0.75f : 1);
        // Only an explicit 0 puts the effect below the cards. Without the column it is above them.
        const bool isBelowCards = row.has("effZorder") && row["effZorder"].toInt() == 0;
        EffectOptions options{.position = path.front(),
                              .scale = scale,
                              .onFinishedOrStopped = [self = shared_from_this()] { self->endStep(); }};
        // The effect itself chooses the moment of impact through its event. Hits for which no such
        // event comes are applied by `endSkill`.
        if (row["isEffect"].toInt() == 1)
            options.eventHandlers["atkEff"] = [self = shared_from_this(), target] { self->applyHits(target); };
        // The effect counts as open until its handler reports that it has finished or was stopped.
        // Counting it before it starts keeps the order right even if it ends at once.
        ++openSteps_;
        Effect& effect = playEffectOnce(field_, isBelowCards ? field_.layerBelowCards() : field_.layerAboveCards(),
                                        row["effectName"].toString(), std::move(options));
        const bool isFlipped = turn == UpsideDown && skill_.actor.sideNumber == 2;
        if (isFlipped) effect.setScale(scale, -scale);
        if (const std::string particlePicture = particlePictureName(row); !particlePicture.empty()) {
            ParticleOptions trail{.lifeSeconds = 0.5f, .pictureName = particlePicture};
            if (path.size() > 1) {
                // The particles trail behind the effect, which may itself be turned in the direction of its movement.
                const Point last = path.back(), mirrored{last.x, 2 * path.front().y - last.y};
                // The particles are a child of the effect, so their direction is relative to it.
                // An effect that turns ahead needs just 180, straight behind. A flipped one
                // mirrors its children: for a flight from y 200 to y 500 the direction is taken to
                // y -100, and the flip turns it back the right way on the screen.
                trail.directionDegreesFromUp =
                    180 + (turn == Ahead ? 0 : directionDegrees(path.front(), isFlipped ? mirrored : last));
                trail.totalSpreadDegrees = 20;
                trail.initialSpeed = 450;
                trail.particleSize = 9;
            }
            effect.addChild(std::make_unique<ParticleEffect>(trail), {.parentAnchor = Point{0.5f, 0.5f}, .zOrder = -1});
        }
        List<Action> legs;
        // The leg to point i uses time i - 1, so three points need two times. Turning takes no
        // time and comes before the leg. A path with one point has no legs, and the effect stays
        // where it is.
        for (std::size_t i = 1; i < path.size(); ++i) {
            if (turn == Ahead) legs.push_back(rotateTo(0, directionDegrees(path[i - 1], path[i])));
            legs.push_back(moveTo(secondsFrom(row["arr_moveTime"][std::ptrdiff_t(i) - 1]), path[i]));
        }
        if (!legs.empty()) field_.runAction(effect, allInSequence(std::move(legs)));
    }

    // Applies the hit with the given index, or every hit if there is none. The flags make sure
    // that no hit is applied twice, even if several effects send their event for the same target.
    void applyHits(std::optional<std::size_t> target) {
        bool isFirstTarget = true;
        for (std::size_t i = 0; i < skill_.hits.size(); ++i) {
            if ((target && *target != i) || appliedHits_[i]) continue;
            // Set before the card is checked, so that a hit on a dead or absent card counts as
            // done and `endSkill` does not see it as pending.
            appliedHits_[i] = true;
            const Hit& hit = skill_.hits[i];
            const BattleCard* card = field_.livingOrDeadCard(hit.target);
            if (!card || !card->isAlive()) continue;
            // A hit without a known health leaves the health as it was.
            const long long oldHealth = card->health(), newHealth = hit.healthAfter.value_or(oldHealth);
            for (int hitNumber = 1; hitNumber <= hit.hitCount; ++hitNumber) {
                // The health moves in equal parts from the value before the first hit. From 1000
                // to 400 in 3 hits gives 800, 600 and 400. The last part is exactly the new
                // health, whatever the division cuts off on the way.
                const long long health = oldHealth + (newHealth - oldHealth) * hitNumber / hit.hitCount;
                // The reference to the hit stays valid because it points into `skill_`, which
                // `self` keeps alive.
                const auto apply = [self = shared_from_this(), &hit, hitNumber, health, playsSound = isFirstTarget] {
                    self->applyHit(hit, hitNumber, health, playsSound);
                };
                if (hitNumber == 1)
                    apply();
                else
                    field_.runAfter(multipleHitsSeconds * (hitNumber - 1) / hit.hitCount, apply);
            }
            // Only the first living target of a call makes a sound and shakes the screen, so that
            // a hit on a whole side does not repeat both for every card.
            isFirstTarget = false;
        }
    }

    void applyHit(const Hit& hit, int hitNumber, long long health, bool playsSound) {
        BattleCard* card = field_.livingOrDeadCard(hit.target);
        // A delayed hit can arrive after `endSkill` has set the final health, which it must not
        // overwrite.
        if (!card || isOver_) return;
        // The share is rounded up: 100 in 3 hits shows 34 each time, and 1 in 3 hits still shows 1
        // instead of nothing.
        const long long amount = ((hit.isHealing ? hit.healingAmount : hit.damage) + hit.hitCount - 1) / hit.hitCount;
        // Fighters die only at the end of the skill.
        if (health > 0)
            card->setHealthIfAlive(health);
        else
            card->setHealthBarOnly(0);
        // The rage after the hit and the words hold for the hit as a whole, so its later parts do
        // not repeat them.
        if (hitNumber == 1) {
            setRageAfterHit(hit, *card);
            showHitWords(hit, *card);
        }

        if (playsSound) {
            if (const std::string sound = columnForDevice("sfx").toString("0"); sound != "0") playSound(sound);
            field_.shakeScreen(columnForDevice("shake").toInt());
        }
        // Clips and recoil move the card inside its node, while `playCardMove` moves the node
        // itself. A card can therefore be hit while it is on its way.
        field_.runAction(card->animatedCard(), ::playClip(hit.isDodged ? "dodge" : hit.isHealing ? "heal" : "hit"));
        // A dodged hit has no effect, number or recoil, just its clip and its word.
        if (hit.isDodged) return;
        if (const std::string effect = columnForDevice("beEffect").toString("0"); effect != "0")
            playEffectOnce(field_, field_.layerAboveCards(), effect, {.position = card->position() + Point{0, 14}});
        if (amount == 0) return;
        const bool isCritical = hit.isCritical && !hit.isHealing;
        field_.showRisingNumber(*card, amount,
                                hit.isHealing ? BattleField::NumberKind::Healing
                                : isCritical  ? BattleField::NumberKind::Critical
                                              : BattleField::NumberKind::Damage,
                                hit.hitCount > 1 ? hitNumber : 0);
        if (isCritical) field_.shakeScreen(1);
        if (hit.isHealing) return;
        // Only the last part of a critical or deadly hit freezes the field and pushes the card
        // further, so a hit in several parts does this once.
        const bool isHeavy = (isCritical || health <= 0) && hitNumber == hit.hitCount;
        if (isHeavy) field_.freezeBriefly();
        playRecoil(*card, isHeavy ? 26.f : 12.f);
    }

    // The card is pushed back, away from the attacker.
    void playRecoil(BattleCard& card, float distance) {
        // Damage from a fighter's own side does not push the card.
        if (skill_.actor.sideNumber == card.battlePosition.sideNumber) return;
        // These positions are inside the card's own node, where home is the middle of the card.
        // The recoil ends there, so repeated hits do not shift the card bit by bit.
        const Point home{cardWidth / 2, cardHeight / 2},
            pushedBack{cardWidth / 2,
                       cardHeight / 2 + distance * BattleField::forwardDirectionY(skill_.actor.sideNumber)};
        field_.runAction(card.animatedCard(),
                         sequence(moveTo(0.04, pushedBack, Easing::Out), moveTo(0.16, home, Easing::InOut)));
    }

    // The values are the rage after the hit and not changes, so setting them again does no harm. A
    // missing value leaves the rage alone. If the actor hits itself, the value of the target is
    // set last and stays.
    void setRageAfterHit(const Hit& hit, BattleCard& card) {
        if (BattleCard* actor = field_.livingOrDeadCard(skill_.actor); actor && hit.actorRageAfter)
            actor->setRage(*hit.actorRageAfter);
        if (hit.rageAfter) card.setRage(*hit.rageAfter);
    }

    void showHitWords(const Hit& hit, const BattleCard& card) {
        // The words stand above each other.
        int wordCount = 0;
        const auto showWord = [&](const char* word, BattleField::WordStyle style) {
            field_.showRisingWord(card, tr(word), style, wordCount++);
        };
        if (hit.isDodged) showWord("@BattleDodged", BattleField::WordStyle::Dodged);
        if (hit.isCritical) showWord("@BattleCritical", BattleField::WordStyle::Critical);
        if (hit.isBlocked) {
            showWord("@BattleBlocked", BattleField::WordStyle::Blocked);
            playSound("gedang");
        }
        if (hit.immunity != Hit::Immunity::None)
            showWord(hit.immunity == Hit::Immunity::Physical ? "@BattleImmuneForce" : "@BattleImmuneMagic",
                     BattleField::WordStyle::Immune);
    }

    void playCardMove(const Json& row) {
        std::string clipName = row["animName"].toString("0");
        // These clips are the same for both sides. For side 2, other names get the ending "Up", so
        // "attack" becomes "attackUp", which still starts with "attack" for the test below.
        const bool hasOneDirection = clipName == "trick" || clipName.starts_with("skill_yinshen");
        if (skill_.actor.sideNumber == 2 && !hasOneDirection && clipName != "0") clipName += "Up";
        const float speed = float(row["animSpeed"].toDouble(1000)) / 1000;
        // The value 2 moves every card that is hit. Otherwise the actor moves alone, and it may be
        // missing from the field, hence the check in the loop.
        for (BattleCard* card :
             row["target"].toInt() == 2 ? targets() : List<BattleCard*>{field_.livingOrDeadCard(skill_.actor)}) {
            if (!card) continue;
            if (clipName != "0") field_.runAction(card->animatedCard(), ::playClip(clipName, {.speedFactor = speed}));
            List<Action> legs;
            Point position = card->position();
            for (int i = 0; i < int(row["arr_pos"].listSize()); ++i) {
                // The end of one leg is the start of the next, so codes that move a card relative
                // to its place add up.
                position = cardPosition(row["arr_pos"][i].toInt(), *card, position);
                const double moveSeconds = secondsFrom(row["arr_time"][i]);
                // Only the first leg of an attack can draw back, and only if it lasts longer than
                // 0.14 seconds. A leg of 0.3 seconds becomes 0.07 back and 0.23 forward, so the
                // steps that are timed to the impact still fit. The second part goes to a fixed
                // position, so drawing back does not change where the card stops.
                const bool lunges = i == 0 && clipName.starts_with("attack") && moveSeconds > 2 * windUpSeconds;
                if (lunges) {
                    const Point back{0,
                                     -windUpDistance * BattleField::forwardDirectionY(card->battlePosition.sideNumber)};
                    legs.push_back(moveBy(windUpSeconds, back, Easing::Out));
                }
                legs.push_back(lunges ? moveTo(moveSeconds - windUpSeconds, position, Easing::In)
                                      : moveTo(moveSeconds, position, Easing::InOut));
            }
            field_.runAction(*card, allInSequence(std::move(legs)));
        }
        // Targets that are knocked to another cell slide there as part of the move. Their z-order
        // of 120 puts them above the resting cards but below the actor. `endSkill` sends them back
        // to their own cells.
        for (const Hit& hit : skill_.hits)
            if (BattleCard* card = field_.livingOrDeadCard(hit.target); card && hit.brieflyKnockedTo.sideNumber != 0) {
                card->setZOrder(120);
                field_.runAction(*card, moveTo(0.15, targetPosition(hit), Easing::Out));
            }
        // The delays count from the start of the move, so a following effect can begin while the
        // card is still moving.
        scheduleSteps(row);
    }

    // A fighter with several hits is listed once for each of them, and targets without a card are
    // left out.
    List<BattleCard*> targets() const {
        List<BattleCard*> cards;
        for (const Hit& hit : skill_.hits)
            if (BattleCard* card = field_.livingOrDeadCard(hit.target)) cards.push_back(card);
        return cards;
    }

    // A target that is knocked to another cell is half a card closer to the middle.
    Point targetPosition(const Hit& hit) const {
        if (hit.brieflyKnockedTo.sideNumber == 0) return field_.cellCenter(hit.target);
        return field_.cellCenter(hit.brieflyKnockedTo) +
               Point{0, BattleField::forwardDirectionY(hit.brieflyKnockedTo.sideNumber) * cardHeight / 2};
    }

    // Effects and attackers aim at the cell to which the target is knocked, if there is one. A
    // skill without hits aims at cell 2 of the other side: 3 - 1 is side 2, and 3 - 2 is side 1.
    BattlePosition firstTarget() const {
        if (skill_.hits.empty()) return {3 - skill_.actor.sideNumber, 2};
        const Hit& hit = skill_.hits.front();
        return hit.brieflyKnockedTo.sideNumber ? hit.brieflyKnockedTo : hit.target;
    }

    // Returns the start and end positions of effects for their code in the tables. Code 3 has one position for each
    // target.
    List<Point> effectPositions(int code) const {
        const BattlePosition actorPosition = skill_.actor, first = firstTarget();
        const float width = field_.size().width, height = field_.size().height;
        // Side 2 has the edge at full height, side 1 the one at 0.
        const auto screenEdge = [&](int side) { return side == 2 ? height : 0.f; };
        const BattleCard* actor = field_.livingOrDeadCard(actorPosition);
        // The present position of the card is used and not its cell, so an effect starts at an
        // actor who has already moved forward.
        const Point start = actor ? actor->position() : field_.cellCenter(actorPosition);
        switch (code) {
            case 1:
                return {start};
            case 2:
                return {start + Point{0, 0.9f * cardHeight * BattleField::forwardDirectionY(actorPosition.sideNumber)}};
            case 3: {
                List<Point> positions;
                // One point for each hit, in the same order and without leaving any out, because
                // `playEffect` uses the index of the point as the index of the hit.
                for (const Hit& hit : skill_.hits) positions.push_back(targetPosition(hit));
                return positions;
            }
            case 4:
                return {field_.sideCenter(first.sideNumber)};
            case 5:
                return {{width / 2, height / 2}};
            case 6:
                return {field_.sideCenter(actorPosition.sideNumber)};
            case 7:
                return {{width / 2, screenEdge(first.sideNumber)}};
            case 8:
                return {{width / 2, screenEdge(actorPosition.sideNumber)}};
            case 9:
                return {{start.x, screenEdge(actorPosition.sideNumber)}};
            case 10:
                return {{field_.cellCenter(first).x, screenEdge(first.sideNumber)}};
            case 11:
                return {field_.cellCenter(first.frontCellOfColumn())};
            case 12:
                // Maps cells 4 to 6 to cell 5 and cells 1 to 3 to cell 2, so a target in cell 6
                // gives cell 5.
                return {field_.cellCenter({first.sideNumber, first.cellNumber > 3 ? 5 : 2})};
            default:
                // An unknown code has no points, and `playEffect` leaves it out of the path.
                return {};
        }
    }

    // Returns the position that a card moves to for its code in the tables. Attackers stop in front of their target.
    Point cardPosition(int code, const BattleCard& mover, Point current) const {
        const BattlePosition first = firstTarget();
        const Point targetCenter = skill_.hits.empty() ? field_.cellCenter(first) : targetPosition(skill_.hits.front());
        const float forward = BattleField::forwardDirectionY(mover.battlePosition.sideNumber);
        // One card height from the cell towards the other side. This depends on the side of the
        // target, so it is the same place whoever moves there.
        const auto inFrontOf = [&](BattlePosition cell) {
            return field_.cellCenter(cell) + Point{0, cardHeight * BattleField::forwardDirectionY(first.sideNumber)};
        };
        // A full card height beyond the edge on the target's side, so that the card is completely
        // out of sight.
        const float offScreenY = first.sideNumber == 2 ? field_.size().height + cardHeight : -cardHeight;
        switch (code) {
            case 2:
                return targetCenter + Point{0, -cardHeight * forward};
            case 3:
                return targetCenter;
            case 4:
                return {field_.size().width / 2, field_.size().height / 2};
            case 5:
                return inFrontOf(first.frontCellOfColumn());
            case 6:
                return inFrontOf({first.sideNumber, 2});
            case 7:
                // Uses the cell of the last hit, while the other codes go by the first.
                return inFrontOf({first.sideNumber, skill_.hits.empty() ? 2 : skill_.hits.back().target.cellNumber});
            case 8:
                return inFrontOf({first.sideNumber, first.cellNumber > 3 ? 5 : 2});
            case 9:
                return current + Point{-0.9f * cardWidth, 0};
            case 10:
                return current + Point{0.9f * cardWidth, 0};
            case 11:
                return current + Point{0, 0.9f * cardHeight * forward};
            case 13:
                return {field_.cellCenter(first).x, offScreenY};
            case 14:
                return {field_.size().width / 2, offScreenY};
            default:
                // A leg with any other code keeps the card in place and so works as a pause.
                return current;
        }
    }

    void showSkillName() {
        BattleCard* actor = field_.livingOrDeadCard(skill_.actor);
        if (!actor) return;
        Effect& flash = playEffectOnce(field_, field_.layerAboveCards(), "nuqidonghua", {.zOrder = 50});
        // The flash follows the actor, who may move while the name is shown.
        field_.moveWithCard(flash, *actor, {0, -20}, skillNameSeconds);
        // The text belongs to a node of the effect, so it takes part in its animation and
        // disappears with it.
        flash.attachmentNode("anger_ttf")
            .makeChild<Text>(row_["name"].toString(), TextStyle{.fontSize = 30,
                                                                .color = rgb(0xfff2d2),
                                                                .outlineColor = rgb(0x5a1712),
                                                                .outlineWidth = 3,
                                                                .letterSpacing = 3})
            .setAnchor({0.5f, 0.5f});
    }

    // The sizes in the table refer to a picture that was 1.5 times smaller than the present one.
    void showCalligraphy(Point position, float size) {
        constexpr float pictureScale = 1.5f;
        const std::string name = row_["rageSpriteName"].toString();
        if (name.empty()) return;
        Picture& calligraphy = field_.layerAboveCards().makeChild<Picture>("image_name/rage_image/" + name + ".png");
        calligraphy.place({.offset = position, .zOrder = 60});
        // The picture starts invisible at about 2.7 times its size and shrinks to its final size
        // within 0.1 seconds, like a stamp. A size of 1 in the table ends at a scale of about
        // 0.67. The picture removes itself after 0.9 seconds in all.
        calligraphy.setScale(4 / pictureScale);
        calligraphy.setOpacity(0);
        field_.runAction(calligraphy,
                         sequence(together(scaleTo(0.1, size / pictureScale, Easing::In), fadeTo(0.1, 255)), wait(0.6),
                                  together(moveBy(0.2, {-600, 0}, Easing::In), fadeTo(0.2, 0)), destroySelf()));
    }

    List<BattleCard*> actorAndTargets() const {
        List<BattleCard*> cards = targets();
        cards.push_back(field_.livingOrDeadCard(skill_.actor));
        return cards;
    }

    // Heroes of the player's side first move to the front. Enemies skip this part.
    void playRageSkill(const Json& row) {
        field_.fadeOutRisingTexts();
        field_.highlightCards(actorAndTargets());
        BattleCard& actor = *field_.livingOrDeadCard(skill_.actor);
        // Without the staging, the steps need not wait for it, so an enemy's skill starts them
        // without their delays.
        if (actor.battlePosition.sideNumber != 1) {
            showSkillName();
            return scheduleSteps(row, {.skipsDelays = true});
        }
        if (const std::string voice = FighterDefinition(actor.heroId)["battleSound"].toString(); !voice.empty())
            audio().play("sound/person/" + voice, AudioPlayer::Kind::Voice);
        playSound("skill_nuqidonghua");
        const double growSeconds = secondsFrom(row["rage_bigger"]), staySeconds = secondsFrom(row["rage_stay"]),
                     shrinkSeconds = secondsFrom(row["rage_smaller"]);
        // The name of the skill stands slightly below the centre, with the hero above it.
        const double captionOffset = table("data_atk_number_time_time").onlyRow()["anger_posy"].toDouble() / 1000;
        const Point caption{field_.size().width / 2, field_.size().height * float(0.5 + captionOffset)};
        const Point front = caption + Point{0, 0.95f * cardHeight};
        actor.setZOrder(2500);
        // The hero ends in its own cell and at its usual size, so that the moves of the script
        // begin from there.
        field_.runAction(
            actor, sequence(together(moveTo(growSeconds, front, Easing::Out), scaleTo(growSeconds, 1.9f, Easing::Out)),
                            wait(staySeconds),
                            together(moveTo(shrinkSeconds, field_.cellCenter(actor.battlePosition)),
                                     scaleTo(shrinkSeconds, actor.usualScale))));
        playEffectOnce(field_, field_.layerAboveCards(), "nuqiji_zi", {.position = caption, .zOrder = 40});
        playEffectOnce(field_, field_.layerAboveCards(), "dazhaoshifang", {.position = front, .zOrder = 30});
        showCalligraphy(caption, float(row["fontRate"].toDouble(1000)) / 1000);
        // The steps do not wait for the hero's movement to end. The delays in the row have to
        // leave time for it.
        scheduleSteps(row);
    }

    // Two heroes perform the skill together. A partner who is not on the field appears as a guest.
    void playJointSkill(const Json& row) {
        BattleCard& actor = *field_.livingOrDeadCard(skill_.actor);
        // Only the first hero in the list can be the partner, and 0 means that there is none.
        const int partnerHeroId = FighterDefinition(actor.heroId)["groupNeed"][0].toInt();
        BattleCard* partner = nullptr;
        // A dead partner does not count, and for the player's side a guest then takes its place.
        for (BattleCard* card : field_.livingAndDeadCards(actor.battlePosition.sideNumber))
            if (card->heroId == partnerHeroId && card->isAlive()) partner = card;

        List<BattleCard*> highlighted = actorAndTargets();
        if (partner) highlighted.push_back(partner);
        field_.fadeOutRisingTexts();
        field_.highlightCards(highlighted);
        if (actor.battlePosition.sideNumber != 1) {
            showSkillName();
            return scheduleSteps(row, {.skipsDelays = true});
        }
        const bool isGuest = !partner && partnerHeroId;
        if (isGuest) partner = &field_.addSkillGuestCard({.heroId = partnerHeroId}, actor.battlePosition.sideNumber);

        const Point middle{field_.size().width / 2, field_.size().height * 0.5f};
        playEffectOnce(field_, field_.layerAboveCards(), "hetiji_2",
                       {.position = middle, .zOrder = -10, .scale = 0.75f});
        playEffectOnce(field_, field_.layerAboveCards(), "hetiji_1?word=" + row_["name"].toString(),
                       {.position = middle + Point{0, -1.15f * cardHeight}, .zOrder = 20, .scale = 0.85f});
        playSound("skill_nuqidonghua");
        // The two heroes meet left (-1) and right (1) of the middle, drift 10 towards each other
        // and go home, which takes 0.2 + 0.42 + 0.13 = 0.75 seconds.
        const auto moveToMiddle = [&](BattleCard& card, float side, Point home, Scope::Handler then) {
            card.setZOrder(2500);
            const Point meetingPoint = middle + Point{side * 0.85f * cardWidth, 0};
            field_.runAction(
                card,
                sequence(together(moveTo(0.2, meetingPoint, Easing::Back), scaleTo(0.2, 1.5f)),
                         moveBy(0.42, {side * -10, 0}), together(moveTo(0.13, home), scaleTo(0.13, card.usualScale))),
                std::move(then));
        };
        moveToMiddle(actor, -1, field_.cellCenter(actor.battlePosition), {});
        if (isGuest) {
            // A guest has no cell, so it comes from beyond the right edge, returns there and is
            // destroyed only when it has arrived.
            const Point outside{field_.size().width + cardWidth, middle.y};
            partner->setPosition(outside);
            moveToMiddle(*partner, 1, outside, [partner] { partner->destroy(); });
        } else if (partner) {
            moveToMiddle(*partner, 1, field_.cellCenter(partner->battlePosition), {});
        }
        // Only the first step waits for the meeting: a delay of 200 in the table becomes 0.7
        // seconds.
        scheduleSteps(row, {.extraDelaySeconds = jointSkillDelaySeconds});
    }

    // Several paths lead here: a step that ends the skill, the last open step and the timer below.
    // `isOver_` lets just one of them finish the skill, so `then_` is called once.
    void endSkill() {
        if (isOver_) return;
        // `applyHits` marks every hit, so a later call passes this test.
        if (std::ranges::count(appliedHits_, false) > 0) {
            // The script had no effect for these hits.
            applyHits(std::nullopt);
            field_.runAfter(multipleHitsSeconds, [self = shared_from_this()] { self->endSkill(); });
            return;
        }
        isOver_ = true;
        // Sets the exact health after the skill and removes those who have none left. Up to now, a
        // fighter without health only had an empty bar, so that it could still show its hits.
        for (const Hit& hit : skill_.hits) {
            BattleCard* card = field_.livingOrDeadCard(hit.target);
            if (!card || !card->isAlive()) continue;
            const long long health = hit.healthAfter.value_or(card->health());
            field_.setHealthOrKill(*card, health);
        }
        // This comes after the deaths, so that fighters who have just died get no rage and show no
        // change.
        for (const SkillBeat::RageChange& change : skill_.rageChanges)
            if (BattleCard* card = field_.livingOrDeadCard(change.fighter); card && card->isAlive()) {
                // If the fighter was hit as well, the change is relative to the rage after that hit, because the card's
                // rage may already include the change.
                const auto ownHit = std::ranges::find(skill_.hits, change.fighter, &Hit::target);
                const bool isRageKnown = ownHit != skill_.hits.end() && ownHit->rageAfter;
                // With a rage of 50 after the hit and a change of 25, the result is 75, even if
                // the card shows 75 already.
                card->setRage((isRageKnown ? *ownHit->rageAfter : card->rage()) + change.change);
                field_.showPropertyChange(*card, tr("@BattleAnger"), change.change > 0);
            }
        if (row_["sum"].toInt() == 1) showTotalDamage();

        // The cards return first, then `then_` runs, and the highlight ends 0.06 seconds after
        // that.
        const double returnSeconds = secondsFrom(table("data_atk_number_time_time").onlyRow()["back_time"]);
        field_.endHighlightAfter(returnSeconds + highlightEndDelaySeconds);
        field_.returnCardsToCells(returnSeconds);
        field_.runAfter(returnSeconds, [self = shared_from_this()] {
            // The z-orders must be reset before `then_`, because the next skill may start in it
            // and raise its own actor at once.
            for (BattleCard* card : self->field_.livingAndDeadCards()) card->setZOrder(100);
            self->then_();
        });
    }

    void showTotalDamage() {
        // Counts only the damage to the other side. A skill that just heals has none and shows no
        // banner.
        const long long damage = skill_.totalDamage(3 - skill_.actor.sideNumber);
        if (damage == 0) return;
        const Point position{field_.size().width - 140, field_.size().height / 2};
        Effect& banner =
            playEffectOnce(field_, field_.risingTextLayer(), "zongshanghai", {.position = position, .zOrder = 90});
        banner.attachmentNode("gunbai")
            .makeChild<Text>(
                fmt::format("-{}", damage),
                TextStyle{.fontSize = 44, .color = rgb(0xffd640), .outlineColor = rgb(0x8c1206), .outlineWidth = 4})
            .place({.offset = Point{0, -6}, .anchor = Point{0.5f, 0.5f}});
    }

    void playSound(const std::string& name) { audio().play("sound/skill/" + name); }

    BattleField& field_;
    const SkillBeat skill_;
    const Json row_;
    const Scope::Handler then_;
    // One flag for each hit in `skill_`, by the same index.
    List<char> appliedHits_;
    // The number of steps and effects that have not ended yet.
    int openSteps_ = 0;
    // Once this is set, remaining steps and delayed hits no longer change the field.
    bool isOver_ = false;
};

}  // namespace

void playSkillAndApplyHits(BattleField& field, const SkillBeat& skill, Scope::Handler then) {
    // The animation must belong to a shared pointer before it starts, because its callbacks take
    // their share from it. After this line, only those callbacks keep it alive.
    std::make_shared<SkillAnimation>(field, skill, std::move(then))->start();
}

namespace {

// Adds the pictures of all clips and layers of an effect. An empty name and "0" both mean that
// there is no effect.
void collectEffectPictures(const std::string& name, std::set<std::string>& pictures) {
    if (name.empty() || name == "0") return;
    const std::shared_ptr<const EffectDefinition> effect = effectLibrary().getOrDefault(name);
    for (const AnimationClip& clip : effect->clips)
        for (const EffectLayer& layer : clip.layers)
            if (!layer.pictureName.empty()) pictures.insert(layer.pictureName);
}

// Scripts can contain further scripts. The limit ends those that contain themselves.
constexpr int maxScriptDepth = 10;

// Follows the scripts in the same way as `runStep`, but without delays. A kind of step that shows
// new pictures has to be added in both places.
void collectStepPictures(const Json& skill, const Json& steps, std::set<std::string>& pictures, int depth = 0) {
    // The outermost script has depth 0, so ten levels are read and the eleventh is not.
    if (depth == maxScriptDepth) return;
    for (const Json& step : steps) {
        const StepKind kind = kindOf(step);
        const Json row = rowOf(step);
        if (kind == StepKind::PlayEffect) {
            collectEffectPictures(row["effectName"].toString(), pictures);
            if (const std::string particle = particlePictureName(row); !particle.empty()) pictures.insert(particle);
        }
        if (kind == StepKind::RageSkill)
            pictures.insert("image_name/rage_image/" + skill["rageSpriteName"].toString() + ".png");
        if (kind == StepKind::JointSkill) {
            // These effects are named in `playJointSkill` and not in the tables, so both places
            // must use the same names.
            collectEffectPictures("hetiji_2", pictures);
            collectEffectPictures("hetiji_1?word=" + skill["name"].toString(), pictures);
        }
        collectStepPictures(skill, row["arr_funcs"], pictures, depth + 1);
    }
}

}  // namespace

// Adds the pictures for the skills and the added buffs of all turns to the set, which keeps what
// it already holds.
void addFightPictureNames(const BattleRecord& record, std::set<std::string>& pictureNames) {
    // Effects that do not depend on the skills in the record. The code above plays the last four
    // by name, so a change of name there must be repeated here.
    for (const char* always : {"card", "siwang_qishou", "nuqidonghua", "nuqiji_zi", "dazhaoshifang", "zongshanghai"})
        collectEffectPictures(always, pictureNames);
    // A fight repeats the same skills in many turns, and the set makes sure that each script is
    // read once.
    std::set<int> skills;
    for (const BattleRecord::Turn& turn : record.turns)
        for (const Beat& beat : turn.beats) {
            if (const auto* skill = std::get_if<SkillBeat>(&beat)) skills.insert(skill->skillId);
            if (const auto* buff = std::get_if<BuffAddedBeat>(&beat))
                collectEffectPictures(table("data_buff_buff").find(buff->buffId)["special"].toString(), pictureNames);
        }
    for (const int id : skills) {
        const Json skill = table("data_battleskill_battleskill").find(id);
        collectEffectPictures(skill["beEffect"].toString(), pictureNames);
        collectStepPictures(skill, skill["arr_funcs"], pictureNames);
    }
}
