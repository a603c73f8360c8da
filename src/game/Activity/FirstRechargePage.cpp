#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Activity/SingleGiftPage.h"
#include "game/Core/Navigator.h"

namespace {

// This is the row of the gift in the table `data_yueka_yueka`.
constexpr int firstRechargeGiftId = 1;

// Shows the gift for the first payment. The player claims the gift itself in the reward centre.
class FirstRechargePage : public SingleGiftPage {
public:
    explicit FirstRechargePage(Size size)
        : SingleGiftPage(size, {"@FirstRechargeTitle", "scene/city", "activity/first_recharge"}) {
        ui.setVisible("tag_zuigaofanli");
        ui.setText("infoLabel", tr("@FirstRechargeThings"));
        ui.setText("hintLabel", tr("@FirstRechargeHint"));
        ui.setText("wayBtn", tr("@GoRecharge"));
        onTap("wayBtn", [] { navigator().open(PopupId::Recharge); });
        showGift(
            itemStacksInRow(table("data_yueka_yueka").find(firstRechargeGiftId), {"arr_type", "arr_item", "arr_num"}),
            GiftState::NotReached);
    }
};

const HubPageRegistrar firstRecharge{HubPageId::FirstRecharge, {.build = pageBuilder<FirstRechargePage>()}};

}  // namespace
