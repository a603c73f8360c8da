/*
 * Arranges the orbs of the ways in a circle seen at a slant and turns the chosen one to the front.
 * The whole picture follows from turned_, a way number that has fractions during a turn. The
 * constructor, set and turnTo all draw through show, which also reports a new front orb to
 * passes_.
 */
#include "game/Spirit/SpiritWheel.h"

#include <cmath>

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Spirit/Spirits.h"

namespace {

constexpr double turning = 0.5;
constexpr float apart = 360.f / waysToGather;  // degrees
constexpr float degree = 3.14159265f / 180;

}  // namespace

SpiritWheel::SpiritWheel(Size size, std::function<void(int)> passes) : Widget(size), passes_(std::move(passes)) {
    setAnchor({0.5f, 0.5f});
    for (int way = 1; way <= waysToGather; ++way) {
        Node& orb = make<Picture>(fmt::format("spirit_p_{}.png", way));
        orb.setAnchor({0.5f, 0.5f});
        orb.make<Effect>("Particle/spirit").place({.from = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}, .z = 1});
        orbs_.emplace_back(orb);
    }
    // front_ is still 0, so this first call also reports way 1.
    show(1);
}

Node& SpiritWheel::front() const {
    return *orbs_[std::size_t(front_ - 1)];
}

void SpiritWheel::set(int way) {
    // A turn still running would overwrite the position set here.
    stop(*this);
    show(float(way));
}

// From where it is, also in the middle of a turn.
void SpiritWheel::turnTo(int way, Hold held) {
    // The plain difference decides the direction: from 5 to 1, the wheel goes back through 4, 3
    // and 2.
    const float from = turned_, by = float(way) - from;
    if (by == 0) return;
    // The last step owns held, which keeps it until the tween is over.
    run(*this,
        tween(
            turning, [=, this](Node&, float share) { show(from + by * share); }, Ease::InOut),
        [held = std::move(held)] {});
}

void SpiritWheel::show(float turned) {
    turned_ = turned;
    const Size room = size();
    for (int i = 0; i < waysToGather; ++i) {
        // near runs from 0 at the back to 1 in front. With turned at 1, orb 2 stands at 72
        // degrees, so near is about 0.65 and the scale factor 0.73.
        const float angle = (float(i + 1) - turned) * apart * degree, near = (1 + std::cos(angle)) / 2;
        Node& orb = *orbs_[std::size_t(i)];
        orb.setPosition({room.width / 2 + std::sin(angle) * room.width * 0.39f, room.height * (0.74f - 0.24f * near)});
        orb.setScale((0.22f + 0.78f * near) * room.height / orb.size().height);
        orb.setOpacity(255 * std::min(1.f, 0.25f + near));
        orb.setZ(int(100 * near));
    }
    const int front = std::clamp(int(std::lround(turned)), 1, waysToGather);
    if (std::exchange(front_, front) != front && passes_) passes_(front);
}
