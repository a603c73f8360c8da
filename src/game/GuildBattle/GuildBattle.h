#pragma once
#include <array>
#include <string>

#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/Contestant.h"

enum class CityPhase { Peace = 1, Preparation, War };  // reader: the guilds get ready

// A member of the guild that holds the city.
struct Defender : Contestant {
    explicit Defender(const Json& reply);

    int gateNumber = 0;      // where he stands; 0: on none
    bool hasFallen = false;  // in the last war
    GuildPost post;
    long long contribution;
};

// The battle for the city, as all its screens know it. One guild holds it: its members stand on four gates, and a beast
// guards the middle. The servers decide when war begins, and who has fallen in it.
class GuildBattle {
public:
    static constexpr const char* changedNotice = "GuildBattleChanged";
    static constexpr int gateCount = 4, maxDefendersPerGate = 10;

    struct City {
        std::string holderName;  // "": no guild
        int level = 0;
        long long power = 0;
        CityPhase phase = CityPhase::Peace;
        bool isBeastDead = false;
        TimePoint phaseEndsAt;  // when the phase changes
    };
    struct Beast {
        long long health = 0, maxHealth = 0;
        std::array<bool, gateCount + 1> isProtectedByGate{};  // by gate: those where somebody still stands
    };

    // What replies tell. What the city's does not mention stays.
    void loadCity(const Json& record);
    void loadDefenders(const Json& record);
    void loadBeast(const Json& record);
    void moveDefenders(const Json& moves);  // of defenders, in this order

    const City& city() const { return city_; }
    const Beast& beast() const { return beast_; }
    bool isAtWar() const { return city_.phase == CityPhase::War; }
    bool isAtPeace() const { return city_.phase == CityPhase::Peace; }
    bool isBeastDead() const;

    bool holdsCity() const { return post_ != GuildPost::Outsider; }  // the player's guild
    bool canManageDefence() const { return post_ == GuildPost::Leader || post_ == GuildPost::Deputy; }
    int ownGateNumber() const { return ownGateNumber_; }  // 0: none
    const List<Defender>& defendersAt(int gateNumber) const {
        return defenders_.at(std::size_t(gateNumber));
    }  // the strongest first
    bool isStanding(const Defender& defender) const {
        return !isAtWar() || !defender.hasFallen;
    }  // the fallen rise after a war
    int standingCount(int gateNumber) const;
    bool knowsDefenders() const { return knowsDefenders_; }  // the server has told who they are
    bool knowsBeast() const { return beast_.maxHealth > 0; }

private:
    void addDefender(Defender defender);

    City city_;
    Beast beast_;
    GuildPost post_ = GuildPost::Outsider;
    int ownGateNumber_ = 0;
    bool knowsDefenders_ = false;
    std::array<List<Defender>, gateCount + 1> defenders_;
};

inline GuildBattle& guildBattle() {
    return context().model<GuildBattle>();
}

std::string gateName(int gateNumber);
