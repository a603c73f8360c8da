#include "game/EnterGame.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Heart.h"
#include "game/Core/Navigator.h"
#include "game/Guide/Guide.h"
#include "game/Home/HomeScene.h"
#include "game/Player/Supporters.h"
#include "net/requests/Account.h"
#include "net/requests/LineUp.h"
#include "net/requests/Welfare.h"
#include "ui/Ask.h"

namespace {

void openFirstScreen() {
    if (!guide().inFirstBattle())
        return navigator().setState(GAME_STATE::STATE_MAIN_MENU, Value::object({{"showNote", true}}));
    const Value firstStage = Value::object({{"id", 110101}});
    navigator().setState(GAME_STATE::STATE_BATTLE_FISRT,
                         Value::object({{"grade", 1}, {"star", 0}, {"levelData", firstStage}}));
}

}  // namespace

void enterGame(const Value& loginReply) {
    heart().start();
    const auto keepReward = [](const Value& reply) { player().loadOnlineReward(reply); };
    List<Question> questions{{request::guideStep, {}, {.ownWords = true}},
                             {request::onlineGift, {}, {.keep = keepReward, .quiet = true}},
                             supporters().question()};
    std::ranges::move(newsOfHome(), std::back_inserter(questions));
    sendAll(thisLogin(), std::move(questions), [loginReply](const List<Value>& replies) {
        if (const Value& plot = replies[0]["1"]; !replies[0].isNull()) {
            guide().begin(plot.toInt());
            return openFirstScreen();
        }
        const auto giveUp = [] { navigator().setState(GAME_STATE::STATE_VERSIONCHECK); };
        openPopup<Ask>(
            {.text = tr("@enterFailed"),
             .answers = {{tr("@loginAgain"), giveUp}, {tr("@tryAgain"), [loginReply] { enterGame(loginReply); }}}});
    });
}
