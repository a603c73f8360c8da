#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <system_error>

#include "engine/Context.h"
#include "engine/Json.h"

// Values that the program keeps between runs: settings()["enable_music"].toBool(true). Changes are saved at most once a
// second and when the program ends. If several instances run at the same time, each writes only the keys that it has
// changed.
class Settings {
public:
    Settings();
    ~Settings() { save(); }

    Json operator[](std::string_view key) const;
    void set(std::string_view key, const Json& value);
    void remove(std::string_view key);

    // Set if the file exists but could not be read. It is not overwritten then.
    std::error_code loadError() const { return loadError_; }

    bool save();       // Returns false if the file could not be written.
    void saveIfDue();  // Called once a second.

private:
    std::error_code loadError_;
    std::map<std::string, Json, std::less<>> values_;
    std::set<std::string, std::less<>> unsavedKeys_;
    double nextSaveAtRealSeconds_ = 0;  // See `Clock::realSecondsSinceStart`.
};

inline Settings& settings() {
    return context().service<Settings>();
}
