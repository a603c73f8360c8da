/*
 * Displays the rewards of one chest of a chapter and claims them on request. The table row
 * supplies stars and rewards once, in the constructor, whereas `refresh` can be called again
 * whenever the chapter's progress may have changed. Claiming runs in steps: full bags are
 * resolved, the request is sent, the models are updated, and then the popup refreshes and notifies
 * its opener.
 */
#include "game/Player/StarChestPopup.h"

#include "data/Player.h"
#include "game/Player/Campaign.h"
#include "game/Player/Gains.h"
#include "net/requests/Campaign.h"
#include "ui/RewardsView.h"

StarChestPopup::StarChestPopup(Options options)
    : Popup({.layout = "campaign/chest"}), options_(std::move(options)), chapterRow_(chapterRow(options_.chapterId)) {
    const std::string number = std::to_string(options_.chestNumber);
    ui.setText("starsLabel", chapterRow_["star" + number].toString());
    // Ids and counts are parallel lists, so the entry at an index in one belongs to the same index
    // in the other.
    const Json ids = chapterRow_["arr_reward" + number], counts = chapterRow_["arr_num" + number];
    for (int i = 0; i < int(ids.listSize()); ++i)
        rewards_.push_back({Item::fromItemTable(ids[i].toInt()), counts[i].toLong()});
    ui.get<RewardsView>("rewards").setRewards(rewards_);
    onTap("rewardBtn", [this] { claim(); });
    nameForGuide("guankajiangli_lingqu", "rewardBtn");
    nameForGuide("lingqu_confirm", "closeBtn");
    refresh();
}

void StarChestPopup::refresh() {
    using enum Campaign::Chest;
    const CheckedPointer<const Campaign::ChapterProgress> chapter = campaign().chapter(options_.chapterId);
    // The chest number starts at 1 and the list at 0, so chest 3 is read from index 2.
    const std::size_t chestIndex = std::size_t(options_.chestNumber) - 1;
    // Missing progress or a list that is too short gives `Closed`. The claim button then shows but
    // cannot be used.
    const Campaign::Chest state = chapter && chestIndex < chapter->chests.size() ? chapter->chests[chestIndex] : Closed;
    ui.setVisible("rewardBtn", state != Claimed);
    ui.setEnabled("rewardBtn", state == Claimable);
    ui.setVisible("takenSprite", state == Claimed);
}

void StarChestPopup::claim() {
    // Chapter, chest and rewards are captured by value, so this update does not depend on the
    // popup's members.
    const auto updateModels = [chapterId = options_.chapterId, chestNumber = options_.chestNumber,
                               rewards = rewards_](const Json& reply) {
        // `refresh` reads the chest's state from the campaign, so the chest has to be marked here
        // before `then` can show it as claimed.
        campaign().markChestClaimed(chapterId, chestNumber);
        player().setBadgeCount(Badge::CampaignChests, reply["3"]);
        applyGains(rewards);
    };
    const auto then = [this](const Json&) {
        refresh();
        // The mark starts enlarged and shrinks to its normal size.
        ui["takenSprite"].setScale(1.6f);
        runAction(ui["takenSprite"], scaleTo(0.12, 1, Easing::In));
        notifyOpener(options_.onChestChanged);
    };
    // The chest may have been claimed although the reply was lost.
    const auto onFailure = [this](const RequestError&) {
        Request chapterRequest = campaign().chapterRequest(options_.chapterId);
        // The added handler refreshes from the fetched chapter. The opener is notified even if the
        // chest proves to be unclaimed, so it should read the state itself.
        chapterRequest.handlers.then = [this](const Json&) {
            refresh();
            notifyOpener(options_.onChestChanged);
        };
        sendAll(*this, {std::move(chapterRequest)});
    };
    // The request is sent from this callback and not directly, because the rewards need room in
    // the bags first.
    campaign().fullBags.resolveFullBagsThen(*this, rewards_, [=, this] {
        campaign().fullBags.sendAndRetryAfterBagExtension(
            *this, request::claimStarChest, {{"id", options_.chapterId}, {"t", options_.chestNumber}},
            {.updateModels = updateModels, .then = then, .onFailure = onFailure});
    });
}
