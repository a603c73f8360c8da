/*
 * Turns the options of a finished battle into a popup with either rewards or ways to improve.
 * Labels and the outcome stamp come first, and then the branch for victory or defeat. After a
 * victory, showExperience animates the bar while levelUp_ waits for it to finish, but only if the
 * current level has not been announced. Until then the confirm button is disabled, and goBack
 * checks that same button, so nobody leaves before the level-up has had its turn. The functions
 * for the stamp and the growth buttons take their owner as a parameter and so serve other popups
 * too.
 */
#include "game/Battle/BattleResultPopup.h"

#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Effect.h"
#include "engine/Picture.h"
#include "game/Core/DeviceStrength.h"
#include "game/Core/Navigator.h"
#include "ui/RewardsView.h"
#include "ui/Stars.h"

namespace {
// This height shows two lines of rewards and a part of the third, so that the player sees that the list scrolls.
constexpr float maxRewardsHeight = 308;
// After this many seconds the experience bar has stopped moving.
constexpr double experienceBarSeconds = 1.2;
}  // namespace

BattleResultPopup::BattleResultPopup(const Options& options)
    : Popup({.layout = options.isWon ? "battle/won" : "battle/lost", .closesOnTapOutside = false}),
      leaveBattle_(options.leaveBattle),
      beforeFeatureAnnouncements_(options.beforeFeatureAnnouncements) {
    ui.setText("nameLabel", options.stageName);
    ui.setText("gradeLabel",
               options.difficultyNumber > 0 ? tr(fmt::format("@BattleGrade{}", options.difficultyNumber)) : "");
    ui.get<Stars>("stars").setCount(options.shownStars, options.maxStars);
    // An override of 0 falls through to the power from player().
    ui.setText("powerLabel",
               tr("@BattlePower", abbreviateAboveFiveDigits(options.lineUpPowerOverride ? options.lineUpPowerOverride
                                                                                        : player().power())));
    showOutcomeWithSound(*this, ui["titleNode"], options.isWon);
    onTap("confirmBtn", [this] { goBack(); });
    nameForGuide("zhandoushengli1_btn_quedinganniu1", "confirmBtn");
    if (options.isWon)
        showGains(options);
    else
        connectGrowthButtons(*this, ui);
    // After a defeat, or if this level was announced before, the button stays usable from the
    // start.
    if (!options.isWon || player().announcedLevel() == player().level()) return;
    ui.setEnabled("confirmBtn", false);
    // The bar's animation takes 0.4 seconds of waiting and 0.6 of movement, 1.0 in total, which
    // must stay below this delay. The button is enabled before the celebration starts.
    runAfter(experienceBarSeconds, [this] {
        ui.setEnabled("confirmBtn");
        levelUp_.addGainsAndCelebrate();
    });
}

void BattleResultPopup::goBack() {
    // Leaving goes through levelUp_, which receives both handlers. While the button is disabled,
    // the call does nothing.
    if (ui.get<Button>("confirmBtn").isEnabled())
        levelUp_.announceFeaturesThen(leaveBattle_, beforeFeatureAnnouncements_);
}

void BattleResultPopup::showGains(const Options& options) {
    ui.setVisible("firstWinLabel", options.isFirstWinOfDifficulty && !options.items.empty());
    // If the node is missing or is no RewardsView, the cast gives null and the popup shows no
    // items.
    if (auto* rewards = dynamic_cast<RewardsView*>(ui.find("rewards"))) {
        rewards->setRewards(options.items);
        // The height follows the content up to the limit, so it can only be computed after
        // setRewards. Content of 150 keeps 150, and 400 becomes 308.
        rewards->setSize({rewards->size().width, std::min(rewards->content().size().height, maxRewardsHeight)});
    }
    for (std::size_t i = 0; i < 3; ++i) {
        Text& label = ui.get<Text>(fmt::format("coinLabel{}", i + 1));
        // Labels without a currency are hidden. The loop stops at three, so further currencies are
        // not shown.
        label.setVisible(i < options.currencies.size());
        if (!label.isVisible()) continue;
        const ItemStack currency = options.currencies[i];
        // This function serves both the final text and the animation. It owns a copy of the name,
        // since the animation outlasts this pass of the loop.
        const auto showCount = [name = currency.name()](Node& node, long long count) {
            static_cast<Text&>(node).setText(fmt::format("{} +{}", name, abbreviateAboveFiveDigits(count)));
        };
        // The row is laid out for the final text.
        showCount(label, currency.count);
        // The count runs up from 0. For 2000 and a share of 0.4 the label shows 800, rounded down.
        runAction(label, tween(
                             0.6,
                             [showCount, currency](Node& node, float share) {
                                 showCount(node, (long long)(double(currency.count) * share));
                             },
                             Easing::Out));
    }
    // With levelBefore at 0, the start and the goal are the same, so the bar stands still at the
    // current experience.
    if (options.levelBefore > 0)
        showExperience(options.levelBefore, options.experienceBefore);
    else
        showExperience(player().level(), player().experience());
}

// With a new level, the bar fills up to its end and continues from the start.
void BattleResultPopup::showExperience(int levelBefore, SoftCappedAmount experienceBefore) {
    // A maximum of 0 gives an empty bar rather than a division by zero. Experience above the soft
    // maximum gives a full bar and not more.
    const auto share = [](SoftCappedAmount exp) {
        return exp.softMax > 0 ? std::min(1.f, float(exp.current) / float(exp.softMax)) : 0;
    };
    // The goal lies above 1 if the level rose. From 0.6 to 0.2 of the next level means a run from
    // 0.6 to 1.2; at 1.1 the bar shows 0.1 and the label the new level. A gain of two levels looks
    // the same as a gain of one.
    const float from = share(experienceBefore),
                to = share(player().experience()) + (player().level() > levelBefore ? 1 : 0);
    const int level = player().level();
    runAction(ui["expGauge"],
              sequence(wait(0.4), tween(
                                      0.6,
                                      [this, from, to, levelBefore, level](Node& gauge, float progress) {
                                          const float filled = from + (to - from) * progress;
                                          // The subtraction depends on a new level, because a bar
                                          // that is merely full would otherwise jump to empty.
                                          static_cast<Gauge&>(gauge).setShare(
                                              level > levelBefore && filled >= 1 ? filled - 1 : filled);
                                          ui.setText("levelLabel", levelText(filled >= 1 ? level : levelBefore));
                                      },
                                      Easing::InOut)));
    // These are the values seen during the wait, before the animation first sets the bar.
    ui.setText("levelLabel", levelText(levelBefore));
    ui.setShare("expGauge", from);
}

void showOutcomeWithSound(Scope& owner, Node& title, bool isWon) {
    audio().play(isWon ? "u_shengli" : "u_shibai");
    if (isWon && isStrongDevice()) loopEffect(owner, title, "zhandoushengli", {.zOrder = -1});
    // The translated word is part of the effect's name, behind "?word=", so each language gets its
    // own stamp.
    auto& stamp = title.makeChild<Effect>(
        fmt::format("{}?word={}", isWon ? "stamp" : "stamp_blue", tr(isWon ? "@BattleWon" : "@BattleLost")));
    owner.runAction(stamp, playClip());
}

void connectGrowthButtons(Scope& owner, Ui& ui) {
    using enum ScreenId;
    static constexpr std::pair<const char*, ScreenId> screens[] = {{"heroesBtn", HeroesScreen},
                                                                   {"equipmentBtn", EquipmentScreen},
                                                                   {"lineUpBtn", LineUpScreen},
                                                                   {"fameBtn", FavourScreen},
                                                                   {"spiritBtn", SpiritsScreen}};
    for (const auto& [button, screen] : screens) {
        // The handler keeps its own copy of the screen's id, because it runs long after the loop
        // has ended.
        const auto openScreen = [screenId = screen] { navigator().goToScreen(screenId); };
        ui.setVisible(button, navigator().isUnlocked(screen));
        // The owner is held by reference and must live as long as the buttons. Changing the screen
        // is passed on as the continuation of the level-up.
        makeTappable(ui[button], [&owner, openScreen] { addLevelUpGainsAndCelebrate(owner, openScreen); },
                     {.soundName = sfx::confirm});
    }
}
