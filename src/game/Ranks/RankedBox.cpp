/*
 * Fills a popup with one leaderboard player and wires its two buttons; the player himself gets no
 * friend button.
 */
#include "game/Ranks/RankedBox.h"

#include "data/Reward.h"
#include "data/Texts.h"
#include "game/Friend/FriendApplyBox.h"
#include "game/LineUp/OtherLineUp.h"

RankedBox::RankedBox(const Options& options) : Popup({.layout = "ranks/ranked", .closers = {"close_btn"}}) {
    const PlayerRow& one = options.who;
    if (!one.heroes.empty()) ui.icon("headIcon", one.heroes[0]);
    ui.text("nameLabel", one.name);
    ui.text("levelLabel", levelText(one.level));
    ui.text("powerLabel", countText(one.power));
    ui.show("add_friend_btn", !one.self);
    // The account is copied into the handlers, because the options may be gone by the time of a
    // tap.
    onTap("view_formation_btn", [this, account = one.account] { showLineUp(*this, account); });
    onTap("add_friend_btn", [this, account = one.account] { offerFriendship(*this, account); });
}
