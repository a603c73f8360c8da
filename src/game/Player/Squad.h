#pragma once
#include <optional>
#include <string>
#include <tuple>

#include "data/Player.h"
#include "engine/List.h"

// A hero in a squad, which is chosen for one battle of certain modes.
struct SquadMember {
    std::string heroInstanceId;
    int cell = 0;
    friend bool operator==(const SquadMember&, const SquadMember&) = default;
};
using Squad = List<SquadMember>;

inline constexpr int maxSquadSize = 6;

// Writes the squad in the form [[101,1],[205,3],], which requests and settings use.
std::string squadToText(const Squad& squad);
// Leaves out invalid and duplicate entries.
Squad squadFromText(const std::string& text);
// Returns 0 if the squad is full.
int firstFreeCell(const Squad& squad);

// The settings keep the squad for attacks on other servers and on the city under this key.
inline constexpr auto attackSquadSettingsKey = "kuafu_attack_form";

// A hero who can be chosen for a squad, as the server lists it.
struct Candidate : Item {
    std::string instanceId;
    int level = 0, stars = 0;
    // It is 0 for a hero without a cell.
    int cellInDefaultSquad = 0;
    // This is only set where wounds last.
    std::optional<SoftCappedAmount> health = {};
    bool hasFought = false;

    explicit Candidate(const Json& record);
    bool isDead() const { return health && health->current <= 0; }
};
List<Candidate> candidatesFrom(const Json& list);
// Sorting by this key puts the player's own character first, then the heroes with the highest aptitude, rank and level.
std::tuple<bool, int, int, int> playerThenStrongestKey(const Candidate& hero);

enum class SupporterRule { Excluded, Allowed };
// Removes heroes who are no longer available from a squad that was saved earlier.
void removeUnavailable(Squad& squad, const List<Candidate>& availableHeroes, SupporterRule supporterRule);

// Adds the player's own figure if it is missing. In a full squad it replaces the last hero.
void ensurePlayerCharacter(Squad& squad, const List<Candidate>& availableHeroes);
