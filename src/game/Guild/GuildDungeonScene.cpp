#include "game/Guild/GuildDungeonScene.h"

#include <algorithm>

#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Guild/BuildingHead.h"
#include "game/Guild/StageBoxes.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Player/Guild.h"
#include "net/requests/Guild.h"
#include "ui/Badges.h"
#include "ui/HelpBox.h"
#include "ui/PrizesBox.h"
#include "ui/RankingBox.h"
#include "ui/Toast.h"

namespace {

using enum GUILD_BUILD_TYPE;

constexpr float gap = 10;
constexpr int notOpenYet = 2900093, rules = 10, rankHint = 11;
constexpr const char* stageTable = "data_union_fuben_union_fuben";

List<RankingBox::Place> ranked(const Value& list) {
    List<Value> all(list.begin(), list.end());
    std::ranges::stable_sort(all, {}, [](const Value& one) {
        return std::tuple(-one["attackHp"].toLong(), one["attackNum"].toLong(), -one["roleLevel"].toLong(),
                          one["createTime"].toLong());
    });
    List<RankingBox::Place> places;
    for (const Value& one : all)
        places.push_back({.rank = int(places.size()) + 1,
                          .name = one["name"].toString(),
                          .level = one["roleLevel"].toInt(),
                          .facts = {tr("@StageBlows", one["attackNum"].toInt()) + "  " + tr("@BossDamage") + " ",
                                    {one["attackHp"].toString("0"), palette("bad")}},
                          .account = one["acc"].toString()});
    return places;
}

}  // namespace

Value GuildDungeonScene::Stage::row() const {
    return table(stageTable).find(id);
}

long long GuildDungeonScene::Stage::fullLife() const {
    return std::max(1ll, Thing::hero(row()["card"].toInt(), 0).row()["base"][0].toLong());
}

List<Reward> GuildDungeonScene::Stage::prizes() const {
    return rewardsOf(row(), {"rewardTypes", "rewardIds", "rewardNums"});
}

FUBEN_REWARD_STATE GuildDungeonScene::Stage::chest() const {
    using enum FUBEN_REWARD_STATE;
    return state != FUBEN_STATE::hasPass ? notOpen : reward == 1 ? hasGet : canGet;
}

GuildDungeonScene::GuildDungeonScene(int chapter, const Value& reply)
    : GuildScene({.subTop = "guild/dungeon_top", .content = "guild/dungeon"}), chapter_(chapter) {
    tabs({"chapter1", "chapter2", "chapter3", "chapter4", "chapter5"}, [this](int tab) {
        tab < highest_ ? turn(tab + 1) : toast(errorText(notOpenYet));
        return false;  // the mark follows when the chapter is there
    });
    tabs().mark(chapter_ - 1);
    list_.open(ui["listView"], {.rows = [this] { return stages_; },
                                .layout = "guild/stage_row",
                                .bind = [this](Ui& row, const Stage& stage) { bind(row, stage); },
                                .touch = {{"reward_box", [this](const Stage& stage) { openChest(stage); }}},
                                .tap = [this](const Stage& stage) { visit(stage); },
                                .gap = gap});
    onTap("shuchuBtn", [this] { showRanks(); });
    onTap("RewardShowBtn", [this] { showPrizes(); });
    onTap("helpBtn", [this] { openOnce<HelpBox>({.text = hintText(rules)}); });
    showBuilding(*this, ui, fuben, [this](const Value&) { turn(chapter_); });
    load(reply);
}

// What is known

void GuildDungeonScene::goTo(const Value& chapter) {
    if (const int wanted = chapter.toInt(); wanted > 0 && wanted != chapter_) turn(wanted);
}

void GuildDungeonScene::turn(int chapter) {
    Question question = askGuild(request::guildDungeons, {{"type", chapter}});
    question.answer.then = [this, chapter](const Value& reply) {
        chapter_ = chapter;
        tabs().mark(chapter - 1);
        load(reply);
    };
    sendAll(*this, {std::move(question)});
}

void GuildDungeonScene::load(const Value& reply) {
    highest_ = std::max(1, reply["type"].toInt());
    ownGuild().set({.funds = reply["currentUnionMoney"]});
    ownGuild().setLevel(fuben, reply["copyLevel"]);
    ui.text("today_left_num", reply["leftCount"].toString("0"));
    stages_.clear();
    for (const Value& one : reply["fbList"])
        if (std::ranges::find(stages_, one["id"].toInt(), &Stage::id) == stages_.end())
            stages_.push_back({one["id"].toInt(), FUBEN_STATE(one["state"].toInt()), one["rewardState"].toInt(),
                               one["leftHp"].toLong(), false});
    std::ranges::sort(stages_, std::greater(), &Stage::id);
    for (std::size_t i = 0; i + 1 < stages_.size(); ++i)
        stages_[i].waits = stages_[i].row()["prefield"].toInt() != 0 && stages_[i + 1].state != FUBEN_STATE::hasPass;
    list_.refresh();
}

void GuildDungeonScene::bind(Ui& row, const Stage& stage) const {
    const bool open = stage.state != FUBEN_STATE::notOpen;
    const Value told = stage.row();
    const float third = (list_.view().size().height - 2 * gap) / 3, high = std::clamp(third, 132.0f, 320.0f);
    row.picture("banner", fmt::format("ui/ui_guild_fb/{}.png?w=600&h={}", told["icon"].toString(), int(high)));
    row["banner"].setSize({row["banner"].size().width, high});
    row["banner"].setGrey(!open);
    row.icon("icon", Thing::hero(told["card"].toInt(), 0));
    row["icon"].setGrey(!open);
    row.text("nameLabel", told["bossname"].toString());
    row.show("passed_icon", stage.state == FUBEN_STATE::hasPass);
    row.text("preTxt", !open && stage.waits ? told["preTxt"].toString() : "");
    row.show("hp_node", open);
    row.text("blood_lbl", fmt::format("{}/{}", stage.life, stage.fullLife()));
    row.share("addBar", float(double(stage.life) / double(stage.fullLife())));
    row.picture("reward_box", fmt::format("guild_fuben_box_{}.png", int(stage.chest())));
    beckon(row["reward_box"], stage.chest() == FUBEN_REWARD_STATE::canGet && stage.reward == 0);
}

// What can be done

void GuildDungeonScene::visit(const Stage& stage) {
    if (stage.state == FUBEN_STATE::notOpen) return toast(errorText(notOpenYet));
    const auto then = [this, id = stage.id](const Value& reply) {
        const auto there = std::ranges::find(stages_, id, &Stage::id);
        if (there == stages_.end()) return;
        there->life = reply["leftHp"].toLong();
        if (reply["isDead"].toInt(1) == 0) there->state = FUBEN_STATE::hasPass;
        list_.refresh();
        open<StageBox>({.stage = id, .reply = reply, .changed = [this] { turn(chapter_); }});
    };
    send(request::guildDungeon, {{"id", stage.id}}, {.then = then});
}

void GuildDungeonScene::openChest(const Stage& stage) {
    open<StageChest>({.stage = stage.id,
                      .prizes = stage.prizes(),
                      .state = stage.chest(),
                      .mayTake = stage.reward == 0,
                      .taken =
                          [this, id = stage.id] {
                              const auto there = std::ranges::find(stages_, id, &Stage::id);
                              if (there != stages_.end()) there->reward = 1;
                              list_.refresh();
                          },
                      .unsure = [this] { turn(chapter_); }});
}

void GuildDungeonScene::showRanks() {
    open<RankingBox>({.title = tr("@BossDamageRanking"),
                      .heading = hintText(rankHint),
                      .ask = Question{request::guildDungeonDamage},
                      .read = [](const Value& reply) { return ranked(reply["hurtList"]); },
                      .least = 3,
                      .look = [this](const RankingBox::Place& one) { showLineUp(*this, one.account); }});
}

void GuildDungeonScene::showPrizes() {
    PrizesBox::Options prizes{.title = tr("@RewardPreview")};
    for (const Value& row : table("data_union_fubenjiangli_union_fubenjiangli").rows())
        prizes.places.push_back({row["title"].toString(), rewardsOf(row, {"type", "itemid", "num"})});
    open<PrizesBox>(prizes);
}

void addGuildDungeon(Navigator& navigator) {
    const auto fetch = [](const Value& type) {
        return List<Question>{askGuild(request::guildDungeons, {{"type", type.toInt()}})};
    };
    const auto build = [](const Value& chapter, const List<Value>& replies) {
        return std::make_unique<GuildDungeonScene>(std::max(1, chapter.toInt()), replies[0]);
    };
    navigator.add(GAME_STATE::STATE_GUILD_FUBEN, {.fetch = fetch, .build = build});
}
