/*
 * Shows the gift that belongs to the player's current VIP level and lets him claim it. The hub
 * page is built from the fetched state; load() keeps that reply, looks up the rewards of the level
 * in the table and derives the state of the gift from both. A claim shows the gift as claimed
 * before the rewards appear, and a failed claim fetches the state again, which runs through load()
 * once more.
 */
#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Activity/SingleGiftPage.h"
#include "game/Gift/ClaimGift.h"
#include "game/Recharge/VipPrivilegesPopup.h"
#include "net/requests/Shop.h"

namespace {

const OptionalColumnsRegistrar someVipLevels{"data_viplevel_viplevel", {"arr_type2", "arr_item2", "arr_num2"}};

constexpr int claimableState = 2;

// Gives VIP players the daily gift of their VIP level.
class VipWelfarePage : public SingleGiftPage {
public:
    VipWelfarePage(Size size, const Json& reply)
        : SingleGiftPage(size, {"@VipWelfare", "scene/lake", "activity/vip_gift"}) {
        ui.setText("wayBtn", tr("@SeePrivileges"));
        onTap("wayBtn", [this] {
            findOrOpen<VipPrivilegesPopup>(state_["curVipLevel"].toInt(), state_["curExp"].toLong(),
                                           state_["curExpLimit"].toLong());
        });
        onTap("takeBtn", [this] { claim(); });
        load(reply);
    }

    void refetch() override {
        fetchUntilSuccessful(*this, request::vipDailyGiftState, {}, [this](const Json& reply) { load(reply); });
    }

private:
    void load(const Json& reply) {
        state_ = reply;
        const int level = reply["curVipLevel"].toInt();
        ui.setText("infoLabel", tr("@VipDailyGift", level));
        // load() runs again after a refetch, so without this a level that has no row in the table
        // would keep the gift of the previous level.
        rewards_.clear();
        for (const Json& row : table("data_viplevel_viplevel").rows())
            if (row["vip"].toInt() == level) rewards_ = itemStacksInRow(row, {"arr_type2", "arr_item2", "arr_num2"});
        // An empty reward list wins over isGet: a level without rewards is NotReached even if
        // isGet is 2. With rewards, 2 gives Claimable and any other value gives Claimed.
        showGift(rewards_, rewards_.empty()                           ? GiftState::NotReached
                           : reply["isGet"].toInt() == claimableState ? GiftState::Claimable
                                                                      : GiftState::Claimed);
    }

    void claim() {
        claimGift(
            *this, request::claimVipDailyGift, {},
            {.receivedItems = [rewards = rewards_](const Json& reply) { return multipliedByReplyRate(rewards, reply); },
             .onBeforeRewards = [this](const Json&) { showGift(rewards_, GiftState::Claimed); },
             .refetchAfterFailure = [this] { refetch(); },
             .rewardsTitle = tr("@huodejl")});
    }

    Json state_;
    List<ItemStack> rewards_;
};

const HubPageRegistrar vipWelfare{HubPageId::VipDailyGifts,
                                  {.requests = {{request::vipDailyGiftState}}, .build = pageBuilder<VipWelfarePage>()}};

}  // namespace
