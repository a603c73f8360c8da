/*
 * Shows lists of the player's things on up to four tabs, with buttons to extend a bag and to sell.
 * `setPages` stores the pages and opens one; `show` then sets up its list and buttons, and `renew`
 * lets the page call `refresh` when its data is there. The handlers look up `page_` when they run,
 * so they act on the page open at that time.
 */
#include "game/Core/OwnedScene.h"

#include "engine/Stage.h"
#include "game/Bag/Bag.h"
#include "game/Bag/FullBags.h"
#include "game/Core/SellScene.h"

namespace {
constexpr float gap = 8, widest = 195;
}

void nameTabs(Ui& ui, const std::vector<std::string>& titles) {
    const float room = stage().size().width - 40, count = float(titles.size());
    ui.each("tab", 1, 4, [&](Node& tab, int number) {
        tab.setVisible(number <= int(titles.size()));
        if (!tab.visible()) return;
        // On a stage 640 wide, four tabs get (600 - 24) / 4 = 144 each; two would get 296 and are
        // cut to 195. Without titles, the return above avoids a division by zero.
        tab.setSize({std::min(widest, (room - gap * (count - 1)) / count), tab.size().height});
        static_cast<Button&>(tab).setTitle(titles[std::size_t(number - 1)]);
    });
}

// There must be at least one page, since `show` uses `first` as an index without a check.
void OwnedScene::setPages(std::vector<OwnedPage> pages, int first) {
    pages_ = std::move(pages);
    std::vector<std::string> titles;
    for (const OwnedPage& page : pages_) titles.push_back(page.title);
    nameTabs(ui, titles);
    tabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { show(tab); }, first);
    onTap("extendBtn", [this] { extendBag(pages_[std::size_t(page_)].bag, guard([this](bool) { renew(); })); });
    onTap("sellBtn", [this] { sell(); });
    show(first);
}

void OwnedScene::show(int number) {
    page_ = number;
    const OwnedPage& page = pages_[std::size_t(number)];
    list_ = page.rows(ui["listView"]);
    ui.show("roomRow", bool(page.held));
    // A page with `places` of 0 takes its limit from the bag, and only such a page can be
    // extended.
    ui.show("extendBtn", page.held && page.places == 0);
    ui.show("sellBtn", page.sale.has_value());
    renew();
}

void OwnedScene::renew() {
    pages_[std::size_t(page_)].renew(*this, [this] { refresh(); });
}

void OwnedScene::refresh() {
    const OwnedPage& page = pages_[std::size_t(page_)];
    list_.refresh();
    if (page.held) {
        ui.text("curNumLabel", std::to_string(page.held()));
        ui.text("maxNumLabel", fmt::format("/ {}", page.places > 0 ? page.places : bag().room(page.bag).places));
    }
    if (page.sale) ui.enable("sellBtn", !page.sale->wares().empty());
}

void OwnedScene::sell() {
    std::vector<Sale> sales;
    int first = 0;
    for (int i = 0; i < int(pages_.size()); ++i) {
        // Pages without a sale are left out, so the index shifts: if only pages 0 and 2 sell, page
        // 2 opens the second sale, number 1.
        if (i == page_) first = int(sales.size());
        if (const auto& sale = pages_[std::size_t(i)].sale) sales.push_back(*sale);
    }
    stage().push(std::make_unique<SellScene>(std::move(sales), first));
}
