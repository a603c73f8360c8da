/*
 * Claims a gift in two steps: full bags are resolved first, then the request is sent. A successful
 * reply updates the player's models before the rewards are shown, and a reply can also report that
 * the gift was not given.
 */
#include "game/Gift/ClaimGift.h"

#include "data/Texts.h"
#include "engine/Scope.h"
#include "game/Player/FullBags.h"
#include "game/Player/Gains.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

// `result` takes precedence over `getResult`. A reply with neither counts as given, and any number
// but 1 does not.
bool isGiven(const Json& reply) {
    return reply["result"].toInt(reply["getResult"].toInt(1)) == 1;
}

void sendClaim(Scope& owner, const RequestType& requestType, const List<Json::Entry>& values,
               const ClaimOptions& options) {
    // Models and popup both use this function, so that what is shown is what was added.
    const auto itemsIn = [options](const Json& reply) {
        return options.receivedItems ? options.receivedItems(reply) : options.items;
    };
    const auto updateModels = [=](const Json& reply) {
        if (!isGiven(reply)) return;
        applyGains(itemsIn(reply));
        if (options.updateModels) options.updateModels(reply);
    };
    const auto then = [=](const Json& reply) {
        if (!isGiven(reply)) {
            if (options.refetchAfterFailure) options.refetchAfterFailure();
            return;
        }
        if (options.onBeforeRewards) options.onBeforeRewards(reply);
        if (options.showRewardsOverride)
            options.showRewardsOverride(itemsIn(reply), options.rewardsTitle);
        else
            showRewards(itemsIn(reply), options.rewardsTitle);
    };
    const auto onFailure = [options](const RequestError& error) {
        // Returns before the refetch, since full bags do not mean that the gift is gone.
        if (error.fullBags.listSize() > 0) {
            // A popup about the full bags follows.
            if (options.showsErrorPopup) showToast(error.message);
            return;
        }
        if (options.showsErrorPopup) showRequestError(error);
        // The gift may have been claimed on another device.
        if (error.kind == RequestError::Rejected && options.refetchAfterFailure) options.refetchAfterFailure();
    };
    // A lost reply leads to the same refetch as a rejection, because the gift may have been
    // claimed.
    options.reportedFullBags.sendAndRetryAfterBagExtension(owner, requestType, values,
                                                           {.updateModels = updateModels,
                                                            .then = then,
                                                            .onFailure = onFailure,
                                                            .onLostReply = options.refetchAfterFailure,
                                                            .callerShowsErrors = options.showsErrorPopup});
}

}  // namespace

// Room is checked for `items` alone, as the reply is not known yet. `requestType` is captured by
// reference and has to outlive the wait.
void claimGift(Scope& owner, const RequestType& requestType, List<Json::Entry> values, ClaimOptions options) {
    options.reportedFullBags.resolveFullBagsThen(
        owner, options.items, [=, &owner, &requestType] { sendClaim(owner, requestType, values, options); });
}
