#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <system_error>

#include "engine/Context.h"
#include "engine/Json.h"

// What the program remembers from one run to the next: settings()["enable_music"].toBool(true). Changes reach the file
// soon, together and at the latest when the run ends. What another window has changed meanwhile stays.
class Settings {
public:
    Settings();
    ~Settings() { save(); }

    Json operator[](std::string_view key) const;
    void set(std::string_view key, const Json& value);
    void remove(std::string_view key);

    std::error_code loadError() const {
        return loadError_;
    }  // why the file could not be read, which stays as it is then

    bool save();       // now
    void saveIfDue();  // every frame: at most once a second

private:
    std::error_code loadError_;
    std::map<std::string, Json, std::less<>> values_;
    std::set<std::string, std::less<>> unsavedKeys_;  // not yet in the file
    double nextSaveAt_ = 0;                           // real time
};

inline Settings& settings() {
    return context().service<Settings>();
}
