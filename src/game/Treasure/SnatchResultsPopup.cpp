/*
 * Presents the reply to a series of snatch attempts as a summary, a row per attempt and a way out
 * that depends on success. It changes no item counts itself: the scene that sends the request
 * applies the gains before opening it. The constructor copies what the rows need and remembers
 * whether the volume was found, which goBack uses to choose the destination.
 */
#include "game/Treasure/SnatchResultsPopup.h"

#include "data/ItemStack.h"
#include "data/Price.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/LevelUpPopup.h"
#include "game/Treasure/BookVolumes.h"
#include "ui/ItemIcon.h"
#include "ui/PopupSize.h"
#include "ui/RichText.h"
#include "ui/RowList.h"

namespace {

constexpr int silverId = int(Currency::Silver), experienceId = int(Currency::Experience);

// A failed series names the number of attempts. A successful one names the attempt that found the
// volume, and uses the same number as the total, because the series ends there: a getIndex of 4
// appears as 4 in both places.
RichString summaryText(const Json& reply, int volume) {
    const AdaptiveColor numberColor = paletteColor("good");
    const std::string attemptCount = std::to_string(reply["rtnAry"].listSize()),
                      successNumber = reply["getIndex"].toString();
    if (reply["isGetItem"].toInt() != 1)
        return {tr("@Deprive2"), {attemptCount, numberColor}, tr("@CI") + tr("@NoFragment")};
    return {tr("@DI"),
            {successNumber, numberColor},
            tr("@Deprive"),
            {volumeName(volume), paletteColor("gold")},
            "\n" + tr("@TotalDeprive"),
            {successNumber, numberColor},
            tr("@DepriveEnd")};
}

void fillAttemptRow(Ui& row, const Json& record, int number) {
    row.setText("numberLabel", tr("@DI") + chineseNumeralUpToTen(number) + tr("@Next"));
    // A record need not contain every kind of coin, so the labels are emptied first and no earlier
    // text remains.
    for (const char* label : {"silverLabel", "expLabel", "energyLabel"}) row.setText(label, "");
    // Coins other than silver and experience are taken as energy spent. The sign is written by the
    // template, so counts of 2 and -2 both end in "-2".
    for (const ItemStack& coin : itemStacksFrom(record["coinAry"]))
        if (coin.id == silverId || coin.id == experienceId)
            row.setText(coin.id == silverId ? "silverLabel" : "expLabel",
                        fmt::format("{} +{}", coin.name(), coin.count));
        else
            row.setText("energyLabel", fmt::format("{}-{}", tr("@Niko"), std::abs(coin.count)));
    const List<ItemStack> items = itemStacksFrom(record["probItem"]);
    row.setVisible("iconSprite", !items.empty());
    row.setText("nameLabel", "");
    // There is one icon and one name per row, so with several items the last one stays visible.
    for (const ItemStack& item : items) {
        row.setIcon("iconSprite", item, {.count = item.count});
        row.setText("nameLabel", item.name(), item.color());
    }
}

// The popup is only as high as the list needs.
Size sizeFor(const Json& attempts) {
    // Three attempts need 270 + 3 * 132 = 666. Four would need 798 and are held at 780.
    constexpr float spaceAroundList = 270, rowHeight = 132, maxHeight = 780;
    return popupSizeForHeight(std::min(maxHeight, spaceAroundList + rowHeight * float(attempts.listSize())));
}

}  // namespace

SnatchResultsPopup::SnatchResultsPopup(const Options& options)
    : Popup({.layout = "treasure/ten",
             .panelSize = sizeFor(options.reply["rtnAry"]),
             .closeButtonNames = {"confirmBtn"}}),
      hasFoundVolume_(options.reply["isGetItem"].toInt() == 1) {
    ui.get<RichText>("summaryLabel").setText(summaryText(options.reply, options.wantedVolumeId));
    struct Attempt {
        Json record;
        int number;
    };
    List<Attempt> attempts;
    // The size is read before the element is added, so numbering starts at 1.
    for (const Json& record : options.reply["rtnAry"]) attempts.push_back({record, int(attempts.size()) + 1});
    RowList<Attempt> list;
    list.attachTo(
        ui["listView"],
        {.records = [attempts] { return attempts; },
         .layout = "treasure/try_row",
         .fillRow = [](Ui& row, const Attempt& attempt) { fillAttemptRow(row, attempt.record, attempt.number); }});
    nameForGuide("jiesuan_confirm_btn", "confirmBtn");
}

void SnatchResultsPopup::goBack() {
    // Leaving is passed on as the last step of the level-up handling. After a success it leads to
    // the books, otherwise back to the scene below.
    addLevelUpGainsAndCelebrate(
        *this, [this] { hasFoundVolume_ ? navigator().goToScreen(ScreenId::BookVolumesScreen) : close(); });
}
