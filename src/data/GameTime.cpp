#include "data/GameTime.h"

#include "data/Texts.h"

std::tm GameTime::local(double moment) const {
    constexpr double end = 253'402'214'400;  // of the years that have four digits: later dates cannot be written
    const std::time_t seconds = moment > 0 ? std::time_t(std::min(moment, end)) : 0;
    std::tm time{};
    localtime_r(&seconds, &time);
    return time;
}

double dateOf(const Value& told) {
    constexpr double mostSeconds = 1e11;
    const double date = told.toDouble();
    return date < mostSeconds ? date : date / 1000;
}

bool isToday(const Moment& moment) {
    const std::tm now = gameTime().local(), then = gameTime().local(gameTime().now() + moment.left());
    return now.tm_yday == then.tm_yday && now.tm_year == then.tm_year;
}

std::string timeText(double seconds, TimeStyle style) {
    const auto left = (long long)(std::ceil(std::clamp(seconds, 0., 1e12)));
    if (style == TimeStyle::Minutes) return fmt::format("{:02}:{:02}", left / 60, left % 60);
    const long long days = left / 86400;
    if (style == TimeStyle::Days) return fmt::format("{}{}{}", days, tr("@Day"), timeText(double(left - days * 86400)));
    const auto form = style == TimeStyle::Hours   ? "{:02}:{:02}:{:02}"
                      : style == TimeStyle::Words ? "{:02}小时{:02}分{:02}秒"
                                                  : "{:02}时{:02}分{:02}秒";
    return fmt::format(fmt::runtime(form), left / 3600, left / 60 % 60, left % 60);
}

std::string clockText() {
    const std::tm now = gameTime().local();
    return fmt::format("{:02}:{:02}", now.tm_hour, now.tm_min);
}
