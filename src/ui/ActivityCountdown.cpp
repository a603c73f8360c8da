/*
 * Counts down to the end of an activity, reports this end and formats dates from the server.
 * `checkRunning` relies on the end time that `showCountdownAndReportEnd` has stored; before that,
 * the activity counts as running.
 */
#include "ui/ActivityCountdown.h"

#include <fmt/chrono.h>

#include "data/Texts.h"
#include "engine/Text.h"
#include "ui/Toast.h"

void ActivityCountdown::showCountdownAndReportEnd(Node& label, const TimePoint& endsAt, CountdownTextFormat textFormat,
                                                  std::function<void()> onEnd) {
    // An end in the future allows a new toast. If both the old and the new end have passed, the
    // flag stays as it is, so a reload doesn't repeat the toast.
    if (!endsAt.hasPassed()) {
        *isEndReported_ = false;
    } else if (isEndKnown_ && !endsAt_.hasPassed()) {
        // The server ended the activity earlier than announced. The player has just read why a request was rejected.
        *isEndReported_ = true;
    }
    endsAt_ = endsAt;
    isEndKnown_ = true;
    const auto reportEnd = [isReported = isEndReported_, shownLabel = WeakRef<Node>(label), onEnd = std::move(onEnd)] {
        if (auto* text = dynamic_cast<Text*>(shownLabel.get())) text->setText(tr("@ActivityOver"));
        if (!std::exchange(*isReported, true)) showToast(tr("@ActivityOver"));
        if (onEnd) onEnd();
    };
    startCountdown(label, endsAt, reportEnd, std::move(textFormat));
}

bool ActivityCountdown::checkRunning() const {
    const bool isOver = isEndKnown_ && endsAt_.hasPassed();
    if (isOver) showToast(tr("@ActivityOver"));
    return !isOver;
}

std::string dateText(const Json& serverDate, bool withTime) {
    constexpr double notANumber = -1;
    // Since -1 marks a value that isn't a number, a real -1 is returned as text, too.
    if (serverDate.toDouble(notANumber) == notANumber) return serverDate.toString();
    const std::tm date = serverClock().timeInPhoneZone(unixSecondsFrom(serverDate));
    return withTime ? fmt::format("{:%Y年%m月%d日%H:%M}", date) : fmt::format("{:%Y年%m月%d日}", date);
}

std::string dateRangeText(const Json& from, const Json& to, bool withTime) {
    return dateText(from, withTime) + "至" + dateText(to, withTime);
}
