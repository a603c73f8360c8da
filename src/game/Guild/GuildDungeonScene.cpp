#include "game/Guild/GuildDungeonScene.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BuildingHead.h"
#include "game/Guild/StageBoxes.h"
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
constexpr int notOpenYet = 2900093, rules = 10, rankHint = 11;
constexpr const char* stageTable = "data_union_fuben_union_fuben";

List<RankingPopup::Entry> ranked(const Json& list) {
    List<Json> all(list.begin(), list.end());
    std::ranges::stable_sort(all, {}, [](const Json& one) {
        return std::tuple(-one["attackHp"].toLong(), one["attackNum"].toLong(), -one["roleLevel"].toLong(),
                          one["createTime"].toLong());
    });
    List<RankingPopup::Entry> places;
    for (const Json& one : all)
        places.push_back({.position = int(places.size()) + 1,
                          .name = one["name"].toString(),
                          .level = one["roleLevel"].toInt(),
                          .details = {tr("@StageBlows", one["attackNum"].toInt()) + "  " + tr("@BossDamage") + " ",
                                      {one["attackHp"].toString("0"), paletteColor("bad")}},
                          .accountId = one["acc"].toString()});
    return places;
}

}  // namespace

Json GuildDungeonScene::Stage::row() const {
    return table(stageTable).find(id);
}

long long GuildDungeonScene::Stage::maxHealth() const {
    return std::max(1ll, Item::hero(row()["card"].toInt(), 0).row()["base"][0].toLong());
}

List<ItemStack> GuildDungeonScene::Stage::rewards() const {
    return itemStacksInRow(row(), {"rewardTypes", "rewardIds", "rewardNums"});
}

GuildChestStatus GuildDungeonScene::Stage::chestState() const {
    using enum GuildChestStatus;
    return state != GuildStageStatus::Passed ? NotOpen : rewardState == 1 ? Claimed : Claimable;
}

GuildDungeonScene::GuildDungeonScene(int chapter, const Json& reply)
    : GuildScene({.stripLayout = "guild/dungeon_top", .contentLayout = "guild/dungeon"}), chapter_(chapter) {
    tabs({"chapter1", "chapter2", "chapter3", "chapter4", "chapter5"}, [this](int tab) {
        tab < highestChapter_ ? turnToChapter(tab + 1) : showToast(errorText(notOpenYet));
        return false;  // The tab is marked when the chapter has arrived.
    });
    tabs().markSelected(chapter_ - 1);
    list_.attachTo(ui["listView"], {.records = [this] { return stages_; },
                                    .layout = "guild/stage_row",
                                    .fillRow = [this](Ui& row, const Stage& stage) { fillRow(row, stage); },
                                    .onPartTap = {{"reward_box", [this](const Stage& stage) { openChest(stage); }}},
                                    .onRowTap = [this](const Stage& stage) { openStage(stage); },
                                    .gap = gap});
    onTap("shuchuBtn", [this] { showRanking(); });
    onTap("RewardShowBtn", [this] { showRankingRewards(); });
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.text = hintText(rules)}); });
    showBuildingHeader(*this, ui, Dungeon, [this](const Json&) { turnToChapter(chapter_); });
    load(reply);
}

void GuildDungeonScene::goToLocation(const Json& chapter) {
    if (const int wanted = chapter.toInt(); wanted > 0 && wanted != chapter_) turnToChapter(wanted);
}

void GuildDungeonScene::turnToChapter(int chapter) {
    Request question = guildRequest(request::guildDungeons, {{"type", chapter}});
    question.handlers.then = [this, chapter](const Json& reply) {
        chapter_ = chapter;
        tabs().markSelected(chapter - 1);
        load(reply);
    };
    sendAll(*this, {std::move(question)});
}

void GuildDungeonScene::load(const Json& reply) {
    highestChapter_ = std::max(1, reply["type"].toInt());
    ownGuild().update({.funds = reply["currentUnionMoney"]});
    ownGuild().setBuildingLevel(Dungeon, reply["copyLevel"]);
    ui.setText("today_left_num", reply["leftCount"].toString("0"));
    stages_.clear();
    for (const Json& one : reply["fbList"])
        if (std::ranges::find(stages_, one["id"].toInt(), &Stage::id) == stages_.end())
            stages_.push_back({one["id"].toInt(), GuildStageStatus(one["state"].toInt()), one["rewardState"].toInt(),
                               one["leftHp"].toLong(), false});
    std::ranges::sort(stages_, std::greater(), &Stage::id);
    for (std::size_t i = 0; i + 1 < stages_.size(); ++i)
        stages_[i].waitsForPreviousStage =
            stages_[i].row()["prefield"].toInt() != 0 && stages_[i + 1].state != GuildStageStatus::Passed;
    list_.refresh();
}

void GuildDungeonScene::fillRow(Ui& row, const Stage& stage) const {
    const bool open = stage.state != GuildStageStatus::NotOpen;
    const Json told = stage.row();
    const float third = (list_.listView().size().height - 2 * gap) / 3, high = std::clamp(third, 132.0f, 320.0f);
    row.setPicture("banner", fmt::format("ui/ui_guild_fb/{}.png?w=600&h={}", told["icon"].toString(), int(high)));
    row["banner"].setSize({row["banner"].size().width, high});
    row["banner"].setGreyscale(!open);
    row.setIcon("icon", Item::hero(told["card"].toInt(), 0));
    row["icon"].setGreyscale(!open);
    row.setText("nameLabel", told["bossname"].toString());
    row.setVisible("passed_icon", stage.state == GuildStageStatus::Passed);
    row.setText("preTxt", !open && stage.waitsForPreviousStage ? told["preTxt"].toString() : "");
    row.setVisible("hp_node", open);
    row.setText("blood_lbl", fmt::format("{}/{}", stage.remainingHealth, stage.maxHealth()));
    row.setShare("addBar", float(double(stage.remainingHealth) / double(stage.maxHealth())));
    row.setPicture("reward_box", fmt::format("guild_fuben_box_{}.png", int(stage.chestState())));
    attractAttention(row["reward_box"], stage.chestState() == GuildChestStatus::Claimable && stage.rewardState == 0);
}

void GuildDungeonScene::openStage(const Stage& stage) {
    if (stage.state == GuildStageStatus::NotOpen) return showToast(errorText(notOpenYet));
    const auto then = [this, id = stage.id](const Json& reply) {
        const auto there = std::ranges::find(stages_, id, &Stage::id);
        if (there == stages_.end()) return;
        there->remainingHealth = reply["leftHp"].toLong();
        if (reply["isDead"].toInt(1) == 0) there->state = GuildStageStatus::Passed;
        list_.refresh();
        open<GuildStagePopup>({.stageId = id, .reply = reply, .onFightsHappened = [this] { turnToChapter(chapter_); }});
    };
    send(request::guildDungeonStage, {{"id", stage.id}}, {.then = then});
}

void GuildDungeonScene::openChest(const Stage& stage) {
    open<GuildStageChestPopup>({.stageId = stage.id,
                                .rewards = stage.rewards(),
                                .state = stage.chestState(),
                                .canClaim = stage.rewardState == 0,
                                .onClaimed =
                                    [this, id = stage.id] {
                                        const auto there = std::ranges::find(stages_, id, &Stage::id);
                                        if (there != stages_.end()) there->rewardState = 1;
                                        list_.refresh();
                                    },
                                .onLostReply = [this] { turnToChapter(chapter_); }});
}

void GuildDungeonScene::showRanking() {
    open<RankingPopup>(
        {.title = tr("@BossDamageRanking"),
         .heading = hintText(rankHint),
         .request = Request{request::guildDungeonDamageRanking},
         .readEntries = [](const Json& reply) { return ranked(reply["hurtList"]); },
         .minEntryCount = 3,
         .onShowLineUp = [this](const RankingPopup::Entry& one) { openOtherLineUp(*this, one.accountId); }});
}

void GuildDungeonScene::showRankingRewards() {
    PrizesPopup::Options prizes{.title = tr("@RewardPreview")};
    for (const Json& row : table("data_union_fubenjiangli_union_fubenjiangli").rows())
        prizes.groups.push_back({row["title"].toString(), itemStacksInRow(row, {"type", "itemid", "num"})});
    open<PrizesPopup>(prizes);
}

void registerGuildDungeon(Navigator& navigator) {
    const auto fetch = [](const Json& type) {
        return List<Request>{guildRequest(request::guildDungeons, {{"type", type.toInt()}})};
    };
    const auto build = [](const Json& chapter, const List<Json>& replies) {
        return std::make_unique<GuildDungeonScene>(std::max(1, chapter.toInt()), replies[0]);
    };
    navigator.add(ScreenId::GuildDungeonScreen, {.requests = fetch, .build = build});
}
