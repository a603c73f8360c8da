/*
 * Shows four leaderboards on tabs, of which the first arrives with the scene and the others are
 * fetched once their tab is chosen. showBoard() turns to a page and asks for its list if replies_
 * has none yet; fill() keeps the answer and opens the rows on it. The player's own line is hidden
 * until the list on show is known.
 */
#include "game/Ranks/RanksScene.h"

#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Ranks/RankedBox.h"
#include "net/requests/Account.h"
#include "ui/Jumps.h"

namespace {

constexpr int numbers[] = {2, 3, 4, 1};  // by which the servers know the lists
constexpr const char* colors[] = {"text", "quality4", "quality3", "quality2"};
constexpr int firstStage = 110101;

std::string countOf(const Value& told, const char* key) {
    return countText(told[key].toLong());
}

// "青竹村5": the field, and which of its stages.
std::string stageName(int stage) {
    const Value row = table("data_battle_battle").find(stage);
    if (row.isNull()) return "";
    // The remainder is the stage within its field: 110112 gives 12.
    return table("data_field_field").find(row["field"])["name"].toString() + std::to_string(stage % 100);
}

}  // namespace

RanksScene::RanksScene(Board first, const Value& reply) : BaseScene({.content = "ranks/ranks"}) {
    nameTabs(ui, {tr("@LevelInfo"), tr("@Power"), tr("@screen4"), tr("@screen18")});
    const auto choose = [this](int tab) {
        const Board which = Board(tab + 1);
        // If the arena may not be opened, showBoard() is not called and which_ keeps its value.
        if (which == Arena && !mayOpen(OPENCHECK_TYPE::JingJiChang)) return false;
        showBoard(which);
        return true;
    };
    tabs({"tab1", "tab2", "tab3", "tab4"}, choose, first - 1);
    // Filling comes before showing, so that showBoard() finds the reply and sends no second
    // request.
    fill(first, reply);
    showBoard(first);
}

void RanksScene::showBoard(Board which) {
    which_ = which;
    ui.each("node_", Level, Arena, [=](Node& page, int number) { page.setVisible(number == which); });
    // which_ must be set by now, as showOwn() takes the list from it. For a list not yet loaded
    // this hides the line of the list before.
    showOwn();
    if (replies_.contains(which)) return;
    const auto then = [this, which](const Value& reply) {
        fill(which, reply);
        // An answer that comes after a change of tabs is kept, but must not touch the line of
        // another list.
        if (which == which_) showOwn();
    };
    fetch(*this, request::rankList, {{"type", numbers[which - 1]}}, then);
}

void RanksScene::fill(Board which, const Value& reply) {
    replies_[which] = reply;
    // The rows are made from replies_ when the list asks for them, so the answer has to be stored
    // there first.
    rows_[which].open(ui[fmt::format("list_{}", int(which))],
                      {.rows = [this, which] { return playersFrom(replies_[which]["infos"]); },
                       .layout = "ranks/row",
                       .bind = [this, which](Ui& row, const PlayerRow& one) { bind(row, one, which); },
                       .tap = [this](const PlayerRow& one) { open<RankedBox>({one}); },
                       .empty = tr("@NobodyRanked")});
}

void RanksScene::showOwn() {
    // The check also keeps operator[] below from adding an empty entry, which would pass for a
    // loaded list.
    const bool known = replies_.contains(which_);
    ui.show("ownPart", known);
    if (!known) return;
    const Value own = replies_[which_]["myRank"];
    const int rank = own["rank"].toInt();
    const char* const values[] = {"grade", "attack", "battleStars", "prestige"};
    const char* const names[] = {"@LevelInfo", "@Power", "@StarsWon", "@Prestige"};
    // A rank of 0 means that the player has no place to show, so another text is used.
    ui.text("ownLabel", rank ? tr("@Ranking", rank) : tr("@OverRank2000"));
    ui.text("whatLabel", tr(names[which_ - 1]));
    ui.text("valueLabel", countOf(own, values[which_ - 1]));
}

void RanksScene::bind(Ui& row, const PlayerRow& one, Board which) {
    const bool first = showFrame(row, one);
    row.text("rankLabel", first ? "" : std::to_string(one.rank));
    if (!one.heroes.empty()) row.icon("headIcon", one.heroes[0]);
    // Framed rows use their rank as the index, so it has to be from 1 to 3; all others take
    // colors[0].
    row.text("nameLabel", one.name, palette(colors[first ? one.rank : 0]));
    row.text("guildLabel", one.guild.empty() ? "" : fmt::format("[{}]", one.guild));
    row.text("levelLabel", levelText(one.level));
    row.show("progressPart", which == Campaign);
    row.show("powerPart", which != Campaign);
    row.text("powerLabel", countText(one.power));
    row.text("starsLabel", countOf(one.told, "battleStars"));
    row.text("stageLabel", stageName(one.told["battleId"].toInt(firstStage)));
}

void addRanks(Navigator& navigator) {
    const auto listOf = [](const Value& page) {
        // Clamping keeps the index into numbers valid: page 7 becomes Arena, 4, and so numbers[3]
        // = 1 is sent.
        return RanksScene::Board(std::clamp(page.toInt(), int(RanksScene::Level), int(RanksScene::Arena)));
    };
    const auto fetch = [=](const Value& page) {
        return List<Question>{{request::rankList, {{"type", numbers[listOf(page) - 1]}}}};
    };
    const auto build = [=](const Value& page, const List<Value>& replies) {
        return std::make_unique<RanksScene>(listOf(page), replies[0]);
    };
    navigator.add(GAME_STATE::STATE_RANK_SCENE, {.rules = {OPENCHECK_TYPE::RANK_LIST}, .fetch = fetch, .build = build});
}
