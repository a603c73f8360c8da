#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/Action.h"
#include "engine/Context.h"
#include "engine/Geometry.h"
#include "engine/PictureCatalog.h"

// A number in the course of a movement, whose time goes from 0 to 1.
struct KeyframeTrack {
    struct Keyframe {
        float progress, value;
    };
    std::vector<Keyframe> keyframes;
    Easing easing = Easing::Linear;
    float valueAt(float progress) const;
};

// What can change about a picture. Angles are in degrees, clockwise from above.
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

// One picture of a figure, or many copies of it that differ by chance and come one after the other.
struct EffectLayer {
    std::string pictureName;  // none: a plain area of one point, to be made `wide` and `high`
    PropertyTracks tracks;
    std::array<float, animatedPropertyCount> randomVariation{},
        changePerCopy{};  // by chance to both sides; from one copy to the next
    int zOrder = 0, copyCount = 1;
    float startProgress = 0, endProgress = 1;  // when it is there
    float launchShare = 0;                     // the share of this time over which the copies set out,
    float copyLifeShare = 1;                   // and that in which each runs its course
    bool relaunchesCopies = false;             // each starts anew while there is time
    bool facesMovement = false;                // turned the way it goes
    float orbitHeightRatio = 1;                // how high the circle of `OrbitAngle` and `OrbitRadius` is for its width
    Point pivot{0.5f, 0.5f};
    Color startColor, endColor;
};

struct AnimationClip {
    struct Event {
        std::string name;
        float atSeconds;  // seconds
    };
    std::string name;
    float durationSeconds = 0.5f;
    bool isLooping = false;
    bool keepsLastPose = false;  // the figure keeps its last pose, instead of going back to its first movement
    std::vector<Event> events;
    PropertyTracks bodyTracks;  // of the whole figure with all that hangs on it
    std::vector<EffectLayer> layers;
};

// An effect as assets/effects describes it.
struct EffectDefinition {
    Size designSize{100, 100};  // the room that its numbers are meant for
    Size size{100, 100};        // and that it takes: places spread, pictures stay as they are
    bool fillsScreen = false;
    float scale = 1;
    std::string displayText;
    std::map<std::string, Point, std::less<>> attachmentPoints;  // from the middle
    std::vector<AnimationClip> clips;                            // at least one
};

// All that assets/effects/*.json says.
class EffectLibrary {
public:
    EffectLibrary() { reloadDescriptions(); }
    std::shared_ptr<const EffectDefinition> get(const std::string& effectName);
    void reloadDescriptions();  // after an update

private:
    std::shared_ptr<const EffectDefinition> readDefinition(const std::string& effectName);

    PictureCatalog catalog_;
    std::unordered_map<std::string, std::shared_ptr<const EffectDefinition>> loadedDefinitions_;
};

inline EffectLibrary& effectLibrary() {
    return context().service<EffectLibrary>();
}
