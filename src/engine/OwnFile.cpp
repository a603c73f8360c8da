/*
 * Searches parsed JSON for repeated keys at every depth, and replaces a faulty file by an empty
 * value and a log line.
 */
#include "engine/OwnFile.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/Log.h"

std::string mistakeIn(const Value& file) {
    if (!file.ok()) return file.error();
    std::vector<std::string> keys;
    std::string mistake;
    const auto search = [&](const Value& part) {
        // Once a nested mistake is found, the remaining parts are not searched.
        if (mistake.empty() && (part.isObject() || part.isList())) mistake = mistakeIn(part);
    };
    for (const auto& [key, part] : file.entries()) {
        keys.push_back(key.toString());
        search(part);
    }
    // Equal keys have to be neighbours for adjacent_find: b, a, b becomes a, b, b.
    std::ranges::sort(keys);
    if (const auto twin = std::ranges::adjacent_find(keys); twin != keys.end())
        return fmt::format("it says twice what {} is", *twin);
    return mistake;
}

Value readOwnFile(std::string_view json, std::string_view name) {
    const Value file = Value::parse(json);
    const std::string mistake = mistakeIn(file);
    if (mistake.empty()) return file;
    logError("{} is left out: {}", name, mistake);
    return {};
}
