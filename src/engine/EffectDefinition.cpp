#include "engine/EffectDefinition.h"

#include <algorithm>
#include <cmath>

#include "engine/Json.h"
#include "engine/Log.h"

namespace {

constexpr std::array<std::string_view, animatedPropertyCount> propertyNames{
    "x", "y", "angle", "turn", "reach", "scale", "wide", "high", "fade", "head", "tail"};
constexpr int maxCopies = 2000;  // of all pictures in a movement: more would keep the screen busy
constexpr std::array<std::string_view, 7> easingNames{"linear", "in", "out", "inout", "back", "bounce", "elastic"};

float toFloat(const Json& value, float fallback) {
    return float(value.toDouble(fallback));
}

Point toPoint(const Json& value, Point fallback = {}) {
    return {toFloat(value[0], fallback.x), toFloat(value[1], fallback.y)};
}

// "?word=胜&tint=gold"
std::vector<Json::Entry> parseOptions(std::string_view text) {
    std::vector<Json::Entry> words;
    while (!text.empty()) {
        text.remove_prefix(1);
        const std::string_view word = text.substr(0, text.find('&'));
        const std::size_t equals = std::min(word.find('='), word.size());
        words.push_back({word.substr(0, equals), word.substr(std::min(equals + 1, word.size()))});
        text.remove_prefix(word.size());
    }
    return words;
}

// 5, or [0, 5, 1, 20]: times and values in turn, perhaps after the name of an ease.
KeyframeTrack parseTrack(const Json& value) {
    KeyframeTrack track;
    std::ptrdiff_t firstIndex = 0;
    if (const auto ease = std::find(easingNames.begin(), easingNames.end(), value[0].toString());
        ease != easingNames.end()) {
        track.easing = Easing(ease - easingNames.begin());
        firstIndex = 1;
    }
    const auto count = std::ptrdiff_t(value.size());
    if (count == 1) track.keyframes.push_back({0, toFloat(value, 0)});
    for (std::ptrdiff_t i = firstIndex; i + 1 < count; i += 2)
        track.keyframes.push_back({toFloat(value[i], 0), toFloat(value[i + 1], 0)});
    if (track.keyframes.empty()) track.keyframes.push_back({0, 0});
    return track;
}

PropertyTracks parseTracks(const Json& description) {
    PropertyTracks tracks;
    for (std::size_t i = 0; i < animatedPropertyCount; ++i)
        if (description.has(propertyNames[i])) tracks.byProperty[i] = parseTrack(description[propertyNames[i]]);
    return tracks;
}

// Reads one effect; it knows the words and colours that the effect's line gives to its figure.
class DefinitionReader {
public:
    DefinitionReader(const Json& description, const Json& tints)
        : description_(description), tintColors_(description["tint"]) {
        if (tintColors_.size() == 1 && !tintColors_.toString().starts_with('#')) {
            if (!tints.has(tintColors_.toString())) logMissing("no tint {} for effects", tintColors_.toString());
            tintColors_ = tints[tintColors_.toString()];
        }
    }

    AnimationClip readClip(const std::string& name, const Json& clipDescription) const {
        const Json fullDescription = description_.with(clipDescription.entries());
        AnimationClip clip;
        clip.name = name;
        clip.durationSeconds = std::max(0.01f, toFloat(fullDescription["seconds"], 0.5f));
        clip.isLooping = fullDescription["loop"].toBool();
        clip.keepsLastPose = fullDescription["stays"].toBool();
        clip.bodyTracks = parseTracks(fullDescription["body"]);
        for (const auto& [event, times] : fullDescription["events"].entries())
            for (const Json time : times) clip.events.push_back({event.toString(), toFloat(time, 0)});
        int remainingCopies = maxCopies;
        for (const Json& layers : {description_["layers"], clipDescription["layers"]})
            for (const Json layerDescription : layers) {
                EffectLayer& newLayer = clip.layers.emplace_back(readLayer(layerDescription, clip.isLooping));
                remainingCopies -= newLayer.copyCount = std::min(newLayer.copyCount, remainingCopies);
            }
        return clip;
    }

private:
    EffectLayer readLayer(const Json& description, bool isLooping) const {
        EffectLayer layer;
        layer.pictureName = fillPlaceholders(description["picture"].toString());
        layer.tracks = parseTracks(description);
        for (std::size_t i = 0; i < animatedPropertyCount; ++i) {
            layer.randomVariation[i] = toFloat(description["vary"][propertyNames[i]], 0);
            layer.changePerCopy[i] = toFloat(description["step"][propertyNames[i]], 0);
        }
        layer.zOrder = description["z"].toInt();
        layer.copyCount = std::max(1, description["copies"].toInt(1));
        const Point during = toPoint(description["during"], {0, 1});
        layer.startProgress = during.x;
        layer.endProgress = std::max(during.x + 0.001f, during.y);
        layer.launchShare = toFloat(description["over"], 0);
        layer.copyLifeShare =
            std::max(0.001f, toFloat(description["life"], isLooping ? 1 : std::max(0.1f, 1 - layer.launchShare)));
        layer.relaunchesCopies = description["again"].toBool();
        layer.facesMovement = description["ahead"].toBool();
        layer.orbitHeightRatio = toFloat(description["flat"], 1);
        layer.pivot = toPoint(description["pivot"], {0.5f, 0.5f});
        layer.startColor = parseColor(description["color"][0].toString("white"));
        layer.endColor =
            description["color"].size() > 1 ? parseColor(description["color"][1].toString()) : layer.startColor;
        return layer;
    }

    // "effect/word?glyph={word}&ink={color}": what no word is given for is left out.
    std::string fillPlaceholders(std::string text) const {
        for (std::size_t open = 0; (open = text.find('{', open)) != text.npos;) {
            const std::size_t end = std::min(text.find('}', open), text.size() - 1) + 1;
            const Json value = description_[text.substr(open + 1, end - open - 2)];
            const std::size_t start = value.isNull() ? std::min(text.rfind('&', open), open) : open;
            text.replace(start, end - start, value.toString());
            open = start + value.toString().size();
        }
        return text;
    }

    // "#c8493a", or "light", "main" and "dark" of the effect's tint.
    Color parseColor(const std::string& name) const {
        const int shadeIndex = name == "light" ? 0 : name == "main" ? 1 : name == "dark" ? 2 : -1;
        const std::string hex =
            shadeIndex < 0 ? name
                           : tintColors_[std::min(shadeIndex, std::max(0, int(tintColors_.size()) - 1))].toString();
        return hex.starts_with('#') ? rgb(std::uint32_t(std::strtoul(hex.c_str() + 1, nullptr, 16))) : Color{};
    }

    Json description_, tintColors_;
};

}  // namespace

float KeyframeTrack::valueAt(float progress) const {
    if (progress <= keyframes.front().progress) return keyframes.front().value;
    for (std::size_t i = 1; i < keyframes.size(); ++i) {
        const Keyframe &a = keyframes[i - 1], &b = keyframes[i];
        if (progress < b.progress)
            return a.value +
                   (b.value - a.value) * applyEasing(easing, (progress - a.progress) / (b.progress - a.progress));
    }
    return keyframes.back().value;
}

PropertyTracks::PropertyTracks() {
    for (std::size_t i = 0; i < animatedPropertyCount; ++i)
        byProperty[i].keyframes = {
            {0,
             i >= std::size_t(AnimatedProperty::Scale) && i <= std::size_t(AnimatedProperty::RevealEnd) ? 1.f : 0.f}};
}

float PropertyTracks::valueAt(AnimatedProperty property, float progress) const {
    return byProperty[std::size_t(property)].valueAt(progress);
}

void EffectLibrary::reloadDescriptions() {
    catalog_ = {};
    catalog_.loadFolder("effects");
    loadedDefinitions_.clear();
}

std::shared_ptr<const EffectDefinition> EffectLibrary::get(const std::string& effectName) {
    if (effectName.find('?') != effectName.npos) return readDefinition(effectName);  // there may be any number of these
    auto& loaded = loadedDefinitions_[effectName];
    if (!loaded) loaded = readDefinition(effectName);
    return loaded;
}

std::shared_ptr<const EffectDefinition> EffectLibrary::readDefinition(const std::string& effectName) {
    const std::size_t queryStart = std::min(effectName.find('?'), effectName.size());
    PictureCatalog::Entry match = catalog_.find(effectName.substr(0, queryStart));
    if (match.description.isNull()) {
        logMissing("nobody says how the effect {} looks", effectName.substr(0, queryStart));
        match = catalog_.find("default");
    }
    Json description = match.description;
    Json designSize = description["size"];
    for (int i = 0; i < 4 && description.has("figure"); ++i) {
        const Json definition = catalog_.find(description["figure"].toString()).description;
        if (definition.isNull())
            logMissing("the effect {} has no figure {}", effectName, description["figure"].toString());
        if (definition.has("size")) designSize = definition["size"];
        description = definition.with(description.with({{"figure", definition["figure"]}}).entries());
    }
    description = description.with({{"star", match.wildcardText}})
                      .with(parseOptions(std::string_view(effectName).substr(queryStart)));

    auto definition = std::make_shared<EffectDefinition>();
    const auto sizeOf = [](const Json& size) {
        return size.isNull() ? Size{100, 100} : Size{toFloat(size[0], 100), toFloat(size[1], 100)};
    };
    definition->designSize = sizeOf(designSize);
    definition->size = sizeOf(description["size"]);
    definition->fillsScreen = description["screen"].toBool();
    definition->scale = toFloat(description["scale"], 1);
    definition->displayText = description["word"].toString();
    for (const auto& [partName, position] : description["parts"].entries())
        definition->attachmentPoints[partName.toString()] = toPoint(position);

    const DefinitionReader reader(description, catalog_.find("tints").description);
    const Json movements = description["movements"];
    for (const auto& [clipName, clipDescription] : movements.entries()) {
        const bool isAlias = !clipDescription.isObject();  // "stop": "stand"
        definition->clips.push_back(
            reader.readClip(clipName.toString(), isAlias ? movements[clipDescription.toString()] : clipDescription));
    }
    if (definition->clips.empty()) definition->clips.push_back(reader.readClip("", {}));
    return definition;
}
