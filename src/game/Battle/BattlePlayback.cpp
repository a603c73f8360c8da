/*
 * Turns a battle record into timed effects on the field and tells the owner about rounds, damage,
 * turn ends and the end. `playNextBeat` is both the loop and the continuation: it starts beats
 * until one takes time, and that beat's callback enters it again. The position in the record
 * therefore has to be kept in members. Skipping bypasses the remaining beats and takes the final
 * health from the record, but ends through the same `endAndNotify`.
 */
#include "game/Battle/BattlePlayback.h"

#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "game/Battle/SkillAnimation.h"

namespace {

constexpr double beatPauseSeconds = 0.3, endPauseSeconds = 0.9;
// These pauses keep the texts about changed properties of the same card apart: those of a single buff, and those of two
// beats.
constexpr double buffTextIntervalSeconds = 0.8, sameCardPauseSeconds = 0.9;

// Id 0 means that there is no buff, as in a beat that replaces none, so the table is not asked.
std::string buffEffectName(int buff) {
    return buff ? table("data_buff_buff").find(buff)["special"].toString() : "";
}

// The table has a name only for the rage at the beginning of a battle.
std::string battlePropertyName(int propertyId) {
    return propertyId == ragePropertyId ? tr("@BattleAnger") : propertyName(propertyId);
}

}  // namespace

void BattlePlayback::start(BattleRecord record, Callbacks callbacks) {
    record_ = std::move(record);
    callbacks_ = std::move(callbacks);
    turnIndex_ = nextBeatIndex_ = 0;
    roundNumber_ = 0;
    reportedDamage_ = 0;
    isInProgress_ = true;
    isSkipped_ = false;
    playNextBeat();
}

void BattlePlayback::playNextBeat() {
    for (; turnIndex_ < record_.turns.size(); ++turnIndex_, nextBeatIndex_ = 0) {
        const BattleRecord::Turn& turn = record_.turns[turnIndex_];
        // `roundNumber_` starts at 0, so round 1 is announced with its first turn. Later turns of
        // the same round stay silent.
        if (turn.roundNumber != roundNumber_ && callbacks_.onRoundStart) callbacks_.onRoundStart(turn.roundNumber);
        roundNumber_ = turn.roundNumber;
        while (nextBeatIndex_ < turn.beats.size())
            if (std::visit([this](const auto& beat) { return startPlaying(beat); }, turn.beats[nextBeatIndex_++]))
                return;
        // These steps repeat those of the loop header, which is skipped when the function returns
        // here. When the result is false, the loop goes on by itself and `next` must not be called
        // as well, or a turn would be lost.
        if (callbacks_.onTurnEndMayPause && callbacks_.onTurnEndMayPause(turn.recordEntryNumber, [this] {
                ++turnIndex_;
                nextBeatIndex_ = 0;
                playNextBeat();
            }))
            return;
    }
    field_.runAfter(endPauseSeconds, [this] { endAndNotify(); });
}

void BattlePlayback::endAndNotify() {
    // Cleared before the callback, so that `onEnd` sees the playback as over and may call `start`
    // again. The local copy survives the replacement of `callbacks_` by such a call.
    isInProgress_ = false;
    const Scope::Handler onEnd = callbacks_.onEnd;
    onEnd();
}

// All skill damage has to pass through here, because `skipToEnd` relies on the sum to avoid
// reporting any of it twice.
void BattlePlayback::reportDamage(long long damage) {
    reportedDamage_ += damage;
    if (damage > 0 && callbacks_.onSkillDamageToEnemies) callbacks_.onSkillDamageToEnemies(damage);
}

bool BattlePlayback::startPlaying(const TalentBeat& beat) {
    BattleCard* card = field_.livingOrDeadCard(beat.fighter);
    if (!card || !card->isAlive()) return false;
    const Json talent = table("data_talent_talent").find(beat.talentId);
    field_.showTalent(*card, talent["name"].toString(),
                      table("data_shentong_shentong").find(talent["shentong"])["type"].toInt());
    // A talent without an animation of its own only shows its name, and the next beat starts at
    // once.
    if (talent["isAct"].toInt() == 0) return false;
    audio().play("sound/battlesfx/shentongfanzhuan");
    field_.runAction(card->animatedCard(), ::playClip("shentong", {.speedFactor = 1.3f}), [this] { playNextBeat(); });
    return true;
}

bool BattlePlayback::startPlaying(const PropertyChangeBeat& beat) {
    BattleCard* card = field_.livingOrDeadCard(beat.fighter);
    const Json property = table("data_item_nature").find(beat.propertyId);
    const bool showsNumber = property["isShowNum"].toInt() == 1, showsWord = property["isShowFont"].toInt() == 1;
    // A property that shows neither a number nor a word ends here, before the card's rage or
    // health is touched.
    if (!card || !card->isAlive() || (!showsNumber && !showsWord)) return false;
    if (showsNumber && beat.change != 0)
        field_.showRisingNumber(*card, beat.change,
                                beat.change > 0 ? BattleField::NumberKind::Healing : BattleField::NumberKind::Damage);
    if (showsWord) field_.showPropertyChange(*card, battlePropertyName(beat.propertyId), beat.change > 0);
    if (beat.propertyId == ragePropertyId) card->setRage(card->rage() + beat.change);
    if (beat.propertyId == lifePropertyId) {
        // The upper limit is the larger of current and maximum health, so healing never lowers a
        // card that began above its maximum. Damage is not affected: 1200 of 1000 with -300 gives
        // 900.
        const long long health = std::min(card->health() + beat.change, std::max(card->health(), card->maxHealth()));
        field_.setHealthOrKill(*card, health);
    }
    field_.runAfter(nextBeatChangesPropertyOf(beat.fighter) ? sameCardPauseSeconds : beatPauseSeconds,
                    [this] { playNextBeat(); });
    return true;
}

// Property changes of the same card are shown one after the other. A change on another card does not have to wait.
bool BattlePlayback::nextBeatChangesPropertyOf(BattlePosition position) const {
    const List<Beat>& beats = record_.turns[turnIndex_].beats;
    const auto* change =
        nextBeatIndex_ < beats.size() ? std::get_if<PropertyChangeBeat>(&beats[nextBeatIndex_]) : nullptr;
    return change && change->fighter == position;
}

bool BattlePlayback::startPlaying(const SkillBeat& beat) {
    // The damage is reported when the animation has ended. Until then `reportedDamage_` lacks it,
    // so a skip during the animation still includes this skill.
    playSkillAndApplyHits(field_, beat, [this, damage = beat.totalDamage(2)] {
        reportDamage(damage);
        playNextBeat();
    });
    return true;
}

bool BattlePlayback::startPlaying(const BuffAddedBeat& beat) {
    BattleCard* card = field_.livingOrDeadCard(beat.fighter);
    if (!card || !card->isAlive()) return false;
    if (beat.isFighterImmune) {
        field_.showRisingWord(*card, tr("@BattleImmune"), BattleField::WordStyle::Immune);
        return false;
    }
    const Json buff = table("data_buff_buff").find(beat.buffId);
    const Json properties = buff["arr_props"], increases = buff["arr_affect"];
    for (int i = 0; i < int(properties.listSize()); ++i) {
        const int property = properties[i].toInt();
        if (table("data_item_nature").find(property)["isShowFont"].toInt() != 1) continue;
        // Captures the position instead of the card, since the card may have left the field when
        // the text is due. The beat itself does not wait for these texts.
        field_.runAfter(buffTextIntervalSeconds * i,
                        [this, position = beat.fighter, property, isIncrease = increases[i].toInt() != 0] {
                            if (const BattleCard* currentCard = field_.livingOrDeadCard(position))
                                field_.showPropertyChange(*currentCard, battlePropertyName(property), isIncrease);
                        });
    }
    card->removeBuffEffectOnce(buffEffectName(beat.replacedBuffId));
    card->addBuffEffect(buff["special"].toString());
    return false;
}

bool BattlePlayback::startPlaying(const BuffTickOrEndBeat& beat) {
    BattleCard* card = field_.livingOrDeadCard(beat.fighter);
    if (!card || !card->isAlive()) return false;
    constexpr int healingEffect = 3, damagingEffects[] = {4, 5, 16, 17};
    const int effect = table("data_buff_buff").find(beat.buffId)["effect"].toInt();
    const bool isDamaging = std::ranges::find(damagingEffects, effect) != std::end(damagingEffects);
    // Buffs with other effects show no number and take no time, though their icon effect and
    // health are still updated below.
    const bool changesHealth = isDamaging || effect == healingEffect;
    if (changesHealth && beat.firstPropertyChange.value_or(0) != 0)
        field_.showRisingNumber(
            *card, *beat.firstPropertyChange,
            *beat.firstPropertyChange < 0 ? BattleField::NumberKind::Damage : BattleField::NumberKind::Healing);
    if (!beat.isStillActive)
        card->removeBuffEffectOnce(buffEffectName(beat.buffId));
    else if (isDamaging)
        field_.runAction(card->animatedCard(), ::playClip("hit"));
    if (beat.healthAfter) field_.setHealthOrKill(*card, *beat.healthAfter);
    if (!changesHealth) return false;
    field_.runAfter(beatPauseSeconds, [this] { playNextBeat(); });
    return true;
}

void BattlePlayback::skipToEnd() {
    // The exchange sets the flag in the same step, so only the first call during a playback gets
    // past this line.
    if (!isInProgress_ || std::exchange(isSkipped_, true)) return;
    field_.stopEverythingAndResetCards();
    for (const auto& [position, health] : record_.finalHealth) {
        BattleCard* card = field_.livingOrDeadCard(position);
        if (!card || !card->isAlive()) continue;
        // A single number stands for everything skipped: 700 now and 250 at the end shows -450.
        // Equal values show none.
        if (const long long change = health - card->health())
            field_.showRisingNumber(*card, change,
                                    change < 0 ? BattleField::NumberKind::Damage : BattleField::NumberKind::Healing);
        field_.setHealthOrKill(*card, health);
    }
    // Adds up the skills of the whole record, including those already played, and takes off what
    // was reported. If nothing remains, `reportDamage` does not call back.
    long long damage = -reportedDamage_;
    for (const BattleRecord::Turn& turn : record_.turns)
        for (const Beat& beat : turn.beats)
            if (const auto* skill = std::get_if<SkillBeat>(&beat)) damage += skill->totalDamage(2);
    reportDamage(damage);
    field_.runAfter(endPauseSeconds, [this] { endAndNotify(); });
}
