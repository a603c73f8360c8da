/*
 * Tells in a popup how much gold a payment brought, with a line for the extra gold if there was
 * any.
 */
#include "game/Recharge/BoughtGold.h"

#include "data/Player.h"
#include "data/Texts.h"

namespace {

std::string grouped(long long gold) {
    // Commas part the thousands: 1500000 becomes 1,500,000.
    return fmt::format("{}", fmt::group_digits(gold));
}

}  // namespace

BoughtGold::BoughtGold(const Options& options) : Popup({.layout = "recharge/bought", .shines = true}) {
    // While inReview() holds, a month card is announced as plain gold.
    const bool card = options.monthCard && !player().inReview();
    ui.text("whatLabel", tr(card ? "@MonthCardBought" : "@GoldBought"));
    ui.text("goldLabel", tr("@Gold", grouped(options.gold)));
    ui.text("moreLabel",
            options.more > 0 ? tr(options.first ? "@FirstGoldGiven" : "@MoreGoldGiven", grouped(options.more)) : "");
    onTap("confirmBtn", [this] { close(); });
}
