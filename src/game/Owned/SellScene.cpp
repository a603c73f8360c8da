#include "game/Owned/SellScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/Training.h"
#include "game/Owned/Growth.h"
#include "ui/StarBox.h"
#include "ui/Toast.h"

namespace {

// What is needed or missed goes only when it is meant.
bool isSpare(const Ware& ware, const List<ObjectId>& gone) {
    const Maybe<const Belongings> all = player().belongings(ware.kind);
    const Maybe<const Owned> one = all ? all->find(ware.object) : nullptr;
    return !one || (!isNeeded(*one) && !isMissed(*one, gone));
}

}  // namespace

SellScene::SellScene(List<Sale> sales, int page)
    : BaseScene({.content = "public/sell", .bottom = "public/sell_bar"}), sales_(std::move(sales)), page_(page) {
    List<std::string> titles;
    for (const Sale& sale : sales_) titles.push_back(sale.title);
    nameTabs(ui, titles);
    tabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { turnTo(tab); }, page);
    onTap("returnBtn", [this] { back(); }, {.sound = sfx::close});
    onTap("sellStarBtn", [this] { chooseByStars(); });
    onTap("confirSellBtn", [this] { sell(); });
    turnTo(page);
}

std::unique_ptr<BaseScene> SellScene::again() const {
    auto scene = std::make_unique<SellScene>(sales_, page_);
    scene->chosen_ = chosen_;
    scene->refresh();
    return scene;
}

void SellScene::turnTo(int page) {
    page_ = page;
    chosen_.clear();
    ui.show("sellStarBtn", sale().byStars);
    RowList<Ware>::Rows rows{.rows = sale().wares,
                             .layout = sale().layout,
                             .bind =
                                 [this](Ui& row, const Ware& ware) {
                                     const bool isChosen = std::ranges::count(chosen_, ware.object) > 0;
                                     sale().bind(row, ware);
                                     row.picture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
                                 },
                             .tap = [this](const Ware& ware) { choose(ware); },
                             .empty = tr("@NothingToSell")};
    if (sale().look) rows.touch.emplace_back("iconSprite", sale().look);
    list_.open(ui["listView"], std::move(rows));
    refresh();
}

void SellScene::choose(const Ware& ware) {
    if (!std::erase(chosen_, ware.object)) chosen_.push_back(ware.object);
    refresh();
}

void SellScene::chooseByStars() {
    open<StarBox>({.done = [this](const std::set<int>& stars) {
        for (const Ware& ware : list_.records())
            if (stars.contains(ware.quality()) && !std::ranges::count(chosen_, ware.object) && isSpare(ware, chosen_))
                chosen_.push_back(ware.object);
        refresh();
    }});
}

// Of those that are still there.
List<Ware> SellScene::chosen() const {
    List<Ware> wares;
    for (const ObjectId& object : chosen_)
        for (const Ware& ware : list_.records())
            if (ware.object == object) wares.push_back(ware);
    return wares;
}

void SellScene::refresh() {
    list_.refresh();
    long long total = 0;
    for (const Ware& ware : chosen()) total += ware.count * ware.price;
    ui.text("selectedLabel", std::to_string(chosen().size()));
    ui.text("costMaxLabel", countText(total));
}

void SellScene::sell() {
    const List<Ware> wares = chosen();
    if (wares.empty()) return toast(sale().none);
    List<ObjectId> objects;
    for (const Ware& ware : wares) objects.push_back(ware.object);
    const auto keep = [wares, sold = sale().sold](const Value&) { sold(wares); };
    const auto then = [this, gained = sale().gained](const Value& reply) {
        toast(tr("@GetSilverCoin", gained(reply)));
        refresh();
    };
    givesUp(*this, wares.front().kind, objects, [=, this] {
        send(sale().request, {{sale().key, objects}},
             {.keep = keep, .then = then, .doubtful = [this, ask = sale().ask] { ask(*this, [this] { refresh(); }); }});
    });
}
