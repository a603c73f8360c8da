#include "game/Friend/FriendDuel.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "game/Contest/DuelReplay.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

void startFriendDuel(Scope& owner, const Friend& opponent) {
    const auto then = [=](const Json& reply) {
        navigator().goToScreen(
            ScreenId::FriendBattleScreen,
            Json::object(
                {{"data", reply}, {"id", opponent.account}, {"name", opponent.name}, {"battlepoint", opponent.power}}));
    };
    send(owner, request::fightFriend, {{"facc", opponent.account}}, {.then = then});
}

std::unique_ptr<Scene> makeFriendDuelScene(const Json& told) {
    const Json fight = told["data"]["battle"];
    DuelReplay duelData;
    duelData.isWon = fight["1"][0].toInt() == 1;
    duelData.battleRecord = fight["2"][0];
    duelData.battleKind = BattleKind::FriendBattle;
    duelData.player = {player().name(), player().power()};
    duelData.opponent = {told["name"].toString(), told["battlepoint"].toLong()};
    const auto look = [account = told["id"].toString()](Scope& result) { openOtherLineUp(result, account); };
    duelData.extraButtons = {{tr("@chakanzhenrong"), look},
                             {tr("@BattleReport"), [](Scope&) { showToast(tr("@OpenSoon")); }}};
    duelData.onLeave = [] { navigator().goToScreen(ScreenId::FriendsScreen); };
    return makeDuelScene(duelData);
}
