/*
 * Shows the running activities as a strip of tabs above one room that holds the chosen page.
 * activityTabs joins the rows of a table with what the servers have told, and the scene keeps the
 * result in activities_. A tap, a jump or the start leads to turnTo, which hands the page to the
 * room; shown_ changes only when the room calls back. Notices rebuild the tabs, which can take
 * away the page that is shown. addActivities registers the hub together with the request for the
 * state of the activities.
 */
#include "game/Activity/ActivityScene.h"

#include "data/Levels.h"
#include "data/Notices.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Log.h"
#include "engine/Sound.h"
#include "game/Activity/ActivityPages.h"
#include "game/Core/ActStatus.h"
#include "game/Core/Navigator.h"
#include "net/Refused.h"
#include "net/requests/Activity.h"
#include "net/requests/Social.h"
#include "ui/Badges.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

using enum nbActivityShowType;

constexpr double callsLast = 60;

// The tabs from the left to the right. What else runs comes after these, by its weight.
constexpr nbActivityShowType order[] = {
    VipShouchong, DialyActivity,   chongzhihuikui,  paybackForAll, xianShiChongZhi, xianshiDuiHuan, MonthCard,
    KeZhan,       chongzhiqiandao, Yueqian,         VipFuli,       DengjiTouzi,     LeijiLogin,     chongwuchouka,
    LimitHero,    ShenMi,          huanggongTanBao, migongWaBao,   xianshiShop,     creditShop,     VipLibao};

bool isOffered(const Value& row, int ledTo) {
    const auto page = nbActivityShowType(row["huodong"].toInt());
    if (page == VipShouchong && player().hasPaid()) return false;
    if (page == VipFuli && player().vip() == 0) return false;
    const bool open = actStatus().isOpen(page) || (int(page) == ledTo && !actStatus().tells(page));
    if (row["open"].toInt() != 1 || !open) return false;
    // Checked last, so that the log names only pages that would otherwise be offered. Such a row
    // must be left out, because firstTab and turnTo use the result of find without testing it.
    const bool isKnown = bool(activityPages().find(page));
    if (!isKnown) logMissing("no ActivityPage has the number {}", int(page));
    return isKnown;
}

// The number of the payback for all players; 0: there is none.
int paybackNumber() {
    // Each group maps numbers to whether they run, so a group {"231": 1, "232": 0} gives 231. The
    // first that runs wins.
    for (const auto& [key, group] : actStatus().all().entries())
        for (const auto& [number, runs] : group.entries())
            if (runs.toInt() == 1) return Value(number).toInt();
    return 0;
}

}  // namespace

List<ActivityTab> activityTabs(int ledTo) {
    List<std::pair<std::pair<long, int>, ActivityTab>> all;
    const auto add = [&](int weight, ActivityTab tab) {
        // A page that is missing in `order` gets the place after its end, 21, and so follows
        // VipLibao with 20. Weight decides only between equal places, the smaller first; with
        // equal weights the order of the table stays.
        all.emplace_back(std::pair(std::ranges::find(order, tab.page) - order, weight), std::move(tab));
    };
    for (const Value& row : table("data_jingcaihuodong_jingcaihuodong").rows())
        if (isOffered(row, ledTo))
            add(row["weight"].toInt(), {.number = row["huodong"].toInt(),
                                        .page = nbActivityShowType(row["huodong"].toInt()),
                                        .name = row["name"].toString(),
                                        .icon = row["icon"].toString()});
    // Here number and page differ: the number is the servers' own for this payback, the page the
    // constant under which it is registered. For the rows above, both come from the same column.
    if (const int number = paybackNumber(); number && activityPages().find(paybackForAll))
        add(0, {.number = number, .page = paybackForAll, .name = tr("@PaybackForAll"), .icon = "nbhuodong_huikui"});
    std::ranges::stable_sort(all, {}, [](const auto& one) { return one.first; });
    List<ActivityTab> tabs;
    for (auto& one : all) tabs.push_back(std::move(one.second));
    return tabs;
}

// ledTo_ is declared after activities_ and has no value yet when the tabs are made, so they are
// made from the parameter.
ActivityScene::ActivityScene(int page)
    : BaseScene({.subTop = "activity/strip"}), room_(makeRoom()), activities_(activityTabs(page)), ledTo_(page) {
    strip_.open(ui["strip"], {.rows = [this] { return activities_; },
                              .layout = "activity/tab",
                              .bind = [this](Ui& row, const ActivityTab& tab) { bind(row, tab); },
                              .tap =
                                  [this](const ActivityTab& tab) {
                                      sound().play(sfx::tab);
                                      if (tab.number != shown_) turnTo(tab);
                                  },
                              .gap = 0,
                              .arrows = true,
                              .calls = [](const ActivityTab& tab) { return player().calls(tab.number) > 0; }});
    on(NoticeKey::MainMenuScene_Update, [this] { renewTabs(); });
    on(somethingDone, [this] { askForCalls(); });
    every(callsLast, [this] { askForCalls(); }, {.real = true});
    askForCalls();
    if (page) goTo(page);
    // If the page asked for has no tab, goTo has shown its toast and turned to nothing, so the hub
    // still needs a page. firstTab must not be called on an empty list.
    if (!activities_.empty() && (!page || placeOf(page) < 0)) turnTo(firstTab());
}

// Where something free waits, if the server tells of such a page that is open for the player; else the first of all.
const ActivityTab& ActivityScene::firstTab() const {
    // A badge alone is not enough: a page whose rule is not met yet is passed over. A page without
    // a rule needs only the badge.
    const auto gives = [](const ActivityTab& tab) {
        const auto& rule = activityPages().find(tab.page)->rule;
        return player().calls(tab.number) && (!rule || unlock(*rule).open);
    };
    const auto found = std::ranges::find_if(activities_, gives);
    return found == activities_.end() ? activities_.front() : *found;
}

// Where something free waits now, after whatever was taken, and as time goes by.
void ActivityScene::askForCalls() {
    const auto keep = [](const Value& told) { player().loadShortcuts(told); };
    ::send(*this, request::unreadLines, {{"type", 1}, {"name", player().name()}}, {.keep = keep, .quiet = true});
}

int ActivityScene::placeOf(int number) const {
    const auto found = std::ranges::find(activities_, number, &ActivityTab::number);
    return found == activities_.end() ? -1 : int(found - activities_.begin());
}

void ActivityScene::goTo(const Value& page) {
    // Set before the tabs are made, since it can bring in a page of which the servers have told
    // nothing. renewTabs uses it again later, so that this tab does not vanish with the next
    // notice.
    ledTo_ = page.toInt();
    activities_ = activityTabs(ledTo_);
    strip_.refresh();
    const int place = placeOf(ledTo_);
    if (place < 0) return toast(tr("@ActivityAway"));
    if (ledTo_ != shown_) turnTo(activities_[std::size_t(place)]);
}

void ActivityScene::turnTo(const ActivityTab& tab) {
    // The number is copied because `tab` may refer to an element of activities_, which a notice
    // can replace before the room calls back.
    const auto stands = [this, number = tab.number] {
        shown_ = number;
        strip_.refresh();
        // For a tab at either end, one of these places lies outside the list. The tab itself comes
        // last, so the final call is for it and not for a neighbour.
        for (const int beside : {-1, 1, 0}) strip_.show(placeOf(number) + beside, false);  // where to go on
    };
    const auto refused = [this] {  // the hub is never empty
        const auto asksNothing = [](const ActivityTab& one) {
            const PageEntry& entry = *activityPages().find(one.page);
            return entry.fetch.empty() && !entry.rule;
        };
        const auto other = std::ranges::find_if(activities_, asksNothing);
        // Only if nothing is shown yet; otherwise the page before stays. The substitute has
        // neither a request nor a rule that could stand in its way.
        if (!shown_ && other != activities_.end()) turnTo(*other);
    };
    room_.turnTo(*activityPages().find(tab.page), stands, refused);
}

void ActivityScene::bind(Ui& row, const ActivityTab& tab) const {
    row.picture("iconSprite", tab.icon);
    row.text("nameLabel", tab.name);
    row.show("highlight", tab.number == shown_);
    setBadge(row["badgePlace"], player().calls(tab.number));
}

// Whoever has paid for the first time needs no page that asks him to, and a new VIP has one more.
void ActivityScene::renewTabs() {
    activities_ = activityTabs(ledTo_);
    strip_.refresh();
    // Falls back to the first tab if the shown page has lost its own. If no tab is left, shown_
    // and the room stay as they are.
    if (shown_ && placeOf(shown_) < 0 && !activities_.empty()) turnTo(activities_.front());
}

void addActivities(Navigator& navigator) {
    const auto fetch = [](const Value&) {
        const auto keep = [](const Value& reply) { actStatus().load(reply); };
        return List<Question>{{request::activities, {}, {.keep = keep}}};
    };
    const auto build = [](const Value& page, const List<Value>&) -> std::unique_ptr<Scene> {
        const Maybe<const PageEntry> entry = activityPages().find(nbActivityShowType(page.toInt()));
        // A known page whose rule is not met gives no scene at all. With 0 or an unknown number
        // the hub is built, and its constructor chooses a tab.
        if (page.toInt() && entry && entry->rule && !mayOpen(*entry->rule)) return nullptr;
        return std::make_unique<ActivityScene>(page.toInt());
    };
    // One entry serves the whole hub, so `ruled` limits the LimitHero check to a visit that leads
    // to that very page.
    navigator.add(GAME_STATE::STATE_JINGCAI_HUODONG,
                  {.rules = {OPENCHECK_TYPE::LimitHero},
                   .ruled = [](const Value& page) { return page.toInt() == int(LimitHero); },
                   .fetch = fetch,
                   .build = build});
}
