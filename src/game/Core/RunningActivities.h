#pragma once
#include <string>

#include "data/Activities.h"
#include "data/Json.h"
#include "engine/Context.h"

// Knows which activities the server currently runs.
class RunningActivities {
public:
    void load(const Json& reply) { status_ = reply; }
    bool isOpen(HubPageId pageId) const { return status_[std::to_string(int(pageId))].toInt() == 1; }
    bool hasStatus(HubPageId pageId) const { return status_.has(std::to_string(int(pageId))); }
    // Returns 1 or 0 by the number of the page. Paybacks for all players are a group: {"31": 1}.
    const Json& statusByPage() const { return status_; }

private:
    Json status_;
};

inline RunningActivities& runningActivities() {
    return context().model<RunningActivities>();
}
