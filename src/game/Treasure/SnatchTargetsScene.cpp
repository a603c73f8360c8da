/*
 * Lists the opponents who may hold a volume and runs attempts to take it from them, singly or in a
 * series. A single attempt passes the truce question, the energy check and the full-bag check
 * before the request is sent; its reply first updates the player and then becomes a battle scene,
 * or a new list if the target is no longer valid. A series skips the battle and opens a popup with
 * the results. The scene keeps the last battle, so that a repeated attempt replaces it instead of
 * piling up scenes.
 */
#include "game/Treasure/SnatchTargetsScene.h"

#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Contest/OpponentCheck.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "game/Treasure/BookVolumes.h"
#include "game/Treasure/SnatchResultsPopup.h"
#include "net/requests/Contest.h"
#include "ui/ItemIcon.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr int silverId = int(Currency::Silver), experienceId = int(Currency::Experience);

// The server's answers to an attempt.
enum Outcome { Fought = 1, TargetGone, TargetChanged };

// Type 1 is another player, and other values count as wanderers. The difference decides about the
// truce question and the button for ten attempts.
bool isPlayer(const Contestant& target) {
    return target.record["type"].toInt() == 1;
}

void fillTargetRow(Ui& row, const Contestant& target) {
    row.setText("nameLabel", target.name);
    row.setText("levelLabel", levelText(target.level));
    row.setText("kindLabel", tr(isPlayer(target) ? "@AnotherPlayer" : "@Wanderer"),
                paletteColor(isPlayer(target) ? "bad" : "good"));
    row.setPicture("chanceSprite", fmt::format("db_probability_{}.png", target.record["easyType"].toInt()));
    // Icons are numbered from 1 and heroes from 0. With two heroes, icon 3 is hidden and must not
    // be filled, as there is no hero at index 2.
    row.forEach("icon_", 1, 3, [&](Node& icon, int number) {
        icon.setVisible(number <= int(target.shownHeroes.size()));
        if (icon.isVisible()) static_cast<ItemIcon&>(icon).showItem(target.shownHeroes[std::size_t(number) - 1]);
    });
    row.setVisible("tenBtn", !isPlayer(target));
}

// The volume may be in the list now.
void openBookVolumes() {
    navigator().goToScreen(ScreenId::BookVolumesScreen);
}

// The reply to an attempt to snatch a volume.
struct SnatchReply {
    explicit SnatchReply(const Json& reply)
        : outcome(reply["8"].toInt()),
          isWon(reply["1"][0].toInt() == 1),
          battleRecord(reply["2"][0]),
          cards(reply["3"]),
          gains(itemStacksFrom(reply["4"])),
          wonVolume(reply["5"].toInt()),
          energyCost(reply["6"].toInt()),
          opponentPower(reply["7"].toLong()),
          level(reply["9"]),
          experience(reply["10"]) {}

    int outcome;
    bool isWon;
    Json battleRecord;
    // The player gets the first card, which may also be the volume.
    Json cards;
    List<ItemStack> gains;
    int wonVolume, energyCost;
    long long opponentPower;
    Json level, experience;

    // The volume can arrive in two ways: as a direct win, where wonVolume is not 0, or as the
    // first card.
    bool hasVolume(int volume) const { return wonVolume != 0 || cards[0]["id"].toInt() == volume; }
};

void loadFightResult(const SnatchReply& result) {
    // If the target was gone or had changed, no fight took place, so there is neither a cost nor a
    // gain.
    if (result.outcome != Fought) return;
    player().updateStats({.level = result.level, .experience = result.experience});
    Price{Currency::Energy, result.energyCost}.deductFromPurse();
    List<ItemStack> items = result.gains;
    // The remaining cards are for display and must not be added to the player's items.
    if (const Json& card = result.cards[0]; !card.isNull()) items.push_back(itemStacksFrom(card)[0]);
    if (result.wonVolume) items.push_back({Item::fromItemTable(result.wonVolume)});
    applyGains(items);
}

Duel duelOf(const SnatchReply& result, const Contestant& target) {
    Duel duel;
    duel.battleKind = BattleKind::SnatchBattle;
    duel.isWon = result.isWon;
    duel.battleRecord = result.battleRecord;
    duel.player = {player().name(), player().power()};
    duel.opponent = {target.name, result.opponentPower};
    // The battle result gets the whole list of cards, although just the first one was credited.
    duel.wonCardRewardThenOthers = itemStacksFrom(result.cards);
    // Other gains get no line here. The format adds the sign, so 50 becomes "+50".
    for (const ItemStack& gain : result.gains)
        if (gain.id == silverId || gain.id == experienceId)
            duel.resultLines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.resultLines.push_back({tr("@Energy"), fmt::format("-{}", result.energyCost)});
    return duel;
}

}  // namespace

Request snatchTargetsRequest(int volumeId) {
    const auto updateModels = [](const Json& reply) {
        // Field 2 holds the cost of an attempt, the current energy and the maximum, in this order.
        // The constructor reads the cost from the same field.
        player().updateStats({.energy = reply["2"][1], .maxEnergy = reply["2"][2]});
    };
    return {request::snatchTargets, {{"id", std::to_string(volumeId)}}, {.updateModels = updateModels}};
}

SnatchTargetsScene::SnatchTargetsScene(int volumeId, const Json& reply)
    : BaseScene({.contentLayout = "treasure/targets", .showsStaminaInsteadOfMoney = true}), volumeId_(volumeId) {
    ui.setText("titleLabel", volumeName(volumeId));
    ui.setText("costLabel", std::to_string(std::abs(reply["2"][0].toInt())));
    bindLabel(*this, ui["energyLabel"], NoticeKey::energyChanged,
              [] { return fmt::format("{}/{}", player().energy().current, player().energy().softMax); });
    rows_.attachTo(
        ui["listView"],
        {.records = [this] { return targets_; },
         .layout = "treasure/target_row",
         .fillRow = fillTargetRow,
         .onPartTap = {{"snatchBtn", [this](const Contestant& contestant) { confirmTruceEndThenFight(contestant); }},
                       {"tenBtn", [this](const Contestant& contestant) { snatchUpToTenTimes(contestant); }}},
         .emptyText = tr("@NobodyHasIt")});
    onTap("changeBtn", [this] { refetch(); });
    // This comes last, because it refreshes the rows, which must be attached by then.
    loadAndShow(reply);
}

void SnatchTargetsScene::onEnterActiveScene() {
    BaseScene::onEnterActiveScene();
    playThemeMusic();
    // The guide gets the buttons of the first visible wanderer. Players are passed over, as their
    // rows have no button for ten attempts.
    for (int row = 0; row < rows_.rowCount(); ++row) {
        Ui* rowUi = rows_.visibleRowUi(row);
        if (!rowUi || isPlayer(targets_[std::size_t(row)])) continue;
        nameForGuide("qiangduo_board_btn", (*rowUi)["snatchBtn"]);
        nameForGuide("qiangduo_ten_btn", (*rowUi)["tenBtn"]);
        break;
    }
}

void SnatchTargetsScene::loadAndShow(const Json& reply) {
    reply_ = reply;
    // The targets must be replaced before the refresh, since the rows read this list.
    targets_ = contestantsFrom(reply["1"]);
    fullBags_.load(reply["4"], reply["3"]);
    rows_.refresh(ScrollReset::ToStart);
}

void SnatchTargetsScene::refetch() {
    Request request = snatchTargetsRequest(volumeId_);
    // The request already updates the energy through its own handler. This adds the step that
    // shows the new targets.
    request.handlers.then = [this](const Json& reply) { loadAndShow(reply); };
    fetchUntilSuccessful(*this, request);
}

// This is also called from the result of the last fight, so the question opens above the current scene.
void SnatchTargetsScene::confirmTruceEndThenFight(const Contestant& target) {
    // The target is captured as a copy, because the list may be replaced before the question is
    // answered.
    const auto fight = [=, this] { startFight(target); };
    // Fighting a wanderer does not end the truce, so the question is asked for players alone, and
    // just while a truce is running.
    if (!isPlayer(target) || bookVolumes().truceEndsAt.hasPassed()) return fight();
    openPopup<QuestionPopup>({.text = tr("@IsContinue"), .onConfirmed = onlyWhileAlive(fight)});
}

void SnatchTargetsScene::startFight(const Contestant& target) {
    if (!checkDuelEnergy()) return;
    const auto updateModels = [isAgainstPlayer = isPlayer(target)](const Json& reply) {
        const SnatchReply result(reply);
        loadFightResult(result);
        // The truce is cleared only after a real fight against a player. A target that was gone or
        // had changed leaves it running.
        if (isAgainstPlayer && result.outcome == Fought) bookVolumes().truceEndsAt = {};
    };
    // Full bags are dealt with before the request, because an attempt may bring new items.
    fullBags_.resolveFullBagsThen(*this, {}, [=, this] {
        // The target's record goes back to the server as it was received, next to the id of the
        // wanted volume.
        send(request::fightForVolume, {{"id", volumeId_}, {"data", target.record}},
             {.updateModels = updateModels,
              .then = [=, this](const Json& reply) { showFightOrRefetchTargets(target, reply); },
              .onLostReply = openBookVolumes});
    });
}

void SnatchTargetsScene::showFightOrRefetchTargets(const Contestant& target, const Json& reply) {
    // The models were updated from this reply by a separate handler, so here it is read again just
    // for display.
    const SnatchReply result(reply);
    if (result.outcome != Fought) {
        showToast(tr(result.outcome == TargetGone ? "@Reselect1" : "@Reselect2"));
        return refetch();
    }
    Duel duel = duelOf(result, target);
    // A victory with the volume leads to the books when the battle is left. A victory without it
    // offers another attempt against the same target, and a defeat keeps the defaults.
    if (duel.isWon && result.hasVolume(volumeId_)) {
        // A directly won volume is not among the cards, so it gets its own line at the top. A
        // volume won as a card is shown there already.
        if (result.wonVolume) duel.resultLines.insert(duel.resultLines.begin(), {volumeName(volumeId_), "+1"});
        duel.leaveBattleOverride = openBookVolumes;
    } else if (duel.isWon) {
        duel.extraVictoryButtons = {
            {tr("@SnatchAgain"), onlyWhileAlive([=, this](Scope&) { confirmTruceEndThenFight(target); }), true}};
    }
    // Another attempt can be started from the result of the last battle, so that battle is removed
    // before the next one is pushed.
    scenes().pop(lastDuel_);
    std::unique_ptr<Scene> next = makeDuelScene(duel);
    // The reference has to be taken before the move, which leaves the pointer empty.
    lastDuel_ = *next;
    scenes().push(*this, std::move(next));
}

void SnatchTargetsScene::snatchUpToTenTimes(const Contestant& target) {
    const auto updateModels = [](const Json& reply) {
        List<ItemStack> items;
        for (const Json& record : reply["rtnAry"]) {
            // Silver is the one coin added as a gain. Experience and energy are set from the
            // reply's own values below, so adding their coins as well would count them twice.
            for (const ItemStack& coin : itemStacksFrom(record["coinAry"]))
                if (coin.id == silverId) items.push_back(coin);
            for (const ItemStack& item : itemStacksFrom(record["probItem"])) items.push_back(item);
        }
        player().updateStats({.level = reply["level"], .experience = reply["exp"], .energy = reply["naili"]});
        applyGains(items);
    };
    const auto then = [this](const Json& reply) {
        open<SnatchResultsPopup>({.reply = reply, .wantedVolumeId = volumeId_});
    };
    // There is no truce question here, because the button is hidden for players. Energy is checked
    // after the bags are dealt with, directly before sending.
    fullBags_.resolveFullBagsThen(*this, {}, [=, this] {
        if (!checkDuelEnergy()) return;
        send(request::fightForVolumeTenTimes, {{"id", volumeId_}, {"data", target.record}},
             {.updateModels = updateModels, .then = then, .onLostReply = openBookVolumes});
    });
}
