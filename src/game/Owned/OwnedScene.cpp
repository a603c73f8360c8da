#include "game/Owned/OwnedScene.h"

#include "data/Texts.h"
#include "engine/Stage.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Owned/SellScene.h"
#include "game/Owned/WhereToGet.h"
#include "game/Player/Bag.h"
#include "game/Player/FullBags.h"
#include "net/Renew.h"
#include "net/requests/Bag.h"
#include "ui/Ask.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/RewardView.h"
#include "ui/Stars.h"
#include "ui/Toast.h"
#include "ui/Unveiling.h"

void OwnedScene::setPages(List<OwnedPage> pages, int first) {
    pages_ = std::move(pages);
    List<std::string> titles;
    for (const OwnedPage& page : pages_) titles.push_back(page.title);
    nameTabs(ui, titles);
    tabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { show(tab); }, first);
    onTap("extendBtn", [this] { extendBag(pages_[std::size_t(page_)].bag, guard([this](bool) { renew(); })); });
    onTap("sellBtn", [this] { sell(); });
    on(somethingGrew, [this] {  // perhaps by an answer that came late
        refresh();
        ask(true);
    });
    show(first);
}

void OwnedScene::leadTo(GAME_STATE book, const Way& more) {
    ui.text("moreBtn", tr(more.title));
    for (const auto& [button, state] : {std::pair("bookBtn", book), std::pair("moreBtn", more.to)}) {
        ui.show(button, true);
        onTap(button, [state] { navigator().changeState(state); });
    }
}

void OwnedScene::show(int number) {
    if (list_.count() > 0) offsets_[page_] = list_.view().offset();
    page_ = number;
    const OwnedPage& page = pages_[std::size_t(number)];
    list_ = page.rows(ui["listView"]);
    ui.show("footRow", page.held || page.sale);
    display();
    // Only now the list is as high as it was when the player left it.
    if (const auto left = offsets_.find(number); left != offsets_.end()) list_.view().setOffset(left->second);
    renew();
}

void OwnedScene::renew() {
    ask(false);
}

// What could not be had is asked for in the background until it is there.
void OwnedScene::ask(bool again) {
    constexpr double pause = 5;
    asking_.stop();
    List<Question> questions = pages_[std::size_t(page_)].outdated();
    for (Question& question : questions) question.answer.quiet |= again;
    ::renew(*this, std::move(questions), [this, page = page_] {
        if (page != page_) return;
        refresh();
        if (!pages_[std::size_t(page)].outdated().empty())
            asking_ = after(pause, [this] { ask(true); }, {.real = true});
    });
}

void OwnedScene::refresh() {
    display();
    const OwnedPage& page = pages_[std::size_t(page_)];
    if (page.shown) page.shown();
}

// A list that nobody has told yet is not empty, and how much room there is may be unknown, too.
void OwnedScene::display() {
    const OwnedPage& page = pages_[std::size_t(page_)];
    list_.refresh();
    const bool isKnown = list_.count() > 0 || page.outdated().empty();
    const int places = page.places > 0 ? page.places : bag().room(page.bag).places;
    const bool hasRoom = isKnown && page.held && places > 0;
    ui.show("listView", isKnown);
    ui.show("roomRow", hasRoom);
    ui.show("extendBtn", hasRoom && page.places == 0);
    if (hasRoom) {
        ui.text("curNumLabel", std::to_string(page.held()));
        ui.text("maxNumLabel", fmt::format("/ {}", places));
    }
    ui.show("sellBtn", isKnown && page.sale);
    if (isKnown && page.sale) ui.enable("sellBtn", page.sale->any());
}

void OwnedScene::sell() {
    List<Sale> sales;
    int first = 0;
    for (int i = 0; i < int(pages_.size()); ++i) {
        if (i == page_) first = int(sales.size());
        if (const auto& sale = pages_[std::size_t(i)].sale) sales.push_back(*sale);
    }
    stage().push(*this, std::make_unique<SellScene>(std::move(sales), first));
}

OwnedPage OwnedScene::fragmentPage(const Fragments& fragments) {
    const BAG_TYPE bag = bagOf(fragments.kind);
    const auto bind = [name = fragments.compound, dropped = fragments.dropped](Ui& row, const Item& part) {
        row.icon("iconSprite", part);
        row.text("nameLabel", part.name(), part.color());
        row.get<Stars>("stars").set(part.quality());
        row.text("curNumLabel", std::to_string(part.count), palette(part.complete() ? "good" : "bad"));
        row.text("maxNumLabel", fmt::format("/{}", part.needed()));
        row.text("stateLabel", tr(part.complete() ? "@AllThere" : "@NotAllThere"), palette("note"));
        row.text("hechengBtn", name);
        row.show("hechengBtn", part.complete());
        row.show("checkBtn", dropped && !part.complete());
    };
    RowList<Item>::Rows rows{.rows = [bag] { return player().items(bag).fragments(); },
                             .layout = "public/fragment_row",
                             .bind = bind,
                             .touch = {{"checkBtn", [this](const Item& part) { open<WhereToGet>({.part = part}); }},
                                       {"hechengBtn", [=, this](const Item& part) { compound(part, fragments); }},
                                       {"iconSprite", [](const Item& part) { showInfo(part, {.held = part.count}); }}},
                             .empty = tr("@NothingHere")};
    const auto count = [bag, badge = fragments.badge] {
        player().setBadge(badge, int(std::ranges::count_if(player().items(bag).all(), &Item::complete)));
    };
    return {.title = fragments.title,
            .rows = OwnedPage::listOf<Item>(std::move(rows)),
            .outdated = [kind = fragments.kind] { return outdated({kind}); },
            .shown = count};
}

void OwnedScene::compound(const Item& part, const Fragments& fragments) {
    const auto keep = [part](const Value& reply) {
        if (reply["5"].toBool()) return;
        player().items(bagOf(part.kind)).add(part.id, -part.needed());
        player().outdate(part.whole().kind);
    };
    const auto then = [=, this](const Value& reply) {
        if (reply["5"].toBool()) return toast(fragments.full);
        renew();
        const Reward made{part.whole(), 1};
        if (made.kind == ITEM_TYPE::xiake || made.kind == ITEM_TYPE::chongwu)  // he joins like any who are drawn
            open<Unveiling>({.things = {{made}}, .news = fragments.made, .background = "shop/recruited"});
        else
            showRewards({made}, fragments.made);
    };
    const auto failed = [this, part](const Refusal& refusal) {
        insist(refusal);
        player().outdate(part.kind);
        player().outdate(part.whole().kind);
        renew();
    };
    send(request::putTogether, {{"id", part.id}, {"num", std::to_string(part.needed())}},
         {.keep = keep, .then = then, .failed = failed, .ownWords = true});
}
