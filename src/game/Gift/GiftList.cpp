/*
 * Shows gifts as rows and keeps their state in `gifts_`, which the rows are filled from. A tap on
 * a row and the claim series both end in `claim()`, which prepares the options and leaves the
 * sending to the owner's callback. Success marks the gift as claimed and refreshes the rows.
 */
#include "game/Gift/GiftList.h"

#include "data/Texts.h"
#include "ui/RewardsView.h"

namespace {

void fillRow(Ui& row, const Gift& gift) {
    row.setText("titleLabel", gift.title);
    row.setText("noteLabel", gift.note);
    // A goal of 0 means that there is no progress to show.
    row.setText("progressLabel", gift.goal > 0 ? fmt::format("({}/{})", gift.progress, gift.goal) : "",
                paletteColor(gift.progress >= gift.goal ? "good" : "bad"));
    row.get<RewardsView>("rewards").setRewards(gift.items, gift.isHighlighted);
    row.setVisible("giftRow", !gift.items.empty());
    const bool hasLink = gift.state == Gift::NotReached && gift.link;
    const bool hasNotReachedMark = gift.state == Gift::NotReached && !gift.link && gift.showsNotReachedMark;
    // A gift that is not reached shows its link, or else the mark if wanted, or else this button
    // in its disabled state. A claimed gift shows only its tag.
    row.setVisible("rewardBtn", gift.state != Gift::Claimed && !hasLink && !hasNotReachedMark);
    row.setEnabled("rewardBtn", gift.state == Gift::Claimable);
    row.setVisible("goBtn", hasLink);
    if (hasLink) row.setText("goBtn", tr(gift.link->titleKey));
    row.setVisible("missedMark", hasNotReachedMark);
    row.setVisible("tag_has_get", gift.state == Gift::Claimed);
}

}  // namespace

void GiftList::attachTo(Node& list, Callbacks callbacks) {
    callbacks_ = std::move(callbacks);
    listView_ = dynamic_cast<ListView*>(&list);
    // Gifts with a choice of items are left out, because the player has to decide on each of them.
    const auto idsClaimableWithoutChoice = [this] {
        List<int> ids;
        for (const Gift& gift : gifts_)
            if (gift.state == Gift::Claimable && !gift.isItemChoice) ids.push_back(gift.giftId);
        return ids;
    };
    // The id has to be in `gifts_`. The series fulfils this by passing one that it has just read
    // from there.
    const auto claimById = [this](int giftId) {
        // This is a copy, since a reply may replace the list meanwhile.
        const Gift gift = *std::ranges::find(gifts_, giftId, &Gift::giftId);
        claim(gift);
    };
    claimSeries_.configure(list, {.idsClaimableWithoutChoice = idsClaimableWithoutChoice, .claimGift = claimById});
    rowList_.attachTo(list, {.records = [this] { return gifts_; },
                             .layout = "gift/row",
                             .fillRow = fillRow,
                             .onPartTap = {{"rewardBtn", [this](const Gift& gift) { claim(gift); }},
                                           {"goBtn", [](const Gift& gift) { gift.link->open(); }}}});
}

void GiftList::setGifts(List<Gift> gifts) {
    gifts_ = std::move(gifts);
    rowList_.refresh();
    // The text would be wrong before the first reply.
    if (listView_) listView_->setEmptyText(tr("@NoGifts"));
}

void GiftList::claim(const Gift& gift) {
    // Looks the gift up by its id, since the list may have been replaced before the reply. This
    // runs before the rewards are shown, so the series no longer counts this gift as claimable.
    const auto markClaimed = [this, giftId = gift.giftId](const Json&) {
        for (Gift& other : gifts_)
            if (other.giftId == giftId) other.state = Gift::Claimed;
        rowList_.refresh();
    };
    ClaimOptions options{
        .items = gift.items, .onBeforeRewards = markClaimed, .refetchAfterFailure = callbacks_.refetch};
    // A gift with a choice stays outside the series and keeps the usual rewards popup.
    if (!gift.isItemChoice) claimSeries_.prepareClaim(options, gift.giftId);
    callbacks_.sendClaim(gift, std::move(options));
}

void GiftList::scrollToGift(int giftIndex) {
    // Jumps to the last row first, so that the wanted row is approached from below whatever the
    // position was before.
    if (!gifts_.empty()) rowList_.scrollToRow(int(gifts_.size()) - 1, ScrollMotion::Instant);
    rowList_.scrollToRow(giftIndex, ScrollMotion::Instant);
}

// The result 0 can also mean that nothing is claimable or that the list is empty.
int GiftList::firstClaimableIndexOrZero() const {
    const auto first = std::ranges::find(gifts_, Gift::Claimable, &Gift::state);
    return first == gifts_.end() ? 0 : int(first - gifts_.begin());
}

int GiftList::claimableCount() const {
    return int(std::ranges::count(gifts_, Gift::Claimable, &Gift::state));
}

bool isRareHeroBookOrPet(const ItemStack& item) {
    // The limit is inclusive: a pet of quality 5 counts, one of quality 4 does not.
    constexpr int minQuality = 5;
    return (item.kind == ItemKind::Hero || item.kind == ItemKind::Book || item.kind == ItemKind::Pet) &&
           item.quality() >= minQuality;
}
