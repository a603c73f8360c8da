#pragma once
#include <array>
#include <string>

#include "data/GuildTypes.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"

enum class CityPhase { Peace = 1, Preparation, War };

// A member of the guild that holds the city, assigned to a gate or not.
struct HoldingGuildMember : Contestant {
    explicit HoldingGuildMember(const Json& reply);

    // 0 means that the member is assigned to no gate.
    int gateNumber = 0;
    // Belongs to the last war and has no meaning in peace.
    bool fellInLatestWar = false;
    GuildPost guildPost;
    long long totalContribution;
};

// The state of the battle for the city, shared by its screens. One guild holds the city and assigns members to its four
// gates; a beast guards the middle. Gates are numbered from 1.
class GuildBattle {
public:
    static constexpr const char* changedNotice = "GuildBattleChanged";
    static constexpr int gateCount = 4, maxDefendersPerGate = 10;

    struct City {
        // Empty if no guild holds the city.
        std::string holderName;
        int holderLevel = 0;
        long long holderPower = 0;
        CityPhase phase = CityPhase::Peace;
        bool wasBeastReportedDead = false;
        TimePoint phaseEndsAt;
    };
    struct Beast {
        long long health = 0, maxHealth = 0;
        std::array<bool, gateCount + 1> isProtectedByGateNumber{};
    };

    // Keeps the old values of whatever the record lacks.
    void loadHolderAndPhase(const Json& record);
    void loadHoldingGuildMembers(const Json& record);
    void loadBeast(const Json& record);
    // `moves` lists defenders with their new gates.
    void moveDefenders(const Json& moves);

    const City& city() const { return city_; }
    const Beast& beast() const { return beast_; }
    bool isCityAtWar() const { return city_.phase == CityPhase::War; }
    bool isCityAtPeace() const { return city_.phase == CityPhase::Peace; }
    bool isBeastDead() const;

    // Returns whether the player's guild holds the city.
    bool ownGuildHoldsCity() const { return postInHoldingGuild_ != GuildPost::Outsider; }
    bool canManageDefence() const {
        return postInHoldingGuild_ == GuildPost::Leader || postInHoldingGuild_ == GuildPost::Deputy;
    }
    // Returns 0 if the player is assigned to no gate.
    int ownGateNumber() const { return ownGateNumber_; }
    // Sorted by power, the strongest first. Gate 0 holds the members who are assigned to none.
    const List<HoldingGuildMember>& defendersAt(int gateNumber) const {
        return membersByGateNumber_.at(std::size_t(gateNumber));
    }
    // All defenders stand again after a war.
    bool isStanding(const HoldingGuildMember& defender) const { return !isCityAtWar() || !defender.fellInLatestWar; }
    int standingDefenderCount(int gateNumber) const;
    bool knowsDefenders() const { return knowsDefenders_; }
    bool knowsBeast() const { return beast_.maxHealth > 0; }

private:
    void addMember(HoldingGuildMember member);

    City city_;
    Beast beast_;
    GuildPost postInHoldingGuild_ = GuildPost::Outsider;
    int ownGateNumber_ = 0;
    bool knowsDefenders_ = false;
    std::array<List<HoldingGuildMember>, gateCount + 1> membersByGateNumber_;
};

inline GuildBattle& guildBattle() {
    return context().model<GuildBattle>();
}

std::string gateName(int gateNumber);
