#pragma once
#include <string>

#include "data/Activities.h"
#include "data/Value.h"
#include "engine/Context.h"

// Which activities the server runs at the moment.
class ActStatus {
public:
    void load(const Value& reply) { status_ = reply; }  // of activity/status
    bool isOpen(nbActivityShowType page) const { return status_[std::to_string(int(page))].toInt() == 1; }
    bool tells(nbActivityShowType page) const { return status_.has(std::to_string(int(page))); }
    const Value& all() const { return status_; }  // by number; paybacks for everybody come as a group: {"31": 1}

private:
    Value status_;
};

inline ActStatus& actStatus() {
    return context().model<ActStatus>();
}
