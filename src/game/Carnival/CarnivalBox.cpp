/*
 * Runs the popup of a carnival: it shows a day and one of its pages, and sends claims and
 * purchases. The constructor takes in the first reply, and load() starts the two countdowns and
 * shows the day. Choosing a day leads through showDay() and showPage() to refresh(), which draws
 * everything from carnival_; renew() then fetches that day and draws it again. Whatever changes
 * carnival_ therefore has to call refresh() afterwards. The badges have their own request,
 * repeated every minute and restarted after each claim, purchase or renewal.
 */
#include "game/Carnival/CarnivalBox.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Carnival/CarnivalPreview.h"
#include "game/Core/Heart.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "game/Recharge/RechargeBox.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/ChooseBox.h"
#include "ui/ItemInfo.h"
#include "ui/Offer.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"
#include "ui/Toast.h"

namespace {

constexpr float wantedHeight = 1100;
constexpr double aMinute = 60;
// showDay() looks up the buttons page1 to page4, so the layout needs all of them, even those that
// stay hidden.
constexpr int mostPages = 4, soldOut = 3500005;

Value taskOf(int id) {
    return table("data_kaifurenwu_kaifurenwu").find(id);
}

// Whole seconds are enough for a countdown: 90500 milliseconds become 90 seconds.
Moment endOf(const Value& milliseconds) {
    return Moment::in(milliseconds.toLong() / 1000);
}

}  // namespace

CarnivalBox::CarnivalBox(Options options)
    : Popup({.layout = "carnival/carnival", .size = popupSize(wantedHeight)}), carnival_(options.kind) {
    ui.text("titleLabel", carnival_.title());
    gifts_.open(ui["listView"], {.take = [this](const Gift& gift, Claim how) { take(gift, std::move(how)); },
                                 .renew = [this] { renew(); }});
    onTap("disBtn", [this] { open<CarnivalPreview>({carnival_.kind}); });
    onTap("buyBtn", [this] { buy(); });
    onTap("iconSprite", [this] { showInfo(carnival_.offer(page()).thing); });
    onClosed([] { heart().askForPlayer(); });
    // Has to come before the tabs, whose first selection is read from the shown day.
    carnival_.enter(options.reply);
    // Tabs count from 0 and days from 1, so tab 2 chooses day 3.
    tabs(
        {"day1", "day2", "day3", "day4", "day5", "day6", "day7"}, [this](int tab) { return choose(tab + 1); },
        carnival_.shown() - 1);
    load(options.reply);
    // The search needs pages_, which load() has just filled through showDay(). If the day has no
    // sale page, the first page stays selected.
    const auto shop = std::ranges::find_if(pages_, &Carnival::Page::sells);
    if (options.shop && shop != pages_.end()) pageTabs_.choose(int(shop - pages_.begin()));
}

// Whoever went to do a task finds it ticked when he is back.
void CarnivalBox::onEnter() {
    Popup::onEnter();
    // The flag is cleared while it is read, so one return from a task causes one renewal, and the
    // first opening causes none.
    if (std::exchange(left_, false)) renew();
}

void CarnivalBox::load(const Value& info) {
    // The end of the programme does not close the popup. Drawing it again with hasEnded_ removes
    // the links to tasks, while the second countdown goes on for the claims.
    const auto end = [this] {
        hasEnded_ = true;
        refresh();
    };
    // The popup stays usable: whether something can still be claimed or bought is for the server to say.
    const auto endClaims = [this] { player().endOffer(carnival_.badge()); };
    if (!hasEnded_) running_.show(ui["actcountdown"], endOf(info["actTimeCountDown"]), {.style = TimeStyle::Days}, end);
    taking_.show(ui["rewcountdown"], endOf(info["acceptTimeCountDown"]), {.style = TimeStyle::Days}, endClaims);
    showDay();
    askForMarks();
}

// An answer may come late, when another day is shown.
void CarnivalBox::renew() {
    const int day = carnival_.shown();
    const auto then = [=, this](const Value& reply) {
        // If the player goes from day 2 to day 4 in the meantime, the reply for day 2 is dropped.
        // Loading it would select day 2 again, and choose() has already asked for day 4.
        if (carnival_.shown() != day) return;
        carnival_.load(reply);
        refresh();
        askForMarks();
    };
    fetch(*this, request::carnivalDay, {{"dayIndex", day}, {"type", int(carnival_.kind)}}, then);
}

// A day that has not come yet stays closed.
bool CarnivalBox::choose(int day) {
    if (day > carnival_.today()) {
        toast(tr("@HintActivityPause"));
        return false;
    }
    // The order matters: showDay() and renew() both read the shown day from carnival_. What is
    // known already is drawn at once, and the reply completes it.
    carnival_.show(day);
    showDay();
    renew();
    return true;
}

void CarnivalBox::showDay() {
    // From here until showPage(0), page_ may still be the index of a page of the former day, so
    // nothing in between may call page().
    pages_ = carnival_.pages(carnival_.shown());
    List<Button*> buttons;
    for (int i = 0; i < mostPages; ++i) {
        auto& button = ui.get<Button>(fmt::format("page{}", i + 1));
        button.setVisible(i < int(pages_.size()));
        // Hidden buttons are left out. The visible ones come first, so a button's place in the
        // list is also the index of its page in pages_.
        if (!button.visible()) continue;
        button.setTitle(tr("@" + pages_[std::size_t(i)].label));
        buttons.push_back(&button);
    }
    pageTabs_.set(buttons, [this](int page) {
        showPage(page);
        return true;
    });
    showPage(0);
}

void CarnivalBox::showPage(int page) {
    // Set before refresh(), which draws whatever page() returns.
    page_ = page;
    refresh();
    // Only now does the list hold the gifts of this page, so the first waiting one can be looked
    // up.
    gifts_.begin(gifts_.firstWaiting());
    // The list is empty on a sale page, so there may be no first row for the guide to point at.
    if (Ui* row = gifts_.rowUi(0)) guide("qitianle_page_lingqu_btn", (*row)["rewardBtn"]);
}

void CarnivalBox::refresh() {
    const bool sells = page().sells();
    const List<Gift> gifts = sells ? List<Gift>() : carnival_.gifts(page(), hasEnded_, [this](int task) { go(task); });
    ui.show("listView", !sells && (!gifts.empty() || carnival_.isTold()));
    ui.show("offerNode", sells);
    // Also done on a sale page, where the empty list removes the gifts of the page before.
    gifts_.set(gifts);
    if (sells) showOffer();
    mark();
}

void CarnivalBox::mark() {
    for (int day = 1; day <= Carnival::days; ++day) {
        Node& button = ui[fmt::format("day{}", day)];
        // Grey only tells the player that the day is closed; choose() is what refuses it.
        button.setGrey(day > carnival_.today());
        setBadge(button, carnival_.calls(day, hasEnded_));
    }
    for (int i = 0; i < int(pages_.size()); ++i)
        setBadge(ui[fmt::format("page{}", i + 1)], carnival_.calls(pages_[std::size_t(i)], hasEnded_));
}

// Those of all days, which nobody waits for. At midnight another day opens.
void CarnivalBox::askForMarks() {
    const auto then = [this](const Value& reply) {
        carnival_.loadMarks(reply);
        mark();
        int calling = 0;
        // Each day with something waiting adds 1. The badge outside the popup is cleared when no
        // open day is left, but it is not set here.
        for (int day = 1; day <= carnival_.today(); ++day) calling += carnival_.calls(day, hasEnded_);
        if (calling == 0) player().setBadge(carnival_.badge(), 0);
    };
    // Ends the former polling, so that repeated calls do not leave several running. Begin::Now
    // asks at once instead of after a minute.
    marks_.end();
    poll(marks_, aMinute, {request::carnivalBadges, {{"type", int(carnival_.kind)}}, {.then = then}}, Begin::Now);
}

void CarnivalBox::take(const Gift& gift, Claim how) {
    const Value task = taskOf(gift.id);
    // Option 0 stands for a gift without a choice. Choices are counted from 1, so the first item
    // of the box is sent as 1.
    if (!gift.isChoice) return claimOne(gift, std::move(how), 0);
    // The kind of task decides between the texts for heroes and books; a festival changes only the
    // text for books.
    const bool heroes = task["type"].toInt() == Carnival::LoginChoice,
               festive = carnival_.kind == KUANGHUAN_TYPE::CHUNJIE;
    List<std::string> notes;
    for (const Value& note : task["arr_description"]) notes.push_back(note.toString());
    // `gift` and `how` are copied into the callback, because the player chooses after this method
    // has returned.
    open<ChooseBox>({.title = tr(heroes ? "@SelectThisHero" : "@SelectThisBook"),
                     .text = tr(heroes    ? "@LoginContinuePresent"
                                : festive ? "@LoginContinuePresent2"
                                          : "@LoginContinuePresent1") +
                             "　" + tr(heroes ? "@HighestKinga" : "@HighestKinga1"),
                     .things = gift.things,
                     .notes = notes,
                     .done = [=, this](int place) { claimOne(gift, how, place + 1); }});
}

void CarnivalBox::claimOne(const Gift& gift, Claim how, int option) {
    const Value task = taskOf(gift.id);
    how.title = tr("@RewardList");
    how.told = [](const Value& reply) { return rewardsFrom(reply["probs"]); };
    // Only the id is copied: the gift is a reference and need not exist any more when the reply
    // comes.
    how.show = [this, id = gift.id](const Value&) {
        carnival_.take(id);
        refresh();
        askForMarks();
    };
    // Two ids are in use: the servers get the mission's `achieve_id`, while carnival_ is told the
    // id of the task.
    claim(*this, request::takeCarnivalReward,
          {{"option", option},
           {"dayIndex", carnival_.shown()},
           {"id", task["achieve_id"]},
           {"missionType", task["type"]},
           {"type", int(carnival_.kind)}},
          std::move(how));
}

void CarnivalBox::go(int id) {
    const Value task = taskOf(id);
    // Both kinds of recharge tasks open a popup here and leave left_ alone. Other tasks change the
    // state of the game, so left_ is set before that for onEnter() to see on return.
    if (task["type"].toInt() >= Carnival::Recharge) {
        open<RechargeBox>();
        return;
    }
    left_ = true;
    const Value mission = table("data_missiondefine_missiondefine").find(task["achieve_id"]);
    navigator().changeState(GAME_STATE(mission["navigation"].toInt()), mission["page"]);
}

void CarnivalBox::showOffer() {
    const Carnival::Offer offer = carnival_.offer(page());
    ui.icon("iconSprite", offer.thing, {.count = offer.thing.count});
    ui.text("nameLabel", offer.thing.name(), offer.thing.color());
    ui.text("describeLabel", offer.thing.describe());
    ui.text("price_old", std::to_string(offer.before));
    ui.text("price_now", std::to_string(offer.price));
    // The number left may be unknown, for example just after a change of day; then only the total
    // is shown.
    ui.text("stockLabel", tr("@Buylimit", offer.stock) + (offer.left ? tr("@LeftPlayers", *offer.left) : ""));
    ui.enable("buyBtn", !offer.bought);
    ui.text("buyBtn", tr(offer.bought ? "@CarnivalBought" : "@BuyNow"));
}

// The servers know whether there is one left.
void CarnivalBox::buy() {
    // The offer and the day are fixed at the tap, since the player may look at another day before
    // the answer comes. The local name hides the free function, which is therefore called as
    // `::offer`.
    const Carnival::Offer offer = carnival_.offer(page());
    const int day = carnival_.shown();
    const auto isSold = [](const Value& result) { return result["result"].toInt() == 0; };
    // Books the goods without using `this`, so this step needs nothing from the popup. Drawing and
    // showing the reward are left to `then`.
    const auto keep = [=](const Value& reply) {
        if (isSold(reply)) won(rewardsFrom(Value::array({reply["getItem"]})));
    };
    const auto then = [=, this](const Value& reply) {
        // Any result other than 0 means that nothing was sold, so the offer is not marked as
        // bought.
        if (!isSold(reply)) return toast(errorText(soldOut));
        carnival_.take(offer.task);
        // The purchase is noted whatever day is shown, but the new stock belongs only to the day
        // on which it was bought.
        if (carnival_.shown() == day) carnival_.sold(reply["halfShopItemNum"].toLong());
        refresh();
        askForMarks();
        showRewards(rewardsFrom(Value::array({reply["getItem"]})), tr("@RewardList"));
    };
    const auto pay = [=, this] {
        // If the outcome is in doubt, the day is fetched again, so that the servers' answer
        // decides what is shown.
        send(request::buyCarnivalGoods, {{"dayIndex", day}, {"type", int(carnival_.kind)}},
             {.keep = keep, .then = then, .doubtful = [this] { renew(); }});
    };
    ::offer(*this, {.text = tr("@CarnivalBuy", fmt::format("{}×{}", offer.thing.name(), offer.thing.count)),
                    .cost = int(offer.price),
                    .needs = Needs::nothing(),
                    .buy = pay,
                    .unjudged = true});
}

void addCarnival(Navigator& navigator) {
    const auto fetch = [](const Value& kind) { return List<Question>{{request::carnival, {{"type", kind}}}}; };
    // Registers two screens that differ only in the page they begin with. `shop` is copied into
    // the builder, which is used after the loop has ended.
    for (const bool shop : {false, true}) {
        const auto build = [shop](const Value& kind, const List<Value>& replies) {
            // The number is limited before the cast so that it is a known kind: 9 would become
            // CHUNJIE.
            const auto known = KUANGHUAN_TYPE(std::clamp(kind.toInt(), 0, int(KUANGHUAN_TYPE::CHUNJIE)));
            return std::make_unique<CarnivalBox>(CarnivalBox::Options{known, replies[0], shop});
        };
        navigator.add(shop ? RewardLayerMgrType::carnivalShop : RewardLayerMgrType::carnival,
                      {.fetch = fetch, .build = build});
    }
}
