#include "game/Setting/GiftCodePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/Platform.h"
#include "game/Player/Gains.h"
#include "net/requests/Welfare.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int noCode = 1303;

// The server sends the reason as a number from the list below or as text.
void refuse(const Json& why) {
    constexpr const char* reasons[] = {"@tuiguangrecieve", "@GiftUnknown", "@GiftOver"};
    const int number = why.toInt();
    // The results only differ if the value is text.
    if (why.toInt(1) != number) return showToast(why.toString());
    if (number <= 0 && number > -int(std::size(reasons))) showToast(tr(reasons[-number]));
}

}  // namespace

GiftCodePopup::GiftCodePopup(Options)
    : Popup(
          {.layout = "setting/gift_code", .closeButtonNames = {"closeBtn", "confirmBtn"}, .closesOnTapBeside = false}) {
    onTap("exchangeBtn", [this] { redeem(); });
    focusOnDesktop(*this, ui.get<TextField>("codeField"));
}

void GiftCodePopup::redeem() {
    auto& field = ui.get<TextField>("codeField");
    const std::string code = field.text();
    if (code.empty()) return showToast(errorText(noCode));
    field.setText("");
    const auto isRefused = [](const Json& reply) { return !reply["0"].toString().empty(); };
    const auto keep = [=](const Json& reply) {
        if (!isRefused(reply)) addGains(itemStacksFrom(reply["1"]));
    };
    const auto then = [=](const Json& reply) {
        isRefused(reply) ? refuse(reply["0"]) : showRewards(itemStacksFrom(reply["1"]));
    };
    send(request::redeemCode,
         {{"pfid", platform().packageName()}, {"cdkey", code}, {"chn_flag", player().session.buildChannel}},
         {.updateModels = keep, .then = then, .onFailure = [](const RequestError&) { heartbeat().refetchPlayer(); }});
}
