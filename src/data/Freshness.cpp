#include "data/Freshness.h"

#include <algorithm>
#include <utility>

void Freshness::markOutdated() {
    outdatedSince_ = requestClock().nextNumber();
}

bool Freshness::isOutdated(long requestNumber) const {
    return requestNumber < std::max(outdatedSince_, requestClock().allOutdatedSince());
}

bool Freshness::acceptFullUpdate() {
    const long requestNumber = requestClock().currentReplyNumber();
    if (requestNumber < lastUpdate_) return false;
    lastFullUpdate_ = lastUpdate_ = requestNumber;
    return true;
}

bool Freshness::acceptPartialUpdate() {
    const long requestNumber = requestClock().currentReplyNumber();
    if (requestNumber < lastUpdate_) markOutdated();
    return requestNumber == (lastUpdate_ = std::max(lastUpdate_, requestNumber));
}

RequestClock::ReplyInProgress::ReplyInProgress(long requestNumber)
    : previousNumber_(std::exchange(requestClock().replyInProgress_, requestNumber)) {}

RequestClock::ReplyInProgress::~ReplyInProgress() {
    requestClock().replyInProgress_ = previousNumber_;
}
