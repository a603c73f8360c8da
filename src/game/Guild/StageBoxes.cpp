/*
 * Covers a guild dungeon stage from its display to the fight and the claim of its chest.
 * GuildStagePopup shows a reply, asks the server for the heroes, opens the picker with them in the
 * order of sortedByPower, and replaces the picker by the battle once the fight is answered. Two
 * flags carry the consequences: isOutdated_ makes the popup fetch again when it is entered, and
 * hasFought_ makes it notify its opener when it closes. GuildStageChestPopup stands apart and
 * claims the rewards it was given.
 */
#include "game/Guild/StageBoxes.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Battle/BattleScene.h"
#include "game/Boss/BossResults.h"
#include "game/LineUp/HeroPickerScene.h"
#include "game/Player/Gains.h"
#include "net/PlayerTexts.h"
#include "net/requests/Guild.h"
#include "ui/HelpPopup.h"
#include "ui/RewardView.h"
#include "ui/RichText.h"
#include "ui/RowList.h"
#include "ui/Toast.h"

namespace {

// The first four are keys for errorText, chestHint is one for hintText. `taken` is shown after a
// successful claim.
constexpr int noTries = 2900089, taken = 2900090, busy = 2900094, refusedFight = 2900097, chestHint = 15;

// Returns a line of the log with its two "%s" replaced.
RichString line(int id, const std::string& first, const std::string& second) {
    std::string text = table("data_union_fubenui_union_fubenui").find(id)["content"].toString();
    // The search continues behind the last value, which may itself contain "%s".
    std::size_t at = 0;
    // The values are escaped because the finished text is parsed as markup; otherwise a player's
    // name could change how the line looks.
    for (const std::string& word : {escapeMarkup(nameFrom(first)), escapeMarkup(nameFrom(second))}) {
        at = text.find("%s", at);
        // A text with fewer placeholders simply leaves the remaining values out.
        if (at == text.npos) break;
        text.replace(at, 2, word);
        at += word.size();
    }
    return parseMarkup(text);
}

}  // namespace

List<Candidate> sortedByPower(List<Candidate> heroes) {
    const auto worth = [](const Candidate& hero) {
        const Json aptitudes = hero.row()["arr_zizhi"];
        // Picks the aptitude for the hero's rank and stays inside the array: with five entries,
        // rank 7 reads index 4. An empty array gives index 0.
        const auto last = std::max(0, std::min(hero.rank, int(aptitudes.size()) - 1));
        // Tuples compare from left to right and ascending. False sorts before true, which puts the
        // player's character first; the negated numbers put high aptitude, then high rank, then
        // high level in front.
        return std::tuple(!hero.isPlayerCharacter(), -aptitudes[last].toInt(), -hero.rank, -hero.level);
    };
    std::ranges::stable_sort(heroes, {}, worth);
    // Among equally strong heroes, copies of the same one stay together.
    for (auto hero = heroes.begin(); hero != heroes.end(); ++hero) {
        // `others` is the end of the run that equals this hero in worth. Within the run, heroes
        // with his id move up behind him and the rest keep their order: ids 5, 8, 5, 8 become 5,
        // 5, 8, 8.
        const auto others =
            std::find_if(hero, heroes.end(), [&](const Candidate& one) { return worth(one) != worth(*hero); });
        std::stable_partition(hero + 1, others, [id = hero->id](const Candidate& one) { return one.id == id; });
    }
    return heroes;
}

GuildStagePopup::GuildStagePopup(const Options& options)
    : Popup({.layout = "guild/stage", .closeButtonNames = {"closeBtn", "returnBtn"}}),
      stageId_(options.stageId),
      stageRow_(table("data_union_fuben_union_fuben").find(options.stageId)) {
    ui.setIcon("icon", Item::hero(stageRow_["card"].toInt(), 0));
    ui.setText("title_lbl", stageRow_["bossname"].toString());
    showCentered(ui.get<RewardView>("drops"), itemStacksInRow(stageRow_, {"dropTypes", "dropIds"}));
    // The tries are read at the moment of the tap, so a later reply counts without a new handler.
    onTap("enterBtn", [this] { remainingTries_ > 0 ? chooseHeroes() : showToast(errorText(noTries)); });
    onClosed([this, changed = options.onFightsHappened] {
        if (hasFought_) notifyOpener(changed);
    });
    show(options.reply);
}

void GuildStagePopup::onEnter() {
    Popup::onEnter();
    // The flag is cleared before fetching, so one fight leads to one fetch and ordinary entries to
    // none.
    if (std::exchange(isOutdated_, false)) refetch();
}

void GuildStagePopup::refetch() {
    fetchWithRetries(*this, request::guildDungeonStage, {{"id", stageId_}}, [this](const Json& reply) { show(reply); });
}

void GuildStagePopup::show(const Json& reply) {
    // The boss is dead when isDead is 0; the fallback of 1 lets him count as alive.
    const bool dead = reply["isDead"].toInt(1) == 0;
    // The total is at least 1, as the bar divides by it. 250 of 1000 fill a quarter, and the bar
    // is capped at 1.
    const long long life = reply["leftHp"].toLong(), full = std::max(1ll, reply["totalHp"].toLong());
    remainingTries_ = reply["leftCount"].toInt();
    ui.setVisible("enterBtn", !dead);
    ui.setVisible("returnBtn", dead);
    ui.setVisible("dead_icon", dead);
    ui.setText("triesLabel", std::to_string(remainingTries_));
    ui.setText("blood_lbl", fmt::format("{}/{}", life, full));
    ui.setShare("addBar", std::min(1.0f, float(double(life) / double(full))));

    List<RichString> log;
    long long blows = 0;
    double damage = 0;
    for (const Json& one : reply["ufbdlist"]) {
        const std::string name = one["name"].toString();
        log.push_back(line(1, name, one["damage"].toString()));
        // An entry of type 2 adds a second line, which names the boss.
        if (one["type"].toInt() == 2) log.push_back(line(2, name, stageRow_["bossname"].toString()));
        // Blows and damage are summed over the player's own entries, though the log lists those of
        // other members too.
        const bool own = one["roleId"].toString() == player().id();
        blows += own;
        damage += own ? one["damage"].toDouble() : 0;
    }
    ui.setText("attack_lbl", std::to_string(blows));
    ui.setText("hurt_lbl", fmt::format("{:.0f}", damage));
    RowList<RichString> lines;
    lines.attachTo(ui["listView"],
                   {.records = [log = std::move(log)] { return log; },
                    .layout = "guild/stage_line",
                    .fillRow = [](Ui& row, const RichString& words) { row.get<RichText>("line").setText(words); },
                    .emptyText = tr("@StageUnhurt"),
                    .gap = 4});
}

void GuildStagePopup::chooseHeroes() {
    const auto then = [this](const Json& reply) {
        if (reply["state"].toInt() == 1) return showToast(errorText(busy));
        // This popup stays beneath the picker. The start callback uses `this` and runs later,
        // hence the guard by onlyWhileAlive.
        scenes().push(*this, std::make_unique<HeroPickerScene>(HeroPickerScene::Options{
                                 .mode = SquadMode::GuildDungeonSquad,
                                 .candidates = sortedByPower(candidatesFrom(reply["cardsList"])),
                                 .needsPlayerFigure = stageRow_["lead_role"].toInt() == 1,
                                 .onStart = onlyWhileAlive(
                                     [this](HeroPickerScene& picker, const Squad& squad) { fight(picker, squad); })}));
    };
    send(request::guildDungeonHeroes, {{"sysid", stageRow_["sys_id"]}}, {.then = then});
}

// The hero picker stays open until the reply has arrived. After a fight this popup is outdated.
void GuildStagePopup::fight(const WeakRef<Scene>& picker, const Squad& squad) {
    enum { Fought, Refused = 2 };
    const auto outcome = [](const Json& reply) { return reply["0"].toInt(); };
    const auto keep = [=](const Json& reply) {
        // Gains are added for outcome 0 alone.
        if (outcome(reply) == Fought) addGains(itemStacksFrom(reply["4"]));
    };
    const auto then = [=, this](const Json& reply) {
        // Set before the outcome is examined, so a refused fight also leads to a notice when the
        // popup closes.
        hasFought_ = true;
        if (outcome(reply) == Refused) {
            scenes().pop(picker);
            // isOutdated_ is left alone here, because showObstacle fetches the stage itself.
            return showObstacle();
        }
        isOutdated_ = true;
        // Captures nothing and takes the battle as an argument, so it does not depend on this
        // popup.
        const auto end = [](BattleScene& battle, const Json& told) {
            battle.open<BossHitResultPopup>({.damage = told["3"].toLong(),
                                             .gains = itemStacksFrom(told["4"]),
                                             .onLeave = [&battle] { battle.leaveBattle(); }});
        };
        scenes().replace(
            picker,
            std::make_unique<BattleScene>(BattleOptions{
                .kind = BattleKind::GuildDungeonBattle, .stageId = stageId_, .knownReply = reply, .showResult = end}));
    };
    const auto doubtful = [=, this] {
        // Whether the fight took place is unknown, so it is treated as if it had. The flags are
        // set before the pop, so that they hold when this popup is entered again.
        isOutdated_ = hasFought_ = true;
        scenes().pop(picker);
    };
    send(request::fightInGuildDungeon, {{"id", stageId_}, {"sysid", stageRow_["sys_id"]}, {"fmt", squadToText(squad)}},
         {.updateModels = keep, .then = then, .onLostReply = doubtful});
}

// Tells the player why the server refused the fight. Other members may have killed the boss.
void GuildStagePopup::showObstacle() {
    fetchWithRetries(*this, request::guildDungeonStage, {{"id", stageId_}}, [this](const Json& reply) {
        // Must come first: it updates the dead icon and remainingTries_, from which the reason is
        // then read. A dead boss takes precedence over missing tries.
        show(reply);
        const bool fallen = ui["dead_icon"].isVisible();
        showToast(fallen ? tr("@StageFallen") : errorText(remainingTries_ > 0 ? refusedFight : noTries));
    });
}

GuildStageChestPopup::GuildStageChestPopup(const Options& options) : Popup({.layout = "guild/stage_chest"}) {
    using enum GuildChestStatus;
    ui.setText("msg_lbl", hintText(chestHint));
    ui.get<RewardView>("rewards").setRewards(options.rewards);
    ui.setVisible("tag_hasGet", options.state == Claimed);
    ui.setVisible("rewardBtn", options.state != Claimed);
    // A chest that is not yet claimable, or that this player may not claim, shows the button
    // disabled; a claimed one hides it.
    ui.setEnabled("rewardBtn", options.state == Claimable && options.canClaim);
    onTap("rewardBtn", [this, options] { claim(options); });
}

void GuildStageChestPopup::claim(const Options& options) {
    // Credits the rewards passed in by the opener, not something read from the reply. After a lost
    // reply nothing is credited, and the opener hears of it through a callback of its own.
    const auto keep = [prizes = options.rewards](const Json&) { addGains(prizes); };
    const auto then = [this, told = options.onClaimed](const Json&) {
        showToast(errorText(taken));
        notifyOpener(told);
        close();
    };
    const auto doubtful = [this, told = options.onLostReply] {
        notifyOpener(told);
        close();
    };
    send(request::takeGuildDungeonReward, {{"id", options.stageId}},
         {.updateModels = keep, .then = then, .onLostReply = doubtful});
}
