#include "game/GuildBattle/GuildBattle.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Texts.h"

Defender::Defender(const Value& reply)
    : PlayerRow(reply.with({{"name", reply["role_name"]}, {"acc", reply["role_acc"]}})),
      gate(std::clamp(reply["pos"].toInt(), 0, GuildBattle::gates)),
      fallen(reply["died"].toInt() != 0),
      job(GUILD_JOB_TYPE(reply["jop_type"].toInt())),
      contribution(reply["contribute"].toLong()) {}

void GuildBattle::loadCity(const Value& told) {
    using enum GuildBattleFightStatus;
    city_.holder = told["union_name"].toString(city_.holder);
    city_.level = told["union_level"].toInt(city_.level);
    city_.power = told["union_attack"].toLong(city_.power);
    city_.phase =
        GuildBattleFightStatus(std::clamp(told["fight_status"].toInt(int(city_.phase)), int(peace), int(war)));
    city_.beastDied = told["boss_died"].toInt(city_.beastDied) != 0;
    if (told.has("time")) city_.next = dateOf(told["time"]);
}

void GuildBattle::loadWall(const Value& told) {
    knowsDefenders_ = true;
    job_ = GUILD_JOB_TYPE(told["union_member"].toInt(int(GUILD_JOB_TYPE::others)));
    ownGate_ = 0;
    for (List<Defender>& there : defenders_) there.clear();
    for (const Value& one : told["role_card"]) put(Defender(one));
}

void GuildBattle::loadBeast(const Value& told) {
    beast_.life = told["curLife"].toLong();
    beast_.fullLife = told["maxLife"].toLong();
    for (int gate = 1; gate <= gates; ++gate)
        beast_.protectedBy[std::size_t(gate)] = told["guards"][gate - 1].toInt() != 0;
}

void GuildBattle::move(const Value& moves) {
    for (const Value& told : moves)
        for (List<Defender>& there : defenders_) {
            const std::string role = told["role_id"].toString();
            const auto one = std::ranges::find(there, role, [](const Defender& other) { return other.id.toString(); });
            if (one == there.end()) continue;
            Defender moved = *one;
            there.erase(one);
            moved.gate = std::clamp(told["pos"].toInt(), 0, gates);
            put(std::move(moved));
            break;
        }
}

void GuildBattle::put(Defender one) {
    if (one.self && holds()) ownGate_ = one.gate;
    List<Defender>& there = defenders_[std::size_t(one.gate)];
    there.insert(std::ranges::upper_bound(there, one.power, std::greater(), &Defender::power), std::move(one));
}

bool GuildBattle::beastDead() const {
    return city_.beastDied || (beast_.fullLife > 0 && beast_.life <= 0);
}

int GuildBattle::standing(int gate) const {
    return int(std::ranges::count_if(at(gate), [this](const Defender& one) { return stands(one); }));
}

std::string nameOfGate(int gate) {
    return tr(fmt::format("@GuildBattleDoor{}", gate));
}
