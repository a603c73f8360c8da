#include "game/Treasure/SnatchTargetsScene.h"

#include "data/NoticeDispatcher.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Contest/DuelReplay.h"
#include "game/Contest/OpponentCheck.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "game/Treasure/BookVolumes.h"
#include "game/Treasure/SnatchSeriesPopup.h"
#include "net/requests/Contest.h"
#include "ui/ItemIcon.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr int silver = int(Currency::Silver), experience = int(Currency::Experience);

// The server's answers to an attempt.
enum Outcome { Fought = 1, Gone, Changed };

bool isPlayer(const Contestant& target) {
    return target.record["type"].toInt() == 1;
}

void bind(Ui& row, const Contestant& target) {
    row.setText("nameLabel", target.name);
    row.setText("levelLabel", levelText(target.level));
    row.setText("kindLabel", tr(isPlayer(target) ? "@AnotherPlayer" : "@Wanderer"),
                paletteColor(isPlayer(target) ? "bad" : "good"));
    row.setPicture("chanceSprite", fmt::format("db_probability_{}.png", target.record["easyType"].toInt()));
    row.forEach("icon_", 1, 3, [&](Node& icon, int number) {
        icon.setVisible(number <= int(target.lineUp.size()));
        if (icon.isVisible()) static_cast<ItemIcon&>(icon).showItem(target.lineUp[std::size_t(number) - 1]);
    });
    row.setVisible("tenBtn", !isPlayer(target));
}

// The volume may be in the list now.
void showTreasures() {
    navigator().goToScreen(ScreenId::TreasuresScreen);
}

// The volume is in its own field, or it is the first card, which the player gets.
bool brings(const Json& reply, int volume) {
    return reply["5"].toInt() != 0 || reply["3"][0]["id"].toInt() == volume;
}

void settle(const Json& reply) {
    if (reply["8"].toInt() != Fought) return;
    player().setStats({.level = reply["9"], .experience = reply["10"]});
    Price{Currency::Energy, reply["6"].toInt()}.deductFromPurse();
    List<ItemStack> things = itemStacksFrom(reply["4"]);
    if (const Json& card = reply["3"][0]; !card.isNull()) things.push_back(itemStacksFrom(card)[0]);
    if (const int volume = reply["5"].toInt()) things.push_back({Item::byId(volume)});
    addGains(things);
}

DuelReplay duelOf(const Json& reply, const Contestant& target) {
    DuelReplay duel;
    duel.battleKind = BattleKind::TreasureBattle;
    duel.isWon = reply["1"][0].toInt() == 1;
    duel.battleRecord = reply["2"][0];
    duel.player = {player().name(), player().power()};
    duel.opponent = {target.name, reply["7"].toLong()};
    duel.cardRewards = itemStacksFrom(reply["3"]);
    for (const ItemStack& gain : itemStacksFrom(reply["4"]))
        if (gain.id == silver || gain.id == experience)
            duel.resultLines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.resultLines.push_back({tr("@Energy"), fmt::format("-{}", reply["6"].toInt())});
    return duel;
}

}  // namespace

Request targetsRequest(int volume) {
    const auto keep = [](const Json& reply) {
        player().setStats({.energy = reply["2"][1], .maxEnergy = reply["2"][2]});
    };
    return {request::treasureOpponents, {{"id", std::to_string(volume)}}, {.updateModels = keep}};
}

SnatchTargetsScene::SnatchTargetsScene(int volume, const Json& reply)
    : BaseScene({.contentLayout = "treasure/targets", .showsStamina = true}), volume_(volume) {
    ui.setText("titleLabel", volumeName(volume));
    ui.setText("costLabel", std::to_string(std::abs(reply["2"][0].toInt())));
    bindLabel(*this, ui["energyLabel"], NoticeKey::energyChanged,
              [] { return fmt::format("{}/{}", player().energy().current, player().energy().max); });
    rows_.attachTo(ui["listView"], {.records = [this] { return targets_; },
                                    .layout = "treasure/target_row",
                                    .fillRow = bind,
                                    .onPartTap = {{"snatchBtn", [this](const Contestant& one) { confirmSnatch(one); }},
                                                  {"tenBtn", [this](const Contestant& one) { sendTenSnatches(one); }}},
                                    .emptyText = tr("@NobodyHasIt")});
    onTap("changeBtn", [this] { refetch(); });
    load(reply);
}

void SnatchTargetsScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    for (int row = 0; row < rows_.rowCount(); ++row) {
        Ui* shown = rows_.rowUi(row);
        if (!shown || isPlayer(targets_[std::size_t(row)])) continue;
        nameForGuide("qiangduo_board_btn", (*shown)["snatchBtn"]);
        nameForGuide("qiangduo_ten_btn", (*shown)["tenBtn"]);
        break;
    }
}

void SnatchTargetsScene::load(const Json& reply) {
    reply_ = reply;
    targets_ = contestantsFrom(reply["1"]);
    fullBags_.load(reply["4"], reply["3"]);
    rows_.refresh(ScrollReset::ToStart);
}

void SnatchTargetsScene::refetch() {
    Request question = targetsRequest(volume_);
    question.handlers.then = [this](const Json& reply) { load(reply); };
    fetchWithRetries(*this, question);
}

// This is also called from the result of the last fight, so the question opens above the current scene.
void SnatchTargetsScene::confirmSnatch(const Contestant& target) {
    const auto go = [=, this] { startFight(target); };
    if (!isPlayer(target) || bookVolumes().truceEndsAt.hasPassed()) return go();
    openPopup<QuestionPopup>({.text = tr("@IsContinue"), .onConfirmed = onlyWhileAlive(go)});
}

void SnatchTargetsScene::startFight(const Contestant& target) {
    if (!checkDuelEnergy()) return;
    const auto keep = [player = isPlayer(target)](const Json& reply) {
        settle(reply);
        if (player && reply["8"].toInt() == Fought) bookVolumes().truceEndsAt = {};
    };
    fullBags_.whenThereIsSpace(*this, {}, [=, this] {
        send(request::fightForTreasure, {{"id", volume_}, {"data", target.record}},
             {.updateModels = keep,
              .then = [=, this](const Json& reply) { showFight(target, reply); },
              .onLostReply = showTreasures});
    });
}

void SnatchTargetsScene::showFight(const Contestant& target, const Json& reply) {
    const int outcome = reply["8"].toInt();
    if (outcome != Fought) {
        showToast(tr(outcome == Gone ? "@Reselect1" : "@Reselect2"));
        return refetch();
    }
    DuelReplay duel = duelOf(reply, target);
    if (duel.isWon && brings(reply, volume_)) {
        if (reply["5"].toInt()) duel.resultLines.insert(duel.resultLines.begin(), {volumeName(volume_), "+1"});
        duel.onLeave = showTreasures;
    } else if (duel.isWon) {
        duel.extraButtons = {{tr("@SnatchAgain"), onlyWhileAlive([=, this](Scope&) { confirmSnatch(target); }), true}};
    }
    scenes().pop(lastDuel_);
    std::unique_ptr<Scene> next = makeDuelScene(duel);
    lastDuel_ = *next;
    scenes().push(*this, std::move(next));
}

void SnatchTargetsScene::sendTenSnatches(const Contestant& target) {
    const auto keep = [](const Json& reply) {
        List<ItemStack> things;
        for (const Json& one : reply["rtnAry"]) {
            for (const ItemStack& coin : itemStacksFrom(one["coinAry"]))
                if (coin.id == silver) things.push_back(coin);
            for (const ItemStack& thing : itemStacksFrom(one["probItem"])) things.push_back(thing);
        }
        player().setStats({.level = reply["level"], .experience = reply["exp"], .energy = reply["naili"]});
        addGains(things);
    };
    const auto then = [this](const Json& reply) { open<SnatchSeriesPopup>({.reply = reply, .volume = volume_}); };
    fullBags_.whenThereIsSpace(*this, {}, [=, this] {
        if (!checkDuelEnergy()) return;
        send(request::fightForTreasureTenTimes, {{"id", volume_}, {"data", target.record}},
             {.updateModels = keep, .then = then, .onLostReply = showTreasures});
    });
}
