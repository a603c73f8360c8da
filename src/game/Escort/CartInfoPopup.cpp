/*
 * Fills a popup from the server's record of one cart and lets the player rob it if it belongs to
 * someone else. The constructor fills the labels once; afterwards only the robbery count changes.
 * startRobbery sends the request and passes the reply to showDuelOrRefusal, which shows a refusal,
 * closes the popup if the cart is gone, or goes to the duel screen. There robberyDuelFrom turns
 * the same reply into the duel.
 */
#include "game/Escort/CartInfoPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Contest/Contestant.h"
#include "game/Contest/OpponentCheck.h"
#include "game/Core/Navigator.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/RowList.h"
#include "ui/Toast.h"

namespace {

constexpr int robbedTooOftenError = 3400005, noEnergyError = 100006;

// Splits off the hundreds before multiplying, so that large numbers do not overflow as early. 250
// at 15 percent gives 2 * 15 + 50 * 15 / 100 = 30 + 7 = 37; the fraction is dropped.
long long percentOf(long long number, int percent) {
    return number / 100 * percent + number % 100 * percent / 100;
}

}  // namespace

// The count is read from options_ because options has already been moved from. This relies on
// options_ being declared before timesRobbed_.
CartInfoPopup::CartInfoPopup(Options options)
    : Popup({.layout = "escort/cart_info", .closeButtonNames = {"closeBtn", "guanbiBtn", "likaiBtn"}}),
      options_(std::move(options)),
      timesRobbed_(options_.cartInfoReply["dartData"]["beRobTimes"].toInt()) {
    const Json record = options_.cartInfoReply["dartData"];
    const Contestant owner(record.with({{"cards", record["cardData"]}}));
    const std::string guild = options_.cartInfoReply["unionName"].toString();
    ui.setText("playerNameLbl", owner.name);
    ui.setText("lv_num", levelText(owner.level));
    ui.setText("zhanli_lbl", abbreviateAboveFiveDigits(owner.power));
    ui.setText("unionNameLbl", guild.empty() ? "" : fmt::format("{}:[{}]", tr("@GuildName"), guild));
    ui.setText("yabiaoLbl", cartName(record["quality"].toInt()), cartColor(record["quality"].toInt()));
    ui.setPicture("cartSprite", fmt::format("escort/cart_{}", record["quality"].toInt(1)));
    const auto cargoText = [cargo = itemStacksFrom(record["getCoin"])](int percent) {
        List<std::string> texts;
        for (const ItemStack& stack : cargo)
            texts.push_back(stack.name() + " " + groupedDigits(percentOf(stack.count, percent)));
        return fmt::format("{}", fmt::join(texts, "    "));
    };
    ui.setText("loadLabel", cargoText(100));
    ui.setText("gainLabel", tr("@RobberGets", cargoText(escortSetting(EscortSetting::RobbedPercent))));
    ui.setVisible("gainLabel", !options_.cart.isOwn());
    ui.setText("qiangduoLbl", fmt::format("{}/{}", timesRobbed_, escortSetting(EscortSetting::MaxRobberiesPerCart)));
    RowList<Item> heroes;
    // The lambda holds its own copy of the heroes, because owner ends with the constructor.
    heroes.attachTo(ui["heroes"], {.records = [all = owner.shownHeroes] { return all; },
                                   .layout = "escort/hero",
                                   .fillRow = [](Ui& cell, const Item& hero) { cell.setIcon("iconSprite", hero); },
                                   .gap = 4});
    ui.setText("costLabel", std::to_string(duelEnergyCost));
    const Json robberiesLeft = options_.remainingRobberiesToday;
    // Null hides the row but leaves the button enabled, because toInt falls back to 1. A known 0
    // disables the button.
    ui.setVisible("leftRow", !robberiesLeft.isNull());
    ui.setText("leftLabel", robberiesLeft.toString());
    ui.setEnabled("qiangduoBtn", robberiesLeft.toInt(1) > 0);
    for (const char* name : {"costNode", "qiangduoBtn", "likaiBtn"}) ui.setVisible(name, !options_.cart.isOwn());
    ui.setVisible("guanbiBtn", options_.cart.isOwn());
    onTap("qiangduoBtn", [this] { startRobbery(); });
}

void CartInfoPopup::startRobbery() {
    if (timesRobbed_ >= escortSetting(EscortSetting::MaxRobberiesPerCart))
        return showToast(errorText(robbedTooOftenError));
    const auto updateModels = [](const Json& reply) {
        // The battle record is under "2". Without it there was no duel, so neither energy nor
        // items change. A lost duel costs energy as well.
        if (!reply.has("2")) return;
        player().updateStats({.level = reply["7"], .experience = reply["8"]});
        Price{Currency::Energy, duelEnergyCost}.deductFromPurse();
        applyGains(itemStacksFrom(reply["3"]));
    };
    send(request::robCart, {{"otherID", options_.cart.ownerId}, {"dartkey", options_.cart.cartKey}},
         {.updateModels = updateModels,
          .then = [this](const Json& reply) { showDuelOrRefusal(reply); },
          .onFailure =
              [](const RequestError& error) {
                  if (error.errorCode == noEnergyError) checkDuelEnergy();
              },
          .onLostReply = [this] { close(); }});
}

void CartInfoPopup::showDuelOrRefusal(const Json& reply) {
    if (reply["0"].toInt() == 1) {
        // Raising the count to the maximum makes startRobbery stop the next tap without a request.
        timesRobbed_ = escortSetting(EscortSetting::MaxRobberiesPerCart);
        ui.setText("qiangduoLbl", fmt::format("{}/{}", timesRobbed_, timesRobbed_));
        return showToast(errorText(robbedTooOftenError));
    }
    if (reply["dartState"].toInt() == 1) {
        notifyOpener(options_.onCartGone);
        return close();
    }
    const Json owner = options_.cartInfoReply["dartData"];
    // The duel screen is built from this one Json alone, so the opponent's name and power have to
    // travel inside it.
    const Json opponent = Json::object({{"name", owner["name"]}, {"attack", owner["attack"]}});
    navigator().goToScreen(ScreenId::EscortBattleScreen, reply.with({{"extra-enemy", opponent}}));
}

Duel robberyDuelFrom(const Json& replyWithOpponent) {
    Duel duel;
    duel.isWon = replyWithOpponent["1"][0].toInt() == 1;
    duel.battleRecord = replyWithOpponent["2"][0];
    duel.player = {player().name(), player().power()};
    duel.opponent = {replyWithOpponent["extra-enemy"]["name"].toString(),
                     replyWithOpponent["extra-enemy"]["attack"].toLong()};
    duel.extraRewards = itemStacksFrom(replyWithOpponent["3"]);
    duel.resultLines = {{tr("@Energy"), fmt::format("-{}", duelEnergyCost)}};
    // Only a lost duel lists its gains as text lines, with a sign: 500 becomes "+500".
    if (!duel.isWon)
        for (const ItemStack& gain : duel.extraRewards)
            duel.resultLines.push_back({gain.name(), fmt::format("{:+}", gain.count)});
    // Going to the escort screen fetches the road again, so the scene shows the state after the
    // robbery.
    duel.leaveBattleOverride = [] { navigator().goToScreen(ScreenId::EscortScreen); };
    return duel;
}
