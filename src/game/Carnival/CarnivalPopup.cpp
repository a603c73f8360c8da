/*
 * Shows a carnival from the model in carnival_, which the server's replies fill. The constructor
 * loads the state reply, sets up the day tabs and builds the page tabs of the day. A tap on a day
 * passes through selectDayIfOpen, showFirstPageOfDay and showPage to refresh, which redraws the
 * gifts or the sale, and the badges. Claims and purchases mark the model, refresh, and restart the
 * badge poll, so the screen changes without waiting for another reply. The shown page is found by
 * pageIndex_ in pagesOfShownDay_, so both must be set before a refresh.
 */
#include "game/Carnival/CarnivalPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Carnival/CarnivalHighlightsPopup.h"
#include "game/Core/Navigator.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "game/Recharge/RechargePopup.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Activity.h"
#include "ui/Badges.h"
#include "ui/GoldOffer.h"
#include "ui/ItemChoicePopup.h"
#include "ui/ItemInfo.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

constexpr float preferredHeight = 1100;
constexpr double badgePollSeconds = 60;
// maxPages is the number of page buttons that showFirstPageOfDay looks up, page1 to page4.
// soldOutText is the id of an error text.
constexpr int maxPages = 4, soldOutText = 3500005;

Json taskOf(int id) {
    return table("data_kaifurenwu_kaifurenwu").find(id);
}

// The division drops the part below a second, so 1999 milliseconds become 1 second.
TimePoint endTimeFrom(const Json& milliseconds) {
    return TimePoint::in(milliseconds.toLong() / 1000);
}

}  // namespace

CarnivalPopup::CarnivalPopup(Options options)
    : Popup({.layout = "carnival/carnival", .panelSize = popupSizeForHeight(preferredHeight)}),
      carnival_(options.kind) {
    ui.setText("titleLabel", carnival_.title());
    // The list handles the rows, but a claim comes back here, because some gifts first need a
    // choice by the player.
    giftList_.attachTo(ui["listView"], {.sendClaim = [this](const Gift& gift,
                                                            ClaimOptions how) { chooseAndClaim(gift, std::move(how)); },
                                        .refetch = [this] { refetch(); }});
    onTap("disBtn", [this] { open<CarnivalHighlightsPopup>(carnival_.kind); });
    onTap("buyBtn", [this] { confirmBuyingSale(); });
    onTap("iconSprite", [this] { showItemInfo(carnival_.shownDayOffer(shownPage()).itemStack); });
    setCloseHandler([] { playerStatsRefetch().refetch(); });
    // The model must be loaded before the tabs are set up, because the selected tab comes from the
    // shown day. Tabs count from 0 and days from 1, so day 3 is tab 2.
    carnival_.loadAndSelectToday(options.stateReply);
    setUpTabs(
        {"day1", "day2", "day3", "day4", "day5", "day6", "day7"}, [this](int tab) { return selectDayIfOpen(tab + 1); },
        carnival_.shownDayNumber() - 1);
    // This fills pagesOfShownDay_, which the search for the sale page below reads.
    showCountdownsAndDay(options.stateReply);
    // If the day has no sale page, the popup stays on the first page, even when it was asked to
    // start with the sale.
    const auto salePage = std::ranges::find_if(pagesOfShownDay_, &Carnival::DayPage::isSalePage);
    if (options.startsWithSale && salePage != pagesOfShownDay_.end())
        pageTabs_.triggerTap(int(salePage - pagesOfShownDay_.begin()));
}

// The player may have returned from a task that is done now.
void CarnivalPopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    // The exchange reads the flag and clears it in one step, so one departure leads to one
    // refetch, and the first opening leads to none.
    if (std::exchange(hasLeftForTask_, false)) refetch();
}

void CarnivalPopup::showCountdownsAndDay(const Json& stateReply) {
    // The flag changes which gifts and badges the model reports, so the page is drawn again as
    // soon as the countdown ends.
    const auto onProgrammeEnd = [this] {
        hasProgrammeEnded_ = true;
        refresh();
    };
    // The popup stays usable, because the server decides whether rewards can still be claimed.
    const auto onClaimsEnd = [this] { player().clearBadgeAndOffer(carnival_.badge()); };
    if (!hasProgrammeEnded_)
        programmeCountdown_.showCountdownAndReportEnd(ui["actcountdown"], endTimeFrom(stateReply["actTimeCountDown"]),
                                                      {.timeFormat = DurationFormat::DaysAndTime}, onProgrammeEnd);
    claimCountdown_.showCountdownAndReportEnd(ui["rewcountdown"], endTimeFrom(stateReply["acceptTimeCountDown"]),
                                              {.timeFormat = DurationFormat::DaysAndTime}, onClaimsEnd);
    showFirstPageOfDay();
    pollBadgesFromNow();
}

// The player may have chosen another day before the reply arrives; then it is ignored.
void CarnivalPopup::refetch() {
    // The day is copied before the request, so that the reply can be compared with the day that is
    // shown when it arrives.
    const int day = carnival_.shownDayNumber();
    const auto then = [=, this](const Json& reply) {
        if (carnival_.shownDayNumber() != day) return;
        carnival_.loadDayAndSelectIt(reply);
        refresh();
        pollBadgesFromNow();
    };
    fetchUntilSuccessful(*this, request::carnivalDay, {{"dayIndex", day}, {"type", int(carnival_.kind)}}, then);
}

// Returns false for a day that has not begun, before anything is changed. If today is day 3, a tap
// on day 5 shows the toast, and day 3 stays selected in the model.
bool CarnivalPopup::selectDayIfOpen(int dayNumber) {
    if (dayNumber > carnival_.todayNumber()) {
        showToast(tr("@HintActivityPause"));
        return false;
    }
    carnival_.setShownDay(dayNumber);
    // The day is drawn at once from what the model already has, and the refetch then brings it up
    // to date.
    showFirstPageOfDay();
    refetch();
    return true;
}

// Rebuilds the page tabs for the shown day. It must run after each change of day, because
// pagesOfShownDay_ would otherwise still describe the day before.
void CarnivalPopup::showFirstPageOfDay() {
    pagesOfShownDay_ = carnival_.pagesOfDay(carnival_.shownDayNumber());
    List<Button*> buttons;
    for (int i = 0; i < maxPages; ++i) {
        auto& button = ui.get<Button>(fmt::format("page{}", i + 1));
        // Buttons without a page are hidden and left out of the tabs. With two pages, page1 and
        // page2 remain, and page3 and page4 disappear.
        button.setVisible(i < int(pagesOfShownDay_.size()));
        if (!button.isVisible()) continue;
        button.setTitle(tr(pagesOfShownDay_[std::size_t(i)].labelKey));
        buttons.push_back(&button);
    }
    pageTabs_.setButtons(buttons, [this](int page) {
        showPage(page);
        return true;
    });
    // The index may still belong to a day with more pages, so it goes back to 0, which also draws
    // the page.
    showPage(0);
}

void CarnivalPopup::showPage(int pageIndex) {
    // The index is set first, because refresh finds the page through shownPage().
    pageIndex_ = pageIndex;
    refresh();
    giftList_.scrollToGift(giftList_.firstClaimableIndexOrZero());
    // A list without a visible first row gives null here, for example on a sale page, and then no
    // button is named.
    if (Ui* row = giftList_.visibleRowUi(0)) nameForGuide("qitianle_page_lingqu_btn", (*row)["rewardBtn"]);
}

// Draws the shown page again from the model without fetching anything. It can be called after any
// change to the model, as long as the shown day has a page.
void CarnivalPopup::refresh() {
    const bool hasSale = shownPage().isSalePage();
    const List<Gift> gifts =
        hasSale ? List<Gift>()
                : carnival_.shownDayGifts(shownPage(), hasProgrammeEnded_, [this](int task) { goToTaskScreen(task); });
    // An empty list is shown only once the day is loaded. Until then it stays hidden, so that a
    // day whose gifts are still unknown does not look like one without gifts.
    ui.setVisible("listView", !hasSale && (!gifts.empty() || carnival_.isShownDayLoaded()));
    ui.setVisible("offerNode", hasSale);
    giftList_.setGifts(gifts);
    if (hasSale) showSale();
    refreshBadges();
}

void CarnivalPopup::refreshBadges() {
    for (int day = 1; day <= Carnival::dayCount; ++day) {
        Node& button = ui[fmt::format("day{}", day)];
        // The grey only tells the player that the day is closed. What keeps it closed is the check
        // in selectDayIfOpen.
        button.setGreyscale(day > carnival_.todayNumber());
        setBadge(button, carnival_.hasRewardOrSaleWaiting(day, hasProgrammeEnded_));
    }
    for (int i = 0; i < int(pagesOfShownDay_.size()); ++i)
        setBadge(ui[fmt::format("page{}", i + 1)],
                 carnival_.hasRewardOrSaleWaiting(pagesOfShownDay_[std::size_t(i)], hasProgrammeEnded_));
}

// The badges of all days are fetched in the background, and again each minute because a new day may begin.
void CarnivalPopup::pollBadgesFromNow() {
    const auto then = [this](const Json& reply) {
        carnival_.loadAllDaysForBadges(reply);
        refreshBadges();
        int waitingDayCount = 0;
        // Days after today do not count. Each waiting day adds 1, so rewards on days 1 and 3 give
        // 2.
        for (int day = 1; day <= carnival_.todayNumber(); ++day)
            waitingDayCount += carnival_.hasRewardOrSaleWaiting(day, hasProgrammeEnded_);
        // The carnival's own badge is only ever cleared here. A count above 0 leaves it as it was.
        if (waitingDayCount == 0) player().setBadgeCount(carnival_.badge(), 0);
    };
    // Without this, each claim, purchase or change of day would add one more poll beside those
    // already running.
    badgePolling_.cancelAll();
    poll(badgePolling_, badgePollSeconds, {request::carnivalBadges, {{"type", int(carnival_.kind)}}, {.then = then}},
         FirstPoll::Immediately);
}

// Claims a plain gift at once and asks the player first if the gift is a choice. Both ways end in
// claimChosen.
void CarnivalPopup::chooseAndClaim(const Gift& gift, ClaimOptions claimOptions) {
    const Json task = taskOf(gift.giftId);
    // Option 0 tells the server that nothing was chosen.
    if (!gift.isItemChoice) return claimChosen(gift, std::move(claimOptions), 0);
    // The type of the task decides between the texts for heroes and those for books. The kind of
    // carnival matters only for the book texts.
    const bool isHeroChoice = task["type"].toInt() == Carnival::LoginChoice,
               isFestival = carnival_.kind == CarnivalKind::Festival;
    List<std::string> descriptions;
    for (const Json& description : task["arr_description"]) descriptions.push_back(description.toString());
    // The popup counts items from 0, but 0 already means no choice, so the first item is sent as
    // option 1. The gift and the options are copied, because the choice is made after this method
    // has returned.
    open<ItemChoicePopup>({.title = tr(isHeroChoice ? "@SelectThisHero" : "@SelectThisBook"),
                           .text = tr(isHeroChoice ? "@LoginContinuePresent"
                                      : isFestival ? "@LoginContinuePresent2"
                                                   : "@LoginContinuePresent1") +
                                   "　" + tr(isHeroChoice ? "@HighestKinga" : "@HighestKinga1"),
                           .items = gift.items,
                           .descriptionOverrides = descriptions,
                           .onChosen = [=, this](int index) { claimChosen(gift, claimOptions, index + 1); }});
}

void CarnivalPopup::claimChosen(const Gift& gift, ClaimOptions claimOptions, int choiceNumberOrZero) {
    const Json task = taskOf(gift.giftId);
    claimOptions.rewardsTitle = tr("@RewardList");
    claimOptions.receivedItems = [](const Json& reply) { return itemStacksFrom(reply["probs"]); };
    // The gift is marked before the rewards appear, so that the list and the badges behind them no
    // longer offer it. The new poll then brings the server's view.
    claimOptions.onBeforeRewards = [this, id = gift.giftId](const Json&) {
        carnival_.markClaimed(id);
        refresh();
        pollBadgesFromNow();
    };
    // The server identifies the task by its achieve_id and type, not by the id of the table row
    // that giftId holds.
    claimGift(*this, request::claimCarnivalReward,
              {{"option", choiceNumberOrZero},
               {"dayIndex", carnival_.shownDayNumber()},
               {"id", task["achieve_id"]},
               {"missionType", task["type"]},
               {"type", int(carnival_.kind)}},
              std::move(claimOptions));
}

void CarnivalPopup::goToTaskScreen(int taskId) {
    const Json task = taskOf(taskId);
    // Types from Recharge upwards are handled by the recharge popup. It opens without setting
    // hasLeftForTask_, so this flag causes no refetch afterwards.
    if (task["type"].toInt() >= Carnival::Recharge) {
        open<RechargePopup>();
        return;
    }
    // onEnterActiveScene reads this flag when the player comes back, and then fetches the progress
    // of the day.
    hasLeftForTask_ = true;
    const Json mission = table("data_missiondefine_missiondefine").find(task["achieve_id"]);
    navigator().goToScreen(ScreenId(mission["navigation"].toInt()), mission["page"]);
}

void CarnivalPopup::showSale() {
    const Carnival::Offer offer = carnival_.shownDayOffer(shownPage());
    ui.setIcon("iconSprite", offer.itemStack, {.count = offer.itemStack.count});
    ui.setText("nameLabel", offer.itemStack.name(), offer.itemStack.color());
    ui.setText("describeLabel", offer.itemStack.description());
    ui.setText("price_old", std::to_string(offer.normalPriceGold));
    ui.setText("price_now", std::to_string(offer.salePriceGold));
    // The remaining stock is optional. As long as it is unknown, the label shows only the total.
    ui.setText("stockLabel", tr("@Buylimit", offer.totalStock) +
                                 (offer.remainingStockIfKnown ? tr("@LeftPlayers", *offer.remainingStockIfKnown) : ""));
    ui.setEnabled("buyBtn", !offer.isBought);
    ui.setText("buyBtn", tr(offer.isBought ? "@CarnivalBought" : "@BuyNow"));
}

void CarnivalPopup::confirmBuyingSale() {
    // The offer and the day are copied, because the player may switch to another day between the
    // question, the payment and the reply.
    const Carnival::Offer offer = carnival_.shownDayOffer(shownPage());
    const int day = carnival_.shownDayNumber();
    // Result 0 is a purchase. Any other value is shown as sold out and changes neither the items
    // nor the model.
    const auto hasBought = [](const Json& result) { return result["result"].toInt() == 0; };
    // This step adds the item to the player's possessions and does not use the popup. What the
    // popup shows is left to the next function.
    const auto updateModels = [=](const Json& reply) {
        if (hasBought(reply)) applyGains(itemStacksFrom(Json::array({reply["getItem"]})));
    };
    const auto then = [=, this](const Json& reply) {
        if (!hasBought(reply)) return showToast(errorText(soldOutText));
        // The task id belongs to the offer, so it is right on any day. The stock is stored for the
        // shown day, so it may only be set if that is still the day of the purchase.
        carnival_.markClaimed(offer.taskId);
        if (carnival_.shownDayNumber() == day) carnival_.setShownDayStock(reply["halfShopItemNum"].toLong());
        refresh();
        pollBadgesFromNow();
        showRewards(itemStacksFrom(Json::array({reply["getItem"]})), tr("@RewardList"));
    };
    const auto pay = [=, this] {
        // After a lost reply it is unknown whether the purchase went through, so the day is
        // fetched again.
        send(request::buyCarnivalGoods, {{"dayIndex", day}, {"type", int(carnival_.kind)}},
             {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }});
    };
    ::offerPurchase(*this, {.questionWithoutPrice =
                                tr("@CarnivalBuy", fmt::format("{}×{}", offer.itemStack.name(), offer.itemStack.count)),
                            .goldPrice = int(offer.salePriceGold),
                            .requirement = Requirement::none(),
                            .onAccepted = pay,
                            .onlyServerChecksFunds = true});
}

// Registers the same popup under two ids, which differ only in whether it starts on the sale page.
// Both fetch the state first, and the build function receives it as replies[0].
void registerCarnival(Navigator& navigator) {
    const auto fetch = [](const Json& kind) { return List<Request>{{request::carnivalState, {{"type", kind}}}}; };
    for (const bool startsWithSale : {false, true}) {
        const auto build = [startsWithSale](const Json& kind, const List<Json>& replies) {
            // A number outside the enum is moved to its nearest end, so -1 becomes kind 0, and one
            // above Festival becomes Festival.
            const auto carnivalKind = CarnivalKind(std::clamp(kind.toInt(), 0, int(CarnivalKind::Festival)));
            return std::make_unique<CarnivalPopup>(CarnivalPopup::Options{carnivalKind, replies[0], startsWithSale});
        };
        navigator.add(startsWithSale ? PopupId::CarnivalShop : PopupId::Carnival, {.requests = fetch, .build = build});
    }
}
