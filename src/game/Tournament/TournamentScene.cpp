#include "game/Tournament/TournamentScene.h"

#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Owned/OwnedScene.h"
#include "game/Tournament/TournamentOpponents.h"
#include "game/Tournament/TournamentRivals.h"
#include "game/Tournament/TournamentShop.h"
#include "ui/Toast.h"

TournamentScene::TournamentScene(const Value& arg) : BaseScene({.content = "contest/tournament", .stamina = true}) {
    const Page first = Page(std::clamp(arg["tabindex"].toInt(Opponents), int(Opponents), int(Ranks)));
    nameTabs(ui, {tr("@Challenge"), tr("@Revenge"), tr("@kfs_duihuan"), tr("@ContestRanks")});
    tabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tab) { show(Page(tab + 1)); }, first - 1);
    show(first);
    if (const std::string points = arg["extraMsg"].toString(); !points.empty()) toast(tr("@TheGetScore", points));
}

void TournamentScene::back() {
    navigator().changeState(GAME_STATE::STATE_HUODONG);
}

// What the one before has asked for is no longer of interest.
void TournamentScene::show(Page page) {
    Node& room = ui["page"];
    room.removeChildren();
    if (page == Opponents)
        room.make<TournamentOpponents>(room.size());
    else if (page == Shop)
        room.make<ShopPage>(room.size(), tournamentShop());
    else
        room.make<TournamentRivals>(room.size(), page == Enemies ? Tournament::Revenge : Tournament::OfTheRanks);
}
