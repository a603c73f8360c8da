#include "game/Trade/ShopPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "game/Player/Gains.h"
#include "ui/Ask.h"
#include "ui/CountBox.h"
#include "ui/ItemInfo.h"
#include "ui/Paying.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int mostAtOnce = 9999;

int mostOf(const Article& ware) {
    int most = mostAtOnce;
    for (const int limit : {ware.left, ware.stock})
        if (limit != Article::endless) most = std::min(most, limit);
    return std::max(most, 0);
}

std::string periodOf(const Article& ware) {
    constexpr const char* periods[] = {"@Total", "@ToDay", "@Week", "@ThisLot", "@ThisSeason"};
    if (!ware.period) logMissing("the period of {} is missing", ware.thing.name());
    return tr(periods[std::clamp(int(ware.period), 1, int(std::size(periods))) - 1]);
}

std::string leftOf(int left, int most) {
    return most > 0 ? fmt::format("{}/{}", left, most) : std::to_string(left);
}

std::string leftText(const Article& ware, bool buys) {
    if (ware.left == Article::endless) return "";
    if (ware.most > 0)
        return tr(buys ? "@HasBought" : "@HasExchanged", periodOf(ware), std::max(0, ware.most - ware.left), ware.most);
    if (buys && ware.period == Article::Day) return tr("@TodayLeftTime", ware.left);
    return tr(buys ? "@CanBuy" : "@CanExchange", periodOf(ware), ware.left);
}

std::string gateOf(const Article& ware) {
    if (player().level() < ware.level) return tr("@NeedLevel", ware.level);
    return player().vip() < ware.vip ? tr("@NeedVip", ware.vip) : ware.closed;
}

// As it is after so many purchases.
Article sold(Article ware, int count) {
    if (ware.left != Article::endless) ware.left -= count;
    if (ware.stock != Article::endless) ware.stock -= count;
    constexpr double most = 1e15;  // more than any server can mean
    if (ware.held >= 0)
        ware.held = (long long)std::clamp(double(ware.held) + double(count) * double(ware.thing.count), 0., most);
    ware.price.bought += count;
    return ware;
}

}  // namespace

ShopPage::ShopPage(Size size, Shop shop) : Page(size, "trade/shop"), shop_(std::move(shop)) {
    ui.show("purseNode", false);
    on(Purse::changed, [this] { showPurse(); });
    rows_.open(ui["listView"], {.rows = [this] { return wares_; },
                                .layout = "trade/ware",
                                .bind = [this](Ui& row, const Article& ware) { bind(row, ware); },
                                .touch = {{"iconSprite", [](const Article& ware) { showInfo(ware.thing); }},
                                          {"buyBtn", [this](const Article& ware) { choose(ware); }}},
                                .empty = tr("@NothingHere")});
    ui.show("listView", false);  // nobody knows yet whether there is anything
    shop_.known.isNull() ? renew() : load(shop_.known);
}

void ShopPage::renew() {
    fetch(
        *this, shop_.list.request, shop_.list.values, [this](const Value& reply) { load(reply); },
        wares_.empty() ? shop_.none : Handler());
}

void ShopPage::load(const Value& reply) {
    constexpr long long mostPieces = 1'000'000'000'000;  // more than any server can mean
    wares_ = shop_.wares(reply);
    for (Article& ware : wares_) ware.thing.count = std::clamp(ware.thing.count, 0ll, mostPieces);
    if (shop_.purse) fetch(*this, shop_.purse());
    showPurse();
    ui.show("listView", true);
    rows_.refresh();
}

void ShopPage::showPurse() {
    Words words;
    for (const Currency currency : shop_.takes) {
        if (!words.pieces.empty()) words.pieces.emplace_back("　　");
        for (const Piece& piece : {Piece::image(pictureOf(currency)), Piece(" " + nameOf(currency) + " "),
                                   Piece(fmt::format("{}", fmt::group_digits(purse()[currency])), palette("gold"))})
            words.pieces.push_back(piece);
    }
    ui.show("purseNode", !words.pieces.empty());
    ui.get<RichText>("purseLabel").setWords(std::move(words));
}

void ShopPage::bind(Ui& row, const Article& ware) const {
    row.icon("iconSprite", ware.thing, {.count = ware.thing.count, .glow = ware.shines});
    row.show("saleSprite", ware.discount > 0);
    row.picture("saleSprite", fmt::format("ribbon/corner?label={}折&text=16", ware.discount));
    row.text("nameLabel", ware.thing.name(), ware.thing.color());
    row.text("leftLabel", leftText(ware, shop_.buys));
    row.text("describeLabel", ware.note.empty() ? ware.thing.describe() : ware.note);
    row.picture("priceIcon", pictureOf(ware.price.currency));
    row.text("priceLabel", fmt::format("{}", fmt::group_digits(ware.price.of())));
    row.text("wasLabel", ware.was > 0 ? tr("@PriceWas", ware.was) : "");
    const std::string gate = gateOf(ware);
    const bool counted = ware.stock != Article::endless && gate.empty();
    const std::string stock = leftOf(ware.stock, ware.mostStock);
    const std::string limit = tr(ware.period == Article::Day ? "@Act_ServerDayItemLeft" : "@Act_ServerAllItemLeft");
    row.text("stockLabel", !counted                  ? ""
                           : shop_.stockLeft.empty() ? limit + " " + stock
                                                     : tr(shop_.stockLeft, periodOf(ware), stock));
    row.text("gateLabel", ware.terms.empty() ? gate : ware.terms, palette(gate.empty() ? "note" : "bad"));
    row.text("buyBtn", tr(shop_.buys ? "@BuyIt" : "@kfs_duihuan"));
    row.enable("buyBtn", mostOf(ware) > 0 || !shop_.soldOut.empty());
    row["buyBtn"].setGrey(!gate.empty());  // a touch tells why
}

void ShopPage::choose(const Article& ware) {
    int most = mostOf(ware);
    if (most == 0 && ware.closed.empty()) {
        renew();  // there may be more by now
        return toast(shop_.soldOut);
    }
    if (const std::string gate = gateOf(ware); !gate.empty())
        return toast(gate == ware.closed && !shop_.closed.empty() ? shop_.closed : gate);
    const std::string name = ware.thing.name();
    if (shop_.asPaid && !mayPay(ware.price)) return;
    while (shop_.asPaid && !ware.price.together(most).payable()) --most;
    if (shop_.oneByOne) {
        const auto pay = [=, this] {
            if (mayPay(ware.price)) buy(ware, 1);
        };
        if (ware.price.currency != Currency::Gold) return pay();
        open<Ask>({.text = markup(tr("@BuyItemCostTips", ware.price.of(), name)), .yes = pay});
        return;
    }
    const auto pieces = [each = ware.thing.count](int count) {
        return Words(each > 1 ? tr("@MayBuyNumber", count * each) : "");
    };
    Words text{{tr(shop_.buys ? "@xuanzegm" : "@ExchangeNumber", name)}};
    const std::string note = ware.held >= 0       ? tr("@HaveTxt", ware.held)
                             : most == mostAtOnce ? ""
                                                  : tr(shop_.buys ? "@MostToBuy" : "@ArenaExchange", most);
    if (!note.empty()) text.pieces.emplace_back("\n" + note, palette("note"), 20);
    open<CountBox>({.title = tr(shop_.buys ? "@BuyIt" : "@kfs_duihuan"),
                    .text = std::move(text),
                    .most = most,
                    .full = tr(shop_.buys ? "@MaxBuyNumber" : "@MaxExchange"),
                    .note = pieces,
                    .price = ware.price,
                    .done = [=, this](int count) { buy(ware, count); }});
}

void ShopPage::buy(const Article& ware, int count) {
    struct Deal {
        Article now;
        Shop::Bought told;
    };
    const auto deal = std::make_shared<Deal>(Deal{sold(ware, count), {}});
    const Reward things{ware.thing, count * ware.thing.count};
    const auto keep = [deal, things, bought = shop_.bought, silent = shop_.silent,
                       cost = ware.price.together(count)](const Value& reply) {
        if (bought) deal->told = bought(reply, deal->now);
        if (!deal->told.refused.empty()) return;
        if (silent) cost.take();
        won({things});
    };
    const auto then = [=, this](const Value&) {
        if (!deal->told.list.isNull()) load(deal->told.list);
        if (deal->told.refused.empty()) return took(deal->now, count);
        toast(deal->told.refused);
        renew();
    };
    Question question = shop_.buy(ware, count);
    send(question.request, std::move(question.values),
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
}

// The same thing may lie in other rows, too.
void ShopPage::took(const Article& now, int count) {
    for (Article& ware : wares_) {
        if (ware.id == now.id) ware = now;
        if (ware.thing.kind == now.thing.kind && ware.thing.id == now.thing.id) ware.held = now.held;
    }
    std::erase_if(wares_, [](const Article& ware) { return ware.leaves && ware.left == 0; });
    rows_.refresh();
    showBought({now.thing, count * now.thing.count}, !shop_.buys);
}

PageEntry shopTab(std::string title, const Shop& shop) {
    const auto build = [shop](Size size, const List<Value>& replies) {
        Shop known = shop;
        known.known = replies.at(0);
        return std::make_unique<ShopPage>(size, std::move(known));
    };
    return {.title = std::move(title), .fetch = {shop.list}, .build = build};
}
