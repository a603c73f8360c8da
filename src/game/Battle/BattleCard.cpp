#include "game/Battle/BattleCard.h"

#include "data/FighterData.h"
#include "data/Item.h"
#include "data/Tables.h"
#include "engine/PictureRenderer.h"
#include "ui/CardNameLabel.h"

namespace {

// The painting covers the card down to the strip with the name.
constexpr Size paintingSize{99, 112};
constexpr float paintingRaised = 22;

// The dragons that the whole server and guilds fight are drawn larger than a card.
bool isBeast(int card) {
    return card == 4901 || card == 4902;
}

Item heroOf(const Fighter& who) {
    return {.kind = ItemKind::Hero,
            .id = who.heroId,
            .qualityOverride = who.stars,
            .rank = who.rank,
            .costumeId = who.costumeId};
}

// Returns "" for heroes without a painting; their cards show a character instead.
std::string paintingOf(const Fighter& who) {
    const std::string painting = heroOf(who).halfPictureName();
    return !painting.empty() && pictureRenderer().hasImageFile(painting) ? painting : "";
}

// Enemy cards have an iron rim with cut corners, because the colour of a card already shows its quality.
std::string faceOf(BattlePosition where, const Fighter& who) {
    const Item hero = heroOf(who);
    if (isBeast(who.heroId))
        return fmt::format("card?picture={}&veil=effect/moon&quality=6&glyph={}", hero.halfPictureName(),
                           hero.row()["glyph"].toString());
    std::string glyph =
        paintingOf(who).empty() ? table("data_item_item").find(who.costumeId)["glyph"].toString() : "　";
    if (glyph.empty()) glyph = FighterData(who.heroId, who.rank)["glyph"].toString("侠");
    return fmt::format("card?quality={}&glyph={}{}", hero.quality(), glyph, where.side == 2 ? "&foe=1" : "");
}

// Cards that look like the player's own character have the player's name, but only on the player's side.
std::string nameOf(BattlePosition where, const Fighter& who) {
    if (!who.name.empty()) return who.name;
    const bool stranger = where.side == 2 && Item::hero(who.heroId).isPlayerCharacter();
    return stranger ? FighterData(who.heroId, who.rank)["name"].toString() : Item::hero(who.heroId, who.rank).name();
}

// The name stands on a strip in the colour of the card and is shown or hidden together with it.
std::unique_ptr<Node> namePlate(const std::string& name, int quality) {
    constexpr float firstLine = 26, secondLine = 12, foot = -14.6f;
    auto plate = std::make_unique<Node>();
    auto text = std::make_unique<CardNameLabel>(name, BattleCard::width);
    const float high = firstLine + (text->lineCount() > 1 ? secondLine : 0);
    plate->makeChild<Picture>(fmt::format("card/strip?tint={}&h={}", quality, high))
        .place({.offset = Point{0, foot}, .anchor = Point{0.5f, 0}});
    plate->addChild(std::move(text));
    return plate;
}

}  // namespace

BattleCard::BattleCard(BattlePosition where, const Fighter& who, bool bars)
    : Widget({width, height}),
      battlePosition(where),
      heroId(who.heroId),
      usualScale(who.scale),
      figure_(makeChild<Effect>(faceOf(where, who))),
      maxHealth_(who.maxHealth),
      health_(std::max(0ll, who.health)) {
    setAnchor({0.5f, 0.5f});
    setScale(usualScale);
    figure_.setPosition({width / 2, height / 2});
    if (isBeast(who.heroId)) return;
    if (const std::string painting = paintingOf(who); !painting.empty())
        figure_.attachmentNode("body").makeChild<Picture>(painting, paintingSize).setPosition({0, paintingRaised});
    namePlate_ = &figure_.attachmentNode("name").addChild(namePlate(nameOf(where, who), heroOf(who).quality()));
    if (!bars) return;

    Node& life = figure_.attachmentNode("life");
    const Size bar{120, 15};
    life.makeChild<Picture>("gauge/back", bar);
    lostHealthBar_ = &life.makeChild<Gauge>("gauge/gold", bar);
    healthBar_ = &life.makeChild<Gauge>(where.side == 1 ? "gauge/green" : "gauge/red", bar);
    for (Gauge* gauge : {lostHealthBar_, healthBar_}) gauge->setShare(float(health_) / float(maxHealth_));

    Node& anger = figure_.attachmentNode("anger");
    for (int i = 0; i < 4; ++i) {
        ragePips_[std::size_t(i)] = &anger.makeChild<Picture>("pip/empty");
        ragePips_[std::size_t(i)]->setY(-17 * float(i));
    }
    extraRageText_ =
        &anger.makeChild<Text>("", TextStyle{.fontSize = 18, .color = rgb(0xffc24a), .outlineColor = rgb(0x1a1208)});
    extraRageText_->place({.offset = Point{9, -70}, .anchor = Point{1, 0.5f}});
    setRage(who.rage);
}

void BattleCard::updateFighter(const Fighter& fighter) {
    maxHealth_ = fighter.maxHealth;
    health_ = std::max(0ll, fighter.health);
    for (Gauge* gauge : {lostHealthBar_, healthBar_})
        if (gauge) gauge->setShare(float(health_) / float(maxHealth_));
    setRage(fighter.rage);
    setVisible(isAlive());
}

void BattleCard::setHealth(long long health) {
    if (!isAlive()) return;
    health_ = std::max(0ll, health);
    showHealth(health_);
}

void BattleCard::showHealth(long long health) {
    if (!healthBar_) return;
    const float from = lostHealthBar_->share(), to = std::min(1.f, float(health) / float(maxHealth_));
    healthBar_->setShare(to);
    // The bar behind shrinks later, so that the loss can be seen for a moment.
    stopActions(*lostHealthBar_);
    runAction(*lostHealthBar_,
              sequence(wait(0.25), tween(
                                       0.35,
                                       [from, to](Node& bar, float share) {
                                           static_cast<Gauge&>(bar).setShare(from + (to - from) * share);
                                       },
                                       Easing::In)));
}

void BattleCard::healFully() {
    setHealth(maxHealth_);
    for (auto& [effect, buff] : buffs_)
        if (buff.effect) buff.effect->destroy();
    buffs_.clear();
}

void BattleCard::setRage(long long rage) {
    rage_ = int(std::clamp(rage, 0ll, 999ll));
    if (!extraRageText_) return;
    for (int i = 0; i < 4; ++i) ragePips_[std::size_t(i)]->setPicture(i < rage_ ? "pip" : "pip/empty");
    extraRageText_->setText(rage_ > 4 ? fmt::format("×{}", rage_) : "");
}

void BattleCard::setNameVisible(bool isVisible) {
    if (namePlate_) namePlate_->setVisible(isVisible);
}

void BattleCard::addBuff(const std::string& effect) {
    if (effect.empty() || effect == "0") return;
    Buff& buff = buffs_[effect];
    if (buff.count++ == 0) buff.effect = figure_.attachmentNode("body", 5).addChild(std::make_unique<Effect>(effect));
}

void BattleCard::removeBuff(const std::string& effect) {
    const auto found = buffs_.find(effect);
    if (found == buffs_.end() || --found->second.count > 0) return;
    if (found->second.effect) found->second.effect->destroy();
    buffs_.erase(found);
}

void BattleCard::standStill() {
    figure_.setPosition({width / 2, height / 2});
    runAction(figure_, playClip("stand"));
}
