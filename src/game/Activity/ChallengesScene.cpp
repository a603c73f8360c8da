#include "game/Activity/ChallengesScene.h"

#include "data/GameTime.h"
#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Roaming/Journeys.h"
#include "net/requests/Contest.h"
#include "net/requests/Roaming.h"

namespace {

using enum GAME_STATE;

constexpr int energyOfFight = 2;

// How things stand there: what is left for today, or when it begins.
std::string fights(const Value&) {
    return tr("@FightsLeft", player().energy().now / energyOfFight);
}
std::string climbs(const Value& reply) {
    return tr("@SwordfightTime", reply["resetTimes"]);
}
std::string duels(const Value& reply) {
    return reply["top3"].size() > 0 ? tr("@OverForTheWeek") : tr("@FightsLeft", reply["challengeTimes"]);
}
std::string boss(const Value& reply) {
    const double left = reply["1"].toDouble();
    if (left <= 0) return tr("@BossIsThere");
    const std::tm at = gameTime().local(gameTime().now() + left);
    return tr("@BossComes", fmt::format("{:02}:{:02}", at.tm_hour, at.tm_min));
}
std::string carts(const Value& reply) {
    return tr("@yabiaocs") + reply["detainTimes"].toString();
}
std::string week(const Value& reply) {
    return nameOf(KuafuState(std::clamp(reply["stateId"].toInt(), int(KuafuState::close), int(KuafuState::zhanshi))));
}
std::string travellers(const Value& reply) {
    const auto count = [&](Journey::State state) {
        return std::count_if(reply.begin(), reply.end(),
                             [=](const Value& one) { return Journey(one).state() == state; });
    };
    if (const auto back = count(Journey::Finished)) return tr("@RoamersBack", back);
    return tr("@RoamersAway", count(Journey::Travelling));
}

// Where each leads, by the column `huodong`, and who knows how things stand there.
struct Way {
    int kind;
    GAME_STATE screen;
    const Request* asks;
    std::string (*note)(const Value& reply);
};
constexpr Way ways[] = {{1, STATE_DUOBAO, nullptr, fights},
                        {2, STATE_ARENA, nullptr, fights},
                        {3, STATE_HUASHAN, &request::swordPeak, climbs},
                        {4, STATE_BIWU, &request::tournament, duels},
                        {5, STATE_WORLD_BOSS_NORMAL, &request::worldBossHistory, boss},
                        {6, STATE_YABIAO_SCENE, &request::cartChoice, carts},
                        {7, STATE_KUAFU_MAIN, &request::crossServerContest, week},
                        {8, STATE_CHUANGDANG, &request::journeys, travellers}};

const Way* wayOf(const Value& row) {
    const auto way = std::ranges::find(ways, row["huodong"].toInt(), &Way::kind);
    return way == std::end(ways) ? nullptr : &*way;
}

List<Value> rows() {
    List<Value> open;
    for (const Value& row : table("data_huodong_huodong").rows()) {
        const Way* way = wayOf(row);
        const bool hidden = way && way->screen == STATE_KUAFU_MAIN && player().inReview();
        if (row["open"].toInt() == 1 && !hidden) open.push_back(row);
    }
    std::ranges::sort(open, {}, [](const Value& row) { return row["id"].toInt(); });
    return open;
}

}  // namespace

void ChallengesScene::bind(Ui& row, const Value& record) const {
    const Way* way = wayOf(record);
    const bool open = way && navigator().isOpen(way->screen);
    const auto rules = way ? navigator().entry(way->screen).rules : List<OPENCHECK_TYPE>();
    const auto note = notes_.find(record["huodong"].toInt());
    row.text("noteLabel", !open && !rules.empty() ? unlock(rules.front()).message
                          : note != notes_.end()  ? note->second
                                                  : "");
    row.picture("bannerSprite", fmt::format("ui/ui_huodong/{}.jpg", record["icon"].toString()));
    row["bannerSprite"].setGrey(!open);
    row.text("nameLabel", record["name"].toString());
    row.show("lockSprite", !open);
}

ChallengesScene::ChallengesScene() : BaseScene({.content = "activity/challenges", .stamina = true}) {
    rows_.open(ui["listView"], {.rows = rows,
                                .layout = "activity/challenge_row",
                                .bind = [this](Ui& row, const Value& record) { bind(row, record); },
                                .tap = [this](const Value& row) { go(row); }});
}

void ChallengesScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    ask();
    rows_.refresh();
    const char* const lessons[] = {"duobao_board", "jingjichang_board", "chuangdang_board"};
    for (int i = 0; i < int(std::size(lessons)); ++i)
        if (Ui* row = rows_.rowUi(i)) guide(lessons[i], (*row)["bannerSprite"]);
}

// The list is there at once; how things stand follows, and disturbs nobody who touches it.
void ChallengesScene::ask() {
    for (const Way& way : ways) {
        const auto tell = [this, &way](const Value& reply) {
            notes_[way.kind] = way.note(reply);
            for (int i = 0; i < rows_.count(); ++i)
                if (Ui* row = rows_.rowUi(i)) bind(*row, rows_.records()[std::size_t(i)]);
        };
        if (!way.asks)
            notes_[way.kind] = way.note({});
        else if (navigator().isOpen(way.screen))
            fetch(*this, {*way.asks, {}, {.then = tell, .quiet = true}});
    }
}

void ChallengesScene::go(const Value& row) {
    const Way* way = wayOf(row);
    if (!way) return;
    navigator().changeState(way->screen);
}

void addChallenges(Navigator& navigator) {
    const auto build = [](const Value&, const List<Value>&) { return std::make_unique<ChallengesScene>(); };
    navigator.add(STATE_HUODONG, {.build = build});
}
