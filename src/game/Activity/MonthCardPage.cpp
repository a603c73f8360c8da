/*
 * Offers the month card for real money and lets its owner claim a gift once it is marked
 * claimable. Each state reply passes through load, which stores it in card_ and redraws the page;
 * buy and claim later read that stored reply, so they act on the state the player last saw. The
 * daily gift is read from the table once, in the constructor. A successful claim marks the gift as
 * claimed at once, without waiting for another state reply.
 */
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Activity/SingleGiftPage.h"
#include "game/Gift/ClaimGift.h"
#include "game/Recharge/Pay.h"
#include "game/Recharge/PurchaseResultPopup.h"
#include "net/requests/Shop.h"
#include "ui/Toast.h"

namespace {

// This is the row of the card's daily gift in the table `data_yueka_yueka`.
constexpr int monthCardGiftId = 2;
// This is the value of isget in the state reply while today's gift can be claimed.
constexpr int claimableState = 2;
// The next card can be bought when this many days are left.
constexpr int maxDaysLeftForRenewal = 3;
constexpr int noCardError = 1801;

// Sells the month card, and gives its owner a gift each day.
class MonthCardPage : public SingleGiftPage {
public:
    MonthCardPage(Size size, const Json& reply)
        : SingleGiftPage(size, {"@Monthcard", "scene/moon", "activity/month_card"}),
          dailyRewards_(
              itemStacksInRow(table("data_yueka_yueka").find(monthCardGiftId), {"arr_type", "arr_item", "arr_num"})) {
        ui.setText("hintLabel", tr("@MonthcardLeft", maxDaysLeftForRenewal) + tr("@MonthcardContinue"));
        ui.setText("wayBtn", tr("@BuyCard"));
        onTap("wayBtn", [this] { buy(); });
        onTap("takeBtn", [this] { claim(); });
        // This comes last because load fills in the label and the gift from card_, which is empty
        // until the first reply is stored.
        load(reply);
    }

    void refetch() override {
        fetchUntilSuccessful(*this, request::monthCardState, {}, [this](const Json& reply) { load(reply); });
    }

private:
    void load(const Json& reply) {
        card_ = reply;
        ui.setText("infoLabel", tr("@DayLeft") + std::to_string(remainingDays()));
        // The check of the days comes first: with 0 days left the gift counts as Claimable
        // whatever isget says, and claim then explains that there is no card. With 5 days left,
        // isget decides alone.
        showGift(dailyRewards_, remainingDays() > 0 && card_["isget"].toInt() != claimableState ? GiftState::Claimed
                                                                                                : GiftState::Claimable);
    }

    int remainingDays() const { return card_["days"].toInt(); }

    void buy() {
        // The server decides whether a card can be bought; maxDaysLeftForRenewal only fills in the
        // hint and is not compared with the days here.
        if (card_["isCanBuy"].toInt() != 1) return showToast(errorText(monthCardStillValidError));
        const Product card{.productId = card_["type"].toString(Product::monthCardId),
                           .name = tr("@Monthcard"),
                           .priceYuan = card_["cost"].toInt(),
                           .goldAmount = card_["getGold"].toInt()};
        // The capture by value keeps the product alive for this handler, which outlives the call
        // of buy. The popup takes the place of the usual toast.
        const auto onPaid = [=, this] { open<PurchaseResultPopup>({.gold = card.goldAmount, .isMonthCard = true}); };
        buyWithRealMoney(*this, card, {.onPaidInsteadOfToast = onPaid});
    }

    void claim() {
        if (remainingDays() == 0) return showToast(errorText(noCardError));
        claimGift(*this, request::claimMonthCardGift, {},
                  {.receivedItems = [dailyRewards = dailyRewards_](
                                        const Json& reply) { return multipliedByReplyRate(dailyRewards, reply); },
                   .onBeforeRewards = [this](const Json&) { showGift(dailyRewards_, GiftState::Claimed); },
                   .refetchAfterFailure = [this] { refetch(); }});
    }

    const List<ItemStack> dailyRewards_;
    Json card_;
};

const HubPageRegistrar monthCard{HubPageId::MonthCard,
                                 {.requests = {{request::monthCardState}}, .build = pageBuilder<MonthCardPage>()}};

}  // namespace
