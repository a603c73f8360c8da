#pragma once
#include <string>

#include "data/Activities.h"
#include "data/Json.h"
#include "engine/Context.h"

// Knows which activities the server currently runs.
class RunningActivities {
public:
    void load(const Json& reply) { statusByPage_ = reply; }
    // Paybacks for all players have `runningPaybackNumber` instead.
    bool isOpen(HubPageId pageId) const { return statusByPage_[std::to_string(int(pageId))].toInt() == 1; }
    bool hasStatus(HubPageId pageId) const { return statusByPage_.has(std::to_string(int(pageId))); }
    // Returns the number of the payback that currently runs for all players, or 0 if there is none.
    int runningPaybackNumber() const {
        for (const auto& [key, group] : statusByPage_.entries())
            for (const auto& [number, runs] : group.entries())
                if (runs.toInt() == 1) return Json(number).toInt();
        return 0;
    }

private:
    // The values are 1 or 0. Paybacks for all players are a group: {"31": 1}.
    Json statusByPage_;
};

inline RunningActivities& runningActivities() {
    return context().model<RunningActivities>();
}
