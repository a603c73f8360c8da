/*
 * Turns the JSON descriptions of effects into EffectDefinition objects and computes the values of
 * their keyframe tracks. EffectLibrary finds the description for a name, merges it with those it
 * inherits from and with the options in the name, and gives the result to a DefinitionReader,
 * which builds the clips with their layers, tracks and events. Definitions for names without
 * options are kept in a map until the descriptions are reloaded. Missing values get defaults, and
 * a definition ends up with at least one clip.
 */
#include "engine/EffectDefinition.h"

#include <algorithm>
#include <cmath>

#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/PictureRenderer.h"

namespace {

// The order has to be that of AnimatedProperty, because the index of a name is also the index of
// its track.
constexpr std::array<std::string_view, animatedPropertyCount> propertyNames{
    "x", "y", "angle", "turn", "reach", "scale", "wide", "high", "fade", "head", "tail"};
constexpr int maxCopies = 2000;  // This limits all layers of a clip together, since more would slow down the game.
// The index of a name is cast to Easing, so the order has to match that enum.
constexpr std::array<std::string_view, 7> easingNames{"linear", "in", "out", "inout", "back", "bounce", "elastic"};

float toFloat(const Json& value, float fallback) {
    return float(value.toDouble(fallback));
}

Point toPoint(const Json& value, Point fallback = {}) {
    return {toFloat(value[0], fallback.x), toFloat(value[1], fallback.y)};
}

// A track is a constant, or a list of times and values in turn, which can begin with the name of an easing:
// 5, [0, 5, 1, 20], ["out", 0, 5, 1, 20].
KeyframeTrack parseTrack(const Json& value) {
    KeyframeTrack track;
    std::ptrdiff_t firstIndex = 0;
    const auto easing = std::ranges::find(easingNames, value[0].toString());
    if (easing != easingNames.end()) {
        track.easing = Easing(easing - easingNames.begin());
        firstIndex = 1;
    }
    const auto count = std::ptrdiff_t(value.listSize());
    if (count == 1) track.keyframes.push_back({0, toFloat(value, 0)});
    // With ["out", 0, 5, 1, 20] this starts at index 1 and yields the pairs (0, 5) and (1, 20). A
    // last time without a value is dropped. Nothing is sorted here, so descriptions have to list
    // the times in ascending order.
    for (std::ptrdiff_t i = firstIndex; i + 1 < count; i += 2)
        track.keyframes.push_back({toFloat(value[i], 0), toFloat(value[i + 1], 0)});
    // KeyframeTrack::valueAt reads the first keyframe without a check, so a track must not stay
    // empty.
    if (track.keyframes.empty()) track.keyframes.push_back({0, 0});
    return track;
}

PropertyTracks parseTracks(const Json& description) {
    PropertyTracks tracks;
    // Properties that are not mentioned keep the neutral tracks from the constructor of
    // PropertyTracks.
    for (std::size_t i = 0; i < animatedPropertyCount; ++i)
        if (description.has(propertyNames[i])) tracks.byProperty[i] = parseTrack(description[propertyNames[i]]);
    return tracks;
}

// Reads the clips of one effect. Their descriptions can refer to values and colours of the effect.
class DefinitionReader {
public:
    DefinitionReader(const Json& description, const Json& tints)
        : description_(description), tintColors_(description["tint"]) {
        // A single tint that is not a hex code is the name of an entry in the shared tints, and is
        // replaced by the colours found there.
        if (tintColors_.listSize() == 1 && !tintColors_.toString().starts_with('#')) {
            if (!tints.has(tintColors_.toString())) logDefect("unknown tint {} of an effect", tintColors_.toString());
            tintColors_ = tints[tintColors_.toString()];
        }
    }

    AnimationClip readClip(const std::string& name, const Json& clipDescription) const {
        // Entries of the clip override those of the effect, so a duration or a loop flag given for
        // the effect is the default for its clips.
        const Json fullDescription = description_.with(clipDescription.entries());
        AnimationClip clip;
        clip.name = name;
        clip.durationSeconds = std::max(0.01f, toFloat(fullDescription["seconds"], 0.5f));
        clip.isLooping = fullDescription["loop"].toBool();
        clip.keepsLastPose = fullDescription["stays"].toBool();
        clip.wholeEffectTracks = parseTracks(fullDescription["body"]);
        // An event with several times becomes several entries, grouped by name rather than ordered
        // by time.
        for (const auto& [event, times] : fullDescription["events"].entries())
            for (const Json time : times) clip.events.push_back({event.toString(), toFloat(time, 0)});
        int remainingCopies = maxCopies;
        // Layers are the exception to overriding: those of the effect come first and those of the
        // clip are added to them. Hence they are read from the two separate descriptions and not
        // from the merged one.
        for (const Json& layers : {description_["layers"], clipDescription["layers"]})
            for (const Json layerDescription : layers) {
                EffectLayer& newLayer = clip.layers.emplace_back(readLayer(layerDescription, clip.isLooping));
                // Earlier layers use up the limit first. If two layers want 1500 and 800 copies,
                // they get 1500 and 500, and a third one stays in the list with 0 copies.
                newLayer.copyCount = std::min(newLayer.copyCount, remainingCopies);
                remainingCopies -= newLayer.copyCount;
            }
        return clip;
    }

private:
    EffectLayer readLayer(const Json& description, bool isLooping) const {
        EffectLayer layer;
        layer.pictureName = fillPlaceholders(description["picture"].toString());
        layer.tracksOverCopyLife = parseTracks(description);
        for (std::size_t i = 0; i < animatedPropertyCount; ++i) {
            layer.randomDeviationUnitsOrShare[i] = toFloat(description["vary"][propertyNames[i]], 0);
            layer.changePerCopyUnitsOrShare[i] = toFloat(description["step"][propertyNames[i]], 0);
        }
        layer.zOrder = description["z"].toInt();
        layer.copyCount = std::max(1, description["copies"].toInt(1));
        const Point during = toPoint(description["during"], {0, 1});
        layer.startProgress = during.x;
        // The end is kept behind the start, so that the layer's time has a length above 0: [0.5,
        // 0.5] becomes 0.5 to 0.501.
        layer.endProgress = std::max(during.x + 0.001f, during.y);
        layer.launchShareOfLayerTime = toFloat(description["over"], 0);
        // Outside loops, a copy lives by default for the time that is left after the launches: if
        // these take 0.3 of the layer's time, a life is 0.7 of it. It is at least 0.1, for
        // instance when the launches take 0.95.
        layer.copyLifeShareOfLayerTime = std::max(
            0.001f, toFloat(description["life"], isLooping ? 1 : std::max(0.1f, 1 - layer.launchShareOfLayerTime)));
        layer.relaunchesCopies = description["again"].toBool();
        layer.facesMovement = description["ahead"].toBool();
        layer.orbitHeightRatio = toFloat(description["flat"], 1);
        layer.pivot = toPoint(description["pivot"], {0.5f, 0.5f});
        layer.colorAtCopyLifeStart = parseColor(description["color"][0].toString("white"));
        layer.colorAtCopyLifeEnd = description["color"].listSize() > 1 ? parseColor(description["color"][1].toString())
                                                                       : layer.colorAtCopyLifeStart;
        return layer;
    }

    // Fills in values of the effect: "effect/word?glyph={word}&ink={color}". An option without a value is removed.
    std::string fillPlaceholders(std::string text) const {
        // With a word but no color, the example above becomes "effect/word?glyph=" and the word.
        // For the missing value, the start moves back to the preceding '&', so that "&ink="
        // disappears too.
        for (std::size_t open = 0; (open = text.find('{', open)) != text.npos;) {
            const std::size_t end = std::min(text.find('}', open), text.size() - 1) + 1;
            const Json value = description_[text.substr(open + 1, end - open - 2)];
            const std::size_t start = value.isNull() ? std::min(text.rfind('&', open), open) : open;
            text.replace(start, end - start, value.toString());
            // The search goes on behind the inserted value, so braces within a value are not
            // filled in again and cannot keep the loop running.
            open = start + value.toString().size();
        }
        return text;
    }

    // A colour has the form "#c8493a", or is "light", "main" or "dark" for a shade of the effect's tint.
    Color parseColor(const std::string& name) const {
        // The index is limited to the colours that the tint has. With two colours, "dark" gives
        // the second one, and with a single colour all three shades are the same.
        const int shadeIndex = name == "light" ? 0 : name == "main" ? 1 : name == "dark" ? 2 : -1;
        const std::string hex =
            shadeIndex < 0 ? name
                           : tintColors_[std::min(shadeIndex, std::max(0, int(tintColors_.listSize()) - 1))].toString();
        return colorFromHexCode(hex).value_or(Color{});
    }

    Json description_, tintColors_;
};

}  // namespace

// Before the first keyframe and after the last one, the value is constant. In between, the easing
// is applied to each pair separately: for (0, 5) and (1, 20), linear easing gives 12.5 at 0.5. Two
// keyframes at the same time make a jump to the later one. They cause no division by zero, since a
// pair is used only if the progress lies before its second keyframe and not before its first.
float KeyframeTrack::valueAt(float progress) const {
    if (progress <= keyframes.front().progress) return keyframes.front().value;
    for (std::size_t i = 1; i < keyframes.size(); ++i) {
        const Keyframe &a = keyframes[i - 1], &b = keyframes[i];
        if (progress < b.progress)
            return a.value +
                   (b.value - a.value) * easedProgress(easing, (progress - a.progress) / (b.progress - a.progress));
    }
    return keyframes.back().value;
}

PropertyTracks::PropertyTracks() {
    using enum AnimatedProperty;
    for (KeyframeTrack& track : byProperty) track.keyframes = {KeyframeTrack::Keyframe{0, 0}};
    // These are factors, or the end of the revealed part, so 1 leaves a picture unchanged where 0
    // would make it vanish.
    for (const AnimatedProperty property : {Scale, ScaleX, ScaleY, Opacity, RevealEnd})
        (*this)[property].keyframes = {KeyframeTrack::Keyframe{0, 1}};
}

float PropertyTracks::valueAt(AnimatedProperty property, float progress) const {
    return byProperty[std::size_t(property)].valueAt(progress);
}

// Effects that already hold a definition keep the old one through their shared pointer. Names
// requested afterwards are built from the new descriptions.
void EffectLibrary::reloadDescriptions() {
    catalog_ = {};
    catalog_.loadFolder("effects");
    loadedDefinitions_.clear();
}

std::shared_ptr<const EffectDefinition> EffectLibrary::getOrDefault(const std::string& effectName) {
    const bool hasOptions = effectName.find('?') != effectName.npos;
    // There are too many names with options to keep their definitions.
    if (hasOptions) return buildDefinitionOrDefault(effectName);
    // The fallback for an unknown name is stored under that name as well, so the defect is logged
    // once and not at each request. The reference stays valid because building a definition does
    // not touch this map.
    auto& loaded = loadedDefinitions_[effectName];
    if (!loaded) loaded = buildDefinitionOrDefault(effectName);
    return loaded;
}

std::shared_ptr<const EffectDefinition> EffectLibrary::buildDefinitionOrDefault(const std::string& effectName) {
    const std::string plainName = effectName.substr(0, effectName.find('?'));
    DescriptionCatalog::DescriptionMatch match = catalog_.find(plainName);
    if (match.description.isNull()) {
        logDefect("the effect {} has no description", plainName);
        match = catalog_.find("default");
    }
    // A description can inherit from another one: {"figure": "slash", "tint": "gold"}.
    Json description = match.description;
    // Each base that has a size replaces this, so the most distant one wins, while the merged
    // description keeps the size nearest to the effect. If the base has [200, 200] and the effect
    // [400, 200], positions meant for a width of 200 are stretched to 400.
    Json referenceSize = description["size"];
    constexpr int maxLevels = 4;  // Descriptions could inherit from each other in a circle.
    for (int i = 0; i < maxLevels && description.has("figure"); ++i) {
        const Json base = catalog_.find(description["figure"].toString()).description;
        if (base.isNull())
            logDefect("the effect {} inherits from {}, which has no description", plainName,
                      description["figure"].toString());
        if (base.has("size")) referenceSize = base["size"];
        // The values read so far override those of the base. The figure is the exception: it is
        // taken from the base, so that the next round goes one level further up.
        description = base.with(description.with({{"figure", base["figure"]}}).entries());
    }
    description = description.with({{"star", match.wildcardText}});
    // Options are applied last and therefore win over inherited values. For "stamp?word=胜", the
    // word is available to placeholders in picture names and also becomes the display text.
    for (const auto& [key, value] : pictureOptions(effectName)) description = description.with({{key, value}});

    auto definition = std::make_shared<EffectDefinition>();
    const auto sizeOf = [](const Json& size) {
        return size.isNull() ? Size{100, 100} : Size{toFloat(size[0], 100), toFloat(size[1], 100)};
    };
    definition->referenceSizeForPositions = sizeOf(referenceSize);
    definition->unscaledSize = sizeOf(description["size"]);
    definition->fillsScreen = description["screen"].toBool();
    definition->scale = toFloat(description["scale"], 1);
    definition->displayText = description["word"].toString();
    for (const auto& [partName, position] : description["parts"].entries())
        definition->attachmentOffsetsFromCenter[partName.toString()] = toPoint(position);

    // The reader needs the finished description, since placeholders and shades are looked up in
    // it.
    const DefinitionReader reader(description, catalog_.find("tints").description);
    const Json clips = description["movements"];
    for (const auto& [clipName, clipDescription] : clips.entries()) {
        const bool isAlias = !clipDescription.isObject();  // An alias is the name of another clip: "stop": "stand".
        // An alias gets its own copy of the clip under its own name. Just one step is followed, so
        // it has to name a clip that is described itself.
        definition->clips.push_back(
            reader.readClip(clipName.toString(), isAlias ? clips[clipDescription.toString()] : clipDescription));
    }
    // An effect without movements gets one unnamed clip, made from the layers and values of the
    // effect itself.
    if (definition->clips.empty()) definition->clips.push_back(reader.readClip("", {}));
    return definition;
}
