/*
 * Lets the player pick someone to snatch one volume from. A reply to `askForTargets` fills the
 * rows through `load`, both at construction and on `renew`. From a row, `snatch` leads through
 * `fight` to `fought`, which ends in a duel scene or a fresh list, while `snatchTen` leads to a
 * popup with the results. The `keep` callbacks book gains and costs in the shared player and
 * treasures models; the `then` callbacks only change what is on screen.
 */
#include "game/Treasure/TargetsScene.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Contest/Duel.h"
#include "game/Contest/DuelGate.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "game/Treasure/TenSnatches.h"
#include "game/Treasure/Treasures.h"
#include "net/requests/Contest.h"
#include "ui/Ask.h"
#include "ui/ItemIcon.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

constexpr int silver = int(Currency::Silver), experience = int(Currency::Experience);

enum Outcome { Fought = 1, Gone, Changed };  // of a snatch that was asked for

// Besides the look of a row, this decides whether ten tries are offered and whether a fight
// touches the player's own truce.
bool isPlayer(const PlayerRow& target) {
    return target.told["type"].toInt() == 1;
}

void bind(Ui& row, const PlayerRow& target) {
    row.text("nameLabel", target.name);
    row.text("levelLabel", levelText(target.level));
    row.text("kindLabel", tr(isPlayer(target) ? "@AnotherPlayer" : "@Wanderer"),
             palette(isPlayer(target) ? "bad" : "good"));
    row.picture("chanceSprite", fmt::format("db_probability_{}.png", target.told["easyType"].toInt()));
    // The row has three icons, but a target may have fewer heroes: with two, the third icon is
    // hidden and the list is not read past its end.
    row.each("icon_", 1, 3, [&](Node& icon, int number) {
        icon.setVisible(number <= int(target.heroes.size()));
        if (icon.visible()) static_cast<ItemIcon&>(icon).show(target.heroes[std::size_t(number) - 1]);
    });
    row.show("tenBtn", !isPlayer(target));
}

// What there is now: the volume may be among it.
void showTreasures() {
    navigator().changeState(GAME_STATE::STATE_DUOBAO);
}

// The first card is what the player gets, and may be the volume itself.
bool brings(const Value& reply, int volume) {
    return reply["5"].toInt() != 0 || reply["3"][0]["id"].toInt() == volume;
}

// Books a fight in the models. Any other outcome changes nothing. The gains come from three places
// in the reply: the list in "4", the first card in "3", and the volume whose id is in "5", where 0
// means none.
void settle(const Value& reply) {
    if (reply["8"].toInt() != Fought) return;
    player().set({.level = reply["9"], .exp = reply["10"]});
    Price{Currency::Energy, reply["6"].toInt()}.take();
    List<Reward> things = rewardsFrom(reply["4"]);
    if (const Value& card = reply["3"][0]; !card.isNull()) things.push_back(rewardsFrom(card)[0]);
    if (const int volume = reply["5"].toInt()) things.push_back({Thing::item(volume)});
    won(things);
}

// Only turns the reply into what the duel scene shows; the models are left to `settle`. Gains in
// "4" other than silver and experience are booked there but get no line here.
Duel duelOf(const Value& reply, const PlayerRow& target) {
    Duel duel;
    duel.kind = BattleKind::DUOBAO_FUBEN;
    duel.won = reply["1"][0].toInt() == 1;
    duel.record = reply["2"][0];
    duel.self = {player().name(), player().power()};
    duel.other = {target.name, reply["7"].toLong()};
    duel.cards = rewardsFrom(reply["3"]);
    for (const Reward& gain : rewardsFrom(reply["4"]))
        if (gain.id == silver || gain.id == experience)
            duel.lines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.lines.push_back({tr("@Energy"), fmt::format("-{}", reply["6"].toInt())});
    return duel;
}

}  // namespace

// In the reply, "2" holds the energy cost, the current energy and the full energy, in this order.
// The last two are kept here; the scene shows the first.
Question askForTargets(int volume) {
    const auto keep = [](const Value& reply) { player().set({.energy = reply["2"][1], .maxEnergy = reply["2"][2]}); };
    return {request::snatchVictims, {{"id", std::to_string(volume)}}, {.keep = keep}};
}

TargetsScene::TargetsScene(int volume, const Value& reply)
    : BaseScene({.content = "treasure/targets", .stamina = true}), volume_(volume) {
    ui.text("titleLabel", volumeName(volume));
    // The cost may be told as a negative change, so -2 is shown as 2.
    ui.text("costLabel", std::to_string(std::abs(reply["2"][0].toInt())));
    follow(*this, ui["energyLabel"], NoticeKey::CommonUpdate_Label_Naili,
           [] { return fmt::format("{}/{}", player().energy().now, player().energy().full); });
    rows_.open(ui["listView"], {.rows = [this] { return targets_; },
                                .layout = "treasure/target_row",
                                .bind = bind,
                                .touch = {{"snatchBtn", [this](const PlayerRow& one) { snatch(one); }},
                                          {"tenBtn", [this](const PlayerRow& one) { snatchTen(one); }}},
                                .empty = tr("@NobodyHasIt")});
    onTap("changeBtn", [this] { renew(); });
    load(reply);
}

// The guide gets the buttons of the first wanderer whose row exists at the moment. Rows of players
// are passed over, as their ten button is hidden.
void TargetsScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
    for (int row = 0; row < rows_.count(); ++row) {
        Ui* shown = rows_.rowUi(row);
        if (!shown || isPlayer(targets_[std::size_t(row)])) continue;
        guide("qiangduo_board_btn", (*shown)["snatchBtn"]);
        guide("qiangduo_ten_btn", (*shown)["tenBtn"]);
        break;
    }
}

// `targets_` has to be replaced before the refresh, because the rows read it through a callback.
void TargetsScene::load(const Value& reply) {
    reply_ = reply;
    targets_ = playersFrom(reply["1"]);
    fullBags_.load(reply["4"], reply["3"]);
    rows_.refresh(Keep::Top);
}

void TargetsScene::renew() {
    Question question = askForTargets(volume_);
    question.answer.then = [this](const Value& reply) { load(reply); };
    fetch(*this, question);
}

// Also from what came of the last fight, over which the player sees whatever is said.
void TargetsScene::snatch(const PlayerRow& target) {
    // The target is captured by value: the list it came from may be replaced by `load` before the
    // player answers.
    const auto go = [=, this] { fight(target); };
    // Only a fight with another player ends the player's own truce, so only then, and only while
    // it runs, is there something to confirm.
    if (!isPlayer(target) || treasures().truce.over()) return go();
    openPopup<Ask>({.text = tr("@IsContinue"), .yes = guard(go)});
}

void TargetsScene::fight(const PlayerRow& target) {
    if (!hasDuelEnergy()) return;
    // This holds no `this`, so the result can be booked without the scene. The truce is reset only
    // if a player was really fought, not if the target was gone or changed.
    const auto keep = [player = isPlayer(target)](const Value& reply) {
        settle(reply);
        if (player && reply["8"].toInt() == Fought) treasures().truce = {};
    };
    fullBags_.whenRoom(*this, {}, [=, this] {
        send(request::snatch, {{"id", volume_}, {"data", target.told}},
             {.keep = keep,
              .then = [=, this](const Value& reply) { fought(target, reply); },
              .doubtful = showTreasures});
    });
}

void TargetsScene::fought(const PlayerRow& target, const Value& reply) {
    const int outcome = reply["8"].toInt();
    // Without a fight the list is out of date, so both outcomes fetch it again and differ only in
    // the message.
    if (outcome != Fought) {
        toast(tr(outcome == Gone ? "@Reselect1" : "@Reselect2"));
        return renew();
    }
    Duel duel = duelOf(reply, target);
    // A win that brings the volume leaves for the treasures, a win without it offers another try,
    // and a defeat adds neither. The extra line is only for a volume told in "5"; one that came as
    // a card is among the cards already.
    if (duel.won && brings(reply, volume_)) {
        if (reply["5"].toInt()) duel.lines.insert(duel.lines.begin(), {volumeName(volume_), "+1"});
        duel.leave = showTreasures;
    } else if (duel.won) {
        duel.buttons = {{tr("@SnatchAgain"), guard([=, this](Scope&) { snatch(target); }), true}};
    }
    // Another try can start from the last duel, so that one goes first, or duels would pile up.
    // `duel_` must be set before the move, which leaves `next` empty.
    stage().pop(duel_);
    std::unique_ptr<Scene> next = duelScene(duel);
    duel_ = *next;
    stage().push(*this, std::move(next));
}

void TargetsScene::snatchTen(const PlayerRow& target) {
    const auto keep = [](const Value& reply) {
        List<Reward> things;
        for (const Value& one : reply["rtnAry"]) {
            // Only silver is taken from the coins, since level, experience and energy are set
            // below to the totals in the reply.
            for (const Reward& coin : rewardsFrom(one["coinAry"]))
                if (coin.id == silver) things.push_back(coin);
            for (const Reward& thing : rewardsFrom(one["probItem"])) things.push_back(thing);
        }
        player().set({.level = reply["level"], .exp = reply["exp"], .energy = reply["naili"]});
        won(things);
    };
    const auto then = [this](const Value& reply) { open<TenSnatches>({.reply = reply, .volume = volume_}); };
    fullBags_.whenRoom(*this, {}, [=, this] {
        if (!hasDuelEnergy()) return;
        send(request::snatchTenTimes, {{"id", volume_}, {"data", target.told}},
             {.keep = keep, .then = then, .doubtful = showTreasures});
    });
}
