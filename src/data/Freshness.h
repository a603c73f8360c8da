#pragma once
#include "engine/Context.h"

// Answers come late, out of order, or never. One rule for whatever the client knows of money and things: an answer is
// as old as its question. It overwrites nothing that a later one has told, and what may have changed stays outdated
// until an answer has arrived that was asked for later.
class Freshness {
public:
    void markOutdated();  // it has changed, and nobody told how it is now
    bool isOutdated(
        long requestNumber) const;  // whether an answer to it, or to none before it, would tell how things are
    bool isOutdated() const { return isOutdated(lastFullUpdate_); }

    // An answer tells all of it. False: it is from before what is known already, and is to be forgotten.
    bool acceptFullUpdate();
    // An answer tells a part, or what it has changed. False: something later was told already, which may have been
    // without it; now it is outdated.
    bool acceptPartialUpdate();

private:
    long lastFullUpdate_ = 0, lastUpdate_ = 0,
         outdatedSince_ = 1;  // the questions behind what is known, and since when it holds no more
};

// In which order the servers were asked. The sender keeps it, and nobody else has to think of it.
class RequestClock {
public:
    long nextNumber() { return ++lastNumber_; }
    // An answer got lost, and with it what has become of money and things; or a new day has changed them: all are
    // outdated.
    void markAllOutdated() { allOutdatedSince_ = nextNumber(); }
    long allOutdatedSince() const { return allOutdatedSince_; }

    // While this lives, an answer to that question is being given. Otherwise whatever is told was told just now.
    class ReplyInProgress {
    public:
        explicit ReplyInProgress(long requestNumber);
        ~ReplyInProgress();
        ReplyInProgress(const ReplyInProgress&) = delete;

    private:
        long previousNumber_;
    };
    long currentReplyNumber() { return replyInProgress_ ? replyInProgress_ : nextNumber(); }

private:
    long lastNumber_ = 1, allOutdatedSince_ = 0, replyInProgress_ = 0;
};

inline RequestClock& requestClock() {
    return context().service<RequestClock>();
}
