/*
 * Shows the daily gift that belongs to the player's VIP level and lets him take it. The last reply
 * is kept in state_ for the popup about privileges, and the gift found for its level in things_
 * for display and for the claim. Both are replaced together in load, so they describe the same VIP
 * level.
 */
#include "data/OptionalColumns.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Activity/OfferPage.h"
#include "game/Gift/ClaimGift.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "net/requests/Shop.h"

namespace {

// Some rows of the table may lack these three columns, so they are declared as optional. load
// relies on such a row giving an empty list of items.
const OptionalColumns someVipLevels{"data_viplevel_viplevel", {"arr_type2", "arr_item2", "arr_num2"}};

constexpr int claimable = 2;

// Gives VIP players the daily gift of their VIP level.
class VipWelfarePage : public OfferPage {
public:
    VipWelfarePage(Size size, const Json& reply) : OfferPage(size, {"@VipWelfare", "scene/lake", "activity/vip_gift"}) {
        ui.setText("wayBtn", tr("@SeePrivileges"));
        // The values are read from state_ at the time of the tap, so the popup gets those of the
        // latest reply and not of the one the page was built with.
        onTap("wayBtn", [this] {
            openOnce<VipPrivilegesPopup>({.level = state_["curVipLevel"].toInt(),
                                          .exp = state_["curExp"].toLong(),
                                          .neededExp = state_["curExpLimit"].toLong()});
        });
        onTap("takeBtn", [this] { take(); });
        load(reply);
    }

    void refetch() override {
        fetchWithRetries(*this, request::vipDailyGiftState, {}, [this](const Json& reply) { load(reply); });
    }

private:
    void load(const Json& reply) {
        state_ = reply;
        const int level = reply["curVipLevel"].toInt();
        ui.setText("infoLabel", tr("@VipDailyGift", level));
        // Without this, a level that matches no row would keep the gift of the level before.
        things_.clear();
        for (const Json& row : table("data_viplevel_viplevel").rows())
            if (row["vip"].toInt() == level) things_ = itemStacksInRow(row, {"arr_type2", "arr_item2", "arr_num2"});
        // A level without a gift is tested first and shows neither the button nor the mark, even
        // if isGet is 2. With a gift, 2 shows the button and other values the mark.
        show(things_, things_.empty()                       ? GiftState::NotReached
                      : reply["isGet"].toInt() == claimable ? GiftState::Claimable
                                                            : GiftState::Claimed);
    }

    void take() {
        claimGift(*this, request::takeVipDailyGift, {},
                  {.receivedItems = [things = things_](const Json& reply) { return multipliedByReply(things, reply); },
                   .onBeforeRewards = [this](const Json&) { show(things_, GiftState::Claimed); },
                   .refetch = [this] { refetch(); },
                   .rewardsTitle = tr("@huodejl")});
    }

    Json state_;
    List<ItemStack> things_;
};

const HubPageRegistration vipWelfare{
    HubPageId::VipDailyGifts, {.requests = {{request::vipDailyGiftState}}, .build = pageBuilder<VipWelfarePage>()}};

}  // namespace
