#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/Scope.h"

struct EffectDefinition;
struct AnimationClip;
class LayerNode;

struct ClipOptions {
    float speedFactor = 1;
    std::optional<bool> isLooping;  // The default is what the clip's description says.
    // The keys are the names of the clip's events. An event that the clip does not have happens at its end.
    std::map<std::string, std::function<void()>> eventHandlers;
};

// Plays a clip of an effect, or its first one if the name is empty. It replaces the clip that is being played.
//     runAction(card, playClip("attack", {.eventHandlers = {{"atkEff", [this] { showHit(); }}}}));
Action playClip(std::string clipName = {}, ClipOptions options = {});

// An animated picture: a slash, a burst of coins, a battle card. Its clips are described in assets/effects. An effect
// whose first clip is a loop plays that by itself whenever no other clip is played. A name can have options:
// "stamp?word=胜".
class Effect : public Widget {
public:
    explicit Effect(const std::string& effectName);

    // Returns the node that moves with a part of the effect, for children of the caller. The effect's own layers have
    // the z order 0 by default.
    Node& attachmentNode(const std::string& partName, int zOrder = 1);
    void setMirrored(bool isMirrored);  // Attachments and texts are not mirrored.

    std::string displayedText() const override;

protected:
    explicit Effect(std::shared_ptr<const EffectDefinition> definition);
    void onEnterActiveScene() override;
    void onSizeChanged() override;

private:
    friend class ClipRun;
    friend class IdleRun;
    void switchToClip(const AnimationClip& clip, bool isLooping);
    void showPose(double progress);  // The clip ends at 1. The progress of a loop continues beyond that.
    Point positionFactors() const;   // The size of the effect is compared with the size that its description is for.
    void scaleAttachmentOffsets();

    std::shared_ptr<const EffectDefinition> definition_;
    const AnimationClip* shownClip_ = nullptr;
    WeakRef<Node> layersAndAttachments_;
    std::vector<WeakRef<LayerNode>> layerNodes_;
    const void* currentRun_ = nullptr;  // This is only compared, with the `ClipRun` that may change the pose.
    bool isLooping_ = false, returnsToIdle_ = true, isMirrored_ = false;
};

struct EffectOptions {
    std::optional<Point> position, parentAnchor;  // These are as in `Placement`. The default is the parent's middle.
    int zOrder = 0;
    float scale = 1, speedFactor = 1;
    std::function<void()> onFinishedOrStopped;
    std::map<std::string, std::function<void()>> eventHandlers;
};

// Plays the first clip of an effect once and destroys the effect then, or when the owner ends.
Effect& playEffectOnce(Scope& owner, Node& parent, const std::string& effectName, EffectOptions options = {});
// Repeats the first clip until the effect is destroyed or the owner ends.
Effect& loopEffect(Scope& owner, Node& parent, const std::string& effectName, EffectOptions options = {});
