#pragma once
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <system_error>

#include "engine/Context.h"
#include "engine/Value.h"

// What the program remembers from one run to the next: settings()["enable_music"].toBool(true). Changes reach the file
// soon, together and at the latest when the run ends. What another window has changed meanwhile stays.
class Settings {
public:
    Settings();
    ~Settings() { flush(); }

    Value operator[](std::string_view key) const;
    void set(std::string_view key, const Value& value);
    void remove(std::string_view key);

    std::error_code trouble() const { return trouble_; }  // why the file could not be read, which stays as it is then

    bool flush();  // now
    void tick();   // every frame: at most once a second

private:
    std::error_code trouble_;
    std::map<std::string, Value, std::less<>> values_;
    std::set<std::string, std::less<>> changed_;  // not yet in the file
    double next_ = 0;                             // real time
};

inline Settings& settings() {
    return context().service<Settings>();
}
