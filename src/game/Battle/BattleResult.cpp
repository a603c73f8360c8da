/*
 * Builds the popup that follows a battle. The constructor fills the labels and plays the outcome,
 * then branches: a victory counts up coins and experience, a defeat offers buttons to other
 * screens. If the player's level has not been celebrated yet, the confirm button stays disabled
 * until the gauge has stopped, and rise_ comes next. The button's state is also the lock for
 * back(), so a tap and a call of back() obey the same rule. The two free functions work on the
 * scope and nodes they are given and need no BattleResult.
 */
#include "game/Battle/BattleResult.h"

#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "engine/Sound.h"
#include "game/Core/Device.h"
#include "game/Core/Navigator.h"
#include "ui/Jumps.h"
#include "ui/RewardView.h"
#include "ui/Stars.h"

namespace {
constexpr float mostShown = 308;  // two lines of what was won, and of a third enough to be seen: it scrolls
constexpr double filled = 1.2;    // by then the experience has run up
}  // namespace

BattleResult::BattleResult(const Options& options)
    : Popup({.layout = options.won ? "battle/won" : "battle/lost", .closesOnShade = false}),
      leave_(options.leave),
      beforeNews_(options.beforeNews) {
    ui.text("nameLabel", options.name);
    // Grade 3 looks up "@BattleGrade3", while grade 0 leaves the label empty.
    ui.text("gradeLabel", options.grade > 0 ? tr(fmt::format("@BattleGrade{}", options.grade)) : "");
    ui.get<Stars>("stars").set(options.stars, options.mostStars);
    ui.text("powerLabel", tr("@BattlePower", countText(options.power ? options.power : player().power())));
    showOutcome(*this, ui["titleNode"], options.won);
    onTap("confirmBtn", [this] { back(); });
    guide("zhandoushengli1_btn_quedinganniu1", "confirmBtn");
    if (options.won)
        showGains(options);
    else
        showWaysToGrow(*this, ui);
    if (!options.won || player().celebratedLevel() == player().level()) return;
    ui.enable("confirmBtn", false);
    // The gauge waits 0.4 seconds and runs for 0.6, so it rests after 1.0 and this delay leaves
    // 0.2 to spare. If those times grow, the delay has to grow with them.
    after(filled, [this] {
        ui.enable("confirmBtn");
        rise_.show();
    });
}

void BattleResult::back() {
    if (ui.get<Button>("confirmBtn").enabled()) rise_.leave(leave_, beforeNews_);
}

void BattleResult::showGains(const Options& options) {
    ui.show("firstWinLabel", options.firstWin && !options.things.empty());
    // A null pointer or a node of another type makes the cast give null, and the things are then
    // left out.
    if (auto* rewards = dynamic_cast<RewardView*>(ui.find("rewards"))) {
        rewards->set(options.things);
        // The content has to be filled before its height is read. A height of 200 stays as it is,
        // and 500 is cut to 308.
        rewards->setSize({rewards->size().width, std::min(rewards->content().size().height, mostShown)});
    }
    for (std::size_t i = 0; i < 3; ++i) {
        Text& label = ui.get<Text>(fmt::format("coinLabel{}", i + 1));
        // The layout has three labels, so spare ones are hidden and a fourth coin would be
        // ignored.
        label.setVisible(i < options.coins.size());
        if (!label.visible()) continue;
        const Reward coin = options.coins[i];
        // The name is captured by value, because the tween calls this after the loop has moved on.
        const auto show = [name = coin.name()](Node& node, long long count) {
            static_cast<Text&>(node).setText(fmt::format("{} +{}", name, countText(count)));
        };
        show(label, coin.count);  // the row lines up for all of it
        // A share of 0.25 of 1000 shows 250, and fractions are cut off.
        run(label,
            tween(
                0.6, [show, coin](Node& node, float share) { show(node, (long long)(double(coin.count) * share)); },
                Ease::Out));
    }
    if (options.levelBefore > 0)
        showExperience(options.levelBefore, options.expBefore);
    else
        showExperience(player().level(), player().exp());
}

// Over the end and on from the start, if there is a new level.
void BattleResult::showExperience(int levelBefore, Amount before) {
    // An amount with no full value counts as an empty gauge, which avoids a division by zero, and
    // experience beyond the full value stops at 1.
    const auto share = [](Amount exp) { return exp.full > 0 ? std::min(1.f, float(exp.now) / float(exp.full)) : 0; };
    // A new level adds one whole gauge to the goal. From 0.8 at level 5 to 0.3 at level 6, the run
    // goes from 0.8 to 1.3, and at 1.05 the gauge shows 0.05. Several levels at once still make a
    // single pass.
    const float from = share(before), to = share(player().exp()) + (player().level() > levelBefore ? 1 : 0);
    const int now = player().level();
    run(ui["expGauge"], sequence(wait(0.4), tween(
                                                0.6,
                                                [this, from, to, levelBefore, now](Node& gauge, float done) {
                                                    const float full = from + (to - from) * done;
                                                    // Without a new level, a full gauge stays at 1
                                                    // instead of falling back to 0.
                                                    static_cast<Gauge&>(gauge).setShare(
                                                        now > levelBefore && full >= 1 ? full - 1 : full);
                                                    ui.text("levelLabel", levelText(full >= 1 ? now : levelBefore));
                                                },
                                                Ease::InOut)));
    // The tween starts after a wait, so the old level and share are set here for the time until
    // then.
    ui.text("levelLabel", levelText(levelBefore));
    ui.share("expGauge", from);
}

void showOutcome(Scope& result, Node& title, bool won) {
    sound().play(won ? "u_shengli" : "u_shibai");
    if (won && isStrongDevice()) showEffect(result, title, "zhandoushengli", {.z = -1, .loop = true});
    auto& word = title.make<Effect>(
        fmt::format("{}?word={}", won ? "stamp" : "stamp_blue", tr(won ? "@BattleWon" : "@BattleLost")));
    result.run(word, play());
}

void showWaysToGrow(Scope& result, Ui& ui) {
    using enum GAME_STATE;
    static constexpr std::pair<const char*, GAME_STATE> ways[] = {{"heroesBtn", STATE_XIAKE},
                                                                  {"equipmentBtn", STATE_EQUIPMENT},
                                                                  {"lineUpBtn", STATE_ZHENRONG},
                                                                  {"fameBtn", STATE_JIANGHULU},
                                                                  {"spiritBtn", STATE_JINGYUAN}};
    List<Jump> jumps;
    for (const auto& [button, screen] : ways) {
        jumps.push_back({button, screen});
        ui.show(button, navigator().isOpen(screen));
    }
    // The result is captured by reference and must outlive the buttons. The jump is handed to
    // celebrateLevel as its continuation instead of being made directly.
    setJumps(ui, jumps, [&result](Destination to) { celebrateLevel(result, [to] { navigator().open(to); }); });
}
