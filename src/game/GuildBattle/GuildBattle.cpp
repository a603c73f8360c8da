/*
 * Turns server records into the state of the city battle that the screens read. The loaders fill
 * the city, the members and the beast separately, and addMember() is the one place that files a
 * member under a gate, keeping the order by power and the player's own gate number in step. A move
 * takes the member out of the old list and files it anew.
 */
#include "game/GuildBattle/GuildBattle.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Texts.h"

// Limits the gate to 0 to 4, because addMember() uses it as an index: 7 becomes 4, -1 becomes 0.
HoldingGuildMember::HoldingGuildMember(const Json& reply)
    : Contestant(reply.with({{"name", reply["role_name"]}, {"acc", reply["role_acc"]}})),
      gateNumber(std::clamp(reply["pos"].toInt(), 0, GuildBattle::gateCount)),
      fellInLatestWar(reply["died"].toInt() != 0),
      guildPost(GuildPost(reply["jop_type"].toInt())),
      totalContribution(reply["contribute"].toLong()) {}

void GuildBattle::loadHolderAndPhase(const Json& record) {
    using enum CityPhase;
    city_.holderName = record["union_name"].toString(city_.holderName);
    city_.holderLevel = record["union_level"].toInt(city_.holderLevel);
    city_.holderPower = record["union_attack"].toLong(city_.holderPower);
    city_.phase = CityPhase(std::clamp(record["fight_status"].toInt(int(city_.phase)), int(Peace), int(War)));
    city_.wasBeastReportedDead = record["boss_died"].toInt(city_.wasBeastReportedDead) != 0;
    if (record.has("time")) city_.phaseEndsAt = TimePoint(unixSecondsFrom(record["time"]));
}

void GuildBattle::loadHoldingGuildMembers(const Json& record) {
    knowsDefenders_ = true;
    // Must be set before the members are added, because addMember() records the player's gate only
    // if the player's guild holds the city. A record without the post makes the player an
    // outsider.
    postInHoldingGuild_ = GuildPost(record["union_member"].toInt(int(GuildPost::Outsider)));
    ownGateNumber_ = 0;
    for (List<HoldingGuildMember>& defendersAtGate : membersByGateNumber_) defendersAtGate.clear();
    for (const Json& memberRecord : record["role_card"]) addMember(HoldingGuildMember(memberRecord));
}

void GuildBattle::loadBeast(const Json& record) {
    beast_.health = record["curLife"].toLong();
    beast_.maxHealth = record["maxLife"].toLong();
    for (int gate = 1; gate <= gateCount; ++gate)
        beast_.isProtectedByGateNumber[std::size_t(gate)] = record["guards"][gate - 1].toInt() != 0;
}

void GuildBattle::moveDefenders(const Json& moves) {
    for (const Json& move : moves)
        for (List<HoldingGuildMember>& defendersAtGate : membersByGateNumber_) {
            const std::string roleId = move["role_id"].toString();
            const auto found = std::ranges::find(
                defendersAtGate, roleId, [](const HoldingGuildMember& other) { return other.roleId.toString(); });
            if (found == defendersAtGate.end()) continue;
            HoldingGuildMember moved = *found;
            defendersAtGate.erase(found);
            moved.gateNumber = std::clamp(move["pos"].toInt(), 0, gateCount);
            addMember(std::move(moved));
            // Ends the search at the old gate; otherwise a member moved from gate 1 to 3 would be
            // found and moved once more at 3.
            break;
        }
}

void GuildBattle::addMember(HoldingGuildMember member) {
    if (member.isSelf && ownGuildHoldsCity()) ownGateNumber_ = member.gateNumber;
    List<HoldingGuildMember>& defendersAtGate = membersByGateNumber_[std::size_t(member.gateNumber)];
    // Equals keep their order of arrival: a power of 50 added to 80, 50, 30 lands third.
    defendersAtGate.insert(
        std::ranges::upper_bound(defendersAtGate, member.power, std::greater(), &HoldingGuildMember::power),
        std::move(member));
}

bool GuildBattle::isBeastDead() const {
    // Without the test of maxHealth, a beast not loaded yet, with 0 of 0, would count as dead.
    return city_.wasBeastReportedDead || (beast_.maxHealth > 0 && beast_.health <= 0);
}

int GuildBattle::standingDefenderCount(int gateNumber) const {
    return int(std::ranges::count_if(defendersAt(gateNumber),
                                     [this](const HoldingGuildMember& one) { return isStanding(one); }));
}

std::string gateName(int gateNumber) {
    return tr(fmt::format("@GuildBattleDoor{}", gateNumber));
}
