/*
 * Gathers fifty spirits in one request and exchanges the stored experience for pills. The player
 * first chooses which qualities to keep; the choice is sent along with the request. Both requests
 * load their reply into the shared `spiritGathering()` state, notify the opener and then redraw
 * the popup from that state. A lost reply of either one leads to `refetch`, which finds new
 * spirits by comparing the owned ones before and after.
 */
#include "game/Spirit/BulkGatheringPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/NewSpiritsToast.h"
#include "game/Spirit/SpiritGatheringState.h"
#include "net/requests/Pet.h"
#include "ui/CountPopup.h"
#include "ui/FeatureLock.h"
#include "ui/Toast.h"

namespace {

constexpr int noQualityChosenError = 2300014;
// The spirits are gathered in this many groups of ten.
constexpr int groupsOfTen = 5;
constexpr long long experiencePerPill = 1000;
// For each option, these are the qualities of the spirits that are kept.
const List<int> keptQualities[] = {{4, 5}, {5}};

List<OwnedItem> spiritsIn(const Json& lists) {
    List<OwnedItem> spirits;
    // The spirits of "need" come before those of "consume", and this order is kept for display.
    for (const char* list : {"need", "consume"})
        for (const Json& record : lists[list]) spirits.emplace_back(ItemKind::Spirit, record);
    return spirits;
}

}  // namespace

// `onChanged` has to be set, because it is called without a check and an empty `std::function`
// would throw.
BulkGatheringPopup::BulkGatheringPopup(Options options)
    : Popup({.layout = "spirit/conversion"}), onChanged_(std::move(options.onChanged)) {
    // The buttons are numbered from 1 to the number of entries in `keptQualities`, so a new entry
    // also needs a button and a flag in the layout.
    ui.forEach("chooseStarBtn_", 1, int(std::size(keptQualities)),
               [this](Node& button, int option) { onTap(button, [this, option] { chooseKeptQuality(option); }); });
    ui.setText("costLabel", std::to_string(groupsOfTen * tenSpiritsCostSilver()));
    onTap("start10Btn", [this] { gatherFifty(); });
    onTap("exptoItemBtn", [this] { openExperienceExchange(); });
    refresh();
}

void BulkGatheringPopup::chooseKeptQuality(int optionNumber) {
    keptQualityOptionNumber_ = optionNumber;
    refresh();
}

void BulkGatheringPopup::refresh() {
    // While the choice is still 0, it matches no option and all flags are off.
    ui.forEach("selectedFlag_", 1, int(std::size(keptQualities)), [this](Node& flag, int option) {
        ui.setPicture(flag.name(), option == keptQualityOptionNumber_ ? "radio/on" : "radio/off");
    });
    const long long storedExperience = spiritGathering().storedExperience();
    // With 400 experience, the bar is filled to 0.4 and the exchange stays disabled. It becomes
    // possible at 1000, the price of one pill.
    ui.setShare("expBar", float(storedExperience) / float(experiencePerPill));
    ui.setText("curExpLabel", fmt::format("{}/{}", storedExperience, experiencePerPill));
    ui.setEnabled("exptoItemBtn", storedExperience >= experiencePerPill);
}

void BulkGatheringPopup::gatherFifty() {
    if (!checkAccess(Feature::ConvertSpirits)) return;
    // This check also protects the array access below, where option 0 would give index -1.
    if (keptQualityOptionNumber_ == 0) return showToast(errorText(noQualityChosenError));
    // `onChanged_` is copied instead of capturing `this`, so that the opener can be notified even
    // after the popup is gone.
    const auto updateModels = [onChanged = onChanged_](const Json& reply) {
        spiritGathering().loadBulkGathering(reply);
        onChanged();
    };
    const auto then = [this](const Json& reply) {
        refresh();
        replaceShownNewSpirits(ui["wonNode"], spiritsIn(reply["1"]));
    };
    // Options count from 1 and the array from 0: option 2 sends entry 1, which keeps only quality
    // 5.
    send(request::convertSpirits, {{"ids", keptQualities[keptQualityOptionNumber_ - 1]}},
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }});
}

void BulkGatheringPopup::openExperienceExchange() {
    const long long storedExperience = spiritGathering().storedExperience();
    open<CountPopup>({.title = tr("@ExchangePills"),
                      .text = tr("@SpiritPillPrice", experiencePerPill, storedExperience),
                      .maxCount = int(storedExperience / experiencePerPill),
                      .noteFor = [](int count) { return RichString(tr("@PillsCost", count * experiencePerPill)); },
                      .onConfirmed = [this](int count) { exchangeForFoodPills(count); }});
}

void BulkGatheringPopup::exchangeForFoodPills(int pillCount) {
    const auto updateModels = [onChanged = onChanged_](const Json& reply) {
        spiritGathering().loadBoughtFoodPills(reply);
        onChanged();
    };
    const auto then = [this](const Json& reply) {
        refresh();
        // The toast counts the entries of the reply, not the pills asked for. It is left out if
        // there are none.
        if (const std::size_t count = reply["1"].listSize(); count > 0)
            showToast(tr("@tipEXPtoIten1", count) + tr("@tipEXPtoIten2"));
    };
    send(request::buySpiritPills, {{"count", pillCount}},
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { refetch(); }});
}

// After a lost reply, the new spirits in the list show what was gathered. Otherwise, those of the last time stay.
void BulkGatheringPopup::refetch() {
    // The ids are captured before the refetch starts. If they were read in the callback, the new
    // spirits would already be among them.
    spiritGathering().refetchOutdated(*this, [this, spiritsBefore = ownedSpiritIds()] {
        refresh();
        onChanged_();
        if (List<OwnedItem> newSpirits = spiritsGainedSince(spiritsBefore); !newSpirits.empty())
            replaceShownNewSpirits(ui["wonNode"], std::move(newSpirits));
    });
}
