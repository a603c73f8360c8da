#include "engine/Context.h"

#include <stdexcept>

#include "engine/Stage.h"

namespace {
Context* newest = nullptr;
}

Context& context() {
    if (!newest) throw std::logic_error("no Context lives yet");
    return *newest;
}

Context::Context(Options given) : options(std::move(given)), outer_(newest) {
    newest = this;
}

Context::~Context() {
    service<Stage>().close();
    models_.clear();
    services_.clear();
    newest = outer_;
}

void Context::forgetModels() {
    models_.clear();
}

void Context::Shelf::clear() {
    while (!inOrder.empty()) {
        const AnyHeld* last = inOrder.back().get();
        for (AnyHeld*& entry : bySlot)
            if (entry == last) entry = nullptr;
        auto dying = std::move(inOrder.back());
        inOrder.pop_back();
    }
}

std::size_t Context::nextSlot() {
    static std::size_t count = 0;
    return count++;
}

Context::AnyHeld& Context::get(Shelf& shelf, std::size_t slot, std::unique_ptr<AnyHeld> (*make)()) {
    if (slot < shelf.bySlot.size() && shelf.bySlot[slot]) return *shelf.bySlot[slot];
    auto made = make();  // may ask for others, which then outlive it
    if (slot >= shelf.bySlot.size()) shelf.bySlot.resize(slot + 1);
    shelf.bySlot[slot] = made.get();
    shelf.inOrder.push_back(std::move(made));
    return *shelf.bySlot[slot];
}
