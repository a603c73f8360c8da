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
constexpr int boardNumbers[] = {2, 3, 4, 1};
constexpr const char* nameColors[] = {"text", "quality4", "quality3", "quality2"};
constexpr int firstStageId = 110101;

std::string amountText(const Json& record, const char* key) {
    return compactCountText(record[key].toLong());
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
    const auto openBoard = [this](int tab) {
        const Board board = Board(tab + 1);
        if (board == Arena && !checkAccess(Feature::Arena)) return false;
        showBoard(board);
        return true;
    };
    setUpTabs({"tab1", "tab2", "tab3", "tab4"}, openBoard, first - 1);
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
    fetchWithRetries(*this, request::rankings, {{"type", boardNumbers[board - 1]}}, then);
}

void RankingsScene::fillBoard(Board board, const Json& reply) {
    replies_[board] = reply;
    rows_[board].attachTo(
        ui[fmt::format("list_{}", int(board))],
        {.records = [this, board] { return contestantsFrom(replies_[board]["infos"]); },
         .layout = "ranks/row",
         .fillRow = [this, board](Ui& row, const Contestant& contestant) { fillRow(row, contestant, board); },
         .onRowTap = [this](const Contestant& contestant) { open<RankedPlayerPopup>({contestant}); },
         .emptyText = tr("@NobodyRanked")});
}

void RankingsScene::showOwnPosition() {
    const bool isKnown = replies_.contains(shownBoard_);
    ui.setVisible("ownPart", isKnown);
    if (!isKnown) return;
    const Json ownRecord = replies_[shownBoard_]["myRank"];
    const int rank = ownRecord["rank"].toInt();
    const char* const values[] = {"grade", "attack", "battleStars", "prestige"};
    const char* const names[] = {"@LevelInfo", "@Power", "@StarsWon", "@Prestige"};
    ui.setText("ownLabel", rank ? tr("@Ranking", rank) : tr("@OverRank2000"));
    ui.setText("whatLabel", tr(names[shownBoard_ - 1]));
    ui.setText("valueLabel", amountText(ownRecord, values[shownBoard_ - 1]));
}

void RankingsScene::fillRow(Ui& row, const Contestant& contestant, Board board) {
    const bool isTopPosition = showFrameAndMedal(row, contestant);
    row.setText("rankLabel", isTopPosition ? "" : std::to_string(contestant.position));
    if (!contestant.lineUp.empty()) row.setIcon("headIcon", contestant.lineUp[0]);
    row.setText("nameLabel", contestant.name, paletteColor(nameColors[isTopPosition ? contestant.position : 0]));
    row.setText("guildLabel", contestant.guildName.empty() ? "" : fmt::format("[{}]", contestant.guildName));
    row.setText("levelLabel", levelText(contestant.level));
    row.setVisible("progressPart", board == Campaign);
    row.setVisible("powerPart", board != Campaign);
    row.setText("powerLabel", compactCountText(contestant.power));
    row.setText("starsLabel", amountText(contestant.record, "battleStars"));
    row.setText("stageLabel", stageName(contestant.record["battleId"].toInt(firstStageId)));
}

void registerRankings(Navigator& navigator) {
    const auto boardFrom = [](const Json& page) {
        return RankingsScene::Board(std::clamp(page.toInt(), int(RankingsScene::Level), int(RankingsScene::Arena)));
    };
    const auto fetch = [=](const Json& page) {
        return List<Request>{{request::rankings, {{"type", boardNumbers[boardFrom(page) - 1]}}}};
    };
    const auto build = [=](const Json& page, const List<Json>& replies) {
        return std::make_unique<RankingsScene>(boardFrom(page), replies[0]);
    };
    navigator.add(ScreenId::RankingsScreen,
                  {.sufficientFeatures = {Feature::Rankings}, .requests = fetch, .build = build});
}
