/*
 * Lets the player choose items on one of several tabs and sells them with one request. The choice
 * is kept as a list of IDs, while the items themselves are looked up in the list again whenever
 * they are needed. Taps and the choice by stars change the IDs, and refresh then updates the
 * checkboxes, the number and the total. What differs between the tabs, such as the request, the
 * rows and the handling of the reply, comes from SalePageOptions.
 */
#include "game/Owned/SellScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "game/Owned/Growth.h"
#include "ui/ChoiceByStarsPopup.h"
#include "ui/Toast.h"

namespace {

// Items that are in use or would be missed can only be chosen one by one.
bool isSpare(const SaleOrFoodItem& item, const List<InstanceId>& goneIds) {
    // An item that is not found among the owned items of its kind counts as spare, as there is no
    // entry that could be in use, locked or trained.
    const CheckedPointer<const OwnedItems> owned = player().ownedItems(item.kind);
    const CheckedPointer<const OwnedItem> ownedItem = owned ? owned->find(item.instanceOrItemId) : nullptr;
    return !ownedItem || (!isInUseOrLocked(*ownedItem) && !isTrainedOrNeededForFate(*ownedItem, goneIds));
}

}  // namespace

SellScene::SellScene(List<SalePageOptions> sales, int pageIndex)
    : BaseScene({.contentLayout = "public/sell", .bottomLayout = "public/sell_bar"}),
      sales_(std::move(sales)),
      pageIndex_(pageIndex) {
    List<std::string> titles;
    for (const SalePageOptions& sale : sales_) titles.push_back(sale.tabTitle);
    showTitledTabs(ui, titles);
    setUpTabs(
        {"tab1", "tab2", "tab3", "tab4"}, [this](int tabIndex) { resetToPage(tabIndex); }, pageIndex);
    onTap("returnBtn", [this] { goBack(); }, {.soundName = sfx::close});
    onTap("sellStarBtn", [this] { openChoiceByStars(); });
    onTap("confirSellBtn", [this] { sellChosenItems(); });
    resetToPage(pageIndex);
}

std::unique_ptr<BaseScene> SellScene::makeResizedCopy() const {
    auto scene = std::make_unique<SellScene>(sales_, pageIndex_);
    // The constructor ends in resetToPage, which clears the choice. The IDs can therefore only be
    // copied afterwards, and the second refresh is needed to show them.
    scene->chosenInstanceOrItemIds_ = chosenInstanceOrItemIds_;
    scene->refresh();
    return scene;
}

void SellScene::resetToPage(int pageIndex) {
    pageIndex_ = pageIndex;
    // The IDs belong to the page that is being left, and a sale uses the request of the current
    // page, so they must not be carried over.
    chosenInstanceOrItemIds_.clear();
    ui.setVisible("sellStarBtn", currentSale().canChooseByStars);
    RowList<SaleOrFoodItem>::Options options{
        .records = currentSale().sellableItems,
        .layout = currentSale().rowLayout,
        .fillRow =
            [this](Ui& row, const SaleOrFoodItem& item) {
                const bool isChosen = std::ranges::count(chosenInstanceOrItemIds_, item.instanceOrItemId) > 0;
                currentSale().fillRow(row, item);
                row.setPicture("checkSprite", isChosen ? "checkbox/on" : "checkbox/off");
            },
        .onRowTap = [this](const SaleOrFoodItem& item) { toggleItem(item); },
        .emptyText = tr("@NothingToSell")};
    // Only pages that provide details react to a tap on the icon in a special way.
    if (currentSale().showDetails) options.onPartTap.emplace_back("iconSprite", currentSale().showDetails);
    list_.attachTo(ui["listView"], std::move(options));
    refresh();
}

void SellScene::toggleItem(const SaleOrFoodItem& item) {
    // std::erase returns how many entries it removed, so zero means that the item was not chosen
    // yet and has to be added.
    if (!std::erase(chosenInstanceOrItemIds_, item.instanceOrItemId))
        chosenInstanceOrItemIds_.push_back(item.instanceOrItemId);
    refresh();
}

void SellScene::openChoiceByStars() {
    open<ChoiceByStarsPopup>({.onChosen = [this](const std::set<int>& stars) {
        // Earlier choices are kept and not added twice. Each item that is added counts as gone
        // when isSpare checks the next one, so of several items that are needed for fate, the
        // outcome can depend on the order of the list.
        for (const SaleOrFoodItem& item : list_.records())
            if (stars.contains(item.quality()) &&
                !std::ranges::count(chosenInstanceOrItemIds_, item.instanceOrItemId) &&
                isSpare(item, chosenInstanceOrItemIds_))
                chosenInstanceOrItemIds_.push_back(item.instanceOrItemId);
        refresh();
    }});
}

// Items that no longer exist are left out.
List<SaleOrFoodItem> SellScene::chosenItems() const {
    List<SaleOrFoodItem> items;
    // The outer loop runs over the IDs so that the items come out in the order in which they were
    // chosen. IDs without a match stay in chosenInstanceOrItemIds_ but are neither counted nor
    // sold.
    for (const InstanceId& instanceId : chosenInstanceOrItemIds_)
        for (const SaleOrFoodItem& item : list_.records())
            if (item.instanceOrItemId == instanceId) items.push_back(item);
    return items;
}

void SellScene::refresh() {
    // The list comes first because chosenItems reads its records, and the number and the total
    // have to match the rows on screen.
    list_.refresh();
    long long total = 0;
    // An entry is valued as a whole stack: 3 pieces at 200 silver each add 600.
    for (const SaleOrFoodItem& item : chosenItems()) total += item.count * item.unitSilverOrExperience;
    ui.setText("selectedLabel", std::to_string(chosenItems().size()));
    ui.setText("costMaxLabel", abbreviateAboveFiveDigits(total));
}

void SellScene::sellChosenItems() {
    // The same snapshot supplies the IDs for the request and the items that removeSold takes away
    // later, so both agree even if the choice changes in between.
    const List<SaleOrFoodItem> items = chosenItems();
    if (items.empty()) return showToast(currentSale().noneChosenToast);
    List<InstanceId> instanceIds;
    for (const SaleOrFoodItem& item : items) instanceIds.push_back(item.instanceOrItemId);
    const auto updateModels = [items, removeSold = currentSale().removeSold](const Json&) { removeSold(items); };
    const auto then = [this, silverGained = currentSale().silverGained](const Json& reply) {
        showToast(tr("@GetSilverCoin", silverGained(reply)));
        refresh();
    };
    // The request is sent only from this callback. The kind of the first item stands for all of
    // them, and front() is valid because an empty choice has returned above.
    confirmLoss(*this, items.front().kind, instanceIds, [=, this] {
        send(currentSale().requestType, {{currentSale().idsKey, instanceIds}},
             {.updateModels = updateModels,
              .then = then,
              .onLostReply = [this, refetchItems = currentSale().refetchAfterLostReply] {
                  refetchItems(*this, [this] { refresh(); });
              }});
    });
}
