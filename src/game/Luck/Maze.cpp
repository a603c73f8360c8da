/*
 * Shows eight hidden treasures and lets the player dig up one or all of them, or have them hidden
 * anew for gold. A full reply passes through load, which fills the treasures and the dug marks and
 * then calls loadDigs for the counts and prices. A dig's reply takes the shorter way: its finds
 * are celebrated first, and only then do the marks and loadDigs change the page. In both paid
 * actions keep settles the player's belongings and then updates the page. If a reply says that the
 * day has changed, both skip it and the maze is fetched again.
 */
#include "game/Luck/Maze.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/Ask.h"
#include "ui/Celebration.h"
#include "ui/CostView.h"
#include "ui/HelpBox.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/PreviewBox.h"
#include "ui/RewardView.h"
#include "ui/Scenery.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr int allDug = 1500803, needsVip = 1500804;
constexpr int mostFreeDigs = 3;

// Slots count from 0 in the arrays and from 1 in the node names, so slot 0 gives "slot1".
std::string nameOf(const char* what, int slot) {
    return fmt::format("{}{}", what, slot + 1);
}
const ActivityPage maze{nbActivityShowType::migongWaBao, {.build = makePage<Maze>()}};

}  // namespace

Maze::Maze(Size size) : Page(size, "luck/maze"), draws_(*this) {
    showScenery(ui, "caveSprite", "luck/cave");
    ui.show("all", false);
    // Nothing opens if the pool has no things to show.
    onTap("extraBtn", [this] {
        if (List<Reward> things = poolOf(pool_); !things.empty()) openOnce<PreviewBox>({.things = std::move(things)});
    });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.about = Help::Maze}); });
    ui.text("oneBtn", tr("@digOne"));
    ui.text("allBtn", tr("@digAll"));
    onTap("oneBtn", [this] { dig(One); });
    onTap("allBtn", [this] { dig(All); });
    ui.text("refillBtn", tr("@refill"));
    onTap("refillBtn", [this] { refill(); });
    // The treasure is looked up at the touch, so after a refill the same handler tells of the new
    // one.
    for (int slot = 0; slot < slots; ++slot)
        onTap(nameOf("slot", slot), [this, slot] { showInfo(treasures_[std::size_t(slot)]); });
    renew();
}

// Besides the first load, this is the way back to the servers' state after a doubtful reply, on a
// new day and when a free dig is due.
void Maze::renew() {
    fetch(*this, request::maze, {}, [this](const Value& reply) { load(reply); });
}

void Maze::load(const Value& reply) {
    // Until this is set, digging and refilling are refused, because their prices are still 0.
    known_ = true;
    pool_ = reply["libId"];
    costOfRefill_ = reply["refreshCost"].toInt();
    ui.text("datesLabel", datesText(reply["startT"], reply["endT"]));
    period_.show(ui["restLabel"], Moment::in(reply["nowTime"].toDouble() / 1000));
    // This must come before the dug marks are read, since hide clears them. Places count from 1 in
    // the reply: 8 marks index 7, while 0 or 9 is ignored.
    hide(reply["treasuryMap"]);
    for (const Value& slot : reply["hasGetAry"])
        if (const int place = slot.toInt(); place >= 1 && place <= slots) dug_[std::size_t(place) - 1] = true;
    // Comes last, because it ends in show, which needs the treasures and the marks.
    loadDigs(reply);
    ui.show("all", true);
}

// Serves the full reply and the reply of a dig. The free digs must be stored before
// waitForFreeDig, which compares them with the limit.
void Maze::loadDigs(const Value& reply) {
    digsForGold_ = reply["surGoldTimes"].toInt();
    freeDigs_ = reply["freeTimes"].toInt();
    costOfOne_ = reply["digOneGold"].toInt();
    costOfAll_ = reply["digAllGold"].toInt();
    waitForFreeDig(reply["remainFreeDigTime"]);
    show();
}

// The next free dig comes by itself.
void Maze::waitForFreeDig(const Value& milliseconds) {
    // Stopped before the check, so an earlier timer does not outlive a reply that needs none.
    nextFree_.stop();
    const double left = milliseconds.toDouble() / 1000;
    // The timer runs one second longer than the wait: 90000 milliseconds give 91 seconds. With no
    // time left, or with three free digs already there, none is started.
    if (left > 0 && freeDigs_ < mostFreeDigs) nextFree_ = after(left + 1, [this] { renew(); }, {.real = true});
}

// Replaces the whole field and clears the dug marks. A slot without a treasure gets an empty
// Reward, so nothing of the earlier field remains.
void Maze::hide(const Value& treasures) {
    dug_ = {};
    for (int slot = 0; slot < slots; ++slot) {
        const List<Reward> one = rewardsFrom(treasures[std::to_string(slot + 1)]);
        treasures_[std::size_t(slot)] = one.empty() ? Reward() : one.front();
    }
}

void Maze::show() {
    showPrice(ui, "one", price(One));
    showPrice(ui, "all", price(All));
    showPrice(ui, "refill", {.cost = {Thing::item(Cost::gold), costOfRefill_}});
    ui.text("triesLabel", tr("@jinrisyybwbcs") + std::to_string(digsForGold_) + tr("@Next"));
    ui.show("vipLabel", player().vip() == 0);
    ui["oneBtn"].setGrey(!whyNot(One).empty());  // a touch still tells why
    ui["allBtn"].setGrey(!whyNot(All).empty());
    for (int slot = 0; slot < slots; ++slot) {
        const Reward& treasure = treasures_[std::size_t(slot)];
        const bool dug = dug_[std::size_t(slot)];
        // An id of 0 stands for no treasure: the slot and its dug mark are hidden and the icon is
        // left alone.
        const bool known = treasure.id != 0;
        ui.show(nameOf("slot", slot), known);
        ui.show(nameOf("dug", slot), known && dug);
        if (known) ui.icon(nameOf("slot", slot), treasure, {.count = treasure.count, .grey = dug, .name = true});
    }
}

// The VIP rule goes first, so a player without it who wants to dig all hears of that even when
// nothing is left.
std::string Maze::whyNot(Dig how) const {
    if (how == All && player().vip() == 0) return errorText(needsVip);
    return std::ranges::count(dug_, false) == 0 ? errorText(allDug) : "";
}

// Only a single dig can be free. With 2 free digs left, One carries the text for 2, and All still
// has its gold price alone.
DrawPrice Maze::price(Dig how) const {
    return {.cost = {Thing::item(Cost::gold), how == One ? costOfOne_ : costOfAll_},
            .free = how == One && freeDigs_ > 0 ? tr("@freeTries", freeDigs_) : "",
            .unjudged = true};
}

// At midnight all is hidden anew, and nothing that was asked for before counts any more.
bool Maze::isOtherDay(const Value& reply) {
    if (reply["isOtherDay"].toInt() != 1) return false;
    // The old field stays until the player closes the question. The true result tells the caller
    // to drop its reply.
    open<Ask>({.text = tr("@treasuryOfNewDay")}).onClosed([this] { renew(); });
    return true;
}

void Maze::refill() {
    const DrawPrice price{.cost = {Thing::item(Cost::gold), costOfRefill_}, .unjudged = true};
    // Holds its own copy of the price, so the amount taken is the one from the touch. On a new day
    // nothing is taken.
    const auto keep = [cost = price.money()](const Value& reply) {
        if (reply["isOtherDay"].toInt() != 1) cost.take();
    };
    // Takes over new prices and treasures, but leaves the free digs and their timer as they were.
    // hide must run before show, or the new treasures would appear as already dug.
    const auto then = [this](const Value& reply) {
        if (isOtherDay(reply)) return;
        costOfOne_ = reply["digOneGold"].toInt();
        costOfAll_ = reply["digAllGold"].toInt();
        hide(reply["treasuryMap"]);
        show();
    };
    draws_.draw(
        request::refreshMaze, {{"type", 1}}, {.keep = keep, .then = then, .doubtful = [this] { renew(); }},
        [this] { return known_; }, price);
}

void Maze::dig(Dig how) {
    // Refuses silently before the first load, and afterwards with the reason from whyNot as a
    // toast.
    const auto needs = [=, this] {
        if (!known_) return false;
        const std::string reason = whyNot(how);
        if (!reason.empty()) toast(reason);
        return reason.empty();
    };
    // The method needs this-> here, because the new constant already hides its name.
    const DrawPrice price = this->price(how);
    // Gathers the finds of all slots in the reply, then takes the price and credits them. On a new
    // day it does neither.
    const auto keep = [cost = price.money()](const Value& reply) {
        if (reply["isOtherDay"].toInt() == 1) return;
        List<Reward> things;
        for (const auto& [slot, treasure] : reply["treasuryMap"].entries())
            for (const Reward& found : rewardsFrom(treasure)) things.push_back(found);
        cost.take();
        won(things);
    };
    const auto then = [=, this](const Value& reply) {
        if (isOtherDay(reply)) return;
        // Compares the count before the dig with the reply, so it must run before loadDigs
        // overwrites freeDigs_.
        if (freeDigs_ == 1 && reply["freeTimes"].toInt() == 0) toast(tr("@FreeTimeOver"));
        // The marks are changed in a copy, so dug_ keeps the old state until the celebration ends.
        auto dugNow = dug_;
        // Digging all marks every slot, even one that the reply does not name.
        if (how == All) dugNow.fill(true);
        // The ground is lit when digging all. For a single dig the found slot takes its place:
        // place 3 leads to "slot3".
        Node* lightPlace = &ui["groundNode"];
        List<Reward> found;
        for (const auto& [slot, treasure] : reply["treasuryMap"].entries()) {
            const int place = Value(slot).toInt();
            if (place < 1 || place > slots) continue;
            dugNow[std::size_t(place) - 1] = true;
            if (how == One) lightPlace = &ui[nameOf("slot", place - 1)];
            for (const Reward& thing : rewardsFrom(treasure)) found.push_back(thing);
        }
        // This node carries the pause of the wallet until the end of the celebration removes it
        // and lets the wallet go on.
        Node& digging = make<Node>();
        pauseWallet(digging);
        // Finds, marks and reply are copied, because this runs after the surrounding function has
        // returned. dug_ is set before loadDigs, whose show draws the slots from it.
        celebrate(*this, *lightPlace, "xiakejinjie_qishou", "u_zhaomu", [this, &digging, found, dugNow, reply] {
            dug_ = dugNow;
            loadDigs(reply);
            digging.remove();
            post(walletGoesOn);
            showRewards(found, tr("@RewardList"));
        });
    };
    const auto doubtful = [this] { renew(); };
    // The type is 1 for one dig and 2 for all. In doubt the whole maze is fetched, since the page
    // cannot tell whether the dig counted.
    draws_.draw(request::digInMaze, {{"type", int(how)}}, {.keep = keep, .then = then, .doubtful = doubtful}, needs,
                price);
}
