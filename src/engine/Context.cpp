/*
 * Keeps the contexts as a chain behind one pointer: a constructor makes its context the current
 * one, and the destructor brings back the one before, so contexts must end in the reverse order of
 * their creation. Services and models lie in two stores, under a number that each type gets once
 * per process. Teardown goes from scenes to models to services while `context()` still returns the
 * dying context, so destructors can reach what is left.
 */
#include "engine/Context.h"

#include <stdexcept>

#include "engine/SceneManager.h"

namespace {
Context* currentContext = nullptr;
}

Context& context() {
    if (!currentContext) throw std::logic_error("there is no Context");
    return *currentContext;
}

Context::Context(LaunchOptions launchOptions) : options(std::move(launchOptions)), previousContext_(currentContext) {
    currentContext = this;
}

Context::~Context() {
    service<SceneManager>().destroyAllScenes();
    models_.clear();
    services_.clear();
    currentContext = previousContext_;
}

void Context::destroyModels() {
    models_.clear();
}

void Context::ObjectStore::clear() {
    while (!inCreationOrder.empty()) {
        const AnyHolder* last = inCreationOrder.back().get();
        // The entry is emptied first, so a destructor that asks for this type gets a new object
        // instead of a dying one. The loop then destroys that one too.
        for (AnyHolder*& entry : byTypeIndex)
            if (entry == last) entry = nullptr;
        // The object leaves the list before its destructor runs, which may use the list.
        const auto destroyed = std::move(inCreationOrder.back());
        inCreationOrder.pop_back();
    }
}

std::size_t Context::nextTypeIndex() {
    static std::size_t count = 0;
    return count++;
}

Context::AnyHolder& Context::getOrCreate(ObjectStore& store, std::size_t index,
                                         std::unique_ptr<AnyHolder> (*createHolder)()) {
    if (index < store.byTypeIndex.size() && store.byTypeIndex[index]) return *store.byTypeIndex[index];
    auto created = createHolder();  // The constructor may create other objects, which are then destroyed after it.
    if (index >= store.byTypeIndex.size()) store.byTypeIndex.resize(index + 1);
    store.byTypeIndex[index] = created.get();
    store.inCreationOrder.push_back(std::move(created));
    return *store.byTypeIndex[index];
}
