#include "game/Tournament/TournamentScene.h"

#include "game/Core/Navigator.h"
#include "game/Tournament/TournamentOpponents.h"
#include "game/Tournament/TournamentRivals.h"
#include "game/Tournament/TournamentShop.h"

TournamentScene::TournamentScene(int page) : BaseScene({.content = "contest/tournament", .stamina = true}) {
    pages({{"@Challenge", {}, makePage<TournamentOpponents>()},
           {"@Revenge", {}, makePage<TournamentRivals>(Tournament::Revenge)},
           {"@kfs_duihuan", {}, makePage<ShopPage>(tournamentShop())},
           {"@ContestRanks", {}, makePage<TournamentRivals>(Tournament::OfTheRanks)}},
          page);
}

void TournamentScene::back() {
    navigator().changeState(GAME_STATE::STATE_HUODONG);
}
