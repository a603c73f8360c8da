/*
 * Turns an exception that a handler threw into a log line and a flag, which `deliver` later turns
 * into a single `app.mistake`. `note` rethrows the current exception to learn its type, so it must
 * run inside a catch block.
 */
#include "engine/Carefully.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/Pilot.h"
#include "engine/Stage.h"

void Mistakes::note() {
    std::string what = "something was thrown";
    try {
        throw;
    } catch (const Pilot::Failure&) {
        throw;
    } catch (const std::exception& mistake) {
        what = fmt::format("{}: {}", typeName(typeid(mistake)), mistake.what());
    } catch (...) {
    }
    fresh_ = true;
    const Scene* const scene = stage().scene();
    std::string told = fmt::format("a mistake on {}: {}", scene ? typeName(typeid(*scene)) : "no screen", what);
    // A repeated mistake is not logged again, but `fresh_` is already set, so `app.mistake` is
    // still posted.
    if (std::ranges::find(all_, told) != all_.end()) return;
    logError("{}", told);
    all_.push_back(std::move(told));
}

void Mistakes::deliver() {
    if (std::exchange(fresh_, false)) post("app.mistake");
}
