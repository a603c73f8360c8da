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

constexpr int several = 10, topPool = 3;
constexpr int places = 5;
constexpr int noneLeft = 2111;
const HubPageRegistration fishing{HubPageId::Fishing, {.build = pageBuilder<FishingPage>()}};

}  // namespace

FishingPage::FishingPage(Size size) : Page(size, "luck/fishing"), draws_(*this) {
    showLandscape(ui, "sceneSprite", "luck/lake");
    ui.setVisible("all", false);
    ui.setText("oneBtn", tr("@castOnce"));
    ui.setText("tenBtn", tr("@castTen"));
    onTap("helpBtn", [this] { openOnce<HelpPopup>({.topic = HelpTopic::Fishing}); });
    onTap("oneBtn", [this] { cast(1); });
    onTap("tenBtn", [this] { cast(several); });
    for (int i = 0; i < places; ++i)
        onTap(fmt::format("reward_item_{}", i + 1), [this, i] {
            if (i < int(bestCatches_.size())) showItemInfo(bestCatches_[std::size_t(i)]);
        });
    refetch();
}

void FishingPage::refetch() {
    fetchWithRetries(*this, request::fishingState, {}, [this](const Json& reply) {
        castCostGold_ = reply["drawConsumeGoldNum"]["1"].toInt();
        period_.showCountdown(ui["timeCountDown"], TimePoint(unixSecondsFrom(reply["activityEndTime"])));
        loadBestCatches(reply["bestItem"]);
        showDrawPrice(ui, "one", price(1));
        showDrawPrice(ui, "ten", price(several));
        ui.setVisible("all", true);
    });
}

void FishingPage::loadBestCatches(const Json& records) {
    bestCatches_.clear();
    for (const Json& one : records) {
        const Item thing{.kind = ItemKind(one["type"].toInt()), .id = one["id"].toInt()};
        bestCatches_.push_back(
            {{thing, one["num"].toLong()}, one["residueNum"].toInt(), one["poolId"].toInt() == topPool});
    }
    showBestCatches();
}

void FishingPage::showBestCatches() {
    for (int i = 0; i < places; ++i) {
        const std::string name = fmt::format("reward_item_{}", i + 1);
        ui.setVisible(name, i < int(bestCatches_.size()));
        if (i >= int(bestCatches_.size())) continue;
        const BestCatch& best = bestCatches_[std::size_t(i)];
        ui.setIcon(name, best,
                   {.cornerText = fmt::format("{}/{}", best.remainingCount, best.count),
                    .isGrey = best.remainingCount == 0,
                    .hasGlow = best.isTop,
                    .showsName = true});
    }
}

DrawPrice FishingPage::price(int castCount) const {
    return {.cost = {Item::byId(ItemCost::goldId), (long long)castCostGold_ * castCount}};
}

void FishingPage::cast(int castCount) {
    const auto keep = [](const Json& reply) { addGains(itemStacksFrom(reply["rewardItem"])); };
    const auto failed = [this](const RequestError& refusal) {
        if (refusal.errorCode != noneLeft) return refetch();
        for (BestCatch& best : bestCatches_) best.remainingCount = 0;
        showBestCatches();
    };
    draws_.startDraw(
        request::castFishingRod, {{"t", castCount}},
        {.updateModels = keep,
         .then = [=, this](const Json& reply) { showCatch(reply, castCount); },
         .onFailure = failed,
         .onLostReply = [this] { refetch(); }},
        [this] { return period_.checkRunning(); }, price(castCount));
}

void FishingPage::showCatch(const Json& reply, int castCount) {
    loadBestCatches(reply["items"]);
    if (catchPopup_) catchPopup_->close();
    List<DrawnItem> caught;
    for (const ItemStack& thing : itemStacksFrom(reply["rewardItem"])) {
        const bool top = reply["poolId"][int(caught.size())].toInt() == topPool;
        if (top && thing.kind == ItemKind::Book) broadcast().announce(Broadcast::PlayerSuccess::BookObtained, thing);
        caught.push_back({thing});
    }
    DrawResultPopup::Options options{.items = caught, .backgroundPicture = "luck/lake"};
    options.nextDraws = {
        {tr(castCount == 1 ? "@castOnce" : "@castTen"), price(castCount), [=, this] { cast(castCount); }}};
    catchPopup_ = open<DrawResultPopup>(std::move(options));
}
