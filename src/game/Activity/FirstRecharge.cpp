#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Activity/OfferPage.h"
#include "game/Core/Navigator.h"

namespace {

constexpr int ofFirstRecharge = 1;  // among the gifts of the table

// What the first payment brings besides the gold. It waits in the reward centre.
class FirstRechargePage : public OfferPage {
public:
    explicit FirstRechargePage(Size size)
        : OfferPage(size, {"@FirstRechargeTitle", "scene/city", "activity/first_recharge"}) {
        ui.show("tag_zuigaofanli");
        ui.text("infoLabel", tr("@FirstRechargeThings"));
        ui.text("hintLabel", tr("@FirstRechargeHint"));
        ui.text("wayBtn", tr("@GoRecharge"));
        onTap("wayBtn", [] { navigator().open(RewardLayerMgrType::recharge); });
        show(giftOf(table("data_yueka_yueka").find(ofFirstRecharge)), Gift::Away);
    }
};

const ActivityPage firstRecharge{nbActivityShowType::VipShouchong, {.build = makePage<FirstRechargePage>()}};

}  // namespace
