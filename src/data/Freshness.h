#pragma once
#include "engine/Context.h"

// Tells whether the client's copy of something on the servers is up to date. Replies may arrive late, out of order or
// never, so each counts as old as its request: it doesn't overwrite what a later request brought, and outdated data
// stays outdated until the reply to a later request arrives.
class Freshness {
public:
    // Call this when the data has changed on the server and the new values are unknown.
    void markOutdated();
    bool isOutdated() const { return isReplyOutdated(lastFullUpdateRequestNumber_); }
    // Whether data from the reply to this request would be outdated.
    bool isReplyOutdated(long requestNumber) const;

    // Call this before taking over a reply that holds all of the data. If it returns false, the reply is too old and
    // must be ignored.
    bool acceptNewerFullUpdate();
    // Call this before taking over a reply that holds a part of the data. If it returns false, the reply is older than
    // what is known. The data is outdated then, since the known part may lack this change.
    bool acceptNewerPartialUpdate();

private:
    long lastFullUpdateRequestNumber_ = 0, lastUpdateRequestNumber_ = 0, outdatedSinceRequestNumber_ = 1;
};

// Numbers the requests in the order in which they are sent. Only the sender of requests needs to use it.
class RequestCounter {
public:
    long takeNextNumber() { return ++lastNumber_; }

    // Call this when a reply got lost that may have changed anything, or when a new day has begun on the server.
    void markAllDataOutdated() { allDataOutdatedSinceRequestNumber_ = takeNextNumber(); }
    long allDataOutdatedSinceRequestNumber() const { return allDataOutdatedSinceRequestNumber_; }

    // While this object exists, data counts as coming from the reply to that request.
    class ReplyInProgress {
    public:
        explicit ReplyInProgress(long requestNumber);
        ~ReplyInProgress();
        ReplyInProgress(const ReplyInProgress&) = delete;

    private:
        long previousNumber_;
    };
    // Outside of replies this is a new number: what is loaded then counts as up to date.
    long currentReplyNumberOrTakeNext() { return replyInProgressNumber_ ? replyInProgressNumber_ : takeNextNumber(); }

private:
    long lastNumber_ = 1, allDataOutdatedSinceRequestNumber_ = 0, replyInProgressNumber_ = 0;
};

inline RequestCounter& requestCounter() {
    return context().service<RequestCounter>();
}
