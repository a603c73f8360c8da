#include "ui/Badges.h"

#include "engine/Effect.h"
#include "engine/Picture.h"

namespace {
constexpr Point fromCorner{-9, -9};
constexpr int most = 99;  // that fit in

// Lives in the node that it moves.
struct Beckoning : Widget {
    explicit Beckoning(Node& node) {
        const Action wag = sequence(rotateTo(0.05, 10), rotateTo(0.05, 0), rotateTo(0.05, -10), rotateTo(0.05, 0));
        const auto sparkle = [this, &node] { showEffect(*this, node, "beckon", {.from = Point{0.5f, 0.6f}, .z = 9}); };
        run(node, forever(sequence(call(sparkle), repeat(4, wag), wait(3))));
    }
};

}  // namespace

void setBadge(Node& node, int count, BadgeLook look) {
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
    for (const auto& child : node.children())
        if (dynamic_cast<Beckoning*>(child.get())) {
            if (wanted) return;
            node.setRotation(0);
            return child->remove();
        }
    if (wanted) node.make<Beckoning>(node);
}

void showBadges(Widget& screen, Names& ui, const std::vector<BadgePlace>& places) {
    for (const BadgePlace& place : places) {
        const auto show = [node = Ref<Node>(ui[place.button]), badges = place.badges, look = place.look] {
            int count = 0;
            for (const Badge badge : badges) count += player().badge(badge);
            if (node) setBadge(*node, count, look);
        };
        show();
        for (const Badge badge : place.badges) screen.on(noticeOf(badge), show);
    }
}
