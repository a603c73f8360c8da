#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Action.h"
#include "engine/Context.h"
#include "engine/DescriptionCatalog.h"
#include "engine/Geometry.h"

// A number that changes while a clip is played. The progress goes from 0 to 1.
struct KeyframeTrack {
    struct Keyframe {
        float progress, value;
    };
    std::vector<Keyframe> keyframes;  // There is at least one, and they are sorted.
    Easing easing = Easing::Linear;
    float valueAt(float progress) const;
};

// Angles are in degrees, clockwise from above.
enum class AnimatedProperty {
    X,
    Y,
    OrbitAngle,
    Rotation,
    OrbitRadius,
    Scale,
    ScaleX,
    ScaleY,
    Opacity,
    RevealEnd,
    RevealStart
};
inline constexpr std::size_t animatedPropertyCount = 11;

struct PropertyTracks {
    PropertyTracks();
    std::array<KeyframeTrack, animatedPropertyCount> byProperty;
    KeyframeTrack& operator[](AnimatedProperty property) { return byProperty[std::size_t(property)]; }
    float valueAt(AnimatedProperty property, float progress) const;
};

// One picture of a clip, or many copies of it, which can start one after the other and vary randomly.
struct EffectLayer {
    std::string pictureName;  // Without a name, the layer is an area of one point, to be scaled.
    PropertyTracks tracksOverCopyLife;
    std::array<float, animatedPropertyCount> randomDeviationUnitsOrShare{};  // It goes to both sides.
    std::array<float, animatedPropertyCount> changePerCopyUnitsOrShare{};
    int zOrder = 0, copyCount = 1;
    // The layer is visible during this part of the clip. The shares below refer to it. Clips that are played in a loop
    // ignore this: there, the part is the whole clip.
    float startProgress = 0, endProgress = 1;
    float launchShareOfLayerTime = 0;  // The copies start one after the other during this share of the time.
    float copyLifeShareOfLayerTime = 1;
    bool relaunchesCopies = false;  // A copy starts again as long as there is time for another life.
    bool facesMovement = false;     // A copy is rotated towards the direction of its movement.
    float orbitHeightRatio = 1;     // This makes the orbit an ellipse.
    Point pivot{0.5f, 0.5f};
    Color colorAtCopyLifeStart, colorAtCopyLifeEnd;
};

struct AnimationClip {
    struct Event {
        std::string name;
        float atSeconds;
    };
    std::string name;
    float durationSeconds = 0.5f;
    bool isLooping = false;
    bool keepsLastPose = false;  // Otherwise the effect returns to its first clip if that is a loop.
    std::vector<Event> events;
    PropertyTracks wholeEffectTracks;  // They move all layers and attachments together.
    std::vector<EffectLayer> layers;
};

struct EffectDefinition {
    // Positions in the clips are meant for this size and are stretched to `unscaledSize`. Pictures are not stretched.
    Size referenceSizeForPositions{100, 100};
    Size unscaledSize{100, 100};
    bool fillsScreen = false;
    float scale = 1;
    std::string displayText;
    std::map<std::string, Point, std::less<>> attachmentOffsetsFromCenter;
    std::vector<AnimationClip> clips;  // There is at least one.
};

// Reads the descriptions in assets/effects/*.json.
class EffectLibrary {
public:
    EffectLibrary() { reloadDescriptions(); }
    std::shared_ptr<const EffectDefinition> getOrDefault(const std::string& effectName);
    void reloadDescriptions();

private:
    std::shared_ptr<const EffectDefinition> buildDefinitionOrDefault(const std::string& effectName);

    DescriptionCatalog catalog_;
    std::unordered_map<std::string, std::shared_ptr<const EffectDefinition>> loadedDefinitions_;
};

inline EffectLibrary& effectLibrary() {
    return context().service<EffectLibrary>();
}
