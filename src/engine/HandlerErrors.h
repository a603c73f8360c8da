#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/Context.h"

// What a handler throws costs its screen, and not the program.
class HandlerErrors {
public:
    void recordCurrentException();  // the exception that is being handled; whoever plays or tests throws on
    void notifyOfNewErrors();       // once the frame is over: `app.mistake` asks for a way on
    const std::vector<std::string>& messages() const { return messages_; }

private:
    std::vector<std::string> messages_;  // each is told once, with the screen that it happened on
    bool hasNewErrors_ = false;
};

inline HandlerErrors& handlerErrors() {
    return context().service<HandlerErrors>();
}

// The engine calls each handler that others have written through this, so that its own lists stay whole.
template <class F>
void callSafely(const F& handler) {
    try {
        handler();
    } catch (...) {
        handlerErrors().recordCurrentException();
    }
}
