#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/Context.h"

// Keeps the program running when a handler of a timer, a tap or the like throws an exception. The player then leaves
// the screen where that happened.
class HandlerErrors {
public:
    // Must be called in a catch block. Rethrows a `Pilot::Failure`, which ends a script or a test.
    void recordCurrentException();
    // Posts the notice "app.handlerFailed" if there were errors since the last call.
    void postNoticeIfNewErrors();
    const std::vector<std::string>& distinctMessages() const { return distinctMessages_; }

private:
    std::vector<std::string> distinctMessages_;
    bool hasNewErrors_ = false;
};

inline HandlerErrors& handlerErrors() {
    return context().service<HandlerErrors>();
}

// The engine calls all handlers this way, so that an exception cannot leave its own data half changed.
template <class F>
void callAndRecordException(const F& handler) {
    try {
        handler();
    } catch (...) {
        handlerErrors().recordCurrentException();
    }
}
