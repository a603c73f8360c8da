/*
 * Lets the player choose, set and cancel the time at which guild activities open by themselves.
 * The constructor attaches the list to all_ and fetches the records; a tap in a row then either
 * changes the local choice through TimeBox or sends a request through ask. The reply to such a
 * request is a single record, which take puts in place of the old one. The list is given a copy of
 * all_, so rows_.refresh() has to follow every change to it.
 */
#include "game/Guild/OpeningTimes.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Guild.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

// The minute limit is 50 and not 59 because TimeBox moves minutes by ten. The two long numbers are
// keys for errorText.
constexpr int lastHour = 23, lastMinute = 50, noLaterHour = 2900102, noLaterMinute = 2900103;
enum Kind { Feast = 1, Dragon };
enum { NotBegun = 1, SetUp = 1 };

std::string clock(int hour, int minute) {
    return fmt::format("{:02}:{:02}", hour, minute);
}

std::string today(const Value& told) {
    const bool begun = told["activityStatus"].toInt() != NotBegun;
    switch (told["activityTypeId"].toInt()) {
        case Feast:
            return tr(begun ? "@contentshaokaoisover" : "@contentshaokaonotbegin");
        case Dragon:
            return tr(begun ? "@contentqinglongisover" : "@contentqinglongnotbegin");
        // An activity of another type gets an empty label.
        default:
            return "";
    }
}

}  // namespace

OpeningTimes::OpeningTimes(const Options&) : Popup({.layout = "guild/opening_times"}) {
    rows_.open(ui["listView"], {.rows = [this] { return all_; },
                                .layout = "guild/opening_row",
                                .bind = [this](Ui& row, const Opening& one) { bind(row, one); },
                                .touch = {{"hourBtn", [this](const Opening& one) { choose(one, false); }},
                                          {"minuteBtn", [this](const Opening& one) { choose(one, true); }},
                                          {"setBtn", [this](const Opening& one) { set(one); }},
                                          {"cancelTimeBtn", [this](const Opening& one) {
                                               // Cancelling is sent at once, while setting asks the
                                               // player first.
                                               ask(request::cancelOpeningTime, {{"id", one.told["activityId"]}});
                                           }}}});
    fetch(*this, request::openingTimes, {}, [this](const Value& reply) {
        for (const Value& told : reply) all_.push_back(readFrom(told));
        rows_.refresh();
    });
}

OpeningTimes::Opening OpeningTimes::readFrom(const Value& told) {
    // autoTime counts minutes from midnight: 1230 becomes 20 and 30. A negative value means no
    // time and is raised to 0, so the choice starts at 00:00.
    const int time = std::max(0, told["autoTime"].toInt(-1));
    return {told, time / 60, time % 60};
}

void OpeningTimes::bind(Ui& row, const Opening& one) const {
    // Taken from the record again, since one.hour and one.minute hold the choice and cannot tell
    // "no time" from midnight.
    const int time = one.told["autoTime"].toInt(-1);
    const bool set = one.told["setUp"].toInt() == SetUp, begun = one.told["activityStatus"].toInt() != NotBegun;
    const std::string name = one.told["name"].toString();
    row.text("nameLabel", name);
    row.text("stateLabel", time < 0 ? tr("@contentcancelAuto") : clock(time / 60, time % 60),
             palette(time < 0 ? "bad" : "good"));
    row.text("autoLabel", tr("@contentAutoqinglong", name));
    row.text("timeLabel", tr("@contentqinglongtime", name));
    row.text("todayLabel", today(one.told), palette(begun ? "good" : "bad"));
    row.text("hourBtn", fmt::format("{:02}", one.hour));
    row.text("minuteBtn", fmt::format("{:02}", one.minute));
    // A time that is set must be cancelled before another one can be set.
    row.enable("setBtn", !set);
    row.enable("cancelTimeBtn", set && time >= 0);
}

void OpeningTimes::choose(const Opening& one, bool minutes) {
    // Looks the entry up by its type when the box answers, because `one` is a reference that need
    // not be valid by then. Only the chosen part is written; the other keeps its value.
    const auto done = [=, this, id = one.told["activityTypeId"].toInt()](int value) {
        for (Opening& other : all_)
            if (other.told["activityTypeId"].toInt() == id) (minutes ? other.minute : other.hour) = value;
        rows_.refresh();
    };
    open<TimeBox>({.minutes = minutes, .now = minutes ? one.minute : one.hour, .done = done});
}

void OpeningTimes::set(const Opening& one) {
    // Holds a copy of `one`, so the time sent is the one named in the question. For 20:30 that is
    // 20 * 60 + 30 = 1230.
    const auto confirmed = [=, this] {
        ask(request::setOpeningTime, {{"id", one.told["activityId"]}, {"time", one.hour * 60 + one.minute}});
    };
    open<Ask>({.text = {{tr("@contentautosettingconfirm1") + "\n"},
                        {tr("@contentautosettingconfirm2", clock(one.hour, one.minute)) + "\n", palette("good")},
                        {tr("@contentautosettingconfirm3"), palette("bad")}},
               .yes = confirmed});
}

void OpeningTimes::ask(const Request& request, List<Value::Entry> values) {
    send(request, std::move(values), {.then = [this](const Value& reply) { take(reply); }});
}

void OpeningTimes::take(const Value& told) {
    // Requests carry activityId, but entries are matched by activityTypeId. readFrom also replaces
    // the choice, which is 00:00 again if the reply has no time.
    for (Opening& one : all_)
        if (one.told["activityTypeId"].toInt() == told["activityTypeId"].toInt()) one = readFrom(told);
    rows_.refresh();
}

TimeBox::TimeBox(const Options& options)
    : Popup({.layout = "guild/time", .closers = {"closeBtn", "cancelBtn"}, .closesOnShade = false}),
      most_(options.minutes ? lastMinute : lastHour),
      tooMuch_(options.minutes ? noLaterMinute : noLaterHour),
      value_(options.now) {
    ui.text("titleLabel", tr(options.minutes ? "@contentautosettingmin" : "@contentautosettinghour"));
    // The spelled-out std::pair gives the braced entries their type.
    for (const auto& [button, by] : {std::pair("moreBtn", 1), {"moreTenBtn", 10}, {"lessBtn", -1}, {"lessTenBtn", -10}})
        onTap(button, [this, by] { step(by); });
    ui.show("moreBtn", !options.minutes);
    ui.show("lessBtn", !options.minutes);
    onTap("confirmBtn", [this, done = options.done] {
        tell(done, value_);
        close();
    });
    // Brings the first value into range and shows it. A step of 0 cannot raise the toast.
    step(0);
}

void TimeBox::step(int by) {
    // The toast comes only when the value already stands at the limit. From hour 20, ten more make
    // 30, which is cut to 23 without a word; the next tap upwards is refused.
    if (by > 0 && value_ == most_) return toast(errorText(tooMuch_));
    value_ = std::clamp(value_ + by, 0, most_);
    ui.text("valueLabel", fmt::format("{:02}", value_));
}
