/*
 * Shows the player's values in a popup, first those known to the player model and then those that
 * only a reply contains. All fetches use infoRequest(), which updates the model before the labels
 * are drawn. The countdowns to the next point of stamina or energy send that request again, so the
 * popup keeps itself current while something is left to recover.
 */
#include "game/Home/PlayerInfoPopup.h"

#include "data/ItemStack.h"
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Texts.h"
#include "net/requests/Account.h"
#include "ui/Countdown.h"

PlayerInfoPopup::PlayerInfoPopup() : Popup({.layout = "home/player"}) {
    ui.setPicture("tag_player_icon", player().avatarPictureName() + "?w=92&h=92");
    ui.setText("player_name", player().name());
    ui.setText("idLabel", fmt::format("(ID:{})", player().id()));
    onTap("confirmBtn", [this] { close(); });
    onNotice(NoticeKey::playerChanged, [this] { showKnownValues(); });
    showKnownValues();
    fetchUntilSuccessful(*this, infoRequest());
}

// Sends the same request as the constructor, only marked as a background one. The flag is set on a
// copy, so the requests given to the countdowns do not have it.
void PlayerInfoPopup::refetch() {
    Request request = infoRequest();
    request.handlers.isBackground = true;
    fetchUntilSuccessful(*this, request);
}

Request PlayerInfoPopup::infoRequest() {
    // Captures nothing, because it changes only the shared model; the part that needs the open
    // popup is in `then`.
    const auto updateModels = [](const Json& reply) {
        const Json record = reply["1"];
        player().updateStats({.stamina = record["physVal"],
                              .maxStamina = record["physValLimit"],
                              .energy = record["resisVal"],
                              .maxEnergy = record["resisValLimit"]});
    };
    return {request::playerAttributes, {}, {.updateModels = updateModels, .then = [this](const Json& reply) {
                                                showFetchedValues(reply["1"]);
                                            }}};
}

void PlayerInfoPopup::showKnownValues() {
    ui.setText("tag_lv", levelText(player().level()));
    ui.setPicture("tag_vip", fmt::format("vip?w=76&h=32&level={}", player().vipLevel()));
    ui.setText("text_gold", abbreviateAboveFiveDigits(player().gold()));
    ui.setText("text_silver", abbreviateAboveFiveDigits(player().silver()));
    ui.setText("tag_tili", fmt::format("{}/{}", player().stamina().current, player().stamina().softMax));
    ui.setText("tag_naili", fmt::format("{}/{}", player().energy().current, player().energy().softMax));
}

void PlayerInfoPopup::showFetchedValues(const Json& playerRecord) {
    // Called again because stamina and energy in the model are new now. The labels below have no
    // source but the reply.
    showKnownValues();
    ui.setText("text_shangzhen",
               fmt::format("{}/{}", playerRecord["fmtCnt"][0].toInt(), playerRecord["fmtCnt"][1].toInt()));
    for (const auto& [label, key] :
         {std::pair{"text_xiahun", "soul"}, {"text_hunyu", "hunYuVal"}, {"text_lingyu", "petSoul"}})
        ui.setText(label, abbreviateAboveFiveDigits(playerRecord[key].toLong()));
    showRecovery("tilihuifu_time", "tilihuiman_time", playerRecord["physValTime"]);
    showRecovery("nailihuifu_time", "nailihuiman_time", playerRecord["resisValTime"]);
}

void PlayerInfoPopup::showRecovery(const char* nextLabel, const char* fullLabel, const Json& secondsUntilNextAndFull) {
    // The second entry decides for both labels: with 0 or less until full, there is no next point
    // to wait for either.
    if (secondsUntilNextAndFull[1].toDouble() <= 0) {
        for (const char* label : {nextLabel, fullLabel}) {
            // Stopped first, so that no later tick replaces the text.
            stopCountdown(ui[label]);
            ui.setText(label, tr("@AllFull"));
        }
        return;
    }
    // When this ends, the reply brings new seconds and showRecovery() starts both countdowns
    // afresh.
    startCountdown(ui[nextLabel], TimePoint::in(secondsUntilNextAndFull[0]), infoRequest());
    startCountdown(ui[fullLabel], TimePoint::in(secondsUntilNextAndFull[1]),
                   [] {});  // The other countdown fetches the values.
}
