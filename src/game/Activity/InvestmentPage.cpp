/*
 * Sells a one-time investment for gold and lets the player claim the gifts it yields at certain
 * levels. The server's state reply drives the page: load combines it with the table of gifts, and
 * both the constructor and refetch go through load. Buying runs from the question popup through
 * the check of the gold to the request, and every outcome of that request ends in a refetch, so
 * the page shows what the server holds and not a local guess. Claims start in the gift list, which
 * calls back into the page.
 */
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "game/Gift/GiftList.h"
#include "game/Recharge/RechargePopup.h"
#include "net/requests/Activity.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int notRechargedEnoughErrorCode = 1;
// These are ids of texts in the table of errors.
constexpr int alreadyInvestedText = 1500505, levelTooLowText = 1900002;

// The player pays gold once and gets back several times as much in portions, one at each of certain levels.
class InvestmentPage : public Page {
public:
    InvestmentPage(Size size, const Json& reply) : Page(size, "activity/investment") {
        ui.setText("priceLabel", std::to_string(price()));
        onTap("buyBtn", [this] { confirmBuying(); });
        onTap("chongzhiBtn", [this] { open<RechargePopup>(); });
        gifts_.attachTo(ui["listView"], {.sendClaim = [this](const Gift& gift,
                                                             ClaimOptions options) { claim(gift, std::move(options)); },
                                         .refetch = [this] { refetch(); }});
        load(reply);
        // The list must be filled by load before a gift can be found in it. This stands here and
        // not in load, so that a refetch does not scroll again.
        gifts_.scrollToGift(gifts_.firstClaimableIndexOrZero());
    }

    void refetch() override {
        fetchUntilSuccessful(*this, request::levelInvestmentState, {}, [this](const Json& reply) { load(reply); });
    }

private:
    static int price() { return table("data_config_config").onlyRow()["jijincost"].toInt(); }

    void load(const Json& reply) {
        player().updateStats({.vipLevel = reply["vip"]});
        const bool bought = reply["hasBuy"].toInt() == 1;
        ui.setEnabled("buyBtn", !bought);
        ui.setText("buyBtn", tr(bought ? "@Invested" : "@Invest"));
        List<Gift> gifts;
        for (const Json& row : table("data_touzi_touzi").rows()) {
            const int level = row["level"].toInt();
            // The order of the tests matters: without the investment no gift is reached, whatever
            // the level. Once it is bought, with lv 30 and hasGet holding 10, the gift of level 10
            // is Claimed, that of 20 Claimable and that of 40 NotReached.
            gifts.push_back({.state = !bought || level > reply["lv"].toInt()  ? Gift::NotReached
                                      : reply["hasGet"].containsNumber(level) ? Gift::Claimed
                                                                              : Gift::Claimable,
                             .giftId = level,
                             .title = std::to_string(level) + tr("@BetReward"),
                             .note = tr("@BetRewardReceive", level),
                             .items = itemStacksInRow(row, {"type", "itemid", "num"})});
        }
        gifts_.setGifts(std::move(gifts));
    }

    void confirmBuying() {
        RichString text = parseMarkup(tr("@BloodFundCostTips", price()));
        for (const TextRun& piece : parseMarkup("</br>" + tr("@BloodFundCostTips1", price())).runs)
            text.runs.push_back(piece);
        // The gold is checked on confirmation and not when the popup opens, because the player's
        // gold may change in between.
        const auto onConfirmed = [this] {
            if (checkAffordable({.basePrice = price()})) buy();
        };
        open<QuestionPopup>({.text = std::move(text), .onConfirmed = onConfirmed});
    }

    void buy() {
        // A reply with result 1 still counts as a success of the request, so the text about the
        // earlier investment is shown here and not in onFailure.
        const auto then = [this](const Json& reply) {
            if (reply["result"].toInt() == 1) showToast(errorText(alreadyInvestedText));
            refetch();
        };
        const auto onFailure = [this](const RequestError& error) {
            showToast(error.errorCode == notRechargedEnoughErrorCode ? tr("@InvestmentClosed") : error.message);
            refetch();
        };
        // When the reply is lost, the purchase may or may not have gone through, so the state is
        // fetched and the request is not sent again.
        send(request::buyLevelInvestment, {},
             {.then = then, .onFailure = onFailure, .onLostReply = [this] { refetch(); }, .callerShowsErrors = true});
    }

    void claim(const Gift& gift, ClaimOptions options) {
        // The gift's id is its level. It is compared with the player's current level, while the
        // states in the list come from lv in the last reply.
        if (gift.giftId > player().level()) return showToast(errorText(levelTooLowText));
        options.rewardsTitle = tr("@RewardList");
        claimGift(*this, request::claimLevelInvestmentReward, {{"lv", gift.giftId}}, std::move(options));
    }

    GiftList gifts_;
};

const HubPageRegistrar investment{
    HubPageId::LevelInvestment,
    {.requests = {{request::levelInvestmentState}}, .build = pageBuilder<InvestmentPage>()}};

}  // namespace
