/*
 * Sells an investment for gold and lists the gifts that it brings, one for each level in the table
 * `data_touzi_touzi`. `load` derives the button and the state of the gifts from the servers'
 * reply. `offer` asks the player to confirm, then `buy` sends the request; its handlers all end in
 * `renew`, so the page takes its state from the servers again instead of assuming the result.
 */
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Core/Navigator.h"
#include "game/Gift/GiftList.h"
#include "game/Recharge/RechargeBox.h"
#include "net/requests/Activity.h"
#include "ui/Ask.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {

constexpr int notOpen = 1;                           // before the player has recharged a little
constexpr int invested = 1500505, tooLow = 1900002;  // what the player is told

// Gold that is paid once comes back several times over, as the player's level rises.
class Investment : public Page {
public:
    // The reply belongs to the request in the registration at the end. The list must be opened
    // before `load` gives it the gifts, and the first waiting gift can be found only after that.
    Investment(Size size, const Value& reply) : Page(size, "activity/investment") {
        ui.text("priceLabel", std::to_string(price()));
        onTap("buyBtn", [this] { offer(); });
        onTap("chongzhiBtn", [this] { open<RechargeBox>(); });
        gifts_.open(ui["listView"], {.take = [this](const Gift& gift, Claim how) { take(gift, std::move(how)); },
                                     .renew = [this] { renew(); }});
        load(reply);
        gifts_.begin(gifts_.firstWaiting());
    }

    void renew() override {
        fetch(*this, request::investment, {}, [this](const Value& reply) { load(reply); });
    }

private:
    static int price() { return table("data_config_config").one()["jijincost"].toInt(); }

    void load(const Value& reply) {
        player().set({.vip = reply["vip"]});
        const bool bought = reply["hasBuy"].toInt() == 1;
        ui.enable("buyBtn", !bought);
        ui.text("buyBtn", tr(bought ? "@Invested" : "@Invest"));
        List<Gift> gifts;
        for (const Value& row : table("data_touzi_touzi").rows()) {
            const int level = row["level"].toInt();
            // Without the investment, every gift is `Ahead`. With it and a level of 30, the gift
            // for 20 is `Taken` if `hasGet` holds 20, the one for 30 is `Waiting` if it is not in
            // there, and the one for 40 is `Ahead`.
            gifts.push_back({.state = !bought || level > reply["lv"].toInt() ? Gift::Ahead
                                      : reply["hasGet"].holds(level)         ? Gift::Taken
                                                                             : Gift::Waiting,
                             .id = level,
                             .title = std::to_string(level) + tr("@BetReward"),
                             .note = tr("@BetRewardReceive", level),
                             .things = rewardsOf(row, {"type", "itemid", "num"})});
        }
        gifts_.set(std::move(gifts));
    }

    void offer() {
        Words text = markup(tr("@BloodFundCostTips", price()));
        // The second text is parsed separately and its pieces are appended; its leading break puts
        // it on a new line.
        for (const Piece& piece : markup("</br>" + tr("@BloodFundCostTips1", price())).pieces)
            text.pieces.push_back(piece);
        const auto yes = [this] {
            // The gold is checked when the player agrees, and no request is sent if `mayPay`
            // refuses.
            if (mayPay({.first = price()})) buy();
        };
        open<Ask>({.text = std::move(text), .yes = yes});
    }

    void buy() {
        const auto then = [this](const Value& reply) {
            // The message of success is looked up by its number like the error texts.
            if (reply["result"].toInt() == 1) toast(errorText(invested));
            renew();
        };
        const auto failed = [this](const Refusal& refusal) {
            // Only the code `notOpen` gets a text of its own; other refusals show the text that
            // came with them.
            toast(refusal.code == notOpen ? tr("@InvestmentClosed") : refusal.text);
            renew();
        };
        send(request::invest, {}, {.then = then, .failed = failed, .doubtful = [this] { renew(); }, .ownWords = true});
    }

    void take(const Gift& gift, Claim how) {
        // The level is checked before anything is sent. The gift's `id` is its level, which is why
        // it can be compared here and sent as `lv` below.
        if (gift.id > player().level()) return toast(errorText(tooLow));
        how.title = tr("@RewardList");
        claim(*this, request::takeInvestment, {{"lv", gift.id}}, std::move(how));
    }

    GiftList gifts_;
};

const ActivityPage investment{nbActivityShowType::DengjiTouzi,
                              {.fetch = {{request::investment}}, .build = makePage<Investment>()}};

}  // namespace
