#pragma once
#include <optional>
#include <string>

#include "data/Player.h"
#include "engine/List.h"

// Some modes have a line-up of their own for each fight. This is who was chosen, in that order, and the cell of the
// battlefield where he stands, from 1.
struct SquadMember {
    std::string heroInstanceId;  // his object id
    int cell = 0;
    friend bool operator==(const SquadMember&, const SquadMember&) = default;
};
using Squad = List<SquadMember>;

inline constexpr int maxSquadSize = 6;

std::string squadToText(const Squad& squad);   // [[101,1],[205,3],], as requests and settings have it
Squad squadFromText(const std::string& text);  // without whoever cannot be meant
int firstFreeCell(const Squad& squad);         // the first one

// Under which the settings keep the squad that attacks other servers, and the city.
inline constexpr auto attackSquadKey = "kuafu_attack_form";

// One of the heroes whom such a mode lets fight, as its server lists them.
struct Candidate : Item {
    std::string instanceId;
    int level = 0, stars = 0;
    int cell = 0;                             // where he stands so far; 0: nowhere
    std::optional<CappedAmount> health = {};  // where wounds last
    bool hasFought = false;                   // and cannot do so again

    explicit Candidate(const Json& record);
    bool isDead() const { return health && health->current <= 0; }
};
List<Candidate> candidatesFrom(const Json& list);

// A squad may have been kept for long: whoever is gone by now does not count, nor who supports the others, unless such
// a mode lets him fight as well.
enum class SupporterRule { Excluded, Allowed };
void removeUnavailable(Squad& squad, const List<Candidate>& heroes,
                       SupporterRule supporterRule = SupporterRule::Excluded);

// The player himself comes along, if need be in the place of the last one.
void addPlayerFigure(Squad& squad, const List<Candidate>& heroes);
