/*
 * Sends a gift code to the server and shows either the rewards or the reason for a refusal. An
 * empty code is answered at once, without a request. In the reply, a non-empty "0" means a refusal
 * and "1" holds the rewards, so both callbacks ask isRefused before they read the rewards.
 */
#include "game/Setting/GiftCodeBox.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "engine/TextField.h"
#include "game/Core/Heart.h"
#include "game/Core/Platform.h"
#include "game/Player/Gains.h"
#include "net/requests/Welfare.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

constexpr int noCode = 1303;

// What the server has against a code, by its number or in words.
void refuse(const Value& why) {
    constexpr const char* reasons[] = {"@tuiguangrecieve", "@GiftUnknown", "@GiftOver"};
    const int number = why.toInt();
    if (why.toInt(1) != number) return toast(why.toString());  // it is none
    // The numbers run downwards from 0: -1 is negated to index 1, "@GiftUnknown", while 1 or -3 is
    // outside the list and shows nothing.
    if (number <= 0 && number > -int(std::size(reasons))) toast(tr(reasons[-number]));
}

}  // namespace

GiftCodeBox::GiftCodeBox(Options)
    : Popup({.layout = "setting/gift_code", .closers = {"closeBtn", "confirmBtn"}, .closesOnShade = false}) {
    onTap("exchangeBtn", [this] { redeem(); });
    writeIn(*this, ui.get<TextField>("codeField"));
}

void GiftCodeBox::redeem() {
    auto& field = ui.get<TextField>("codeField");
    const std::string code = field.text();
    if (code.empty()) return toast(errorText(noCode));
    // The code was copied above, so the request still has it.
    field.setText("");
    const auto isRefused = [](const Value& reply) { return !reply["0"].toString().empty(); };
    const auto keep = [=](const Value& reply) {
        if (!isRefused(reply)) won(rewardsFrom(reply["1"]));
    };
    const auto then = [=](const Value& reply) {
        isRefused(reply) ? refuse(reply["0"]) : showRewards(rewardsFrom(reply["1"]));
    };
    send(request::redeemCode, {{"pfid", platform().package()}, {"cdkey", code}, {"chn_flag", player().session.channel}},
         {.keep = keep, .then = then, .failed = [](const Refusal&) { heart().askForPlayer(); }});
}
