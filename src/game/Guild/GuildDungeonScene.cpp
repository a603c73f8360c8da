/*
 * Shows one chapter of guild boss stages, from which the player opens a stage, its chest, the
 * damage ranking or the reward preview. Each chapter comes as one reply: registerGuildDungeon
 * fetches the first and passes it to the constructor, later ones come through fetchChapter, and
 * both end in loadAndShow, which rebuilds stages_ and refreshes the list. Replies and popups that
 * change a single stage find it again by its id, because stages_ may have been rebuilt while they
 * were pending.
 */
#include "game/Guild/GuildDungeonScene.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BuildingHeader.h"
#include "game/Guild/GuildStagePopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/HelpPopup.h"
#include "ui/PrizesPopup.h"
#include "ui/RankingPopup.h"
#include "ui/Toast.h"

namespace {

using enum GuildBuilding;

constexpr float gap = 10;
constexpr int notOpenError = 2900093, rulesHint = 10, rankHint = 11;
constexpr const char* stageTable = "data_union_fuben_union_fuben";

// Sorts a copy of the records and numbers them in that order, so the order in which the reply
// lists them matters only for full ties.
List<RankingPopup::Entry> rankingFrom(const Json& list) {
    List<Json> records(list.begin(), list.end());
    // Negated keys sort downwards, the others upwards: most damage first, then fewest blows, then
    // highest level, then earliest createTime. With 500 damage each, a member who needed 2 blows
    // stands above one who needed 3.
    std::ranges::stable_sort(records, {}, [](const Json& record) {
        return std::tuple(-record["attackHp"].toLong(), record["attackNum"].toLong(), -record["roleLevel"].toLong(),
                          record["createTime"].toLong());
    });
    List<RankingPopup::Entry> entries;
    // The size is read before the entry is added, so the first record gets position 1. Members
    // with equal damage still get different positions.
    for (const Json& record : records)
        entries.push_back({.position = int(entries.size()) + 1,
                           .name = record["name"].toString(),
                           .level = record["roleLevel"].toInt(),
                           .details = {tr("@StageBlows", record["attackNum"].toInt()) + "  " + tr("@BossDamage") + " ",
                                       {record["attackHp"].toString("0"), paletteColor("bad")}},
                           .account = record["acc"].toString()});
    return entries;
}

}  // namespace

// Looked up by id on each call and not kept in the stage, so callers that need several columns
// should hold on to the result, as fillRow does.
Json GuildDungeonScene::Stage::row() const {
    return table(stageTable).find(id);
}

// Taken from the first base value of the boss's hero card. It is at least 1 because fillRow
// divides by it.
long long GuildDungeonScene::Stage::maxHealth() const {
    return std::max(1ll, Item::hero(row()["card"].toInt(), 0).row()["base"][0].toLong());
}

List<ItemStack> GuildDungeonScene::Stage::chestRewards() const {
    return itemStacksInRow(row(), {"rewardTypes", "rewardIds", "rewardNums"});
}

// The number is part of the picture's file name. A passed stage without a reward for the player
// also shows picture 2; whether there is something to claim is told by canClaimChest, which
// fillRow uses to draw attention to the box.
int GuildDungeonScene::Stage::chestPictureNumber() const {
    constexpr int notOpen = 1, full = 2, claimed = 3;
    return status != GuildStageStatus::Passed ? notOpen : isChestClaimed() ? claimed : full;
}

bool GuildDungeonScene::Stage::isChestClaimed() const {
    return status == GuildStageStatus::Passed && rewardState == RewardState::Claimed;
}

// The reward state counts only together with a passed stage, so a chest cannot be claimed while
// the boss still lives, whatever rewardState holds.
bool GuildDungeonScene::Stage::canClaimChest() const {
    return status == GuildStageStatus::Passed && rewardState == RewardState::Earned;
}

// The tabs and the list must be set up before loadAndShow at the end, which refreshes the list.
GuildDungeonScene::GuildDungeonScene(int chapterNumber, const Json& reply)
    : BaseGuildScene({.secondBarLayout = "guild/dungeon_top", .contentLayout = "guild/dungeon"}),
      chapterNumber_(chapterNumber) {
    setUpTabs({"chapter1", "chapter2", "chapter3", "chapter4", "chapter5"}, [this](int tab) {
        // Tabs count from 0 and chapters from 1: with highest open chapter 3, tab 2 fetches
        // chapter 3, while tab 3 only shows the error.
        tab < highestOpenChapterNumber_ ? fetchChapter(tab + 1) : showToast(errorText(notOpenError));
        return false;  // The tab is marked when the chapter has arrived.
    });
    // The reply for this chapter is already at hand, so the tab is marked without its handler,
    // which would fetch the chapter again.
    tabs().selectWithoutHandler(chapterNumber_ - 1);
    // The list gets its stages through the records callback, so a change to stages_ has to be
    // followed by list_.refresh().
    list_.attachTo(ui["listView"],
                   {.records = [this] { return stages_; },
                    .layout = "guild/stage_row",
                    .fillRow = [this](Ui& row, const Stage& stage) { fillRow(row, stage); },
                    .onPartTap = {{"reward_box", [this](const Stage& stage) { openChestPopup(stage); }}},
                    .onRowTap = [this](const Stage& stage) { openStage(stage); },
                    .gap = gap});
    onTap("shuchuBtn", [this] { openRankingPopup(); });
    onTap("RewardShowBtn", [this] { openDamageRewardsPopup(); });
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.text = interfaceText(rulesHint)}); });
    setUpBuildingHeader(*this, ui, Dungeon, [this](const Json&) { fetchChapter(chapterNumber_); });
    loadAndShow(reply);
}

void GuildDungeonScene::goToLocationInScreen(const Json& chapterNumber) {
    // Zero and negative numbers are ignored, and the chapter already shown is not fetched again.
    if (const int wanted = chapterNumber.toInt(); wanted > 0 && wanted != chapterNumber_) fetchChapter(wanted);
}

// Chapter number and tab change only when the reply is there. Until then, and if it never comes,
// the scene stays consistently on the old chapter.
void GuildDungeonScene::fetchChapter(int chapterNumber) {
    Request request = requestUpdatingOwnPost(request::guildDungeons, {{"type", chapterNumber}});
    request.handlers.then = [this, chapterNumber](const Json& reply) {
        chapterNumber_ = chapterNumber;
        tabs().selectWithoutHandler(chapterNumber - 1);
        loadAndShow(reply);
    };
    sendAll(*this, {std::move(request)});
}

void GuildDungeonScene::loadAndShow(const Json& reply) {
    // In the request "type" is the wanted chapter, but in the reply it is the highest open one.
    // The minimum of 1 keeps the first tab usable.
    highestOpenChapterNumber_ = std::max(1, reply["type"].toInt());
    ownGuild().applyUpdate({.funds = reply["currentUnionMoney"]});
    ownGuild().setBuildingLevel(Dungeon, reply["copyLevel"]);
    ui.setText("today_left_num", reply["leftCount"].toString("0"));
    stages_.clear();
    // If an id occurs twice, the first record wins, so that finding a stage by id stays
    // unambiguous.
    for (const Json& record : reply["fbList"])
        if (std::ranges::find(stages_, record["id"].toInt(), &Stage::id) == stages_.end())
            stages_.push_back({record["id"].toInt(), GuildStageStatus(record["state"].toInt()),
                               RewardState(record["rewardState"].toInt()), record["leftHp"].toLong(), false});
    // Highest id first, which puts the first stage at the bottom and makes stages_[i + 1] the one
    // before stages_[i]. The loop below relies on this.
    std::ranges::sort(stages_, std::greater(), &Stage::id);
    // With ids 3, 2, 1 and stage 2 not passed, stage 3 waits, unless its "prefield" is 0. The last
    // element has no predecessor and keeps false. Writing i + 1 < size instead of i < size - 1
    // avoids an unsigned wrap when the list is empty.
    for (std::size_t i = 0; i + 1 < stages_.size(); ++i)
        stages_[i].waitsForPreviousStage =
            stages_[i].row()["prefield"].toInt() != 0 && stages_[i + 1].status != GuildStageStatus::Passed;
    list_.refresh();
}

void GuildDungeonScene::fillRow(Ui& row, const Stage& stage) const {
    const bool isOpen = stage.status != GuildStageStatus::NotOpen;
    const Json stageRow = stage.row();
    // Three rows and the two gaps between them fill the view: a height of 620 gives (620 - 20) / 3
    // = 200. Very low or high views are held between 132 and 320.
    const float availableHeight = (list_.listView().size().height - 2 * gap) / 3,
                bannerHeight = std::clamp(availableHeight, 132.0f, 320.0f);
    row.setPicture("banner",
                   fmt::format("ui/ui_guild_fb/{}.png?w=600&h={}", stageRow["icon"].toString(), int(bannerHeight)));
    row["banner"].setSize({row["banner"].size().width, bannerHeight});
    row["banner"].setGreyscale(!isOpen);
    row.setIcon("icon", Item::hero(stageRow["card"].toInt(), 0));
    row["icon"].setGreyscale(!isOpen);
    row.setText("nameLabel", stageRow["bossname"].toString());
    row.setVisible("passed_icon", stage.status == GuildStageStatus::Passed);
    row.setText("preTxt", !isOpen && stage.waitsForPreviousStage ? stageRow["preTxt"].toString() : "");
    row.setVisible("hp_node", isOpen);
    row.setText("blood_lbl", fmt::format("{}/{}", stage.remainingHealth, stage.maxHealth()));
    // Divided as double, since whole numbers would give 0 for any boss that has lost health: 250
    // of 1000 must give 0.25.
    row.setShare("addBar", float(double(stage.remainingHealth) / double(stage.maxHealth())));
    row.setPicture("reward_box", fmt::format("guild_fuben_box_{}.png", stage.chestPictureNumber()));
    attractAttention(row["reward_box"], stage.canClaimChest());
}

void GuildDungeonScene::openStage(const Stage& stage) {
    if (stage.status == GuildStageStatus::NotOpen) return showToast(errorText(notOpenError));
    // The id is captured, not the reference, because the stage may be gone from stages_ when the
    // reply arrives.
    const auto then = [this, id = stage.id](const Json& reply) {
        const auto known = std::ranges::find(stages_, id, &Stage::id);
        // Another chapter was loaded in the meantime, so the reply is dropped and no popup opens.
        if (known == stages_.end()) return;
        known->remainingHealth = reply["leftHp"].toLong();
        // Here 0 means that the boss is defeated. The default of 1 leaves the status alone if the
        // field is missing.
        if (reply["isDead"].toInt(1) == 0) known->status = GuildStageStatus::Passed;
        list_.refresh();
        open<GuildStagePopup>(
            {.stageId = id, .reply = reply, .onClosedAfterFight = [this] { fetchChapter(chapterNumber_); }});
    };
    send(request::guildDungeonStage, {{"id", stage.id}}, {.then = then});
}

void GuildDungeonScene::openChestPopup(const Stage& stage) {
    open<GuildStageChestPopup>({.stageId = stage.id,
                                .rewards = stage.chestRewards(),
                                .isClaimed = stage.isChestClaimed(),
                                .canClaim = stage.canClaimChest(),
                                .onClaimed =
                                    [this, id = stage.id] {
                                        const auto known = std::ranges::find(stages_, id, &Stage::id);
                                        // A successful claim is noted locally and needs no fetch.
                                        // After a lost reply it is unknown whether the claim
                                        // counted, so onLostReply loads the whole chapter instead.
                                        if (known != stages_.end()) known->rewardState = RewardState::Claimed;
                                        list_.refresh();
                                    },
                                .onLostReply = [this] { fetchChapter(chapterNumber_); }});
}

void GuildDungeonScene::openRankingPopup() {
    open<RankingPopup>(
        {.title = tr("@BossDamageRanking"),
         .noteBelowTitle = interfaceText(rankHint),
         .request = Request{request::guildDungeonDamageRanking},
         .readEntries = [](const Json& reply) { return rankingFrom(reply["hurtList"]); },
         .minShownPositions = 3,
         .onShowLineUp = [this](const RankingPopup::Entry& entry) { openOtherLineUp(*this, entry.account); }});
}

void GuildDungeonScene::openDamageRewardsPopup() {
    PrizesPopup::Options options{.title = tr("@RewardPreview")};
    // One group for each row of the table, in table order. All of it is local data, so no request
    // is needed.
    for (const Json& row : table("data_union_fubenjiangli_union_fubenjiangli").rows())
        options.groups.push_back({row["title"].toString(), itemStacksInRow(row, {"type", "itemid", "num"})});
    open<PrizesPopup>(options);
}

void registerGuildDungeon(Navigator& navigator) {
    const auto fetch = [](const Json& chapterNumber) {
        return List<Request>{requestUpdatingOwnPost(request::guildDungeons, {{"type", chapterNumber.toInt()}})};
    };
    const auto build = [](const Json& chapterNumber, const List<Json>& replies) {
        // The constructor selects tab chapterNumber - 1, so a number of 0 would give -1; hence the
        // minimum of 1. replies[0] answers the single request from fetch.
        return std::make_unique<GuildDungeonScene>(std::max(1, chapterNumber.toInt()), replies[0]);
    };
    navigator.add(ScreenId::GuildDungeonScreen, {.requests = fetch, .build = build});
}
