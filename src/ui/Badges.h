#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "data/Player.h"
#include "engine/List.h"
#include "engine/Names.h"

class Widget;

// A red mark at the upper right corner of any node: something waits there. With 0 it goes.
enum class BadgeLook { Dot, Number };
inline constexpr Point badgeFromCorner{-9, -12};
void setBadge(Node& node, int count, BadgeLook look = BadgeLook::Dot, Point fromCorner = badgeFromCorner);

// The node wags and sparkles now and then: there is something to take.
void beckon(Node& node, bool wanted = true);

// Light comes and goes behind the node: it is worth a look.
void glow(Node& node, bool wanted = true);

// As long as somebody holds the answer, nothing beckons and no light comes and goes.
[[nodiscard]] std::shared_ptr<void> keepLuresStill();

// Which of the player's badges stand on the buttons of a screen. They follow every change.
//     showBadges(*this, ui, {{"signBtn", {Badge::SignIn}}, {"mailBtn", {Badge::BattleMail, Badge::SystemMail}}});
struct BadgePlace {
    std::string_view button;
    List<Badge> badges;  // all of them together
    BadgeLook look = BadgeLook::Dot;
    std::function<bool()> open = {};  // nothing calls to where the player may not go yet
};
void showBadges(Widget& screen, Names& ui, const List<BadgePlace>& places);
