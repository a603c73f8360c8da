/*
 * Runs the road: it places carts by their remaining time, moves them by timer and handles their
 * arrival. A reply with the whole road goes through loadAndShow, which rebuilds the carts. When
 * the player's own cart arrives, its rewards are claimed; another player's cart fades out and is
 * queued for replacement. Gains are added to the player's items in the updateModels handlers,
 * while the scene only shows them. If a claim fails, the road is fetched again, and the expected
 * rewards kept in EscortRoadState fill in for missing ones.
 */
#include "game/Escort/EscortScene.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Escort/CartChoicePopup.h"
#include "game/Escort/CartInfoPopup.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/GoldOffer.h"
#include "ui/HelpPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

using enum ScreenId;

constexpr float roadLength = 1300, roadStart = 20, bottomMargin = 10;
constexpr double moveIntervalSeconds = 0.05, fadeSeconds = 2;
constexpr int cartGoneError = 3400007;

// The rewards are the values of an object here, not a list.
List<ItemStack> rewardsFrom(const Json& reply) {
    // Entries without an id are not rewards and are skipped.
    List<Json> rows;
    for (const auto& [key, record] : reply.entries())
        if (record.has("id")) rows.push_back(record);
    return itemStacksFrom(rows);
}

bool isOwnCartUnderWay(const Json& reply) {
    return !reply["selfDartCar"]["name"].toString().empty();
}

// Returns the rewards of the player's own cart if it arrived before this reply, and nothing otherwise.
List<ItemStack> arrivedRewards(const Json& reply) {
    enum { Arrived = 3 };
    // "getCoin" has two meanings: the load of a cart that is still under way, or the rewards of
    // one that has arrived. Only the second may be added to the player's items, so both conditions
    // are needed.
    return isOwnCartUnderWay(reply) || reply["selfState"].toInt() != Arrived ? List<ItemStack>()
                                                                             : itemStacksFrom(reply["getCoin"]);
}

Request roadRequest() {
    // Used both for entering the screen and for refetching, so rewards that arrive with the road
    // are added in either case. loadAndShow must not add them again.
    return {request::escortState, {}, {.updateModels = [](const Json& reply) {
                if (const auto rewards = arrivedRewards(reply); !rewards.empty()) applyGains(rewards);
            }}};
}

}  // namespace

EscortScene::EscortScene(const Json& reply)
    : BaseScene({.contentLayout = "escort/road"}), road_(ui.get<ScrollView>("road")) {
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::Escort}); });
    onTap("yabiaoBtn", [this] { chooseCartOrFinish(); });
    onTap("shuaxinBtn", [this] { refetchOtherCarts(); });
    // Starts at the lower end, where carts set off. This comes before loadAndShow, which may
    // scroll on to the player's own cart.
    road_.setOffset(road_.maxOffset());
    loadAndShow(reply);
    runEvery(moveIntervalSeconds, [this] { moveCartsAndHandleArrivals(); });
    runEvery(1, [this] { replaceOneArrivedCart(); });
}

void EscortScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
}

void EscortScene::goBack() {
    navigator().goToScreen(ChallengesScreen);
}

void EscortScene::loadAndShow(const Json& reply) {
    removeCarts(CartOwner::Player);
    removeCarts(CartOwner::Others);
    arrivedCartsToReplace_.clear();
    // Without "lastTime" the previous duration stays. At least one minute is needed because
    // progressY divides by it.
    escortMinutes_ = std::max(1.0, reply["lastTime"].toDouble(escortMinutes_));
    escortRoadState().otherCartsCooldownEndsAt = TimePoint::in(reply["refreshTime"]);
    // The player's own cart comes first, so that its lane is already reserved when the others
    // choose theirs.
    if (isOwnCartUnderWay(reply)) addCart(Cart(reply["selfDartCar"]));
    for (const Cart& cart : cartsFrom(reply["otherDartCar"])) addCart(cart);
    if (ownCart()) scrollToOwnCart();
    showOtherCartsCooldown();
    if (!ownCart()) {
        // These rewards were already added to the player's items. They only have to be shown.
        if (!escortRoadState().expectedCartRewards.empty() && reply.has("getCoin"))
            escortRoadState().expectedCartRewards = itemStacksFrom(reply["getCoin"]);
        return showReportedOrExpectedRewards(arrivedRewards(reply));
    }
    // The cart is still under way, so an earlier claim did not succeed and must be possible again.
    isClaimingRewards_ = false;
    escortRoadState().expectedCartRewards = itemStacksFrom(reply["getCoin"]);
}

CheckedPointer<EscortScene::CartOnRoad> EscortScene::ownCart() {
    return carts_.find(true, [](const CartOnRoad& one) { return one.cart.isOwn(); });
}

void EscortScene::addCart(const Cart& cart) {
    Ui cartUi;
    Node& node = road_.content().addChild(loadLayout("escort/cart", cartUi),
                                          {.anchor = Point{0.5f, 0}, .zOrder = cart.isOwn() ? 2 : 1});
    cartUi.setPicture("cartSprite", fmt::format("escort/cart_{}", cart.tier));
    cartUi.setText("nameLabel", cart.ownerName, cart.isOwn() ? paletteColor("good") : paletteColor("white"));
    cartUi.setText("levelLabel", levelText(cart.ownerLevel));
    cartUi.setVisible("ownSprite", cart.isOwn());
    // The countdown reports the arrival too, in addition to the regular timer.
    startCountdown(cartUi["timeLabel"], cart.arrivesAt, [this] { moveCartsAndHandleArrivals(); });
    // The cart is captured by copy, because the elements of carts_ move when the list changes.
    onTap(cartUi["cartSprite"], [this, cart] { openCartPopup(cart); });
    node.setPosition({assignLaneX(cart), progressY(cart)});
    carts_.push_back({cart, node});
    ui.setText("yabiaoBtn", tr(ownCart() ? "@EscortFaster" : "@yabiao"));
}

void EscortScene::removeCarts(CartOwner owner) {
    std::erase_if(carts_, [owner](CartOnRoad& one) {
        if (one.cart.isOwn() != (owner == CartOwner::Player)) return false;
        // The node may already be gone, because a cart that has left the road destroys it after
        // fading out.
        if (one.node) one.node->destroy();
        // Other players' lanes stay reserved, so that their carts keep their place when the road
        // is loaded again.
        if (owner == CartOwner::Player) escortRoadState().freeLane(one.cart);
        return true;
    });
    ui.setText("yabiaoBtn", tr(ownCart() ? "@EscortFaster" : "@yabiao"));
}

float EscortScene::assignLaneX(const Cart& cart) const {
    // Lanes 1 to 4 lie at 20, 40, 60 and 80 percent of the width, and lane 2.5 lies at 50 percent.
    return road_.content().size().width * 0.2f * escortRoadState().assignLaneNumber(cart);
}

float EscortScene::progressY(const Cart& cart) const {
    // With 30 minutes in total and 450 seconds left, the share is 0.25 and the result 20 + 1300 *
    // 0.75 = 995. Clamping keeps a cart between 20 and 1320 even if its time is past or longer
    // than the duration.
    const double remainingShare = std::clamp(cart.arrivesAt.secondsFromNow() / (escortMinutes_ * 60), 0.0, 1.0);
    return roadStart + roadLength * float(1 - remainingShare);
}

void EscortScene::moveCartsAndHandleArrivals() {
    for (std::size_t i = 0; i < carts_.size(); ++i) {
        if (carts_[i].hasLeftRoad || !carts_[i].node) continue;
        carts_[i].node->setY(progressY(carts_[i].cart));
        // The player's own cart stays in the list until the reply comes, so this calls for it
        // again on every tick. isClaimingRewards_ stops the repeated claims.
        if (carts_[i].cart.arrivesAt.hasPassed()) claimOrReplaceArrivedCart(carts_[i]);
    }
}

// Both the countdown and `moveCartsAndHandleArrivals` can notice the arrival, so the second call does nothing.
void EscortScene::claimOrReplaceArrivedCart(CartOnRoad& cart) {
    if (cart.cart.isOwn()) return claimRewards(request::claimEscortReward);
    if (std::exchange(cart.hasLeftRoad, true)) return;
    arrivedCartsToReplace_.push_back(cart.cart);
    // The lane is free at once, while the cart is still fading. Its entry remains in carts_ until
    // removeCarts and is skipped by means of hasLeftRoad.
    escortRoadState().freeLane(cart.cart);
    cart.node->setTouchable(false);
    // Captures the weak reference itself, not the entry: removeCarts may erase the entry and
    // destroy the node during the fade.
    runAction(*cart.node, fadeTo(fadeSeconds, 0), [node = cart.node] {
        if (node) node->destroy();
    });
}

// Asks for the rewards of the player's own cart. `price` is the gold for finishing the escort early.
void EscortScene::claimRewards(const RequestType& request, const Price& price) {
    // The flag is set only if there is a cart to claim for. It is cleared when the rewards are
    // shown or when loadAndShow finds the cart still under way.
    if (!ownCart() || std::exchange(isClaimingRewards_, true)) return;
    const auto updateModels = [](const Json& reply) { applyGains(rewardsFrom(reply)); };
    const auto then = [this](const Json& reply) {
        removeCarts(CartOwner::Player);
        showReportedOrExpectedRewards(rewardsFrom(reply));
    };
    send(request, {},
         {.updateModels = updateModels,
          .then = then,
          .onFailure = [this](const RequestError&) { refetchRoad(); },
          .priceToDeduct = price});
}

// Fetches the road until the server can be reached, because the server may already have paid the rewards.
void EscortScene::refetchRoad() {
    Request request = roadRequest();
    // Only the handler for showing is added. The updateModels handler from roadRequest stays and
    // adds rewards that were paid in the meantime.
    request.handlers.then = [this](const Json& reply) { loadAndShow(reply); };
    request.handlers.isBackground = true;
    fetchUntilSuccessful(*this, request);
}

void EscortScene::replaceOneArrivedCart() {
    if (arrivedCartsToReplace_.empty() || isReplacingArrivedCart_) return;
    isReplacingArrivedCart_ = true;
    const Json ownerId = arrivedCartsToReplace_.front().ownerId;
    // Removed before sending, so a failed request is not repeated for this cart. The next tick
    // goes on with the next one.
    arrivedCartsToReplace_.erase(arrivedCartsToReplace_.begin());
    send(request::replaceOtherCart, {{"repairIds", ownerId}},
         {.then =
              [this](const Json& reply) {
                  isReplacingArrivedCart_ = false;
                  for (const Cart& cart : cartsFrom(reply)) addCart(cart);
              },
          .onFailure = [this](const RequestError&) { isReplacingArrivedCart_ = false; },
          .isBackground = true});
}

void EscortScene::openCartPopup(const Cart& cart) {
    // Looks the cart up by its key, because the list may have changed since the tap. If the cart
    // is no longer there, only the message appears. Used here for a cart that is already gone, and
    // later by the popup.
    const auto onGone = [this, key = cart.cartKey.toJson()] {
        showToast(errorText(cartGoneError));
        for (CartOnRoad& one : carts_)
            if (one.cart.cartKey.toJson() == key) return claimOrReplaceArrivedCart(one);
    };
    List<Request> requests = {{request::cartInfo, {{"roleID", cart.ownerId}, {"dartkey", cart.cartKey}}}};
    if (!cart.isOwn())
        // This reply holds the remaining robberies.
        requests.push_back({request::cartChoiceState, {}, {.isBackground = true}});
    sendAll(*this, requests, [=, this](const List<Json>& replies) {
        const Json& reply = replies[0];
        // The cart's own reply is essential. The second one only supplies the remaining robberies.
        if (reply.isNull()) return;
        if (reply["dartState"].toInt() == 1) return onGone();
        // There is no second request for the player's own cart, so replies[1] must not be read
        // then.
        const Json remainingRobberiesToday = cart.isOwn() ? Json() : replies[1]["robTimes"];
        open<CartInfoPopup>({.cart = cart,
                             .cartInfoReply = reply,
                             .remainingRobberiesToday = remainingRobberiesToday,
                             .onCartGone = onGone});
    });
}

void EscortScene::scrollToOwnCart() {
    // Positions on the road count from the bottom, scroll offsets from the top. For content 1600
    // high, a view 400 high and a cart at 995, the lower edge is 1600 - 995 + 10 = 615 and the
    // offset 215. Needs an own cart, which callers ensure beforehand.
    const float bottom = road_.content().size().height - progressY(ownCart()->cart) + bottomMargin;
    road_.setOffset({0, bottom - road_.size().height}, ScrollMotion::Animated);
}

void EscortScene::chooseCartOrFinish() {
    if (isClaimingRewards_) return showToast(tr("@wangluoyc"));  // The reply is still missing.
    if (!ownCart())
        return void(open<CartChoicePopup>(
            {.onStarted = [this](int tier, const Json& cartKey) { addStartedOwnCart(tier, cartKey); }}));
    // The cart may arrive while the player is being asked.
    const auto finishEscort = [this] {
        // Looked up again after the question: the cart may have been removed by then, and one that
        // has arrived is claimed without gold.
        if (!ownCart()) return;
        ownCart()->cart.arrivesAt.hasPassed()
            ? claimRewards(request::claimEscortReward)
            : claimRewards(request::speedUpEscort, Price{.basePrice = escortSetting(EscortSetting::FinishPriceGold)});
    };
    if (ownCart()->cart.arrivesAt.hasPassed()) return finishEscort();
    offerPurchase(*this, {.questionWithoutPrice = tr("@lijiwcyb"),
                          .goldPrice = escortSetting(EscortSetting::FinishPriceGold),
                          .requirement = Requirement::none(),
                          .onAccepted = finishEscort,
                          .onlyServerChecksFunds = true,
                          .closesAt = ownCart()->cart.arrivesAt});
}

void EscortScene::addStartedOwnCart(int tier, const Json& cartKey) {
    Cart cart;
    cart.tier = tier;
    cart.ownerName = player().name();
    cart.ownerLevel = player().level();
    const Json number = Json::parse(player().id());  // The server sends numeric ids as numbers.
    cart.ownerId = number.isNull() ? Json(player().id()) : number;
    cart.cartKey = cartKey;
    // The start reply provides only tier and key here, so the arrival is reckoned as the full
    // duration from now.
    cart.arrivesAt = TimePoint::in(escortMinutes_ * 60);
    // Must come before the loop, so that the lanes chosen there take the reserved middle lane into
    // account.
    addCart(cart);
    // Carts that would overlap with the new one change their lane.
    for (CartOnRoad& one : carts_)
        if (!one.hasLeftRoad && !one.cart.isOwn() && progressY(one.cart) - progressY(cart) < one.node->size().height) {
            // Without freeing it first, assignLaneX would return the old lane. The new choice may
            // still turn out to be the same lane.
            escortRoadState().freeLane(one.cart);
            one.node->setX(assignLaneX(one.cart));
        }
    scrollToOwnCart();
}

// Shows rewards that the player already has. `reportedRewards` is empty if the reply was lost; then the expected
// rewards are shown.
void EscortScene::showReportedOrExpectedRewards(const List<ItemStack>& reportedRewards) {
    isClaimingRewards_ = false;
    // Emptied even if the reported rewards are used, so that the same rewards are not shown a
    // second time.
    const List<ItemStack> expectedRewards = std::exchange(escortRoadState().expectedCartRewards, {});
    showRewards(reportedRewards.empty() ? expectedRewards : reportedRewards, tr("@EscortDone"));
}

void EscortScene::refetchOtherCarts() {
    if (!escortRoadState().otherCartsCooldownEndsAt.hasPassed()) return showToast(tr("@shuaxinsjwd"));
    const auto showCarts = [this](const Json& reply) {
        escortRoadState().otherCartsCooldownEndsAt =
            TimePoint::in(escortSetting(EscortSetting::OtherCartsCooldownSeconds));
        // removeCarts keeps the lanes of other players, so they are freed here to let the new
        // carts choose without regard to the old ones. The player's own lane stays, since that
        // cart drives on.
        escortRoadState().freeLanesOfOtherPlayers();
        // Carts that are about to be removed need no replacement any more.
        arrivedCartsToReplace_.clear();
        removeCarts(CartOwner::Others);
        for (const Cart& cart : cartsFrom(reply)) addCart(cart);
        showOtherCartsCooldown();
    };
    // After a lost reply the server may already have changed the carts, so the whole road is
    // fetched instead.
    send(request::replaceOtherCarts, {}, {.then = showCarts, .onLostReply = [this] { refetchRoad(); }});
}

void EscortScene::showOtherCartsCooldown() {
    const auto setRefreshEnabled = [this](bool isEnabled) {
        ui.setEnabled("shuaxinBtn", isEnabled);
        ui.setVisible("restLabel", !isEnabled);
    };
    setRefreshEnabled(escortRoadState().otherCartsCooldownEndsAt.hasPassed());
    // The lambda captures setRefreshEnabled by copy, because the countdown ends long after this
    // method has returned.
    if (!escortRoadState().otherCartsCooldownEndsAt.hasPassed())
        startCountdown(ui["restLabel"], escortRoadState().otherCartsCooldownEndsAt, [=] { setRefreshEnabled(true); });
}

void registerEscorts(Navigator& navigator) {
    navigator.add(
        EscortScreen,
        {.sufficientFeatures = {Feature::Escort},
         .requests = [](const Json&) { return List<Request>{roadRequest()}; },
         .build = [](const Json&, const List<Json>& replies) { return std::make_unique<EscortScene>(replies[0]); }});
    // Sends no request of its own: the reply passed along by CartInfoPopup already holds the whole
    // duel.
    navigator.add(EscortBattleScreen, {.build = [](const Json& reply, const List<Json>&) {
                      return makeDuelScene(robberyDuelFrom(reply));
                  }});
}
