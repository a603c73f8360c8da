#include "engine/Settings.h"

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Kept.h"
#include "engine/Log.h"

namespace {
const std::string fileName = "settings.json";
}

Settings::Settings() {
    const Kept saved = readKept(files().writable(fileName));
    trouble_ = saved.error;
    if (trouble_) logError("could not read {}: {}", fileName, trouble_.message());
    for (const auto& [key, value] : saved.all.entries()) values_[key.toString()] = value;
}

Value Settings::operator[](std::string_view key) const {
    const auto found = values_.find(key);
    return found == values_.end() ? Value() : found->second;
}

void Settings::set(std::string_view key, const Value& value) {
    if ((*this)[key].toJson() == value.toJson()) return;
    values_.insert_or_assign(std::string(key), value);
    changed_.emplace(key);
}

void Settings::remove(std::string_view key) {
    const auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    changed_.emplace(key);
}

bool Settings::flush() {
    if (changed_.empty()) return true;
    const std::string path = files().writable(fileName);
    const Kept there = readKept(path);
    if (there.error) return false;
    auto all = values_;
    if (there.all.isObject()) {
        all.clear();
        for (const auto& [key, value] : there.all.entries()) all[key.toString()] = value;
        for (const std::string& key : changed_)
            if (const auto own = values_.find(key); own != values_.end())
                all[key] = own->second;
            else
                all.erase(key);
    }
    std::vector<Value::Entry> entries;
    for (const auto& [key, value] : all) entries.push_back({key, value});
    if (const std::error_code error = writeKept(path, Value::object(entries).toJson(), false)) {
        logError("could not write {}: {}", fileName, error.message());
        return false;
    }
    changed_.clear();
    return true;
}

void Settings::tick() {
    const double now = theClock().real();
    if (changed_.empty() || now < next_) return;
    next_ = now + (flush() ? 1 : 30);  // a full disk is not asked, and not logged, every second
}
