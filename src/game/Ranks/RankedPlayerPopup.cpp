#include "game/Ranks/RankedPlayerPopup.h"

#include "data/ItemStack.h"
#include "data/Texts.h"
#include "game/Friend/FriendRequestPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"

RankedPlayerPopup::RankedPlayerPopup(const Options& options)
    : Popup({.layout = "ranks/ranked", .closeButtonNames = {"close_btn"}}) {
    const Contestant& one = options.contestant;
    if (!one.lineUp.empty()) ui.setIcon("headIcon", one.lineUp[0]);
    ui.setText("nameLabel", one.name);
    ui.setText("levelLabel", levelText(one.level));
    ui.setText("powerLabel", countText(one.power));
    ui.setVisible("add_friend_btn", !one.isPlayer);
    onTap("view_formation_btn", [this, account = one.account] { openOtherLineUp(*this, account); });
    onTap("add_friend_btn", [this, account = one.account] { openFriendRequest(*this, account); });
}
