#include "game/Tournament/TournamentRivalsPage.h"

#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Squad.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {
constexpr int ranksThatChallenge = 19;
}

TournamentRivalsPage::TournamentRivalsPage(Size size, Tournament::OpponentSource kind)
    : Page(size, "contest/rivals"), source_(kind) {
    ui.setVisible("ranksPart", kind == Tournament::FromRanking);
    refetch();
}

void TournamentRivalsPage::refetch() {
    const auto then = [this](const Json& reply) {
        rivals_ = contestantsFrom(reply["list"]);
        const bool revenge = source_ == Tournament::Revenge;
        const Json self = revenge ? reply : reply["self"];
        remainingTries_ = self["challengeTimes"].toInt();
        ownPosition_ = self["rank"].toInt();
        ui.setText("ownLabel", ownPosition_ ? tr("@Ranking", ownPosition_) : tr("@OverRank2000"));
        const auto look = [this](const Contestant& one) { openOtherLineUp(*this, one.account); };
        rows_.attachTo(ui["listView"], {.records = [this] { return rivals_; },
                                        .layout = contestantRowLayout,
                                        .fillRow = [this](Ui& row, const Contestant& one) { fillRow(row, one); },
                                        .onPartTap = {{"actionBtn", [this](const Contestant& one) { fight(one); }}},
                                        .onRowTap = revenge ? nullptr : std::function<void(const Contestant&)>(look),
                                        .emptyText = tr(revenge ? "@NoEnemies" : "@NobodyRanked")});
    };
    fetchWithRetries(*this, source_ == Tournament::Revenge ? request::tournamentEnemies : request::tournamentRanking,
                     {}, then);
}

bool TournamentRivalsPage::checkTries() const {
    return ownPosition_ > 0 && ownPosition_ <= ranksThatChallenge;
}

void TournamentRivalsPage::fillRow(Ui& row, const Contestant& rival) const {
    if (source_ == Tournament::Revenge)
        return ::show(row, rival, {.actionTitle = tr("@Revenge"), .maxHeroes = maxSquadSize});
    ::show(row, rival,
           {.details = tr("@Score", rival.score),
            .actionTitle = checkTries() && !rival.isPlayer ? tr("@Challenge") : "",
            .showsMedal = true});
}

void TournamentRivalsPage::fight(const Contestant& rival) {
    if (source_ == Tournament::FromRanking && ownPosition_ < rival.position) return showToast(tr("@NotDareScoreLow"));
    if (remainingTries_ <= 0) return showToast(tr("@NotDareNumber"));
    startTournamentFight(*this, source_, rival, [this] { refetch(); });
}
