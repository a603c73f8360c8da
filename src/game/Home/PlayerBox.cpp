/*
 * Fills a popup with the player's values in two steps: what the model holds at once, the rest when
 * the server has answered. The first fetch, renew() and the recovery countdowns share question(),
 * whose `keep` writes stamina and energy to the model and whose `then` draws the reply. Each
 * answer with time left sets the countdowns anew, which leads to the next question.
 */
#include "game/Home/PlayerBox.h"

#include "data/Notices.h"
#include "data/Player.h"
#include "data/Reward.h"
#include "data/Texts.h"
#include "net/requests/Account.h"
#include "ui/Countdown.h"

PlayerBox::PlayerBox(Options) : Popup({.layout = "home/player"}) {
    ui.picture("tag_player_icon", player().avatar() + "?w=92&h=92");
    ui.text("player_name", player().name());
    ui.text("idLabel", fmt::format("(ID:{})", player().id()));
    onTap("confirmBtn", [this] { close(); });
    on(NoticeKey::MainMenuScene_Update, [this] { showKnown(); });
    showKnown();
    fetch(*this, question());
}

void PlayerBox::renew() {
    Question again = question();
    again.answer.quiet = true;
    fetch(*this, again);
}

Question PlayerBox::question() {
    const auto keep = [](const Value& reply) {
        const Value now = reply["1"];
        player().set({.stamina = now["physVal"],
                      .maxStamina = now["physValLimit"],
                      .energy = now["resisVal"],
                      .maxEnergy = now["resisValLimit"]});
    };
    return {request::playerValues, {}, {.keep = keep, .then = [this](const Value& reply) { show(reply["1"]); }}};
}

void PlayerBox::showKnown() {
    ui.text("tag_lv", levelText(player().level()));
    ui.picture("tag_vip", fmt::format("vip?w=76&h=32&level={}", player().vip()));
    ui.text("text_gold", countText(player().gold()));
    ui.text("text_silver", countText(player().silver()));
    ui.text("tag_tili", fmt::format("{}/{}", player().stamina().now, player().stamina().full));
    ui.text("tag_naili", fmt::format("{}/{}", player().energy().now, player().energy().full));
}

void PlayerBox::show(const Value& now) {
    // Stamina and energy are drawn from the model, which the reply has just changed, and not from
    // `now`.
    showKnown();
    ui.text("text_shangzhen", fmt::format("{}/{}", now["fmtCnt"][0].toInt(), now["fmtCnt"][1].toInt()));
    for (const auto& [label, key] :
         {std::pair{"text_xiahun", "soul"}, {"text_hunyu", "hunYuVal"}, {"text_lingyu", "petSoul"}})
        ui.text(label, countText(now[key].toLong()));
    showRecovery("tilihuifu_time", "tilihuiman_time", now["physValTime"]);
    showRecovery("nailihuifu_time", "nailihuiman_time", now["resisValTime"]);
}

// `seconds` holds the time to the next point, then the time to the last: 120 and 900 mean one
// point in two minutes and all in fifteen.
void PlayerBox::showRecovery(const char* next, const char* full, const Value& seconds) {
    if (seconds[1].toDouble() <= 0) {
        for (const char* label : {next, full}) {
            // A countdown still running would write over the text set next.
            stopCountdown(ui[label]);
            ui.text(label, tr("@AllFull"));
        }
        return;
    }
    countDown(ui[next], Moment::in(seconds[0]), question());
    countDown(ui[full], Moment::in(seconds[1]), [] {});  // with the last point, which has asked already
}
