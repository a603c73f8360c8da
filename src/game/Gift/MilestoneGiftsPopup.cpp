/*
 * Runs sign-in, opening and level gifts through one popup class, driven by the rows of a table.
 * registerMilestoneGifts adds a fetch and a builder for each row. The first reply reaches the
 * constructor and later ones come through refetch, but both pass through loadAndShow, where the
 * row's readGifts makes the gifts. A claim runs from the list through the popup's claim method,
 * which adds the full-bags report and the badge update, to claimGift.
 */
#include "game/Gift/MilestoneGiftsPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/PopupSize.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"

struct MilestoneGiftKind {
    PopupId popupId;
    const char* titleKey;
    const RequestType &listRequest, &claimRequest;
    // The name of the step in `claimRequest`.
    const char* stepKey;
    // Its count is lowered when a gift of this kind is claimed.
    Badge badge;
    // The key is empty if the server does not report full bags.
    const char* fullBagsKey;
    // The claim key names the button of the row that is shown first, not of every row.
    const char *closeGuideKey, *claimGuideKey;
    List<Gift> (*readGifts)(const Json& reply);
};

namespace {

constexpr std::size_t maxItemCount = 4;

List<Gift> readSignInGifts(const Json& reply) {
    const int today = reply["1"].toInt(), days = int(reply["4"].listSize());
    List<Gift> gifts;
    for (const Json& row : reply["4"]) {
        // The day is the position of the row, not a field in it, so a skipped row would shift all
        // later days.
        const int day = int(gifts.size()) + 1;
        // Days before today count as claimed whatever the reply says; field "3" decides only about
        // today. If today is 3 and "3" is false, days 1 and 2 are claimed, day 3 is claimable and
        // day 4 is not reached.
        const bool isClaimed = day < today || reply["3"].toBool();
        // The last row has a title of its own with a number one lower: of seven rows, the seventh
        // shows 6, while the sixth shows its own day, 6, in the other wording.
        Gift gift{.state = day > today ? Gift::NotReached
                           : isClaimed ? Gift::Claimed
                                       : Gift::Claimable,
                  .giftId = day,
                  .title = day < days ? fmt::format("{}{}{}", tr("@CheckInNo"), day, tr("@Day"))
                                      : fmt::format("{}{}{}", tr("@CheckIn"), day - 1, tr("@CheckInDays")),
                  .items = itemStacksFrom(row["item"])};
        // The third of five or more items is not part of the gift.
        if (gift.items.size() > maxItemCount) gift.items.erase(gift.items.begin() + 2);
        gifts.push_back(std::move(gift));
    }
    return gifts;
}

// The step also serves as the gift id, which is later sent under the stepKey of the kind. A step
// equal to the current one is reached: at 5, step 5 is claimable unless it is among the claimed
// steps, and step 6 is not reached.
Gift giftForStep(const Json& row, int step, int currentStep, const Json& claimedSteps) {
    return {.state = step > currentStep                  ? Gift::NotReached
                     : claimedSteps.containsNumber(step) ? Gift::Claimed
                                                         : Gift::Claimable,
            .giftId = step,
            .items = itemStacksFrom(row["item"])};
}

bool isBestItem(const ItemStack& item) {
    return item.quality() == 5 && (item.kind == ItemKind::Hero || item.kind == ItemKind::Equipment);
}

List<Gift> readOpeningGifts(const Json& reply) {
    List<Gift> gifts;
    for (const Json& row : reply["3"]) {
        gifts.push_back(giftForStep(row, row["day"].toInt(), reply["1"].toInt(), reply["2"]));
        gifts.back().title = fmt::format("{}{}{}", tr("@DI"), gifts.back().giftId, tr("@Day"));
        gifts.back().isHighlighted = isBestItem;
    }
    return gifts;
}

List<Gift> readLevelGifts(const Json& reply) {
    List<Gift> gifts;
    for (const Json& row : reply["3"]) {
        // The level comes from the local player, not from the reply. Field "1" holds the claimed
        // steps here, whereas for opening gifts it holds the current day.
        gifts.push_back(giftForStep(row, row["level"].toInt(), player().level(), reply["1"]));
        gifts.back().title = tr("@BetRewardReceive", gifts.back().giftId);
    }
    return gifts;
}

using enum PopupId;

// The popups and the registered callbacks keep references to these rows, so the table must live as
// long as they do.
const MilestoneGiftKind kinds[] = {
    {DailySignIn, "@CheckInReward", request::dailySignInState, request::claimDailyGift, "day", Badge::SignIn, "5",
     "qiandao_page_close_btn", "qiandao_page_lingqu_btn", readSignInGifts},
    {OpeningGifts, "@NewServerReward", request::openingGifts, request::claimOpeningGift, "day", Badge::OpeningGift, "",
     "kaifulibao_page_close_btn", "kaifulibao_page_lingqu_btn", readOpeningGifts},
    {LevelGifts, "@LevelReward", request::levelGifts, request::claimLevelGift, "lv", Badge::LevelGift, "4",
     "dengjilibao_page_close_btn", "kaifulibao_page_lingqu_btn", readLevelGifts},
};

// Returns the first claimable gift, or else the next one. Sign-in gifts start at the current day.
int firstShownIndex(const List<Gift>& gifts, bool startsAtToday) {
    const auto notReached = std::ranges::find(gifts, Gift::NotReached, &Gift::state);
    // Today is the row before the first one not reached: if that has index 3, the result is 2. If
    // all are reached, the search ends behind the list and the last row is chosen. An empty list
    // would give -1, which becomes 0.
    if (startsAtToday) return std::max(0, int(notReached - gifts.begin()) - 1);
    auto first = gifts.end();
    // The lowest id wins, not the first position, so the rows need not be sorted. If ids 20 and 10
    // are claimable at indices 0 and 1, the result is 1.
    for (auto gift = gifts.begin(); gift != gifts.end(); ++gift)
        if (gift->state == Gift::Claimable && (first == gifts.end() || gift->giftId < first->giftId)) first = gift;
    if (first == gifts.end()) first = notReached;
    return first == gifts.end() ? 0 : int(first - gifts.begin());
}

}  // namespace

MilestoneGiftsPopup::MilestoneGiftsPopup(const MilestoneGiftKind& kind, const Json& reply)
    : Popup({.layout = "gift/steps", .panelSize = {0, tallPopupHeight()}, .closeButtonNames = {"tag_close"}}),
      kind_(kind) {
    ui.setText("titleLabel", tr(kind_.titleKey));
    giftList_.attachTo(
        ui["listView"],
        {.sendClaim = [this](const Gift& gift, ClaimOptions claimOptions) { claim(gift, std::move(claimOptions)); },
         .refetch = [this] { refetch(); }});
    loadAndShow(reply);
    // The gifts must be loaded before the index can be computed, and the list must be scrolled
    // before the row's Ui is looked up, because only a visible row has one.
    const int first = firstShownIndex(giftList_.gifts(), kind_.popupId == DailySignIn);
    giftList_.scrollToGift(first);
    if (Ui* row = giftList_.visibleRowUi(first)) nameForGuide(kind_.claimGuideKey, (*row)["rewardBtn"]);
    nameForGuide(kind_.closeGuideKey, "tag_close");
}

void MilestoneGiftsPopup::refetch() {
    fetchUntilSuccessful(*this, kind_.listRequest, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void MilestoneGiftsPopup::loadAndShow(const Json& reply) {
    if (*kind_.fullBagsKey) fullBags_.load(reply[kind_.fullBagsKey], reply["2"]);
    giftList_.setGifts(kind_.readGifts(reply));
}

void MilestoneGiftsPopup::claim(const Gift& gift, ClaimOptions options) {
    // Gifts that are not reached count as unclaimed too. With 10 claimed, 20 claimable and 30 not
    // reached, claiming 20 does not count as the last gift.
    const auto isOtherUnclaimed = [id = gift.giftId](const Gift& other) {
        return other.giftId != id && other.state != Gift::Claimed;
    };
    const bool isLastGift = std::ranges::none_of(giftList_.gifts(), isOtherUnclaimed);
    options.reportedFullBags = fullBags_;
    // The values are copied when the claim is sent, so the handler needs nothing from the popup,
    // and a list that is reloaded meanwhile cannot change the result. Three claimable gifts leave
    // a badge count of 2.
    options.updateModels = [badge = kind_.badge, isLastGift, claimableCount = giftList_.claimableCount()](const Json&) {
        player().setBadgeCount(badge, claimableCount - 1);
        if (badge == Badge::LevelGift && isLastGift) player().clearBadgeAndOffer(badge);
    };
    claimGift(*this, kind_.claimRequest, {{kind_.stepKey, gift.giftId}}, std::move(options));
}

void registerMilestoneGifts(Navigator& navigator) {
    for (const MilestoneGiftKind& kind : kinds) {
        // The reference is to the table row, not to the loop variable, so it stays valid after the
        // loop.
        const auto fetch = [&kind](const Json&) {
            Request request{kind.listRequest};
            if (kind.popupId == LevelGifts)
                request.handlers.onFailure = [](const RequestError& error) {
                    showRequestError(error, tr("@wangluoyc"));
                };
            return List<Request>{std::move(request)};
        };
        const auto build = [&kind](const Json&, const List<Json>& replies) {
            return std::make_unique<MilestoneGiftsPopup>(kind, replies[0]);
        };
        navigator.add(kind.popupId, {.requests = fetch, .build = build});
    }
}
