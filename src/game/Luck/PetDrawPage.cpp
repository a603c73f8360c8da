/*
 * Lets the player draw from one pool, once or ten times, and shows pets apart from the other
 * items. The page opens with the three best pets and hides prices and dates until `refetch` has
 * its reply. `confirmPetDraws` sends a draw; its reply changes the player's goods, then the count
 * of free draws and the prices, and at last reaches `showDrawnItems`. If the reply is lost, the
 * state is fetched again instead of being guessed.
 */
#include "game/Luck/PetDrawPage.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Activity/HubPages.h"
#include "game/Core/Broadcast.h"
#include "game/Player/Gains.h"
#include "net/requests/Activity.h"
#include "ui/CostView.h"
#include "ui/HelpPopup.h"
#include "ui/ItemCard.h"
#include "ui/Landscape.h"
#include "ui/PossibleRewardsPopup.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

constexpr int petPoolId = 100, drawsInSeries = 10;
// All players are told about pets of this quality or better.
constexpr int minAnnouncedQuality = 5;

// Rows of the pet kind with `isItem` 1 are treated as ordinary items. This decides who appears on
// the cards, who is announced and what goes into the popup.
bool isPet(const ItemStack& item) {
    return item.kind == ItemKind::Pet && item.row()["isItem"].toInt() != 1;
}
const HubPageRegistrar petDraw{HubPageId::PetDraw, {.build = pageBuilder<PetDrawPage>()}};

}  // namespace

PetDrawPage::PetDrawPage(Size size) : Page(size, "luck/pets"), draws_(*this) {
    onTap("reward_show", [this] { findOrOpen<PossibleRewardsPopup>(poolItems(petPoolId)); });
    onTap("helpBtn", [this] { findOrOpen<HelpPopup>({.topic = HelpTopic::PetDraw}); });
    ui.setText("oneBtn", tr("@drawOnce"));
    ui.setText("tenBtn", tr("@drawTen"));
    onTap("oneBtn", [this] { confirmPetDraws(1); });
    onTap("tenBtn", [this] { confirmPetDraws(drawsInSeries); });
    showLandscape(ui, "sceneSprite", "luck/pets");
    showBestPets();
    ui.setVisible("footRow", false);
    ui.setVisible("timeRow", false);
    refetch();
}

// Shows the three best pets that can be drawn.
void PetDrawPage::showBestPets() {
    List<ItemStack> pets = poolItems(petPoolId);
    std::erase_if(pets, [](const ItemStack& item) { return !isPet(item); });
    // The best come first, and the stable sort leaves equals in pool order. With fewer than three
    // pets, the loop ends early and the remaining cards are left as they are.
    std::ranges::stable_sort(pets, std::greater(), &ItemStack::quality);
    for (std::size_t i = 0; i < std::min<std::size_t>(3, pets.size()); ++i)
        ui.get<ItemCard>(fmt::format("card{}", i + 1)).showItem(pets[i]);
}

void PetDrawPage::refetch() {
    // This reply names the free draws `lastTimes`, whereas the reply to a draw names them
    // `lastFreeTimes`.
    fetchUntilSuccessful(*this, request::petDrawState, {}, [this](const Json& reply) {
        remainingFreeDraws_ = reply["lastTimes"].toInt();
        oneDrawCostGold_ = reply["goldCost1"].toInt();
        tenDrawsCostGold_ = reply["goldCost10"].toInt();
        const TimePoint endsAt(unixSecondsFrom(reply["endTime"]));
        ui.setVisible("timeRow", !endsAt.hasPassed());
        // After the end, the row stays hidden and no countdown is started, but the prices still
        // appear.
        if (!endsAt.hasPassed()) {
            ui.setText("datesLabel", tr("@ActivityTime1", dateRangeText(reply["startTime"], reply["endTime"])));
            endCountdown_.showCountdownAndReportEnd(ui["restLabel"], endsAt);
        }
        ui.setVisible("footRow", true);
        showPrices();
    });
}

void PetDrawPage::showPrices() {
    showDrawPrice(ui, "one", price(1));
    showDrawPrice(ui, "ten", price(drawsInSeries));
}

// Any count other than 1 gets the price for ten, so callers must pass 1 or 10. With 2 free draws
// left, one draw shows the free text and ten draws show their gold price.
DrawPrice PetDrawPage::price(int drawCountOneOrTen) const {
    return {
        .cost = {Item::fromItemTable(ItemCost::goldId), drawCountOneOrTen == 1 ? oneDrawCostGold_ : tenDrawsCostGold_},
        .textIfFreeNow =
            drawCountOneOrTen == 1 && remainingFreeDraws_ > 0 ? tr("@freeTries", remainingFreeDraws_) : ""};
}

void PetDrawPage::confirmPetDraws(int drawCountOneOrTen) {
    const auto updateModels = [](const Json& reply) { applyGains(itemStacksFrom(reply["list"])); };
    const auto then = [=, this](const Json& reply) {
        // The count has to be current before `showDrawnItems` calls `price(1)`. When the last free
        // draw is used up, the offer to draw again then shows gold and not a free draw.
        remainingFreeDraws_ = reply["lastFreeTimes"].toInt();
        showPrices();
        showDrawnItems(itemStacksFrom(reply["list"]), drawCountOneOrTen, reply["addLuckValue"].toInt());
    };
    draws_.confirmDraw(request::drawPet, {{"n", drawCountOneOrTen}},
                       {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }},
                       Requirement::none(), price(drawCountOneOrTen));
}

// Shows the drawn pets first and the other items after them.
void PetDrawPage::showDrawnItems(const List<ItemStack>& items, int drawCount, int gainedLuckyPoolPoints) {
    // The offer to draw again is made in the popup itself, so the earlier popup would otherwise
    // stay open beneath the new one.
    if (drawnPopup_) drawnPopup_->close();
    List<DrawnItem> pets;
    List<ItemStack> otherItems;
    for (const ItemStack& item : items) {
        if (!isPet(item)) {
            otherItems.push_back(item);
            continue;
        }
        pets.push_back({item});
        if (item.quality() >= minAnnouncedQuality)
            broadcast().announceLocally(Broadcast::PlayerSuccess::PetObtained, item);
    }
    // Zero or fewer points give an empty text, which also suppresses the toast below.
    const std::string gainedPointsText =
        gainedLuckyPoolPoints > 0 ? tr("@LuckyPlus") + std::to_string(gainedLuckyPoolPoints) : "";
    // Items alone need no popup for pets; the points, if there are some, are told in a toast.
    if (pets.empty()) {
        if (!gainedPointsText.empty()) showToast(gainedPointsText);
        return showRewards(otherItems);
    }
    DrawResultPopup::Options options{.items = pets, .message = gainedPointsText};
    // Only a single draw can be repeated from the popup; after ten, the player returns to the
    // page.
    if (drawCount == 1) options.nextDraws = {{tr("@drawAgain"), price(1), [this] { confirmPetDraws(1); }}};
    DrawResultPopup& popup = open<DrawResultPopup>(std::move(options));
    // The handler runs after this method has returned, so it holds its own copy of the items.
    popup.setCloseHandler([otherItems] { showRewards(otherItems); });
    drawnPopup_ = popup;
}
