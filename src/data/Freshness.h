#pragma once
#include "engine/Context.h"

// Answers come late, out of order, or never. One rule for whatever the client knows of money and things: an answer is
// as old as its question. It overwrites nothing that a later one has told, and what may have changed stays outdated
// until an answer has arrived that was asked for later.
class Freshness {
public:
    void outdate();                      // it has changed, and nobody told how it is now
    bool outdated(long question) const;  // whether an answer to it, or to none before it, would tell how things are
    bool outdated() const { return outdated(whole_); }

    // An answer tells all of it. False: it is from before what is known already, and is to be forgotten.
    bool acceptWhole();
    // An answer tells a part, or what it has changed. False: something later was told already, which may have been
    // without it; now it is outdated.
    bool acceptPart();

private:
    long whole_ = 0, latest_ = 0, changed_ = 1;  // the questions behind what is known, and since when it holds no more
};

// In which order the servers were asked. The sender keeps it, and nobody else has to think of it.
class Questions {
public:
    long next() { return ++last_; }
    // An answer got lost, and with it what has become of money and things; or a new day has changed them: all are
    // outdated.
    void lose() { lost_ = next(); }
    long lastLost() const { return lost_; }

    // While this lives, an answer to that question is being given. Otherwise whatever is told was told just now.
    class Answering {
    public:
        explicit Answering(long question);
        ~Answering();
        Answering(const Answering&) = delete;

    private:
        long before_;
    };
    long answered() { return answering_ ? answering_ : next(); }

private:
    long last_ = 1, lost_ = 0, answering_ = 0;
};

inline Questions& questions() {
    return context().service<Questions>();
}
