#pragma once
#include <optional>

#include "data/GameTime.h"
#include "data/Owned.h"
#include "data/Reward.h"
#include "engine/Context.h"
#include "engine/List.h"

// A hero travels through a province on his own, for some hours. All that will happen to him is settled when he leaves;
// the player hears of it as time goes by.
struct Journey {
    enum State { AtHome, Travelling, Finished };
    enum Hardship { Normal = 1, Hard };
    struct Event {
        int story;
        Reward found;
    };

    explicit Journey(const Value& record);

    Value row() const;                    // of the province
    int cost() const;                     // stamina, or gold for a hard one
    State state() const;                  // by now
    double end() const;                   // in seconds since 1970, as all times here
    double timeOf(int event) const;       // from 1
    int known() const;                    // events that have happened
    List<Reward> found() const;           // on the way so far, each thing once; at its end with what that brings
    bool suits(const Thing& hero) const;  // he finds more there than others

    int province = 0;
    int length = 1, hardship = Normal;  // of the next one, while nobody travels
    Thing hero;                         // who travels, or did so last
    double start = 0;
    List<Event> events;
    List<Reward> prizes;
    std::optional<Owned> chosen = {};  // to go next

private:
    friend class Journeys;
    State told_;
};

// Those whom a province suits: from which class on, and what they find besides.
struct Kinship {
    Thing hero;
    int cls;
    List<Reward> finds;
};

class Journeys {
public:
    void load(const Value& reply);   // all provinces
    void left(const Value& record);  // a hero has
    void ended(int province);        // and what he brought was taken

    const List<Journey>& all() const { return all_; }
    Journey& of(int province);  // one that nobody has told of is free

    // He goes to one province at a time.
    void choose(int province, const std::optional<Owned>& hero);

    List<Owned> travellers(int province);  // who may go there, best first; whoever is away comes last
    bool isAway(int card) const;           // until what he brings was taken

private:
    List<Journey> all_;
};

inline Journeys& journeys() {
    return context().model<Journeys>();
}

List<Reward> findsIn(int province, int hardship);  // by anybody
List<Kinship> kinshipsIn(int province, int hardship);
