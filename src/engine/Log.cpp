/*
 * Sends log lines to spdlog, keeps the latest 1000 for searching, and remembers defect messages so
 * that each is written once.
 */
#include "engine/Log.h"

#include <cxxabi.h>
#include <spdlog/spdlog.h>

#include <cstdlib>

#include "engine/Context.h"

Log& theLog() {
    return context().service<Log>();
}

std::string typeName(const std::type_info& type) {
    // `__cxa_demangle` allocates with `malloc`, so the result needs `std::free`. It is null on
    // failure, and then the raw name is returned.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    return name ? name.get() : type.name();
}

void Log::write(Level level, std::string message) {
    const auto spdlogLevel = level == Level::Error     ? spdlog::level::err
                             : level == Level::Warning ? spdlog::level::warn
                                                       : spdlog::level::info;
    // Passed as an argument, so that braces in the message are not read as placeholders.
    spdlog::log(spdlogLevel, "{}", message);
    recentLines_.push_back(std::move(message));
    constexpr std::size_t maxLineCount = 1000;
    if (recentLines_.size() > maxLineCount) recentLines_.pop_front();
}

void Log::logDefectOnce(std::string message) {
    // `insert` copies the message, so it can still be moved into `write`.
    if (defectMessages_.insert(message).second) write(Level::Warning, std::move(message));
}

bool Log::recentLinesContain(std::string_view text) const {
    return std::any_of(recentLines_.begin(), recentLines_.end(),
                       [&](const std::string& line) { return line.find(text) != line.npos; });
}
