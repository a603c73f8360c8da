/*
 * Plays a recorded fight back on the field. `start` takes over the record, and `next` walks
 * through its turns and gives each beat to the `play` for its type. A `play` that returns false
 * lets the walk go on at once; one that returns true stops it until its callback calls `next`
 * again. `turn_` and `beat_` hold the place in between. `skip` shows the last state instead and
 * reports the damage still missing, and both ways end in `finish`.
 */
#include "game/Battle/BattlePlay.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Sound.h"
#include "game/Battle/SkillShow.h"

namespace {

constexpr int lifeProperty = 21, angerProperty = 79;
constexpr double aMoment = 0.3, aftermath = 0.9, aMark = 0.8, aChange = 0.9;  // the last blow is seen to its end

std::string special(int buff) {
    return buff ? table("data_buff_buff").find(buff)["special"].toString() : "";
}

std::string nameOf(int property) {
    return property == angerProperty ? tr("@BattleAnger")
                                     : table("data_item_nature").find(property)["nature"].toString();
}

}  // namespace

void BattlePlay::start(BattleRecord record, Listener listener) {
    record_ = std::move(record);
    listener_ = std::move(listener);
    turn_ = beat_ = 0;
    round_ = 0;
    reported_ = 0;
    going_ = true;
    skipped_ = false;
    next();
}

// `beat_` moves on before its beat is played, so the next call continues with the one after it and
// `changesAgain` can look ahead.
void BattlePlay::next() {
    for (; turn_ < record_.turns.size(); ++turn_, beat_ = 0) {
        const BattleRecord::Turn& turn = record_.turns[turn_];
        if (turn.round != round_ && listener_.round) listener_.round(turn.round);
        round_ = turn.round;
        while (beat_ < turn.beats.size())
            if (std::visit([this](const auto& beat) { return play(beat); }, turn.beats[beat_++])) return;
        // Once the listener returns true, the loop's own step is not reached, so the callback has
        // to move to the next turn itself. Otherwise this turn would be reported as over again.
        if (listener_.turn && listener_.turn(turn.number, [this] {
                ++turn_;
                beat_ = 0;
                next();
            }))
            return;
    }
    field_.after(aftermath, [this] { finish(); });
}

void BattlePlay::finish() {
    going_ = false;
    // A copy, because `done` may start another record, which replaces `listener_` while the
    // function still runs.
    const Scope::Handler done = listener_.done;
    done();
}

void BattlePlay::report(long long damage) {
    reported_ += damage;
    if (damage > 0 && listener_.damage) listener_.damage(damage);
}

bool BattlePlay::play(const TalentBeat& beat) {
    BattleCard* card = field_.card(beat.spot);
    if (!card || !card->alive()) return false;
    const Value talent = table("data_talent_talent").find(beat.talent);
    field_.showTalent(*card, talent["name"].toString(),
                      table("data_shentong_shentong").find(talent["shentong"])["type"].toInt());
    if (talent["isAct"].toInt() == 0) return false;
    sound().play("sound/battlesfx/shentongfanzhuan");
    field_.run(card->figure(), ::play("shentong", {.speed = 1.3f}), [this] { next(); });
    return true;
}

bool BattlePlay::play(const PropertyBeat& beat) {
    BattleCard* card = field_.card(beat.spot);
    const Value property = table("data_item_nature").find(beat.property);
    const bool number = property["isShowNum"].toInt() == 1, word = property["isShowFont"].toInt() == 1;
    if (!card || !card->alive() || (!number && !word)) return false;
    if (number && beat.change != 0)
        field_.showNumber(*card, std::abs(beat.change),
                          beat.change > 0 ? BattleField::Look::Healing : BattleField::Look::Wound);
    if (word) field_.showChange(*card, nameOf(beat.property), beat.change > 0);
    if (beat.property == angerProperty) card->setAnger(card->anger() + beat.change);
    if (beat.property == lifeProperty) {
        // A gain stops at full life, but a card already above it keeps what it has: 900 of 1000
        // with +300 gives 1000, while 1200 of 1000 with +100 stays at 1200.
        const long long life = std::min(card->lifeLeft() + beat.change, std::max(card->lifeLeft(), card->fullLife()));
        life > 0 ? card->setLife(life) : field_.fall(*card);
    }
    field_.after(changesAgain(beat.spot) ? aChange : aMoment, [this] { next(); });
    return true;
}

// Marks on one card come one after the other, those on others need not wait for them.
bool BattlePlay::changesAgain(Spot spot) const {
    // `beat_` is already past the beat being played. The last beat of a turn finds nothing here
    // and gets the short pause.
    const List<Beat>& beats = record_.turns[turn_].beats;
    const auto* change = beat_ < beats.size() ? std::get_if<PropertyBeat>(&beats[beat_]) : nullptr;
    return change && change->spot == spot;
}

bool BattlePlay::play(const SkillBeat& beat) {
    playSkill(field_, beat, [this, damage = beat.damage(2)] {
        report(damage);
        next();
    });
    return true;
}

bool BattlePlay::play(const BuffBeat& beat) {
    BattleCard* card = field_.card(beat.spot);
    if (!card || !card->alive()) return false;
    if (beat.immune) {
        field_.showWord(*card, tr("@BattleImmune"), BattleField::Tone::Gold);
        return false;
    }
    const Value buff = table("data_buff_buff").find(beat.buff);
    const Value properties = buff["arr_props"], ups = buff["arr_affect"];
    for (int i = 0; i < int(properties.size()); ++i) {
        const int property = properties[i].toInt();
        if (table("data_item_nature").find(property)["isShowFont"].toInt() != 1) continue;
        // The delay counts skipped properties too: the third comes at 1.6 even if the second has
        // no word. The card is looked up again because it may be gone by then.
        field_.after(aMark * i, [this, spot = beat.spot, property, up = ups[i].toInt() != 0] {
            if (const BattleCard* there = field_.card(spot)) field_.showChange(*there, nameOf(property), up);
        });
    }
    card->removeBuff(special(beat.replaced));
    card->addBuff(buff["special"].toString());
    return false;
}

bool BattlePlay::play(const TickBeat& beat) {
    BattleCard* card = field_.card(beat.spot);
    if (!card || !card->alive()) return false;
    const int effect = table("data_buff_buff").find(beat.buff)["effect"].toInt();
    const bool hurts = effect == 4 || effect == 5 || effect == 16 || effect == 17, shows = hurts || effect == 3;
    if (shows && beat.change.value_or(0) != 0)
        field_.showNumber(*card, std::abs(*beat.change),
                          *beat.change < 0 ? BattleField::Look::Wound : BattleField::Look::Healing);
    if (!beat.acts)
        card->removeBuff(special(beat.buff));
    else if (hurts)
        field_.run(card->figure(), ::play("hit"));
    // The record gives the life after the tick, not a difference; without it the card keeps its
    // life.
    if (beat.life) *beat.life > 0 ? card->setLife(*beat.life) : field_.fall(*card);
    if (!shows) return false;
    field_.after(aMoment, [this] { next(); });
    return true;
}

void BattlePlay::skip() {
    // `going_` stays true until `finish`, so `skipped_` is what keeps a second call from
    // scheduling another end.
    if (!going_ || std::exchange(skipped_, true)) return;
    field_.settle();
    for (const auto& [spot, life] : record_.lastLife) {
        BattleCard* card = field_.card(spot);
        if (!card || !card->alive()) continue;
        if (const long long change = life - card->lifeLeft())
            field_.showNumber(*card, std::abs(change),
                              change < 0 ? BattleField::Look::Wound : BattleField::Look::Healing);
        life > 0 ? card->setLife(life) : field_.fall(*card);
    }
    // Starts below zero by what the listener already knows: with 5000 in the record and 3200
    // reported, 1800 is left.
    long long damage = -reported_;
    for (const BattleRecord::Turn& turn : record_.turns)
        for (const Beat& beat : turn.beats)
            if (const auto* skill = std::get_if<SkillBeat>(&beat)) damage += skill->damage(2);
    report(damage);
    field_.after(aftermath, [this] { finish(); });
}
