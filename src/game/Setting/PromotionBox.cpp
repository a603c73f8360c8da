/*
 * Shows the invitation text and its gifts, both read from data tables, with a button to the
 * promotion page.
 */
#include "game/Setting/PromotionBox.h"

#include "data/Tables.h"
#include "engine/ScrollView.h"
#include "game/Core/Platform.h"
#include "ui/RewardView.h"

namespace {
// 33 is looked up in data_message_message, 11 in data_daojuku_daojuku.
constexpr int invitation = 33, gifts = 11;  // rows
}

PromotionBox::PromotionBox(Options) : Popup({.layout = "setting/promotion"}) {
    ui.text("descLabel", table("data_message_message").find(invitation)["text"].toString());
    ui.get<ScrollView>("scrollView").fitContent(Keep::Top);
    ui.get<RewardView>("rewardInfoNode")
        .set(rewardsOf(table("data_daojuku_daojuku").find(gifts), {"arr_type", "arr_item", "arr_num"}));
    onTap("gotoBtn", [] { platform().openPage(promotion().page); });
}
