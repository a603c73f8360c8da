#include "game/Tournament/TournamentScene.h"

#include "data/NoticeNames.h"
#include "data/ServerClock.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/Tournament/TournamentOpponentsPage.h"
#include "game/Tournament/TournamentRivalsPage.h"
#include "game/Tournament/TournamentShop.h"

namespace {

constexpr double checkIntervalSeconds = 5;

// The tournament runs from Monday to Saturday evening. The result only decides when to ask the server, which knows
// whether the tournament is over.
bool isTournamentTime() {
    constexpr int sunday = 0, saturday = 6, lastHour = 22;
    const std::tm now = serverClock().timeInPhoneZone();
    return now.tm_wday != sunday && (now.tm_wday != saturday || now.tm_hour < lastHour);
}

}  // namespace

TournamentScene::TournamentScene(int pageNumber)
    : BaseScene({.contentLayout = "contest/tournament", .showsStaminaInsteadOfMoney = true}) {
    ui.setText("costLabel", std::to_string(duelEnergyCost));
    addPages({{"@Challenge", {}, pageBuilder<TournamentOpponentsPage>()},
              {"@Revenge", {}, pageBuilder<TournamentRivalsPage>(Tournament::Revenge)},
              {"@kfs_duihuan", {}, pageBuilder<ShopPage>(tournamentShopConfig())},
              {"@ContestRanks", {}, pageBuilder<TournamentRivalsPage>(Tournament::FromRanking)}},
             pageNumber);
    runEvery(checkIntervalSeconds, [isRunning = isTournamentTime()]() mutable {
        const bool wasRunning = std::exchange(isRunning, isTournamentTime());
        if (wasRunning && !isRunning) postNotice(NoticeKey::offersChanged);
    });
}

void TournamentScene::goBack() {
    navigator().goToScreen(ScreenId::ChallengesScreen);
}
