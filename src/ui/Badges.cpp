#include "ui/Badges.h"

#include "engine/Picture.h"
#include "engine/Scope.h"

namespace {
constexpr Point fromCorner{-9, -9};
constexpr int most = 99;  // that fit in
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
