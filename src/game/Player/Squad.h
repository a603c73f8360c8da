#pragma once
#include <optional>
#include <string>

#include "data/Player.h"
#include "engine/List.h"

// Some modes have a line-up of their own for each fight. This is who was chosen, in that order, and the cell of the
// battlefield where he stands, from 1.
struct Chosen {
    std::string hero;  // his object id
    int cell = 0;
    friend bool operator==(const Chosen&, const Chosen&) = default;
};
using Squad = List<Chosen>;

inline constexpr int squadSize = 6;

std::string squadText(const Squad& squad);  // [[101,1],[205,3],], as requests and settings have it
Squad squadFrom(const std::string& text);   // without whoever cannot be meant
int freeCell(const Squad& squad);           // the first one

// Under which the settings keep the squad that attacks other servers, and the city.
inline constexpr auto attackSquad = "kuafu_attack_form";

// One of the heroes whom such a mode lets fight, as its server lists them.
struct Candidate : Thing {
    std::string object;
    int level = 0, stars = 0;
    int cell = 0;                     // where he stands so far; 0: nowhere
    std::optional<Amount> life = {};  // where wounds last
    bool fought = false;              // and cannot do so again

    explicit Candidate(const Value& record);
    bool dead() const { return life && life->now <= 0; }
};
List<Candidate> candidatesFrom(const Value& list);

// A squad may have been kept for long: whoever is gone by now does not count, nor who supports the others, unless such
// a mode lets him fight as well.
enum class Supporting { KeepsOut, Fights };
void leaveOutAbsent(Squad& squad, const List<Candidate>& heroes, Supporting supporting = Supporting::KeepsOut);

// The player himself comes along, if need be in the place of the last one.
void addLead(Squad& squad, const List<Candidate>& heroes);
