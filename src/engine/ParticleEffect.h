#pragma once
#include <string>

#include "engine/Effect.h"

struct ParticleOptions {
    float lifeSeconds = 0.8f;          // After this time, a particle starts again at the centre.
    float initialSpeed = 160;          // In design points per second. It falls to 0 over the life.
    float directionDegreesFromUp = 0;  // Clockwise from the upward direction.
    float totalSpreadDegrees = 360;    // The angle of the whole cone around the direction.
    float particleSize = 12;
    std::string pictureName = "effect/glow";
};

// Small pictures that fly apart until the node is destroyed. They are defined in code instead of assets/effects.
class ParticleEffect : public Effect {
public:
    explicit ParticleEffect(const ParticleOptions& options);
};
