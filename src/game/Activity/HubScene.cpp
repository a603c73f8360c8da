/*
 * Chooses the tabs of the activity hub, puts them in order and switches between their pages.
 * `visibleHubTabs` combines the table, the running activities, the player's state and the
 * registered pages; the scene keeps the result in `tabs_` and builds it anew when the player
 * changes or a link arrives. Opening a tab only starts the change: `shownActivityId_` is set once
 * the page is shown, and the highlight, the taps and the fallback after a failure depend on it.
 * The tabs are known by the servers' number, because the payback page is registered under a
 * different one.
 */
#include "game/Activity/HubScene.h"

#include "data/Levels.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Log.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Navigator.h"
#include "game/Core/RunningActivities.h"
#include "net/requests/Activity.h"
#include "net/requests/Social.h"
#include "ui/Badges.h"
#include "ui/FeatureLock.h"
#include "ui/Toast.h"

namespace {

using enum HubPageId;

constexpr double badgeRefetchIntervalSeconds = 60;

// The order of the tabs from left to right. Activities that are not listed follow, sorted by their weight in the table.
constexpr HubPageId tabOrder[] = {
    FirstRecharge, ActivityTasks,  RechargeGifts, paybackPageId, TimedRecharge,   TimedExchange, MonthCard,
    Inn,           RechargeSignIn, MonthSignIn,   VipDailyGifts, LevelInvestment, LoginGifts,    PetDraw,
    LimitedHero,   MysteryShop,    PalaceWheel,   Maze,          TimedShop,       PointsShop,    VipPacks};

bool isOffered(const Json& row, int linkedActivityId) {
    const auto page = HubPageId(row["huodong"].toInt());
    if (page == FirstRecharge && player().hasEverRecharged()) return false;
    if (page == VipDailyGifts && player().vipLevel() == 0) return false;
    // A missing status is enough only for the linked activity. With a link to 12, activity 12
    // passes if it has no status, but not if it has one that says closed; another activity without
    // a status does not get this exception.
    const bool open =
        runningActivities().isOpen(page) || (int(page) == linkedActivityId && !runningActivities().hasStatus(page));
    if (row["open"].toInt() != 1 || !open) return false;
    // This check comes last, so a defect is logged only for an activity that would otherwise get a
    // tab. The scene dereferences the result of `findRegistered` for its tabs without a check and
    // relies on this one.
    const bool isKnown = bool(hubPages().findRegistered(page));
    if (!isKnown) logDefect("the hub has no page for activity {}", int(page));
    return isKnown;
}

}  // namespace

List<HubTab> visibleHubTabs(int linkedActivityId) {
    List<std::pair<std::pair<long, int>, HubTab>> sortedTabs;
    const auto add = [&](int weight, HubTab tab) {
        // The first part of the key is the position in `tabOrder`, from 0 to 20. For a page that
        // is not listed, `find` returns the end, which gives 21, so these pages come last and the
        // weight decides among them.
        sortedTabs.emplace_back(std::pair(std::ranges::find(tabOrder, tab.pageId) - tabOrder, weight), std::move(tab));
    };
    for (const Json& row : table("data_jingcaihuodong_jingcaihuodong").rows())
        if (isOffered(row, linkedActivityId))
            add(row["weight"].toInt(), {.serverActivityId = row["huodong"].toInt(),
                                        .pageId = HubPageId(row["huodong"].toInt()),
                                        .name = row["name"].toString(),
                                        .iconName = row["icon"].toString()});
    // A number of 0 means that no payback is running. The tab carries the servers' number for
    // badges and links but the page number 0 for finding its page.
    if (const int number = runningActivities().runningPaybackNumber();
        number && hubPages().findRegistered(paybackPageId))
        add(0, {.serverActivityId = number,
                .pageId = paybackPageId,
                .name = tr("@PaybackForAll"),
                .iconName = "nbhuodong_huikui"});
    // Only the keys are compared. Tabs with equal keys keep the order in which they were added, so
    // they do not change places when the list is built again.
    std::ranges::stable_sort(sortedTabs, {}, [](const auto& one) { return one.first; });
    List<HubTab> tabs;
    for (auto& one : sortedTabs) tabs.push_back(std::move(one.second));
    return tabs;
}

// `tabs_` is declared before `linkedActivityId_` and so is initialised first. It must be built
// from the parameter, since the member has no value yet at that point.
HubScene::HubScene(int linkedActivityId)
    : BaseScene({.secondBarLayout = "activity/strip"}),
      pageArea_(addPageArea()),
      tabs_(visibleHubTabs(linkedActivityId)),
      linkedActivityId_(linkedActivityId) {
    tabStrip_.attachTo(
        ui["strip"],
        {.records = [this] { return tabs_; },
         .layout = "activity/tab",
         .fillRow = [this](Ui& row, const HubTab& tab) { fillTab(row, tab); },
         .onRowTap =
             [this](const HubTab& tab) {
                 audio().play(sfx::tab);
                 // A tap on the open tab plays the sound but does not load its page again.
                 if (tab.serverActivityId != shownActivityId_) openTab(tab);
             },
         .gap = 0,
         .hasArrows = true,
         .needsArrowBadge = [](const HubTab& tab) { return player().hasRewardOnHubPage(tab.serverActivityId); }});
    onNotice(NoticeKey::playerChanged, [this] { updateTabs(); });
    onNotice(NoticeKey::changingRequestEnded, [this] { refetchBadges(); });
    runEvery(badgeRefetchIntervalSeconds, [this] { refetchBadges(); }, {.usesRealTime = true});
    refetchBadges();
    if (linkedActivityId_) goToLocationInScreen(linkedActivityId_);
    // This covers a start without a link and a link whose tab does not exist; in the second case
    // the player has already seen the toast. The test looks for the tab and not at
    // `shownActivityId_`, which stays 0 until the linked page is shown.
    if (!tabs_.empty() && (!linkedActivityId_ || tabIndexOf(linkedActivityId_) < 0)) openTab(tabWithRewardOrFirst());
}

// The first tab with a reward that the player can claim now; without such a tab, the first of all.
const HubTab& HubScene::tabWithRewardOrFirst() const {
    // A badge alone is not enough: the feature that the page requires must be open too, or the hub
    // would start with a page that the player cannot use. `tabs_` must not be empty here, because
    // the fallback is its first element.
    const auto hasClaimableReward = [](const HubTab& tab) {
        const auto& requiredFeature = hubPages().findRegistered(tab.pageId)->requiredFeature;
        return player().hasRewardOnHubPage(tab.serverActivityId) &&
               (!requiredFeature || accessTo(*requiredFeature).isOpen);
    };
    const auto found = std::ranges::find_if(tabs_, hasClaimableReward);
    return found == tabs_.end() ? tabs_.front() : *found;
}

void HubScene::refetchBadges() {
    const auto updateModels = [](const Json& reply) { player().loadShortcutStatuses(reply); };
    ::send(*this, request::homeShortcutStatuses, {{"type", 1}, {"name", player().name()}},
           {.updateModels = updateModels, .isBackground = true});
}

int HubScene::tabIndexOf(int activityId) const {
    // Returns -1 if no tab has this number. The search uses the servers' number, since the payback
    // page has 0 as its page number.
    const auto found = std::ranges::find(tabs_, activityId, &HubTab::serverActivityId);
    return found == tabs_.end() ? -1 : int(found - tabs_.begin());
}

void HubScene::goToLocationInScreen(const Json& page) {
    linkedActivityId_ = page.toInt();
    // The tabs are built again before the search, because the link itself can add a tab. If there
    // is still none, the toast appears and the page shown so far stays.
    tabs_ = visibleHubTabs(linkedActivityId_);
    tabStrip_.refresh();
    const int index = tabIndexOf(linkedActivityId_);
    if (index < 0) return showToast(tr("@ActivityAway"));
    if (linkedActivityId_ != shownActivityId_) openTab(tabs_[std::size_t(index)]);
}

void HubScene::openTab(const HubTab& tab) {
    // The number is copied, because `tab` may refer to an element of `tabs_`, and that list can be
    // replaced before the page is shown.
    const auto onShown = [this, number = tab.serverActivityId] {
        shownActivityId_ = number;
        // The refresh must follow the new `shownActivityId_`, from which `fillTab` sets the
        // highlight. The scrolling then ends with the tab itself: for the tab at index 4, the rows
        // are 3, 5 and 4.
        tabStrip_.refresh();
        // Scrolling to the neighbours first keeps them visible beside the open tab.
        for (const int neighbour : {-1, 1, 0})
            tabStrip_.scrollToRow(tabIndexOf(number) + neighbour, ScrollMotion::Instant);
    };
    const auto onFailure = [this] {
        // The hub always shows a page.
        const auto opensAtOnce = [](const HubTab& one) {
            // The substitute must need neither a request nor a feature, so that it does not fail
            // for the same reasons as the page before it.
            const PageEntry& entry = *hubPages().findRegistered(one.pageId);
            return entry.requests.empty() && !entry.requiredFeature;
        };
        const auto other = std::ranges::find_if(tabs_, opensAtOnce);
        // If a page is already shown, it simply stays after a failure. A substitute is opened only
        // while `shownActivityId_` is still 0.
        if (!shownActivityId_ && other != tabs_.end()) openTab(*other);
    };
    pageArea_.fetchAndShowPage(*hubPages().findRegistered(tab.pageId), onShown, onFailure);
}

void HubScene::fillTab(Ui& row, const HubTab& tab) const {
    row.setPicture("iconSprite", tab.iconName);
    row.setText("nameLabel", tab.name);
    row.setVisible("highlight", tab.serverActivityId == shownActivityId_);
    setBadge(row["badgePlace"], player().hasRewardOnHubPage(tab.serverActivityId));
}

// The visible tabs depend on the player: the first-recharge page ends with the first payment, and a VIP gets another
// page.
void HubScene::updateTabs() {
    tabs_ = visibleHubTabs(linkedActivityId_);
    tabStrip_.refresh();
    // If the tab of the shown page has gone, the first remaining one opens. While no page has been
    // shown yet, nothing is opened here, so a page that is still loading is not displaced.
    if (shownActivityId_ && tabIndexOf(shownActivityId_) < 0 && !tabs_.empty()) openTab(tabs_.front());
}

void registerHubScreen(Navigator& navigator) {
    const auto fetch = [](const Json&) {
        const auto updateModels = [](const Json& reply) { runningActivities().load(reply); };
        return List<Request>{{request::activityStatuses, {}, {.updateModels = updateModels}}};
    };
    const auto build = [](const Json& page, const List<Json>&) -> std::unique_ptr<Scene> {
        const CheckedPointer<const PageEntry> entry = hubPages().findRegistered(HubPageId(page.toInt()));
        // 0 means no link, but it is also the number under which the payback page is registered,
        // so `entry` can be set even then. Without the test of the number, the rules of the
        // payback page would decide about opening the hub itself. Without access to a linked page,
        // no scene is built.
        if (page.toInt() && entry && entry->requiredFeature && !checkAccess(*entry->requiredFeature)) return nullptr;
        return std::make_unique<HubScene>(page.toInt());
    };
    navigator.add(ScreenId::ActivityHubScreen,
                  {.sufficientFeatures = {Feature::LimitedHero},
                   .requiresFeature = [](const Json& page) { return page.toInt() == int(LimitedHero); },
                   .requests = fetch,
                   .build = build});
}
