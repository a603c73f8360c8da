#include "game/GuildBattle/GuildBattle.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Texts.h"

Defender::Defender(const Json& reply)
    : Contestant(reply.with({{"name", reply["role_name"]}, {"acc", reply["role_acc"]}})),
      gateNumber(std::clamp(reply["pos"].toInt(), 0, GuildBattle::gateCount)),
      hasFallen(reply["died"].toInt() != 0),
      post(GuildPost(reply["jop_type"].toInt())),
      contribution(reply["contribute"].toLong()) {}

void GuildBattle::loadCity(const Json& record) {
    using enum CityPhase;
    city_.holderName = record["union_name"].toString(city_.holderName);
    city_.level = record["union_level"].toInt(city_.level);
    city_.power = record["union_attack"].toLong(city_.power);
    city_.phase = CityPhase(std::clamp(record["fight_status"].toInt(int(city_.phase)), int(Peace), int(War)));
    city_.isBeastDead = record["boss_died"].toInt(city_.isBeastDead) != 0;
    if (record.has("time")) city_.phaseEndsAt = unixSecondsFrom(record["time"]);
}

void GuildBattle::loadDefenders(const Json& record) {
    knowsDefenders_ = true;
    post_ = GuildPost(record["union_member"].toInt(int(GuildPost::Outsider)));
    ownGateNumber_ = 0;
    for (List<Defender>& there : defenders_) there.clear();
    for (const Json& one : record["role_card"]) addDefender(Defender(one));
}

void GuildBattle::loadBeast(const Json& record) {
    beast_.health = record["curLife"].toLong();
    beast_.maxHealth = record["maxLife"].toLong();
    for (int gate = 1; gate <= gateCount; ++gate)
        beast_.isProtectedByGate[std::size_t(gate)] = record["guards"][gate - 1].toInt() != 0;
}

void GuildBattle::moveDefenders(const Json& moves) {
    for (const Json& told : moves)
        for (List<Defender>& there : defenders_) {
            const std::string role = told["role_id"].toString();
            const auto one =
                std::ranges::find(there, role, [](const Defender& other) { return other.roleId.toString(); });
            if (one == there.end()) continue;
            Defender moved = *one;
            there.erase(one);
            moved.gateNumber = std::clamp(told["pos"].toInt(), 0, gateCount);
            addDefender(std::move(moved));
            break;
        }
}

void GuildBattle::addDefender(Defender defender) {
    if (defender.isPlayer && holdsCity()) ownGateNumber_ = defender.gateNumber;
    List<Defender>& there = defenders_[std::size_t(defender.gateNumber)];
    there.insert(std::ranges::upper_bound(there, defender.power, std::greater(), &Defender::power),
                 std::move(defender));
}

bool GuildBattle::isBeastDead() const {
    return city_.isBeastDead || (beast_.maxHealth > 0 && beast_.health <= 0);
}

int GuildBattle::standingCount(int gateNumber) const {
    return int(std::ranges::count_if(defendersAt(gateNumber), [this](const Defender& one) { return isStanding(one); }));
}

std::string gateName(int gateNumber) {
    return tr(fmt::format("@GuildBattleDoor{}", gateNumber));
}
