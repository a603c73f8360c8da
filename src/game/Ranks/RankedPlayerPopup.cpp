/*
 * Shows one ranked player in a popup whose buttons lead to the line-up or to a friend request, the
 * latter hidden for the player's own entry.
 */
#include "game/Ranks/RankedPlayerPopup.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "game/Friend/FriendRequestGreetingPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"

RankedPlayerPopup::RankedPlayerPopup(const Contestant& contestant)
    : Popup({.layout = "ranks/ranked", .closeButtonNames = {"close_btn"}}) {
    if (!contestant.shownHeroes.empty()) ui.setIcon("headIcon", contestant.shownHeroes[0]);
    ui.setText("nameLabel", contestant.name);
    ui.setText("levelLabel", levelText(contestant.level));
    ui.setText("powerLabel", abbreviateAboveFiveDigits(contestant.power));
    ui.setVisible("add_friend_btn", !contestant.isSelf);
    // Both handlers keep their own copy of the account, since the contestant need not outlive the
    // constructor.
    onTap("view_formation_btn", [this, account = contestant.account] { openOtherLineUp(*this, account); });
    onTap("add_friend_btn", [this, account = contestant.account] { openFriendRequest(*this, account); });
}
