#include "engine/Settings.h"

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Log.h"

namespace {
const std::string fileName = "settings.json";
}

Settings::Settings() {
    const auto text = files().readOwn(fileName);
    if (!text) return;
    const Value saved = Value::parse(*text);
    if (saved.isObject()) {
        for (const auto& [key, value] : saved.entries()) values_[key.toString()] = value;
    } else {
        logError("{} is broken and set aside: the settings begin anew", fileName);
        files().move(fileName, fileName + ".broken");
    }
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
    auto all = values_;
    if (const Value there = Value::parse(files().readOwn(fileName).value_or("")); there.isObject()) {
        all.clear();
        for (const auto& [key, value] : there.entries()) all[key.toString()] = value;
        for (const std::string& key : changed_)
            if (const auto own = values_.find(key); own != values_.end())
                all[key] = own->second;
            else
                all.erase(key);
    }
    std::vector<Value::Entry> entries;
    for (const auto& [key, value] : all) entries.push_back({key, value});
    if (!files().write(fileName, Value::object(entries).toJson())) return false;
    changed_.clear();
    return true;
}

void Settings::tick() {
    const double now = theClock().real();
    if (changed_.empty() || now < next_) return;
    next_ = now + (flush() ? 1 : 30);  // a full disk is not asked, and not logged, every second
}
