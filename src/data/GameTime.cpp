/*
 * Converts server times to calendar dates and writes durations and the time of day as text.
 */
#include "data/GameTime.h"

#include "data/Texts.h"

std::tm GameTime::localTime(double unixSeconds) const {
    constexpr double end = 253'402'214'400;  // of the years that have four digits: later dates cannot be written
    // Zero and negative times become the start of 1970.
    const std::time_t seconds = unixSeconds > 0 ? std::time_t(std::min(unixSeconds, end)) : 0;
    std::tm time{};
    localtime_r(&seconds, &time);
    return time;
}

double unixSecondsFrom(const Json& value) {
    // As seconds this limit lies beyond the year 5000, as milliseconds in 1973, so present dates
    // are told apart: 1700000000000 becomes 1700000000.
    constexpr double mostSeconds = 1e11;
    const double date = value.toDouble();
    return date < mostSeconds ? date : date / 1000;
}

bool isToday(const TimePoint& timePoint) {
    // Adding the time left to the server's now puts both kinds of `TimePoint` on the same clock
    // before the dates are compared.
    const std::tm now = gameTime().localTime(), then = gameTime().localTime(gameTime().now() + timePoint.secondsLeft());
    return now.tm_yday == then.tm_yday && now.tm_year == then.tm_year;
}

std::string durationText(double seconds, DurationFormat format) {
    // Clamping comes before the cast, which is undefined for numbers that don't fit. 59.2 becomes
    // 60 and shows as 00:01:00.
    const auto wholeSeconds = (long long)(std::ceil(std::clamp(seconds, 0., 1e12)));
    if (format == DurationFormat::MinutesSeconds)
        return fmt::format("{:02}:{:02}", wholeSeconds / 60, wholeSeconds % 60);
    const long long days = wholeSeconds / 86400;
    // The rest below one day goes through the default format: 176523 seconds are 2 days and 3723
    // seconds, 01:02:03.
    if (format == DurationFormat::DaysAndTime)
        return fmt::format("{}{}{}", days, tr("@Day"), durationText(double(wholeSeconds - days * 86400)));
    const auto pattern = format == DurationFormat::HoursMinutesSeconds ? "{:02}:{:02}:{:02}"
                         : format == DurationFormat::LongUnits         ? "{:02}小时{:02}分{:02}秒"
                                                                       : "{:02}时{:02}分{:02}秒";
    // Hours don't wrap at 24: 90000 seconds give 25:00:00.
    return fmt::format(fmt::runtime(pattern), wholeSeconds / 3600, wholeSeconds / 60 % 60, wholeSeconds % 60);
}

std::string currentTimeText() {
    const std::tm now = gameTime().localTime();
    return fmt::format("{:02}:{:02}", now.tm_hour, now.tm_min);
}
