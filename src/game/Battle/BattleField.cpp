/*
 * Lays out a battle and plays its visual effects. The constructor computes the centres of the
 * cells, and the cards are found again through a map of weak references, since the nodes
 * themselves belong to the scene. Numbers, words and effects go into layers above or below the
 * cards and follow a card by reading its position again and again. The ground changes between a
 * bright and a dark picture together with the tint of the cards. Speed and darkness are kept as
 * plain state beside the animations, so that everything can be cancelled midway and the field then
 * be put in order.
 */
#include "game/Battle/BattleField.h"

#include <algorithm>

#include "data/Tables.h"
#include "engine/AudioPlayer.h"
#include "engine/Texture.h"
#include "ui/Animations.h"

namespace {

// On taller screens the cards are larger and have more space around them.
constexpr float defaultHeight = 960, minScale = 0.89f, maxScale = 1.2f;
// The gaps between columns and rows run from centre to centre, so 16 points stay free between two
// rows of a side. `minSideGap` lies between the edges of the two front rows.
constexpr float columnGap = 170, rowGap = BattleCard::height + 16, minSideGap = 98;
constexpr float topMargin = 56, bottomMargin = 76;
// The ground extends beyond the field by this margin, because the field can shake.
constexpr float groundMargin = 24;

// A screen 1200 high would give 1.25 and is limited to 1.2, so the field is 1000 high in its own
// units.
float scaleFor(Size screen) {
    return std::clamp(screen.height / defaultHeight, minScale, maxScale);
}

const Color normalTint = rgb(0xffffff), darkTint = rgb(0x6a6670), nightColor{10, 8, 16, 153};

// Indexed by `WordStyle`, so the order has to be that of the enumeration.
constexpr struct {
    Color color, outlineColor;
} wordColors[] = {{rgb(0xffe34d), rgb(0xa3130b)},
                  {rgb(0xe2f4ff), rgb(0x1b5c9a)},
                  {rgb(0xffffff), rgb(0x4b4763)},
                  {rgb(0xfff3c4), rgb(0x7a5200)}};

// The width of a digit is this share of its height.
constexpr float digitAspect = 0.6f;

constexpr double freezeSeconds = 0.07;
constexpr float freezeSpeed = 0.04f;

// This table holds scales and durations in tenths.
double numberSetting(const char* column) {
    // A value of 12 gives 1.2; a missing one counts as 10 and gives 1.
    return table("data_atk_number_time_time").onlyRow()[column].toDouble(10) / 10;
}

}  // namespace

// The size is divided by the same scale that is set below, so the scaled field covers the screen
// exactly while positions are computed in unscaled units.
BattleField::BattleField(Size screenSize, const GroundOptions& ground)
    : Widget(screenSize * (1 / scaleFor(screenSize))),
      ground_(makeChild<Node>()),
      layerBelowCards_(makeChild<Node>()),
      layerAboveCards_(makeChild<Node>()),
      risingTextLayer_(makeChild<Node>()),
      marchDistance_(size().height * ground.marchDistancePerFieldHeight) {
    setAnchor({0.5f, 0.5f});
    setScale(scaleFor(screenSize));
    // Cards are placed at 100, so the first layer lies beneath them and the other two above.
    layerBelowCards_.setZOrder(10);
    layerAboveCards_.setZOrder(3000);
    risingTextLayer_.setZOrder(3100);

    // Each march moves the ground down, so it extends upwards by all marches together. With two
    // marches of 0.5 it is twice as high as the field, plus the margins.
    const Size groundSize{size().width + 2 * groundMargin,
                          size().height + 2 * groundMargin + float(ground.marchCount) * marchDistance_};
    const auto addGround = [&](const std::string& name) -> Node& {
        Picture& picture = ground_.makeChild<Picture>(name, groundSize);
        picture.place({.offset = Point{-groundMargin, -groundMargin}, .anchor = Point{}});
        return picture;
    };
    const std::string picture =
        fmt::format("battle/{}?w={}&h={}", ground.groundName, int(groundSize.width), int(groundSize.height));
    // Drawing a dark picture takes half the time of tinting the bright one.
    darkGroundPictureName_ = picture + "&dark=1";
    brightGround_ = addGround(picture);
    darkGround_ = addGround(darkGroundPictureName_);
    groundFadeOverlay_ = ground_.makeChild<ColorLayer>(groundSize, nightColor);
    groundFadeOverlay_->setPosition({-groundMargin, -groundMargin});
    setGroundDarkInstantly(false);

    // The height left after margins, rows and the smallest middle gap is shared out: 28% below the
    // player's back row, 28% above the enemies' and 44% in the middle. If 100 points are left, the
    // outer gaps are 28 each and the middle one is 98 + 44 = 142.
    const float freeHeight = size().height - topMargin - bottomMargin - 2 * (rowGap + BattleCard::height) - minSideGap;
    const float outerGap = freeHeight * 0.28f, sideGap = minSideGap + freeHeight - 2 * outerGap;
    rowCenterY_[0][1] = bottomMargin + outerGap + BattleCard::height / 2;
    rowCenterY_[0][0] = rowCenterY_[0][1] + rowGap;
    rowCenterY_[1][0] = rowCenterY_[0][0] + BattleCard::height + sideGap;
    rowCenterY_[1][1] = rowCenterY_[1][0] + rowGap;
}

void BattleField::preloadPictures(std::set<std::string> pictureNames) {
    // The dark ground is not visible before the first highlight, so it is added here to be ready
    // by then.
    pictureNames.insert(darkGroundPictureName_);
    preloadOnePerFrame({pictureNames.begin(), pictureNames.end()});
}

void BattleField::preloadOnePerFrame(List<std::string> pictureNames) {
    if (pictureNames.empty() || !textures().renderer()) return;
    // The map shares ownership of the textures, which keeps them in memory as long as the field
    // exists.
    preloadedTextures_[pictureNames.back()] = textures().getOrRender(pictureNames.back());
    pictureNames.pop_back();
    // Real time keeps the loading independent of the battle's speed and of a freeze.
    runAfter(0, [this, remaining = std::move(pictureNames)] { preloadOnePerFrame(remaining); }, {.usesRealTime = true});
}

Point BattleField::cellCenter(BattlePosition battlePosition) const {
    // Cells 1 to 3 are the front row and 4 to 6 the back row, from left to right on both sides.
    // Cell 5 has index 4: 4 % 3 - 1 = 0 is the middle column and 4 / 3 = 1 the back row. Other
    // numbers go to the nearest cell, so the 0 of a guest gives cell 1.
    const int index = std::clamp(battlePosition.cellNumber, 1, 6) - 1;
    return {size().width / 2 + float(index % 3 - 1) * columnGap,
            rowCenterY_[battlePosition.sideNumber == 1 ? 0 : 1][index / 3]};
}

Point BattleField::sideCenter(int sideNumber) const {
    const auto& rows = rowCenterY_[sideNumber == 1 ? 0 : 1];
    return {size().width / 2, (rows[0] + rows[1]) / 2};
}

BattleCard& BattleField::placeCardInCell(int sideNumber, const Fighter& fighter, bool showsBars) {
    const BattlePosition position{sideNumber, fighter.cellNumber};
    // The former card goes before its map entry is overwritten; otherwise it would stay on the
    // screen where no method could find it.
    if (BattleCard* before = livingOrDeadCard(position)) before->destroy();
    BattleCard& card = makeChild<BattleCard>(position, fighter, showsBars);
    card.place({.offset = cellCenter(position), .zOrder = 100});
    card.setVisible(card.isAlive());
    card.setNameVisible(showsNames_);
    cards_[position] = card;
    return card;
}

BattleCard& BattleField::addSkillGuestCard(const Fighter& fighter, int sideNumber) {
    // The guest is not entered in `cards_`, so highlights, later changes of the names and the
    // return to the cells pass it by. It disappears with its layer, and the caller has to give it
    // a position.
    BattleCard& card = layerAboveCards_.makeChild<BattleCard>(BattlePosition{sideNumber, 0}, fighter, false);
    card.setNameVisible(showsNames_);
    return card;
}

void BattleField::setNamesVisible(bool isVisible) {
    showsNames_ = isVisible;
    for (BattleCard* card : livingAndDeadCards()) card->setNameVisible(isVisible);
}

void BattleField::removeCards(int sideNumber) {
    // The loop runs over a separate list, so destroying cards cannot disturb it. The map keeps its
    // entries, whose weak references become empty.
    for (BattleCard* card : livingAndDeadCards(sideNumber)) card->destroy();
}

BattleCard* BattleField::livingOrDeadCard(BattlePosition position) const {
    const auto found = cards_.find(position);
    return found == cards_.end() ? nullptr : found->second.get();
}

List<BattleCard*> BattleField::livingAndDeadCards(int sideNumber) const {
    List<BattleCard*> all;
    for (const auto& [position, card] : cards_)
        if (card && position.sideNumber == sideNumber) all.push_back(card.get());
    return all;
}

List<BattleCard*> BattleField::livingAndDeadCards() const {
    List<BattleCard*> all;
    for (const auto& [position, card] : cards_)
        if (card) all.push_back(card.get());
    return all;
}

// The text follows the card, so that it never stands above an empty cell.
void BattleField::showRisingText(const BattleCard& card, std::unique_ptr<Text> text, Point startOffset, Point movement,
                                 double seconds) {
    constexpr double growSeconds = 0.08;
    // The growth comes on top of `seconds`: 0.75 gives 0.16 + 0.3 + 0.45 = 0.91 seconds
    // altogether.
    const double staySeconds = seconds * 0.4, fadeSeconds = seconds * 0.6;
    Text& shown = risingTextLayer_.addChild(std::move(text),
                                            {.offset = card.position() + startOffset, .anchor = Point{0.5f, 0.5f}});
    shown.setScale(0.4f);
    // If the card is destroyed first, the text stops where it is, but still fades and removes
    // itself, because the other action does that.
    const auto updatePosition = [card = WeakRef<const BattleCard>(card), startOffset, movement](Node& node,
                                                                                                float share) {
        if (card) node.setPosition(card->position() + startOffset + movement * share);
    };
    // This action sets the position, the next one scale and opacity. The first part here lasts as
    // long as growing and staying there, so the text sets off when it begins to fade. A change to
    // these times has to be made in both.
    runAction(shown, sequence(tween(2 * growSeconds + staySeconds,
                                    [updatePosition](Node& node, float) { updatePosition(node, 0); }),
                              tween(fadeSeconds, updatePosition, Easing::In)));
    runAction(shown, sequence(scaleTo(growSeconds, 1.3f, Easing::Out), scaleTo(growSeconds, 1), wait(staySeconds),
                              fadeTo(fadeSeconds, 0, Easing::In), destroySelf()));
}

void BattleField::showRisingNumber(const BattleCard& card, long long number, NumberKind kind, int hitNumberIfSeveral) {
    static const TextStyle styles[] = {
        {.fontSize = 44, .color = rgb(0xfff3e2), .outlineColor = rgb(0xa5140a), .outlineWidth = 5},
        {.fontSize = 58, .color = rgb(0xffdc3c), .outlineColor = rgb(0x8c1206), .outlineWidth = 6},
        {.fontSize = 42, .color = rgb(0xc4ffb8), .outlineColor = rgb(0x0b5a24), .outlineWidth = 5},
    };
    TextStyle style = styles[int(kind)];
    style.fontSize *= float(numberSetting("num_scale")) * (hitNumberIfSeveral > 0 ? 0.75f : 1);
    // The sign depends on the kind alone, so damage of 350 and of -350 both read "-350".
    const std::string text = fmt::format("{}{}", kind == NumberKind::Healing ? "+" : "-", std::abs(number));
    // The limit keeps the numbers of neighbouring cards readable.
    const float maxWidth = columnGap * (kind == NumberKind::Critical ? 1.1f : 0.88f);
    // The sign counts as a digit. For damage, "-12345" may be 149.6 wide, so its font size is at
    // most 149.6 / (0.6 * 6) = 41.6.
    style.fontSize = std::min(style.fontSize, maxWidth / (digitAspect * float(text.size())));
    auto label = std::make_unique<Text>(text, style);
    // The numbers of several hits stand below each other to stay readable.
    const Point offset = hitNumberIfSeveral == 0
                             ? Point{0, 8}
                             : Point{hitNumberIfSeveral % 2 ? -14.f : 14.f,
                                     50 - 0.95f * style.fontSize * float((hitNumberIfSeveral - 1) % 5)};
    // With a font size of 33, hit 1 starts 14 to the left at a height of 50, and hit 2 14 to the
    // right at 18.65. Hit 6 is back at the height of hit 1, but on the other side.
    showRisingText(card, std::move(label), offset, {0, 46}, 0.75);
}

void BattleField::showRisingWord(const BattleCard& card, const std::string& text, WordStyle style, int lineIndex) {
    const auto [color, outlineColor] = wordColors[int(style)];
    auto label = std::make_unique<Text>(
        text,
        TextStyle{.fontSize = 36, .color = color, .outlineColor = outlineColor, .outlineWidth = 4, .letterSpacing = 3});
    showRisingText(card, std::move(label), {0, BattleCard::height / 2 - 8 + 40 * float(lineIndex)}, {0, 20},
                   numberSetting("pugongbaojishanghai"));
}

void BattleField::showPropertyChange(const BattleCard& card, const std::string& changedProperty, bool isIncrease) {
    auto label = std::make_unique<Text>(changedProperty + (isIncrease ? "↑" : "↓"),
                                        TextStyle{.fontSize = 30,
                                                  .color = isIncrease ? rgb(0xfff0b0) : rgb(0xdce9ff),
                                                  .outlineColor = isIncrease ? rgb(0x8a4300) : rgb(0x223c86),
                                                  .outlineWidth = 4});
    // An increase travels from 20 below the card's centre to 40 above it, and a decrease the
    // opposite way.
    showRisingText(card, std::move(label), {0, isIncrease ? -20.f : 20.f}, {0, isIncrease ? 60.f : -60.f}, 0.7);
}

void BattleField::fadeOutRisingTexts() {
    for (const auto& shown : risingTextLayer_.children()) runAction(*shown, sequence(fadeTo(0.1, 0), destroySelf()));
}

// The badge follows the card if the fighter moves in the meantime.
void BattleField::showTalent(BattleCard& card, const std::string& talentName, int talentKind) {
    // Talents of kind 1 attack, and those of the next kinds heal, support and defend.
    static const char* const tints[] = {"lacquer", "lacquer", "jade", "indigo", "amber"};
    Node& badge = layerAboveCards_.makeChild<Node>(Size{150, 44});
    badge.place({.anchor = Point{0.5f, 0.5f}, .zOrder = 80});
    badge.makeChild<Picture>(fmt::format("button/lacquer?tint={}", tints[std::clamp(talentKind, 0, 4)]), badge.size())
        .setPosition({75, 22});
    badge
        .makeChild<Text>(talentName, TextStyle{.fontSize = 26,
                                               .color = rgb(0xfff2d2),
                                               .outlineColor = rgb(0x17151c),
                                               .boxWidth = 140,
                                               .boxHeight = 40,
                                               .align = Align::Center,
                                               .fit = TextFit::Shrink})
        .place({.offset = Point{75, 22}, .anchor = Point{0.5f, 0.5f}});
    badge.setScale(1, 0.1f);
    // The time is the sum of the steps below, 0.12 + 0.9 + 0.12, so the badge follows the card
    // until it is destroyed.
    moveWithCard(badge, card, {0, -BattleCard::height * 0.3f}, 1.14);
    runAction(badge, sequence(scaleTo(0.12, 1, 1, Easing::Back), wait(0.9), scaleTo(0.12, 1, 0.1f), destroySelf()));
}

void BattleField::moveWithCard(Node& effect, const BattleCard& card, Point offset, double seconds) {
    // The card's position is taken without conversion, so the parent of the effect needs the same
    // coordinates as the field. Removing the effect afterwards is left to the caller.
    const auto follow = [card = WeakRef<const BattleCard>(card), offset](Node& node, float) {
        if (card) node.setPosition(card->position() + offset);
    };
    follow(effect, 0);
    runAction(effect, tween(seconds, follow));
}

void BattleField::shakeScreen(int patternNumber) {
    if (patternNumber > 0) runAction(*this, shake(patternNumber));
}

void BattleField::setSpeed(float speedFactor) {
    // Kept apart from the time scale, because a freeze and a reset have to return to this speed.
    speedFactor_ = speedFactor;
    setTimeScale(speedFactor);
}

void BattleField::freezeBriefly() {
    setTimeScale(speedFactor_ * freezeSpeed);
    // The delay runs in the slowed time of the field, hence the factor: 0.07 * 0.04 = 0.0028
    // seconds there last 0.07 real seconds at speed 1. The speed is read when the timer ends, so a
    // change made during the freeze is kept.
    runAfter(freezeSeconds * freezeSpeed, [this] { setTimeScale(speedFactor_); });
}

void BattleField::setGroundDarkInstantly(bool isDark) {
    isGroundDark_ = isDark;
    brightGround_->setVisible(!isDark);
    darkGround_->setVisible(isDark);
    groundFadeOverlay_->setVisible(false);
    // The hidden overlay gets the opacity that matches the ground, so the next fade starts without
    // a jump.
    groundFadeOverlay_->setOpacity(isDark ? 255 : 0);
}

void BattleField::endHighlightAfter(double delaySeconds) {
    highlightEndTimer_.stop();
    highlightEndTimer_ = runAfter(delaySeconds, [this] { highlightCards({}); });
}

void BattleField::highlightCards(const List<BattleCard*>& highlighted) {
    highlightEndTimer_.stop();
    // True in the two cases that need a change: a dark ground with an empty list, or a bright
    // ground with cards to highlight. A highlight that follows another leaves the ground alone.
    if (isGroundDark_ == highlighted.empty()) {
        isGroundDark_ = !highlighted.empty();
        // Both directions show the bright picture below the fading overlay. The callback reads
        // `isGroundDark_` at the end, so it follows the latest request.
        brightGround_->setVisible(true);
        darkGround_->setVisible(false);
        groundFadeOverlay_->setVisible(true);
        runAction(*groundFadeOverlay_, fadeTo(0.12, isGroundDark_ ? 255 : 0),
                  [this] { setGroundDarkInstantly(isGroundDark_); });
    }
    for (BattleCard* card : livingAndDeadCards()) {
        const bool isLit = highlighted.empty() || std::ranges::find(highlighted, card) != highlighted.end();
        runAction(*card, tintTo(0.12, isLit ? normalTint : darkTint));
    }
}

void BattleField::moveGroundForMarch(double seconds) {
    // The cards are not children of `ground_` and keep their places. The shifts of several marches
    // add up.
    runAction(ground_, moveBy(seconds, {0, -marchDistance_}, Easing::InOut));
}

void BattleField::killAndPlayDeath(BattleCard& card) {
    // The health is set first, so that a reset in the middle of the animation finds the card dead
    // and hides it.
    card.setHealthIfAlive(0);
    audio().play("sound/skill/siwang_qishou");
    playEffectOnce(*this, layerAboveCards_, "siwang_qishou", {.position = card.position(), .scale = 0.7f});
    runAction(card.animatedCard(), playClip("die"), [card = WeakRef<BattleCard>(card)] {
        if (card) card->setVisible(false);
    });
}

void BattleField::setHealthOrKill(BattleCard& card, long long health) {
    if (health > 0)
        card.setHealthIfAlive(health);
    else
        killAndPlayDeath(card);
}

void BattleField::returnCardsToCells(double seconds) {
    for (BattleCard* card : livingAndDeadCards()) {
        const Point home = cellCenter(card->battlePosition);
        // The exact comparison works because `cellCenter` repeats the values with which the card
        // was placed.
        if (card->position() != home) runAction(*card, moveTo(seconds, home, Easing::Out));
        if (card->rotationDegrees() != 0) runAction(*card, rotateTo(seconds, 0));
        if (card->scaleX() != card->usualScale) runAction(*card, scaleTo(seconds, card->usualScale));
    }
}

void BattleField::stopEverythingAndResetCards() {
    // This comes first, because a running action could otherwise change again what is reset below.
    cancelAll();
    layerAboveCards_.destroyChildren();
    risingTextLayer_.destroyChildren();
    layerBelowCards_.destroyChildren();
    // A cancelled shake can leave the field off its centre.
    setPosition(parent() ? Point{parent()->size().width / 2, parent()->size().height / 2} : position());
    // The timer that ends a freeze may have been cancelled, so the speed has to be restored here.
    setTimeScale(speedFactor_);
    setGroundDarkInstantly(false);
    for (BattleCard* card : livingAndDeadCards()) {
        card->place({.offset = cellCenter(card->battlePosition), .zOrder = 100});
        card->setScale(card->usualScale);
        card->setRotation(0);
        card->setOpacity(255);
        card->setTint(normalTint);
        card->setVisible(card->isAlive());
        card->resetToIdleAnimation();
    }
}
