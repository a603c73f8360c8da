#pragma once
#include <optional>

#include "data/ItemStack.h"
#include "data/OwnedItem.h"
#include "data/Price.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"

// A hero's journey through a province, which lasts several hours. The server decides all events at the departure, and
// the player sees them as time passes.
struct Journey {
    enum State { AtHome, Travelling, Finished };
    enum Difficulty { Normal = 1, Hard };
    struct Event {
        int storyId;
        ItemStack foundItem;
    };

    explicit Journey(const Json& record);

    Json provinceRow() const;
    // Normal journeys cost stamina, hard ones cost gold.
    Price departurePrice() const;
    // A journey is finished as soon as its time has passed, even before the server says so.
    State state() const;
    // All times are in seconds since 1970.
    double endUnixSeconds() const;
    double eventUnixSeconds(int eventNumber) const;
    int pastEventCount() const;
    // Returns the items that have been found so far, merged into stacks. Finished journeys include the final rewards.
    List<ItemStack> rewardsSoFar() const;
    // Heroes with an affinity for the province find additional items there.
    bool hasAffinityWith(const Item& hero) const;

    int provinceId = 0;
    // While no hero is travelling, these are the options for the next journey.
    int lengthOptionNumber = 1, difficulty = Normal;
    Item currentOrLastTraveller;
    double startUnixSeconds = 0;
    List<Event> pastAndFutureEvents;
    List<ItemStack> finalRewards;
    // The player has chosen this hero for the next journey.
    std::optional<OwnedItem> chosenTraveller = {};

private:
    friend class Journeys;
    State reportedState_;
};

// A hero who finds additional items in a province, from a certain rank on.
struct HeroAffinity {
    Item hero;
    int minRank;
    List<ItemStack> extraFinds;
};

class Journeys {
public:
    // Takes over the journeys in all provinces.
    void load(const Json& reply);
    void loadDeparture(const Json& record);
    void markCollected(int provinceId);

    const List<Journey>& journeyOfEachProvince() const { return journeyOfEachProvince_; }
    // Provinces that the server has not mentioned have no traveller.
    Journey& findOrAddJourney(int provinceId);

    // A hero can only be chosen for one province, so other plans with the same hero are changed.
    void chooseTraveller(int provinceId, const OwnedItem& hero);

    // Lists the best heroes for the province first and heroes who are away last.
    List<OwnedItem> travellerCandidatesAwayLast(int provinceId);
    // Heroes are away until a reply says that the journey is finished, or until their finds have been collected.
    bool isReportedTravelling(int heroId) const;

private:
    List<Journey> journeyOfEachProvince_;
};

inline Journeys& journeys() {
    return context().model<Journeys>();
}

// Returns the items that every hero can find.
List<ItemStack> findsForAnyHero(int provinceId, int difficulty);
List<HeroAffinity> affinitiesIn(int provinceId, int difficulty);
