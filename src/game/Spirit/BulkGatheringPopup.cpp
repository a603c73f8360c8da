#include "game/Spirit/BulkGatheringPopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "game/Spirit/NewSpiritsView.h"
#include "game/Spirit/SpiritGathering.h"
#include "net/requests/Pet.h"
#include "ui/CountPopup.h"
#include "ui/NavigationButtons.h"
#include "ui/Toast.h"

namespace {

// The spirits are gathered in this many groups of ten.
constexpr int noneChosen = 2300014, tens = 5;
constexpr long long eachPill = 1000;
// For each option, these are the qualities of the spirits that are kept.
const List<int> kept[] = {{4, 5}, {5}};

List<OwnedItem> wonIn(const Json& lists) {
    List<OwnedItem> all;
    for (const char* list : {"need", "consume"})
        for (const Json& record : lists[list]) all.emplace_back(ItemKind::Spirit, record);
    return all;
}

}  // namespace

BulkGatheringPopup::BulkGatheringPopup(Options options)
    : Popup({.layout = "spirit/conversion"}), onChanged_(std::move(options.onChanged)) {
    ui.forEach("chooseStarBtn_", 1, int(std::size(kept)),
               [this](Node& button, int option) { onTap(button, [this, option] { chooseKeptQuality(option); }); });
    ui.setText("costLabel", std::to_string(tens * tenSpiritsCostSilver()));
    onTap("start10Btn", [this] { gatherFifty(); });
    onTap("exptoItemBtn", [this] { openPillExchange(); });
    refresh();
}

void BulkGatheringPopup::chooseKeptQuality(int option) {
    keptQualityOption_ = option;
    refresh();
}

void BulkGatheringPopup::refresh() {
    ui.forEach("selectedFlag_", 1, int(std::size(kept)), [this](Node& flag, int option) {
        ui.setPicture(flag.name(), option == keptQualityOption_ ? "radio/on" : "radio/off");
    });
    const long long spare = spiritGathering().storedExperience();
    ui.setShare("expBar", float(spare) / float(eachPill));
    ui.setText("curExpLabel", fmt::format("{}/{}", spare, eachPill));
    ui.setEnabled("exptoItemBtn", spare >= eachPill);
}

void BulkGatheringPopup::gatherFifty() {
    if (!checkAccess(Feature::ConvertSpirits)) return;
    if (keptQualityOption_ == 0) return showToast(errorText(noneChosen));
    const auto keep = [changed = onChanged_](const Json& reply) {
        spiritGathering().loadBulkGathering(reply);
        changed();
    };
    const auto then = [this](const Json& reply) {
        refresh();
        showNewSpirits(ui["wonNode"], wonIn(reply["1"]));
    };
    send(request::convertSpirits, {{"ids", kept[keptQualityOption_ - 1]}},
         {.updateModels = keep, .then = then, .onLostReply = [this] { refetch(); }});
}

void BulkGatheringPopup::openPillExchange() {
    const long long spare = spiritGathering().storedExperience();
    open<CountPopup>({.title = tr("@ExchangePills"),
                      .text = tr("@SpiritPillPrice", eachPill, spare),
                      .maxCount = int(spare / eachPill),
                      .noteFor = [](int count) { return RichString(tr("@PillsCost", count * eachPill)); },
                      .onConfirmed = [this](int count) { exchangeForPills(count); }});
}

void BulkGatheringPopup::exchangeForPills(int pillCount) {
    const auto keep = [changed = onChanged_](const Json& reply) {
        spiritGathering().loadExchange(reply);
        changed();
    };
    const auto then = [this](const Json& reply) {
        refresh();
        if (const std::size_t count = reply["1"].size(); count > 0)
            showToast(tr("@tipEXPtoIten1", count) + tr("@tipEXPtoIten2"));
    };
    send(request::buySpiritPills, {{"count", pillCount}},
         {.updateModels = keep, .then = then, .onLostReply = [this] { refetch(); }});
}

// After a lost reply, the new spirits in the list show what was gathered.
void BulkGatheringPopup::refetch() {
    spiritGathering().refetch(*this, [this, held = ownedSpiritIds()] {
        refresh();
        onChanged_();
        showNewSpirits(ui["wonNode"], spiritsGainedSince(held));
    });
}
