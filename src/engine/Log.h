#pragma once
#include <fmt/format.h>

#include <deque>
#include <set>
#include <string>
#include <string_view>
#include <typeinfo>

// Writes log lines to the console and keeps the latest ones for tests.
class Log {
public:
    enum class Level { Info, Warning, Error };
    void write(Level level, std::string message);
    void logDefectOnce(std::string message);
    bool recentLinesContain(std::string_view text) const;
    const std::deque<std::string>& recentLines() const { return recentLines_; }
    const std::set<std::string>& defectMessages() const { return defectMessages_; }

private:
    std::deque<std::string> recentLines_;
    std::set<std::string> defectMessages_;
};

Log& theLog();
std::string typeName(const std::type_info& type);  // As it is written in the code.

template <class... A>
void logInfo(fmt::format_string<A...> format, A&&... args) {
    theLog().write(Log::Level::Info, fmt::format(format, std::forward<A>(args)...));
}
template <class... A>
void logWarning(fmt::format_string<A...> format, A&&... args) {
    theLog().write(Log::Level::Warning, fmt::format(format, std::forward<A>(args)...));
}
template <class... A>
void logError(fmt::format_string<A...> format, A&&... args) {
    theLog().write(Log::Level::Error, fmt::format(format, std::forward<A>(args)...));
}
// Reports that the code has asked for a picture, a text, a column or another asset that does not exist. The same
// message is logged only once. Tests fail if they cause such a message unexpectedly.
template <class... A>
void logDefect(fmt::format_string<A...> format, A&&... args) {
    theLog().logDefectOnce(fmt::format(format, std::forward<A>(args)...));
}
