/*
 * Arranges one orb per way of gathering on a wheel seen at a slant and turns the chosen one to the
 * front. The whole picture follows from one number, the fractional front way: 2.5 means halfway
 * between ways 2 and 3. Both jumping and turning go through `showRotation`, which also reports a
 * change of the front way.
 */
#include "game/Spirit/GatheringWheel.h"

#include <cmath>

#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Spirit/SpiritGatheringState.h"

namespace {

constexpr double turnSeconds = 0.5;
constexpr float degreesBetweenOrbs = 360.f / gatheringWayCount;
constexpr float radiansPerDegree = 3.14159265f / 180;

}  // namespace

GatheringWheel::GatheringWheel(Size size, std::function<void(int)> onWayPassesFront)
    : Widget(size), onWayPassesFront_(std::move(onWayPassesFront)) {
    setAnchor({0.5f, 0.5f});
    for (int way = 1; way <= gatheringWayCount; ++way) {
        Node& orb = makeChild<Picture>(fmt::format("spirit_p_{}.png", way));
        orb.setAnchor({0.5f, 0.5f});
        orb.makeChild<Effect>("Particle/spirit")
            .place({.parentAnchor = Point{0.5f, 0.5f}, .anchor = Point{0.5f, 0.5f}, .zOrder = 1});
        orbs_.emplace_back(orb);
    }
    showRotation(1);
}

Node& GatheringWheel::frontOrb() const {
    return *orbs_[std::size_t(frontWayNumber_ - 1)];
}

void GatheringWheel::showWayAtOnce(int wayNumber) {
    // A turn still in progress would otherwise move the wheel away again.
    stopOwnActions(*this);
    showRotation(float(wayNumber));
}

// If the wheel is still turning, it continues from its current position.
void GatheringWheel::turnTo(int wayNumber, InputBlock inputBlock) {
    // The number changes in a straight line: from 2.5 to way 4, the wheel passes 3. It does not
    // take the shorter way round from the last way to the first.
    const float from = fractionalFrontWay_, change = float(wayNumber) - from;
    if (change == 0) return;
    runAction(*this,
              tween(
                  turnSeconds, [=, this](Node&, float share) { showRotation(from + change * share); }, Easing::InOut),
              [inputBlock = std::move(inputBlock)] {});
}

void GatheringWheel::showRotation(float fractionalFrontWay) {
    fractionalFrontWay_ = fractionalFrontWay;
    const Size availableSize = size();
    for (int i = 0; i < gatheringWayCount; ++i) {
        // The front orb has angle 0 and nearness 1: it is centred, at full size and opaque.
        // Directly opposite, nearness is 0, which gives scale 0.22 and a quarter of the opacity.
        const float angle = (float(i + 1) - fractionalFrontWay) * degreesBetweenOrbs * radiansPerDegree,
                    nearness = (1 + std::cos(angle)) / 2;
        Node& orb = *orbs_[std::size_t(i)];
        orb.setPosition({availableSize.width / 2 + std::sin(angle) * availableSize.width * 0.39f,
                         availableSize.height * (0.74f - 0.24f * nearness)});
        orb.setScale((0.22f + 0.78f * nearness) * availableSize.height / orb.size().height);
        orb.setOpacity(255 * std::min(1.f, 0.25f + nearness));
        orb.setZOrder(int(100 * nearness));
    }
    // 2.4 counts as way 2 and 2.6 as way 3. Clamping keeps the number valid as an index for
    // `frontOrb`.
    const int front = std::clamp(int(std::lround(fractionalFrontWay)), 1, gatheringWayCount);
    // The new number is stored before the callback runs, so `frontOrb` already returns the new orb
    // there.
    if (std::exchange(frontWayNumber_, front) != front && onWayPassesFront_) onWayPassesFront_(front);
}
