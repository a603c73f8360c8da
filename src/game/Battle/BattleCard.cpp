/*
 * Builds a fighter's card from an effect and hangs the painting, name plate, bars and rage pips on
 * the effect's attachment nodes, so they move with its animation. Dragons get the bare effect, and
 * cards without bars stop after the name plate. The pointers to the left-out parts stay null,
 * which the setters check before they draw. Health, rage and buff counts are held here as plain
 * values, and the setters bring the display in line with them.
 */
#include "game/Battle/BattleCard.h"

#include "data/FighterDefinition.h"
#include "data/Item.h"
#include "data/Tables.h"
#include "engine/PictureRenderer.h"
#include "ui/CardNameLabel.h"

namespace {

// The painting covers the card down to the strip with the name.
constexpr Size paintingSize{99, 112};
constexpr float paintingOffsetY = 22;

// Dragons are drawn larger than a card.
bool isDragon(int heroId) {
    return heroId == worldBossHeroId || heroId == guildBossHeroId;
}

// Carries over stars, rank and costume, so that quality and picture are those of this fighter and
// not of the plain hero.
Item heroOf(const Fighter& fighter) {
    return {.kind = ItemKind::Hero,
            .id = fighter.heroId,
            .qualityOverride = fighter.starsOverride,
            .rank = fighter.rank,
            .costumeId = fighter.costumeId};
}

// Returns "" for heroes without a painting; their cards show a character instead.
std::string paintingOf(const Fighter& fighter) {
    const std::string painting = heroOf(fighter).halfLengthPictureName();
    return !painting.empty() && pictureRenderer().hasImageFile(painting) ? painting : "";
}

// Enemy cards have an iron rim with cut corners, because the colour of a card already shows its quality.
std::string cardEffectName(BattlePosition position, const Fighter& fighter) {
    const Item hero = heroOf(fighter);
    // The dragon's picture is part of the effect itself, with a fixed quality of 6, which is why
    // the constructor adds no painting for it.
    if (isDragon(fighter.heroId))
        return fmt::format("card?picture={}&veil=effect/moon&quality=6&glyph={}", hero.halfLengthPictureName(),
                           hero.row()["glyph"].toString());
    // With a painting the glyph is a wide space. It looks blank but is not empty, so the fallback
    // below leaves it alone. Without a painting the costume's glyph comes first, then the hero's
    // own, then 侠.
    std::string glyph =
        paintingOf(fighter).empty() ? table("data_item_item").find(fighter.costumeId)["glyph"].toString() : "　";
    if (glyph.empty()) glyph = FighterDefinition(fighter.heroId, fighter.rank)["glyph"].toString("侠");
    return fmt::format("card?quality={}&glyph={}{}", hero.quality(), glyph, position.sideNumber == 2 ? "&foe=1" : "");
}

// Cards that look like the player's own character have the player's name, but only on the player's side.
std::string nameOf(BattlePosition position, const Fighter& fighter) {
    // An override wins on both sides. Otherwise an enemy who looks like a player's character takes
    // the name from the fighter table, because Item's name would be that of the local player.
    if (!fighter.nameOverride.empty()) return fighter.nameOverride;
    const bool isOtherPlayer = position.sideNumber == 2 && Item::hero(fighter.heroId).isAnyPlayersCharacter();
    return isOtherPlayer ? FighterDefinition(fighter.heroId, fighter.rank)["name"].toString()
                         : Item::hero(fighter.heroId, fighter.rank).name();
}

// The name stands on a strip in the colour of the card and is shown or hidden together with it.
std::unique_ptr<Node> makeNamePlate(const std::string& name, int quality) {
    constexpr float oneLineHeight = 26, extraLineHeight = 12, bottom = -14.6f;
    auto plate = std::make_unique<Node>();
    auto text = std::make_unique<CardNameLabel>(name, BattleCard::width);
    // A name on one line gets a strip 26 high, a longer one 38, however many lines it has. The
    // strip is anchored at its bottom edge, so it grows upwards.
    const float height = oneLineHeight + (text->lineCount() > 1 ? extraLineHeight : 0);
    plate->makeChild<Picture>(fmt::format("card/strip?tint={}&h={}", quality, height))
        .place({.offset = Point{0, bottom}, .anchor = Point{0.5f, 0}});
    plate->addChild(std::move(text));
    return plate;
}

}  // namespace

BattleCard::BattleCard(BattlePosition position, const Fighter& fighter, bool showsBars)
    : Widget({width, height}),
      battlePosition(position),
      heroId(fighter.heroId),
      usualScale(fighter.scale),
      animatedCard_(makeChild<Effect>(cardEffectName(position, fighter))),
      maxHealth_(fighter.maxHealth),
      health_(std::max(0ll, fighter.health)) {
    setAnchor({0.5f, 0.5f});
    setScale(usualScale);
    animatedCard_.setPosition({width / 2, height / 2});
    // Nothing below is made for a dragon: its name plate, bars and pips stay null.
    if (isDragon(fighter.heroId)) return;
    if (const std::string painting = paintingOf(fighter); !painting.empty())
        animatedCard_.attachmentNode("body")
            .makeChild<Picture>(painting, paintingSize)
            .setPosition({0, paintingOffsetY});
    namePlate_ = &animatedCard_.attachmentNode("name").addChild(
        makeNamePlate(nameOf(position, fighter), heroOf(fighter).quality()));
    if (!showsBars) return;

    Node& healthNode = animatedCard_.attachmentNode("life");
    const Size barSize{120, 15};
    healthNode.makeChild<Picture>("gauge/back", barSize);
    // The gold bar is added before the coloured one and so lies behind it. It shows only where the
    // coloured bar has already shrunk.
    lostHealthBar_ = &healthNode.makeChild<Gauge>("gauge/gold", barSize);
    healthBar_ = &healthNode.makeChild<Gauge>(position.sideNumber == 1 ? "gauge/green" : "gauge/red", barSize);
    for (Gauge* gauge : {lostHealthBar_, healthBar_}) gauge->setShare(float(health_) / float(maxHealth_));

    Node& rageNode = animatedCard_.attachmentNode("anger");
    for (int i = 0; i < 4; ++i) {
        ragePips_[std::size_t(i)] = &rageNode.makeChild<Picture>("pip/empty");
        ragePips_[std::size_t(i)]->setY(-17 * float(i));
    }
    rageCountAboveFourText_ =
        &rageNode.makeChild<Text>("", TextStyle{.fontSize = 18, .color = rgb(0xffc24a), .outlineColor = rgb(0x1a1208)});
    rageCountAboveFourText_->place({.offset = Point{9, -70}, .anchor = Point{1, 0.5f}});
    setRage(fighter.rage);
}

// Unlike setHealthIfAlive, this also works on a dead card and can bring it back. Both bars jump to
// the new share without the delayed shrinking, and a card with no health left is hidden.
void BattleCard::setHealthAndRageFrom(const Fighter& fighter) {
    maxHealth_ = fighter.maxHealth;
    health_ = std::max(0ll, fighter.health);
    for (Gauge* gauge : {lostHealthBar_, healthBar_})
        if (gauge) gauge->setShare(float(health_) / float(maxHealth_));
    setRage(fighter.rage);
    setVisible(isAlive());
}

// A negative value is stored as 0, so a blow of 80 against 30 health leaves exactly 0 and the card
// counts as dead.
void BattleCard::setHealthIfAlive(long long health) {
    if (!isAlive()) return;
    health_ = std::max(0ll, health);
    setHealthBarOnly(health_);
}

void BattleCard::setHealthBarOnly(long long health) {
    if (!healthBar_) return;
    // The old share is read from the gold bar as it stands now, so a second hit during the
    // shrinking goes on from there without a jump. Falling from 1000 to 600 of 1000 sets the front
    // bar to 0.6 at once, while the gold one waits 0.25 seconds and then slides from 1 to 0.6.
    const float oldShare = lostHealthBar_->filledShare(), newShare = std::min(1.f, float(health) / float(maxHealth_));
    healthBar_->setShare(newShare);
    // The bar behind shrinks later, so that the loss can be seen for a moment.
    stopOwnActions(*lostHealthBar_);
    runAction(*lostHealthBar_,
              sequence(wait(0.25), tween(
                                       0.35,
                                       [oldShare, newShare](Node& bar, float share) {
                                           static_cast<Gauge&>(bar).setShare(oldShare + (newShare - oldShare) * share);
                                       },
                                       Easing::In)));
}

// A dead card stays dead here, but its buffs are removed all the same.
void BattleCard::healIfAliveAndRemoveBuffs() {
    setHealthIfAlive(maxHealth_);
    // The effect is held by a weak reference and may be gone already, so it is checked before it
    // is destroyed.
    for (auto& [effect, buff] : buffEffectsByName_)
        if (buff.effect) buff.effect->destroy();
    buffEffectsByName_.clear();
}

void BattleCard::setRage(long long rage) {
    // The value is stored before the check for pips, so rage() is also right on cards that show
    // none.
    rage_ = int(std::clamp(rage, 0ll, 999ll));
    if (!rageCountAboveFourText_) return;
    // Rage 3 fills three pips and shows no number, 4 fills all four, and 6 fills all four and adds
    // ×6.
    for (int i = 0; i < 4; ++i) ragePips_[std::size_t(i)]->setPicture(i < rage_ ? "pip" : "pip/empty");
    rageCountAboveFourText_->setText(rage_ > 4 ? fmt::format("×{}", rage_) : "");
}

void BattleCard::setNameVisible(bool isVisible) {
    if (namePlate_) namePlate_->setVisible(isVisible);
}

void BattleCard::addBuffEffect(const std::string& effectName) {
    // An empty name and "0" both stand for a buff without an effect and are not counted.
    if (effectName.empty() || effectName == "0") return;
    BuffEffect& buff = buffEffectsByName_[effectName];
    // Only the first buff of a name creates the effect; further ones just raise the count.
    if (buff.activeBuffCount++ == 0)
        buff.effect = animatedCard_.attachmentNode("body", 5).addChild(std::make_unique<Effect>(effectName));
}

void BattleCard::removeBuffEffectOnce(const std::string& effectName) {
    const auto found = buffEffectsByName_.find(effectName);
    // Unknown names are ignored. With a count of 2 the first removal leaves 1 and returns, and the
    // second reaches 0 and destroys the effect.
    if (found == buffEffectsByName_.end() || --found->second.activeBuffCount > 0) return;
    if (found->second.effect) found->second.effect->destroy();
    buffEffectsByName_.erase(found);
}

// The inner effect is put back in the middle of the card, as an animation may have moved it. The
// position of the card on the battlefield is not touched.
void BattleCard::resetToIdleAnimation() {
    animatedCard_.setPosition({width / 2, height / 2});
    runAction(animatedCard_, playClip("stand"));
}
