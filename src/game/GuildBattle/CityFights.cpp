#include "game/GuildBattle/CityFights.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Battle/BattleHost.h"
#include "game/Boss/BossResults.h"
#include "game/Contest/Duel.h"
#include "game/GuildBattle/CityScreen.h"
#include "game/LineUp/HeroPicker.h"
#include "game/Player/Gains.h"
#include "game/Player/OwnKey.h"
#include "net/requests/GuildBattle.h"

namespace {

std::unique_ptr<Scene> duelWith(const CityOpponent& opponent, const Value& reply) {
    constexpr int unknownPower = 1000;
    Duel duel;
    duel.won = reply["1"][0].toInt() == 1;
    duel.record = reply["2"][0];
    duel.self = {player().name(), reply["4"].toLong(unknownPower)};
    duel.other = {opponent.name, opponent.power};
    for (const Reward& gain : rewardsFrom(reply["3"]))
        duel.lines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.kind = BattleKind::GUILD_BATTLE_WALL_FIGHT;
    return duelScene(duel);
}

std::unique_ptr<Scene> blowAtBeast(const Value& reply) {
    const auto end = [](BattleHost& battle, const Value& told) {
        const bool killed = told["1"][0].toInt() == 1;
        battle.open<BlowBox>(
            {.damage = told["5"].toLong(),
             .gains = rewardsFrom(told["3"]),
             .outcome = tr("@GuildBattleBossTitle") + tr(killed ? "@GuildBattleBossDeaded" : "@GuildBattleBossAlive"),
             .leave = [&battle] { battle.leave(); }});
    };
    return std::make_unique<BattleHost>(Battle{.kind = BattleKind::GUILD_BATTLE_WALL_BOSS, .reply = reply, .end = end});
}

// The picker stays until there is an answer. If that got lost, its heroes may have fallen.
void fight(HeroPicker& picker, const Squad& squad, const CityOpponent& opponent, const Scope::Handler& renew) {
    List<Value::Entry> values = {{"fmt", squadText(squad)}, {"type", int(opponent.kind)}};
    if (opponent.kind == CityFight::Defender) values.emplace_back("aid", opponent.id);
    const auto then = [=, &picker](const Value& reply) {
        renew();
        stage().replace(picker, opponent.kind == CityFight::Defender ? duelWith(opponent, reply) : blowAtBeast(reply));
    };
    const auto doubtful = [=, &picker] {
        stage().pop(picker);
        renew();
    };
    send(picker, request::fightForCity, std::move(values),
         {.keep = [](const Value& reply) { won(rewardsFrom(reply["3"])); },
          .then = then,
          .failed = [=](const Refusal&) { renew(); },
          .doubtful = doubtful});
}

}  // namespace

void attack(CityScreen& asking, const CityOpponent& opponent) {
    const auto choose = [=, &asking, renew = asking.guard([&asking] { asking.renew(); })](const Value& reply) {
        stage().push(
            asking,
            std::make_unique<HeroPicker>(HeroPicker::Options{
                .mode = FormSettingType::BangPaiZhanType,
                .heroes = candidatesFrom(reply),
                .again = Question{request::cityAttackers},
                .memory = ownKey(attackSquad),
                .hint = tr("@CityAttackHint"),
                .start = tr("@Kaishitiaozhan"),
                .done = [=](HeroPicker& picker, const Squad& squad) { fight(picker, squad, opponent, renew); }}));
    };
    send(asking, request::cityAttackers, {}, {.then = choose});
}
