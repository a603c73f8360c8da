/*
 * Sells the month card and hands out its daily gift. The last reply is kept in card_, and the
 * label, the state of the gift, the guards of both buttons and the data of the purchase are read
 * from it. The gift itself comes from the table and stays the same for the life of the page.
 */
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Activity/OfferPage.h"
#include "game/Gift/Claim.h"
#include "game/Recharge/BoughtGold.h"
#include "game/Recharge/Pay.h"
#include "net/requests/Shop.h"
#include "ui/Toast.h"

namespace {

constexpr int ofMonthCard = 2;  // among the gifts of the table
constexpr int claimable = 2;
constexpr int fewDays = 3;                          // so many are left when the next card can be bought
constexpr int stillValid = 1800, noneThere = 1801;  // what the player is told

// Sells the month card, and gives what it brings each day.
class MonthCardPage : public OfferPage {
public:
    MonthCardPage(Size size, const Value& reply)
        : OfferPage(size, {"@Monthcard", "scene/moon", "activity/month_card"}),
          things_(giftOf(table("data_yueka_yueka").find(ofMonthCard))) {
        ui.text("hintLabel", tr("@MonthcardLeft", fewDays) + tr("@MonthcardContinue"));
        ui.text("wayBtn", tr("@BuyCard"));
        onTap("wayBtn", [this] { buy(); });
        onTap("takeBtn", [this] { take(); });
        load(reply);
    }

    void renew() override {
        fetch(*this, request::monthCard, {}, [this](const Value& reply) { load(reply); });
    }

private:
    void load(const Value& reply) {
        card_ = reply;
        ui.text("infoLabel", tr("@DayLeft") + std::to_string(days()));
        // Without a card the gift is shown as Waiting, so the player sees what a card would bring.
        // With days 12, isget 2 gives Waiting and other values give Taken; with days 0 it is
        // Waiting for any isget.
        show(things_, days() > 0 && card_["isget"].toInt() != claimable ? Gift::Taken : Gift::Waiting);
    }

    int days() const { return card_["days"].toInt(); }

    void buy() {
        if (card_["isCanBuy"].toInt() != 1) return toast(errorText(stillValid));
        const Goods card{.item = card_["type"].toString(Goods::monthCard),
                         .name = tr("@Monthcard"),
                         .price = card_["cost"].toInt(),
                         .gold = card_["getGold"].toInt()};
        // The goods are captured by value because this handler runs after buy has returned and its
        // locals are gone.
        const auto paid = [=, this] { open<BoughtGold>({.gold = card.gold, .monthCard = true}); };
        payFor(*this, card, {.paid = paid});
    }

    void take() {
        // The button can be visible without a card, as load shows the gift as Waiting then, so the
        // tap is answered here without a request.
        if (days() == 0) return toast(errorText(noneThere));
        claim(*this, request::takeMonthCardGift, {},
              {.told = [things = things_](const Value& reply) { return timesRate(things, reply); },
               .show = [this](const Value&) { show(things_, Gift::Taken); },
               .doubtful = [this] { renew(); }});
    }

    const List<Reward> things_;
    Value card_;
};

const ActivityPage monthCard{nbActivityShowType::MonthCard,
                             {.fetch = {{request::monthCard}}, .build = makePage<MonthCardPage>()}};

}  // namespace
