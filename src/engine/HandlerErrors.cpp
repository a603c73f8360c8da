/*
 * Turns an exception caught around a handler into a log entry and a pending notice, which a later
 * call of `postNoticeIfNewErrors` posts once for all errors since the last one.
 */
#include "engine/HandlerErrors.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/Pilot.h"
#include "engine/SceneManager.h"

void HandlerErrors::recordCurrentException() {
    std::string description = "unknown exception";
    try {
        // Throwing again reveals the type; outside a catch block this would end the program.
        throw;
    } catch (const Pilot::Failure&) {
        throw;
    } catch (const std::exception& exception) {
        description = fmt::format("{}: {}", typeName(typeid(exception)), exception.what());
    } catch (...) {
    }
    // This is set before the search for duplicates, so a repeated error is not logged again but
    // still causes a notice.
    hasNewErrors_ = true;
    const Scene* const scene = scenes().topScene();
    std::string message =
        fmt::format("error in a handler of {}: {}", scene ? typeName(typeid(*scene)) : "no screen", description);
    if (std::ranges::find(distinctMessages_, message) != distinctMessages_.end()) return;
    logError("{}", message);
    distinctMessages_.push_back(std::move(message));
}

void HandlerErrors::postNoticeIfNewErrors() {
    if (std::exchange(hasNewErrors_, false)) postNotice("app.handlerFailed");
}
