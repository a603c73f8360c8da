#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "data/Player.h"
#include "engine/List.h"
#include "engine/NamedNodes.h"

class Widget;

// A red mark at the upper right corner of any node: something waits there. With 0 it goes.
enum class BadgeStyle { Dot, Number };
inline constexpr Point badgeCornerOffset{-9, -12};
void setBadge(Node& node, int count, BadgeStyle style = BadgeStyle::Dot, Point cornerOffset = badgeCornerOffset);

// The node wags and sparkles now and then: there is something to take.
void attractAttention(Node& node, bool enabled = true);

// Light comes and goes behind the node: it is worth a look.
void setGlowing(Node& node, bool enabled = true);

// As long as somebody holds the answer, nothing beckons and no light comes and goes.
[[nodiscard]] std::shared_ptr<void> keepLuresStill();

// Which of the player's badges stand on the buttons of a screen. They follow every change.
//     bindBadges(*this, ui, {{"signBtn", {Badge::SignIn}}, {"mailBtn", {Badge::BattleMail, Badge::SystemMail}}});
struct ButtonBadge {
    std::string_view buttonName;
    List<Badge> badges;  // all of them together
    BadgeStyle style = BadgeStyle::Dot;
    std::function<bool()> isAvailable = {};  // nothing calls to where the player may not go yet
};
void bindBadges(Widget& screen, NamedNodes& ui, const List<ButtonBadge>& buttonBadges);
