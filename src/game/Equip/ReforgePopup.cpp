/*
 * Runs the reforging of one piece: it shows each property with its bonus and drawn change, takes
 * payment for one or ten tries, and stores changes the player wants to keep. fetchProperties
 * brings in the starting state with the controls disabled. From then on confirmReforging and
 * keepPendingChanges send requests, and both pass the reply to applyReforging for the player's
 * data and to loadAndShow for the display. hasPendingChanges_ controls the button for keeping and
 * what the rows show. When a reply is lost, the state is fetched again instead of guessed.
 */
#include "game/Equip/ReforgePopup.h"

#include "data/Player.h"
#include "data/Property.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Owned/Growth.h"
#include "net/requests/Equipment.h"
#include "ui/Animations.h"
#include "ui/Celebration.h"
#include "ui/ItemCard.h"
#include "ui/Spending.h"
#include "ui/Toast.h"

namespace {

constexpr int reforgingStoneId = 4011;
// The layout's rows are numbered from 1 to this; refresh hides those without a property.
constexpr std::size_t rowCount = 5;

// Turns the lists "1" to "4", which belong together by position, into one entry per property. With
// ids 7 and 9 under "1", the second entry takes the second number of each other list.
List<ReforgeableProperty> reforgeablePropertiesFrom(const Json& reply) {
    List<ReforgeableProperty> all;
    for (int i = 0; i < int(reply["1"].listSize()); ++i)
        all.push_back(
            {reply["1"][i].toInt(), reply["2"][i].toDouble(), reply["3"][i].toDouble(), reply["4"][i].toDouble()});
    return all;
}

// A change of 0 counts as none, so a piece whose drawn changes are all 0 is treated as having
// nothing pending.
bool hasPendingChange(const List<ReforgeableProperty>& all) {
    return std::ranges::any_of(all, [](const ReforgeableProperty& property) { return property.pendingChange != 0; });
}

}  // namespace

ReforgePopup::ReforgePopup(Options options) : Popup({.layout = "equip/reforge"}), piece_(std::move(options.piece)) {
    ui.get<ItemCard>("card").showItem(piece_);
    ui.setText("levelLabel", levelText(piece_.level));
    setUpTabs({"tab1", "tab2", "tab3"}, [this](int tab) {
        // Tabs are counted from 0, the rows of the price table from 1: tab2 arrives as 1 and
        // selects tier 2.
        priceTierNumber_ = tab + 1;
        refresh();
    });
    onTap("xi_lian_btn", [this] { confirmReforging(1); });
    onTap("xi_lian_10_btn", [this] { confirmReforging(10); });
    onTap("ti_huan_btn", [this] { keepPendingChanges(); });
    refresh();
    fetchProperties();
}

// Also the way back after a lost reply, when it is not known whether the server has carried out
// the request. Disabling the controls first prevents another try on an outdated state. If the
// fetch is given up, the popup closes.
void ReforgePopup::fetchProperties() {
    setControlsEnabled(false);
    fetchUntilSuccessful(
        *this, request::reforgingState, {{"id", piece_.instanceId}},
        [this](const Json& reply) {
            stoneCount_ = reply["5"].toLong();
            loadAndShow(reply,
                        hasPendingChange(reforgeablePropertiesFrom(reply)) ? ChangeState::Pending : ChangeState::Kept);
            setControlsEnabled(true);
        },
        [this] { close(); });
}

// The buttons stay disabled until the properties and the number of stones have arrived.
void ReforgePopup::setControlsEnabled(bool areEnabled) {
    ui.setVisible("costs", areEnabled);
    for (const char* button : {"xi_lian_btn", "xi_lian_10_btn", "ti_huan_btn"}) ui.setEnabled(button, areEnabled);
}

// The caller states whether the changes are pending, since the numbers alone cannot always tell: a
// fresh draw of only zeros is still pending here. An empty property list never is, which hides the
// button for keeping. piece_ is renewed before refresh, because maxReforgeBonus uses it.
void ReforgePopup::loadAndShow(const Json& reply, ChangeState state) {
    properties_ = reforgeablePropertiesFrom(reply);
    hasPendingChanges_ = state == ChangeState::Pending && !properties_.empty();
    if (const CheckedPointer<const OwnedItem> current = player().equipment().find(piece_.instanceId)) piece_ = *current;
    refresh();
}

// Reads silver, gold and stones, in this order, from the row of the chosen tier and multiplies
// them by the number of tries. With 1000, 0 and 3, ten tries cost 10000 silver and 30 stones; gold
// is left out.
List<ItemCost> ReforgePopup::costs(int tryCount) const {
    const Json costs = table("data_baptize_baptize").find(priceTierNumber_)["arr_silver"];
    List<ItemCost> all;
    for (const auto& [item, needed] :
         {std::pair{ItemCost::silverId, costs[0]}, {ItemCost::goldId, costs[1]}, {reforgingStoneId, costs[2]}})
        if (needed.toLong() > 0) all.push_back({Item::fromItemTable(item), needed.toLong() * tryCount, stoneCount_});
    return all;
}

void ReforgePopup::refresh() {
    // The cost view shows the price of a single try, while the label of the other button spells
    // out the price of ten.
    ui.get<CostView>("costs").setCosts(costs(1));
    List<std::string> costsOfTen;
    for (const ItemCost& cost : costs(10))
        costsOfTen.push_back(cost.name() + abbreviateAboveFiveDigits(cost.neededCount));
    ui.setText("tenLabel", tr("@TenRefinementsCost", fmt::format("{}", fmt::join(costsOfTen, "、"))));
    ui.setVisible("ti_huan_btn", hasPendingChanges_);

    ui.forEach("row", 1, int(rowCount), [this](Node& row, int number) {
        row.setVisible(number <= int(properties_.size()));
        if (!row.isVisible()) return;
        // Safe to index because rows beyond the list have been hidden and left above; row 1 shows
        // entry 0.
        const ReforgeableProperty& property = properties_[std::size_t(number) - 1];
        const std::string suffix = std::to_string(number);
        ui.setText("nameLabel" + suffix, propertyName(property.propertyId));
        // A property can have a bonus without a base value. Its value label then stays empty and
        // the bonus label speaks for it; "0" is for rows that have neither.
        const bool isEmpty = property.baseValue == 0 && property.reforgeBonus == 0;
        ui.setText("valueLabel" + suffix,
                   property.baseValue != 0
                       ? signedPropertyValueText(property.propertyId, property.baseValue,
                                                 {.fixedPercentDecimals = 0, .rounding = PropertyFormat::Down})
                   : isEmpty ? "0"
                             : "");
        ui.setText("bonusLabel" + suffix,
                   property.reforgeBonus != 0 ? fmt::format("(+{:.0f})", property.reforgeBonus) : "");
        const bool isWorse = hasPendingChanges_ && property.pendingChange < 0;
        // While changes are pending, the label shows the drawn amount, such as "+8" or "-2";
        // otherwise it shows the highest bonus the property can reach. A pending 0 gets the "good"
        // colour but no arrow.
        ui.setText("changeLabel" + suffix,
                   hasPendingChanges_
                       ? fmt::format("{}{:.0f}", property.pendingChange > 0 ? "+" : "", property.pendingChange)
                       : tr("@Max", maxReforgeBonus(piece_, property.propertyId)),
                   paletteColor(isWorse              ? "bad"
                                : hasPendingChanges_ ? "good"
                                                     : "note"));
        ui.setVisible("arrowSprite" + suffix, hasPendingChanges_ && property.pendingChange != 0);
        ui.setPicture("arrowSprite" + suffix, isWorse ? "arrow/down" : "arrow/up");
    });
}

// Lists what the next try would discard. The text is empty unless the pending changes are improvements only.
std::string ReforgePopup::warningIfOnlyGainsPending() const {
    List<std::string> gains;
    for (const ReforgeableProperty& property : properties_) {
        // Returning at the first loss drops gains already collected: +4, +6 gives a warning with
        // both, +4, -1 gives none. If all changes are 0, gains stays empty and so does the text.
        if (!hasPendingChanges_ || property.pendingChange < 0) return "";
        if (property.pendingChange > 0) gains.push_back(propertyText(property.propertyId, property.pendingChange));
    }
    return gains.empty() ? "" : tr("@GivesUpReforging", fmt::format("{}", fmt::join(gains, "、")));
}

void ReforgePopup::confirmReforging(int tryCount) {
    // Just the gold part of the costs goes into the price to confirm; it stays at its default if
    // the tier costs no gold.
    Price goldPrice{.onlyServerChecksFunds = true};
    for (const ItemCost& cost : costs(tryCount))
        if (cost.id == ItemCost::goldId) goldPrice.basePrice = cost.neededCount;
    // Captures a copy of the piece instead of this, so updating the player's data does not depend
    // on the popup's members.
    const auto updateModels = [piece = piece_](const Json& reply) {
        applyReforging(piece, reforgeablePropertiesFrom(reply));
        player().markItemsOutdated(ItemKind::Material);
    };
    const auto then = [this](const Json& reply) {
        stoneCount_ = reply["7"].toLong();
        playBlockingCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_jinglianfeixing");
        // The reply's changes replace any that were pending before, which is why confirmLoss has
        // to come before the request.
        loadAndShow(reply, ChangeState::Pending);
    };
    const auto sendRequest = [=, this] {
        send(request::reforgeEquipment, {{"id", piece_.instanceId}, {"t", priceTierNumber_}, {"n", tryCount}},
             {.updateModels = updateModels, .then = then, .onLostReply = [this] { fetchProperties(); }});
    };
    // Without enough material for a single try there is nothing to confirm: the server's refusal tells the player.
    if (std::ranges::any_of(costs(1), &ItemCost::exceedsOwnedCount)) return sendRequest();
    confirmLoss(*this, warningIfOnlyGainsPending(), [=, this] {
        confirmLargeSpending(*this, goldPrice, sendRequest, {.isPriceUpperLimit = tryCount > 1});
    });
}

// Keeping costs nothing, so the cost list is empty. The reply is loaded as Kept, which hides the
// button and brings back the limits in the rows.
void ReforgePopup::keepPendingChanges() {
    const auto updateModels = [piece = piece_](const Json& reply) {
        applyReforging(piece, reforgeablePropertiesFrom(reply));
    };
    const auto then = [this](const Json& reply) {
        playBlockingCelebration(*this, ui["card"], "zhuangbeiqianghua", "u_qianghuachenggong");
        loadAndShow(reply, ChangeState::Kept);
    };
    confirmLargeCostAndSend(*this, {}, request::keepReforgedProperties, {{"id", piece_.instanceId}},
                            {.updateModels = updateModels, .then = then, .onLostReply = [this] { fetchProperties(); }});
}
