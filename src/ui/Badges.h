#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string_view>

#include "data/Player.h"
#include "engine/List.h"
#include "engine/NamedNodes.h"

class Widget;

// Badges are red marks at the upper right corner of a node.
enum class BadgeStyle { Dot, Number };
inline constexpr Point badgeCornerOffset{-9, -12};
// Shows the badge, or removes it if `count` is 0.
void setBadge(Node& node, int count, BadgeStyle style = BadgeStyle::Dot, Point cornerOffset = badgeCornerOffset);

// Makes the node wag and sparkle every few seconds, since the player can collect something there.
void attractAttention(Node& node, bool enabled = true);

// Lets a light pulse behind the node.
void setGlowing(Node& node, bool enabled = true);

// Pauses the animations of `attractAttention` and `setGlowing` while the returned object exists.
[[nodiscard]] std::shared_ptr<void> pauseAttentionAnimations();

// The badges that a button shows together, as one sum.
struct ButtonBadges {
    std::string_view buttonName;
    List<Badge> badges;
    BadgeStyle style = BadgeStyle::Dot;
    // The badge stays hidden while this returns false, for example because the feature is locked.
    std::function<bool()> isAvailable = {};
};
// Shows the player's badges on the buttons of a screen and keeps them up to date.
//     bindBadges(*this, ui, {{"signBtn", {Badge::SignIn}}, {"mailBtn", {Badge::BattleMail, Badge::SystemMail}}});
void bindBadges(Widget& screen, NamedNodes& ui, const List<ButtonBadges>& buttonBadges);
