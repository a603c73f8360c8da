/*
 * Keeps the values in memory and writes changes back by merging them into the file as it is at
 * that moment. `set` and `remove` record the key in `unsavedKeys_`; `save` applies just those keys
 * to the file's content and forgets them once the write has succeeded.
 */
#include "engine/Settings.h"

#include "engine/BackedUpJson.h"
#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {
const std::string fileName = "settings.json";
}

Settings::Settings() {
    const BackedUpJson saved = readBackedUpJson(files().pathInDataFolder(fileName));
    loadError_ = saved.readError;
    if (loadError_) logError("could not read {}: {}", fileName, loadError_.message());
    for (const auto& [key, value] : saved.content.entries()) values_[key.toString()] = value;
}

Json Settings::operator[](std::string_view key) const {
    const auto found = values_.find(key);
    return found == values_.end() ? Json() : found->second;
}

void Settings::set(std::string_view key, const Json& value) {
    // Values are compared as JSON text, so setting an equal value causes no write.
    if ((*this)[key].toJson() == value.toJson()) return;
    values_.insert_or_assign(std::string(key), value);
    unsavedKeys_.emplace(key);
}

void Settings::remove(std::string_view key) {
    const auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    unsavedKeys_.emplace(key);
}

bool Settings::save() {
    if (unsavedKeys_.empty()) return true;
    const std::string path = files().pathInDataFolder(fileName);
    const BackedUpJson fileContent = readBackedUpJson(path);
    // The keys stay unsaved, so that a later call tries again.
    if (fileContent.readError) return false;
    auto merged = values_;
    if (fileContent.content.isObject()) {
        merged.clear();
        for (const auto& [key, value] : fileContent.content.entries()) merged[key.toString()] = value;
        // With {a: 1, b: 5} in the file and `a` set to 3 here, {a: 3, b: 5} is written, even if
        // `b` is still 2 in `values_`. A key that was removed here is missing from `values_` and
        // is therefore erased.
        for (const std::string& key : unsavedKeys_)
            if (const auto changed = values_.find(key); changed != values_.end())
                merged[key] = changed->second;
            else
                merged.erase(key);
    }
    std::vector<Json::Entry> entries;
    for (const auto& [key, value] : merged) entries.push_back({key, value});
    if (const std::error_code error = writeBackedUpJson(path, Json::object(entries).toJson(), FileDigest::Omit)) {
        logError("could not write {}: {}", fileName, error.message());
        return false;
    }
    unsavedKeys_.clear();
    return true;
}

void Settings::saveIfDue() {
    const double now = theClock().realSecondsSinceStart();
    if (unsavedKeys_.empty() || now < nextSaveAtRealSeconds_) return;
    constexpr double saveIntervalSeconds = 1, retryIntervalSeconds = 30;
    // After a failure the next try waits for 30 seconds instead of one.
    nextSaveAtRealSeconds_ = now + (save() ? saveIntervalSeconds : retryIntervalSeconds);
}
