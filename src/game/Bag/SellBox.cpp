/*
 * Lets the player mark wares of one bag page and sell them with a single request. The marks are
 * kept as object strings in a set, apart from the list, so they survive a redraw of the rows. A
 * tap changes the set and then refreshes rows and totals, and a successful sale empties it.
 */
#include "game/Bag/SellBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Bag.h"
#include "net/requests/Skill.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"

SellBox::SellBox(Options options) : Popup({.layout = "bag/sell", .closers = {"returnBtn"}}), page_(options.page) {
    const auto bind = [this](Ui& row, const Ware& ware) {
        row.icon("iconSprite", ware, {.count = ware.count});
        row.text("nameLabel", ware.name(), ware.color());
        row.text("descLabel", tr("@UnitPrice", countText(ware.price)));
        row.picture("checkSprite", chosen_.contains(ware.object) ? "checkbox/on" : "checkbox/off");
    };
    list_.open(ui["sellView"], {.rows = [this] { return bag().wares(page_); },
                                .layout = "bag/pick_row",
                                .bind = bind,
                                .tap = [this](const Ware& ware) { choose(ware); },
                                .empty = tr("@NothingToSell")});
    onTap("confirSellBtn", [this] { sell(); });
    refresh();
}

void SellBox::choose(const Ware& ware) {
    // The erase returns 0 if the object was not marked, and only then is it inserted, so a second
    // tap undoes the first.
    if (!chosen_.erase(ware.object)) chosen_.insert(ware.object);
    refresh();
}

// Looks the marks up in the list's records, because the set holds no counts or prices. The result
// has the order of the list.
std::vector<Ware> SellBox::chosen() const {
    std::vector<Ware> wares = list_.records();
    std::erase_if(wares, [this](const Ware& ware) { return !chosen_.contains(ware.object); });
    return wares;
}

void SellBox::refresh() {
    // This comes before the sum, since chosen() reads the records of the list.
    list_.refresh();
    long long total = 0;
    // A ware counts with its whole stack: 3 pieces at 200 and 1 at 500 make 1100.
    for (const Ware& ware : chosen()) total += ware.count * ware.price;
    ui.text("selectedLabel", std::to_string(chosen_.size()));
    ui.text("costMaxLabel", countText(total));
}

void SellBox::sell() {
    const bool books = page_ == BAG_TYPE::wuxue;
    if (chosen_.empty()) return toast(tr(books ? "@OneKungfu" : "@OneProp"));
    // The wares are copied now, so the bag is told of exactly those that were sent, even if the
    // marks change before the reply.
    const auto keep = [wares = chosen()](const Value& reply) {
        bag().sold(wares);
        player().setMoney({.silver = reply["2"]});
    };
    const auto then = [this](const Value& reply) {
        toast(tr("@GetSilverCoin", reply["1"]));
        // The marks must go before the refresh, or the labels would still count what was just
        // sold.
        chosen_.clear();
        refresh();
    };
    const std::vector<std::string> objects(chosen_.begin(), chosen_.end());
    send(books ? request::sellBooks : request::sellItems, {{books ? "cids" : "ids", objects}},
         {.keep = keep, .then = then});
}
