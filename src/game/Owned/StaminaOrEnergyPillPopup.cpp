/*
 * Refills stamina or energy with pills that the player owns or buys on the spot. Everything starts
 * with refetch, whose reply fills ownedCount_ and shopOffer_, and these two decide which buttons
 * work. After a successful request the stats are raised locally and the popup closes, while a
 * failure leads back to refetch.
 */
#include "game/Owned/StaminaOrEnergyPillPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Player/Bag.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Bag.h"
#include "net/requests/Shop.h"
#include "ui/CountPopup.h"
#include "ui/Spending.h"

namespace {

// Any pill other than Energy counts as stamina. The gain is relative: with 20 stamina and a gain
// of 50, the new value is 70.
void addToPlayer(int pillId, int gain) {
    if (pillId == StaminaOrEnergyPillPopup::Energy)
        player().updateStats({.energy = player().energy().current + gain});
    else
        player().updateStats({.stamina = player().stamina().current + gain});
}

}  // namespace

// The value of the enum serves directly as the item ID: 4007 for stamina and, as the next
// enumerator, 4008 for energy.
StaminaOrEnergyPillPopup::StaminaOrEnergyPillPopup(const Options& options)
    : Popup({.layout = "public/pill"}), pill_(options.pill) {
    const bool isEnergy = options.pill == Energy;
    ui.setText("titleLabel", tr(isEnergy ? "@EnergyShort" : "@StaminaShort"));
    ui.setIcon("iconSprite", pill_);
    ui.setText("nameLabel", pill_.name(), pill_.color());
    ui.setText("gainLabel", tr(isEnergy ? "@EnergyGain" : "@StaminaGain", pill_["para2"].toInt()));
    onTap("useBtn", [this] { chooseCountThenUsePills(); });
    onTap("buyBtn", [this] { buyAndUsePill(); });
    refetch();
}

void StaminaOrEnergyPillPopup::refetch() {
    // A refetch after a failure must not leave the buttons active with the old count and price, so
    // they wait for loadAndShow.
    ui.setEnabled("useBtn", false);
    ui.setEnabled("buyBtn", false);
    fetchUntilSuccessful(*this, request::shopOfferDetails, {{"id", pill_.id}},
                         [this](const Json& reply) { loadAndShow(reply); });
}

void StaminaOrEnergyPillPopup::loadAndShow(const Json& reply) {
    shopOffer_ = reply["1"];
    ownedCount_ = reply["2"].toLong();
    ui.setText("heldLabel", tr("@HaveTxt", ownedCount_));
    ui.setText("priceLabel", shopOffer_["coin"].toString());
    ui.setEnabled("useBtn", ownedCount_ > 0);
    // buyAndUsePill sends the ID of the offer, so the button needs an offer that has one.
    ui.setEnabled("buyBtn", shopOffer_.has("id"));
}

void StaminaOrEnergyPillPopup::chooseCountThenUsePills() {
    // The player can choose no more than he owns and no more than one request may use. The smaller
    // number is taken before the conversion to int.
    open<CountPopup>({.title = pill_.name(),
                      .text = tr("@HaveTxt", ownedCount_),
                      .maxCount = int(std::min(ownedCount_, Bag::maxCountPerUse)),
                      .onConfirmed = [this](int count) { usePillsAndClose(count); }});
}

void StaminaOrEnergyPillPopup::usePillsAndClose(int count) {
    // The lambda copies the pill's ID instead of capturing the popup, so updating the models does
    // not depend on the popup. The gain in the reply covers all the pills used.
    const auto updateModels = [pillId = pill_.id](const Json& reply) {
        bag().markOutdated();
        addToPlayer(pillId, reply["2"][0]["n"].toInt());
    };
    send(request::useItem, {{"id", pill_.id}, {"num", count}},
         {.updateModels = updateModels,
          .then = [this](const Json&) { close(); },
          .onFailure = [this](const RequestError&) { refetchAfterFailure(); }});
}

void StaminaOrEnergyPillPopup::buyAndUsePill() {
    // The price that was shown is checked here and also sent with the request.
    const long long price = shopOffer_["coin"].toLong();
    if (!checkAffordable({.basePrice = price})) return;
    // A bought pill takes effect at once and never enters the bag, so the bag is not marked as
    // outdated here, and the gain is that of one pill.
    const auto updateModels = [pillId = pill_.id, gain = pill_["para2"].toInt()](const Json&) {
        addToPlayer(pillId, gain);
    };
    send(request::buyInShop,
         {{"id", shopOffer_["id"]}, {"n", 1}, {"coinType", shopOffer_["coinType"]}, {"coin", price}, {"auto", 1}},
         {.updateModels = updateModels,
          .then = [this](const Json&) { close(); },
          .onFailure = [this](const RequestError&) { refetchAfterFailure(); }});
}

// The request may have succeeded although its reply was lost.
void StaminaOrEnergyPillPopup::refetchAfterFailure() {
    // The bag and the stats are brought up to date as well as the offer, since a lost reply means
    // that updateModels did not run.
    bag().markOutdated();
    playerStatsRefetch().refetch();
    refetch();
}
