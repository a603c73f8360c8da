#include "game/Tournament/TournamentScene.h"

#include "data/GameTime.h"
#include "game/Contest/Duel.h"
#include "game/Core/Navigator.h"
#include "game/Tournament/TournamentOpponents.h"
#include "game/Tournament/TournamentRivals.h"
#include "game/Tournament/TournamentShop.h"

namespace {

constexpr double aMoment = 5;  // between two looks at the clock

// From Monday to Saturday evening. It only tells when to ask: the servers know whether it is over.
bool isContestTime() {
    constexpr int sunday = 0, saturday = 6, lastHour = 22;
    const std::tm now = gameTime().local();
    return now.tm_wday != sunday && (now.tm_wday != saturday || now.tm_hour < lastHour);
}

}  // namespace

TournamentScene::TournamentScene(int page) : BaseScene({.content = "contest/tournament", .stamina = true}) {
    ui.text("costLabel", std::to_string(duelEnergy));
    pages({{"@Challenge", {}, makePage<TournamentOpponents>()},
           {"@Revenge", {}, makePage<TournamentRivals>(Tournament::Revenge)},
           {"@kfs_duihuan", {}, makePage<ShopPage>(tournamentShop())},
           {"@ContestRanks", {}, makePage<TournamentRivals>(Tournament::OfTheRanks)}},
          page);
    every(aMoment, [this, running = isContestTime()]() mutable {
        const bool ran = std::exchange(running, isContestTime());
        if (ran && !running) post(offersChanged);
    });
}

void TournamentScene::back() {
    navigator().changeState(GAME_STATE::STATE_HUODONG);
}
