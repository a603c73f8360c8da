#include "game/Battle/BattleField.h"

#include <algorithm>

#include "data/Tables.h"
#include "engine/Sound.h"
#include "engine/Texture.h"
#include "ui/Motions.h"

namespace {

// The cards keep their distance; taller screens show them larger and leave more room around them.
constexpr float usualHeight = 960, leastScale = 0.89f, mostScale = 1.2f;
constexpr float columnGap = 170, rowGap = BattleCard::height + 16, betweenSides = 98;
constexpr float topRoom = 56, bottomRoom = 76;
constexpr float edge = 24;  // of the ground, for when the field trembles

float scaleFor(Size screen) {
    return std::clamp(screen.height / usualHeight, leastScale, mostScale);
}

const Color light = rgb(0xffffff), dusk = rgb(0x6a6670), night{10, 8, 16, 153};

constexpr struct {
    Color color, edge;
} tones[] = {{rgb(0xffe34d), rgb(0xa3130b)},
             {rgb(0xe2f4ff), rgb(0x1b5c9a)},
             {rgb(0xffffff), rgb(0x4b4763)},
             {rgb(0xfff3c4), rgb(0x7a5200)}};

constexpr float digitWidth = 0.6f;  // of its height

constexpr double joltSeconds = 0.07;
constexpr float joltPace = 0.04f;

// How large numbers are and how long words stay, in tenths.
double tenths(const char* column) {
    return table("data_atk_number_time_time").one()[column].toDouble(10) / 10;
}

}  // namespace

BattleField::BattleField(Size screen, const Ground& ground)
    : Widget(screen * (1 / scaleFor(screen))),
      ground_(make<Node>()),
      below_(make<Node>()),
      above_(make<Node>()),
      numbers_(make<Node>()),
      stride_(size().height * ground.march) {
    setAnchor({0.5f, 0.5f});
    setScale(scaleFor(screen));
    below_.setZ(10);
    above_.setZ(3000);
    numbers_.setZ(3100);

    const Size land{size().width + 2 * edge, size().height + 2 * edge + float(ground.marches) * stride_};
    const auto lay = [&](const std::string& name) -> Node& {
        Picture& picture = ground_.make<Picture>(name, land);
        picture.place({.at = Point{-edge, -edge}, .anchor = Point{}});
        return picture;
    };
    const std::string picture = fmt::format("battle/{}?w={}&h={}", ground.name, int(land.width), int(land.height));
    atNight_ = picture + "&dark=1";  // drawn in half the time of one that is tinted
    day_ = lay(picture);
    dark_ = lay(atNight_);
    dusk_ = ground_.make<ColorLayer>(land, night);
    dusk_->setPosition({-edge, -edge});
    darken(false);

    const float free = size().height - topRoom - bottomRoom - 2 * (rowGap + BattleCard::height) - betweenSides;
    const float around = free * 0.28f, between = betweenSides + free - 2 * around;
    row_[0][1] = bottomRoom + around + BattleCard::height / 2;
    row_[0][0] = row_[0][1] + rowGap;
    row_[1][0] = row_[0][0] + BattleCard::height + between;
    row_[1][1] = row_[1][0] + rowGap;
}

void BattleField::prepare(std::set<std::string> pictures) {
    pictures.insert(atNight_);
    drawNext({pictures.begin(), pictures.end()});
}

void BattleField::drawNext(List<std::string> pictures) {
    if (pictures.empty() || !textures().renderer()) return;
    ready_[pictures.back()] = textures().get(pictures.back());
    pictures.pop_back();
    after(0, [this, rest = std::move(pictures)] { drawNext(rest); }, {.real = true});
}

Point BattleField::place(Spot spot) const {
    const int place = std::clamp(spot.place, 1, 6) - 1;
    return {size().width / 2 + float(place % 3 - 1) * columnGap, row_[spot.side == 1 ? 0 : 1][place / 3]};
}

Point BattleField::middle(int side) const {
    const auto& rows = row_[side == 1 ? 0 : 1];
    return {size().width / 2, (rows[0] + rows[1]) / 2};
}

BattleCard& BattleField::enter(int side, const Fighter& who, bool bars) {
    const Spot spot{side, who.place};
    if (BattleCard* before = card(spot)) before->remove();
    BattleCard& card = make<BattleCard>(spot, who, bars);
    card.place({.at = place(spot), .z = 100});
    card.setVisible(card.alive());
    card.showName(names_);
    cards_[spot] = card;
    return card;
}

BattleCard& BattleField::guest(const Fighter& who, int side) {
    BattleCard& card = above_.make<BattleCard>(Spot{side, 0}, who, false);
    card.showName(names_);
    return card;
}

void BattleField::showNames(bool shown) {
    names_ = shown;
    for (const int side : {1, 2})
        for (BattleCard* card : cards(side)) card->showName(shown);
}

void BattleField::leave(int side) {
    for (BattleCard* card : cards(side)) card->remove();
}

BattleCard* BattleField::card(Spot spot) const {
    const auto found = cards_.find(spot);
    return found == cards_.end() ? nullptr : found->second.get();
}

List<BattleCard*> BattleField::cards(int side) const {
    List<BattleCard*> all;
    for (const auto& [spot, card] : cards_)
        if (card && spot.side == side) all.push_back(card.get());
    return all;
}

// Swells, rises and goes. It follows the card, so that it never hangs over an empty place.
void BattleField::rise(const BattleCard& card, std::unique_ptr<Text> text, Point from, Point by, double seconds) {
    constexpr double swell = 0.08;
    const double stay = seconds * 0.4, leave = seconds * 0.6;
    Text& shown = numbers_.add(std::move(text), {.at = card.position() + from, .anchor = Point{0.5f, 0.5f}});
    shown.setScale(0.4f);
    const auto place = [card = Ref<const BattleCard>(card), from, by](Node& node, float share) {
        if (card) node.setPosition(card->position() + from + by * share);
    };
    run(shown, sequence(tween(2 * swell + stay, [place](Node& node, float) { place(node, 0); }),
                        tween(leave, place, Ease::In)));
    run(shown, sequence(scaleTo(swell, 1.3f, Ease::Out), scaleTo(swell, 1), wait(stay), fadeTo(leave, 0, Ease::In),
                        removeSelf()));
}

void BattleField::showNumber(const BattleCard& card, long long number, Look look, int hit) {
    static const TextStyle styles[] = {
        {.size = 44, .color = rgb(0xfff3e2), .outline = rgb(0xa5140a), .outlineWidth = 5},
        {.size = 58, .color = rgb(0xffdc3c), .outline = rgb(0x8c1206), .outlineWidth = 6},
        {.size = 42, .color = rgb(0xc4ffb8), .outline = rgb(0x0b5a24), .outlineWidth = 5},
    };
    TextStyle style = styles[int(look)];
    style.size *= float(tenths("num_scale")) * (hit > 0 ? 0.75f : 1);
    const std::string told = fmt::format("{}{}", look == Look::Healing ? "+" : "-", number);
    const float room = columnGap * (look == Look::Critical ? 1.1f : 0.88f);  // so that neighbours' can be read, too
    style.size = std::min(style.size, room / (digitWidth * float(told.size())));
    auto text = std::make_unique<Text>(told, style);
    // Several hits stand below each other, so that all can be read.
    const Point place =
        hit == 0 ? Point{0, 8} : Point{hit % 2 ? -14.f : 14.f, 50 - 0.95f * style.size * float((hit - 1) % 5)};
    rise(card, std::move(text), place, {0, 46}, 0.75);
}

void BattleField::showWord(const BattleCard& card, const std::string& text, Tone tone, int row) {
    const auto [color, edge] = tones[int(tone)];
    auto word = std::make_unique<Text>(
        text, TextStyle{.size = 36, .color = color, .outline = edge, .outlineWidth = 4, .spacing = 3});
    rise(card, std::move(word), {0, BattleCard::height / 2 - 8 + 40 * float(row)}, {0, 20},
         tenths("pugongbaojishanghai"));
}

void BattleField::showChange(const BattleCard& card, const std::string& text, bool up) {
    auto mark = std::make_unique<Text>(text + (up ? "↑" : "↓"), TextStyle{.size = 30,
                                                                          .color = up ? rgb(0xfff0b0) : rgb(0xdce9ff),
                                                                          .outline = up ? rgb(0x8a4300) : rgb(0x223c86),
                                                                          .outlineWidth = 4});
    rise(card, std::move(mark), {0, up ? -20.f : 20.f}, {0, up ? 60.f : -60.f}, 0.7);
}

void BattleField::fadeNumbers() {
    for (const auto& shown : numbers_.children()) run(*shown, sequence(fadeTo(0.1, 0), removeSelf()));
}

// Whoever strikes meanwhile takes it along.
void BattleField::showTalent(BattleCard& card, const std::string& name, int kind) {
    static const char* const tints[] = {"lacquer", "lacquer", "jade", "indigo",
                                        "amber"};  // attacks, heals, helps, defends
    Node& badge = above_.make<Node>(Size{150, 44});
    badge.place({.anchor = Point{0.5f, 0.5f}, .z = 80});
    badge.make<Picture>(fmt::format("button/lacquer?tint={}", tints[std::clamp(kind, 0, 4)]), badge.size())
        .setPosition({75, 22});
    badge
        .make<Text>(name, TextStyle{.size = 26,
                                    .color = rgb(0xfff2d2),
                                    .outline = rgb(0x17151c),
                                    .width = 140,
                                    .height = 40,
                                    .align = Align::Center,
                                    .fit = Fit::Shrink})
        .place({.at = Point{75, 22}, .anchor = Point{0.5f, 0.5f}});
    badge.setScale(1, 0.1f);
    follow(badge, card, {0, -BattleCard::height * 0.3f}, 1.14);
    run(badge, sequence(scaleTo(0.12, 1, 1, Ease::Back), wait(0.9), scaleTo(0.12, 1, 0.1f), removeSelf()));
}

void BattleField::follow(Node& shown, const BattleCard& card, Point off, double seconds) {
    const auto keep = [card = Ref<const BattleCard>(card), off](Node& node, float) {
        if (card) node.setPosition(card->position() + off);
    };
    keep(shown, 0);
    run(shown, tween(seconds, keep));
}

void BattleField::tremble(int pattern) {
    if (pattern > 0) run(*this, shake(pattern));
}

void BattleField::setPace(float pace) {
    pace_ = pace;
    setSpeed(pace);
}

void BattleField::jolt() {
    setSpeed(pace_ * joltPace);
    after(joltSeconds * joltPace, [this] { setSpeed(pace_); });
}

void BattleField::darken(bool dark) {
    isDark_ = dark;
    day_->setVisible(!dark);
    dark_->setVisible(dark);
    dusk_->setVisible(false);
    dusk_->setOpacity(dark ? 255 : 0);
}

void BattleField::lightUp(double later) {
    daybreak_.stop();
    daybreak_ = after(later, [this] { spotlight({}); });
}

void BattleField::spotlight(const List<BattleCard*>& on) {
    daybreak_.stop();
    if (isDark_ == on.empty()) {
        isDark_ = !on.empty();
        day_->setVisible(true);
        dark_->setVisible(false);
        dusk_->setVisible(true);
        run(*dusk_, fadeTo(0.12, isDark_ ? 255 : 0), [this] { darken(isDark_); });
    }
    for (const int side : {1, 2})
        for (BattleCard* card : cards(side)) {
            const bool lit = on.empty() || std::ranges::find(on, card) != on.end();
            run(*card, tintTo(0.12, lit ? light : dusk));
        }
}

void BattleField::march(double seconds) {
    run(ground_, moveBy(seconds, {0, -stride_}, Ease::InOut));
}

void BattleField::fall(BattleCard& card) {
    card.setLife(0);
    sound().play("sound/skill/siwang_qishou");
    showEffect(*this, above_, "siwang_qishou", {.at = card.position(), .scale = 0.7f});
    run(card.figure(), play("die"), [card = Ref<BattleCard>(card)] {
        if (card) card->setVisible(false);
    });
}

void BattleField::home(double seconds) {
    for (const int side : {1, 2})
        for (BattleCard* card : cards(side)) {
            const Point place = this->place(card->spot);
            if (card->position() != place) run(*card, moveTo(seconds, place, Ease::Out));
            if (card->rotation() != 0) run(*card, rotateTo(seconds, 0));
            if (card->scaleX() != card->large) run(*card, scaleTo(seconds, card->large));
        }
}

void BattleField::settle() {
    end();
    above_.removeChildren();
    numbers_.removeChildren();
    below_.removeChildren();
    setPosition(parent() ? Point{parent()->size().width / 2, parent()->size().height / 2} : position());
    setSpeed(pace_);
    darken(false);
    for (const int side : {1, 2})
        for (BattleCard* card : cards(side)) {
            card->place({.at = place(card->spot), .z = 100});
            card->setScale(card->large);
            card->setRotation(0);
            card->setOpacity(255);
            card->setOpacity(255);
            card->setColor(light);
            card->setVisible(card->alive());
            card->rest();
        }
}
