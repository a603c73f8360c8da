#include "game/Battle/BattleCard.h"

#include "data/HeroCard.h"
#include "data/Tables.h"
#include "data/Thing.h"
#include "engine/Artist.h"
#include "ui/CardName.h"

namespace {

constexpr Size paintingSize{99, 112};  // down to the strip with his name
constexpr float paintingRaised = 22;

// What is larger than any card: the dragons of the world and of the guilds.
bool isBeast(int card) {
    return card == 4901 || card == 4902;
}

Thing heroOf(const Fighter& who) {
    return {.kind = ITEM_TYPE::xiake, .id = who.card, .star = who.star, .cls = who.cls, .costume = who.costume};
}

// Where somebody has painted him, as he is dressed; else a character stands for him.
std::string paintingOf(const Fighter& who) {
    const std::string painting = heroOf(who).half();
    return !painting.empty() && artist().isPainted(painting) ? painting : "";
}

// The enemy's cards have an iron rim with cut corners: the colour of a card only tells its quality.
std::string faceOf(Spot where, const Fighter& who) {
    const Thing hero = heroOf(who);
    if (isBeast(who.card))
        return fmt::format("card?picture={}&veil=effect/moon&quality=6&glyph={}", hero.half(),
                           hero.row()["glyph"].toString());
    std::string glyph = paintingOf(who).empty() ? table("data_item_item").find(who.costume)["glyph"].toString() : "　";
    if (glyph.empty()) glyph = HeroCard(who.card, who.cls)["glyph"].toString("侠");
    return fmt::format("card?quality={}&glyph={}{}", hero.quality(), glyph, where.side == 2 ? "&foe=1" : "");
}

// The player's own figure has his name, but only on his side.
std::string nameOf(Spot where, const Fighter& who) {
    if (!who.name.empty()) return who.name;
    const bool stranger = where.side == 2 && Thing::hero(who.card).isOwnFigure();
    return stranger ? HeroCard(who.card, who.cls)["name"].toString() : Thing::hero(who.card, who.cls).name();
}

// On a strip of the card's colour, which comes and goes with it.
std::unique_ptr<Node> namePlate(const std::string& name, int quality) {
    constexpr float firstLine = 26, secondLine = 12, foot = -14.6f;
    auto plate = std::make_unique<Node>();
    auto text = std::make_unique<CardName>(name, BattleCard::width);
    const float high = firstLine + (text->lines() > 1 ? secondLine : 0);
    plate->make<Picture>(fmt::format("card/strip?tint={}&h={}", quality, high))
        .place({.at = Point{0, foot}, .anchor = Point{0.5f, 0}});
    plate->add(std::move(text));
    return plate;
}

}  // namespace

BattleCard::BattleCard(Spot where, const Fighter& who, bool bars)
    : Widget({width, height}),
      spot(where),
      hero(who.card),
      large(who.scale),
      figure_(make<Effect>(faceOf(where, who))),
      fullLife_(who.fullLife),
      life_(std::max(0ll, who.life)) {
    setAnchor({0.5f, 0.5f});
    setScale(large);
    figure_.setPosition({width / 2, height / 2});
    if (isBeast(who.card)) return;
    if (const std::string painting = paintingOf(who); !painting.empty())
        figure_.part("body").make<Picture>(painting, paintingSize).setPosition({0, paintingRaised});
    name_ = &figure_.part("name").add(namePlate(nameOf(where, who), heroOf(who).quality()));
    if (!bars) return;

    Node& life = figure_.part("life");
    const Size bar{120, 15};
    life.make<Picture>("gauge/back", bar);
    lostLife_ = &life.make<Gauge>("gauge/gold", bar);
    lifeBar_ = &life.make<Gauge>(where.side == 1 ? "gauge/green" : "gauge/red", bar);
    for (Gauge* gauge : {lostLife_, lifeBar_}) gauge->setShare(float(life_) / float(fullLife_));

    Node& anger = figure_.part("anger");
    for (int i = 0; i < 4; ++i) {
        pips_[std::size_t(i)] = &anger.make<Picture>("pip/empty");
        pips_[std::size_t(i)]->setY(-17 * float(i));
    }
    more_ = &anger.make<Text>("", TextStyle{.size = 18, .color = rgb(0xffc24a), .outline = rgb(0x1a1208)});
    more_->place({.at = Point{9, -70}, .anchor = Point{1, 0.5f}});
    setAnger(who.anger);
}

void BattleCard::take(const Fighter& who) {
    fullLife_ = who.fullLife;
    life_ = std::max(0ll, who.life);
    for (Gauge* gauge : {lostLife_, lifeBar_})
        if (gauge) gauge->setShare(float(life_) / float(fullLife_));
    setAnger(who.anger);
    setVisible(alive());
}

void BattleCard::setLife(long long life) {
    if (!alive()) return;
    life_ = std::max(0ll, life);
    showLife(life_);
}

void BattleCard::showLife(long long life) {
    if (!lifeBar_) return;
    const float from = lostLife_->share(), to = std::min(1.f, float(life) / float(fullLife_));
    lifeBar_->setShare(to);
    stop(*lostLife_);  // what was lost stays to be seen for a moment
    run(*lostLife_, sequence(wait(0.25), tween(
                                             0.35,
                                             [from, to](Node& bar, float share) {
                                                 static_cast<Gauge&>(bar).setShare(from + (to - from) * share);
                                             },
                                             Ease::In)));
}

void BattleCard::heal() {
    setLife(fullLife_);
    for (auto& [effect, buff] : buffs_)
        if (buff.shown) buff.shown->remove();
    buffs_.clear();
}

void BattleCard::setAnger(long long anger) {
    anger_ = int(std::clamp(anger, 0ll, 999ll));
    if (!more_) return;
    for (int i = 0; i < 4; ++i) pips_[std::size_t(i)]->setPicture(i < anger_ ? "pip" : "pip/empty");
    more_->setText(anger_ > 4 ? fmt::format("×{}", anger_) : "");
}

void BattleCard::showName(bool shown) {
    if (name_) name_->setVisible(shown);
}

void BattleCard::addBuff(const std::string& effect) {
    if (effect.empty() || effect == "0") return;
    Buff& buff = buffs_[effect];
    if (buff.count++ == 0) buff.shown = figure_.part("body", 5).add(std::make_unique<Effect>(effect));
}

void BattleCard::removeBuff(const std::string& effect) {
    const auto found = buffs_.find(effect);
    if (found == buffs_.end() || --found->second.count > 0) return;
    if (found->second.shown) found->second.shown->remove();
    buffs_.erase(found);
}

void BattleCard::rest() {
    figure_.setPosition({width / 2, height / 2});
    run(figure_, play("stand"));
}
