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
    void reportMissing(std::string message);  // Writes each message only once.
    bool contains(std::string_view text) const;
    const std::deque<std::string>& lines() const { return lines_; }
    const std::set<std::string>& missingMessages() const { return missingMessages_; }

private:
    std::deque<std::string> lines_;
    std::set<std::string> missingMessages_;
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
void logMissing(fmt::format_string<A...> format, A&&... args) {
    theLog().reportMissing(fmt::format(format, std::forward<A>(args)...));
}
