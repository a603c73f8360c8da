#pragma once
#include "ui/Countdown.h"

// The time in which an activity runs, shown by a label of its page. Once it is over the label says so, and a message
// too. Most pages leave it to the servers whether anything still goes; whatever ends by this clock asks `isOn`.
//     period_.show(ui["restLabel"], Moment::in(reply["countDown"].toDouble() / 1000));
//     makeTappable("drawBtn", [this] { if (period_.isOn()) draw(); });
class ActivityPeriod {
public:
    void showCountdown(Node& label, const TimePoint& endsAt, CountdownOptions options = {},
                       std::function<void()> onEnd = {});
    bool checkRunning() const;  // else the player reads that it is over

private:
    TimePoint endsAt_;
    bool isEndKnown_ = false;
    std::shared_ptr<bool> isEndReported_ = std::make_shared<bool>();  // once, however often its page is renewed
};

// A date as players read it: "2014年05月13日". A server may also send a text in place of a number, which is shown as it
// is.
std::string dateText(const Json& serverDate, bool withTime = false);
// A period from the first date to the last: "2014年05月13日至2014年05月20日".
std::string dateRangeText(const Json& from, const Json& to, bool withTime = false);
