#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/Context.h"

// What a handler throws costs its screen, and not the program.
class Mistakes {
public:
    void note();     // the exception that is being handled; whoever plays or tests throws on
    void deliver();  // once the frame is over: `app.mistake` asks for a way on
    const std::vector<std::string>& all() const { return all_; }

private:
    std::vector<std::string> all_;  // each is told once, with the screen that it happened on
    bool fresh_ = false;
};

inline Mistakes& mistakes() {
    return context().service<Mistakes>();
}

// The engine calls each handler that others have written through this, so that its own lists stay whole.
template <class F>
void carefully(const F& handler) {
    try {
        handler();
    } catch (...) {
        mistakes().note();
    }
}
