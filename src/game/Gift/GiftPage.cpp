/*
 * Ties a gift list to a status request and a claim request, while subclasses turn the reply into
 * gifts through loadGifts. Replies pass through loadAndShow into the list, and claims travel from
 * the list through claim to claimGift. A countdown in the header calls the same refetch as the
 * list does when it runs out.
 */
#include "game/Gift/GiftPage.h"

#include "data/Texts.h"

namespace {
constexpr double appearSeconds = 0.15;
}

GiftPage::GiftPage(Size size, const Requests& requests) : Page(size, "gift/page"), requests_(requests) {
    // With both texts empty and no end time, the whole header starts hidden.
    showHeader("", "");
    giftList_.attachTo(ui["listView"], {.sendClaim = [this](const Gift& gift,
                                                            ClaimOptions options) { claim(gift, std::move(options)); },
                                        .refetch = [this] { refetch(); }});
}

void GiftPage::refetch() {
    fetchUntilSuccessful(*this, requests_.statusRequest, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void GiftPage::loadAndShow(const Json& reply) {
    giftList_.setGifts(loadGifts(reply));
    // Replies after the first one stop here, so they neither scroll nor fade.
    if (std::exchange(wasListEverShown_, true)) return;
    giftList_.scrollToGift(giftList_.firstClaimableIndexOrZero());
    if (!isInActiveScene()) return;
    // The page was visible without a list until the reply arrived.
    ui["listView"].setOpacity(0);
    runAction(ui["listView"], fadeTo(appearSeconds, 255));
}

void GiftPage::claim(const Gift& gift, ClaimOptions options) {
    claimGift(*this, requests_.claimRequest, {{requests_.giftIdKey, gift.giftId}}, std::move(options));
}

void GiftPage::showHeader(const std::string& description, const std::string& periodText,
                          std::optional<TimePoint> endsAt) {
    ui.setText("infoLabel", description);
    ui.setText("periodLabel", periodText);
    ui.setVisible("restRow", endsAt.has_value());
    ui.setVisible("headNode", !description.empty() || !periodText.empty() || endsAt);
    if (!endsAt) return;
    // Starting no countdown for a past end keeps a reply with an old end from triggering another
    // refetch.
    if (endsAt->hasPassed()) return ui.setText("restLabel", tr("@ActivityOver"));
    startCountdown(ui["restLabel"], *endsAt, [this] { refetch(); }, {.timeFormat = DurationFormat::ShortUnits});
}
