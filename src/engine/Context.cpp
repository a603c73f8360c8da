#include "engine/Context.h"

#include <stdexcept>

#include "engine/SceneManager.h"

namespace {
Context* currentContext = nullptr;
}

Context& context() {
    if (!currentContext) throw std::logic_error("no Context lives yet");
    return *currentContext;
}

Context::Context(LaunchOptions launchOptions) : options(std::move(launchOptions)), previousContext_(currentContext) {
    currentContext = this;
}

Context::~Context() {
    service<SceneManager>().closeAll();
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
        for (AnyHolder*& entry : byTypeIndex)
            if (entry == last) entry = nullptr;
        auto dying = std::move(inCreationOrder.back());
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
    auto created = createHolder();  // may ask for others, which then outlive it
    if (index >= store.byTypeIndex.size()) store.byTypeIndex.resize(index + 1);
    store.byTypeIndex[index] = created.get();
    store.inCreationOrder.push_back(std::move(created));
    return *store.byTypeIndex[index];
}
