#include "game/Tournament/TournamentRivalsPage.h"

#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Squad.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {
constexpr int lastPositionWithChallenges = 19;
}

TournamentRivalsPage::TournamentRivalsPage(Size size, Tournament::OpponentSource source)
    : Page(size, "contest/rivals"), source_(source) {
    ui.setVisible("ranksPart", source == Tournament::FromRanking);
    refetch();
}

void TournamentRivalsPage::refetch() {
    const auto then = [this](const Json& reply) {
        enemiesOrRanking_ = contestantsFrom(reply["list"]);
        const bool isRevenge = source_ == Tournament::Revenge;
        const Json ownRecord = isRevenge ? reply : reply["self"];
        remainingFightsToday_ = ownRecord["challengeTimes"].toInt();
        ownPosition_ = ownRecord["rank"].toInt();
        ui.setText("ownLabel", ownPosition_ ? tr("@Ranking", ownPosition_) : tr("@OverRank2000"));
        const auto showLineUp = [this](const Contestant& contestant) { openOtherLineUp(*this, contestant.account); };
        rows_.attachTo(
            ui["listView"],
            {.records = [this] { return enemiesOrRanking_; },
             .layout = contestantRowLayout,
             .fillRow = [this](Ui& row, const Contestant& contestant) { fillRow(row, contestant); },
             .onPartTap = {{"actionBtn", [this](const Contestant& contestant) { checkThenFight(contestant); }}},
             .onRowTap = isRevenge ? nullptr : std::function<void(const Contestant&)>(showLineUp),
             .emptyText = tr(isRevenge ? "@NoEnemies" : "@NobodyRanked")});
    };
    fetchUntilSuccessful(
        *this, source_ == Tournament::Revenge ? request::tournamentEnemies : request::tournamentRanking, {}, then);
}

bool TournamentRivalsPage::canChallengeRanking() const {
    return ownPosition_ > 0 && ownPosition_ <= lastPositionWithChallenges;
}

void TournamentRivalsPage::fillRow(Ui& row, const Contestant& rival) const {
    if (source_ == Tournament::Revenge)
        return ::fillContestantRow(row, rival, {.actionTitle = tr("@Revenge"), .maxHeroes = maxSquadSize});
    ::fillContestantRow(row, rival,
                        {.details = tr("@Score", rival.points),
                         .actionTitle = canChallengeRanking() && !rival.isSelf ? tr("@Challenge") : "",
                         .showsMedal = true});
}

void TournamentRivalsPage::checkThenFight(const Contestant& rival) {
    if (source_ == Tournament::FromRanking && ownPosition_ < rival.position) return showToast(tr("@NotDareScoreLow"));
    if (remainingFightsToday_ <= 0) return showToast(tr("@NotDareNumber"));
    checkTournamentOpponentThenFight(*this, source_, rival, [this] { refetch(); });
}
