/*
 * Builds the waiting screen and the fight screen of the world boss from the server's replies. The
 * reply about the boss's history decides between them: while its first value, the seconds left, is
 * positive, the waiting scene is built; otherwise the navigator is sent on to the fight. The
 * waiting scene goes on deciding in the same way, since its countdown carries a request whose
 * reply updates it again. The fight itself runs in BossScene, which gets a config and the reply
 * about the state.
 */
#include "game/Boss/WorldBoss.h"

#include "data/FighterDefinition.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "game/Boss/BossRankings.h"
#include "game/Boss/BossScene.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/HelpPopup.h"
#include "ui/RichText.h"

namespace {

using enum ScreenId;

constexpr int rankingHintId = 1;

// The handler for a tapped entry keeps the owner by reference, but the popup may still be open
// when that screen is gone. A bare lambda without onlyWhileAlive could then use a destroyed
// screen.
void openRankingPopup(Scope& owner) {
    openPopup<RankingPopup>({.title = tr("@BossDamageRanking"),
                             .noteBelowTitle = interfaceText(rankingHintId),
                             .request = Request{request::worldBossRanking},
                             .readEntries = [](const Json& reply) { return damageRankingFrom(reply["1"]); },
                             .minShownPositions = 10,
                             .onShowLineUp = owner.onlyWhileAlive([&owner](const RankingPopup::Entry& entry) {
                                 openOtherLineUp(owner, entry.account);
                             })});
}

// The unused parameter has to stay, because BossFightConfig stores this function as one that takes
// a Scope&.
void openPrizesPopup(Scope&) {
    openPopup<PrizesPopup>(bossPrizeOptions(tr("@BossPrizesHint"), "data_boss_boss", player().level()));
}

// The screen before the daily fight. It shows the time until the fight and the result of the last one.
class WaitingScene : public BaseScene {
public:
    explicit WaitingScene(const Json& history)
        : BaseScene({.contentLayout = "boss/waiting", .bottomLayout = "", .backgroundPicture = "battle/zhulongdian"}) {
        // Without a last fight this is null. The level label is then emptied, and the hero's own
        // name is the fallback for the boss's name.
        const Json lastFight = history["2"];
        const std::string name = lastFight["name"].toString(Item::hero(worldBossHeroId).name());
        showBossFigure(*this, ui, worldBossHeroId);
        ui.setText("name_1", name);
        ui.setText("level_lbl", lastFight.isNull() ? "" : levelText(lastFight["level"].toInt()));
        ui.get<RichText>("hang_1").setText(parseMarkup(tr("@BattleRewards", name)));
        ui.get<RichText>("hang_2").setText(parseMarkup(tr("@BattleRewards2", name)));
        std::string topNames;
        // Three places are written even if fewer names came. The names A and B give "A、B、"
        // followed by the text of @NotHave.
        for (int i = 0; i < 3; ++i) topNames += (i ? "、" : "") + lastFight["top3Name"][i].toString(tr("@NotHave"));
        const std::string killer = lastFight["killName"].toString();
        ui.setText("weijiao_lbl", tr("@shangciwjqsm") + topNames);
        ui.setText("jisha_lbl", tr("@shangcijsz") + (killer.empty() ? tr("@NotHave") : killer));
        ui.setText("kaiqi_time", player().isInStoreReview() ? "11:00" : "21:00");
        onTap("shuchuBtn", [this] { openRankingPopup(*this); });
        onTap("extraRewardBtn", [this] { openPrizesPopup(*this); });
        onTap("battleBtn", [] { navigator().goToScreen(WorldBossScreen); });
        updateCountdown(history["1"]);
    }

protected:
    void onEnterActiveScene() override {
        BaseScene::onEnterActiveScene();
        playThemeMusic();
    }
    void goBack() override { navigator().goToScreen(ChallengesScreen); }

private:
    // Runs first from the constructor, then with the reply to the request handed to the countdown.
    // With 90 seconds left, the time is shown and the battle button hidden. At 0 or less the two
    // are swapped and no new countdown starts, which ends the chain of requests.
    void updateCountdown(const Json& secondsLeft) {
        const bool isWaiting = secondsLeft.toDouble() > 0;
        ui.setVisible("time_node", isWaiting);
        ui.setVisible("battleBtn", !isWaiting);
        const auto onReply = [this](const Json& reply) { updateCountdown(reply["1"]); };
        if (isWaiting)
            startCountdown(ui["time_lbl"], TimePoint::in(secondsLeft),
                           Request{request::worldBossHistory, {}, {.then = onReply}});
    }
};

}  // namespace

// The parameter hides the global function of the same name, and the builders do not capture it, so
// they have to write ::navigator().
void registerWorldBoss(Navigator& navigator) {
    const auto history = [](const Json&) { return List<Request>{{request::worldBossHistory}}; };
    // The return type is written out because a WaitingScene pointer and nullptr give no common
    // type to deduce. Null is returned after the navigator was already sent to the fight screen.
    const auto waiting = [](const Json&, const List<Json>& replies) -> std::unique_ptr<Scene> {
        if (replies[0]["1"].toInt() > 0) return std::make_unique<WaitingScene>(replies[0]);
        ::navigator().goToScreen(WorldBossScreen);
        return nullptr;
    };
    navigator.add(WorldBossWaitingScreen, {.requests = history, .build = waiting});

    const auto state = [](const Json&) { return List<Request>{{request::worldBossState}}; };
    const auto fight = [](const Json& location, const List<Json>& replies) {
        const auto leave = [] { ::navigator().goToScreen(ChallengesScreen); };
        // The config holds the four request types by reference and the scene keeps the config for
        // life, so whatever is passed for them must outlive the scene.
        return std::make_unique<BossScene>(BossFightConfig{.bossHeroId = worldBossHeroId,
                                                           .battleKind = BattleKind::WorldBossBattle,
                                                           .stateRequest = request::worldBossState,
                                                           .fightRequest = request::fightWorldBoss,
                                                           .boostOrRevivalRequest = request::buyWorldBossBoost,
                                                           .resultRequest = request::worldBossResult,
                                                           .killerSuffixTextKey = "@jishaleys",
                                                           .survivedTextKey = "@yishouwbjs",
                                                           .showsAutoAttackGains = true,
                                                           .openRankingPopup = openRankingPopup,
                                                           .openPrizesPopup = openPrizesPopup,
                                                           .leaveDuringFight = leave,
                                                           .leaveAfterFight = leave,
                                                           .startsWithAutoAttack = location["byItself"].toBool()},
                                           replies[0]);
    };
    navigator.add(WorldBossScreen, {.requests = state, .build = fight});
}
