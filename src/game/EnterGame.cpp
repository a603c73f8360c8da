/*
 * Loads what the game needs right after the login and then opens either the home screen or the
 * opening battle. The saved guide step decides between the two, so without it the player is asked
 * to try again or to go back to the login.
 */
#include "game/EnterGame.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Navigator.h"
#include "game/Guide/NewPlayerGuide.h"
#include "game/Home/HomeScene.h"
#include "game/Player/SupportLineUp.h"
#include "net/requests/Account.h"
#include "net/requests/LineUp.h"
#include "net/requests/Welfare.h"
#include "ui/QuestionPopup.h"

namespace {

void openFirstScreen() {
    // Reads the guide's state, so the guide must have been resumed at the saved step before this
    // is called.
    if (!newPlayerGuide().isFirstBattlePending())
        return navigator().openNewScreen(ScreenId::HomeScreen, Json::object({{"showNote", true}}));
    const Json firstStage = Json::object({{"id", 110101}});
    navigator().openNewScreen(ScreenId::OpeningBattleScreen,
                              Json::object({{"grade", 1}, {"star", 0}, {"levelData", firstStage}}));
}

}  // namespace

void enterGameAfterLogin() {
    heartbeat().startAndFetchNews();
    const auto updateModels = [](const Json& reply) { player().loadOnlineGift(reply); };
    // The guide step must stay first, as its reply is read as `replies[0]`. Its errors are left to
    // the question popup below.
    List<Request> requests{{request::savedGuideStep, {}, {.callerShowsErrors = true}},
                           {request::onlineGiftState, {}, {.updateModels = updateModels, .isBackground = true}},
                           supportLineUp().stateRequest()};
    std::ranges::move(homeDataRequests(), std::back_inserter(requests));
    sendAll(sessionScope(), std::move(requests), [](const List<Json>& replies) {
        // No other reply is checked here, so a failure of the others does not by itself keep the
        // player out.
        if (const Json& guideStep = replies[0]["1"]; !replies[0].isNull()) {
            newPlayerGuide().resumeAt(guideStep.toInt());
            return openFirstScreen();
        }
        const auto giveUp = [] { navigator().openNewScreen(ScreenId::VersionCheckAndLoginScreen); };
        // Trying again runs the whole function once more, including the start of the heartbeat.
        openPopup<QuestionPopup>({.text = tr("@enterFailed"),
                                  .answers = {{tr("@loginAgain"), giveUp}, {tr("@tryAgain"), enterGameAfterLogin}}});
    });
}
