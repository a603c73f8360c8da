/*
 * Lists the tries of one series with their coins and items, under a sentence that sums up the
 * outcome. All of it comes from the reply given to the constructor, and the popup sends no
 * request. Whether the volume was found is kept in a field, because closing takes a different path
 * after a success.
 */
#include "game/Treasure/SnatchSeriesPopup.h"

#include "data/ItemStack.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/LevelUpPopup.h"
#include "game/Treasure/BookVolumes.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/RowList.h"
#include "ui/Sections.h"

namespace {

constexpr int silver = int(Currency::Silver), experience = int(Currency::Experience);

// Without success the sentence counts the entries of rtnAry. With success getIndex fills both
// number places, first as the try that brought the volume and then as the total.
RichString summary(const Json& reply, int volume) {
    const AdaptiveColor number = paletteColor("good");
    const std::string tries = std::to_string(reply["rtnAry"].size()), at = reply["getIndex"].toString();
    if (reply["isGetItem"].toInt() != 1) return {tr("@Deprive2"), {tries, number}, tr("@CI") + tr("@NoFragment")};
    return {tr("@DI"),
            {at, number},
            tr("@Deprive"),
            {volumeName(volume), paletteColor("gold")},
            "\n" + tr("@TotalDeprive"),
            {at, number},
            tr("@DepriveEnd")};
}

void bind(Ui& row, const Json& one, int number) {
    row.setText("numberLabel", tr("@DI") + chineseNumeral(number) + tr("@Next"));
    // Emptying the three labels first means that a coin missing from the record leaves a blank and
    // not the text of another try.
    for (const char* label : {"silverLabel", "expLabel", "energyLabel"}) row.setText(label, "");
    // The ids tell silver and experience apart, and the remaining coins land in the energy label
    // as a cost. A count of -4 is shown as "-4" through its absolute value, without a doubled
    // minus.
    for (const ItemStack& coin : itemStacksFrom(one["coinAry"]))
        if (coin.id == silver || coin.id == experience)
            row.setText(coin.id == silver ? "silverLabel" : "expLabel", fmt::format("{} +{}", coin.name(), coin.count));
        else
            row.setText("energyLabel", fmt::format("{}-{}", tr("@Niko"), std::abs(coin.count)));
    // A try without items hides the icon and leaves the name blank. If there are several, each
    // overwrites the one before.
    const List<ItemStack> things = itemStacksFrom(one["probItem"]);
    row.setVisible("iconSprite", !things.empty());
    row.setText("nameLabel", "");
    for (const ItemStack& thing : things) {
        row.setIcon("iconSprite", thing, {.count = thing.count});
        row.setText("nameLabel", thing.name(), thing.color());
    }
}

// The popup is only as high as the list needs.
Size sizeFor(const Json& tries) {
    // One try gives 270 + 132 = 402. Five would give 930, so the height stops at 780 and is the
    // same for longer series.
    constexpr float around = 270, each = 132, most = 780;
    return popupSizeForHeight(std::min(most, around + each * float(tries.size())));
}

}  // namespace

SnatchSeriesPopup::SnatchSeriesPopup(const Options& options)
    : Popup({.layout = "treasure/ten",
             .panelSize = sizeFor(options.reply["rtnAry"]),
             .closeButtonNames = {"confirmBtn"}}),
      hasFoundVolume_(options.reply["isGetItem"].toInt() == 1) {
    ui.get<RichText>("summaryLabel").setText(summary(options.reply, options.volume));
    struct Try {
        Json told;
        int number;
    };
    List<Try> tries;
    // Each try is stored with its number, counted from 1, because the row callback receives no
    // index.
    for (const Json& one : options.reply["rtnAry"]) tries.push_back({one, int(tries.size()) + 1});
    RowList<Try> list;
    // The captured copy outlives the constructor's local list, so the rows can still be filled
    // later.
    list.attachTo(ui["listView"], {.records = [tries] { return tries; },
                                   .layout = "treasure/try_row",
                                   .fillRow = [](Ui& row, const Try& one) { bind(row, one.told, one.number); }});
    nameForGuide("jiesuan_confirm_btn", "confirmBtn");
}

void SnatchSeriesPopup::goBack() {
    // The choice between the two ways out is handed to the level-up display as a callback, so it
    // is not made here directly.
    showLevelUp(*this, [this] { hasFoundVolume_ ? navigator().goToScreen(ScreenId::TreasuresScreen) : close(); });
}
