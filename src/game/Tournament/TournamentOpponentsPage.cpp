#include "game/Tournament/TournamentOpponentsPage.h"

#include "data/NoticeNames.h"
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

constexpr int triesPerDay = 20;
constexpr const char* opponentNodePrefixes[] = {"first_", "second_", "third_"};

struct ColoredText {
    const char *text, *color;
};
constexpr ColoredText gradeTexts[] = {{"@GetBit", "good"}, {"@GetFair", "quality3"}, {"@GetExpert", "gold"}},
                      positionTexts[] = {{"@First", "gold"}, {"@Second", "quality3"}, {"@Thirdly", "good"}};

std::string energyText() {
    return fmt::format("{}/{}", player().energy().current, player().energy().softMax);
}

}  // namespace

TournamentOpponentsPage::TournamentOpponentsPage(Size size) : Page(size, "contest/opponents") {
    ui.setPicture("backSprite", fmt::format("bg/biwu_bg.jpg?w={}&h={}", size.width, size.height));
    bindLabel(*this, ui["energyLabel"], NoticeKey::energyChanged, energyText);
    for (std::size_t opponentIndex = 0; opponentIndex < std::size(opponentNodePrefixes); ++opponentIndex)
        onTap(std::string(opponentNodePrefixes[opponentIndex]) + "figure",
              [=, this] { fightOpponentOrViewTopPlayer(opponentIndex); });
    onTap("buyBtn", [this] { offerMoreTries(); });
    onTap("refreshBtn", [this] { replaceOpponents(); }, {.soundName = sfx::tab});
    onTap("prizesBtn", [this] { findOrOpen<PrizesPopup>(tournamentRewardsOptions()); });
    ui.setVisible("board", false);
    refetch();
}

void TournamentOpponentsPage::refetch() {
    fetchUntilSuccessful(*this, request::tournamentState, {}, [this](const Json& reply) {
        tournament().load(reply);
        refresh();
    });
}

void TournamentOpponentsPage::refresh() {
    const Tournament& state = tournament();
    ui.setVisible("board");
    ui.setText("triesLabel", fmt::format("{}/{}", state.remainingFightsToday(), triesPerDay));
    ui.setText("scoreLabel", std::to_string(state.points()));
    ui.setText("rankLabel", state.position() ? std::to_string(state.position()) : tr("@NotHave"));
    for (std::size_t opponentIndex = 0; opponentIndex < std::size(opponentNodePrefixes); ++opponentIndex)
        fillOpponent(opponentNodePrefixes[opponentIndex], opponentIndex);
    ui.setVisible("refreshPart", !state.isWeekOver());
    const bool isCoolingDown = !state.nextRefreshAllowedAt().hasPassed();
    ui["refreshBtn"].setGreyscale(isCoolingDown);
    ui.setVisible("restPart", isCoolingDown);
    if (isCoolingDown) startCountdown(ui["restLabel"], state.nextRefreshAllowedAt(), [this] { refresh(); });
}

void TournamentOpponentsPage::fillOpponent(const std::string& nodePrefix, std::size_t opponentIndex) {
    const auto& opponents = tournament().opponentsOrTopPlayers();
    ui.setVisible(nodePrefix + "spot", opponentIndex < opponents.size());
    if (opponentIndex >= opponents.size()) return;
    const Contestant& opponent = opponents[opponentIndex];
    const std::size_t textIndex = std::size_t(std::clamp(opponent.record["quality"].toInt(1), 1, 3)) - 1;
    const auto& [text, color] = (tournament().isWeekOver() ? positionTexts : gradeTexts)[textIndex];
    if (!opponent.shownHeroes.empty()) ui.setPicture(nodePrefix + "figure", opponent.shownHeroes[0].largePictureName());
    ui.setText(nodePrefix + "name", opponent.name);
    ui.setText(nodePrefix + "level", levelText(opponent.level));
    ui.setText(nodePrefix + "guild", opponent.guildName.empty() ? "" : tr("@kfs_mingzifuhao", opponent.guildName));
    ui.setText(nodePrefix + "grade", tr(text), paletteColor(color));
}

void TournamentOpponentsPage::fightOpponentOrViewTopPlayer(std::size_t opponentIndex) {
    if (opponentIndex >= tournament().opponentsOrTopPlayers().size()) return;
    const Contestant opponent = tournament().opponentsOrTopPlayers()[opponentIndex];
    if (tournament().isWeekOver()) return openOtherLineUp(*this, opponent.account);
    if (tournament().remainingFightsToday() <= 0) return showToast(tr("@DareNumberIsNull"));
    checkTournamentOpponentThenFight(*this, Tournament::Offered, opponent, [this] { refetch(); });
}

void TournamentOpponentsPage::replaceOpponents() {
    if (!tournament().nextRefreshAllowedAt().hasPassed()) return showToast(tr("@NextRefreshTime"));
    const auto updateModels = [](const Json& reply) { tournament().loadOpponents(reply); };
    // The week may have ended meanwhile.
    const auto onFailure = [this](const RequestError&) { refetch(); };
    send(request::replaceTournamentOpponents, {},
         {.updateModels = updateModels, .then = [this](const Json&) { refresh(); }, .onFailure = onFailure});
}

void TournamentOpponentsPage::offerMoreTries() {
    const auto checkRunning = [] {
        if (tournament().isWeekOver()) showToast(tr("@NotBuy"));
        return !tournament().isWeekOver();
    };
    const auto purchaseRequest = [this](int count) {
        const ReplyHandlers handlers{
            .updateModels = [count](const Json& reply) { tournament().loadPurchasedTries(count, reply); },
            .then = [this](const Json&) { refresh(); },
            .onFailure = [this](const RequestError&) { refetch(); }};
        return Request{request::buyTournamentTries, {{"num", count}}, handlers};
    };
    confirmBuyingTries(*this,
                       {.triesName = tr("@ContestNumber"),
                        .price = {.basePrice = tournament().tryPriceGold(), .onlyServerChecksFunds = true},
                        .purchasableCount = tournament().purchasableTriesIfLimited().value_or(ExtraTries::unlimited),
                        .requirement = checkRunning,
                        .buyRequest = purchaseRequest});
}
