/*
 * Lists one gift per sign-in day of the month and handles claiming them. State flows one way: the
 * reply and the table are merged into days_ by load, and refresh draws the labels and the list
 * from it. The popup gets a copy of the day and does not change the page; its button calls claim
 * through a handler. When the claim succeeds, the page updates the one entry itself, while the
 * failure handler falls back on a refetch.
 */
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Gift/ClaimGift.h"
#include "net/requests/Activity.h"
#include "ui/ItemIcon.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

namespace {

struct SignDay {
    // Only a Claimable day offers the claim button; Ahead days can be opened to view the gift, and
    // Claimed days do not open at all.
    enum State { Ahead, Claimable, Claimed } state;
    // From the VIP level `doublingVipLevel` on, the day's gift is doubled; 0 means that it never is.
    int day, doublingVipLevel;
    ItemStack reward;
};

// Shows the gift of one day, with a button to claim it.
class SignDayPopup : public Popup {
public:
    struct Options {
        SignDay day;
        Handler onClaim;
    };
    // The binding below names the fields of SignDay by position, so a change to their order there
    // must be made here too.
    explicit SignDayPopup(const Options& options)
        : Popup({.layout = "activity/sign_box", .closeButtonNames = {"tag_close"}}) {
        const auto& [state, day, doublingVipLevel, reward] = options.day;
        ui.setText("dayLabel", tr("@AccumulateSignInRewards", day));
        ui.setIcon("itemIcon", reward);
        ui.setText("nameLabel", reward.name(), reward.color());
        ui.setText("countLabel", fmt::format("{}{}", tr("@Quantity"), reward.count));
        ui.setText("describeLabel", reward.description());
        ui.setText("vipLabel",
                   doublingVipLevel > 0 ? fmt::format("VIP{}{}", doublingVipLevel, tr("@UpgradeDoubleRewards")) : "");
        ui.setVisible("getRewardBtn", state == SignDay::Claimable);
        ui.setVisible("confirmBtn", state != SignDay::Claimable);
        onTap("confirmBtn", [this] { close(); });
        // The callback is taken by value, as the options passed in may be gone by the time the
        // button is tapped. The popup closes before the claim starts.
        onTap("getRewardBtn", [this, onClaim = options.onClaim] {
            close();
            notifyOpener(onClaim);
        });
    }
};

// The page has one gift for each day on which the player signs in this month. They can be claimed at any later time of
// the month.
class MonthSignInPage : public Page {
public:
    MonthSignInPage(Size size, const Json& reply) : Page(size, "activity/month_sign_in") {
        // The records are returned as a copy of days_ at each call, so after a change to days_ a
        // refresh of the list is needed to show it.
        list_.attachTo(ui["listView"], {.records = [this] { return days_; },
                                        .layout = "activity/sign_day",
                                        .fillRow = fillRow,
                                        .onRowTap = [this](const SignDay& day) { openDay(day); },
                                        .columnCount = 4,
                                        .gap = 8});
        load(reply);
        // This needs the days that load has just built. Being in the constructor, it runs once,
        // and a refetch does not move the list to another day.
        const auto firstClaimable = std::ranges::find(days_, SignDay::Claimable, &SignDay::state);
        if (firstClaimable != days_.end())
            list_.scrollToRow(int(firstClaimable - days_.begin()), ScrollMotion::Instant);
    }

    void refetch() override {
        fetchUntilSuccessful(*this, request::monthSignInState, {}, [this](const Json& reply) { load(reply); });
    }

private:
    void load(const Json& reply) {
        month_ = reply["month"].toInt();
        // load also runs after a refetch, so the old days are dropped first; otherwise they would
        // appear twice.
        days_.clear();
        for (const Json& row : table("data_yueqian_yueqian").rows()) {
            if (row["month"].toInt() != month_) continue;
            const int day = row["time"].toInt();
            // A day in hasGet is Claimed even though it is also within dayCnt, hence the order.
            // For dayCnt 3 and hasGet with 2, day 1 is Claimable, day 2 Claimed, day 3 Claimable
            // and day 4 Ahead. A skipped gift thus stays claimable.
            days_.push_back({.state = reply["hasGet"].containsNumber(day) ? SignDay::Claimed
                                      : day <= reply["dayCnt"].toInt()    ? SignDay::Claimable
                                                                          : SignDay::Ahead,
                             .day = day,
                             .doublingVipLevel = row["vip"].toInt(),
                             .reward = itemStacksInRow(row, {"type", "itemid", "num"}).at(0)});
        }
        refresh();
    }

    void refresh() {
        ui.setText("cur_month_lbl", std::to_string(month_));
        // The total is recounted from the states, so it rises as soon as a claim marks its day.
        ui.setText("total_day_lbl", std::to_string(std::ranges::count(days_, SignDay::Claimed, &SignDay::state)));
        list_.refresh();
    }

    // Both outcomes of each condition set the visibility, so the look of a row depends on its day
    // alone and not on what it showed before.
    static void fillRow(Ui& row, const SignDay& day) {
        row.setIcon("iconSprite", day.reward, {.count = day.reward.count});
        row.setText("dayLabel", tr("@DayNo", day.day));
        row.setVisible("vipSprite", day.doublingVipLevel > 0);
        if (day.doublingVipLevel > 0)
            row.setPicture("vipSprite", fmt::format("ribbon/corner?text=16&label=V{}", day.doublingVipLevel));
        row.setVisible("highlight", day.state == SignDay::Claimable);
        row.setVisible("takenSprite", day.state == SignDay::Claimed);
    }

    void openDay(const SignDay& day) {
        if (day.state == SignDay::Claimed) return;
        // The current month is captured along with the day, so the claim names the month the
        // player was looking at even if a refetch changes month_ meanwhile.
        findOrOpen<SignDayPopup>({.day = day, .onClaim = [this, day, month = month_] { claim(month, day); }});
    }

    // The month is a parameter because a new one may begin while the popup is open.
    void claim(int month, const SignDay& day) {
        List<ItemStack> rewards{day.reward};
        // The gift is listed twice if the player's VIP level is high enough: for doublingVipLevel
        // 2 and a player at VIP 2, a stack of 10 becomes two stacks of 10. The level is read at
        // the time of the claim, and the request does not carry the doubling.
        if (day.doublingVipLevel > 0 && player().vipLevel() >= day.doublingVipLevel) rewards.push_back(day.reward);
        const auto markClaimed = [this, dayNumber = day.day](const Json&) {
            // The entry is found by day number and not by a saved position, because days_ may have
            // been filled anew before the reply arrives.
            std::ranges::find(days_, dayNumber, &SignDay::day)->state = SignDay::Claimed;
            refresh();
        };
        claimGift(*this, request::claimMonthGift, {{"month", month}, {"day", day.day}},
                  {.items = std::move(rewards),
                   .onBeforeRewards = markClaimed,
                   .refetchAfterFailure = [this] { refetch(); },
                   .rewardsTitle = tr("@huodejl")});
    }

    int month_ = 0;
    List<SignDay> days_;
    RowList<SignDay> list_;
};

const HubPageRegistrar monthSignIn{
    HubPageId::MonthSignIn, {.requests = {{request::monthSignInState}}, .build = pageBuilder<MonthSignInPage>()}};

}  // namespace
