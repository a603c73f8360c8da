/*
 * Runs the screen of a boss that many players fight together. Server replies fill the health, the
 * player's own state and the moments at which waits end; a poll refreshes them every few seconds,
 * and a timer ticks each second to redraw countdowns, start automatic attacks and notice the end.
 * Attacks and purchases are sent to the server, and their replies go through the same loading
 * methods. Once the boss is dead or the time is up, the result is fetched until the server
 * confirms the end, and then the final popup opens. The flags isAttacking_, isFetchingResult_ and
 * isOver_ keep these paths from overlapping.
 */
#include "game/Boss/BossScene.h"

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/AudioPlayer.h"
#include "engine/Random.h"
#include "game/Battle/BattleScene.h"
#include "game/Boss/BossResults.h"
#include "game/Core/Daytime.h"
#include "game/Core/LeaveOrGoHome.h"
#include "game/LineUp/FormationPopup.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "ui/Badges.h"
#include "ui/FeatureLock.h"
#include "ui/QuestionPopup.h"
#include "ui/RichText.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr double pollSeconds = 5, retryDelaySeconds = 5;
// These are ids of texts in the table of errors.
enum MessageId { NotRevivedYet = 1400, BoostSucceeded, BoostFailed, MaxBoostReached, SilverBoostCoolsDown, Revived };

// The replies about the world boss have numbers as keys, those about the guild's boss have names.
Json valueOf(const Json& reply, const char* number, const char* name) {
    return reply.has(name) ? reply[name] : reply[number];
}

Json boostPrices() {
    return table("data_bossguwu_bossguwu").onlyRow();
}

// Two gains come out as "A*5,B*2", with no comma at the start.
std::string joinNames(const List<ItemStack>& gains) {
    std::string all;
    for (const ItemStack& gain : gains) all += fmt::format("{}{}*{}", all.empty() ? "" : ",", gain.name(), gain.count);
    return all;
}

}  // namespace

void showBossFigure(Scope& screen, Ui& ui, int heroId) {
    // The picture has its normal size in a space of this height.
    constexpr float defaultHeight = 490;
    Node& picture = ui["boss_icon"];
    ui.setPicture("boss_icon", Item::hero(heroId).largePictureName());
    // A room 490 high gives scale 1. A height of 980 would give 2 but is held at 1.3, and very low
    // rooms stop at 0.5.
    picture.setScale(std::clamp(ui["boss_room"].size().height / defaultHeight, 0.5f, 1.3f));
    // The two moves cancel out, so the picture does not drift however long the loop runs.
    screen.runAction(picture, repeatForever(sequence(moveBy(0.7, {0, 10}, Easing::InOut), wait(0.2),
                                                     moveBy(0.7, {0, -10}, Easing::InOut), wait(0.2))));
}

BossScene::BossScene(BossFightConfig config, const Json& state)
    : BaseScene({.contentLayout = "boss/fight", .bottomLayout = "", .backgroundPicture = "battle/zhulongdian"}),
      config_(std::move(config)) {
    showBossFigure(*this, ui, config_.bossHeroId);
    ui.setText("guwu_gold_num", boostPrices()["coin"].toString());
    ui.setText("guwu_silver_num", boostPrices()["silver"].toString());
    onTap("attackBtn", [this] {
        // A tap on a dead boss does nothing, since the end is handled by the timer.
        if (checkConditions({{revivesAt_.hasPassed(), errorText(NotRevivedYet)}}) && bossHealth_ > 0) attack();
    });
    onTap("autoBtn", [this] { toggleAutoAttack(); });
    onTap("silverBtn", [this] { checkThenBuyBoost(Purchase::SilverBoost); });
    onTap("goldBtn", [this] { checkThenBuyBoost(Purchase::GoldBoost); });
    onTap("fuhuoBtn", [this] { checkThenBuyRevival(); });
    onTap("buzhenBtn", [this] { openOwnFormation(*this); });
    onTap("shuchuBtn", [this] { config_.openRankingPopup(*this); });
    onTap("extraRewardBtn", [this] { config_.openPrizesPopup(*this); });
    audio().playMusic("sound/" + table("data_huodong_huodong").find(6)["bgm"].toString());

    // The state must be loaded before the timer starts and before automatic attacks are switched
    // on, because both judge the fight by endsAt_, bossHealth_ and revivesAt_.
    loadAndShowState(state);
    runEvery(1, [this] { updateCountdownsAndAct(); }, {.usesRealTime = true});
    // The poll has a scope of its own so that it can be cancelled at the end while the screen's
    // other actions go on.
    poll(pollScope_, pollSeconds,
         {config_.stateRequest, config_.commonRequestValues, {.then = [this](const Json& reply) {
              loadAndShowState(reply);
          }}});
    if (config_.startsWithAutoAttack) toggleAutoAttack();
}

Json BossScene::locationInScreen() const {
    return Json::object({{"fromGuild", config_.isOpenedFromGuild}, {"byItself", attacksAutomatically_}});
}

void BossScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    // Coming back from a battle refreshes the screen at once instead of at the next tick. Clearing
    // the flag also lets the following polls show other players' hits again.
    if (std::exchange(isInBattleScene_, false)) updateCountdownsAndAct();
}

void BossScene::loadAndShowState(const Json& reply) {
    const Json boss = valueOf(reply, "1", "stateObj");
    endsAt_ = TimePoint::in(boss["endTime"]);
    ui.setText("name_lbl", boss["name"].toString());
    ui.setText("level_lbl", levelText(boss["level"].toInt()));
    loadAndShowBossHealth(boss);
    loadAndShowOwnState(valueOf(reply, "2", "selfStat"));
    double delaySeconds = 0;
    // Hits appear one second apart, the first after 1 second and the third after 3. They are
    // skipped while the battle scene covers this one.
    if (!isInBattleScene_)
        for (const Json& hit : valueOf(reply, "3", "playerStat")) showHit(hit, ++delaySeconds);
    updateCountdownsAndAct();
}

void BossScene::loadAndShowBossHealth(const Json& boss) {
    bossHealth_ = boss[boss.has("bossLife") ? "bossLife" : "life"].toLong();
    // The floor of 1 prevents a division by zero below if the total is 0. With 250 of 1000 left,
    // the bar shows 0.25.
    const long long totalHealth = std::max(1ll, boss["lifeTotal"].toLong());
    ui.setText("blood_lbl", fmt::format("{}/{}", bossHealth_, totalHealth));
    ui.setShare("addBar", float(bossHealth_) / float(totalHealth));
}

void BossScene::loadAndShowOwnState(const Json& own) {
    boostPercent_ = own["hurtAdd"].toInt();
    revivalCostGold_ = own["nxtLiveGold"].toInt();
    // The server sends waits in seconds. Stored as moments, they let the countdowns run on between
    // two replies.
    nextSilverBoostAt_ = TimePoint::in(own["silverWait"]);
    revivesAt_ = TimePoint::in(own["battleWait"]);
    const int rank = own["rank"].toInt();
    // Some servers add the percent sign and some do not.
    std::string share = own["hurtR"].toString("0");
    if (share.ends_with('%')) share.pop_back();
    ui.get<RichText>("hang_1").setText(
        parseMarkup(tr("@WordBossHurt1", own["num"].toInt(), own["hurt"].toLong(), share)));
    ui.setText("hurtAdd_num", fmt::format("{}%", boostPercent_));
    ui.setText("rank_lbl", rank > 0 ? std::to_string(rank) : tr("@NotHave"));
    ui.setText("relive_gold", std::to_string(revivalCostGold_));
    refreshCountdowns();
}

// Shows the name of a player and the damage at a random position around the boss.
void BossScene::showHit(const Json& hit, double delaySeconds, bool isOwn) {
    if (hit["hurt"].toLong() <= 0) return;
    // A num_scale of 10 gives scale 1, and 15 gives 1.5.
    const float fullScale = float(table("data_atk_number_time_time").onlyRow()["num_scale"].toDouble(10)) / 10;
    Node& area = ui["center_node"];
    auto& label =
        area.makeChild<RichText>(RichString{{hit["name"].toString() + " ", paletteColor(isOwn ? "good" : "text")},
                                            {fmt::format("-{}", hit["hurt"].toLong()), paletteColor("bad")}},
                                 TextStyle{.fontSize = 26, .outlineColor = rgb(0x000000)});
    // The factor 1.2 is the largest scale in the animation below. On a screen 800 wide, a label of
    // 200 at full scale 1 may lie (800 - 240) / 2 = 280 from the middle.
    const float middleX = area.size().width / 2,
                maxDistance = (scenes().topSceneSize().width - label.size().width * 1.2f * fullScale) / 2;
    // If the label is wider than the screen, maxDistance is negative. Raising it to 0 puts the
    // label in the middle and keeps the lower bound of clamp from exceeding the upper one.
    const float x = std::clamp(float(theRandom().between(0, int(area.size().width))),
                               middleX - std::max(0.f, maxDistance), middleX + std::max(0.f, maxDistance));
    label.setPosition({x, float(theRandom().between(0, int(area.size().height)))});
    label.setVisible(false);
    // The label stays hidden until its turn, then pops up, shrinks and removes itself. Without the
    // last step, labels would pile up in center_node.
    runAction(label, sequence(wait(delaySeconds), ::show(), scaleTo(0.1, 1.2f * fullScale), scaleTo(0.1, fullScale),
                              wait(1), scaleTo(0.1, 0.8f, 0.2f), destroySelf()));
}

void BossScene::refreshCountdowns() {
    const auto remainingTime = [](const TimePoint& moment) {
        // A moment that has passed gives a negative number, which is shown as zero.
        return durationText(std::max(0.0, moment.secondsFromNow()));
    };
    const bool isWaitingForRevival = !revivesAt_.hasPassed();
    ui.setText("end_time_lbl", remainingTime(endsAt_));
    ui.setText("silver_time", nextSilverBoostAt_.hasPassed() ? "" : remainingTime(nextSilverBoostAt_));
    ui.setText("attackBtn", isWaitingForRevival ? remainingTime(revivesAt_) : tr("@Attack5"));
    ui.setPicture("attackBtn", isWaitingForRevival ? "button/ink" : "button/lacquer");
    // This method runs every second, so the effect is switched only when the waiting state
    // changes. The assignment in the argument stores the new state for the next comparison.
    if (isWaitingForRevival != isWaitingForRevival_)
        attractAttention(ui["fuhuoBtn"], isWaitingForRevival_ = isWaitingForRevival);
}

void BossScene::updateCountdownsAndAct() {
    refreshCountdowns();
    // The order of these checks matters. A finished fight only redraws its labels, and an ending
    // one fetches its result instead of attacking once more.
    if (isOver_) return;
    if (endsAt_.hasPassed() || bossHealth_ <= 0) return fetchAndShowResult();
    // After a failed attack, retryAutoAttackAt_ holds back the next automatic one; otherwise the
    // timer would send it again within a second.
    if (attacksAutomatically_ && revivesAt_.hasPassed() && retryAutoAttackAt_.hasPassed()) attack();
}

void BossScene::attack() {
    // A tap and the timer can both ask for an attack. The flag lets one request run at a time, so
    // both the success and the failure handler must clear it.
    if (std::exchange(isAttacking_, true)) return;
    const auto updateModels = [](const Json& reply) { applyGains(itemStacksFrom(reply["3"])); };
    const auto then = [this, isAutomatic = attacksAutomatically_](const Json& reply) {
        isAttacking_ = false;
        applyAttack(reply, isAutomatic);
    };
    const auto onFailure = [this](const RequestError&) {
        isAttacking_ = false;
        retryAutoAttackAt_ = TimePoint::in(retryDelaySeconds);
    };
    send(config_.fightRequest, config_.commonRequestValues,
         {.updateModels = updateModels, .then = then, .onFailure = onFailure, .isBackground = attacksAutomatically_});
}

// `isAutomatic` is the setting at the time of the attack, which may have changed since.
void BossScene::applyAttack(const Json& reply, bool isAutomatic) {
    if (readEndFlagOrAlert(reply["6"])) return fetchAndShowResult();
    // The server had not revived the player yet.
    if (reply["5"].toInt() > 0) {
        // Key 5 holds the seconds left until revival. No fight took place in this case, so the
        // method stops before it shows any damage.
        revivesAt_ = TimePoint::in(reply["5"]);
        return refreshCountdowns();
    }
    const Json own = reply["4"];
    loadAndShowOwnState(own);
    const bool showsGains = isAutomatic && config_.showsAutoAttackGains;
    // The boss's health is read from a second request, which is sent after each accepted attack.
    // The gains are copied now because the toast has to wait for that reply: it appears only if
    // the boss is still alive.
    const auto onStateReply = [=, this, gains = itemStacksFrom(reply["3"])](const Json& state) {
        loadAndShowBossHealth(valueOf(state, "1", "stateObj"));
        // If the boss is dead, the popup about the end shows the rewards.
        if (showsGains && !gains.empty() && bossHealth_ > 0) showToast(tr("@zhulongjiangli") + joinNames(gains));
    };
    send(config_.stateRequest, config_.commonRequestValues, {.then = onStateReply, .isBackground = true});
    // An automatic attack shows just a label on this screen. A manual one goes on to open the
    // battle scene.
    if (isAutomatic) return showHit(Json::object({{"name", player().name()}, {"hurt", own["curHurt"]}}), 0, true);
    const auto showResult = [](BattleScene& battle, const Json& fightReply) {
        battle.open<BossAttackResultPopup>({.damage = fightReply["4"]["curHurt"].toLong(),
                                            .gains = itemStacksFrom(fightReply["3"]),
                                            .remainingTries = fightReply["8"],
                                            .leaveBattle = [&battle] { battle.leaveBattle(); }});
    };
    // Set before the push, so that replies arriving during the battle add no labels to this
    // screen. onEnterActiveScene clears it.
    isInBattleScene_ = true;
    scenes().push(*this, std::make_unique<BattleScene>(BattleOptions{
                             .kind = config_.battleKind, .firstWaveReply = reply, .showResult = showResult}));
}

void BossScene::toggleAutoAttack() {
    // Access is checked only when switching on, so a running automatic attack can always be
    // stopped.
    if (!attacksAutomatically_ && !checkAccess(Feature::WorldBossAutoAttack)) return;
    attacksAutomatically_ = !attacksAutomatically_;
    ui.setText("autoBtn", tr(attacksAutomatically_ ? "@AutoAttackCancel" : "@AutoAttack"));
    // This can start the first automatic attack right away instead of at the next tick.
    updateCountdownsAndAct();
}

void BossScene::checkThenBuyBoost(Purchase purchase) {
    const bool isSilver = purchase == Purchase::SilverBoost;
    const Json price = boostPrices()[isSilver ? "silver" : "coin"];
    // The cooldown applies to silver alone, while the limit applies to both kinds. A boost equal
    // to the limit already blocks the purchase.
    if (checkConditions({{!isSilver || nextSilverBoostAt_.hasPassed(), errorText(SilverBoostCoolsDown)},
                         {boostPercent_ < boostPrices()["limit"].toInt(), errorText(MaxBoostReached)},
                         Price{isSilver ? Currency::Silver : Currency::Gold, price.toLong()}}))
        sendPurchase(purchase);
}

void BossScene::checkThenBuyRevival() {
    // A revival makes sense only during the wait, so a player who is already alive gets a message
    // instead of a question about gold.
    if (checkConditions({{!revivesAt_.hasPassed(), errorText(Revived)}}))
        confirmLargeSpending(*this, {.basePrice = revivalCostGold_}, [this] { sendPurchase(Purchase::Revive); });
}

void BossScene::sendPurchase(Purchase purchase) {
    const auto then = [this, purchase](const Json& reply) {
        if (readEndFlagOrAlert(valueOf(reply, "2", "isFinish"))) return fetchAndShowResult();
        // For a revival, 1 means success. For a boost it means failure, in spite of the key's name.
        const int outcome = valueOf(reply, "5", "isSuccess").toInt();
        if (purchase != Purchase::Revive)
            showToast(errorText(outcome == 1 ? BoostFailed : BoostSucceeded));
        else if (outcome == 1)
            showToast(errorText(Revived));
        loadAndShowOwnState(valueOf(reply, "1", "selfStat"));
        // After a revival the wait may be over, so an automatic attack can follow immediately.
        updateCountdownsAndAct();
    };
    // The list is a copy. Adding "use" to the one in config_ would send it with every later
    // request too.
    List<Json::Entry> values = config_.commonRequestValues;
    values.push_back({"use", purchase});
    send(config_.boostOrRevivalRequest, values, {.then = then});
}

bool BossScene::readEndFlagOrAlert(const Json& endFlag) {
    constexpr int running = 1, over = 2;
    // Anything but 1 or 2, a null included, brings an alert and counts as still running. A flag of
    // 3, for example, alerts and returns false.
    if (endFlag.toInt() != running && endFlag.toInt() != over)
        showAlert(endFlag.isNull() ? tr("@ServerSendValueConfirmIsNil")
                                   : tr("@ServerSendValueConfirm") + endFlag.toString());
    return endFlag.toInt() == over;
}

void BossScene::fetchAndShowResult() {
    // The timer calls this every second while the boss is dead or the time is up. The flag lets
    // one request through, and after a failure or an unconfirmed end it is cleared only when the
    // retry delay has passed.
    if (isOver_ || std::exchange(isFetchingResult_, true)) return;
    const auto gains = [](const Json& reply) { return itemStacksFrom(valueOf(reply, "2", "awardAry")); };
    // The server has already added the rewards, so the lists that contain them are fetched again.
    const auto updateModels = [=](const Json& reply) {
        if (gains(reply).empty()) return;
        // The caches are only marked as outdated, and nothing is added locally, because that would
        // count the rewards twice.
        player().markStatsOutdated();
        for (const ItemStack& gain : gains(reply)) player().markItemsOutdated(gain.kind);
    };
    const auto allowRetryLater = [this] {
        runAfter(retryDelaySeconds, [this] { isFetchingResult_ = false; }, {.usesRealTime = true});
    };
    const auto then = [=, this](const Json& reply) {
        const Json result = valueOf(reply, "1", "res");
        // The end time and the health are taken over before the flag is read. If the server says
        // that the fight goes on, the timer then works with its newer values and may not need to
        // ask for the result again.
        endsAt_ = TimePoint::in(result["endTime"]);
        loadAndShowBossHealth(result);
        if (!readEndFlagOrAlert(valueOf(reply, "3", "isFinish"))) return allowRetryLater();
        // From here on the timer only redraws countdowns. The fields are reset before
        // refreshCountdowns so that it draws the final state.
        isOver_ = true;
        attacksAutomatically_ = false;
        revivesAt_ = {};
        ui.setText("autoBtn", tr("@AutoAttack"));
        refreshCountdowns();
        // Without this, a later poll would go on changing the health and showing hits behind the
        // popup.
        pollScope_.cancelAll();
        stopOwnActions(ui["boss_icon"]);
        playThemeMusic();
        // The leave handler is copied out of config_, so the popup's callback does not reach into
        // this scene.
        open<BossFightEndPopup>({.killerName = result["kill"].toString(),
                                 .killerSuffixTextKey = config_.killerSuffixTextKey,
                                 .survivedTextKey = config_.survivedTextKey,
                                 .ownDamage = result["hurt"].toLong(),
                                 .ownPosition = result["rank"].toInt(),
                                 .gains = gains(reply),
                                 .leaveScreen = [leave = config_.leaveAfterFight] { leaveOrGoHomeIfRefused(leave); }});
    };
    const auto onFailure = [=](const RequestError&) { allowRetryLater(); };
    send(config_.resultRequest, config_.commonRequestValues,
         {.updateModels = updateModels, .then = then, .onFailure = onFailure, .isBackground = true});
}

void BossScene::confirmLeaving(const Handler& leave) {
    // Leaving needs a confirmation only while automatic attacks are on, since they are driven by
    // this screen's timer.
    if (!attacksAutomatically_) return leave();
    open<QuestionPopup>({.text = tr("@QuitConfirm"), .onConfirmed = [leave] { leaveOrGoHomeIfRefused(leave); }});
}
