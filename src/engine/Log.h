#pragma once
#include <fmt/format.h>

#include <deque>
#include <set>
#include <string>
#include <string_view>
#include <typeinfo>

// What the program says to its developers. The last lines are kept, so that tests and the pilot can ask for them.
class Log {
public:
    enum class Level { Info, Warning, Error };
    void write(Level level, std::string message);
    void reportMissing(
        std::string message);  // what was asked for and is not there; said once, however often it is asked for
    bool contains(std::string_view text) const;
    const std::deque<std::string>& lines() const { return lines_; }
    const std::set<std::string>& missingMessages() const { return missingMessages_; }

private:
    std::deque<std::string> lines_;
    std::set<std::string> missingMessages_;
};

Log& theLog();
std::string typeName(const std::type_info& type);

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
// A name that layouts, pictures, tables, texts and the like do not have: `make test` fails where one is asked for.
template <class... A>
void logMissing(fmt::format_string<A...> format, A&&... args) {
    theLog().reportMissing(fmt::format(format, std::forward<A>(args)...));
}
