#include "engine/AssetJson.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/Log.h"

std::string assetJsonError(const Json& json) {
    if (!json.isValid()) return json.parseError();
    std::vector<std::string> keys;
    std::string error;
    const auto checkPart = [&](const Json& part) {
        if (error.empty() && (part.isObject() || part.isList())) error = assetJsonError(part);
    };
    for (const auto& [key, part] : json.entries()) {
        keys.push_back(key.toString());
        checkPart(part);
    }
    std::ranges::sort(keys);
    if (const auto duplicate = std::ranges::adjacent_find(keys); duplicate != keys.end())
        return fmt::format("it says twice what {} is", *duplicate);
    return error;
}

Json parseAssetJson(std::string_view json, std::string_view fileName) {
    const Json value = Json::parse(json);
    const std::string error = assetJsonError(value);
    if (error.empty()) return value;
    logError("{} is left out: {}", fileName, error);
    return {};
}
