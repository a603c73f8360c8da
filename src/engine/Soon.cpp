/*
 * Queues handlers, guarded by the scope that asks, until `deliverSoon` runs them.
 */
#include "engine/Soon.h"

#include "engine/Carefully.h"
#include "engine/Control.h"

namespace {
struct Coming {
    std::vector<Scope::Handler> all;
};
}  // namespace

void soon(Scope& asking, Scope::Handler what) {
    const Ref<Control> used = Control::inUse();
    context().service<Coming>().all.push_back(asking.guard(
        [what = std::move(what), used, held = used ? used->hold() : Hold()] { used ? used->use(what) : what(); }));
}

bool deliverSoon() {
    // The queue is emptied first: what a handler adds while it runs waits for the next call.
    const auto now = std::exchange(context().service<Coming>().all, {});
    for (const Scope::Handler& one : now) carefully(one);
    return !now.empty();
}
