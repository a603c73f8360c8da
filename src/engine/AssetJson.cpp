/*
 * Reads JSON assets and rejects a file as a whole if it does not parse or repeats a key.
 */
#include "engine/AssetJson.h"

#include <set>

#include "engine/Files.h"
#include "engine/Log.h"

// Calls itself for nested objects and lists. The keys of one level are checked before anything
// inside them, and the first error ends the search.
std::string findAssetJsonError(const Json& json) {
    if (!json.isWellFormed()) return json.parseError();
    const std::vector<Json::Entry> entries = json.entries();
    std::set<std::string> keys;
    for (const auto& [key, part] : entries)
        if (!keys.insert(key.toString()).second) return duplicateKeyError(key.toString());
    for (const auto& [key, part] : entries) {
        const std::string error = part.isObject() || part.isList() ? findAssetJsonError(part) : "";
        if (!error.empty()) return error;
    }
    return {};
}

Json readAssetJson(const std::string& fileName) {
    // The "{}" makes a missing file a valid empty object, so nothing is logged for it.
    const Json value = Json::parse(files().read(fileName).value_or("{}"));
    const std::string error = findAssetJsonError(value);
    if (error.empty()) return value;
    logError("{}: file ignored: {}", fileName, error);
    return {};
}
