#pragma once
#include <map>
#include <string>

#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "data/Owned.h"
#include "data/Value.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

std::string nameOf(GUILD_JOB_TYPE job);
std::string nameOf(GUILD_BUILD_TYPE building);

inline constexpr const char* guildChanged = "guild.changed";  // comes after each change of what follows

// The guild that the player belongs to, as all its screens know it. Replies fill it; what one does not mention stays.
// What he has contributed and may still spend is in his purse.
class Guild {
public:
    void load(const Value& entry);           // of union/enterUnion
    void found(const Value& record);         // of union/createUnion: he is in one now, and this is all of it
    bool member() const { return member_; }  // as he was told when he last came
    bool known() const { return known_; }    // he was told since he logged in

    struct Changes {
        Value id, job, funds, members, notice, declaration;
    };
    void set(const Changes& now);
    void setLevel(GUILD_BUILD_TYPE building, const Value& level);

    const ObjectId& id() const { return record_.id; }  // requests name it; empty: none is known
    const std::string& name() const { return record_.name; }
    const std::string& notice() const { return record_.notice; }            // for the members
    const std::string& declaration() const { return record_.declaration; }  // for everybody else
    const Value& leader() const { return record_.leader; }                  // his role's id, as it was told
    GUILD_JOB_TYPE job() const { return record_.job; }                      // the player's own post
    bool leads() const { return job() == GUILD_JOB_TYPE::leader || job() == GUILD_JOB_TYPE::assistant; }
    bool answersApplicants() const { return member_ && job() != GUILD_JOB_TYPE::normal; }
    long long funds() const { return record_.funds; }
    long long power() const { return record_.power; }  // of all members
    int members() const { return record_.members; }
    int mostMembers() const { return record_.mostMembers; }
    int level(GUILD_BUILD_TYPE building = GUILD_BUILD_TYPE::dadian) const;

    // While a leader stays away his members may offer to follow him.
    struct Takeover {
        bool on = false;
        GUILD_ZIJIAN_STATE own = GUILD_ZIJIAN_STATE::disable;
        List<std::string> names;
        Moment until;
    };
    const Takeover& takeover() const { return takeover_; }
    void setTakeover(const Value& told);       // nothing: it is over
    void goOnWithTakeover(const Value& time);  // in seconds; the rest is as it was

private:
    struct Record {
        ObjectId id;
        int members = 0, mostMembers = 0;
        std::string name, notice, declaration;
        Value leader;
        GUILD_JOB_TYPE job = GUILD_JOB_TYPE::normal;
        long long funds = 0, power = 0;
        std::map<GUILD_BUILD_TYPE, int> levels;
    };

    bool member_ = false, known_ = false;
    Record record_;
    Takeover takeover_;
};

inline Guild& ownGuild() {
    return context().model<Guild>();
}

Question askForGuild();                                           // whether he has one, and all of it
void renewGuild(Scope& asking, std::function<void()> then = {});  // the same, until there is an answer

// What a screen of the guild asks before it is built. The answer also tells the player's post, which others may change.
Question askGuild(const Request& request, List<Value::Entry> values = {});

bool isSelf(const Value& member);  // whoever the guild tells of is the player

// By the table of buildings: how far one can be raised, what the next level costs the guild, and which other building
// has to grow before; "": none.
int highestLevel(GUILD_BUILD_TYPE building);
long long costOfRaising(GUILD_BUILD_TYPE building);
std::string neededFor(GUILD_BUILD_TYPE building);

// Asks whether a building shall grow, and has it done; `then` comes with the answer, or with nothing if that got lost,
// after the guild knows its level and funds.
void raiseBuilding(Scope& asking, GUILD_BUILD_TYPE building, std::function<void(const Value& reply)> then = {});
