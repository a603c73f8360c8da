#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/ActivityPages.h"
#include "game/Gift/Claim.h"
#include "net/requests/Activity.h"
#include "ui/ItemIcon.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

namespace {

struct SignDay {
    enum State { Ahead, Waiting, Taken } state;
    int day, vip;  // from this VIP level on it brings everything twice; 0: it never does
    Reward thing;
};

// What a day brings, and the button that takes it.
class SignDayBox : public Popup {
public:
    struct Options {
        SignDay day;
        Handler take;
    };
    explicit SignDayBox(const Options& options) : Popup({.layout = "activity/sign_box", .closers = {"tag_close"}}) {
        const auto& [state, day, vip, thing] = options.day;
        ui.text("dayLabel", tr("@AccumulateSignInRewards", day));
        ui.icon("itemIcon", thing);
        ui.text("nameLabel", thing.name(), thing.color());
        ui.text("countLabel", fmt::format("{}{}", tr("@Quantity"), thing.count));
        ui.text("describeLabel", thing.describe());
        ui.text("vipLabel", vip > 0 ? fmt::format("VIP{}{}", vip, tr("@UpgradeDoubleRewards")) : "");
        ui.show("getRewardBtn", state == SignDay::Waiting);
        ui.show("confirmBtn", state != SignDay::Waiting);
        onTap("confirmBtn", [this] { close(); });
        onTap("getRewardBtn", [this, take = options.take] {
            close();
            tell(take);
        });
    }
};

// A gift for each day of the month. They are taken one after the other, whenever the player likes.
class MonthSignIn : public Page {
public:
    MonthSignIn(Size size, const Value& reply) : Page(size, "activity/month_sign_in") {
        list_.open(ui["listView"], {.rows = [this] { return days_; },
                                    .layout = "activity/sign_day",
                                    .bind = bind,
                                    .tap = [this](const SignDay& day) { look(day); },
                                    .columns = 4,
                                    .gap = 8});
        load(reply);
        const auto first = std::ranges::find(days_, SignDay::Waiting, &SignDay::state);
        if (first != days_.end()) list_.show(int(first - days_.begin()), false);
    }

    void renew() override {
        fetch(*this, request::monthSignIn, {}, [this](const Value& reply) { load(reply); });
    }

private:
    void load(const Value& reply) {
        month_ = reply["month"].toInt();
        days_.clear();
        for (const Value& row : table("data_yueqian_yueqian").rows()) {
            if (row["month"].toInt() != month_) continue;
            const int day = row["time"].toInt();
            days_.push_back({.state = reply["hasGet"].holds(day)       ? SignDay::Taken
                                      : day <= reply["dayCnt"].toInt() ? SignDay::Waiting
                                                                       : SignDay::Ahead,
                             .day = day,
                             .vip = row["vip"].toInt(),
                             .thing = rewardsOf(row, {"type", "itemid", "num"}).at(0)});
        }
        refresh();
    }

    void refresh() {
        ui.text("cur_month_lbl", std::to_string(month_));
        ui.text("total_day_lbl", std::to_string(std::ranges::count(days_, SignDay::Taken, &SignDay::state)));
        list_.refresh();
    }

    static void bind(Ui& row, const SignDay& day) {
        row.icon("iconSprite", day.thing, {.count = day.thing.count});
        row.text("dayLabel", tr("@DayNo", day.day));
        row.show("vipSprite", day.vip > 0);
        if (day.vip > 0) row.picture("vipSprite", fmt::format("ribbon/corner?text=16&label=V{}", day.vip));
        row.show("highlight", day.state == SignDay::Waiting);
        row.show("takenSprite", day.state == SignDay::Taken);
    }

    void look(const SignDay& day) {
        if (day.state == SignDay::Taken) return;
        openOnce<SignDayBox>({.day = day, .take = [this, day, month = month_] { take(month, day); }});
    }

    // A month may end while the box is open.
    void take(int month, const SignDay& day) {
        List<Reward> things{day.thing};
        if (day.vip > 0 && player().vip() >= day.vip) things.push_back(day.thing);
        const auto show = [this, number = day.day](const Value&) {
            std::ranges::find(days_, number, &SignDay::day)->state = SignDay::Taken;
            refresh();
        };
        claim(*this, request::takeMonthGift, {{"month", month}, {"day", day.day}},
              {.things = std::move(things), .show = show, .doubtful = [this] { renew(); }, .title = tr("@huodejl")});
    }

    int month_ = 0;
    List<SignDay> days_;
    RowList<SignDay> list_;
};

const ActivityPage monthSignIn{nbActivityShowType::Yueqian,
                               {.fetch = {{request::monthSignIn}}, .build = makePage<MonthSignIn>()}};

}  // namespace
