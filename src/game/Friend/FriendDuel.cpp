#include "game/Friend/FriendDuel.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/Stage.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

void fightFriend(Scope& asking, const Friend& opponent) {
    const auto then = [=](const Value& reply) {
        navigator().changeState(
            GAME_STATE::STATE_FRIEND_PK,
            Value::object(
                {{"data", reply}, {"id", opponent.account}, {"name", opponent.name}, {"battlepoint", opponent.power}}));
    };
    send(asking, request::fightFriend, {{"facc", opponent.account}}, {.then = then});
}

std::unique_ptr<Scene> friendDuel(const Value& told) {
    const Value fight = told["data"]["battle"];
    Duel duel;
    duel.won = fight["1"][0].toInt() == 1;
    duel.record = fight["2"][0];
    duel.kind = BattleKind::FRIEND_PK;
    duel.self = {player().name(), player().power()};
    duel.other = {told["name"].toString(), told["battlepoint"].toLong()};
    const auto look = [account = told["id"].toString()](Scope& result) { showLineUp(result, account); };
    duel.buttons = {{tr("@chakanzhenrong"), look}, {tr("@BattleReport"), [](Scope&) { toast(tr("@OpenSoon")); }}};
    duel.leave = [] { navigator().changeState(GAME_STATE::STATE_FRIENDS); };
    return duelScene(duel);
}
