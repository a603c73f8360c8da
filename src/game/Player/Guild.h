#pragma once
#include <map>
#include <string>

#include "data/GameTime.h"
#include "data/GuildTypes.h"
#include "data/Json.h"
#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

std::string nameOf(GuildPost post);
std::string nameOf(GuildBuilding building);

inline constexpr const char* guildChanged = "guild.changed";  // comes after each change of what follows

// The guild that the player belongs to, as all its screens know it. Replies fill it; what one does not mention stays.
// What he has contributed and may still spend is in his purse.
class Guild {
public:
    void load(const Json& entry);                // of union/enterUnion
    void loadRecord(const Json& record);         // of union/createUnion: he is in one now, and this is all of it
    bool isMember() const { return isMember_; }  // as he was told when he last came
    bool isLoaded() const { return isLoaded_; }  // he was told since he logged in

    struct Update {
        Json id, post, funds, memberCount, notice, declaration;
    };
    void update(const Update& update);
    void setBuildingLevel(GuildBuilding building, const Json& level);

    const InstanceId& id() const { return record_.id; }  // requests name it; empty: none is known
    const std::string& name() const { return record_.name; }
    const std::string& notice() const { return record_.notice; }            // for the members
    const std::string& declaration() const { return record_.declaration; }  // for everybody else
    const Json& leaderRoleId() const { return record_.leaderRoleId; }       // his role's id, as it was told
    GuildPost post() const { return record_.post; }                         // the player's own post
    bool canManage() const { return post() == GuildPost::Leader || post() == GuildPost::Deputy; }
    bool canAnswerApplicants() const { return isMember_ && post() != GuildPost::Member; }
    long long funds() const { return record_.funds; }
    long long totalPower() const { return record_.totalPower; }  // of all members
    int memberCount() const { return record_.memberCount; }
    int maxMembers() const { return record_.maxMembers; }
    int buildingLevel(GuildBuilding building = GuildBuilding::MainHall) const;

    // While a leader stays away his members may offer to follow him.
    struct LeaderChange {
        bool isRunning = false;
        LeaderCandidacy ownState = LeaderCandidacy::NotAllowed;
        List<std::string> supporters;
        TimePoint endsAt;
    };
    const LeaderChange& leaderChange() const { return leaderChange_; }
    void setLeaderChange(const Json& record);               // nothing: it is over
    void extendLeaderChange(const Json& remainingSeconds);  // in seconds; the rest is as it was

private:
    struct Record {
        InstanceId id;
        int memberCount = 0, maxMembers = 0;
        std::string name, notice, declaration;
        Json leaderRoleId;
        GuildPost post = GuildPost::Member;
        long long funds = 0, totalPower = 0;
        std::map<GuildBuilding, int> buildingLevels;
    };

    bool isMember_ = false, isLoaded_ = false;
    Record record_;
    LeaderChange leaderChange_;
};

inline Guild& ownGuild() {
    return context().model<Guild>();
}

Request ownGuildRequest();                                         // whether he has one, and all of it
void refetchGuild(Scope& owner, std::function<void()> then = {});  // the same, until there is an answer

// What a screen of the guild asks before it is built. The answer also tells the player's post, which others may change.
Request guildRequest(const RequestType& request, List<Json::Entry> values = {});

bool isSelf(const Json& member);  // whoever the guild tells of is the player

// By the table of buildings: how far one can be raised, what the next level costs the guild, and which other building
// has to grow before; "": none.
int maxBuildingLevel(GuildBuilding building);
long long upgradeCost(GuildBuilding building);
std::string missingRequirement(GuildBuilding building);

// Asks whether a building shall grow, and has it done; `onRead` comes with the answer, or with nothing if that got
// lost, after the guild knows its level and funds.
void confirmUpgrade(Scope& owner, GuildBuilding building, std::function<void(const Json& reply)> then = {});
