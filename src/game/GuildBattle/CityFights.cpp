/*
 * Takes the player from a city battle screen through the hero picker into a fight and back.
 * chooseHeroesForCityFight asks for the candidates and opens the picker, whose start button calls
 * fight. The reply to the fight books the gains and replaces the picker by a duel scene for a
 * defender or a battle scene for the beast. Whatever becomes of the request, the screen below is
 * asked to fetch its data again.
 */
#include "game/GuildBattle/CityFights.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Battle/BattleScene.h"
#include "game/Boss/BossResults.h"
#include "game/Contest/Duel.h"
#include "game/GuildBattle/BaseCityBattleScene.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Gains.h"
#include "game/Player/PlayerSettingsKey.h"
#include "net/requests/GuildBattle.h"

namespace {

// Shows a fight that the reply has already decided. The opponent's name and power come from the
// caller, the player's power from the reply, with 1000 if it is absent. Gains are listed with a
// sign, so a count of 5 reads "+5"; they are booked elsewhere, in fight.
std::unique_ptr<Scene> makeDuel(const CityOpponent& opponent, const Json& reply) {
    constexpr int unknownPower = 1000;
    Duel duel;
    duel.isWon = reply["1"][0].toInt() == 1;
    duel.battleRecord = reply["2"][0];
    duel.player = {player().name(), reply["4"].toLong(unknownPower)};
    duel.opponent = {opponent.name, opponent.power};
    for (const ItemStack& gain : itemStacksFrom(reply["3"]))
        duel.resultLines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.battleKind = BattleKind::CityWallBattle;
    return makeDuelScene(duel);
}

// The reply to the attack serves as the first wave. The result popup reads the reply handed to
// showResult, and its gains are for display.
std::unique_ptr<Scene> makeBeastBattle(const Json& reply) {
    const auto showResult = [](BattleScene& battle, const Json& battleReply) {
        const bool isKilled = battleReply["1"][0].toInt() == 1;
        battle.open<BossAttackResultPopup>(
            {.damage = battleReply["5"].toLong(),
             .gains = itemStacksFrom(battleReply["3"]),
             .bossStateText =
                 tr("@GuildBattleBossTitle") + tr(isKilled ? "@GuildBattleBossDeaded" : "@GuildBattleBossAlive"),
             .leaveBattle = [&battle] { battle.leaveBattle(); }});
    };
    return std::make_unique<BattleScene>(
        BattleOptions{.kind = BattleKind::CityBeastBattle, .firstWaveReply = reply, .showResult = showResult});
}

// The hero picker stays open until the reply has arrived. If the reply is lost, it closes, because its heroes may have
// fallen.
void fight(HeroPickerScene& picker, const Squad& squad, const CityOpponent& opponent,
           const Scope::Handler& refetchScreen) {
    List<Json::Entry> values = {{"fmt", squadToText(squad)}, {"type", int(opponent.kind)}};
    // The beast is identified by its type alone, so it sends no id.
    if (opponent.kind == CityOpponentKind::Defender) values.emplace_back("aid", opponent.defenderRoleId);
    // Replacing the picker instead of covering it means that leaving the fight does not lead back
    // to the old choice of heroes.
    const auto then = [=, &picker](const Json& reply) {
        refetchScreen();
        scenes().replaceTop(
            picker, opponent.kind == CityOpponentKind::Defender ? makeDuel(opponent, reply) : makeBeastBattle(reply));
    };
    const auto onLostReply = [=, &picker] {
        scenes().pop(picker);
        refetchScreen();
    };
    // The gains are booked here for both kinds of fight. After a refusal the picker stays open, so
    // the player can try again.
    send(picker, request::fightForCity, std::move(values),
         {.updateModels = [](const Json& reply) { applyGains(itemStacksFrom(reply["3"])); },
          .then = then,
          .onFailure = [=](const RequestError&) { refetchScreen(); },
          .onLostReply = onLostReply});
}

}  // namespace

// The opponent is captured as a copy because it is used long after this function has returned. The
// screen may be gone when the fight ends, so its refetch is wrapped to run only while it is alive.
void chooseHeroesForCityFight(BaseCityBattleScene& screen, const CityOpponent& opponent) {
    const auto chooseHeroes =
        [=, &screen, refetchScreen = screen.onlyWhileAlive([&screen] { screen.refetch(); })](const Json& reply) {
            scenes().push(screen, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                                      .mode = SquadMode::GuildBattleSquad,
                                      .candidates = candidatesFrom(reply),
                                      .candidatePollRequest = Request{request::cityAttackSquad},
                                      .savedSquadSettingsKey = playerSettingsKey(attackSquadSettingsKey),
                                      .hintTextOverride = tr("@CityAttackHint"),
                                      .startButtonTitleOverride = tr("@Kaishitiaozhan"),
                                      .onStart = [=](HeroPickerScene& picker, const Squad& squad) {
                                          fight(picker, squad, opponent, refetchScreen);
                                      }}));
        };
    send(screen, request::cityAttackSquad, {}, {.then = chooseHeroes});
}
