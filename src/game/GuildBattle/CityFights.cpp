#include "game/GuildBattle/CityFights.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Battle/BattleScene.h"
#include "game/Boss/BossResults.h"
#include "game/Contest/DuelReplay.h"
#include "game/GuildBattle/CityBattleScene.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Gains.h"
#include "game/Player/PlayerSettingsKey.h"
#include "net/requests/GuildBattle.h"

namespace {

std::unique_ptr<Scene> duelWith(const CityOpponent& opponent, const Json& reply) {
    constexpr int unknownPower = 1000;
    DuelReplay duel;
    duel.isWon = reply["1"][0].toInt() == 1;
    duel.battleRecord = reply["2"][0];
    duel.player = {player().name(), reply["4"].toLong(unknownPower)};
    duel.opponent = {opponent.name, opponent.power};
    for (const ItemStack& gain : itemStacksFrom(reply["3"]))
        duel.resultLines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.battleKind = BattleKind::CityWallBattle;
    return makeDuelScene(duel);
}

std::unique_ptr<Scene> blowAtBeast(const Json& reply) {
    const auto end = [](BattleScene& battle, const Json& told) {
        const bool killed = told["1"][0].toInt() == 1;
        battle.open<BossHitResultPopup>(
            {.damage = told["5"].toLong(),
             .gains = itemStacksFrom(told["3"]),
             .bossStateText =
                 tr("@GuildBattleBossTitle") + tr(killed ? "@GuildBattleBossDeaded" : "@GuildBattleBossAlive"),
             .onLeave = [&battle] { battle.leaveBattle(); }});
    };
    return std::make_unique<BattleScene>(
        BattleOptions{.kind = BattleKind::CityBeastBattle, .knownReply = reply, .showResult = end});
}

// The hero picker stays open until the reply has arrived. If the reply is lost, it closes, because its heroes may have
// fallen.
void fight(HeroPickerScene& picker, const Squad& squad, const CityOpponent& opponent, const Scope::Handler& renew) {
    List<Json::Entry> values = {{"fmt", squadToText(squad)}, {"type", int(opponent.kind)}};
    if (opponent.kind == CityOpponentKind::Defender) values.emplace_back("aid", opponent.id);
    const auto then = [=, &picker](const Json& reply) {
        renew();
        scenes().replace(picker,
                         opponent.kind == CityOpponentKind::Defender ? duelWith(opponent, reply) : blowAtBeast(reply));
    };
    const auto doubtful = [=, &picker] {
        scenes().pop(picker);
        renew();
    };
    send(picker, request::fightForCity, std::move(values),
         {.updateModels = [](const Json& reply) { addGains(itemStacksFrom(reply["3"])); },
          .then = then,
          .onFailure = [=](const RequestError&) { renew(); },
          .onLostReply = doubtful});
}

}  // namespace

void startCityFight(CityBattleScene& screen, const CityOpponent& opponent) {
    const auto choose = [=, &screen,
                         renew = screen.onlyWhileAlive([&screen] { screen.refetch(); })](const Json& reply) {
        scenes().push(screen, std::make_unique<HeroPickerScene>(
                                  HeroPickerScene::Options{.mode = SquadMode::GuildBattleSquad,
                                                           .candidates = candidatesFrom(reply),
                                                           .refetchRequest = Request{request::cityAttackers},
                                                           .settingsKey = playerSettingsKey(attackSquadKey),
                                                           .hintText = tr("@CityAttackHint"),
                                                           .startTitle = tr("@Kaishitiaozhan"),
                                                           .onStart = [=](HeroPickerScene& picker, const Squad& squad) {
                                                               fight(picker, squad, opponent, renew);
                                                           }}));
    };
    send(screen, request::cityAttackers, {}, {.then = choose});
}
