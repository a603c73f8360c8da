/*
 * Shows layered, keyframed effects and runs their clips. An effect keeps one container child that
 * holds a drawing node for each layer of the shown clip, next to the attachment nodes. Actions
 * turn elapsed time into a progress counted in clip durations and hand it to showPose, which moves
 * the container and passes the progress on to the layers; these compute their copies from it when
 * they are drawn. The run stored in currentRun_ controls the effect, and the idle loop waits while
 * one is set. switchToClip must come before showPose, because the pose is read from the shown
 * clip.
 */
#include "engine/Effect.h"

#include <algorithm>
#include <cmath>

#include "engine/EffectDefinition.h"
#include "engine/Log.h"
#include "engine/Painter.h"
#include "engine/Random.h"
#include "engine/SceneManager.h"
#include "engine/Texture.h"

namespace {

// Variations of positions and angles are in points and degrees, all others are shares of the value.
bool variesInUnits(AnimatedProperty property) {
    return property == AnimatedProperty::X || property == AnimatedProperty::Y ||
           property == AnimatedProperty::OrbitAngle || property == AnimatedProperty::Rotation;
}

// Returns a number from -1 to 1 that depends only on the arguments, so that hundreds of copies need no memory.
float randomFactor(unsigned seed, unsigned copyIndex, unsigned propertyIndex) {
    // Unsigned arithmetic wraps around by definition, so overflow is harmless here; with signed
    // integers it would be undefined.
    unsigned hash = seed + copyIndex * 0x9e3779b9u + propertyIndex * 0x85ebca6bu;
    hash = (hash ^ hash >> 16) * 0x7feb352du;
    hash = (hash ^ hash >> 15) * 0x846ca68bu;
    // The low 24 bits fit into a float exactly: 0 gives -1, 0x7fffff gives 0 and 0xffffff gives
    // about 1.
    return float((hash ^ hash >> 16) & 0xffffff) / float(0x7fffff) - 1;
}

}  // namespace

// Draws one layer of a clip.
class LayerNode : public Node {
public:
    // The seed is drawn once per node, so the copies keep their deviations from frame to frame but
    // are scattered anew when the clip is started again.
    LayerNode(std::shared_ptr<const EffectDefinition> definition, const EffectLayer& layer, bool isLooping)
        : definition_(std::move(definition)),
          layer_(layer),
          seed_(unsigned(theRandom().between(0, 1 << 30))),
          isLooping_(isLooping) {
        setZOrder(layer.zOrder);
    }
    void setStretch(Point stretchFactors, bool isMirrored) {
        stretchFactors_ = stretchFactors;
        const bool showsText = layer_.pictureName.find("glyph=") != std::string::npos;
        // The container of a mirrored effect has a negative horizontal scale. Text gets a negative
        // width on top of that in drawCopy, which turns it back.
        isTextMirrored_ = isMirrored && showsText;  // A text that is mirrored twice is readable.
    }
    // In a loop the progress keeps counting, so 2.25 is a quarter into the third round. Otherwise
    // it runs from 0 to 1.
    void showAt(double progress) {
        progress_ = progress;
        requestRedraw();
    }

protected:
    void draw(Painter& painter) override {
        double progress = progress_;
        if (!isLooping_) {
            // A layer of a clip that is played once is visible in its own time window, and its
            // progress is rescaled to that window: with a window from 0.2 to 0.6, a clip progress
            // of 0.3 becomes 0.25. Loops ignore the window.
            if (progress < layer_.startProgress || progress > layer_.endProgress) return;
            progress = (progress - layer_.startProgress) / (layer_.endProgress - layer_.startProgress);
        }
        // The picture is fetched at the first draw and checked for a newer rendering at later
        // ones. Without a picture name the texture stays null and the copies become plain
        // rectangles.
        if (texture_)
            textures().replaceIfOutdated(texture_);
        else if (!layer_.pictureName.empty())
            texture_ = textures().getOrRender(layer_.pictureName);
        for (int copyIndex = 0; copyIndex < layer_.copyCount; ++copyIndex) drawCopy(painter, copyIndex, progress);
    }

private:
    // One life of one copy. The index stays the same over all lives, while the seed changes with
    // each life.
    struct Copy {
        int index;
        unsigned seed;
    };

    void drawCopy(Painter& painter, int index, double progress) {
        // Launches are spread evenly over the launch share: 4 copies and a share of 0.8 give 0,
        // 0.2, 0.4 and 0.6.
        const double launchProgress = double(layer_.launchShareOfLayerTime) * index / layer_.copyCount;
        const double age = (progress - launchProgress) / layer_.copyLifeShareOfLayerTime;
        // In a loop the age may be negative, and rounding down still gives a valid life: progress
        // 0.1, launch 0.4 and life 0.5 give age -0.6, life -1 and copy progress 0.4. So a loop is
        // fully populated from its first frame.
        const double finishedLives = isLooping_ || layer_.relaunchesCopies ? std::floor(age) : 0;
        // A relaunched copy does not begin a life that would be cut off by the end of the layer.
        // With a life of 0.4, a copy launched at 0.2 gets a second life that ends at 1.0, but one
        // launched at 0.3 does not, as it would end at 1.1. The small excess over 1 absorbs
        // rounding errors.
        const bool canFinish =
            !layer_.relaunchesCopies || launchProgress + (finishedLives + 1) * layer_.copyLifeShareOfLayerTime < 1.001;
        if (!isLooping_ && (age < 0 || age - finishedLives > 1 || !canFinish)) return;
        // The number of lives can be -1 in a loop. It is converted by way of int because
        // converting a negative floating-point number directly to unsigned is undefined.
        const Copy copy{index, seed_ + unsigned(int(finishedLives)) * 7919u};
        const float copyProgress = float(age - finishedLives);

        // Variations can push these shares out of their range, hence the clamping. The reveal
        // start is limited by the already clamped end, so that the bounds of its clamp are in
        // order.
        const float opacity = std::clamp(propertyValue(copy, AnimatedProperty::Opacity, copyProgress), 0.f, 1.f);
        const float revealEnd = std::clamp(propertyValue(copy, AnimatedProperty::RevealEnd, copyProgress), 0.f, 1.f);
        const float revealStart =
            std::clamp(propertyValue(copy, AnimatedProperty::RevealStart, copyProgress), 0.f, revealEnd);
        const float scale = propertyValue(copy, AnimatedProperty::Scale, copyProgress);
        // Without a texture the base size is one point, so the scale properties give the size of
        // the rectangle in points.
        const Size textureSize = texture_ ? texture_->sizeInPoints : Size{1, 1};
        const Size size{textureSize.width * scale * propertyValue(copy, AnimatedProperty::ScaleX, copyProgress) *
                            (isTextMirrored_ ? -1 : 1),
                        textureSize.height * scale * propertyValue(copy, AnimatedProperty::ScaleY, copyProgress)};
        // This also keeps a width of zero away from paintRevealed, which divides by it.
        if (opacity < 0.02f || revealEnd <= revealStart || size.width == 0 || size.height == 0) return;

        const Point position = copyPosition(copy, copyProgress);
        float rotationDegrees = propertyValue(copy, AnimatedProperty::Rotation, copyProgress);
        if (layer_.facesMovement) {
            // The direction comes from two positions 0.02 of a life apart. Near the end of the
            // life it looks backwards, so that the progress does not exceed 1.
            const Point direction = copyProgress < 0.98f ? copyPosition(copy, copyProgress + 0.02f) - position
                                                         : position - copyPosition(copy, copyProgress - 0.02f);
            // With x as the first argument, the angle is 0 along the positive y axis and 90 along
            // the positive x axis. A copy that stands still keeps its plain rotation.
            if (direction != Point{}) rotationDegrees += std::atan2(direction.x, direction.y) * 180 / float(M_PI);
        }
        const auto mixChannel = [&](std::uint8_t a, std::uint8_t b) {
            // The difference is computed as int, so falling channels work too: from 200 to 100 at
            // progress 0.25 gives 175.
            return std::uint8_t(float(a) + float(b - a) * copyProgress);
        };
        const Color &first = layer_.colorAtCopyLifeStart, &last = layer_.colorAtCopyLifeEnd;
        // Alpha comes from the opacity alone; the alpha of the two layer colors is not used.
        const Color color{mixChannel(first.r, last.r), mixChannel(first.g, last.g), mixChannel(first.b, last.b),
                          std::uint8_t(opacity * 255 + 0.5f)};
        // Copies without rotation are painted directly, which saves changing and restoring the
        // painter state.
        if (rotationDegrees == 0) return paintRevealed(painter, position, size, revealStart, revealEnd, color);
        const float angle = -rotationDegrees * float(M_PI) / 180, cos = std::cos(angle), sin = std::sin(angle);
        const Painter::State previousState =
            painter.combineStateAndGetPrevious({cos, sin, -sin, cos, position.x, position.y}, {}, 255, false);
        // The matrix already contains the position, so the picture is painted around the origin.
        // The state must be restored afterwards, or the next copy would inherit this rotation.
        paintRevealed(painter, {}, size, revealStart, revealEnd, color);
        painter.restoreState(previousState);
    }

    // Adds the change per copy and the random deviation to the track value. With a change of 10
    // and a track value of 100, copy 3 gets an X of 130; with a change of 0.1 and a track value of
    // 2, it gets a Scale of 2.6. The variation is constant during a life, while the track value
    // moves. A share cannot move a value away from 0.
    float propertyValue(const Copy& copy, AnimatedProperty property, float copyProgress) const {
        const auto index = std::size_t(property);
        float variation = layer_.changePerCopyUnitsOrShare[index] * float(copy.index);
        if (layer_.randomDeviationUnitsOrShare[index] != 0)
            variation += layer_.randomDeviationUnitsOrShare[index] *
                         randomFactor(copy.seed, unsigned(copy.index), unsigned(index));
        const float baseValue = layer_.tracksOverCopyLife.valueAt(property, copyProgress);
        return variesInUnits(property) ? baseValue + variation : baseValue * (1 + variation);
    }

    Point copyPosition(const Copy& copy, float copyProgress) const {
        Point position{propertyValue(copy, AnimatedProperty::X, copyProgress),
                       propertyValue(copy, AnimatedProperty::Y, copyProgress)};
        if (const float orbitRadius = propertyValue(copy, AnimatedProperty::OrbitRadius, copyProgress);
            orbitRadius != 0) {
            const float orbitAngle =
                propertyValue(copy, AnimatedProperty::OrbitAngle, copyProgress) * float(M_PI) / 180;
            // Orbit angle 0 points along the positive y axis and 90 along the positive x axis. A
            // radius of 50 at angle 0 with a height ratio of 0.5 adds 25 to y.
            position = position + Point{std::sin(orbitAngle) * orbitRadius,
                                        std::cos(orbitAngle) * orbitRadius * layer_.orbitHeightRatio};
        }
        // Stretching comes last, so it also widens the orbit along with the track position.
        return {position.x * stretchFactors_.x, position.y * stretchFactors_.y};
    }

    // Paints the part between two shares of the width. An end within the picture fades out, like a brush stroke.
    void paintRevealed(Painter& painter, Point position, Size size, float revealStart, float revealEnd,
                       Color color) const {
        const auto paintStrip = [&](float from, float to, float strength) {
            const Color stripColor = color.withAlpha(std::uint8_t(float(color.a) * strength));
            // The strip shows the same share of the picture as it covers of the width, so
            // revealing does not squeeze the picture. A negative width works as well, because the
            // offset from the pivot changes its sign with it.
            const Rect stripRect{position.x + size.width * (from - layer_.pivot.x),
                                 position.y - size.height * layer_.pivot.y, size.width * (to - from), size.height};
            if (texture_)
                painter.drawImage(*texture_, stripRect, {from, 0, to - from, 1}, stripColor);
            else
                painter.fillRect(stripRect, stripColor);
        };
        // The fade is limited to 16 percent of the width, to 48 points and to half of the revealed
        // part, so that two fades never overlap. A width of 600 revealed from 0 to 0.5 gives 0.08,
        // which is 48 points.
        const float softShare = std::min({0.16f, (revealEnd - revealStart) / 2, 48 / std::abs(size.width)});
        // One step covers about 12 points, with 1 to 4 steps: a fade of 48 points gets 4, one of
        // 16 points gets 1.
        const int steps = std::clamp(int(softShare * std::abs(size.width) / 12), 1, 4);
        // An end that lies at the edge of the picture is not faded, so the solid part reaches up
        // to it.
        const float solidStart = revealStart > 0 ? revealStart + softShare : 0,
                    solidEnd = revealEnd < 1 ? revealEnd - softShare : 1;
        // Each strip has the strength of its middle; 4 steps give 0.125, 0.375, 0.625 and 0.875.
        // Both ends get stronger towards the solid part.
        for (int i = 0; i < steps; ++i) {
            const float from = float(i) / float(steps), to = float(i + 1) / float(steps), strength = (from + to) / 2;
            if (revealStart > 0) paintStrip(revealStart + softShare * from, revealStart + softShare * to, strength);
            if (revealEnd < 1) paintStrip(revealEnd - softShare * to, revealEnd - softShare * from, strength);
        }
        if (solidEnd > solidStart) paintStrip(solidStart, solidEnd, 1);
    }

    std::shared_ptr<const EffectDefinition> definition_;  // It owns the layer.
    const EffectLayer& layer_;
    std::shared_ptr<Texture> texture_;
    Point stretchFactors_;
    unsigned seed_;
    bool isLooping_, isTextMirrored_ = false;
    double progress_ = 0;
};

// Plays one clip, once or in a loop, and calls the event handlers on the way. A run takes over the
// effect by storing itself in currentRun_; the run it displaces notices this at its next advance.
class ClipRun : public ActionRun {
public:
    ClipRun(std::string clipName, const ClipOptions& options)
        : clipName_(std::move(clipName)),
          speedFactor_(options.speedFactor > 0 ? options.speedFactor : 1),
          requestedLoop_(options.isLooping) {
        for (const auto& [eventName, handler] : options.eventHandlers)
            pendingEvents_.push_back({eventName, 0, handler});
    }
    ~ClipRun() override {
        // A newer run may have taken over already, and its entry must stay. Clearing our own entry
        // lets the idle loop continue.
        if (effect_ && effect_->currentRun_ == this) effect_->currentRun_ = nullptr;
    }

    // Returns nothing while the clip goes on, otherwise the seconds that were left over after its
    // end, so that a following action can use them.
    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget& target, double availableSeconds) override {
        if (!hasStarted_) start(target.node);
        // This also holds if start found no effect. The remaining handlers are then called at
        // once, so that code waiting for them can go on, and the whole time is handed back.
        const bool wasReplaced = !effect_ || effect_->currentRun_ != this;
        if (wasReplaced) {
            callRemainingEvents(target);
            return availableSeconds;
        }
        if (availableSeconds <= 0) return {};  // Events at 0 seconds wait for the first frame.
        double remainingSeconds = availableSeconds * speedFactor_;
        // One long frame may cover several rounds. A clip of 1 second at position 0.8 with 2.5
        // seconds to go completes three rounds and stops at 0.3.
        while (true) {
            const double endPosition = clipPosition_ + remainingSeconds;
            while (nextEventIndex_ < pendingEvents_.size() &&
                   pendingEvents_[nextEventIndex_].atSeconds <= endPosition) {
                // The index moves on before the handler is called. If the handler stops this run,
                // callRemainingEvents does not call it a second time.
                const PendingEvent& event = pendingEvents_[nextEventIndex_++];
                // The handler sees the effect in the pose of its event, even if the frame reaches
                // further.
                effect_->showPose(finishedLoops_ + event.atSeconds / clipSeconds_);
                event.handler();
                // The handler may have stopped the action or removed the node, so the effect must
                // not be used after this.
                if (target.isStoppedOrGone()) return 0;
            }
            if (endPosition < clipSeconds_) {
                clipPosition_ = endPosition;
                effect_->showPose(finishedLoops_ + clipPosition_ / clipSeconds_);
                return {};
            }
            remainingSeconds = endPosition - clipSeconds_;
            if (!isLooping_) {
                effect_->showPose(1);
                // The remainder is in clip time and is converted back to real time.
                return remainingSeconds / speedFactor_;
            }
            clipPosition_ = 0;
            nextEventIndex_ = 0;
            ++finishedLoops_;
        }
    }

    void onStopped(ActionTarget& target) override {
        // A clip that is cut short still calls its outstanding handlers, since game code may
        // depend on them. A loop would repeat its events without end, so its handlers are dropped.
        if (!isLooping_) callRemainingEvents(target);
    }
    bool isEndless() const override { return isLooping_; }

private:
    struct PendingEvent {
        std::string eventName;
        double atSeconds;
        std::function<void()> handler;
    };

    void start(Node& node) {
        hasStarted_ = true;
        auto* effect = dynamic_cast<Effect*>(&node);
        // The effect reference stays empty here, which the caller treats like a replaced run.
        if (!effect) return logDefect("the clip \"{}\" is played on a node that is not an effect", clipName_);
        const auto& clips = effect->definition_->clips;
        // An empty name selects the first clip. The definition must contain at least one clip,
        // because the first one also serves as fallback.
        const auto found =
            clipName_.empty() ? clips.begin() : std::ranges::find(clips, clipName_, &AnimationClip::name);
        const bool isMissing = found == clips.end();
        if (isMissing) logDefect("the effect {} has no clip \"{}\"", effect->name(), clipName_);
        // A missing clip is replaced by the first one, which is played briefly.
        const AnimationClip& clip = isMissing ? clips.front() : *found;
        isLooping_ = requestedLoop_.value_or(clip.isLooping && !isMissing);
        clipSeconds_ = isMissing ? std::min(clip.durationSeconds, 0.5f) : clip.durationSeconds;
        // The duration must be set before this call, as event times are limited by it.
        scheduleEvents(clip);
        effect_ = *effect;
        effect->currentRun_ = this;
        effect->switchToClip(clip, isLooping_);
    }

    // Replaces the requested events by one entry for each time the clip contains them. An event
    // the clip lacks is placed at the end, so its handler is still called. Times beyond the
    // duration move to the end too, for example from 0.8 to 0.5 seconds when a fallback clip is
    // shortened.
    void scheduleEvents(const AnimationClip& clip) {
        std::vector<PendingEvent> events;
        for (const PendingEvent& pendingEvent : pendingEvents_) {
            const std::size_t previousCount = events.size();
            for (const AnimationClip::Event& event : clip.events)
                if (event.name == pendingEvent.eventName)
                    events.push_back({pendingEvent.eventName, std::min<double>(event.atSeconds, clipSeconds_),
                                      pendingEvent.handler});
            if (events.size() == previousCount)
                events.push_back({pendingEvent.eventName, clipSeconds_, pendingEvent.handler});
        }
        // The stable sort keeps handlers with equal times in the order in which they were listed.
        std::stable_sort(events.begin(), events.end(),
                         [](const PendingEvent& a, const PendingEvent& b) { return a.atSeconds < b.atSeconds; });
        pendingEvents_ = std::move(events);
    }

    void callRemainingEvents(ActionTarget& target) {
        // The owner is checked before each call, because the previous handler may have removed it.
        while (nextEventIndex_ < pendingEvents_.size() && !target.isOwnerGone())
            pendingEvents_[nextEventIndex_++].handler();
    }

    std::string clipName_;
    double speedFactor_, clipSeconds_ = 1, clipPosition_ = 0;
    std::optional<bool> requestedLoop_;
    std::vector<PendingEvent> pendingEvents_;  // They are sorted by time once the run has started.
    std::size_t nextEventIndex_ = 0;
    // Added to the pose progress, so that the copies of a loop continue across rounds instead of
    // jumping back.
    int finishedLoops_ = 0;
    bool hasStarted_ = false, isLooping_ = false;
    WeakRef<Effect> effect_;
};

// Plays the first clip in a loop while no other clip is played.
class IdleRun : public ActionRun {
public:
    // The start is random, so that neighbouring effects do not move in step.
    explicit IdleRun(Effect& effect) : effect_(effect), progress_(theRandom().between(0.0, 1.0)) {}

    std::optional<double> advanceAndGetSecondsSinceEnd(ActionTarget&, double elapsedSeconds) override {
        const AnimationClip& idleClip = effect_.definition_->clips.front();
        // While another clip runs, or after one that keeps its last pose, the idle clip waits. Its
        // progress is reset so that it begins at its start when it returns.
        if (effect_.currentRun_ || !effect_.returnsToIdle_) {
            progress_ = 0;
            return {};
        }
        constexpr bool isLooping = true;
        // Switching rebuilds all layer nodes, so it is done only when a different clip is shown.
        if (effect_.shownClip_ != &idleClip) effect_.switchToClip(idleClip, isLooping);
        progress_ += elapsedSeconds / idleClip.durationSeconds;
        effect_.showPose(progress_);
        return {};
    }

private:
    Effect& effect_;
    double progress_;
};

Action playClip(std::string clipName, ClipOptions options) {
    // The name and options are copied into the action, and each start creates a new run with its
    // own position and events.
    return Action([=] { return std::make_unique<ClipRun>(clipName, options); }, "clip");
}

Effect::Effect(const std::string& effectName) : Effect(effectLibrary().getOrDefault(effectName)) {
    setName(effectName);
}

Effect::Effect(std::shared_ptr<const EffectDefinition> definition)
    : definition_(std::move(definition)), layersAndAttachments_(makeChild<Node>()) {
    setAnchor({0.5f, 0.5f});
    setSize(definition_->fillsScreen ? scenes().sizeForNewScene() : definition_->unscaledSize * definition_->scale);
    const AnimationClip& idleClip = definition_->clips.front();
    // Without a looping first clip there is no idle animation, and the effect has no layers until
    // a clip is played.
    if (!idleClip.isLooping) return;
    switchToClip(idleClip, idleClip.isLooping);
    runAction(*this, Action([this] { return std::make_unique<IdleRun>(*this); }));
}

std::string Effect::displayedText() const {
    return definition_->displayText;
}

// The clip must belong to the effect's definition, because the pointer to it and the layer nodes
// refer to it afterwards. Attachments are not in layerNodes_ and survive the switch.
void Effect::switchToClip(const AnimationClip& clip, bool isLooping) {
    shownClip_ = &clip;
    isLooping_ = isLooping;
    returnsToIdle_ = !clip.keepsLastPose;
    for (const WeakRef<LayerNode>& layerNode : layerNodes_)
        if (layerNode) layerNode->destroy();
    layerNodes_.clear();
    if (!layersAndAttachments_) return;
    for (const EffectLayer& layer : clip.layers) {
        LayerNode& layerNode = layersAndAttachments_->makeChild<LayerNode>(definition_, layer, isLooping);
        layerNode.setStretch(positionFactors(), isMirrored_);
        layerNodes_.push_back(layerNode);
    }
    // Applies the start of the new clip at once, so the container does not keep the pose of the
    // previous one until the next frame.
    showPose(0);
}

void Effect::showPose(double progress) {
    if (!layersAndAttachments_) return;
    const PropertyTracks& wholeEffectTracks = shownClip_->wholeEffectTracks;
    // The tracks of the whole effect need a progress within one round, so 2.25 becomes 0.25. The
    // layers get the full number below, since the lives of their copies may extend across rounds.
    const float clipProgress = float(isLooping_ ? progress - std::floor(progress) : progress);
    const float scale = definition_->scale * wholeEffectTracks.valueAt(AnimatedProperty::Scale, clipProgress);
    // Mirroring changes the sign of the horizontal offset, the horizontal scale and the rotation,
    // so that the movement as a whole is mirrored.
    const Point offset{wholeEffectTracks.valueAt(AnimatedProperty::X, clipProgress) * (isMirrored_ ? -1 : 1),
                       wholeEffectTracks.valueAt(AnimatedProperty::Y, clipProgress)};
    layersAndAttachments_->setPosition(Point{size().width / 2, size().height / 2} + offset * definition_->scale);
    layersAndAttachments_->setScale(
        scale * wholeEffectTracks.valueAt(AnimatedProperty::ScaleX, clipProgress) * (isMirrored_ ? -1 : 1),
        scale * wholeEffectTracks.valueAt(AnimatedProperty::ScaleY, clipProgress));
    layersAndAttachments_->setRotation(wholeEffectTracks.valueAt(AnimatedProperty::Rotation, clipProgress) *
                                       (isMirrored_ ? -1 : 1));
    layersAndAttachments_->setOpacity(wholeEffectTracks.valueAt(AnimatedProperty::Opacity, clipProgress) * 255);
    for (const WeakRef<LayerNode>& layerNode : layerNodes_)
        if (layerNode) layerNode->showAt(progress);
}

// Tells how far positions are stretched relative to the reference size. The scale is divided out
// because the container applies it again: size 800 by 400, scale 2 and reference 200 by 200 give 2
// and 1, so an x of 100 ends up 400 points from the center.
Point Effect::positionFactors() const {
    return {size().width / definition_->scale / definition_->referenceSizeForPositions.width,
            size().height / definition_->scale / definition_->referenceSizeForPositions.height};
}

// Returns the existing node for this part and z-order or creates one. The same part can therefore
// have one node behind the layers and another in front. An unknown part is logged but still gets a
// node.
Node& Effect::attachmentNode(const std::string& partName, int zOrder) {
    if (!layersAndAttachments_) layersAndAttachments_ = makeChild<Node>();
    for (const auto& child : layersAndAttachments_->children())
        if (child->name() == partName && child->zOrder() == zOrder) return *child;
    const auto found = definition_->attachmentOffsetsFromCenter.find(partName);
    if (found == definition_->attachmentOffsetsFromCenter.end())
        logDefect("the effect {} has no part \"{}\"", name(), partName);
    Node& attachment = layersAndAttachments_->makeChild<Node>();
    attachment.setName(partName);
    attachment.setZOrder(zOrder);
    // This finds the offset by the name of the child, so the name must be set before.
    scaleAttachmentOffsets();
    return attachment;
}

void Effect::scaleAttachmentOffsets() {
    for (const auto& child : layersAndAttachments_->children()) {
        const auto found = definition_->attachmentOffsetsFromCenter.find(child->name());
        if (found != definition_->attachmentOffsetsFromCenter.end())
            child->setPosition({found->second.x * positionFactors().x, found->second.y * positionFactors().y});
        // Cancels the flip of the container for attachments, so that their content is not
        // mirrored; only their position is. Layer nodes are given no name here and are left out.
        if (!child->name().empty()) child->setScale(isMirrored_ ? -1 : 1, 1);
    }
}

void Effect::setMirrored(bool isMirrored) {
    isMirrored_ = isMirrored;
    // Passes the new direction on to layers and attachments. The container itself is flipped by
    // the next showPose.
    onSizeChanged();
}

// The effect may have been created before the scene had its present size.
void Effect::onEnterActiveScene() {
    if (definition_->fillsScreen) setSize(scenes().topSceneSize());
}

void Effect::onSizeChanged() {
    if (!layersAndAttachments_) return;
    // The container sits in the center, as layer positions and attachment offsets are measured
    // from there. The next showPose adds the offset of the clip again.
    layersAndAttachments_->setPosition({size().width / 2, size().height / 2});
    for (const WeakRef<LayerNode>& layerNode : layerNodes_)
        if (layerNode) layerNode->setStretch(positionFactors(), isMirrored_);
    scaleAttachmentOffsets();
}

static Effect& addAndPlayEffect(Scope& owner, Node& parent, const std::string& effectName, EffectOptions options,
                                bool isLooping) {
    // With neither a position nor an anchor, the effect is placed in the center of the parent.
    const bool hasPosition = options.position || options.parentAnchor;
    Effect& effect = parent.addChild(std::make_unique<Effect>(effectName),
                                     {.offset = options.position,
                                      .parentAnchor = hasPosition ? options.parentAnchor : Point{0.5f, 0.5f},
                                      .zOrder = options.zOrder});
    effect.setScale(options.scale);
    // The effect hangs in the parent's tree but must not outlive its owner, so it keeps checking
    // for it. The captured reference is valid because the check runs on the effect itself.
    effect.runEvery(0, [&effect, isOwnerAlive = owner.aliveCheck()] {
        if (!isOwnerAlive()) effect.destroy();
    });
    owner.runAction(effect,
                    playClip({}, {.speedFactor = options.speedFactor,
                                  .isLooping = isLooping,
                                  .eventHandlers = std::move(options.eventHandlers)}),
                    [effectRef = WeakRef<Effect>(effect), onFinished = std::move(options.onFinishedOrStopped)] {
                        // The effect may already be gone, hence the weak reference. It is removed
                        // before the callback, which can then add a new effect in its place.
                        if (effectRef) effectRef->destroy();
                        if (onFinished) onFinished();
                    });
    return effect;
}

// The effect destroys itself when the clip ends or is stopped, so the returned reference must not
// be kept beyond that.
Effect& playEffectOnce(Scope& owner, Node& parent, const std::string& effectName, EffectOptions options) {
    return addAndPlayEffect(owner, parent, effectName, std::move(options), false);
}

// Runs until the action is stopped or the owner is gone. The loop is forced even if the clip
// itself is not marked as looping.
Effect& loopEffect(Scope& owner, Node& parent, const std::string& effectName, EffectOptions options) {
    return addAndPlayEffect(owner, parent, effectName, std::move(options), true);
}
