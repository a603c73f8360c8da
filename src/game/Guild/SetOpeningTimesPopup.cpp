/*
 * Shows the guild's activities with their automatic opening times and lets the player change them.
 * An entry pairs the server's record with a chosen hour and minute; the pickers write the choice,
 * and confirmOpeningTime sends it after a question. Setting and cancelling both go through
 * sendChange, whose reply is loaded as the new record of that activity. The list reads a copy of
 * openingTimes_, hence the refresh after each change. HourOrMinutePickerPopup works on a single
 * number and reports it through its callback.
 */
#include "game/Guild/SetOpeningTimesPopup.h"

#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Palette.h"
#include "net/requests/Guild.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

// Minutes end at 50 because the picker moves them in tens. The two error codes are the texts shown
// when the player wants to go beyond a limit.
constexpr int maxHour = 23, maxMinute = 50, maxHourError = 2900102, maxMinuteError = 2900103;
// The values are those of activityTypeId, so Dragon is 2.
enum ActivityKind { Feast = 1, Dragon };
enum { NotBegun = 1, SetUp = 1 };

std::string timeText(int hour, int minute) {
    return fmt::format("{:02}:{:02}", hour, minute);
}

std::string todayText(const Json& record) {
    // Status 1 alone means that the activity has not begun.
    const bool hasBegun = record["activityStatus"].toInt() != NotBegun;
    switch (record["activityTypeId"].toInt()) {
        case Feast:
            return tr(hasBegun ? "@contentshaokaoisover" : "@contentshaokaonotbegin");
        case Dragon:
            return tr(hasBegun ? "@contentqinglongisover" : "@contentqinglongnotbegin");
        // Other activities may be in the list, but there is no text for them here.
        default:
            return "";
    }
}

}  // namespace

// Declared in the header and therefore outside the unnamed namespace. 0 is a real time and gives
// 00:00, so only negative numbers mean that there is none; 1215 gives 20:15.
std::string openingTimeText(int openingMinuteOrNegative) {
    if (openingMinuteOrNegative < 0) return tr("@contentcancelAuto");
    return timeText(openingMinuteOrNegative / 60, openingMinuteOrNegative % 60);
}

SetOpeningTimesPopup::SetOpeningTimesPopup() : Popup({.layout = "guild/opening_times"}) {
    rows_.attachTo(
        ui["listView"],
        {.records = [this] { return openingTimes_; },
         .layout = "guild/opening_row",
         .fillRow = [this](Ui& row, const ActivityOpeningTime& openingTime) { fillRow(row, openingTime); },
         .onPartTap = {{"hourBtn",
                        [this](const ActivityOpeningTime& openingTime) {
                            openHourOrMinutePicker(openingTime, TimePart::Hour);
                        }},
                       {"minuteBtn",
                        [this](const ActivityOpeningTime& openingTime) {
                            openHourOrMinutePicker(openingTime, TimePart::Minute);
                        }},
                       {"setBtn", [this](const ActivityOpeningTime& openingTime) { confirmOpeningTime(openingTime); }},
                       {"cancelTimeBtn", [this](const ActivityOpeningTime& openingTime) {
                            // Sent without a question, unlike a new time.
                            sendChange(request::cancelGuildOpeningTime, {{"id", openingTime.record["activityId"]}});
                        }}}});
    fetchUntilSuccessful(*this, request::guildOpeningTimes, {}, [this](const Json& reply) {
        // Appends to openingTimes_, which is still empty when the first reply arrives.
        for (const Json& record : reply) openingTimes_.push_back(openingTimeFrom(record));
        rows_.refresh();
    });
}

SetOpeningTimesPopup::ActivityOpeningTime SetOpeningTimesPopup::openingTimeFrom(const Json& record) {
    // The pickers need a valid start even if no time exists, so a missing or negative autoTime
    // becomes 0 and the choice 00:00. 1215 is split into 20 and 15.
    const int openingMinute = std::max(0, record["autoTime"].toInt(-1));
    return {record, openingMinute / 60, openingMinute % 60};
}

void SetOpeningTimesPopup::fillRow(Ui& row, const ActivityOpeningTime& openingTime) const {
    // Keeps the negative value that openingTimeFrom drops, because the label and the cancel button
    // depend on it.
    const int openingMinute = openingTime.record["autoTime"].toInt(-1);
    const bool isSet = openingTime.record["setUp"].toInt() == SetUp,
               hasBegun = openingTime.record["activityStatus"].toInt() != NotBegun;
    const std::string name = openingTime.record["name"].toString();
    row.setText("nameLabel", name);
    row.setText("stateLabel", openingTimeText(openingMinute), paletteColor(openingMinute < 0 ? "bad" : "good"));
    row.setText("autoLabel", tr("@contentAutoqinglong", name));
    row.setText("timeLabel", tr("@contentqinglongtime", name));
    row.setText("todayLabel", todayText(openingTime.record), paletteColor(hasBegun ? "good" : "bad"));
    row.setText("hourBtn", fmt::format("{:02}", openingTime.chosenHour));
    row.setText("minuteBtn", fmt::format("{:02}", openingTime.chosenMinute));
    // The two buttons exclude each other: a set time can be cancelled but not overwritten, and
    // after cancelling a new one can be set.
    row.setEnabled("setBtn", !isSet);
    row.setEnabled("cancelTimeBtn", isSet && openingMinute >= 0);
}

void SetOpeningTimesPopup::openHourOrMinutePicker(const ActivityOpeningTime& openingTime, TimePart part) {
    // Finds the entry by its type id when the picker confirms, since a reply may have replaced it
    // meanwhile. `part` is captured too and decides which half is written: with 20:10 chosen, a
    // new minute of 40 gives 20:40.
    const auto onConfirm = [=, this, id = openingTime.record["activityTypeId"].toInt()](int value) {
        for (ActivityOpeningTime& current : openingTimes_) {
            if (current.record["activityTypeId"].toInt() != id) continue;
            if (part == TimePart::Minute)
                current.chosenMinute = value;
            else
                current.chosenHour = value;
        }
        rows_.refresh();
    };
    open<HourOrMinutePickerPopup>(
        {.part = part,
         .initialValue = part == TimePart::Minute ? openingTime.chosenMinute : openingTime.chosenHour,
         .onConfirm = onConfirm});
}

void SetOpeningTimesPopup::confirmOpeningTime(const ActivityOpeningTime& openingTime) {
    // The entry is captured by value, so the request carries the time that the question names even
    // if the list changes first. 20:40 is sent as 20 * 60 + 40 = 1240.
    const auto sendTime = [=, this] {
        sendChange(request::setGuildOpeningTime, {{"id", openingTime.record["activityId"]},
                                                  {"time", openingTime.chosenHour * 60 + openingTime.chosenMinute}});
    };
    open<QuestionPopup>(
        {.text = {{tr("@contentautosettingconfirm1") + "\n"},
                  {tr("@contentautosettingconfirm2", timeText(openingTime.chosenHour, openingTime.chosenMinute)) + "\n",
                   paletteColor("good")},
                  {tr("@contentautosettingconfirm3"), paletteColor("bad")}},
         .onConfirmed = sendTime});
}

// Expects the reply to be one record in the form that the first request delivers in a list.
void SetOpeningTimesPopup::sendChange(const RequestType& request, List<Json::Entry> values) {
    send(request, std::move(values), {.then = [this](const Json& reply) { loadAndShowOpeningTime(reply); }});
}

void SetOpeningTimesPopup::loadAndShowOpeningTime(const Json& record) {
    // Matches by activityTypeId, although the requests name activityId. Replacing the entry also
    // sets the choice to the server's time; a reply of an unknown type changes nothing.
    for (ActivityOpeningTime& openingTime : openingTimes_)
        if (openingTime.record["activityTypeId"].toInt() == record["activityTypeId"].toInt())
            openingTime = openingTimeFrom(record);
    rows_.refresh();
}

HourOrMinutePickerPopup::HourOrMinutePickerPopup(const Options& options)
    : Popup({.layout = "guild/time", .closeButtonNames = {"closeBtn", "cancelBtn"}, .closesOnTapOutside = false}),
      maxValue_(options.part == TimePart::Minute ? maxMinute : maxHour),
      maxReachedErrorCode_(options.part == TimePart::Minute ? maxMinuteError : maxHourError),
      value_(options.initialValue) {
    const bool isMinute = options.part == TimePart::Minute;
    ui.setText("titleLabel", tr(isMinute ? "@contentautosettingmin" : "@contentautosettinghour"));
    // One pair is written out so that the type of the other, braced ones is known.
    for (const auto& [button, amount] :
         {std::pair("moreBtn", 1), {"moreTenBtn", 10}, {"lessBtn", -1}, {"lessTenBtn", -10}})
        onTap(button, [this, amount] { changeBy(amount); });
    // Minutes are chosen in steps of ten only.
    ui.setVisible("moreBtn", !isMinute);
    // Without the single steps a minute that starts at a multiple of ten stays one.
    ui.setVisible("lessBtn", !isMinute);
    // The handler outlives the reference `options`, so it takes its own copy of the callback.
    onTap("confirmBtn", [this, onConfirm = options.onConfirm] {
        notifyOpener(onConfirm, value_);
        close();
    });
    // Shows the start value and forces it into the range from 0 to maxValue_; being no increase,
    // it passes the check for the toast.
    changeBy(0);
}

void HourOrMinutePickerPopup::changeBy(int amount) {
    // Compares with the maximum before adding, so a step that merely overshoots is shortened: hour
    // 18 plus ten gives 23, and the next increase brings the toast.
    if (amount > 0 && value_ == maxValue_) return showToast(errorText(maxReachedErrorCode_));
    value_ = std::clamp(value_ + amount, 0, maxValue_);
    ui.setText("valueLabel", fmt::format("{:02}", value_));
}
