#pragma once
#include <string>

#include "engine/Effect.h"

struct ParticleOptions {
    int particleCount = 30;
    float lifeSeconds = 0.8f;
    float allEmittedAfterSeconds = 0;    // 0 emits all particles at once.
    bool isLooping = false;              // If true, new particles are emitted until the effect is stopped.
    float initialPointsPerSecond = 160;  // The initial speed, which falls to 0 over the life.
    float directionDegreesFromUp = 0;    // Clockwise from the upward direction.
    float totalSpreadDegrees = 360;      // The angle of the whole cone around the direction.
    float gravity = 0;                   // In points per second squared.
    float particleSize = 12;
    Color tint;
    std::string pictureName = "effect/glow";
};

// Small pictures that fly apart. The effect is defined in code instead of assets/effects and is played like any other:
//     runAction(sparks, playClip());
class ParticleEffect : public Effect {
public:
    explicit ParticleEffect(const ParticleOptions& options);
};
