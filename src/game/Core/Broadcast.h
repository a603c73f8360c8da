#pragma once
#include <functional>

#include "data/Tables.h"
#include "data/Thing.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Core/Ticker.h"

// What runs across the top of the screens: great moments of all players, what those who run the server have to say, and
// tips while there is nothing else.
class Broadcast : public News {
public:
    Broadcast();
    void clear();

    void loadTemplates(const Value& rows);  // the server may have newer ones than the table
    void loadNotices(const Value& reply);   // of broad/marQueeList: each comes again and again until its time is over
    void add(const Value& items);           // "1" of the heartbeat

    // The player's own luck, which all but the notices wait for.
    enum class Luck { Hero = 1, Advance = 2, Pet = 6, Book = 7 };
    void announce(Luck luck, const Thing& thing);

protected:
    Words next() override;

private:
    // The lowest rank runs first. Notices have their own, below these.
    enum Rank { Lucky = 1000, Usual };
    struct Line {
        std::function<Words()> words;  // written once it runs: the templates may come after the news
        int rank = Usual;
        int notice = 0;  // its number; 0: it is none
    };
    void queue(Line line);
    Words filled(const Value& id, const Value& values, const Value& color = {}) const;

    Table templates_;
    List<Line> waiting_;
    Words last_;      // runs again where there are no tips, either
    int notice_ = 0;  // that runs now
    Scope timers_;
};

inline Broadcast& broadcast() {
    return context().service<Broadcast>();
}
