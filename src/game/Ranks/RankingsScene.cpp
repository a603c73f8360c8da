#include "game/Ranks/RankingsScene.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Ranks/RankedPlayerPopup.h"
#include "net/requests/Account.h"
#include "ui/NavigationButtons.h"

namespace {

// Requests use these numbers for the boards.
constexpr int numbers[] = {2, 3, 4, 1};
constexpr const char* colors[] = {"text", "quality4", "quality3", "quality2"};
constexpr int firstStage = 110101;

std::string countOf(const Json& told, const char* key) {
    return countText(told[key].toLong());
}

// Returns a text such as "青竹村5": the name of the chapter and the number of the stage.
std::string stageName(int stage) {
    const Json row = table("data_battle_battle").find(stage);
    if (row.isNull()) return "";
    return table("data_field_field").find(row["field"])["name"].toString() + std::to_string(stage % 100);
}

}  // namespace

RankingsScene::RankingsScene(Board first, const Json& reply) : BaseScene({.contentLayout = "ranks/ranks"}) {
    setTabTitles(ui, {tr("@LevelInfo"), tr("@Power"), tr("@screen4"), tr("@screen18")});
    const auto choose = [this](int tab) {
        const Board which = Board(tab + 1);
        if (which == Arena && !checkAccess(Feature::Arena)) return false;
        showBoard(which);
        return true;
    };
    tabs({"tab1", "tab2", "tab3", "tab4"}, choose, first - 1);
    fillBoard(first, reply);
    showBoard(first);
}

void RankingsScene::showBoard(Board board) {
    shownBoard_ = board;
    ui.forEach("node_", Level, Arena, [=](Node& page, int number) { page.setVisible(number == board); });
    showOwnPosition();
    if (replies_.contains(board)) return;
    const auto then = [this, board](const Json& reply) {
        fillBoard(board, reply);
        if (board == shownBoard_) showOwnPosition();
    };
    fetchWithRetries(*this, request::rankings, {{"type", numbers[board - 1]}}, then);
}

void RankingsScene::fillBoard(Board board, const Json& reply) {
    replies_[board] = reply;
    rows_[board].attachTo(ui[fmt::format("list_{}", int(board))],
                          {.records = [this, board] { return contestantsFrom(replies_[board]["infos"]); },
                           .layout = "ranks/row",
                           .fillRow = [this, board](Ui& row, const Contestant& one) { fillRow(row, one, board); },
                           .onRowTap = [this](const Contestant& one) { open<RankedPlayerPopup>({one}); },
                           .emptyText = tr("@NobodyRanked")});
}

void RankingsScene::showOwnPosition() {
    const bool known = replies_.contains(shownBoard_);
    ui.setVisible("ownPart", known);
    if (!known) return;
    const Json own = replies_[shownBoard_]["myRank"];
    const int rank = own["rank"].toInt();
    const char* const values[] = {"grade", "attack", "battleStars", "prestige"};
    const char* const names[] = {"@LevelInfo", "@Power", "@StarsWon", "@Prestige"};
    ui.setText("ownLabel", rank ? tr("@Ranking", rank) : tr("@OverRank2000"));
    ui.setText("whatLabel", tr(names[shownBoard_ - 1]));
    ui.setText("valueLabel", countOf(own, values[shownBoard_ - 1]));
}

void RankingsScene::fillRow(Ui& row, const Contestant& contestant, Board board) {
    const bool first = showRankFrame(row, contestant);
    row.setText("rankLabel", first ? "" : std::to_string(contestant.position));
    if (!contestant.lineUp.empty()) row.setIcon("headIcon", contestant.lineUp[0]);
    row.setText("nameLabel", contestant.name, paletteColor(colors[first ? contestant.position : 0]));
    row.setText("guildLabel", contestant.guildName.empty() ? "" : fmt::format("[{}]", contestant.guildName));
    row.setText("levelLabel", levelText(contestant.level));
    row.setVisible("progressPart", board == Campaign);
    row.setVisible("powerPart", board != Campaign);
    row.setText("powerLabel", countText(contestant.power));
    row.setText("starsLabel", countOf(contestant.record, "battleStars"));
    row.setText("stageLabel", stageName(contestant.record["battleId"].toInt(firstStage)));
}

void registerRankings(Navigator& navigator) {
    const auto listOf = [](const Json& page) {
        return RankingsScene::Board(std::clamp(page.toInt(), int(RankingsScene::Level), int(RankingsScene::Arena)));
    };
    const auto fetch = [=](const Json& page) {
        return List<Request>{{request::rankings, {{"type", numbers[listOf(page) - 1]}}}};
    };
    const auto build = [=](const Json& page, const List<Json>& replies) {
        return std::make_unique<RankingsScene>(listOf(page), replies[0]);
    };
    navigator.add(ScreenId::RankingsScreen,
                  {.unlockingFeatures = {Feature::Rankings}, .requests = fetch, .build = build});
}
