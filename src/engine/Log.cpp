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

void Log::write(Level level, std::string text) {
    const auto spd = level == Level::Error     ? spdlog::level::err
                     : level == Level::Warning ? spdlog::level::warn
                                               : spdlog::level::info;
    spdlog::log(spd, "{}", text);
    lines_.push_back(std::move(text));
    if (lines_.size() > 1000) lines_.pop_front();
}

void Log::miss(std::string text) {
    if (missing_.insert(text).second) write(Level::Warning, std::move(text));
}

bool Log::has(std::string_view part) const {
    return std::any_of(lines_.begin(), lines_.end(),
                       [&](const std::string& line) { return line.find(part) != line.npos; });
}
