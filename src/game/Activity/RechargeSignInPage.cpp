/*
 * Offers a gift to players who have recharged, and sends the others to the recharge popup. The
 * reply gives a level, which selects the gift in the table, and a state, which decides what is
 * visible. Both the first load and a refetch set the gift before the state, because showState
 * draws the gift from rewards_.
 */
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Activity/SingleGiftPage.h"
#include "game/Gift/ClaimGift.h"
#include "game/Recharge/RechargePopup.h"
#include "net/requests/Activity.h"

namespace {

// A player who recharges can claim a gift on the same day. Its content depends on the player's level.
class RechargeSignInPage : public SingleGiftPage {
public:
    RechargeSignInPage(Size size, const Json& reply)
        : SingleGiftPage(size, {"@LuxurySignIn", "scene/river", "activity/luxury_sign_in"}) {
        ui.setText("infoLabel", tr("@LuxurySignInGift"));
        ui.setText("wayBtn", tr("@GoRecharge"));
        onTap("wayBtn", [this] { open<RechargePopup>(); });
        onTap("takeBtn", [this] { claim(); });
        load(reply);
    }

    void refetch() override {
        fetchUntilSuccessful(*this, request::rechargeSignInState, {}, [this](const Json& reply) { load(reply); });
    }

private:
    // The server sends these as plain numbers, so NotRecharged is 1, Claimable 2 and Claimed 3.
    enum State { NotRecharged = 1, Claimable, Claimed };

    void load(const Json& reply) {
        const int level = reply["level"].toInt();
        rewards_.clear();
        // Each matching row replaces the one before, so the table must be sorted by grade_section
        // for the highest fitting section to remain. If no row fits, the gift stays empty.
        for (const Json& row : table("data_qiandao_haohua_haohua").rows())
            if (row["grade_section"].toInt() <= level)
                rewards_ = itemStacksInRow(row, {"arr_type", "arr_item", "arr_num"});
        showState(reply["state"].toInt());
    }

    void showState(int state) {
        ui.setText("hintLabel", tr(state == NotRecharged ? "@LuxurySignInHint" : "@ComeTomorrow"));
        // The hint gives way to the claim button: it tells how to get the gift before a recharge,
        // and to come back tomorrow after the claim.
        ui.setVisible("hintLabel", state != Claimable);
        ui.setVisible("wayBtn", state == NotRecharged);
        showGift(rewards_, state == Claimable ? GiftState::Claimable
                           : state == Claimed ? GiftState::Claimed
                                              : GiftState::NotReached);
    }

    void claim() {
        claimGift(*this, request::claimRechargeSignInGift, {},
                  {.receivedItems = [](const Json& reply) { return itemStacksFrom(reply); },
                   .onBeforeRewards = [this](const Json&) { showState(Claimed); },
                   .refetchAfterFailure = [this] { refetch(); }});
    }

    List<ItemStack> rewards_;
};

const HubPageRegistrar rechargeSignIn{
    HubPageId::RechargeSignIn,
    {.requests = {{request::rechargeSignInState}}, .build = pageBuilder<RechargeSignInPage>()}};

}  // namespace
