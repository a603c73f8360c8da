#include "data/Freshness.h"

#include <algorithm>
#include <utility>

void Freshness::markOutdated() {
    outdatedSinceNumber_ = requestCounter().takeNextNumber();
}

bool Freshness::isOutdated(long asOfRequestNumber) const {
    return asOfRequestNumber < std::max(outdatedSinceNumber_, requestCounter().allDataOutdatedSinceNumber());
}

bool Freshness::acceptFullUpdate() {
    const long requestNumber = requestCounter().currentReplyNumberOrTakeNext();
    if (requestNumber < lastUpdateNumber_) return false;
    lastFullUpdateNumber_ = lastUpdateNumber_ = requestNumber;
    return true;
}

bool Freshness::acceptPartialUpdate() {
    const long requestNumber = requestCounter().currentReplyNumberOrTakeNext();
    if (requestNumber < lastUpdateNumber_) {
        markOutdated();
        return false;
    }
    lastUpdateNumber_ = requestNumber;
    return true;
}

RequestCounter::ReplyInProgress::ReplyInProgress(long requestNumber)
    : previousNumber_(std::exchange(requestCounter().replyInProgressNumber_, requestNumber)) {}

RequestCounter::ReplyInProgress::~ReplyInProgress() {
    requestCounter().replyInProgressNumber_ = previousNumber_;
}
