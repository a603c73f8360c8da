/*
 * Adds badges, wagging and glowing to nodes as children of these nodes, and keeps badges in step
 * with the player's data. The children themselves are the state: the setters look for an existing
 * child before they make or destroy one, so that repeated calls do no harm. Both animations ask a
 * shared pause before each new round. `bindBadges` counts once at the start and again on each
 * notice that concerns a button.
 */
#include "ui/Badges.h"

#include "data/NoticeNames.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Random.h"

namespace {
constexpr int maxShownCount = 99;
// The pause between two movements.
constexpr double pauseSeconds = 3;
// The duration of a movement.
constexpr double wagSeconds = 0.8;

// Holds the pause weakly, so that it ends by itself when the last holder of the shared object lets
// go.
struct AnimationPause {
    std::weak_ptr<void> owner;
};

bool isPaused() {
    return !context().service<AnimationPause>().owner.expired();
}

// A child of the node that it moves, so that both end together.
struct AttentionAnimation : Widget {
    explicit AttentionAnimation(Node& node) {
        // Four turns of 0.05 seconds make 0.2, and four repetitions make 0.8, which is
        // `wagSeconds`. Change them together, or the pause between the rounds changes as well.
        const Action wag = sequence(rotateTo(0.05, 10), rotateTo(0.05, 0), rotateTo(0.05, -10), rotateTo(0.05, 0));
        const auto animate = [this, &node, wag] {
            // Looked up at the start of a round: a wag that has begun runs to its end, and the
            // timer goes on during a pause.
            if (isPaused()) return;
            playEffectOnce(*this, node, "beckon", {.parentAnchor = Point{0.5f, 0.6f}, .zOrder = 9});
            runAction(node, repeat(4, wag));
        };
        // The delay keeps neighbouring nodes from moving at the same time.
        const double delaySeconds = theRandom().between(0.0, pauseSeconds);
        runAfter(delaySeconds, [this, animate] {
            animate();
            runEvery(pauseSeconds + wagSeconds, animate);
        });
    }
};

struct Glow : Widget {
    explicit Glow(Node& node) {
        const float width = node.size().width * 2;
        auto& light = makeChild<Picture>("glow?color=#fff3b0&core=1.8", Size{width, width});
        const auto pulse = [this, &light] {
            if (!isPaused()) runAction(light, sequence(fadeTo(0.5, 60), fadeTo(0.5, 255)));
        };
        pulse();
        // The interval equals the two fades of 0.5 seconds, so that one pulse follows the other
        // without a gap.
        runEvery(1, pulse);
    }
};

template <class Animation>
Animation* animationOf(const Node& node) {
    for (const auto& child : node.children())
        if (auto* animation = dynamic_cast<Animation*>(child.get())) return animation;
    return nullptr;
}

}  // namespace

void setBadge(Node& node, int count, BadgeStyle style, Point cornerOffset) {
    Picture* mark = nullptr;
    for (const auto& child : node.children())
        if (child->name() == "badge") mark = dynamic_cast<Picture*>(child.get());
    // A node that never had a badge gets no child for a count of 0. An existing mark is hidden
    // below and used again later; `cornerOffset` counts only when the mark is made.
    if (!mark && count <= 0) return;
    if (!mark) {
        mark = &node.makeChild<Picture>();
        mark->setName("badge");
        mark->place({.offset = cornerOffset, .parentAnchor = Point{1, 1}, .zOrder = 10});
    }
    mark->setVisible(count > 0);
    if (style == BadgeStyle::Dot)
        mark->setPicture("badge");
    else if (count > 0)
        mark->setPicture("bubble?label=" +
                         (count > maxShownCount ? std::to_string(maxShownCount) + "+" : std::to_string(count)));
}

void attractAttention(Node& node, bool enabled) {
    AttentionAnimation* running = animationOf<AttentionAnimation>(node);
    if (enabled == bool(running)) return;
    if (enabled) {
        node.makeChild<AttentionAnimation>(node);
    } else {
        // The wag may be cut off while the node is tilted by up to 10 degrees.
        node.setRotation(0);
        running->destroy();
    }
}

void setGlowing(Node& node, bool enabled) {
    Glow* running = animationOf<Glow>(node);
    if (enabled == bool(running)) return;
    if (enabled)
        node.makeChild<Glow>(node).place({.parentAnchor = Point{0.5f, 0.62f}, .zOrder = -2});
    else
        running->destroy();
}

std::shared_ptr<void> pauseAttentionAnimations() {
    std::weak_ptr<void>& known = context().service<AnimationPause>().owner;
    // Callers share one object. If two screens hold it and one lets go, the animations still rest
    // until the other does too.
    std::shared_ptr<void> owner = known.lock();
    if (!owner) known = owner = std::make_shared<char>();
    return owner;
}

void bindBadges(Widget& screen, NamedNodes& ui, const List<ButtonBadges>& buttonBadges) {
    for (const ButtonBadges& buttonBadge : buttonBadges) {
        // Holds the node weakly and the description as a copy, because notices come after the
        // caller's list may be gone. Two battle mails and one system mail make 3; an unavailable
        // feature leaves the count at 0, which hides the badge.
        const auto updateBadge = [node = WeakRef<Node>(ui[buttonBadge.buttonName]), buttonBadge] {
            int count = 0;
            if (!buttonBadge.isAvailable || buttonBadge.isAvailable())
                for (const Badge badge : buttonBadge.badges) count += player().badgeCount(badge);
            if (node) setBadge(*node, count, buttonBadge.style);
        };
        updateBadge();
        for (const Badge badge : buttonBadge.badges) screen.onNotice(changeNoticeOf(badge), updateBadge);
        // The player's level may have unlocked the feature.
        if (buttonBadge.isAvailable) screen.onNotice(NoticeKey::playerChanged, updateBadge);
    }
}
