#include "game/Exchange/MysteryShop.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Core/Navigator.h"
#include "game/Trade/ShopPage.h"
#include "net/requests/Activity.h"
#include "ui/Countdown.h"
#include "ui/Draws.h"
#include "ui/Paying.h"
#include "ui/Toast.h"

namespace {

constexpr int noMoreToday = 2400005, costsGoldNow = 2400010;

List<Article> wares(const Value& reply) {
    List<Article> all;
    for (const Value& ware : reply["1"])
        all.push_back(
            {.id = ware["id"].toInt(),
             .thing = {{.kind = ITEM_TYPE(ware["type"].toInt()), .id = ware["itemId"].toInt()}, ware["num"].toLong(1)},
             .price = {.currency = Currency(ware["money"].toInt()), .first = ware["price"].toLong()},
             .held = -1,
             .left = ware["upLimit"].toInt(),
             .period = Article::Lot});
    return all;
}

Question buy(const Article& ware, int) {
    return {request::buyMystery, {{"id", ware.id}}};
}

Shop::Bought bought(const Value& reply, Article& ware) {
    const Currency paid = ware.price.currency;
    if (paid == Currency::Gold || paid == Currency::Silver) ware.price.take();
    purse().set(Currency::SoulJade, reply["2"]);
    purse().set(Currency::SpiritJade, reply["4"]);
    ware.left = reply["3"].toInt(ware.left);
    return {};
}
const ActivityPage mysteryShop{nbActivityShowType::ShenMi,
                               {.build = makePage<MysteryShop>(), .rule = OPENCHECK_TYPE::ShenMi_Shop}};

}  // namespace

MysteryShop::MysteryShop(Size size) : Page(size, "exchange/mystery") {
    ui.text("changeBtn", tr("@ChangeWares"));
    ui.enable("changeBtn", false);
    onTap("changeBtn", [this] { change(); });
    onTap("lianhuaBtn", [] { navigator().changeState(GAME_STATE::STATE_LIANHUALU); });
    show();
    Shop shop{.list = {request::mysteryShop}, .buy = buy, .bought = bought};
    shop.wares = [this](const Value& reply) {
        load(reply);
        return wares(reply);
    };
    shop.takes = {Currency::SoulJade, Currency::SpiritJade};
    shop.buys = shop.oneByOne = true;
    shop_ = ui["page"].make<ShopPage>(ui["page"].size(), std::move(shop));
}

void MysteryShop::renew() {
    shop_->renew();
}

void MysteryShop::load(const Value& reply) {
    purse().set(Currency::SoulJade, reply["3"]);
    purse().set(Currency::SpiritJade, reply["9"]);
    pays_ = Pays(std::clamp(reply["5"].toInt(pays_), int(Nothing), int(Gold)));
    held_ = reply["4"].toInt(held_);
    price_ = reply["6"].toInt();
    mostFree_ = reply["7"].toInt();
    if (reply.has("8")) goldChangesLeft_ = reply["8"].toInt();
    wait(reply["2"]);
    ui.enable("changeBtn", true);
    show();
}

void MysteryShop::show() {
    DrawPrice price;
    if (pays_ == Gold)
        price.cost = {Thing::item(int(Currency::Gold)), price_};
    else if (held_ > 0)
        (pays_ == Token ? price.text : price.free) = tr(pays_ == Token ? "@ChangeTokens" : "@freeTries", held_);
    showPrice(ui, "change", price);
    ui.text("leftLabel", pays_ == Gold && goldChangesLeft_     ? tr("@GoldChangesLeft", *goldChangesLeft_)
                         : pays_ == Free && held_ >= mostFree_ ? tr("@MostFreeChanges")
                                                               : "");
}

// At the end of the wait the servers have one more for nothing.
void MysteryShop::wait(const Value& seconds) {
    stopCountdown(ui["waitLabel"]);
    ui.text("waitLabel", "");
    if (seconds.toInt() <= 0) return;
    const auto then = [this](const Value& reply) {
        if (const int free = reply["2"].toInt(); free > 0) {
            pays_ = Free;  // else it takes what it did
            held_ = free;
        }
        wait(reply["1"]);
        show();
    };
    countDown(ui["waitLabel"], Moment::in(seconds), Question{request::checkMysteryShop, {}, {.then = then}},
              {.text = tr("@NextFreeChange")});
}

void MysteryShop::change() {
    const bool costs = pays_ == Gold;
    if (costs && goldChangesLeft_ && *goldChangesLeft_ <= 0) return toast(errorText(noMoreToday));
    const Price price{.first = costs ? price_ : 0};
    const auto then = [=, this](const Value& reply) {
        if (costs && goldChangesLeft_) --*goldChangesLeft_;
        shop_->load(reply);
        if (!costs && pays_ == Gold) toast(errorText(costsGoldNow));
    };
    spend(*this, price, [=, this] {
        send(request::refreshMysteryShop, {},
             {.then = then, .failed = [this](const Refusal&) { renew(); }, .price = price});
    });
}
