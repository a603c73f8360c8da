/*
 * Shows the gifts of the current month's sign-in days as a grid and lets the player take those
 * already earned. load builds days_ from the server's reply and the table, and the grid reads its
 * records from days_ whenever it asks for them. A tap on a day opens a box, whose button leads
 * back to take in the page. After a successful claim the day is marked in days_ and the page is
 * redrawn from there, without a new fetch.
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

// The box takes this struct apart by position, so the order of the fields must match the names
// listed there. Exchanging day and vip would still compile, as both are int.
struct SignDay {
    // Ahead is a day the player has not signed in for yet, Waiting one whose gift can be taken.
    enum State { Ahead, Waiting, Taken } state;
    // From the VIP level `vip` on, the day's gift is doubled; 0 means that it never is.
    int day, vip;
    ItemStack thing;
};

// Shows the gift of one day, with a button to take it.
class SignDayBox : public Popup {
public:
    struct Options {
        SignDay day;
        Handler take;
    };
    explicit SignDayBox(const Options& options)
        : Popup({.layout = "activity/sign_box", .closeButtonNames = {"tag_close"}}) {
        const auto& [state, day, vip, thing] = options.day;
        ui.setText("dayLabel", tr("@AccumulateSignInRewards", day));
        ui.setIcon("itemIcon", thing);
        ui.setText("nameLabel", thing.name(), thing.color());
        ui.setText("countLabel", fmt::format("{}{}", tr("@Quantity"), thing.count));
        ui.setText("describeLabel", thing.description());
        ui.setText("vipLabel", vip > 0 ? fmt::format("VIP{}{}", vip, tr("@UpgradeDoubleRewards")) : "");
        // Just one of the two buttons is visible. For a day still ahead it is confirmBtn, which
        // only closes the box, so the gift can be looked at but not taken.
        ui.setVisible("getRewardBtn", state == SignDay::Waiting);
        ui.setVisible("confirmBtn", state != SignDay::Waiting);
        onTap("confirmBtn", [this] { close(); });
        // The handler is copied because options is a reference that need not outlive the
        // constructor.
        onTap("getRewardBtn", [this, take = options.take] {
            close();
            notifyOpener(take);
        });
    }
};

// The page has one gift for each day on which the player signs in this month. They can be taken at any later time of
// the month.
class MonthSignIn : public Page {
public:
    MonthSignIn(Size size, const Json& reply) : Page(size, "activity/month_sign_in") {
        list_.attachTo(ui["listView"], {.records = [this] { return days_; },
                                        .layout = "activity/sign_day",
                                        .fillRow = bind,
                                        .onRowTap = [this](const SignDay& day) { look(day); },
                                        .columnCount = 4,
                                        .gap = 8});
        load(reply);
        // The page opens at the earliest gift that can be taken; if there is none, the list stays
        // where it is. Later loads do not scroll.
        const auto first = std::ranges::find(days_, SignDay::Waiting, &SignDay::state);
        if (first != days_.end()) list_.scrollToRow(int(first - days_.begin()), false);
    }

    void refetch() override {
        fetchWithRetries(*this, request::monthSignIn, {}, [this](const Json& reply) { load(reply); });
    }

private:
    void load(const Json& reply) {
        // The month comes from the server and not from the device's clock, and it selects the rows
        // of the table below.
        month_ = reply["month"].toInt();
        days_.clear();
        for (const Json& row : table("data_yueqian_yueqian").rows()) {
            if (row["month"].toInt() != month_) continue;
            const int day = row["time"].toInt();
            // Taken is tested first, since a taken day also lies within dayCnt. With dayCnt 5 and
            // hasGet holding 1 and 2, days 1 and 2 are Taken, 3 to 5 Waiting and 6 onwards Ahead.
            days_.push_back({.state = reply["hasGet"].containsNumber(day) ? SignDay::Taken
                                      : day <= reply["dayCnt"].toInt()    ? SignDay::Waiting
                                                                          : SignDay::Ahead,
                             .day = day,
                             .vip = row["vip"].toInt(),
                             .thing = itemStacksInRow(row, {"type", "itemid", "num"}).at(0)});
        }
        refresh();
    }

    void refresh() {
        ui.setText("cur_month_lbl", std::to_string(month_));
        // This counts the gifts taken, not the days signed in: with 5 days signed in and 2 gifts
        // taken it shows 2.
        ui.setText("total_day_lbl", std::to_string(std::ranges::count(days_, SignDay::Taken, &SignDay::state)));
        list_.refresh();
    }

    static void bind(Ui& row, const SignDay& day) {
        row.setIcon("iconSprite", day.thing, {.count = day.thing.count});
        row.setText("dayLabel", tr("@DayNo", day.day));
        row.setVisible("vipSprite", day.vip > 0);
        if (day.vip > 0) row.setPicture("vipSprite", fmt::format("ribbon/corner?text=16&label=V{}", day.vip));
        row.setVisible("highlight", day.state == SignDay::Waiting);
        row.setVisible("takenSprite", day.state == SignDay::Taken);
    }

    void look(const SignDay& day) {
        if (day.state == SignDay::Taken) return;
        // The day and the month are copied into the handler, because a load while the box is open
        // rebuilds days_ and would leave a reference to its element dangling.
        openOnce<SignDayBox>({.day = day, .take = [this, day, month = month_] { take(month, day); }});
    }

    // The month is a parameter because a new one may begin while the popup is open.
    void take(int month, const SignDay& day) {
        List<ItemStack> things{day.thing};
        // Doubling adds a second equal stack. With vip 3, a player of VIP level 4 gets two stacks
        // and one of level 2 gets one. Without the test for 0, days that are never doubled would
        // be doubled for everyone.
        if (day.vip > 0 && player().vipLevel() >= day.vip) things.push_back(day.thing);
        const auto show = [this, number = day.day](const Json&) {
            // The day is looked up by its number, since load may have rebuilt the list while the
            // claim was under way.
            std::ranges::find(days_, number, &SignDay::day)->state = SignDay::Taken;
            refresh();
        };
        claimGift(*this, request::takeMonthGift, {{"month", month}, {"day", day.day}},
                  {.items = std::move(things),
                   .onBeforeRewards = show,
                   .refetch = [this] { refetch(); },
                   .rewardsTitle = tr("@huodejl")});
    }

    int month_ = 0;
    List<SignDay> days_;
    RowList<SignDay> list_;
};

const HubPageRegistration monthSignIn{HubPageId::MonthSignIn,
                                      {.requests = {{request::monthSignIn}}, .build = pageBuilder<MonthSignIn>()}};

}  // namespace
