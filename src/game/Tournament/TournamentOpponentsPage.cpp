#include "game/Tournament/TournamentOpponentsPage.h"

#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Tournament/TournamentPrizes.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/ExtraTries.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr int triesADay = 20;
constexpr const char* spots[] = {"first_", "second_", "third_"};

struct Grade {
    const char *text, *color;
};
constexpr Grade grades[] = {{"@GetBit", "good"}, {"@GetFair", "quality3"}, {"@GetExpert", "gold"}},
                places[] = {{"@First", "gold"}, {"@Second", "quality3"}, {"@Thirdly", "good"}};

std::string energyText() {
    return fmt::format("{}/{}", player().energy().current, player().energy().max);
}

}  // namespace

TournamentOpponentsPage::TournamentOpponentsPage(Size size) : Page(size, "contest/opponents") {
    ui.setPicture("backSprite", fmt::format("bg/biwu_bg.jpg?w={}&h={}", size.width, size.height));
    bindLabel(*this, ui["energyLabel"], NoticeKey::energyChanged, energyText);
    for (std::size_t place = 0; place < std::size(spots); ++place)
        onTap(std::string(spots[place]) + "figure", [=, this] { tapOpponent(place); });
    onTap("buyBtn", [this] { offerTries(); });
    onTap("refreshBtn", [this] { fetchOtherOpponents(); }, {.soundName = sfx::tab});
    onTap("prizesBtn", [this] { openOnce<PrizesPopup>(tournamentRewardsOptions()); });
    ui.setVisible("board", false);
    refetch();
}

void TournamentOpponentsPage::refetch() {
    fetchWithRetries(*this, request::tournamentState, {}, [this](const Json& reply) {
        tournament().load(reply);
        refresh();
    });
}

void TournamentOpponentsPage::refresh() {
    const Tournament& contest = tournament();
    ui.setVisible("board");
    ui.setText("triesLabel", fmt::format("{}/{}", contest.remainingTries(), triesADay));
    ui.setText("scoreLabel", std::to_string(contest.score()));
    ui.setText("rankLabel", contest.position() ? std::to_string(contest.position()) : tr("@NotHave"));
    for (std::size_t place = 0; place < std::size(spots); ++place) fillOpponent(spots[place], place);
    ui.setVisible("refreshPart", !contest.isWeekOver());
    const bool rests = !contest.nextRefreshAt().hasPassed();
    ui["refreshBtn"].setGreyscale(rests);
    ui.setVisible("restPart", rests);
    if (rests) startCountdown(ui["restLabel"], contest.nextRefreshAt(), [this] { refresh(); });
}

void TournamentOpponentsPage::fillOpponent(const std::string& nodeName, std::size_t opponentIndex) {
    const auto& all = tournament().opponents();
    ui.setVisible(nodeName + "spot", opponentIndex < all.size());
    if (opponentIndex >= all.size()) return;
    const Contestant& one = all[opponentIndex];
    const std::size_t quality = std::size_t(std::clamp(one.record["quality"].toInt(1), 1, 3)) - 1;
    const auto& [text, color] = (tournament().isWeekOver() ? places : grades)[quality];
    if (!one.lineUp.empty()) ui.setPicture(nodeName + "figure", one.lineUp[0].largePictureName());
    ui.setText(nodeName + "name", one.name);
    ui.setText(nodeName + "level", levelText(one.level));
    ui.setText(nodeName + "guild", one.guildName.empty() ? "" : tr("@kfs_mingzifuhao", one.guildName));
    ui.setText(nodeName + "grade", tr(text), paletteColor(color));
}

void TournamentOpponentsPage::tapOpponent(std::size_t opponentIndex) {
    if (opponentIndex >= tournament().opponents().size()) return;
    const Contestant one = tournament().opponents()[opponentIndex];
    if (tournament().isWeekOver()) return openOtherLineUp(*this, one.account);
    if (tournament().remainingTries() <= 0) return showToast(tr("@DareNumberIsNull"));
    startTournamentFight(*this, Tournament::Offered, one, [this] { refetch(); });
}

void TournamentOpponentsPage::fetchOtherOpponents() {
    if (!tournament().nextRefreshAt().hasPassed()) return showToast(tr("@NextRefreshTime"));
    const auto keep = [](const Json& reply) { tournament().loadOpponents(reply); };
    // The week may have ended meanwhile.
    const auto failed = [this](const RequestError&) { refetch(); };
    send(request::refreshTournamentOpponents, {},
         {.updateModels = keep, .then = [this](const Json&) { refresh(); }, .onFailure = failed});
}

void TournamentOpponentsPage::offerTries() {
    const auto runs = [] {
        if (tournament().isWeekOver()) showToast(tr("@NotBuy"));
        return !tournament().isWeekOver();
    };
    const auto buy = [this](int count) {
        const ReplyHandlers answer{
            .updateModels = [count](const Json& reply) { tournament().loadPurchasedTries(count, reply); },
            .then = [this](const Json&) { refresh(); },
            .onFailure = [this](const RequestError&) { refetch(); }};
        return Request{request::buyTournamentTries, {{"num", count}}, answer};
    };
    confirmBuyingTries(*this, {.name = tr("@ContestNumber"),
                               .price = {.basePrice = tournament().tryPriceGold(), .serverDecides = true},
                               .remainingCount = std::max(ExtraTries::unlimited, tournament().purchasableTries()),
                               .requirement = runs,
                               .buyRequest = buy});
}
