/*
 * Offers the gift for online time, with a button that stays disabled until the countdown ends. The
 * state reply supplies the items and the full-bags report, while the due time comes from the
 * player model. The registered builder therefore fills the model before it creates the popup.
 * Claiming closes the popup on success and also after a failure that needs a refetch.
 */
#include "game/Gift/OnlineGiftPopup.h"

#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/Countdown.h"
#include "ui/RewardsView.h"

OnlineGiftPopup::OnlineGiftPopup(const Json& reply)
    : Popup({.layout = "gift/online"}), items_(itemStacksFrom(reply["5"])) {
    fullBags_.load(reply["6"], reply["2"]);
    ui.get<RewardsView>("rewards").setRewards(items_);
    onTap("getRewardBtn", [this] { claimAndClose(); });
    startClaimCountdown();
}

void OnlineGiftPopup::startClaimCountdown() {
    const bool isClaimable = player().nextOnlineGiftAt().hasPassed();
    ui.setEnabled("getRewardBtn", isClaimable);
    startCountdown(ui["time_label"], player().nextOnlineGiftAt(), [this] { ui.setEnabled("getRewardBtn"); });
}

void OnlineGiftPopup::claimAndClose() {
    const auto updateModels = [](const Json& reply) {
        // Rebuilds the shape of a state reply, since the claim's reply has under "2" what
        // loadOnlineGift is given under "4".
        player().loadOnlineGift(Json::object({{"3", reply["3"]}, {"4", reply["2"]}}));
    };
    const auto refetchAndClose = [this] {
        // This captures nothing, because the popup is already closing when the reply arrives.
        send(request::onlineGiftState, {}, {.updateModels = [](const Json& reply) { player().loadOnlineGift(reply); }});
        close();
    };
    claimGift(*this, request::claimOnlineGift, {},
              {.items = items_,
               .updateModels = updateModels,
               .onBeforeRewards = [this](const Json&) { close(); },
               .refetchAfterFailure = refetchAndClose,
               .showsErrorPopup = true,
               .reportedFullBags = fullBags_});
}

void registerOnlineGift(Navigator& navigator) {
    const auto build = [](const Json&, const List<Json>& replies) -> std::unique_ptr<Popup> {
        // This also runs when no popup follows, so the model still learns the latest state.
        player().loadOnlineGift(replies[0]);
        // There are no more gifts.
        if (!replies[0]["4"].toBool()) return nullptr;
        return std::make_unique<OnlineGiftPopup>(replies[0]);
    };
    const auto fetch = [](const Json&) { return List<Request>{{request::onlineGiftState}}; };
    navigator.add(PopupId::OnlineGift, {.requests = fetch, .build = build});
}
