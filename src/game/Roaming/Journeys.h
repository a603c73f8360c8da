#pragma once
#include <optional>

#include "data/GameTime.h"
#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/List.h"

// A hero travels through a province on his own, for some hours. All that will happen to him is settled when he leaves;
// the player hears of it as time goes by.
struct Journey {
    enum State { AtHome, Travelling, Finished };
    enum Difficulty { Normal = 1, Hard };
    struct Event {
        int storyId;
        ItemStack foundItem;
    };

    explicit Journey(const Json& record);

    Json provinceRow() const;                 // of the province
    int departureCost() const;                // stamina, or gold for a hard one
    State state() const;                      // by now
    double endsAt() const;                    // in seconds since 1970, as all times here
    double eventTime(int eventNumber) const;  // from 1
    int pastEventCount() const;               // events that have happened
    List<ItemStack> foundItems() const;       // on the way so far, each thing once; at its end with what that brings
    bool hasAffinityWith(const Item& hero) const;  // he finds more there than others

    int province = 0;
    int lengthOption = 1, difficulty = Normal;  // of the next one, while nobody travels
    Item hero;                                  // who travels, or did so last
    double startedAt = 0;
    List<Event> events;
    List<ItemStack> finalRewards;
    std::optional<OwnedItem> chosenTraveller = {};  // to go next

private:
    friend class Journeys;
    State reportedState_;
};

// Those whom a province suits: from which class on, and what they find besides.
struct HeroAffinity {
    Item hero;
    int minRank;
    List<ItemStack> extraFinds;
};

class Journeys {
public:
    void load(const Json& reply);            // all provinces
    void loadDeparture(const Json& record);  // a hero has
    void markCollected(int province);        // and what he brought was taken

    const List<Journey>& all() const { return all_; }
    Journey& journeyIn(int province);  // one that nobody has told of is free

    // He goes to one province at a time.
    void chooseTraveller(int province, const std::optional<OwnedItem>& hero);

    List<OwnedItem> travellers(int province);  // who may go there, best first; whoever is away comes last
    bool isTravelling(int heroId) const;       // until what he brings was taken

private:
    List<Journey> all_;
};

inline Journeys& journeys() {
    return context().model<Journeys>();
}

List<ItemStack> commonFindsIn(int province, int difficulty);  // by anybody
List<HeroAffinity> affinitiesIn(int province, int difficulty);
