#pragma once
#include <string>

#include "data/Activities.h"
#include "data/Json.h"
#include "engine/Context.h"

// Which activities the server runs at the moment.
class ActivityStatus {
public:
    void load(const Json& reply) { status_ = reply; }  // of activity/status
    bool isOpen(HubPageId pageId) const { return status_[std::to_string(int(pageId))].toInt() == 1; }
    bool isListed(HubPageId pageId) const { return status_.has(std::to_string(int(pageId))); }
    const Json& statusByPage() const {
        return status_;
    }  // by number; paybacks for everybody come as a group: {"31": 1}

private:
    Json status_;
};

inline ActivityStatus& activityStatus() {
    return context().model<ActivityStatus>();
}
