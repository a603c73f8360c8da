#pragma once
#include <map>
#include <string>

#include "data/GuildTypes.h"
#include "data/Json.h"
#include "data/OwnedItem.h"
#include "data/ServerClock.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"

std::string nameOf(GuildPost post);
std::string nameOf(GuildBuilding building);

// This notice follows each change of `ownGuild()`.
inline constexpr const char* guildChangedNotice = "guild.changed";

// The guild that the player belongs to. Replies fill it, and what a reply leaves out stays as it was. The contribution
// that the player can spend is in `purse()`.
class Guild {
public:
    // Takes over the reply to union/enterUnion.
    void load(const Json& reply);
    // Takes over the complete record of the guild, which makes the player a member.
    void loadRecord(const Json& record);
    bool isMember() const { return isMember_; }
    bool isMembershipKnown() const { return isMembershipKnown_; }

    struct PartialUpdate {
        Json id, post, funds, memberCount, memberMessage, publicDeclaration;
    };
    void applyUpdate(const PartialUpdate& update);
    void setBuildingLevel(GuildBuilding building, const Json& level);

    // The id is empty if no guild is known.
    const InstanceId& id() const { return state_.id; }
    const std::string& name() const { return state_.name; }
    // The members read this text.
    const std::string& memberMessage() const { return state_.memberMessage; }
    // Other players read this text.
    const std::string& publicDeclaration() const { return state_.publicDeclaration; }
    const Json& leaderRoleId() const { return state_.leaderRoleId; }
    GuildPost ownPost() const { return state_.post; }
    bool canManage() const { return ownPost() == GuildPost::Leader || ownPost() == GuildPost::Deputy; }
    bool canAnswerApplicants() const { return isMember_ && ownPost() != GuildPost::Member; }
    long long funds() const { return state_.funds; }
    long long totalPower() const { return state_.totalPower; }
    int memberCount() const { return state_.memberCount; }
    int maxMembers() const { return state_.maxMembers; }
    int buildingLevel(GuildBuilding building = GuildBuilding::MainHall) const;

    // If the leader stays away, other members can offer to take over.
    struct LeaderTakeover {
        bool isRunning = false;
        LeaderCandidacy ownState = LeaderCandidacy::NotAllowed;
        List<std::string> candidateNames;
        TimePoint endsAt;
    };
    const LeaderTakeover& leaderTakeover() const { return leaderTakeover_; }
    // A null record ends the takeover.
    void setLeaderTakeover(const Json& record);
    void setLeaderTakeoverEnd(const Json& remainingSeconds);

private:
    struct State {
        InstanceId id;
        int memberCount = 0, maxMembers = 0;
        std::string name, memberMessage, publicDeclaration;
        Json leaderRoleId;
        GuildPost post = GuildPost::Member;
        long long funds = 0, totalPower = 0;
        std::map<GuildBuilding, int> buildingLevels;
    };

    bool isMember_ = false, isMembershipKnown_ = false;
    State state_;
    LeaderTakeover leaderTakeover_;
};

inline Guild& ownGuild() {
    return context().model<Guild>();
}

Request ownGuildRequest();
// Repeats the request until there is a reply.
void refetchGuild(Scope& owner, std::function<void()> then = {});

// Returns a request for a screen of the guild. Its reply also contains the player's post, which others may have
// changed.
Request requestUpdatingOwnPost(const RequestType& requestType, List<Json::Entry> values = {});

bool isOwnMemberRecord(const Json& member);

int maxBuildingLevel(GuildBuilding building);
// The guild pays this from its funds.
long long upgradeCostInGuildFunds(GuildBuilding building);
// Names the building that has to be upgraded first, or returns "".
std::string buildingToUpgradeFirstOrEmpty(GuildBuilding building);

// Asks the player whether to upgrade the building, and upgrades it. `then` gets the reply, or null if the reply was
// lost and the guild has been fetched again.
void confirmBuildingUpgrade(Scope& owner, GuildBuilding building, std::function<void(const Json& reply)> then = {});
