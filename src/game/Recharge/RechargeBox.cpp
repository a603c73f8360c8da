/*
 * Sells packs of gold and the month card for real money. The constructor opens the popup with a
 * hidden board and asks the server for the offers. show() takes every such reply: it updates the
 * player and the VIP widgets, rebuilds packs_ from the offers that agree with the product table,
 * and refreshes the rows. A tap on a row leads through buy() to payFor(), and once that is paid
 * the offers are fetched again before the result is told. The month card asks for a confirmation
 * first and tells its result without another fetch.
 */
#include "game/Recharge/RechargeBox.h"

#include "data/Activities.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "engine/Settings.h"
#include "engine/Stage.h"
#include "game/Core/Navigator.h"
#include "game/Recharge/BoughtGold.h"
#include "game/Recharge/Pay.h"
#include "game/Recharge/VipPrivileges.h"
#include "net/requests/Shop.h"
#include "ui/Ask.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr float most = 980, beside = 45;  // high: nine packs
// Number of the error text that is toasted when the month card cannot be bought.
constexpr int notYet = 1800;

const Table& products() {
    return table("data_chongzhi_chongzhi");
}

// A server that was broken into, or has a mistake, must not sell gold for next to nothing, nor for more than it costs.
bool hasItsPrice(const Value& offer, const Value& product) {
    // Equality alone would let a product through that costs 0 on both sides, so the price must be
    // above zero, too.
    const int price = offer["coinnum"].toInt();
    const bool right = price > 0 && price == product["coinnum"].toInt();
    if (!right) logError("pack {} is offered for {} and left out", offer["index"].toInt(), price);
    return right;
}

// Who has never paid sees what the first payment brings, in place of the next level.
bool isFirst(int level) {
    return level == 0 && !player().hasPaid();
}

// Looks one level ahead: at level 3 the gift is read from row 4. The two tables name their columns
// differently. showNext() calls this only if the next level is open.
List<Reward> giftsOf(int level) {
    if (isFirst(level)) return rewardsOf(table("data_yueka_yueka").one(), {"arr_type", "arr_item", "arr_num"});
    return rewardsOf(vipRow(level + 1), {"arr_type1", "arr_item1", "arr_num1"});
}

}  // namespace

RechargeBox::RechargeBox(Options)
    : Popup({.layout = "recharge/recharge", .size = {624, std::min(most, stage().room().height - beside)}}) {
    // Nothing on the board has a value before the first reply; show() uncovers it.
    ui.show("board", false);
    onTap("vipBtn", [this] {
        // vip_ is read at the tap, so the privileges open with the figures of the latest reply.
        open<VipPrivileges>(
            {.level = vip_["level"].toInt(), .exp = vip_["curExp"].toLong(), .full = vip_["curExpLimit"].toLong()});
    });
    // The list gets packs_ through a callback, so show() has only to change packs_ and call
    // refresh().
    rows_.open(ui["listView"], {.rows = [this] { return packs_; },
                                .layout = "recharge/pack",
                                .bind = [this](Ui& row, const Pack& pack) { bind(row, pack); },
                                .tap = [this](const Pack& pack) { buy(pack); },
                                .columns = 3});
    fetch(
        *this, request::recharge, {}, [this](const Value& reply) { show(reply); }, [this] { close(); });
}

// Same request and handler as in the constructor, but quiet and without a callback that closes the
// popup. Both kinds of purchase hand it to payFor() as "told".
void RechargeBox::renew() {
    fetch(*this, {request::recharge, {}, {.then = [this](const Value& reply) { show(reply); }, .quiet = true}});
}

void RechargeBox::show(const Value& reply) {
    vip_ = reply["vipData"];
    const int level = vip_["level"].toInt();
    // The player must be up to date before the widgets are filled: the VIP button asks for a
    // feature, and showNext() asks through isFirst() whether he has paid.
    player().setFeatures(reply["extend"]);
    player().set({.vip = level, .hasPaid = reply["frist"].toInt() != 1});

    ui.show("board");
    ui.show("vipBtn", player().feature("c_vipbtn"));
    showVip(ui, level, vip_["curExp"].toLong(), vip_["curExpLimit"].toLong());
    showNext(level, vip_);
    // Copied into the tap handler below, which runs when the reply may be long gone.
    const Value card = reply["yueData"];
    onTap("buyCardBtn", [=, this] { buyMonthCard(card); });
    onTap("cardBtn", [this] {
        navigator().open(GAME_STATE::STATE_JINGCAI_HUODONG, int(nbActivityShowType::MonthCard));
        close();
    });

    settings().set("payback", "false");
    // show() runs again after renewals and purchases; without this the packs would be appended a
    // second time.
    packs_.clear();
    // Joins offers and table rows by index. Kind, purchase count and price come from the offer;
    // gold, bonuses, order and icon come from the table. An offer without a row of its index is
    // dropped without a log entry.
    for (const Value& offer : reply["list"])
        for (const Value& row : products().rows())
            if (row["index"].toInt() == offer["index"].toInt() && hasItsPrice(offer, row))
                packs_.push_back({.index = row["index"].toInt(),
                                  .kind = offer["type"].toInt(),
                                  .bought = offer["cnt"].toInt(),
                                  .order = row["order"].toInt(),
                                  .price = offer["coinnum"].toInt(),
                                  .gold = row["basegold"].toLong(),
                                  .first = row["firstgold"].toLong(),
                                  .later = row["chixugold"].toLong(),
                                  .icon = row["icon"].toString(),
                                  .marked = row["mark1"].toInt() == 1});
    // Packs of equal order keep the sequence in which the server sent them.
    std::ranges::stable_sort(packs_, {}, &Pack::order);
    rows_.refresh();
}

void RechargeBox::showNext(int level, const Value& vip) {
    // A next level whose row is not marked open counts as none, which swaps the gift for the month
    // card.
    const bool highest = vipRow(level + 1)["open"].toInt() != 1;
    ui.show("giftNode", !highest);
    ui.show("cardNode", highest);
    // With 120 of 500 reached at level 2, the label asks for 380 more to reach level 3. At the
    // highest level it tells the sum recharged so far instead.
    ui.text("needLabel", highest
                             ? tr("@yichongzhi", tr("@Yuan", vip["curExp"].toLong()))
                             : tr("@RechargeForVip", vip["curExpLimit"].toLong() - vip["curExp"].toLong(), level + 1));
    if (highest) return;
    ui.text("giftLabel", isFirst(level) ? tr("@FirstPaymentGift") : tr("@VipPackOf", level + 1));
    ui.get<RewardView>("rewards").set(giftsOf(level));
}

// Kind 2 and index 5 give "2_5". buy() orders under this name and bind() looks up awaited
// purchases by it, so both must use the same form.
std::string RechargeBox::Pack::item() const {
    return fmt::format("{}_{}", kind, index);
}

void RechargeBox::bind(Ui& row, const Pack& pack) const {
    row.picture("iconSprite", pack.icon + ".png");
    row.text("goldLabel", fmt::format("{}", fmt::group_digits(pack.gold)));
    row.text("priceLabel", tr("@MoneySign", pack.price));
    // An awaited purchase may already use up the larger first bonus, so the mark is hidden
    // meanwhile.
    row.show("firstSprite", pack.bought <= 0 && pack.marked && !purchases().awaits(pack.item()));
    const bool more = pack.bought > 0 && pack.later > 0;
    row.text("moreLabel", more ? tr("@GivenBesides", fmt::format("{}", fmt::group_digits(pack.later))) : "");
}

// The lambdas copy the pack. That matters because show() empties packs_ before the result is told,
// and because the copy keeps the purchase count from the moment of the tap.
void RechargeBox::buy(const Pack& pack) {
    const Goods goods{.item = pack.item(), .name = tr("@Gold", pack.gold), .price = pack.price, .gold = int(pack.gold)};
    // Another one may have arrived since it was ordered: whichever is told first had more.
    const auto tell = [=, this](const Value& reply) {
        show(reply);
        // insert() yields true just once for an index while the popup lives. If pack 4 is ordered
        // twice with a count of 0, the order told first gets "first" and the other gets "later". A
        // pack bought before the tap never reaches insert().
        const bool first = pack.bought <= 0 && firstToldOf_.insert(pack.index).second;
        open<BoughtGold>({.gold = pack.gold, .more = first ? pack.first : pack.later, .first = first});
    };
    const auto paid = [=, this] {
        // feast is not read; the callback holds it, so it lives until the callback is destroyed.
        fetch(*this, request::recharge, {}, [=, feast = tellFirst()](const Value& reply) { tell(reply); });
    };
    payFor(*this, goods, {.told = [this] { renew(); }, .paid = paid});
}

void RechargeBox::buyMonthCard(const Value& card) {
    if (card["isCanBuy"].toInt() != 1) return toast(errorText(notYet));
    const Goods goods{.item = Goods::monthCard,
                      .name = tr("@Monthcard"),
                      .price = card["cost"].toInt(),
                      .gold = card["goldget"].toInt()};
    const auto paid = [=, this] { open<BoughtGold>({.gold = goods.gold, .monthCard = true}); };
    // Payment starts only from the confirmation, so closing the question without a yes orders
    // nothing.
    const auto yes = [=, this] { payFor(*this, goods, {.told = [this] { renew(); }, .paid = paid}); };
    // The notice is parsed by itself and its pieces are moved behind those of the question. The
    // line with the days is added as a plain piece, without parsing.
    Words text = markup(tr("@BuyMonthcardConfirm", goods.price));
    for (Piece& piece : markup("</br>" + tr("@BuyVipNotice", goods.gold)).pieces)
        text.pieces.push_back(std::move(piece));
    text.pieces.emplace_back("\n" + tr("@DayLeft") + card["days"].toString("0"));
    open<Ask>({.text = std::move(text), .yes = yes, .title = tr("@Monthcard")});
}

void addRecharge(Navigator& navigator) {
    navigator.add(RewardLayerMgrType::recharge, {.build = [](const Value&, const List<Value>&) {
                      return std::make_unique<RechargeBox>(RechargeBox::Options{});
                  }});
}
