/*
 * Translates a burst into a figure with one movement and one layer, which the Effect base class
 * receives. Times within the layer are shares of the movement's length.
 */
#include "engine/Particles.h"

#include <algorithm>

#include "engine/Figure.h"
#include "engine/Texture.h"

namespace {

std::shared_ptr<const Figure> figureOf(const Burst& burst) {
    const float life = std::max(0.01f, burst.life);
    Movement movement;
    movement.loop = burst.loop;
    // Without a loop, the last copy needs time to finish: a life of 0.8 and 0.2 seconds of setting
    // out give 1, so layer.life is 0.8 and layer.over 0.2.
    movement.seconds = burst.loop ? life : life + std::max(0.f, burst.seconds);

    Layer layer;
    layer.picture = burst.picture;
    layer.copies = std::max(1, burst.number);
    layer.color = layer.later = burst.tint;
    layer.life = life / movement.seconds;
    layer.over = burst.loop ? 1 : 1 - layer.life;
    const auto chance = [&](Trait trait, float share) { layer.vary[std::size_t(trait)] = share; };
    layer.course[Trait::Angle].keys = {{0, burst.direction}};
    chance(Trait::Angle, burst.spread / 2);
    layer.course[Trait::Reach] = {{{0, 0}, {1, burst.speed * life / 2}}, Ease::Out};
    chance(Trait::Reach, 0.4f);
    // The fall from rest is half of gravity times life squared: 100 and 0.8 give -32.
    layer.course[Trait::Y] = {{{0, 0}, {1, -burst.gravity * life * life / 2}}, Ease::In};
    layer.course[Trait::Scale].keys = {{0, burst.size / std::max(1.f, textures().sizeOf(burst.picture).width)}};
    chance(Trait::Scale, 0.35f);
    layer.course[Trait::Fade].keys = {{0, 1}, {0.6f, 1}, {1, 0}};
    movement.layers.push_back(std::move(layer));

    auto figure = std::make_shared<Figure>();
    figure->movements.push_back(std::move(movement));
    return figure;
}

}  // namespace

Particles::Particles(const Burst& burst) : Effect(figureOf(burst)) {}
