#include "data/Freshness.h"

#include <algorithm>
#include <utility>

void Freshness::outdate() {
    changed_ = questions().next();
}

bool Freshness::outdated(long question) const {
    return question < std::max(changed_, questions().lastLost());
}

bool Freshness::acceptWhole() {
    const long asked = questions().answered();
    if (asked < latest_) return false;
    whole_ = latest_ = asked;
    return true;
}

bool Freshness::acceptPart() {
    const long asked = questions().answered();
    if (asked < latest_) outdate();
    return asked == (latest_ = std::max(latest_, asked));
}

Questions::Answering::Answering(long question) : before_(std::exchange(questions().answering_, question)) {}

Questions::Answering::~Answering() {
    questions().answering_ = before_;
}
