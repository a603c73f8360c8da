#include "engine/Log.h"

#include <cxxabi.h>
#include <spdlog/spdlog.h>

#include <cstdlib>

#include "engine/Context.h"

Log& theLog() {
    return context().service<Log>();
}

std::string typeName(const std::type_info& type) {
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                           std::free);
    return name ? name.get() : type.name();
}

void Log::write(Level level, std::string message) {
    const auto spdlogLevel = level == Level::Error     ? spdlog::level::err
                             : level == Level::Warning ? spdlog::level::warn
                                                       : spdlog::level::info;
    spdlog::log(spdlogLevel, "{}", message);
    lines_.push_back(std::move(message));
    constexpr std::size_t maxLineCount = 1000;
    if (lines_.size() > maxLineCount) lines_.pop_front();
}

void Log::reportMissing(std::string message) {
    if (missingMessages_.insert(message).second) write(Level::Warning, std::move(message));
}

bool Log::contains(std::string_view text) const {
    return std::any_of(lines_.begin(), lines_.end(),
                       [&](const std::string& line) { return line.find(text) != line.npos; });
}
