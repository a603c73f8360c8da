#pragma once
#include <string>

#include "engine/Effect.h"

// Many small pictures that fly apart.
struct Burst {
    int number = 30;
    float life = 0.8f;    // seconds of each
    float seconds = 0;    // over which they set out; 0: all at once
    bool loop = false;    // they keep coming
    float speed = 160;    // points a second, slowing down
    float direction = 0;  // clockwise from above,
    float spread = 360;   // and the whole angle around it
    float gravity = 0;    // points a second, every second
    float size = 12;
    Color tint;
    std::string picture = "effect/glow";
};

// A burst that needs no line in assets/effects. It plays like any effect: run(sparks, play(), done).
class Particles : public Effect {
public:
    explicit Particles(const Burst& burst);
};
