/*
 * Loads the fishing state from the server, shows the price, the end time and up to five prizes,
 * and runs casts in a loop. A fetch fills the members first and then reveals the page. A cast
 * passes through confirmCasts to draws_, whose reply replaces the prize list and opens a popup
 * with the catch. The popup's button calls confirmCasts again with the same number of casts. A
 * lost reply, or a refusal other than the one for no catches left, leads back to refetch.
 */
#include "game/Luck/FishingPage.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Broadcast.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemIcon.h"
#include "ui/ItemInfo.h"
#include "ui/Landscape.h"

namespace {

constexpr int castsInSeries = 10, topPoolId = 3;
constexpr int shownPrizeCount = 5;
constexpr int noCatchesLeftError = 2111;
const HubPageRegistrar fishing{HubPageId::Fishing, {.build = pageBuilder<FishingPage>()}};

}  // namespace

FishingPage::FishingPage(Size size) : Page(size, "luck/fishing"), draws_(*this) {
    showLandscape(ui, "sceneSprite", "luck/lake");
    // The content stays hidden until the first reply, since until then the price is 0 and there
    // are no prizes to show.
    ui.setVisible("all", false);
    ui.setText("oneBtn", tr("@castOnce"));
    ui.setText("tenBtn", tr("@castTen"));
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::Fishing}); });
    onTap("oneBtn", [this] { confirmCasts(1); });
    onTap("tenBtn", [this] { confirmCasts(castsInSeries); });
    for (int i = 0; i < shownPrizeCount; ++i)
        onTap(fmt::format("reward_item_{}", i + 1), [this, i] {
            // The handlers are set once for all five slots, while the list may be shorter, so the
            // index is checked at the time of the tap.
            if (i < int(bestPrizes_.size())) showItemInfo(bestPrizes_[std::size_t(i)]);
        });
    refetch();
}

void FishingPage::refetch() {
    fetchUntilSuccessful(*this, request::fishingState, {}, [this](const Json& reply) {
        costGoldPerCast_ = reply["drawConsumeGoldNum"]["1"].toInt();
        endCountdown_.showCountdownAndReportEnd(ui["timeCountDown"],
                                                TimePoint(unixSecondsFrom(reply["activityEndTime"])));
        loadAndShowBestPrizes(reply["bestItem"]);
        showDrawPrice(ui, "one", price(1));
        showDrawPrice(ui, "ten", price(castsInSeries));
        ui.setVisible("all", true);
    });
}

void FishingPage::loadAndShowBestPrizes(const Json& records) {
    bestPrizes_.clear();
    for (const Json& record : records) {
        const Item item{.kind = ItemKind(record["type"].toInt()), .id = record["id"].toInt()};
        // The inner braces fill the ItemStack base, and the two values after them are the number
        // left and whether the prize is from the top pool.
        bestPrizes_.push_back(
            {{item, record["num"].toLong()}, record["residueNum"].toInt(), record["poolId"].toInt() == topPoolId});
    }
    showBestPrizes();
}

void FishingPage::showBestPrizes() {
    for (int i = 0; i < shownPrizeCount; ++i) {
        const std::string name = fmt::format("reward_item_{}", i + 1);
        ui.setVisible(name, i < int(bestPrizes_.size()));
        if (i >= int(bestPrizes_.size())) continue;
        const BestPrize& bestPrize = bestPrizes_[std::size_t(i)];
        // With residueNum 2 and num 5 the slot reads "2/5". At 0 left the icon turns grey but
        // stays in place.
        ui.setIcon(name, bestPrize,
                   {.countTextOverride = fmt::format("{}/{}", bestPrize.remainingForAllPlayers, bestPrize.count),
                    .isGrey = bestPrize.remainingForAllPlayers == 0,
                    .hasGlow = bestPrize.isFromTopPool,
                    .showsName = true});
    }
}

DrawPrice FishingPage::price(int castCount) const {
    // The cast to long long comes before the multiplication, so the product is not formed in int.
    // At 300 gold a cast, ten casts cost 3000, with no discount.
    return {.cost = {Item::fromItemTable(ItemCost::goldId), (long long)costGoldPerCast_ * castCount}};
}

void FishingPage::confirmCasts(int castCount) {
    // This captures nothing of the page, so booking the gains does not depend on the page's
    // members.
    const auto updateModels = [](const Json& reply) { applyGains(itemStacksFrom(reply["rewardItem"])); };
    const auto then = [=, this](const Json& reply) {
        loadAndShowBestPrizes(reply["items"]);
        openCatchPopup(reply, castCount);
    };
    const auto onFailure = [this](const RequestError& refusal) {
        if (refusal.errorCode != noCatchesLeftError) return refetch();
        // This refusal already says what is left, so the counts are set to 0 here and redrawn
        // without another request.
        for (BestPrize& bestPrize : bestPrizes_) bestPrize.remainingForAllPlayers = 0;
        showBestPrizes();
    };
    draws_.confirmDraw(
        request::castFishingRod, {{"t", castCount}},
        {.updateModels = updateModels, .then = then, .onFailure = onFailure, .onLostReply = [this] { refetch(); }},
        [this] { return endCountdown_.checkRunning(); }, price(castCount));
}

void FishingPage::openCatchPopup(const Json& reply, int castCount) {
    // A repeated cast starts from the open popup, so the old one is closed before its successor
    // opens and they do not pile up.
    if (catchPopup_) catchPopup_->close();
    List<DrawnItem> caught;
    for (const ItemStack& item : itemStacksFrom(reply["rewardItem"])) {
        // poolId runs parallel to rewardItem. The item is added to caught at the end of the pass,
        // so the size of caught is the index of the current item.
        const bool isTop = reply["poolId"][int(caught.size())].toInt() == topPoolId;
        if (isTop && item.kind == ItemKind::Book)
            broadcast().announceLocally(Broadcast::PlayerSuccess::BookObtained, item);
        caught.push_back({item});
    }
    DrawResultPopup::Options options{.items = caught, .backgroundPicture = "luck/lake"};
    options.nextDraws = {
        {tr(castCount == 1 ? "@castOnce" : "@castTen"), price(castCount), [=, this] { confirmCasts(castCount); }}};
    catchPopup_ = open<DrawResultPopup>(std::move(options));
}
