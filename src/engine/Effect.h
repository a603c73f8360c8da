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

// How a movement is played.
struct PlayOptions {
    float speedFactor = 1;
    std::optional<bool> isLooping;                               // else as the effect has it
    std::map<std::string, std::function<void()>> eventHandlers;  // each comes, at the latest just before the end
};

// An action for effects: one of their movements, by its name or its number. It takes the place of the one before.
//   run(card, play("attack", {.events = {{"atkEff", [this] { land(); }}}}), [this] { next(); });
Action playClip(std::string clipName, PlayOptions options = {});
Action playClip(int clipName = 0, PlayOptions options = {});

// An animated figure by its name: a slash, a burst of coins, a battle card. assets/effects says how each looks and
// moves. Scopes play its movements; one that begins with a loop does that by itself while nobody plays another. A name
// can carry words for the figure: "stamp?word=胜".
class Effect : public Widget {
public:
    explicit Effect(const std::string& effectName);

    // Goes along with a part of the figure. What is added to it does so too, and is drawn by this z among the figure's
    // own pictures, which have 0 where nothing else is said.
    Node& attachmentNode(const std::string& partName, int zOrder = 1);
    void setMirrored(bool isMirrored);  // what was added stays readable

    std::string displayedText() const override;

protected:
    explicit Effect(std::shared_ptr<const EffectDefinition> definition);
    void onEnter() override;
    void onSizeChanged() override;

private:
    friend class ClipRun;
    friend class IdleRun;
    void startClip(const AnimationClip& clip, bool isLooping);
    void showPose(double progress);  // 1 is the end of the movement; a loop goes on beyond it
    Point stretchFactors() const;
    void placeAttachments();

    std::shared_ptr<const EffectDefinition> definition_;
    const AnimationClip* currentClip_ = nullptr;
    WeakRef<Node> bodyNode_;                      // moves as a whole
    std::vector<WeakRef<LayerNode>> layerNodes_;  // of this movement
    const void* currentRun_ = nullptr;            // the movement under way
    bool isLooping_ = false, returnsToIdle_ = true, isMirrored_ = false;
};

// Where and how `showEffect` plays.
struct EffectOptions {
    std::optional<Point> offset, parentShare;  // as for any node; else the parent's middle
    int zOrder = 0;
    float scale = 1, speedFactor = 1;
    bool isLooping = false;  // stays until it is removed
    std::function<void()> onFinished;
    std::map<std::string, std::function<void()>> eventHandlers;
};

// The common case: an effect that plays once, leaves the tree, then calls back. It goes with the scope.
Effect& showEffect(Scope& owner, Node& parent, const std::string& effectName, EffectOptions options = {});
