#include "engine/ParticleEffect.h"

#include <algorithm>

#include "engine/EffectDefinition.h"
#include "engine/Texture.h"

namespace {

std::shared_ptr<const EffectDefinition> figureOf(const ParticleOptions& options) {
    const float life = std::max(0.01f, options.lifeSeconds);
    AnimationClip movement;
    movement.isLooping = options.isLooping;
    movement.durationSeconds = options.isLooping ? life : life + std::max(0.f, options.emissionSeconds);

    EffectLayer layer;
    layer.pictureName = options.pictureName;
    layer.copyCount = std::max(1, options.particleCount);
    layer.startColor = layer.endColor = options.tint;
    layer.copyLifeShare = life / movement.durationSeconds;
    layer.launchShare = options.isLooping ? 1 : 1 - layer.copyLifeShare;
    const auto setVariation = [&](AnimatedProperty trait, float share) {
        layer.randomVariation[std::size_t(trait)] = share;
    };
    layer.tracks[AnimatedProperty::OrbitAngle].keyframes = {{0, options.directionDegrees}};
    setVariation(AnimatedProperty::OrbitAngle, options.spreadDegrees / 2);
    layer.tracks[AnimatedProperty::OrbitRadius] = {{{0, 0}, {1, options.pointsPerSecond * life / 2}}, Easing::Out};
    setVariation(AnimatedProperty::OrbitRadius, 0.4f);
    layer.tracks[AnimatedProperty::Y] = {{{0, 0}, {1, -options.gravity * life * life / 2}}, Easing::In};
    layer.tracks[AnimatedProperty::Scale].keyframes = {
        {0, options.particleSize / std::max(1.f, textures().pictureSize(options.pictureName).width)}};
    setVariation(AnimatedProperty::Scale, 0.35f);
    layer.tracks[AnimatedProperty::Opacity].keyframes = {{0, 1}, {0.6f, 1}, {1, 0}};
    movement.layers.push_back(std::move(layer));

    auto figure = std::make_shared<EffectDefinition>();
    figure->clips.push_back(std::move(movement));
    return figure;
}

}  // namespace

ParticleEffect::ParticleEffect(const ParticleOptions& options) : Effect(figureOf(options)) {}
