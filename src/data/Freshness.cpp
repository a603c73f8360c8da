/*
 * Compares request numbers to decide whether data is outdated and whether a reply may replace it.
 */
#include "data/Freshness.h"

#include <algorithm>
#include <utility>

void Freshness::markOutdated() {
    // Taking a number of its own separates earlier requests from later ones: after requests up to
    // 5 this takes 6, so reply 5 is outdated and reply 7 is not.
    outdatedSinceRequestNumber_ = requestCounter().takeNextNumber();
}

bool Freshness::isReplyOutdated(long requestNumber) const {
    return requestNumber < std::max(outdatedSinceRequestNumber_, requestCounter().allDataOutdatedSinceRequestNumber());
}

bool Freshness::acceptNewerFullUpdate() {
    const long requestNumber = requestCounter().currentReplyNumberOrTakeNext();
    // Equal numbers pass, so one reply may bring several updates.
    if (requestNumber < lastUpdateRequestNumber_) return false;
    lastFullUpdateRequestNumber_ = lastUpdateRequestNumber_ = requestNumber;
    return true;
}

bool Freshness::acceptNewerPartialUpdate() {
    const long requestNumber = requestCounter().currentReplyNumberOrTakeNext();
    if (requestNumber < lastUpdateRequestNumber_) {
        markOutdated();
        return false;
    }
    lastUpdateRequestNumber_ = requestNumber;
    return true;
}

RequestCounter::ReplyInProgress::ReplyInProgress(long requestNumber)
    : previousNumber_(std::exchange(requestCounter().replyInProgressNumber_, requestNumber)) {}

RequestCounter::ReplyInProgress::~ReplyInProgress() {
    // Restoring the previous number, not 0, lets these objects nest.
    requestCounter().replyInProgressNumber_ = previousNumber_;
}
