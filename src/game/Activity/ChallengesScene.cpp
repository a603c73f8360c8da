#include "game/Activity/ChallengesScene.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"

namespace {

using enum GAME_STATE;

// Where each leads, by the column `huodong`.
struct Way {
    int kind;
    GAME_STATE screen;
};
constexpr Way ways[] = {{1, STATE_DUOBAO},     {2, STATE_ARENA},        {3, STATE_HUASHAN},    {4, STATE_BIWU},
                        {5, STATE_WORLD_BOSS_NORMAL}, {6, STATE_YABIAO_SCENE}, {7, STATE_KUAFU_MAIN}, {8, STATE_CHUANGDANG}};

const Way* wayOf(const Value& row) {
    const auto way = std::ranges::find(ways, row["huodong"].toInt(), &Way::kind);
    return way == std::end(ways) ? nullptr : &*way;
}

std::vector<Value> rows() {
    std::vector<Value> open;
    for (const Value& row : table("data_huodong_huodong").rows()) {
        const Way* way = wayOf(row);
        const bool hidden = way && way->screen == STATE_KUAFU_MAIN && player().inReview();
        if (row["open"].toInt() == 1 && !hidden) open.push_back(row);
    }
    std::ranges::sort(open, {}, [](const Value& row) { return row["id"].toInt(); });
    return open;
}

void bind(Ui& row, const Value& record) {
    const Way* way = wayOf(record);
    const bool open = way && navigator().isOpen(way->screen);
    row.picture("bannerSprite", fmt::format("ui/ui_huodong/{}.jpg", record["icon"].toString()));
    row["bannerSprite"].setGrey(!open);
    row.text("nameLabel", record["name"].toString());
    row.show("lockSprite", !open);
}

}  // namespace

ChallengesScene::ChallengesScene() : BaseScene({.content = "activity/challenges", .stamina = true}) {
    rows_.open(
        ui["listView"],
        {.rows = rows, .layout = "activity/challenge_row", .bind = bind, .tap = [this](const Value& row) { go(row); }});
}

void ChallengesScene::onEnter() {
    playTitleMusic();
    rows_.refresh();
    const char* const lessons[] = {"duobao_board", "jingjichang_board", "chuangdang_board"};
    for (int i = 0; i < int(std::size(lessons)); ++i)
        if (Ui* row = rows_.rowUi(i)) guide(lessons[i], (*row)["bannerSprite"]);
}

void ChallengesScene::go(const Value& row) {
    if (const Way* way = wayOf(row)) navigator().changeState(way->screen);
}

void addChallenges(Navigator& navigator) {
    const auto build = [](const Value&, const std::vector<Value>&) { return std::make_unique<ChallengesScene>(); };
    navigator.add(STATE_HUODONG, {.build = build});
}
