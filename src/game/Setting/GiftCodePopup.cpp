/*
 * Redeems gift codes that the player types in. The server's reply goes through two callbacks:
 * updateModels applies the gains to the player's data, and then shows the rewards or the refusal.
 * Both use isRefused first, because "1" is read as rewards only if "0" is empty.
 */
#include "game/Setting/GiftCodePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "game/Core/Platform.h"
#include "game/Player/Gains.h"
#include "net/PlayerStatsRefetch.h"
#include "net/requests/Welfare.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

constexpr int codeMissingError = 1303;

// The server sends the reason as a number from the list below or as text.
void showRefusal(const Json& reason) {
    constexpr const char* reasonTexts[] = {"@tuiguangrecieve", "@GiftUnknown", "@GiftOver"};
    const int number = reason.toInt();
    // The results only differ if the value is text.
    if (reason.toInt(1) != number) return showToast(reason.toString());
    // The reasons are numbered 0, -1 and -2, so negating gives the index: -2 shows "@GiftOver".
    // Other numbers show nothing.
    if (number <= 0 && number > -int(std::size(reasonTexts))) showToast(tr(reasonTexts[-number]));
}

}  // namespace

GiftCodePopup::GiftCodePopup()
    : Popup({.layout = "setting/gift_code",
             .closeButtonNames = {"closeBtn", "confirmBtn"},
             .closesOnTapOutside = false}) {
    onTap("exchangeBtn", [this] { redeem(); });
    focusOnDesktop(*this, ui.get<TextField>("codeField"));
}

void GiftCodePopup::redeem() {
    const std::string code = ui.get<TextField>("codeField").text();
    if (code.empty()) return showToast(errorText(codeMissingError));
    const auto isRefused = [](const Json& reply) { return !reply["0"].toString().empty(); };
    const auto updateModels = [=](const Json& reply) {
        if (!isRefused(reply)) applyGains(itemStacksFrom(reply["1"]));
    };
    const auto then = [=, this](const Json& reply) {
        // The field is emptied once a reply is there, whether the code was accepted or not. After
        // a failed request the code stays in the field for another try.
        ui.get<TextField>("codeField").setText("");
        isRefused(reply) ? showRefusal(reply["0"]) : showRewards(itemStacksFrom(reply["1"]));
    };
    send(request::redeemCode,
         {{"pfid", platform().packageName()}, {"cdkey", code}, {"chn_flag", player().loginDetails.buildChannel}},
         {.updateModels = updateModels, .then = then, .onFailure = [](const RequestError&) {
              playerStatsRefetch().refetch();
          }});
}
