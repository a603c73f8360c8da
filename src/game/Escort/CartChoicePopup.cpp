/*
 * Offers the cart for the next escort, which can be redrawn at random or replaced by the best one
 * for gold. The constructor leaves everything disabled and fetches the state, and loadAndShow()
 * then fills in rewards, counts and the current cart. A draw ends in showDrawnCart() and a start
 * in the reply of startEscortAndClose(), and both first check for a new day. Failed requests end
 * in refetch(), so that the popup goes by the server's state again.
 */
#include "game/Escort/CartChoicePopup.h"

#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "net/requests/Contest.h"
#include "ui/DrawSender.h"
#include "ui/GoldOffer.h"
#include "ui/HelpPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int rulesHint = 9;
constexpr int bestTier = Cart::Gold, cartCount = 4, spinRounds = 5;
constexpr int noEscortsError = 3400006, bestCartError = 3400010, newDayError = 3400011;

// Returns a line such as "银币 40000 X1.5".
std::string rewardText(const ItemStack& reward, bool bonus) {
    // The setting is in percent, so 150 is printed as X1.5 and 200 as X2.
    const std::string times =
        bonus ? fmt::format(" X{:g}", escortSetting(EscortSetting::BonusFactorPercent) / 100.0) : "";
    return fmt::format("{} {}{}", reward.name(), reward.count, times);
}

}  // namespace

CartChoicePopup::CartChoicePopup(Options options) : Popup({.layout = "escort/choice"}), options_(std::move(options)) {
    ui.setText("rulesLabel", interfaceText(rulesHint));
    ui.setText("summonLabel", std::to_string(escortSetting(EscortSetting::SummonPriceGold)));
    for (int tier = 1; tier <= bestTier; ++tier)
        ui.setText(fmt::format("name{}", tier), cartName(tier), cartColor(tier));
    onTap("refreshBtn", [this] {
        // Checked before the question, so that nobody is asked to give up a cart when no better
        // one exists.
        if (!checkCanUpgrade()) return;
        const bool isSecondBest = cartTier_ == Cart::Purple;
        confirmLoss(*this, isSecondBest ? tr("@GivesUpCart", cartName(cartTier_)) : "",
                    [this] { sendCartDraw(RandomDraw); });
    });
    onTap("summonBtn", [this] {
        offerPurchase(*this, {.questionWithoutPrice = tr("@zhaohuanjbc"),
                              .goldPrice = escortSetting(EscortSetting::SummonPriceGold),
                              .requirement = [this] { return checkCanUpgrade(); },
                              .onAccepted = [this] { sendCartDraw(SummonBest); },
                              .onlyServerChecksFunds = true});
    });
    onTap("startBtn", [this] { startEscortAndClose(); });
    // Tier 0 stands for a cart not yet known. startEscortAndClose() refuses it, and loadAndShow()
    // replaces it with at least 1.
    markDrawnTier(0);
    for (const char* price : {"freeLabel", "priceRow"}) ui.setVisible(price, false);
    setButtonsEnabled(false);
    refetch();
}

void CartChoicePopup::refetch() {
    fetchUntilSuccessful(*this, request::cartChoiceState, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void CartChoicePopup::loadAndShow(const Json& reply) {
    remainingEscorts_ = reply["detainTimes"].toInt();
    drawsToday_ = reply["refreshTimes"].toInt();
    // The field is 0 during the bonus hour, and a missing one counts as no bonus.
    isBonusHour_ = reply["isInActivetime"].toInt(1) == 0;
    // Each load sets a new timer, so the old one is stopped first to keep just one running. It
    // fires one second after the change, when the fetch should return the new state.
    bonusChangeTimer_.stop();
    bonusChangeTimer_ =
        runAfter(nextBonusChangeAt().secondsFromNow() + 1, [this] { refetch(); }, {.usesRealTime = true});
    for (int tier = 1; tier <= bestTier; ++tier) {
        int rowNumber = 0;
        // The rows count from 1 within each tier, so the second reward of tier 3 goes to "pay3_2".
        for (const ItemStack& reward : escortRewards(tier))
            ui.setText(fmt::format("pay{}_{}", tier, ++rowNumber), rewardText(reward, isBonusHour_));
    }
    ui.setText("timesLabel", fmt::format("{}{}　　{}{}", tr("@yabiaocs"), remainingEscorts_, tr("@jiebiaocs"),
                                         reply["robTimes"].toInt()));
    markDrawnTier(std::max(1, reply["lastQuality"].toInt()));
    showNextDrawPrice();
    setButtonsEnabled(true);
}

void CartChoicePopup::markDrawnTier(int tier) {
    // The mark and the state change together, so checkCanUpgrade() and the start of the escort use
    // whichever tier was marked last.
    cartTier_ = tier;
    for (int otherTier = 1; otherTier <= bestTier; ++otherTier)
        ui.setVisible(fmt::format("chosen{}", otherTier), otherTier == tier);
}

void CartChoicePopup::showNextDrawPrice() {
    // Only the first draw is free; drawsToday_ must be up to date before this is called.
    ui.setVisible("freeLabel", drawsToday_ == 0);
    ui.setVisible("priceRow", drawsToday_ > 0);
    ui.setText("priceLabel", std::to_string(escortSetting(EscortSetting::DrawPriceGold)));
}

void CartChoicePopup::setButtonsEnabled(bool isEnabled) {
    for (const char* button : {"refreshBtn", "summonBtn", "startBtn"}) ui.setEnabled(button, isEnabled);
}

bool CartChoicePopup::refetchIfNewDay(const Json& reply) {
    // A value of 0 reports a new day. The caller must then ignore the rest of its reply, because
    // counts and cart are fetched again.
    if (reply["isOtherDay"].toInt(1) != 0) return false;
    showToast(errorText(newDayError));
    refetch();
    return true;
}

bool CartChoicePopup::checkCanUpgrade() const {
    // False at the best tier, which rules out both the random draw and the purchase.
    return checkConditions({{cartTier_ < bestTier, errorText(bestCartError)}});
}

// The buttons stay blocked until the reply says which cart the player has.
InputBlock CartChoicePopup::blockButtons() {
    // The block has to be stored to last. Both senders capture it in their reply callback, so it
    // lives as long as that does.
    return blockInput({&ui.get<Button>("refreshBtn"), &ui.get<Button>("summonBtn"), &ui.get<Button>("startBtn")});
}

void CartChoicePopup::sendCartDraw(DrawKind drawKind) {
    send(request::drawCart, {{"tag", drawKind}},
         {.then = [=, this, inputBlock = blockButtons()](const Json& reply) { showDrawnCart(drawKind, reply); },
          .onFailure = [this](const RequestError&) { refetch(); }});
}

// Moves the mark around all carts until it stops at the drawn one.
void CartChoicePopup::showDrawnCart(DrawKind drawKind, const Json& reply) {
    if (refetchIfNewDay(reply)) return;
    const int tier = reply["quality"].toInt(1);
    // Updated before the animation, so the price of the next draw is already right while the mark
    // still moves.
    drawsToday_ = reply["refreshTimes"].toInt();
    showNextDrawPrice();
    // A summoned cart is marked directly, without the spin.
    if (drawKind == SummonBest) return markDrawnTier(tier);
    // The mark starts on tier 1 and passes five rounds of four. For tier 2 the end is 21, and 21 %
    // 4 + 1 is 2. Positions are rounded, so 20.5 already shows tier 2, and the last callback sets
    // the drawn tier whatever position came before.
    spinToResult(
        *this, cartCount * spinRounds + tier - 1,
        [this](double position) { markDrawnTier(int(position + 0.5) % cartCount + 1); },
        [=, this] { markDrawnTier(tier); });
}

void CartChoicePopup::startEscortAndClose() {
    // These two checks spare a request that could not succeed: no cart is known yet, or no escorts
    // are left.
    if (cartTier_ == 0) return showToast(tr("@xuanzebc"));
    if (remainingEscorts_ <= 0) return showToast(errorText(noEscortsError));
    const auto then = [this, inputBlock = blockButtons()](const Json& reply) {
        // Without a result of 1 no escort has begun, so the popup stays open.
        if (refetchIfNewDay(reply) || reply["result"].toInt() != 1) return;
        // Stored before onStarted is called, so the opener can already read it. The bonus is the
        // one known from the last load.
        escortRoadState().expectedCartRewards = escortRewards(cartTier_, isBonusHour_);
        notifyOpener(options_.onStarted, cartTier_, reply["dartKey"]);
        close();
    };
    // After a failure the popup stays and loads again. After a lost reply the escort may or may
    // not have begun, so the escort screen is opened anew instead.
    send(request::startEscort, {},
         {.then = then,
          .onFailure = [this](const RequestError&) { refetch(); },
          .onLostReply = [] { navigator().openNewScreen(ScreenId::EscortScreen); }});
}
