#include "game/Tournament/TournamentRivals.h"

#include "data/Texts.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/Squad.h"
#include "net/requests/Contest.h"
#include "ui/Toast.h"

namespace {
constexpr int ranksThatChallenge = 19;
}

TournamentRivals::TournamentRivals(Size size, Tournament::Kind kind) : Page(size, "contest/rivals"), kind_(kind) {
    ui.show("ranksPart", kind == Tournament::OfTheRanks);
    renew();
}

void TournamentRivals::renew() {
    const auto then = [this](const Value& reply) {
        rivals_ = playersFrom(reply["list"]);
        const bool revenge = kind_ == Tournament::Revenge;
        const Value self = revenge ? reply : reply["self"];
        tries_ = self["challengeTimes"].toInt();
        rank_ = self["rank"].toInt();
        ui.text("ownLabel", rank_ ? tr("@Ranking", rank_) : tr("@OverRank2000"));
        const auto look = [this](const PlayerRow& one) { showLineUp(*this, one.account); };
        rows_.open(ui["listView"], {.rows = [this] { return rivals_; },
                                    .layout = playerRow,
                                    .bind = [this](Ui& row, const PlayerRow& one) { bind(row, one); },
                                    .touch = {{"actionBtn", [this](const PlayerRow& one) { fight(one); }}},
                                    .tap = revenge ? nullptr : std::function<void(const PlayerRow&)>(look),
                                    .empty = tr(revenge ? "@NoEnemies" : "@NobodyRanked")});
    };
    fetch(*this, kind_ == Tournament::Revenge ? request::tournamentEnemies : request::tournamentRanks, {}, then);
}

bool TournamentRivals::mayChallenge() const {
    return rank_ > 0 && rank_ <= ranksThatChallenge;
}

void TournamentRivals::bind(Ui& row, const PlayerRow& one) const {
    if (kind_ == Tournament::Revenge) return ::show(row, one, {.action = tr("@Revenge"), .heroes = squadSize});
    ::show(row, one,
           {.facts = tr("@Score", one.score),
            .action = mayChallenge() && !one.self ? tr("@Challenge") : "",
            .medal = true});
}

void TournamentRivals::fight(const PlayerRow& one) {
    if (kind_ == Tournament::OfTheRanks && rank_ < one.rank) return toast(tr("@NotDareScoreLow"));
    if (tries_ <= 0) return toast(tr("@NotDareNumber"));
    fightInTournament(*this, kind_, one, [this] { renew(); });
}
