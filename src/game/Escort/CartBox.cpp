/*
 * Shows a cart on the road with its owner, guards and load, and lets the player rob it if it is
 * another's. The box is filled once from the reply in its options. A robbery goes from rob()
 * through the request to robbed(), which either stays in the box, closes it or hands the reply to
 * the battle scene. robberyFrom() later turns that same reply into the duel's result.
 */
#include "game/Escort/CartBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/DuelGate.h"
#include "game/Contest/PlayerRow.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/RowList.h"
#include "ui/Toast.h"

namespace {

constexpr int robbedOften = 3400005, noEnergy = 100006;

// Splits the number so that the full number is never multiplied by the percentage, which could
// overflow. For 12345 and 15 percent, 123 * 15 is 1845 and 45 * 15 / 100 is 6, together 1851;
// fractions are dropped.
long long shareOf(long long number, int percent) {
    return number / 100 * percent + number % 100 * percent / 100;
}

}  // namespace

// robberies_ is read from options_, not from the moved parameter, so options_ must stay declared
// before it.
CartBox::CartBox(Options options)
    : Popup({.layout = "escort/cart_info", .closers = {"closeBtn", "guanbiBtn", "likaiBtn"}}),
      options_(std::move(options)),
      robberies_(options_.reply["dartData"]["beRobTimes"].toInt()) {
    const Value told = options_.reply["dartData"];
    const PlayerRow owner(told.with({{"cards", told["cardData"]}}));
    const std::string guild = options_.reply["unionName"].toString();
    ui.text("playerNameLbl", owner.name);
    ui.text("lv_num", levelText(owner.level));
    ui.text("zhanli_lbl", countText(owner.power));
    ui.text("unionNameLbl", guild.empty() ? "" : fmt::format("{}:[{}]", tr("@GuildName"), guild));
    ui.text("yabiaoLbl", cartName(told["quality"].toInt()), cartColor(told["quality"].toInt()));
    ui.picture("cartSprite", fmt::format("escort/cart_{}", told["quality"].toInt(1)));
    // Lists each reward with the given percentage of its count: 100 for the whole load, and the
    // loss rule for what a robber gets.
    const auto loadTold = [load = rewardsFrom(told["getCoin"])](int percent) {
        List<std::string> things;
        for (const Reward& one : load)
            things.push_back(fmt::format("{} {}", one.name(), fmt::group_digits(shareOf(one.count, percent))));
        return fmt::format("{}", fmt::join(things, "    "));
    };
    ui.text("loadLabel", loadTold(100));
    ui.text("gainLabel", tr("@RobberGets", loadTold(escortRule(EscortRule::Loss))));
    ui.show("gainLabel", !options_.cart.own());
    ui.text("qiangduoLbl", fmt::format("{}/{}", robberies_, escortRule(EscortRule::Robberies)));
    RowList<Thing> heroes;
    heroes.open(ui["heroes"], {.rows = [all = owner.heroes] { return all; },
                               .layout = "escort/hero",
                               .bind = [](Ui& cell, const Thing& hero) { cell.icon("iconSprite", hero); },
                               .gap = 4});
    ui.text("costLabel", std::to_string(duelEnergy));
    const Value left = options_.robberiesLeft;
    ui.show("leftRow", !left.isNull());
    ui.text("leftLabel", left.toString());
    // An unknown number counts as 1, so the button stays usable and the server decides. Only a
    // known 0 disables it.
    ui.enable("qiangduoBtn", left.toInt(1) > 0);
    // On the player's own cart, guanbiBtn takes the place of likaiBtn and everything about robbing
    // is hidden.
    for (const char* name : {"costNode", "qiangduoBtn", "likaiBtn"}) ui.show(name, !options_.cart.own());
    ui.show("guanbiBtn", options_.cart.own());
    onTap("qiangduoBtn", [this] { rob(); });
}

void CartBox::rob() {
    // Also stops a second attempt after robbed() has raised the count to the limit.
    if (robberies_ >= escortRule(EscortRule::Robberies)) return toast(errorText(robbedOften));
    const auto keep = [](const Value& reply) {
        // "2" holds the record of the fight. Without it there was none, so no energy is taken and
        // nothing is won.
        if (!reply.has("2")) return;
        player().set({.level = reply["7"], .exp = reply["8"]});
        Price{Currency::Energy, duelEnergy}.take();
        won(rewardsFrom(reply["3"]));
    };
    send(request::robCart, {{"otherID", options_.cart.owner}, {"dartkey", options_.cart.key}},
         {.keep = keep,
          .then = [this](const Value& reply) { robbed(reply); },
          .failed =
              [](const Refusal& refusal) {
                  if (refusal.code == noEnergy) hasDuelEnergy();
              },
          .doubtful = [this] { close(); }});
}

void CartBox::robbed(const Value& reply) {
    if (reply["0"].toInt() == 1) {
        // The cart reached its limit after the box was opened. Raising the local count makes rob()
        // refuse from now on without a request.
        robberies_ = escortRule(EscortRule::Robberies);
        ui.text("qiangduoLbl", fmt::format("{}/{}", robberies_, robberies_));
        return toast(errorText(robbedOften));
    }
    if (reply["dartState"].toInt() == 1) {
        tell(options_.gone);
        return close();
    }
    const Value owner = options_.reply["dartData"];
    // robberyFrom() gets only the reply, so the opponent's name and power must travel inside it.
    const Value other = Value::object({{"name", owner["name"]}, {"attack", owner["attack"]}});
    navigator().changeState(GAME_STATE::STATE_YABIAO_BATTLE_SCENE, reply.with({{"extra-enemy", other}}));
}

Duel robberyFrom(const Value& reply) {
    Duel duel;
    duel.won = reply["1"][0].toInt() == 1;
    duel.record = reply["2"][0];
    duel.self = {player().name(), player().power()};
    duel.other = {reply["extra-enemy"]["name"].toString(), reply["extra-enemy"]["attack"].toLong()};
    duel.things = rewardsFrom(reply["3"]);
    duel.lines = {{tr("@Energy"), fmt::format("-{}", duelEnergy)}};
    // Only a lost duel lists its gains as lines, with their sign, such as +20. After a win they
    // are in `things` alone.
    if (!duel.won)
        for (const Reward& gain : duel.things) duel.lines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    duel.leave = [] { navigator().changeState(GAME_STATE::STATE_YABIAO_SCENE); };
    return duel;
}
