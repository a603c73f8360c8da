/*
 * Carries out the steps around the growth of an item: check the conditions, ask before something
 * is lost, send, and write the reply into the models. The functions that ask take the remaining
 * work as a callback, which is dropped when a check fails or the player declines. Questions about
 * losses are built only after the lists were brought up to date, so they describe what the player
 * owns now. `applyGrowth` finishes a step and tells open pages about it by a notice.
 */
#include "game/Owned/Growth.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "data/TrainingProgress.h"
#include "net/Refetch.h"
#include "ui/ItemIcon.h"
#include "ui/QuestionPopup.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr std::size_t maxNamedItems = 6;

// A manual shows its floor, which counts as 1 if the record has none. Others show their rank only
// above 0, so rank 3 gives "+3" between name and level.
std::string nameWithLevel(const OwnedItem& item) {
    const bool isManual = item.kind == ItemKind::Manual;
    const std::string progressText = isManual        ? " " + tr("@CheatsCeng", item.record["floor"].toInt(1))
                                     : item.rank > 0 ? fmt::format("+{}", item.rank)
                                                     : "";
    return fmt::format("{}{} {}", item.name(), progressText, levelText(item.level));
}

}  // namespace

bool checkConditions(const List<Condition>& conditions) {
    const auto unmetCondition = std::ranges::find(conditions, false, &Condition::isMet);
    if (unmetCondition != conditions.end()) showToast(unmetCondition->unmetMessage);
    return unmetCondition == conditions.end();
}

void confirmLargeCostAndSend(Scope& owner, const List<Condition>& conditions, const RequestType& requestType,
                             List<Json::Entry> values, ReplyHandlers handlers) {
    if (!checkConditions(conditions)) return;
    // Only the first positive gold price is confirmed. Without one, an empty price goes into the
    // same call.
    const auto goldCondition = std::ranges::find_if(conditions, [](const Condition& condition) {
        return condition.requiredPrice.currency == Currency::Gold && condition.requiredPrice.totalForNext() > 0;
    });
    // `requestType` is captured by reference and must outlive the question; values and handlers
    // are copied.
    const auto sendStep = [=, &owner, &requestType] { send(owner, requestType, values, handlers); };
    confirmLargeSpending(owner, goldCondition == conditions.end() ? Price() : goldCondition->requiredPrice, sendStep);
}

void bringUpToDate(Scope& owner, const List<ItemKind>& kinds, std::function<void()> then) {
    if (isChangingRequestPending()) return showToast(tr("@stillWaiting"));
    refetch(owner, outdatedListRequests(kinds), [=, then = std::move(then)] {
        // Asks again rather than relying on the replies, as a list may still be outdated after a
        // failure.
        if (outdatedListRequests(kinds).empty()) then();
    });
}

void confirmLoss(Scope& owner, ItemKind kind, const List<InstanceId>& instanceIds, std::function<void()> then) {
    bringUpToDate(owner, {kind}, [=, &owner, then = std::move(then)] {
        List<OwnedItem> lostItems;
        if (const CheckedPointer<const OwnedItems> owned = player().ownedItems(kind))
            for (const InstanceId& instanceId : instanceIds)
                // The item may be gone if another reply came first.
                if (const CheckedPointer<const OwnedItem> item = owned->find(instanceId)) lostItems.push_back(*item);
        confirmLoss(owner, lossQuestionIfAny(lostItems), then);
    });
}

void confirmLoss(Scope& owner, const std::string& lossText, std::function<void()> then) {
    if (lossText.empty()) return then();
    openPopup<QuestionPopup>({.text = lossText, .onConfirmed = owner.onlyWhileAlive(std::move(then))});
}

void confirmUsingUp(Scope& owner, const List<ItemCost>& costs, const InstanceId& growingInstanceId,
                    std::function<void()> then) {
    List<ItemKind> kinds;
    for (const ItemCost& cost : costs)
        if (player().ownedItems(cost.kind)) kinds.push_back(cost.kind);
    bringUpToDate(owner, kinds, [=, &owner, then = std::move(then)] {
        List<OwnedItem> lostItems;
        for (const ItemCost& cost : costs) {
            const CheckedPointer<const OwnedItems> owned = player().ownedItems(cost.kind);
            if (!owned) continue;
            // Takes the least trained copies up to the needed count. If three are needed and only
            // two plain ones exist, the third is a trained one, which leads to the question.
            List<OwnedItem> usedItems = expendableCopiesLeastTrainedFirst(cost, owned->all(), growingInstanceId);
            if ((long long)usedItems.size() > cost.neededCount) usedItems.resize(std::size_t(cost.neededCount));
            lostItems.insert(lostItems.end(), usedItems.begin(), usedItems.end());
        }
        confirmLoss(owner, lossQuestionIfAny(lostItems), then);
    });
}

// Calls itself every half second until nothing is pending; if nothing is, `then` runs before this
// returns.
void runAfterChangingRequests(Scope& owner, std::function<void()> then) {
    constexpr double retrySeconds = 0.5;
    if (!isChangingRequestPending()) return then();
    owner.runAfter(retrySeconds, [=, &owner, then = std::move(then)] { runAfterChangingRequests(owner, then); },
                   {.usesRealTime = true});
}

List<OwnedItem> heroesEndingFates(const List<OwnedItem>& items) {
    List<OwnedItem> result;
    List<InstanceId> earlierIds;
    for (const OwnedItem& item : items) {
        // Each item is tested against those before it, as if they were already gone, so the order
        // of the items can change the result.
        if (isHeroNeededForActiveFate(item, earlierIds)) result.push_back(item);
        earlierIds.push_back(item.instanceId);
    }
    return result;
}

// An item that is both trained and part of a fate is named in both lines.
std::string lossQuestionIfAny(const List<OwnedItem>& items) {
    List<OwnedItem> trained;
    std::ranges::copy_if(items, std::back_inserter(trained), hasLevelUpsOrOtherTraining);
    List<std::string> losses;
    if (!trained.empty()) losses.push_back(tr("@GivesUpTrained", namesOfMostTrained(std::move(trained))));
    if (List<OwnedItem> fated = heroesEndingFates(items); !fated.empty())
        losses.push_back(tr("@GivesUpFated", namesOfMostTrained(std::move(fated))));
    return losses.empty() ? "" : fmt::format("{}，{}", fmt::join(losses, "\n"), tr("@GoOnAnyway"));
}

// Up to six names appear; eight items give six names and "…". Items trained equally keep their
// order.
std::string namesOfMostTrained(List<OwnedItem> items) {
    std::ranges::stable_sort(items, std::greater(), trainingProgressOf);
    List<std::string> names;
    for (const OwnedItem& item : items)
        if (names.size() < maxNamedItems) names.push_back(nameWithLevel(item));
    return fmt::format("{}{}", fmt::join(names, "、"), items.size() > maxNamedItems ? "…" : "");
}

void applyGrowth(ItemKind kind, const InstanceId& instanceId, List<Json::Entry> changedFields) {
    // If one of three fields is null, the other two are written and the list is marked for
    // fetching, so a known value is not overwritten with null.
    const bool isComplete =
        std::erase_if(changedFields, [](const Json::Entry& field) { return field.value.isNull(); }) == 0;
    changedFields.push_back({"_id", instanceId});
    OwnedItems& owned = *player().ownedItems(kind);
    owned.addOrUpdate(Json::object(changedFields));
    if (!isComplete) player().markItemsOutdated(kind);
    const CheckedPointer<const OwnedItem> item = owned.find(instanceId);
    if (item && (item->lineUpSlotNumber > 0 || item->record["supportPos"].toInt() > 0))
        player().markLineUpAndStatsOutdated();
    // Comes last, because pages redraw from the models when they get it.
    postNotice(growthNotice);
}

void showFoodIcons(Ui& ui, const List<Item>& foods) {
    for (std::size_t i = 0; i < maxFoodCount; ++i) {
        const std::string iconName = fmt::format("foodIcon{}", i + 1);
        ui.setVisible(iconName, i < foods.size());
        if (i < foods.size()) ui.setIcon(iconName, foods[i]);
    }
}

// Ids that are no longer owned are skipped, so the food after them moves up a slot.
void showFoodIcons(Ui& ui, const OwnedItems& ownedItems, const List<InstanceId>& foods) {
    List<Item> items;
    for (const InstanceId& foodId : foods)
        if (const CheckedPointer<const OwnedItem> item = ownedItems.find(foodId)) items.push_back(*item);
    showFoodIcons(ui, items);
}
