#pragma once
#include <string>

#include "engine/Effect.h"

// Many small pictures that fly apart.
struct ParticleOptions {
    int particleCount = 30;
    float lifeSeconds = 0.8f;     // seconds of each
    float emissionSeconds = 0;    // over which they set out; 0: all at once
    bool isLooping = false;       // they keep coming
    float pointsPerSecond = 160;  // points a second, slowing down
    float directionDegrees = 0;   // clockwise from above,
    float spreadDegrees = 360;    // and the whole angle around it
    float gravity = 0;            // points a second, every second
    float particleSize = 12;
    Color tint;
    std::string pictureName = "effect/glow";
};

// A burst that needs no line in assets/effects. It plays like any effect: run(sparks, play(), done).
class ParticleEffect : public Effect {
public:
    explicit ParticleEffect(const ParticleOptions& options);
};
