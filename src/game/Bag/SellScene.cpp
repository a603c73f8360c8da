/*
 * Sells marked wares from the bag, with tabs to change between its pages. The marks are object
 * strings, and chosen() matches them with the current records of the list, which gives the labels
 * and the request their wares. After a sale the bag and the money are updated from the reply and
 * the screen is redrawn. After a refusal the bag is renewed first.
 */
#include "game/Bag/SellScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Bag/BagRows.h"
#include "game/Core/Heart.h"
#include "net/requests/Bag.h"
#include "net/requests/Skill.h"
#include "ui/Toast.h"

SellScene::SellScene(int page) : BaseScene({.content = "bag/sell", .bottom = "public/sell_bar"}), page_(Bag::pages[page]) {
    tabs(
        {"tab1", "tab2", "tab3"}, [this](int tab) { turnTo(tab); }, page);
    list_.open(ui["listView"],
               {.rows = [this] { return bag().wares(page_); },
                .layout = "bag/pick_row",
                .bind = [this](Ui& row, const Ware& ware) { bindWare(row, ware, chosen_.contains(ware.object)); },
                .tap = [this](const Ware& ware) { choose(ware); },
                .empty = tr("@NothingToSell")});
    onTap("returnBtn", [this] { back(); }, {.sound = sfx::close});
    onTap("confirSellBtn", [this] { sell(); });
    refresh();
}

// The marks belong to the page that is left, so they are dropped before the refresh counts again.
// The list then goes back to its first row.
void SellScene::turnTo(int page) {
    page_ = Bag::pages[page];
    chosen_.clear();
    refresh();
    list_.show(0, false);
}

void SellScene::choose(const Ware& ware) {
    if (!chosen_.erase(ware.object)) chosen_.insert(ware.object);
    refresh();
}

// Marks whose ware is no longer in the list are ignored here, so a leftover mark neither counts
// nor gets sent.
std::vector<Ware> SellScene::chosen() const {
    std::vector<Ware> wares = list_.records();
    std::erase_if(wares, [this](const Ware& ware) { return !chosen_.contains(ware.object); });
    return wares;
}

void SellScene::refresh() {
    list_.refresh();
    long long total = 0;
    for (const Ware& ware : chosen()) total += ware.count * ware.price;
    // Counts the wares found in the list and not the set, so that the number agrees with the total
    // below.
    ui.text("selectedLabel", std::to_string(chosen().size()));
    ui.text("costMaxLabel", countText(total));
}

void SellScene::sell() {
    const bool books = page_ == BAG_TYPE::wuxue;
    // One snapshot serves both the request and the bag's update after the reply, so the two name
    // the same wares.
    const std::vector<Ware> wares = chosen();
    if (wares.empty()) return toast(tr(books ? "@OneKungfu" : "@OneProp"));
    std::vector<std::string> objects;
    for (const Ware& ware : wares) objects.push_back(ware.object);
    const auto keep = [wares](const Value& reply) {
        bag().sold(wares);
        player().setMoney({.silver = reply["2"]});
    };
    const auto then = [this](const Value& reply) {
        toast(tr("@GetSilverCoin", reply["1"]));
        refresh();
    };
    // A refusal can mean that the bag shown here is out of date. It is marked as such before the
    // renewal, and the rows are redrawn only when the renewal calls back.
    const auto failed = [this](const Refusal& refusal) {
        bag().outdate(refusal);
        heart().askForPlayer();
        bag().renew(*this, [this] { refresh(); });
    };
    send(books ? request::sellBooks : request::sellItems, {{books ? "cids" : "ids", objects}},
         {.keep = keep, .then = then, .failed = failed});
}
