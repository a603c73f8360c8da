#pragma once
#include <array>
#include <string>

#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "game/Contest/PlayerRow.h"

enum class GuildBattleFightStatus { peace = 1, reader, war };  // reader: the guilds get ready

// A member of the guild that holds the city.
struct Defender : PlayerRow {
    explicit Defender(const Value& reply);

    int gate = 0;         // where he stands; 0: on none
    bool fallen = false;  // in the last war
    GUILD_JOB_TYPE job;
    long long contribution;
};

// The battle for the city, as all its screens know it. One guild holds it: its members stand on four gates, and a beast
// guards the middle. The servers decide when war begins, and who has fallen in it.
class GuildBattle {
public:
    static constexpr const char* changed = "GuildBattleChanged";
    static constexpr int gates = 4, mostAtGate = 10;

    struct City {
        std::string holder;  // "": no guild
        int level = 0;
        long long power = 0;
        GuildBattleFightStatus phase = GuildBattleFightStatus::peace;
        bool beastDied = false;
        Moment next;  // when the phase changes
    };
    struct Beast {
        long long life = 0, fullLife = 0;
        std::array<bool, gates + 1> protectedBy{};  // by gate: those where somebody still stands
    };

    // What replies tell. What the city's does not mention stays.
    void loadCity(const Value& told);
    void loadWall(const Value& told);
    void loadBeast(const Value& told);
    void move(const Value& moves);  // of defenders, in this order

    const City& city() const { return city_; }
    const Beast& beast() const { return beast_; }
    bool atWar() const { return city_.phase == GuildBattleFightStatus::war; }
    bool atPeace() const { return city_.phase == GuildBattleFightStatus::peace; }
    bool beastDead() const;

    bool holds() const { return job_ != GUILD_JOB_TYPE::others; }  // the player's guild
    bool leads() const { return job_ == GUILD_JOB_TYPE::leader || job_ == GUILD_JOB_TYPE::assistant; }
    int ownGate() const { return ownGate_; }                                               // 0: none
    const List<Defender>& at(int gate) const { return defenders_.at(std::size_t(gate)); }  // the strongest first
    bool stands(const Defender& one) const { return !atWar() || !one.fallen; }  // the fallen rise after a war
    int standing(int gate) const;
    bool knowsDefenders() const { return knowsDefenders_; }  // the server has told who they are
    bool knowsBeast() const { return beast_.fullLife > 0; }

private:
    void put(Defender one);

    City city_;
    Beast beast_;
    GUILD_JOB_TYPE job_ = GUILD_JOB_TYPE::others;
    int ownGate_ = 0;
    bool knowsDefenders_ = false;
    std::array<List<Defender>, gates + 1> defenders_;
};

inline GuildBattle& guildBattle() {
    return context().model<GuildBattle>();
}

std::string nameOfGate(int gate);
