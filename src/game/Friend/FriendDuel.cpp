/*
 * Requests a duel with a friend and later builds the replay from the reply. The two halves meet
 * only through the JSON argument of the battle screen, so its keys must match on both sides.
 */
#include "game/Friend/FriendDuel.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/SceneManager.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/Social.h"
#include "ui/Toast.h"

void startFriendDuel(Scope& owner, const ListedPlayer& opponent) {
    // Captures a copy of the opponent, because the reference may no longer be valid when the reply
    // arrives.
    const auto then = [=](const Json& reply) {
        navigator().goToScreen(
            ScreenId::FriendBattleScreen,
            Json::object(
                {{"data", reply}, {"id", opponent.account}, {"name", opponent.name}, {"battlepoint", opponent.power}}));
    };
    send(owner, request::fightFriend, {{"facc", opponent.account}}, {.then = then});
}

std::unique_ptr<Scene> makeFriendDuelScene(const Json& replyAndOpponent) {
    const Json battleReply = replyAndOpponent["data"]["battle"];
    Duel replay;
    replay.isWon = battleReply["1"][0].toInt() == 1;
    // Both the result and the record are lists in the reply, and the first entry of each is used.
    replay.battleRecord = battleReply["2"][0];
    replay.battleKind = BattleKind::FriendBattle;
    replay.player = {player().name(), player().power()};
    replay.opponent = {replyAndOpponent["name"].toString(), replyAndOpponent["battlepoint"].toLong()};
    const auto showLineUp = [account = replyAndOpponent["id"].toString()](Scope& result) {
        openOtherLineUp(result, account);
    };
    replay.extraVictoryButtons = {{tr("@chakanzhenrong"), showLineUp},
                                  {tr("@BattleReport"), [](Scope&) { showToast(tr("@OpenSoon")); }}};
    // Leaving the battle leads back to the friends instead of the usual destination.
    replay.leaveBattleOverride = [] { navigator().goToScreen(ScreenId::FriendsScreen); };
    return makeDuelScene(replay);
}
