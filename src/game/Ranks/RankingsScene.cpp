/*
 * Shows four rankings as tabs and keeps the reply for each. The navigator fetches the first
 * ranking before the scene is built and hands its reply to the constructor; the others are fetched
 * when their tab is opened. showRanking() switches the page, fillRanking() stores a reply and
 * attaches the list to it, and showOwnPosition() fills the player's own line. An entry in replies_
 * means that this ranking has arrived.
 */
#include "game/Ranks/RankingsScene.h"

#include "data/ItemStack.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Ranks/RankedPlayerPopup.h"
#include "net/requests/Account.h"
#include "ui/FeatureLock.h"

namespace {

// Requests use these numbers for the rankings.
constexpr int rankingNumbers[] = {2, 3, 4, 1};
constexpr const char* nameColors[] = {"text", "quality4", "quality3", "quality2"};
constexpr int firstStageId = 110101;

std::string amountText(const Json& record, const char* key) {
    return abbreviateAboveFiveDigits(record[key].toLong());
}

// Returns a text such as "青竹村5": the name of the chapter and the number of the stage.
std::string stageName(int stage) {
    const Json row = table("data_battle_battle").find(stage);
    // An unknown stage gives an empty text. Otherwise the last two digits are the number: 110105 %
    // 100 = 5.
    if (row.isNull()) return "";
    return table("data_field_field").find(row["field"])["name"].toString() + std::to_string(stage % 100);
}

}  // namespace

RankingsScene::RankingsScene(Ranking firstRanking, const Json& reply) : BaseScene({.contentLayout = "ranks/ranks"}) {
    showTitledTabs(ui, {tr("@LevelInfo"), tr("@Power"), tr("@screen4"), tr("@screen18")});
    const auto openRanking = [this](int tab) {
        const Ranking ranking = Ranking(tab + 1);
        if (ranking == Arena && !checkAccess(Feature::Arena)) return false;
        showRanking(ranking);
        return true;
    };
    setUpTabs({"tab1", "tab2", "tab3", "tab4"}, openRanking, firstRanking - 1);
    // The reply must be stored before showRanking() runs, which would otherwise find none and
    // fetch the same ranking again.
    fillRanking(firstRanking, reply);
    showRanking(firstRanking);
}

void RankingsScene::showRanking(Ranking ranking) {
    shownRanking_ = ranking;
    ui.forEach("node_", Level, Arena, [=](Node& page, int number) { page.setVisible(number == ranking); });
    showOwnPosition();
    if (replies_.contains(ranking)) return;
    const auto then = [this, ranking](const Json& reply) {
        fillRanking(ranking, reply);
        // The player may have switched tabs in the meantime. The reply is stored either way, but
        // the own line belongs to the ranking that is shown now.
        if (ranking == shownRanking_) showOwnPosition();
    };
    // Rankings start at 1 and the array at 0: Level sends rankingNumbers[0] = 2, and Arena sends
    // rankingNumbers[3] = 1.
    fetchUntilSuccessful(*this, request::rankings, {{"type", rankingNumbers[ranking - 1]}}, then);
}

void RankingsScene::fillRanking(Ranking ranking, const Json& reply) {
    // This comes first, because the list reads its records from replies_ through the callback
    // below.
    replies_[ranking] = reply;
    rows_[ranking].attachTo(
        ui[fmt::format("list_{}", int(ranking))],
        {.records = [this, ranking] { return contestantsFrom(replies_[ranking]["infos"]); },
         .layout = "ranks/row",
         .fillRow = [this, ranking](Ui& row, const Contestant& contestant) { fillRow(row, contestant, ranking); },
         .onRowTap = [this](const Contestant& contestant) { open<RankedPlayerPopup>(contestant); },
         .emptyText = tr("@NobodyRanked")});
}

void RankingsScene::showOwnPosition() {
    // Reading with operator[] here would insert an empty reply, and showRanking() would then take
    // the ranking for loaded and not fetch it.
    const bool isKnown = replies_.contains(shownRanking_);
    ui.setVisible("ownPart", isKnown);
    if (!isKnown) return;
    const Json ownRecord = replies_[shownRanking_]["myRank"];
    const int rank = ownRecord["rank"].toInt();
    const char* const values[] = {"grade", "attack", "battleStars", "prestige"};
    const char* const names[] = {"@LevelInfo", "@Power", "@StarsWon", "@Prestige"};
    ui.setText("ownLabel", rank ? tr("@Ranking", rank) : tr("@OverRank2000"));
    ui.setText("whatLabel", tr(names[shownRanking_ - 1]));
    ui.setText("valueLabel", amountText(ownRecord, values[shownRanking_ - 1]));
}

void RankingsScene::fillRow(Ui& row, const Contestant& contestant, Ranking ranking) {
    const bool isTopPosition = showFrameAndMedal(row, contestant);
    row.setText("rankLabel", isTopPosition ? "" : std::to_string(contestant.position));
    if (!contestant.shownHeroes.empty()) row.setIcon("headIcon", contestant.shownHeroes[0]);
    // For a top position the index is the position itself, so second place takes "quality3". It
    // must not exceed 3, the last index of nameColors.
    row.setText("nameLabel", contestant.name, paletteColor(nameColors[isTopPosition ? contestant.position : 0]));
    row.setText("guildLabel", contestant.guildName.empty() ? "" : fmt::format("[{}]", contestant.guildName));
    row.setText("levelLabel", levelText(contestant.level));
    row.setVisible("progressPart", ranking == Campaign);
    row.setVisible("powerPart", ranking != Campaign);
    row.setText("powerLabel", abbreviateAboveFiveDigits(contestant.power));
    row.setText("starsLabel", amountText(contestant.record, "battleStars"));
    // A record without a stage is shown at the first one.
    row.setText("stageLabel", stageName(contestant.record["battleId"].toInt(firstStageId)));
}

void registerRankings(Navigator& navigator) {
    const auto rankingFrom = [](const Json& page) {
        // A page out of range still opens a ranking: 0 becomes Level and 9 becomes Arena. The
        // request and the scene both use this function, so the reply fits the ranking.
        return RankingsScene::Ranking(std::clamp(page.toInt(), int(RankingsScene::Level), int(RankingsScene::Arena)));
    };
    const auto fetch = [=](const Json& page) {
        return List<Request>{{request::rankings, {{"type", rankingNumbers[rankingFrom(page) - 1]}}}};
    };
    const auto build = [=](const Json& page, const List<Json>& replies) {
        return std::make_unique<RankingsScene>(rankingFrom(page), replies[0]);
    };
    navigator.add(ScreenId::RankingsScreen,
                  {.sufficientFeatures = {Feature::Rankings}, .requests = fetch, .build = build});
}
