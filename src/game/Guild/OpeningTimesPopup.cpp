/*
 * Edits the opening times of guild activities in a list whose rows hold the server's record next
 * to the player's choice. Records arrive as a list from the first request and singly in the
 * replies to setting and cancelling; both ways pass through openingFrom, so a choice starts out
 * from the server's time. Picking an hour or a minute changes openings_ alone, and the server
 * learns of it when the question in saveOpening is confirmed. TimePickerPopup knows nothing of
 * activities and hands back a plain number.
 */
#include "game/Guild/OpeningTimesPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "net/requests/Guild.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

constexpr int lastHour = 23, lastMinute = 50, noLaterHour = 2900102, noLaterMinute = 2900103;
enum Kind { Feast = 1, Dragon };
// The two names share the value 1 but belong to different fields: NotBegun to activityStatus,
// SetUp to setUp.
enum { NotBegun = 1, SetUp = 1 };

std::string clock(int hour, int minute) {
    // Both parts are padded to two digits, so 7 and 5 give 07:05.
    return fmt::format("{:02}:{:02}", hour, minute);
}

std::string today(const Json& told) {
    // Every status other than 1 counts as begun.
    const bool begun = told["activityStatus"].toInt() != NotBegun;
    switch (told["activityTypeId"].toInt()) {
        case Feast:
            return tr(begun ? "@contentshaokaoisover" : "@contentshaokaonotbegin");
        case Dragon:
            return tr(begun ? "@contentqinglongisover" : "@contentqinglongnotbegin");
        default:
            return "";
    }
}

}  // namespace

OpeningTimesPopup::OpeningTimesPopup(const Options&) : Popup({.layout = "guild/opening_times"}) {
    // The list is attached while openings_ is still empty; the reply below fills it and refreshes
    // the rows.
    rows_.attachTo(ui["listView"],
                   {.records = [this] { return openings_; },
                    .layout = "guild/opening_row",
                    .fillRow = [this](Ui& row, const Opening& one) { fillRow(row, one); },
                    .onPartTap = {{"hourBtn", [this](const Opening& one) { openTimePicker(one, false); }},
                                  {"minuteBtn", [this](const Opening& one) { openTimePicker(one, true); }},
                                  {"setBtn", [this](const Opening& one) { saveOpening(one); }},
                                  {"cancelTimeBtn", [this](const Opening& one) {
                                       sendRequest(request::cancelGuildOpeningTime, {{"id", one.record["activityId"]}});
                                   }}}});
    fetchWithRetries(*this, request::guildOpeningTimes, {}, [this](const Json& reply) {
        for (const Json& told : reply) openings_.push_back(openingFrom(told));
        rows_.refresh();
    });
}

OpeningTimesPopup::Opening OpeningTimesPopup::openingFrom(const Json& record) {
    // Raised to 0 before the split, because -1 / 60 and -1 % 60 would give hour 0 and minute -1. A
    // time of 1290 gives 21 and 30.
    const int time = std::max(0, record["autoTime"].toInt(-1));
    return {record, time / 60, time % 60};
}

void OpeningTimesPopup::fillRow(Ui& row, const Opening& opening) const {
    const int time = opening.record["autoTime"].toInt(-1);
    const bool set = opening.record["setUp"].toInt() == SetUp,
               begun = opening.record["activityStatus"].toInt() != NotBegun;
    const std::string name = opening.record["name"].toString();
    row.setText("nameLabel", name);
    // Shows the time the server has, while hourBtn and minuteBtn show the choice. The two may
    // differ until the choice is saved.
    row.setText("stateLabel", time < 0 ? tr("@contentcancelAuto") : clock(time / 60, time % 60),
                paletteColor(time < 0 ? "bad" : "good"));
    row.setText("autoLabel", tr("@contentAutoqinglong", name));
    row.setText("timeLabel", tr("@contentqinglongtime", name));
    row.setText("todayLabel", today(opening.record), paletteColor(begun ? "good" : "bad"));
    row.setText("hourBtn", fmt::format("{:02}", opening.hour));
    row.setText("minuteBtn", fmt::format("{:02}", opening.minute));
    row.setEnabled("setBtn", !set);
    // Needs the mark and a time: with setUp 1 and autoTime -1 the button stays disabled.
    row.setEnabled("cancelTimeBtn", set && time >= 0);
}

void OpeningTimesPopup::openTimePicker(const Opening& opening, bool picksMinutes) {
    // The picker answers later, when the entry may have been replaced by a reply. So the callback
    // keeps the type id and searches openings_ anew instead of holding on to `opening`.
    const auto done = [=, this, id = opening.record["activityTypeId"].toInt()](int value) {
        for (Opening& other : openings_)
            if (other.record["activityTypeId"].toInt() == id) (picksMinutes ? other.minute : other.hour) = value;
        rows_.refresh();
    };
    open<TimePickerPopup>({.picksMinutes = picksMinutes,
                           .initialValue = picksMinutes ? opening.minute : opening.hour,
                           .onConfirm = done});
}

void OpeningTimesPopup::saveOpening(const Opening& opening) {
    // `opening` is captured by value, so a later change to openings_ cannot alter what is sent.
    // The server expects one number: 21:30 becomes 21 * 60 + 30 = 1290.
    const auto confirmed = [=, this] {
        sendRequest(request::setGuildOpeningTime,
                    {{"id", opening.record["activityId"]}, {"time", opening.hour * 60 + opening.minute}});
    };
    open<QuestionPopup>(
        {.text = {{tr("@contentautosettingconfirm1") + "\n"},
                  {tr("@contentautosettingconfirm2", clock(opening.hour, opening.minute)) + "\n", paletteColor("good")},
                  {tr("@contentautosettingconfirm3"), paletteColor("bad")}},
         .onConfirmed = confirmed});
}

// Serves setting and cancelling alike, as both replies bring the changed record of one activity.
void OpeningTimesPopup::sendRequest(const RequestType& request, List<Json::Entry> values) {
    send(request, std::move(values), {.then = [this](const Json& reply) { loadRecord(reply); }});
}

void OpeningTimesPopup::loadRecord(const Json& record) {
    // The whole entry is replaced, so a choice not yet saved for this activity is lost as well.
    // Entries of other types keep theirs.
    for (Opening& one : openings_)
        if (one.record["activityTypeId"].toInt() == record["activityTypeId"].toInt()) one = openingFrom(record);
    rows_.refresh();
}

TimePickerPopup::TimePickerPopup(const Options& options)
    : Popup({.layout = "guild/time", .closeButtonNames = {"closeBtn", "cancelBtn"}, .closesOnTapBeside = false}),
      maxValue_(options.picksMinutes ? lastMinute : lastHour),
      valueAfterMax_(options.picksMinutes ? noLaterMinute : noLaterHour),
      value_(options.initialValue) {
    ui.setText("titleLabel", tr(options.picksMinutes ? "@contentautosettingmin" : "@contentautosettinghour"));
    for (const auto& [button, by] : {std::pair("moreBtn", 1), {"moreTenBtn", 10}, {"lessBtn", -1}, {"lessTenBtn", -10}})
        onTap(button, [this, by] { changeBy(by); });
    ui.setVisible("moreBtn", !options.picksMinutes);
    ui.setVisible("lessBtn", !options.picksMinutes);
    // Copies the callback, because `options` is a reference and the tap comes after the
    // constructor has ended.
    onTap("confirmBtn", [this, done = options.onConfirm] {
        notifyOpener(done, value_);
        close();
    });
    // Fills valueLabel for the first time; a start value of 55 minutes would be cut to 50 here.
    changeBy(0);
}

void TimePickerPopup::changeBy(int amount) {
    // Refuses an increase at the maximum alone. Minute 50 plus ten brings the toast, whereas hour
    // 15 plus ten is 25 and becomes 23. Going below 0 stops at 0 without a toast.
    if (amount > 0 && value_ == maxValue_) return showToast(errorText(valueAfterMax_));
    value_ = std::clamp(value_ + amount, 0, maxValue_);
    ui.setText("valueLabel", fmt::format("{:02}", value_));
}
