/*
 * Converts dates that servers send, and writes times and durations as text. Calendar times come
 * from the server's clock and are split up in the phone's time zone. Durations are plain numbers
 * of seconds and need no clock.
 */
#include "data/ServerClock.h"

#include "data/Texts.h"

std::tm ServerClock::timeInPhoneZone(double unixSeconds) const {
    constexpr double endOfYear9999 = 253'402'214'400;
    // The limits come before the cast, as a double beyond the range of time_t has no defined
    // result. Dates before 1970 become 0.
    const std::time_t seconds = unixSeconds > 0 ? std::time_t(std::min(unixSeconds, endOfYear9999)) : 0;
    std::tm time{};
    localtime_r(&seconds, &time);
    return time;
}

double unixSecondsFrom(const Json& value) {
    // As milliseconds this is a day in March 1973, so later dates are told apart: 1700000000000
    // becomes 1700000000.
    constexpr double maxSeconds = 1e11;  // Any greater number must be milliseconds.
    const double date = value.toDouble();
    return date < maxSeconds ? date : date / 1000;
}

bool isTodayInPhoneZone(const TimePoint& timePoint) {
    // A time point may count by the phone's clock. Adding its distance to the server's now puts
    // both days on the same clock.
    const std::tm now = serverClock().timeInPhoneZone(),
                  then = serverClock().timeInPhoneZone(serverClock().now() + timePoint.secondsFromNow());
    return now.tm_yday == then.tm_yday && now.tm_year == then.tm_year;
}

std::string durationText(double seconds, DurationFormat format) {
    const auto wholeSeconds = (long long)(std::ceil(std::clamp(seconds, 0., 1e12)));
    if (format == DurationFormat::MinutesSeconds)
        return fmt::format("{:02}:{:02}", wholeSeconds / 60, wholeSeconds % 60);
    const long long days = wholeSeconds / 86400;
    // 176523 seconds are 2 days and 3723 seconds, and the second call writes these as 01:02:03.
    if (format == DurationFormat::DaysAndTime)
        return fmt::format("{}{}{}", days, tr("@Day"), durationText(double(wholeSeconds - days * 86400)));
    const auto pattern = format == DurationFormat::HoursMinutesSeconds ? "{:02}:{:02}:{:02}"
                         : format == DurationFormat::LongUnits         ? "{:02}小时{:02}分{:02}秒"
                                                                       : "{:02}时{:02}分{:02}秒";
    return fmt::format(fmt::runtime(pattern), wholeSeconds / 3600, wholeSeconds / 60 % 60, wholeSeconds % 60);
}

std::string currentHourMinuteText() {
    const std::tm now = serverClock().timeInPhoneZone();
    return fmt::format("{:02}:{:02}", now.tm_hour, now.tm_min);
}
