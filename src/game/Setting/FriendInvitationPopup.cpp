/*
 * Fills a popup with the invitation text and the gifts from two data tables, and leads to the
 * invitation web page.
 */
#include "game/Setting/FriendInvitationPopup.h"

#include "data/Tables.h"
#include "engine/ScrollView.h"
#include "game/Core/Platform.h"
#include "ui/RewardsView.h"

namespace {
// The first is looked up in data_message_message, the second in data_daojuku_daojuku.
constexpr int invitationMessage = 33, giftsRow = 11;
}

FriendInvitationPopup::FriendInvitationPopup() : Popup({.layout = "setting/promotion"}) {
    ui.setText("descLabel", table("data_message_message").find(invitationMessage)["text"].toString());
    ui.get<ScrollView>("scrollView").fitContent(ScrollReset::ToStart);
    ui.get<RewardsView>("rewardInfoNode")
        .setRewards(itemStacksInRow(table("data_daojuku_daojuku").find(giftsRow), {"arr_type", "arr_item", "arr_num"}));
    // The address is read at the tap, not when the popup is built.
    onTap("gotoBtn", [] { platform().openWebPage(invitationWebPage().pageUrl); });
}
