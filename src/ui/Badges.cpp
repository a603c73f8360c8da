#include "ui/Badges.h"

#include "data/Notices.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Random.h"

namespace {
constexpr int most = 99;     // that fit in
constexpr double pause = 3;  // seconds between two calls

struct Stillness {
    std::weak_ptr<void> hold;
};

bool mayMove() {
    return context().service<Stillness>().hold.expired();
}

// Lives in the node that it moves.
struct Beckoning : Widget {
    explicit Beckoning(Node& node) {
        const Action wag = sequence(rotateTo(0.05, 10), rotateTo(0.05, 0), rotateTo(0.05, -10), rotateTo(0.05, 0));
        const auto beckon = [this, &node, wag] {
            if (!mayMove()) return;
            showEffect(*this, node, "beckon", {.from = Point{0.5f, 0.6f}, .z = 9});
            run(node, repeat(4, wag));
        };
        const double first = theRandom().between(0.0, pause);  // neighbours are out of step
        after(first, [this, beckon] {
            beckon();
            every(pause + 0.8, beckon);
        });
    }
};

// Light comes and goes behind its node.
struct Glow : Widget {
    explicit Glow(Node& node) {
        const float width = node.size().width * 2;
        auto& light = make<Picture>("glow?color=#fff3b0&core=1.8", Size{width, width});
        const auto pulse = [this, &light] {
            if (mayMove()) run(light, sequence(fadeTo(0.5, 60), fadeTo(0.5, 255)));
        };
        pulse();
        every(1, pulse);
    }
};

template <class Lure>
Lure* lureOf(const Node& node) {
    for (const auto& child : node.children())
        if (auto* lure = dynamic_cast<Lure*>(child.get())) return lure;
    return nullptr;
}

}  // namespace

void setBadge(Node& node, int count, BadgeLook look, Point fromCorner) {
    Picture* mark = nullptr;
    for (const auto& child : node.children())
        if (child->name() == "badge") mark = dynamic_cast<Picture*>(child.get());
    if (!mark && count <= 0) return;
    if (!mark) {
        mark = &node.make<Picture>();
        mark->setName("badge");
        mark->place({.at = fromCorner, .from = Point{1, 1}, .z = 10});
    }
    mark->setVisible(count > 0);
    if (look == BadgeLook::Dot)
        mark->setPicture("badge");
    else if (count > 0)
        mark->setPicture("bubble?label=" + (count > most ? std::to_string(most) + "+" : std::to_string(count)));
}

void beckon(Node& node, bool wanted) {
    Beckoning* there = lureOf<Beckoning>(node);
    if (wanted == bool(there)) return;
    if (wanted) {
        node.make<Beckoning>(node);
    } else {
        node.setRotation(0);
        there->remove();
    }
}

void glow(Node& node, bool wanted) {
    Glow* there = lureOf<Glow>(node);
    if (wanted == bool(there)) return;
    if (wanted)
        node.make<Glow>(node).place({.from = Point{0.5f, 0.62f}, .z = -2});
    else
        there->remove();
}

std::shared_ptr<void> keepLuresStill() {
    std::weak_ptr<void>& known = context().service<Stillness>().hold;
    std::shared_ptr<void> hold = known.lock();
    if (!hold) known = hold = std::make_shared<char>();
    return hold;
}

void showBadges(Widget& screen, Names& ui, const List<BadgePlace>& places) {
    for (const BadgePlace& place : places) {
        const auto show = [node = Ref<Node>(ui[place.button]), place] {
            int count = 0;
            if (!place.open || place.open())
                for (const Badge badge : place.badges) count += player().badge(badge);
            if (node) setBadge(*node, count, place.look);
        };
        show();
        for (const Badge badge : place.badges) screen.on(noticeOf(badge), show);
        if (place.open) screen.on(NoticeKey::MainMenuScene_Update, show);  // by the player's level
    }
}
