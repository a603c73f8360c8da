/*
 * Translates the options into an effect definition with one looping clip and a single layer of
 * copies, which the Effect base class receives. Fixed deviations in radius and scale make the
 * copies differ.
 */
#include "engine/ParticleEffect.h"

#include <algorithm>

#include "engine/EffectDefinition.h"
#include "engine/Texture.h"

namespace {

constexpr int particleCount = 30;

std::shared_ptr<const EffectDefinition> definitionOf(const ParticleOptions& options) {
    // Keeps the duration above 0 for any lifeSeconds of 0 or less.
    const float life = std::max(0.01f, options.lifeSeconds);
    AnimationClip clip;
    clip.isLooping = true;
    clip.durationSeconds = life;

    EffectLayer layer;
    layer.pictureName = options.pictureName;
    layer.copyCount = particleCount;
    layer.launchShareOfLayerTime = 1;
    const auto setVariation = [&](AnimatedProperty property, float variation) {
        layer.randomDeviationUnitsOrShare[std::size_t(property)] = variation;
    };
    layer.tracksOverCopyLife[AnimatedProperty::OrbitAngle].keyframes = {{0, options.directionDegreesFromUp}};
    // The option covers the whole cone, so 360 degrees become 180.
    setVariation(AnimatedProperty::OrbitAngle, options.totalSpreadDegrees / 2);
    // A speed that falls evenly to 0 covers half the distance: 160 for 0.8 seconds gives 64
    // points.
    layer.tracksOverCopyLife[AnimatedProperty::OrbitRadius] = {{{0, 0}, {1, options.initialSpeed * life / 2}},
                                                               Easing::Out};
    setVariation(AnimatedProperty::OrbitRadius, 0.4f);
    // A size of 12 and a picture 48 wide give 0.25. The minimum of 1 prevents a division by zero.
    layer.tracksOverCopyLife[AnimatedProperty::Scale].keyframes = {
        {0, options.particleSize / std::max(1.f, textures().pictureSize(options.pictureName).width)}};
    setVariation(AnimatedProperty::Scale, 0.35f);
    layer.tracksOverCopyLife[AnimatedProperty::Opacity].keyframes = {{0, 1}, {0.6f, 1}, {1, 0}};
    clip.layers.push_back(std::move(layer));

    auto definition = std::make_shared<EffectDefinition>();
    definition->clips.push_back(std::move(clip));
    return definition;
}

}  // namespace

ParticleEffect::ParticleEffect(const ParticleOptions& options) : Effect(definitionOf(options)) {}
