#pragma once
#include "ui/Countdown.h"

// Counts down to the end of an activity, on a label of its page. Pages on which actions end by the client's clock call
// `checkRunning` before them; on all others the server decides.
//     endCountdown_.showCountdownAndReportEnd(ui["restLabel"], TimePoint::in(reply["countDown"].toDouble() / 1000));
//     onTap("drawBtn", [this] { if (endCountdown_.checkRunning()) draw(); });
class ActivityCountdown {
public:
    // When the activity ends, the label says so, and a toast appears unless the player has already been told.
    void showCountdownAndReportEnd(Node& label, const TimePoint& endsAt, CountdownTextFormat textFormat = {},
                                   std::function<void()> onEnd = {});
    // Returns whether the activity still runs; if not, a toast says that it is over.
    bool checkRunning() const;

private:
    TimePoint endsAt_;
    bool isEndKnown_ = false;
    // The running countdown shares this flag, so that the end is reported once although the page reloads.
    std::shared_ptr<bool> isEndReported_ = std::make_shared<bool>();
};

// Formats a date as "2014年05月13日". Servers send either a number or a finished text, which is returned unchanged.
std::string dateText(const Json& serverDate, bool withTime = false);
// Formats two dates as "2014年05月13日至2014年05月20日".
std::string dateRangeText(const Json& from, const Json& to, bool withTime = false);
