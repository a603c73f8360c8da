/*
 * Shows the results of a run of tries at one volume: a summary and a row for each try. The
 * constructor builds everything from the reply and keeps only whether the volume was found, which
 * `back` needs to choose where the player goes next.
 */
#include "game/Treasure/TenSnatches.h"

#include "data/Price.h"
#include "data/Reward.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"
#include "game/Player/LevelUp.h"
#include "game/Treasure/Treasures.h"
#include "ui/ItemIcon.h"
#include "ui/RichText.h"
#include "ui/RowList.h"
#include "ui/Sections.h"

namespace {

constexpr int silver = int(Currency::Silver), experience = int(Currency::Experience);

// If the volume came at the fourth try, "getIndex" is 4 and is shown both as the place of that try
// and as the total. Without the volume, the total is the length of "rtnAry".
Words summary(const Value& reply, int volume) {
    const Ink number = palette("good");
    const std::string tries = std::to_string(reply["rtnAry"].size()), at = reply["getIndex"].toString();
    if (reply["isGetItem"].toInt() != 1) return {tr("@Deprive2"), {tries, number}, tr("@CI") + tr("@NoFragment")};
    return {tr("@DI"),
            {at, number},
            tr("@Deprive"),
            {volumeName(volume), palette("gold")},
            "\n" + tr("@TotalDeprive"),
            {at, number},
            tr("@DepriveEnd")};
}

void bind(Ui& row, const Value& one, int number) {
    row.text("numberLabel", tr("@DI") + numeral(number) + tr("@Next"));
    // Emptied first, so that a coin missing from this try leaves its label blank.
    for (const char* label : {"silverLabel", "expLabel", "energyLabel"}) row.text(label, "");
    for (const Reward& coin : rewardsFrom(one["coinAry"]))
        if (coin.id == silver || coin.id == experience)
            row.text(coin.id == silver ? "silverLabel" : "expLabel", fmt::format("{} +{}", coin.name(), coin.count));
        else
            row.text("energyLabel", fmt::format("{}-{}", tr("@Niko"), std::abs(coin.count)));
    const List<Reward> things = rewardsFrom(one["probItem"]);
    row.show("iconSprite", !things.empty());
    row.text("nameLabel", "");
    // There is one icon and one name, so of several things the last one stays.
    for (const Reward& thing : things) {
        row.icon("iconSprite", thing, {.count = thing.count});
        row.text("nameLabel", thing.name(), thing.color());
    }
}

// No higher than the tries need.
Size sizeFor(const Value& tries) {
    // Three tries give 270 + 3 * 132 = 666; four would give 798 and are held at 780.
    constexpr float around = 270, each = 132, most = 780;
    return popupSize(std::min(most, around + each * float(tries.size())));
}

}  // namespace

TenSnatches::TenSnatches(const Options& options)
    : Popup({.layout = "treasure/ten", .size = sizeFor(options.reply["rtnAry"]), .closers = {"confirmBtn"}}),
      found_(options.reply["isGetItem"].toInt() == 1) {
    ui.get<RichText>("summaryLabel").setWords(summary(options.reply, options.volume));
    // `bind` gets a record without its place, so each try carries its number, from 1.
    struct Try {
        Value told;
        int number;
    };
    List<Try> tries;
    for (const Value& one : options.reply["rtnAry"]) tries.push_back({one, int(tries.size()) + 1});
    RowList<Try> list;
    list.open(ui["listView"], {.rows = [tries] { return tries; },
                               .layout = "treasure/try_row",
                               .bind = [](Ui& row, const Try& one) { bind(row, one.told, one.number); }});
    guide("jiesuan_confirm_btn", "confirmBtn");
}

void TenSnatches::back() {
    // A level gained in the tries is celebrated before leaving. With the volume found the player
    // goes to the treasures, otherwise back to what lies under the popup.
    celebrateLevel(*this, [this] { found_ ? navigator().changeState(GAME_STATE::STATE_DUOBAO) : close(); });
}
