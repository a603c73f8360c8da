/*
 * Shows the rewards stored for the player, to be claimed singly or all at once. The reply is
 * fetched before the popup is built, and loadAndShow turns it into rewards_, from which the list
 * draws its rows. Both ways of claiming meet in claimAndClose, which closes the popup on success
 * and loads the list again after a failure. Reward types without a table row are remembered until
 * the popup enters the active scene.
 */
#include "game/Gift/RewardCentrePopup.h"

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/PopupSize.h"
#include "ui/QuestionPopup.h"
#include "ui/RewardsView.h"

namespace {

std::string filledMessage(const Json& kind, const Json& values) {
    return fillPercentS(kind["describe"].toString(), [&](int i) { return values[i].toString(); });
}

// Gathers the items of all rewards and merges them once at the end, so that stacks from different
// rewards are merged too.
List<ItemStack> allItems(const List<StoredReward>& rewards) {
    List<ItemStack> items;
    for (const StoredReward& reward : rewards) items.insert(items.end(), reward.items.begin(), reward.items.end());
    return mergedStacks(items);
}

void fillRow(Ui& row, const StoredReward& reward) {
    row.setText("reward_title", reward.title);
    row.setText("reward_msg", reward.message);
    row.setText("reward_time", reward.storedAtText);
    row.get<RewardsView>("rewards").setRewards(reward.items);
}

}  // namespace

RewardCentrePopup::RewardCentrePopup(const Json& reply)
    : Popup({.layout = "gift/centre", .panelSize = {0, tallPopupHeight()}, .closeButtonNames = {"tag_close"}}) {
    const auto claimOne = [this](const StoredReward& reward) {
        // The count excludes the reward being claimed: with three in the list, the badge goes to
        // 2.
        claimAndClose(request::claimCentreReward, {{"objId", reward.rewardId}}, reward.items, int(rewards_.size()) - 1);
    };
    // The list must be attached before loadAndShow, which refreshes it. It gets its rows through a
    // callback, so each reload of rewards_ is picked up.
    list_.attachTo(ui["listView"], {.records = [this] { return rewards_; },
                                    .layout = "gift/centre_row",
                                    .fillRow = fillRow,
                                    .onPartTap = {{"rewardBtn", claimOne}},
                                    .emptyText = tr("@NothingSetAside")});
    loadAndShow(reply);
    // The items are gathered at the tap, not here, so they match the list after a refetch.
    onTap("collect_all_btn", [this] { claimAndClose(request::claimAllCentreRewards, {}, allItems(rewards_), 0); });
}

void RewardCentrePopup::refetch() {
    fetchUntilSuccessful(*this, request::rewardCentreList, {}, [this](const Json& reply) { loadAndShow(reply); });
}

void RewardCentrePopup::loadAndShow(const Json& reply) {
    // A refetch replaces the rewards instead of adding to them. Unknown types are not cleared
    // here, so those not yet reported are kept.
    rewards_.clear();
    fullBags_.load({}, reply["2"]);
    for (const Json& entry : reply["1"]) {
        const int type = entry["type"].toInt();
        const Json kind = table("data_lingjiang_lingjiang").firstWhere([type](const Json& row) {
            return row["type"].toInt() == type;
        });
        // The type is only noted, because this also runs in the constructor, before the popup is
        // in a scene. The reward is added all the same and stays claimable.
        if (kind.isNull()) unknownRewardKinds_.push_back(type);
        rewards_.push_back({.rewardId = entry["_id"],
                            .title = kind["name"].toString(),
                            .message = filledMessage(kind, entry["otherData"]),
                            .storedAtText = entry["time"].toString(),
                            .items = mergedStacks(itemStacksFrom(entry["item"]))});
    }
    list_.refresh();
    ui.setText("reward_count_label", tr("@SetAsideCount", rewards_.size()));
    ui.setEnabled("collect_all_btn", !rewards_.empty());
}

void RewardCentrePopup::onEnterActiveScene() {
    Popup::onEnterActiveScene();
    // The stored types are taken out before the loop, so each noted entry opens one popup even if
    // the scene becomes active again. Types found by a later refetch wait for the next time.
    for (const int type : std::exchange(unknownRewardKinds_, {}))
        open<QuestionPopup>({.text = tr("@SetAsideUnknown"), .title = std::to_string(type)});
}

// Callers pass the items that were shown, which count only if the reply has no field "2". The
// lambda copies them, since the list from allItems is a temporary that ends with the tap.
// remainingCount is the badge count after a successful claim.
void RewardCentrePopup::claimAndClose(const RequestType& requestType, List<Json::Entry> values,
                                      const List<ItemStack>& items, int remainingCount) {
    // The server may have stored more rewards since the popup opened, so its reply decides what was claimed.
    claimGift(
        *this, requestType, std::move(values),
        {.items = items,
         .receivedItems =
             [items](const Json& reply) { return reply.has("2") ? mergedStacks(itemStacksFrom(reply["2"])) : items; },
         .updateModels = [remainingCount](const Json&) { player().setBadgeCount(Badge::RewardCentre, remainingCount); },
         .onBeforeRewards = [this](const Json&) { close(); },
         .refetchAfterFailure = [this] { refetch(); },
         .rewardsTitle = tr("@SetAsideTaken"),
         .showsErrorPopup = true,
         .reportedFullBags = fullBags_});
}

void registerRewardCentre(Navigator& navigator) {
    // The builder relies on this being a single request, because it reads the list from
    // replies[0].
    const auto fetch = [](const Json&) { return List<Request>{{request::rewardCentreList}}; };
    const auto build = [](const Json&, const List<Json>& replies) {
        return std::make_unique<RewardCentrePopup>(replies[0]);
    };
    navigator.add(PopupId::RewardCentre, {.requests = fetch, .build = build});
}
