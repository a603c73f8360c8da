#pragma once
#include <array>
#include <map>
#include <string>

#include "data/Modes.h"
#include "data/Owned.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

// A place behind those who fight. Who stands there passes a share of what he can on to all of them.
struct Support {
    int number = 0;  // from 1
    bool open = false;
    int level = 0;    // of the place
    Thing hero = {};  // 0: nobody
    ObjectId object;  // the hero's own id
    int heroLevel = 0;
    std::array<double, 4> base{};  // what he can: life, attack, defence against blows and against magic

    Value row() const;
    std::string price() const;  // for which it opens: 50元宝
    bool taken() const { return hero.id != 0; }
    HelpLineDesType kind() const { return HelpLineDesType(row()["type"].toInt()); }
    double share(int atLevel) const;  // in percent
    double share() const { return share(level); }
};

// The next level of a place: a row with its price, or nothing.
Value supportStep(int level);

class Supporters : public Freshness {
public:
    Question question() const;         // who they are, in the background
    void load(const Value& reply);     // of fmt/helpLine
    void opened(const Value& reply);   // of fmt/openHelp
    void changed(const Value& reply);  // of fmt/changeHelp
    void raised(const Value& reply);   // of fmt/upLevelHelp

    int count() const;  // of all places, open or not
    Support place(int number) const;
    Maybe<const Support> of(int card) const;  // where a hero of that kind stands
    List<long long> totals() const;           // what all of them give
    int charms() const { return charms_; }    // for the next levels

private:
    void set(int number, const Value& entry);

    std::map<int, Support> places_;
    Value totals_;
    int charms_ = 0;
};

inline Supporters& supporters() {
    return context().model<Supporters>();
}
