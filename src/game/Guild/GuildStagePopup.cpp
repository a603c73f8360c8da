/*
 * Runs a fight against a guild dungeon boss from the stage popup through the hero picker into the
 * battle, and lets members claim the chest in a second popup. `loadAndShow` fills the stage from a
 * reply and stores the remaining tries, which the enter button checks before it fetches heroes.
 * `fight` sends the squad and then either explains a refusal or replaces the picker with the
 * battle. Two flags carry the outcome back: `isOutdated_` causes a refetch when the stage is
 * active again, and `hasTriedToFight_` tells the opener on closing.
 */
#include "game/Guild/GuildStagePopup.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Battle/BattleScene.h"
#include "game/Boss/BossResults.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Gains.h"
#include "game/Player/GuildTexts.h"
#include "net/PlayerTexts.h"
#include "net/requests/Guild.h"
#include "ui/HelpPopup.h"
#include "ui/RewardsView.h"
#include "ui/RichText.h"
#include "ui/RowList.h"
#include "ui/Toast.h"

namespace {

constexpr int noTriesError = 2900089, claimedMessage = 2900090, busyError = 2900094, fightRefusedError = 2900097,
              chestHint = 15;

// Fills both names into a text from the table. They are shortened before they are escaped, so that
// the cut can't split an escape sequence, and escaped so that a name can't act as markup.
RichString logLine(int id, const std::string& first, const std::string& second) {
    const std::string text = table("data_union_fubenui_union_fubenui").find(id)["content"].toString();
    return parseMarkup(
        fillPercentS(text, {escapeMarkup(lengthLimitedName(first)), escapeMarkup(lengthLimitedName(second))}));
}

}  // namespace

// After sorting, each hero pulls the later copies of itself up behind it, within the run of equal
// keys. With equal keys, the ids 3, 5, 3, 8, 5 become 3, 3, 5, 8, 5 and then 3, 3, 5, 5, 8.
List<Candidate> inPickerOrder(List<Candidate> heroes) {
    std::ranges::stable_sort(heroes, {}, playerThenStrongestKey);
    for (auto hero = heroes.begin(); hero != heroes.end(); ++hero) {
        const auto isWeaker = [key = playerThenStrongestKey(*hero)](const Candidate& one) {
            return playerThenStrongestKey(one) != key;
        };
        // The search starts at the hero itself, whose key is equal, so the end lies at least one
        // place further and `hero + 1` is a valid start for the partition.
        const auto endOfEquals = std::find_if(hero, heroes.end(), isWeaker);
        // A stable partition leaves the other heroes in their order, which keeps the result the
        // same for the same input.
        std::stable_partition(hero + 1, endOfEquals, [id = hero->id](const Candidate& one) { return one.id == id; });
    }
    return heroes;
}

GuildStagePopup::GuildStagePopup(const Options& options)
    : Popup({.layout = "guild/stage", .closeButtonNames = {"closeBtn", "returnBtn"}}),
      stageId_(options.stageId),
      stageRow_(table("data_union_fuben_union_fuben").find(options.stageId)) {
    ui.setIcon("icon", Item::hero(stageRow_["card"].toInt(), 0));
    ui.setText("title_lbl", stageRow_["bossname"].toString());
    ui.get<RewardsView>("drops").setRewards(itemStacksInRow(stageRow_, {"dropTypes", "dropIds"}));
    onTap("enterBtn",
          [this] { remainingTries_ > 0 ? fetchHeroesAndOpenPicker() : showToast(errorText(noTriesError)); });
    // The flag is read when the popup closes, not now. The handler has its own copy of the
    // callback because `options` is a reference that may not live that long.
    setCloseHandler([this, onClosedAfterFight = options.onClosedAfterFight] {
        if (hasTriedToFight_) notifyOpener(onClosedAfterFight);
    });
    loadAndShow(options.reply);
}

void GuildStagePopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    // Clearing the flag while reading it gives one refetch for each fight. Coming back from the
    // picker without a fight fetches nothing.
    if (std::exchange(isOutdated_, false)) refetch();
}

void GuildStagePopup::refetch() {
    fetchUntilSuccessful(*this, request::guildDungeonStage, {{"id", stageId_}},
                         [this](const Json& reply) { loadAndShow(reply); });
}

void GuildStagePopup::loadAndShow(const Json& reply) {
    // A value of 0 means dead. If the field is missing, the default of 1 keeps the boss alive.
    const bool isDead = reply["isDead"].toInt(1) == 0;
    // At least 1, because the share of the bar is divided by it.
    const long long health = reply["leftHp"].toLong(), maxHealth = std::max(1ll, reply["totalHp"].toLong());
    remainingTries_ = reply["leftCount"].toInt();
    ui.setVisible("enterBtn", !isDead);
    ui.setVisible("returnBtn", isDead);
    ui.setVisible("dead_icon", isDead);
    ui.setText("triesLabel", std::to_string(remainingTries_));
    ui.setText("blood_lbl", fmt::format("{}/{}", health, maxHealth));
    // Health of 250 out of 1000 fills a quarter of the bar; more health than the maximum still
    // fills it just once.
    ui.setShare("addBar", std::min(1.0f, float(double(health) / double(maxHealth))));

    List<RichString> log;
    long long ownFightCount = 0;
    double ownDamage = 0;
    // A record gives one line about the damage, and one of type 2 a second line that names the
    // boss. The same pass adds up the player's own fights and damage, found by role id.
    for (const Json& record : reply["ufbdlist"]) {
        const std::string name = record["name"].toString();
        log.push_back(logLine(1, name, record["damage"].toString()));
        if (record["type"].toInt() == 2) log.push_back(logLine(2, name, stageRow_["bossname"].toString()));
        const bool isOwn = record["roleId"].toString() == player().id();
        ownFightCount += isOwn;
        ownDamage += isOwn ? record["damage"].toDouble() : 0;
    }
    ui.setText("attack_lbl", std::to_string(ownFightCount));
    ui.setText("hurt_lbl", fmt::format("{:.0f}", ownDamage));
    RowList<RichString> logList;
    // The callback owns the log, since the local variable is gone once this method returns.
    logList.attachTo(ui["listView"],
                     {.records = [log = std::move(log)] { return log; },
                      .layout = "guild/stage_line",
                      .fillRow = [](Ui& row, const RichString& line) { row.get<RichText>("line").setText(line); },
                      .emptyText = tr("@StageUnhurt"),
                      .gap = 4});
}

void GuildStagePopup::fetchHeroesAndOpenPicker() {
    // A `state` of 1 ends here with a message, and the picker isn't opened. Otherwise the picker
    // gets the callback that leads to `fight`, wrapped because it captures this popup, which might
    // be gone by then.
    const auto then = [this](const Json& reply) {
        if (reply["state"].toInt() == 1) return showToast(errorText(busyError));
        scenes().push(*this, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                                 .mode = SquadMode::GuildDungeonSquad,
                                 .candidates = inPickerOrder(candidatesFrom(reply["cardsList"])),
                                 .mustIncludePlayerCharacter = stageRow_["lead_role"].toInt() == 1,
                                 .onStart = onlyWhileAlive(
                                     [this](HeroPickerScene& picker, const Squad& squad) { fight(picker, squad); })}));
    };
    send(request::guildDungeonHeroes, {{"sysid", stageRow_["sys_id"]}}, {.then = then});
}

// The hero picker stays open until the reply has arrived. After a fight this popup is outdated.
void GuildStagePopup::fight(const WeakRef<Scene>& picker, const Squad& squad) {
    enum { Fought, Refused = 2 };
    const auto resultOf = [](const Json& reply) { return reply["0"].toInt(); };
    // Gains are booked for result 0 alone, from the same field that the result popup shows later.
    const auto updateModels = [=](const Json& reply) {
        if (resultOf(reply) == Fought) applyGains(itemStacksFrom(reply["4"]));
    };
    const auto then = [=, this](const Json& reply) {
        // Set for a refusal too, so the opener is also notified when the stage has changed through
        // others.
        hasTriedToFight_ = true;
        if (resultOf(reply) == Refused) {
            // The picker goes first, so that the explanation appears over this popup.
            scenes().pop(picker);
            return refetchAndExplainRefusal();
        }
        // Marked before the battle takes the picker's place, so the refetch happens when the
        // player returns here and not now.
        isOutdated_ = true;
        // Captures nothing of this popup; the battle hands in itself and the reply it ended with.
        const auto showResult = [](BattleScene& battle, const Json& battleReply) {
            battle.open<BossAttackResultPopup>({.damage = battleReply["3"].toLong(),
                                                .gains = itemStacksFrom(battleReply["4"]),
                                                .leaveBattle = [&battle] { battle.leaveBattle(); }});
        };
        scenes().replaceTop(picker, std::make_unique<BattleScene>(BattleOptions{.kind = BattleKind::GuildDungeonBattle,
                                                                                .stageOrDungeonId = stageId_,
                                                                                .firstWaveReply = reply,
                                                                                .showResult = showResult}));
    };
    // Whether the fight took place is unknown, so it is treated as if it had. The flags are set
    // before the pop, which can make this popup active and trigger the refetch.
    const auto onLostReply = [=, this] {
        isOutdated_ = hasTriedToFight_ = true;
        scenes().pop(picker);
    };
    send(request::fightInGuildDungeon, {{"id", stageId_}, {"sysid", stageRow_["sys_id"]}, {"fmt", squadToText(squad)}},
         {.updateModels = updateModels, .then = then, .onLostReply = onLostReply});
}

// Tells the player why the server refused the fight. Other members may have killed the boss.
void GuildStagePopup::refetchAndExplainRefusal() {
    // The order matters: `loadAndShow` updates the icon and the tries that the message is chosen
    // by. A dead boss comes first, then missing tries; a living boss with 2 tries left gives the
    // general refusal.
    fetchUntilSuccessful(*this, request::guildDungeonStage, {{"id", stageId_}}, [this](const Json& reply) {
        loadAndShow(reply);
        const bool isBossDead = ui["dead_icon"].isVisible();
        showToast(isBossDead ? tr("@StageFallen") : errorText(remainingTries_ > 0 ? fightRefusedError : noTriesError));
    });
}

GuildStageChestPopup::GuildStageChestPopup(const Options& options) : Popup({.layout = "guild/stage_chest"}) {
    ui.setText("msg_lbl", interfaceText(chestHint));
    ui.get<RewardsView>("rewards").setRewards(options.rewards);
    // A claimed reward shows the tag in place of the button. An unclaimed one shows the button,
    // which can be tapped only if `canClaim` is set.
    ui.setVisible("tag_hasGet", options.isClaimed);
    ui.setVisible("rewardBtn", !options.isClaimed);
    ui.setEnabled("rewardBtn", options.canClaim);
    // The options are copied into the handler, because the tap comes long after the constructor's
    // reference has ended.
    onTap("rewardBtn", [this, options] { claimAndClose(options); });
}

void GuildStageChestPopup::claimAndClose(const Options& options) {
    // Applies the rewards the popup was opened with; the reply itself is not read.
    const auto updateModels = [rewards = options.rewards](const Json&) { applyGains(rewards); };
    const auto then = [this, onClaimed = options.onClaimed](const Json&) {
        showToast(errorText(claimedMessage));
        notifyOpener(onClaimed);
        close();
    };
    // Without a reply nothing is booked and no success is claimed. The opener hears of it through
    // its other callback and can find out what happened.
    const auto onLostReply = [this, notifyLostReply = options.onLostReply] {
        notifyOpener(notifyLostReply);
        close();
    };
    send(request::claimGuildDungeonReward, {{"id", options.stageId}},
         {.updateModels = updateModels, .then = then, .onLostReply = onLostReply});
}
