#include "game/Escort/EscortScene.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Contest/DuelReplay.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Escort/CartChoicePopup.h"
#include "game/Escort/CartPopup.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/GoldOffer.h"
#include "ui/HelpPopup.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr float length = 1300, beginning = 20, below = 10;
constexpr double eachStep = 0.05, fades = 2;
constexpr int isGone = 3400007;

// The rewards are the values of an object here, not a list.
List<ItemStack> payOf(const Json& reply) {
    List<Json> rows;
    for (const auto& [key, one] : reply.entries())
        if (one.has("id")) rows.push_back(one);
    return itemStacksFrom(rows);
}

bool underWay(const Json& reply) {
    return !reply["selfDartCar"]["name"].toString().empty();
}

// Returns the rewards of the player's own cart if it arrived before this reply, and nothing otherwise.
List<ItemStack> broughtBy(const Json& reply) {
    enum { Arrived = 3 };
    return underWay(reply) || reply["selfState"].toInt() != Arrived ? List<ItemStack>()
                                                                    : itemStacksFrom(reply["getCoin"]);
}

Request aboutRoad() {
    return {request::escortState, {}, {.updateModels = [](const Json& reply) {
                if (const auto pay = broughtBy(reply); !pay.empty()) addGains(pay);
            }}};
}

}  // namespace

EscortScene::EscortScene(const Json& reply)
    : BaseScene({.contentLayout = "escort/road"}), road_(ui.get<ScrollView>("road")) {
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::Escort}); });
    onTap("yabiaoBtn", [this] { startOrFinishEscort(); });
    onTap("shuaxinBtn", [this] { fetchNewCarts(); });
    road_.setOffset(road_.maxOffset());
    load(reply);
    runEvery(eachStep, [this] { moveCarts(); });
    runEvery(1, [this] { replaceArrivedCarts(); });
}

void EscortScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
}

void EscortScene::goBack() {
    navigator().goToScreen(ContestsScreen);
}

void EscortScene::load(const Json& reply) {
    for (const bool own : {true, false}) removeCarts(own);
    arrivedCarts_.clear();
    escortMinutes_ = std::max(1.0, reply["lastTime"].toDouble(escortMinutes_));
    escortRoad().nextCallAt = TimePoint::in(reply["refreshTime"]);
    if (underWay(reply)) addCart(Cart(reply["selfDartCar"]));
    for (const Cart& cart : cartsFrom(reply["otherDartCar"])) addCart(cart);
    if (ownCart()) showOwnCart();
    showCallCooldown();
    if (!ownCart()) {
        // These rewards were already added to the player's items. They only have to be shown.
        if (!escortRoad().pendingRewards.empty() && reply.has("getCoin"))
            escortRoad().pendingRewards = itemStacksFrom(reply["getCoin"]);
        return showPay(broughtBy(reply));
    }
    isClaimingPay_ = false;
    escortRoad().pendingRewards = itemStacksFrom(reply["getCoin"]);
}

CheckedPointer<EscortScene::CartOnRoad> EscortScene::ownCart() {
    return carts_.find(true, [](const CartOnRoad& one) { return one.cart.isOwn(); });
}

void EscortScene::addCart(const Cart& cart) {
    Ui look;
    Node& node = road_.content().addChild(loadLayout("escort/cart", look),
                                          {.anchor = Point{0.5f, 0}, .zOrder = cart.isOwn() ? 2 : 1});
    look.setPicture("cartSprite", fmt::format("escort/cart_{}", cart.quality));
    look.setText("nameLabel", cart.ownerName, cart.isOwn() ? paletteColor("good") : paletteColor("white"));
    look.setText("levelLabel", levelText(cart.level));
    look.setVisible("ownSprite", cart.isOwn());
    startCountdown(look["timeLabel"], cart.arrivesAt, [this] { moveCarts(); });
    onTap(look["cartSprite"], [this, cart] { openCart(cart); });
    node.setPosition({horizontalPosition(cart), verticalPosition(cart)});
    carts_.push_back({cart, node});
    ui.setText("yabiaoBtn", tr(ownCart() ? "@EscortFaster" : "@yabiao"));
}

void EscortScene::removeCarts(bool isOwn) {
    std::erase_if(carts_, [isOwn](CartOnRoad& one) {
        if (one.cart.isOwn() != isOwn) return false;
        if (one.node) one.node->destroy();
        if (isOwn) escortRoad().removeCart(one.cart);
        return true;
    });
    ui.setText("yabiaoBtn", tr(this->ownCart() ? "@EscortFaster" : "@yabiao"));
}

float EscortScene::horizontalPosition(const Cart& cart) const {
    return road_.content().size().width * 0.2f * escortRoad().laneOf(cart);
}

float EscortScene::verticalPosition(const Cart& cart) const {
    const double left = std::clamp(cart.arrivesAt.secondsLeft() / (escortMinutes_ * 60), 0.0, 1.0);
    return beginning + length * float(1 - left);
}

void EscortScene::moveCarts() {
    for (std::size_t i = 0; i < carts_.size(); ++i) {
        if (carts_[i].hasArrived || !carts_[i].node) continue;
        carts_[i].node->setY(verticalPosition(carts_[i].cart));
        if (carts_[i].cart.arrivesAt.hasPassed()) handleArrival(carts_[i]);
    }
}

// Both the countdown and `moveCarts` can notice the arrival, so the second call does nothing.
void EscortScene::handleArrival(CartOnRoad& cart) {
    if (cart.cart.isOwn()) return claimPay(request::takeEscortReward);
    if (std::exchange(cart.hasArrived, true)) return;
    arrivedCarts_.push_back(cart.cart);
    escortRoad().removeCart(cart.cart);
    cart.node->setTouchable(false);
    runAction(*cart.node, fadeTo(fades, 0), [node = cart.node] {
        if (node) node->destroy();
    });
}

// Asks for the rewards of the player's own cart. `price` is the gold for finishing the escort early.
void EscortScene::claimPay(const RequestType& request, const Price& price) {
    if (!ownCart() || std::exchange(isClaimingPay_, true)) return;
    const auto keep = [](const Json& reply) { addGains(payOf(reply)); };
    const auto then = [this](const Json& reply) {
        removeCarts(true);
        showPay(payOf(reply));
    };
    send(request, {},
         {.updateModels = keep,
          .then = then,
          .onFailure = [this](const RequestError&) { refetchOthers(); },
          .priceToDeduct = price});
}

// Fetches the road until the server can be reached, because the server may already have paid the rewards.
void EscortScene::refetchOthers() {
    Request road = aboutRoad();
    road.handlers.then = [this](const Json& reply) { load(reply); };
    road.handlers.isBackground = true;
    fetchWithRetries(*this, road);
}

void EscortScene::replaceArrivedCarts() {
    if (arrivedCarts_.empty() || isReplacing_) return;
    isReplacing_ = true;
    const Json who = arrivedCarts_.front().ownerId;
    arrivedCarts_.erase(arrivedCarts_.begin());
    send(request::replaceOtherCart, {{"repairIds", who}},
         {.then =
              [this](const Json& reply) {
                  isReplacing_ = false;
                  for (const Cart& cart : cartsFrom(reply)) addCart(cart);
              },
          .onFailure = [this](const RequestError&) { isReplacing_ = false; },
          .isBackground = true});
}

void EscortScene::openCart(const Cart& cart) {
    const auto gone = [this, key = cart.cartKey.toJson()] {
        showToast(errorText(isGone));
        for (CartOnRoad& one : carts_)
            if (one.cart.cartKey.toJson() == key) return handleArrival(one);
    };
    List<Request> questions = {{request::cartInfo, {{"roleID", cart.ownerId}, {"dartkey", cart.cartKey}}}};
    if (!cart.isOwn())
        questions.push_back(
            {request::cartChoice, {}, {.isBackground = true}});  // The reply holds the remaining robberies.
    sendAll(*this, questions, [=, this](const List<Json>& replies) {
        const Json& reply = replies[0];
        if (reply.isNull()) return;
        if (reply["dartState"].toInt() == 1) return gone();
        const Json left = cart.isOwn() ? Json() : replies[1]["robTimes"];
        open<CartPopup>({.cart = cart, .reply = reply, .remainingRobberies = left, .onGone = gone});
    });
}

void EscortScene::showOwnCart() {
    const float place = road_.content().size().height - verticalPosition(ownCart()->cart) + below;
    road_.setOffset({0, place - road_.size().height}, true);
}

void EscortScene::startOrFinishEscort() {
    if (isClaimingPay_) return showToast(tr("@wangluoyc"));  // The reply is still missing.
    if (!ownCart()) return void(open<CartChoicePopup>({.onStarted = [this](const Cart& cart) { startOwnCart(cart); }}));
    // The cart may arrive while the player is being asked.
    const auto end = [this] {
        if (!ownCart()) return;
        ownCart()->cart.arrivesAt.hasPassed()
            ? claimPay(request::takeEscortReward)
            : claimPay(request::speedUpEscort, Price{.basePrice = escortSetting(EscortSetting::EndPrice)});
    };
    if (ownCart()->cart.arrivesAt.hasPassed()) return end();
    confirmPurchase(*this, {.text = tr("@lijiwcyb"),
                            .goldPrice = escortSetting(EscortSetting::EndPrice),
                            .requirement = Requirement::none(),
                            .onAccepted = end,
                            .serverDecides = true,
                            .closesAt = ownCart()->cart.arrivesAt});
}

void EscortScene::startOwnCart(Cart cart) {
    cart.arrivesAt = TimePoint::in(escortMinutes_ * 60);
    addCart(cart);
    // Carts that would overlap with the new one change their lane.
    for (CartOnRoad& one : carts_)
        if (!one.hasArrived && !one.cart.isOwn() &&
            verticalPosition(one.cart) - verticalPosition(cart) < one.node->size().height) {
            escortRoad().removeCart(one.cart);
            one.node->setX(horizontalPosition(one.cart));
        }
    showOwnCart();
}

// Shows rewards that the player already has. Without `things`, because the reply was lost, the expected rewards are
// shown.
void EscortScene::showPay(const List<ItemStack>& things) {
    isClaimingPay_ = false;
    const List<ItemStack> due = std::exchange(escortRoad().pendingRewards, {});
    showRewards(things.empty() ? due : things, tr("@EscortDone"));
}

void EscortScene::fetchNewCarts() {
    if (!escortRoad().nextCallAt.hasPassed()) return showToast(tr("@shuaxinsjwd"));
    const auto show = [this](const Json& reply) {
        escortRoad().nextCallAt = TimePoint::in(escortSetting(EscortSetting::CallPause));
        escortRoad().removeOtherCarts();
        arrivedCarts_.clear();
        removeCarts(false);
        for (const Cart& cart : cartsFrom(reply)) addCart(cart);
        showCallCooldown();
    };
    send(request::refreshOtherCarts, {}, {.then = show, .onLostReply = [this] { refetchOthers(); }});
}

void EscortScene::showCallCooldown() {
    const auto ready = [this](bool now) {
        ui.setEnabled("shuaxinBtn", now);
        ui.setVisible("restLabel", !now);
    };
    ready(escortRoad().nextCallAt.hasPassed());
    if (!escortRoad().nextCallAt.hasPassed())
        startCountdown(ui["restLabel"], escortRoad().nextCallAt, [=] { ready(true); });
}

void registerEscorts(Navigator& navigator) {
    navigator.add(
        EscortScreen,
        {.unlockingFeatures = {Feature::Escort},
         .requests = [](const Json&) { return List<Request>{aboutRoad()}; },
         .build = [](const Json&, const List<Json>& replies) { return std::make_unique<EscortScene>(replies[0]); }});
    navigator.add(EscortBattleScreen, {.build = [](const Json& reply, const List<Json>&) {
                      return makeDuelScene(robberyDuelFrom(reply));
                  }});
}
