/*
 * Shows the gift for recharging today and leads the player either to the recharge box or to taking
 * the gift. load picks the gift by level and passes the server's state to showState, which sets
 * the hint, the buttons and the gift together; a successful claim calls showState directly.
 */
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Activity/OfferPage.h"
#include "game/Gift/Claim.h"
#include "game/Recharge/RechargeBox.h"
#include "net/requests/Activity.h"

namespace {

// Whoever recharges gets a gift for that day, the better the further he has come.
class RechargeSignIn : public OfferPage {
public:
    RechargeSignIn(Size size, const Value& reply)
        : OfferPage(size, {"@LuxurySignIn", "scene/river", "activity/luxury_sign_in"}) {
        ui.text("infoLabel", tr("@LuxurySignInGift"));
        ui.text("wayBtn", tr("@GoRecharge"));
        onTap("wayBtn", [this] { open<RechargeBox>(); });
        onTap("takeBtn", [this] { take(); });
        load(reply);
    }

    void renew() override {
        fetch(*this, request::luxurySignIn, {}, [this](const Value& reply) { load(reply); });
    }

private:
    // The values match the numbers in the key state of the reply, so they start at 1 and their
    // order must not change.
    enum State { NotYet = 1, Waiting, Taken };

    void load(const Value& reply) {
        const int level = reply["level"].toInt();
        things_.clear();
        // The last row that fits wins, which relies on rows in ascending order of grade_section.
        // With sections 1, 20 and 40, level 25 gets the row of 20.
        for (const Value& row : table("data_qiandao_haohua_haohua").rows())
            if (row["grade_section"].toInt() <= level) things_ = giftOf(row);
        showState(reply["state"].toInt());
    }

    void showState(int state) {
        ui.text("hintLabel", tr(state == NotYet ? "@LuxurySignInHint" : "@ComeTomorrow"));
        ui.show("hintLabel", state != Waiting);
        ui.show("wayBtn", state == NotYet);
        show(things_, state == Waiting ? Gift::Waiting : state == Taken ? Gift::Taken : Gift::Away);
    }

    void take() {
        claim(*this, request::takeLuxuryGift, {},
              {.told = [](const Value& reply) { return rewardsFrom(reply); },
               .show = [this](const Value&) { showState(Taken); },
               .doubtful = [this] { renew(); }});
    }

    List<Reward> things_;
};

const ActivityPage rechargeSignIn{nbActivityShowType::chongzhiqiandao,
                                  {.fetch = {{request::luxurySignIn}}, .build = makePage<RechargeSignIn>()}};

}  // namespace
