#include "game/Boss/WorldBoss.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Boss/BossBoxes.h"
#include "game/Boss/BossScene.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/RichText.h"

namespace {

using enum GAME_STATE;

constexpr int dragon = 4901, hint = 1;

void showRanks(Scope& asking) {
    openPopup<RankingBox>(
        {.title = tr("@BossDamageRanking"),
         .heading = table("data_ui_ui").find(hint)["content"].toString(),
         .ask = Question{request::worldBossRanks},
         .read = [](const Value& reply) { return damageRanks(reply["1"]); },
         .least = 10,
         .look = asking.guard([&asking](const RankingBox::Place& one) { showLineUp(asking, one.account); })});
}

void showPrizes(Scope&) {
    openPopup<PrizesBox>(bossPrizes(tr("@BossPrizesHint"), "data_boss_boss", player().level()));
}

// Until it wakes: when that is, and how the last fight went.
class WaitingScene : public BaseScene {
public:
    explicit WaitingScene(const Value& history)
        : BaseScene({.content = "boss/waiting", .bottom = "", .background = "battle/zhulongdian"}) {
        const Value last = history["2"];
        const std::string name = last["name"].toString(Thing::hero(dragon).name());
        showBoss(*this, ui, dragon);
        ui.text("name_1", name);
        ui.text("level_lbl", last.isNull() ? "" : levelText(last["level"].toInt()));
        ui.get<RichText>("hang_1").setWords(markup(tr("@BattleRewards", name)));
        ui.get<RichText>("hang_2").setWords(markup(tr("@BattleRewards2", name)));
        std::string three;
        for (int i = 0; i < 3; ++i) three += (i ? "、" : "") + last["top3Name"][i].toString(tr("@NotHave"));
        const std::string killer = last["killName"].toString();
        ui.text("weijiao_lbl", tr("@shangciwjqsm") + three);
        ui.text("jisha_lbl", tr("@shangcijsz") + (killer.empty() ? tr("@NotHave") : killer));
        ui.text("kaiqi_time", player().inReview() ? "11:00" : "21:00");
        onTap("shuchuBtn", [this] { showRanks(*this); });
        onTap("extraRewardBtn", [this] { showPrizes(*this); });
        onTap("battleBtn", [] { navigator().changeState(STATE_WORLD_BOSS); });
        wait(history["1"]);
    }

protected:
    void onEnter() override {
        BaseScene::onEnter();
        playTitleMusic();
    }
    void back() override { navigator().changeState(STATE_HUODONG); }

private:
    void wait(const Value& seconds) {
        const bool sleeps = seconds.toDouble() > 0;
        ui.show("time_node", sleeps);
        ui.show("battleBtn", !sleeps);
        const auto again = [this](const Value& reply) { wait(reply["1"]); };
        if (sleeps)
            countDown(ui["time_lbl"], Moment::in(seconds), Question{request::worldBossHistory, {}, {.then = again}});
    }
};

}  // namespace

void addWorldBoss(Navigator& navigator) {
    const auto history = [](const Value&) { return List<Question>{{request::worldBossHistory}}; };
    const auto waiting = [](const Value&, const List<Value>& replies) -> std::unique_ptr<Scene> {
        if (replies[0]["1"].toInt() > 0) return std::make_unique<WaitingScene>(replies[0]);
        ::navigator().changeState(STATE_WORLD_BOSS);
        return nullptr;
    };
    navigator.add(STATE_WORLD_BOSS_NORMAL, {.fetch = history, .build = waiting});

    const auto state = [](const Value&) { return List<Question>{{request::worldBoss}}; };
    const auto fight = [](const Value& spot, const List<Value>& replies) {
        const auto leave = [] { ::navigator().changeState(STATE_HUODONG); };
        return std::make_unique<BossScene>(Boss{.card = dragon,
                                                .kind = BattleKind::WORLDBOSS_FUBEN,
                                                .state = request::worldBoss,
                                                .fight = request::fightWorldBoss,
                                                .pay = request::payAtWorldBoss,
                                                .result = request::worldBossResult,
                                                .killed = "@jishaleys",
                                                .escaped = "@yishouwbjs",
                                                .tellsGains = true,
                                                .ranks = showRanks,
                                                .prizes = showPrizes,
                                                .leave = leave,
                                                .over = leave,
                                                .byItself = spot["byItself"].toBool()},
                                           replies[0]);
    };
    navigator.add(STATE_WORLD_BOSS, {.fetch = state, .build = fight});
}
