/*
 * Sends a request only if no gate is closed; otherwise the first closed one in the list explains
 * itself in a toast.
 */
#include "game/Core/Growth.h"

#include "ui/Toast.h"

bool mayGrow(const std::vector<Gate>& gates) {
    const auto closed = std::ranges::find(gates, false, &Gate::open);
    if (closed != gates.end()) toast(closed->otherwise);
    return closed == gates.end();
}

void grow(Scope& asking, const std::vector<Gate>& gates, const Request& request, std::vector<Value::Entry> values,
          Answer answer) {
    if (mayGrow(gates)) send(asking, request, std::move(values), std::move(answer));
}
