#include "game/Escort/EscortScene.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Escort/CartBox.h"
#include "game/Escort/CartChoice.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/HelpBox.h"
#include "ui/Offer.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

constexpr float length = 1300, beginning = 20, below = 10;  // of the road, in points
constexpr double eachStep = 0.05, fades = 2;
constexpr int isGone = 3400007;

// Every value of such a reply is a row.
List<Reward> payOf(const Value& reply) {
    List<Value> rows;
    for (const auto& [key, one] : reply.entries())
        if (one.has("id")) rows.push_back(one);
    return rewardsFrom(rows);
}

bool underWay(const Value& reply) {
    return !reply["selfDartCar"]["name"].toString().empty();
}

// What a cart has brought that arrived while nobody looked.
List<Reward> broughtBy(const Value& reply) {
    enum { Arrived = 3 };
    return underWay(reply) || reply["selfState"].toInt() != Arrived ? List<Reward>() : rewardsFrom(reply["getCoin"]);
}

// The road as the servers know it.
Question aboutRoad() {
    return {request::escorts, {}, {.keep = [](const Value& reply) {
                if (const auto pay = broughtBy(reply); !pay.empty()) won(pay);
            }}};
}

}  // namespace

EscortScene::EscortScene(const Value& reply)
    : BaseScene({.content = "escort/road"}), road_(ui.get<ScrollView>("road")) {
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::Escort}); });
    onTap("yabiaoBtn", [this] { act(); });
    onTap("shuaxinBtn", [this] { callOthers(); });
    road_.setOffset(road_.furthest());
    load(reply);
    every(eachStep, [this] { drive(); });
    every(1, [this] { replaceGone(); });
}

void EscortScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
}

void EscortScene::back() {
    navigator().changeState(STATE_HUODONG);
}

void EscortScene::load(const Value& reply) {
    for (const bool own : {true, false}) remove(own);
    gone_.clear();
    minutes_ = std::max(1.0, reply["lastTime"].toDouble(minutes_));
    escorts().callAgain = Moment::in(reply["refreshTime"]);
    if (underWay(reply)) put(Cart(reply["selfDartCar"]));
    for (const Cart& cart : cartsFrom(reply["otherDartCar"])) put(cart);
    if (own()) showOwn();
    showRest();
    if (!own()) {
        // What the last one has brought is told on, without being paid again.
        if (!escorts().due.empty() && reply.has("getCoin")) escorts().due = rewardsFrom(reply["getCoin"]);
        return finish(broughtBy(reply));
    }
    ending_ = false;
    escorts().due = rewardsFrom(reply["getCoin"]);
}

Maybe<EscortScene::OnRoad> EscortScene::own() {
    return carts_.find(true, [](const OnRoad& one) { return one.cart.own(); });
}

void EscortScene::put(const Cart& cart) {
    Ui look;
    Node& node =
        road_.content().add(loadLayout("escort/cart", look), {.anchor = Point{0.5f, 0}, .z = cart.own() ? 2 : 1});
    look.picture("cartSprite", fmt::format("escort/cart_{}", cart.quality));
    look.text("nameLabel", cart.name, cart.own() ? palette("good") : palette("white"));
    look.text("levelLabel", levelText(cart.level));
    look.show("ownSprite", cart.own());
    countDown(look["timeLabel"], cart.arrives, [this] { drive(); });
    onTap(look["cartSprite"], [this, cart] { inspect(cart); });
    node.setPosition({acrossOf(cart), heightOf(cart)});
    carts_.push_back({cart, node});
    ui.text("yabiaoBtn", tr(own() ? "@EscortFaster" : "@yabiao"));
}

void EscortScene::remove(bool own) {
    std::erase_if(carts_, [own](OnRoad& one) {
        if (one.cart.own() != own) return false;
        if (one.node) one.node->remove();
        if (own) escorts().forget(one.cart);
        return true;
    });
    ui.text("yabiaoBtn", tr(this->own() ? "@EscortFaster" : "@yabiao"));
}

float EscortScene::acrossOf(const Cart& cart) const {
    return road_.content().size().width * 0.2f * escorts().laneOf(cart);
}

float EscortScene::heightOf(const Cart& cart) const {
    const double left = std::clamp(cart.arrives.left() / (minutes_ * 60), 0.0, 1.0);
    return beginning + length * float(1 - left);
}

void EscortScene::drive() {
    for (std::size_t i = 0; i < carts_.size(); ++i) {
        if (carts_[i].gone || !carts_[i].node) continue;
        carts_[i].node->setY(heightOf(carts_[i].cart));
        if (carts_[i].cart.arrives.over()) arrive(carts_[i]);
    }
}

// Whoever notices first.
void EscortScene::arrive(OnRoad& one) {
    if (one.cart.own()) return collect(request::takeEscortReward);
    if (std::exchange(one.gone, true)) return;
    gone_.push_back(one.cart);
    escorts().forget(one.cart);
    one.node->setTouchable(false);
    run(*one.node, fadeTo(fades, 0), [node = one.node] {
        if (node) node->remove();
    });
}

// The own cart's way, by itself when it has arrived, or for gold before.
void EscortScene::collect(const Request& request, const Price& price) {
    if (!own() || std::exchange(ending_, true)) return;
    const auto keep = [](const Value& reply) { won(payOf(reply)); };
    const auto then = [this](const Value& reply) {
        remove(true);
        finish(payOf(reply));
    };
    send(request, {}, {.keep = keep, .then = then, .failed = [this](const Refusal&) { comeAgain(); }, .price = price});
}

// The road as the servers know it, which are asked until they can be reached: they may have paid already.
void EscortScene::comeAgain() {
    Question road = aboutRoad();
    road.answer.then = [this](const Value& reply) { load(reply); };
    road.answer.quiet = true;
    fetch(*this, road);
}

void EscortScene::replaceGone() {
    if (gone_.empty() || replacing_) return;
    replacing_ = true;
    const Value who = gone_.front().owner;
    gone_.erase(gone_.begin());
    send(request::replaceCart, {{"repairIds", who}},
         {.then =
              [this](const Value& reply) {
                  replacing_ = false;
                  for (const Cart& cart : cartsFrom(reply)) put(cart);
              },
          .failed = [this](const Refusal&) { replacing_ = false; },
          .quiet = true});
}

void EscortScene::inspect(const Cart& cart) {
    const auto gone = [this, key = cart.key.toJson()] {
        toast(errorText(isGone));
        for (OnRoad& one : carts_)
            if (one.cart.key.toJson() == key) return arrive(one);
    };
    List<Question> questions = {{request::cartInfo, {{"roleID", cart.owner}, {"dartkey", cart.key}}}};
    if (!cart.own()) questions.push_back({request::cartChoice, {}, {.quiet = true}});  // how often he may still rob
    sendAll(*this, questions, [=, this](const List<Value>& replies) {
        const Value& reply = replies[0];
        if (reply.isNull()) return;
        if (reply["dartState"].toInt() == 1) return gone();
        const Value left = cart.own() ? Value() : replies[1]["robTimes"];
        open<CartBox>({.cart = cart, .reply = reply, .robberiesLeft = left, .gone = gone});
    });
}

void EscortScene::showOwn() {
    const float place = road_.content().size().height - heightOf(own()->cart) + below;
    road_.setOffset({0, place - road_.size().height}, true);
}

void EscortScene::act() {
    if (ending_) return toast(tr("@wangluoyc"));  // the servers cannot be reached
    if (!own()) return void(open<CartChoice>({.started = [this](const Cart& cart) { depart(cart); }}));
    const auto end = [this] {  // it may have arrived meanwhile
        if (!own()) return;
        own()->cart.arrives.over() ? collect(request::takeEscortReward)
                                   : collect(request::speedUpEscort, Price{.first = escortRule(EscortRule::EndPrice)});
    };
    if (own()->cart.arrives.over()) return end();
    offer(*this, {.text = tr("@lijiwcyb"),
                  .cost = escortRule(EscortRule::EndPrice),
                  .needs = Needs::nothing(),
                  .buy = end,
                  .unjudged = true,
                  .until = own()->cart.arrives});
}

void EscortScene::depart(Cart cart) {
    cart.arrives = Moment::in(minutes_ * 60);
    put(cart);
    for (OnRoad& one : carts_)  // who is too near makes room
        if (!one.gone && !one.cart.own() && heightOf(one.cart) - heightOf(cart) < one.node->size().height) {
            escorts().forget(one.cart);
            one.node->setX(acrossOf(one.cart));
        }
    showOwn();
}

// The player has been paid already, and sees what it was: what was due, if the answer that told it got lost.
void EscortScene::finish(const List<Reward>& things) {
    ending_ = false;
    const List<Reward> due = std::exchange(escorts().due, {});
    showRewards(things.empty() ? due : things, tr("@EscortDone"));
}

void EscortScene::callOthers() {
    if (!escorts().callAgain.over()) return toast(tr("@shuaxinsjwd"));
    const auto show = [this](const Value& reply) {
        escorts().callAgain = Moment::in(escortRule(EscortRule::CallPause));
        escorts().forgetOthers();
        gone_.clear();
        remove(false);
        for (const Cart& cart : cartsFrom(reply)) put(cart);
        showRest();
    };
    send(request::refreshCarts, {}, {.then = show, .doubtful = [this] { comeAgain(); }});
}

void EscortScene::showRest() {
    const auto ready = [this](bool now) {
        ui.enable("shuaxinBtn", now);
        ui.show("restLabel", !now);
    };
    ready(escorts().callAgain.over());
    if (!escorts().callAgain.over()) countDown(ui["restLabel"], escorts().callAgain, [=] { ready(true); });
}

void addEscorts(Navigator& navigator) {
    navigator.add(
        STATE_YABIAO_SCENE,
        {.rules = {OPENCHECK_TYPE::YABIAO},
         .fetch = [](const Value&) { return List<Question>{aboutRoad()}; },
         .build = [](const Value&, const List<Value>& replies) { return std::make_unique<EscortScene>(replies[0]); }});
    navigator.add(STATE_YABIAO_BATTLE_SCENE,
                  {.build = [](const Value& reply, const List<Value>&) { return duelScene(robberyFrom(reply)); }});
}
