/*
 * Sells additional tries: it checks the requirement, asks a question or for a number, checks the
 * sold-out state and the price, checks the requirement again and sends the request. The popup
 * stays open while the request is under way, and the handlers of the request close it. Each step
 * that waits for the player or the server is wrapped in `onlyWhileAlive`, because it uses `owner`
 * by reference.
 */
#include "ui/ExtraTries.h"

#include "data/Texts.h"
#include "engine/Palette.h"
#include "ui/CountPopup.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int maxCountAtOnce = 999;

void sendPurchase(Scope& owner, const ExtraTries& tries, int count, const WeakRef<Popup>& popup) {
    Request request = tries.buyRequest(count);
    ReplyHandlers& handlers = request.handlers;
    // The caller's handler is moved into the wrapper before the wrapper takes its place. A
    // rejection is not wrapped, which is why it leaves the popup open.
    handlers.then = [popup, then = std::move(handlers.then)](const Json& reply) {
        if (popup) popup->close();
        if (then) then(reply);
    };
    // The purchase may have succeeded although its reply was lost.
    handlers.onLostReply = [popup, onLostReply = std::move(handlers.onLostReply), onFailure = handlers.onFailure] {
        if (popup) popup->close();
        if (onLostReply)
            onLostReply();
        else if (onFailure)
            onFailure({.kind = RequestError::ConnectionLost});
    };
    send(owner, request.type, std::move(request.values), std::move(handlers));
}

void askForCount(Scope& owner, const ExtraTries& tries) {
    // `onConfirmed` is built before the popup exists, so both share this slot, which is filled
    // once the popup opens.
    const auto popup = std::make_shared<WeakRef<Popup>>();
    const std::function<void(int)> onConfirmed = owner.onlyWhileAlive([=, &owner](int count) {
        // The question is shown without looking at the number for sale, so its answer has to be
        // checked here.
        if (tries.purchasableCount == 0) return showToast(tries.soldOutMessage);
        if (!checkAffordable(tries.price.asSinglePurchase(count))) return;
        tries.requirement.checkThenCall(
            owner.onlyWhileAlive([=, &owner] { sendPurchase(owner, tries, count, *popup); }));
    });
    if (!tries.questionInsteadOfCount.runs.empty()) {
        *popup = openPopup<QuestionPopup>(
            {.text = tries.questionInsteadOfCount,
             .answers = {{.title = tr("@quxiao")},
                         {.title = tr("@queding"), .then = [onConfirmed] { onConfirmed(1); }, .closesPopup = false}}});
        return;
    }
    if (tries.purchasableCount == 0) return showToast(tries.soldOutMessage);
    // Unlimited is -1, which must not reach the popup as a maximum; it becomes 999.
    const bool isUnlimited = tries.purchasableCount == ExtraTries::unlimited;
    *popup = openPopup<CountPopup>(
        {.title = tries.triesName,
         .text = {tr("@SelectBuyNumber", tries.triesName),
                  {isUnlimited ? "" : "\n" + tr("@TriesForSale", tries.purchasableCount), paletteColor("note")}},
         .maxCount = isUnlimited ? maxCountAtOnce : tries.purchasableCount,
         .maxReachedMessageOverride = tr("@MaxBuyNumber"),
         .price = tries.price,
         .onConfirmed = onConfirmed,
         .closesOnConfirm = false});
}

}  // namespace

void confirmBuyingTries(Scope& owner, const ExtraTries& tries) {
    tries.requirement.checkThenCall(owner.onlyWhileAlive([=, &owner] { askForCount(owner, tries); }));
}
