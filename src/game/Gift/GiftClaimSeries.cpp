/*
 * Chains single claims into a series by replacing the way rewards are shown. The first reward
 * opens a popup if other gifts remain; after the player agrees there, each successful claim adds
 * its rewards and starts the next.
 */
#include "game/Gift/GiftClaimSeries.h"

#include "data/Texts.h"
#include "engine/Node.h"
#include "ui/Popup.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"

// Shows the rewards of all gifts that were claimed in the series so far.
class CollectedRewardsPopup : public Popup {
public:
    struct Options {
        std::string title;
        std::function<void()> onClaimOthers;
    };

    explicit CollectedRewardsPopup(const Options& options)
        : Popup({.layout = "gift/collected",
                 .panelSize = {560, popupSizeForHeight(wantedHeight).height},
                 .hasGlow = true}) {
        if (!options.title.empty()) ui.setText("titleLabel", options.title);
        onTap("confirmBtn", [this] { close(); });
        onTap("othersBtn", options.onClaimOthers);
        for (const char* key : {"lingqu_confirm", "lingqu_close_btn"}) nameForGuide(key, "confirmBtn");
    }

    void addRewards(const List<ItemStack>& items) {
        // Merging lets equal items from several gifts share one entry.
        rewards_.insert(rewards_.end(), items.begin(), items.end());
        rewards_ = mergedStacks(rewards_);
        ui.get<RewardsView>("rewards").setRewards(rewards_);
    }

    void setOtherCount(std::size_t otherCount) {
        ui.setVisible("othersBtn", otherCount > 0);
        ui.setText("othersBtn", tr("@TakeOthers", otherCount));
    }

private:
    // The popup has space for two lines of items.
    static constexpr float wantedHeight = 440;

    List<ItemStack> rewards_;
};

void GiftClaimSeries::configure(Node& list, Callbacks callbacks) {
    list_ = list;
    callbacks_ = std::move(callbacks);
}

void GiftClaimSeries::prepareClaim(ClaimOptions& options, int giftId) {
    // Without a popup no series is running, so gifts tried earlier may be offered again.
    if (!popup_) triedIds_.clear();
    // The id is recorded before the outcome is known. A gift whose claim fails is thus not tried
    // again and again.
    triedIds_.insert(giftId);
    options.showRewardsOverride = [this](const List<ItemStack>& items, const std::string& title) {
        openOrContinueSeries(items, title);
    };
}

List<int> GiftClaimSeries::untriedIdsWithoutChoice() const {
    List<int> ids = callbacks_.idsClaimableWithoutChoice();
    std::erase_if(ids, [this](int giftId) { return triedIds_.contains(giftId); });
    return ids;
}

void GiftClaimSeries::openOrContinueSeries(const List<ItemStack>& items, const std::string& title) {
    const bool isFirst = !popup_;
    if (isFirst && untriedIdsWithoutChoice().empty()) return showRewards(items, title);
    if (isFirst) {
        // The popup may still be open when the list is gone; the button then does nothing.
        const auto claimOthers = [this, list = list_] {
            if (list) claimNextGift();
        };
        popup_ = openPopup<CollectedRewardsPopup>({title, claimOthers});
    }
    popup_->addRewards(items);
    // With gifts 1, 2 and 3, claiming 1 opens the popup, which offers two others and waits. After
    // the tap, the rewards of 2 lead here again and start 3. A claim without success does not get
    // here, so the series pauses.
    if (isFirst)
        popup_->setOtherCount(untriedIdsWithoutChoice().size());
    else
        claimNextGift();
}

// Needs an open popup. The count still includes the gift about to be claimed.
void GiftClaimSeries::claimNextGift() {
    const List<int> remainingIds = untriedIdsWithoutChoice();
    popup_->setOtherCount(remainingIds.size());
    if (!remainingIds.empty()) callbacks_.claimGift(remainingIds.front());
}
