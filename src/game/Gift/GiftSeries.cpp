/*
 * Chains the claims of several gifts so that their rewards add up in one popup. join redirects a
 * claim's rewards to show, which opens the popup if other gifts are waiting. The popup's button
 * calls claimNext, and from then on each show claims the next gift until others is empty. open
 * must come first, because others asks its options for the waiting gifts.
 */
#include "game/Gift/GiftSeries.h"

#include "data/Texts.h"
#include "engine/Node.h"
#include "ui/Popup.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"

class CollectedRewards : public Popup {
public:
    struct Options {
        std::string title;
        std::function<void()> claimOthers;
    };

    explicit CollectedRewards(const Options& options)
        : Popup({.layout = "gift/collected", .size = {560, popupSize(wantedHeight).height}, .shines = true}) {
        if (!options.title.empty()) ui.text("titleLabel", options.title);
        onTap("confirmBtn", [this] { close(); });
        onTap("othersBtn", options.claimOthers);
        for (const char* key : {"lingqu_confirm", "lingqu_close_btn"}) guide(key, "confirmBtn");
    }

    void add(const List<Reward>& things) {
        things_.insert(things_.end(), things.begin(), things.end());
        things_ = summed(things_);
        ui.get<RewardView>("rewards").set(things_);
    }

    void offer(std::size_t others) {
        ui.show("othersBtn", others > 0);
        ui.text("othersBtn", tr("@TakeOthers", others));
    }

private:
    static constexpr float wantedHeight = 440;  // two lines of things

    List<Reward> things_;
};

void GiftSeries::open(Node& list, Options options) {
    list_ = list;
    options_ = std::move(options);
}

void GiftSeries::join(Claim& how, int gift) {
    // Without an open popup a new series begins, and the ids of the last one are dropped.
    if (!popup_) claimed_.clear();
    // The id is noted before the outcome is known, so a failed claim is not repeated within the
    // series.
    claimed_.insert(gift);
    how.present = [this](const List<Reward>& things, const std::string& title) { show(things, title); };
}

List<int> GiftSeries::others() const {
    List<int> all = options_.waiting();
    std::erase_if(all, [this](int gift) { return claimed_.contains(gift); });
    return all;
}

void GiftSeries::show(const List<Reward>& things, const std::string& title) {
    const bool isFirst = !popup_;
    if (isFirst && others().empty()) return showRewards(things, title);
    if (isFirst) {
        const auto claimOthers = [this, list = list_] {
            // The popup can outlive the list, so the weak reference is checked before this object
            // is used.
            if (list) claimNext();
        };
        popup_ = openPopup<CollectedRewards>({title, claimOthers});
    }
    popup_->add(things);
    // With gifts 1, 2 and 3, gift 1 offers two others; after the tap, 2 and 3 follow by
    // themselves.
    isFirst ? popup_->offer(others().size()) : claimNext();
}

void GiftSeries::claimNext() {
    const List<int> left = others();
    popup_->offer(left.size());
    if (!left.empty()) options_.claim(left.front());
}
