/*
 * Builds a scrollable list of fights with their gains from one sweep reply. For each fight, the
 * gains are split into currencies, which go into the labels of a header, and items, which appear
 * as icons below it. contentHeight_ is the top edge of what has been stacked so far, so each fight
 * starts where the one added before it ended.
 */
#include "game/Campaign/SweepResultPopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/ScrollView.h"
#include "ui/PopupSize.h"
#include "ui/RewardsView.h"

namespace {

constexpr int currencyIds[] = {int(Currency::Experience), int(Currency::Silver), int(Currency::HeroEssence)};
constexpr int columnCount = 5;
constexpr float rewardHeight = 122, gap = 10;

// The popup is as high as its content, up to the limit of the screen.
Size popupSizeFor(const Json& fights) {
    // Two fights ask for 190 + 2 * 216 = 622, before the limit of the screen is applied.
    constexpr float fightHeight = 216, otherHeight = 190;
    return {0, popupSizeForHeight(otherHeight + fightHeight * float(fights.listSize())).height};
}

}  // namespace

SweepResultPopup::SweepResultPopup(const Options& options)
    : Popup({.layout = "campaign/sweep", .panelSize = popupSizeFor(options.sweepReply["2"]), .closeButtonNames = {}}) {
    ui.setText("nameLabel", table("data_battle_battle").find(options.stageId)["name"].toString());
    // The reply states the count apart from the list of gains. The smaller of both keeps the loop
    // within the list.
    const int fights = int(std::min<std::size_t>(options.sweepReply["1"].toInt(), options.sweepReply["2"].listSize()));
    for (int fight = fights - 1; fight >= 0; --fight)
        addFightOnTop(fight, options.sweepReply["2"][fight], options.sweepReply["3"][fight]);
    auto& view = ui.get<ScrollView>("fights");
    view.fitContent(ScrollReset::ToStart);
    onTap("confirmBtn", [this] { close(); });
    // The callback is copied because the options, passed by reference, need not outlive the
    // constructor.
    setCloseHandler([this, done = options.onClosed] { notifyOpener(done); });
}

// The content grows upwards, so the last fight has to be added first.
void SweepResultPopup::addFightOnTop(int fightIndex, const Json& gains, const Json& levelAndExperience) {
    std::map<int, long long> currencyCounts;
    List<ItemStack> items;
    for (const ItemStack& gain : itemStacksFrom(gains))
        if (std::ranges::find(currencyIds, gain.id) != std::end(currencyIds))
            currencyCounts[gain.id] += gain.count;
        else
            items.push_back(gain);

    // The icons come before the header because the later node sits higher: this way the header
    // stands above its own items.
    Node& content = ui.get<ScrollView>("fights").content();
    if (!items.empty()) {
        // An incomplete line takes the full height: 11 items give (11 + 4) / 5 = 3 lines, which
        // are 366 high.
        const float lineCount = float((int(items.size()) + columnCount - 1) / columnCount);
        auto& rewards = content.makeChild<RewardsView>(RewardsView::Style{.columnCount = columnCount, .iconSize = 76});
        rewards.setSize({552, lineCount * rewardHeight});
        rewards.place({.offset = Point{0, contentHeight_}});
        rewards.setRewards(std::move(items));
        contentHeight_ += lineCount * rewardHeight;
    }
    Ui fightUi;
    Node& header = content.addChild(loadLayout("campaign/sweep_fight", fightUi),
                                    {.offset = Point{0, contentHeight_}, .anchor = Point{0, 0}});
    contentHeight_ += header.size().height + gap;
    fightUi.setText("numberLabel", tr("@DI") + chineseNumeralUpToTen(fightIndex + 1) + tr("@Next"));
    for (int i = 0; i < int(std::size(currencyIds)); ++i)
        fightUi.setText(
            fmt::format("coinLabel{}", i + 1),
            fmt::format("{} +{}", Item::fromItemTable(currencyIds[i]).name(), currencyCounts[currencyIds[i]]));
    // Level, experience and limit fall back to the player's current values if the reply lacks
    // them. The lower bound of 1 prevents a division by zero.
    const SoftCappedAmount exp = player().experience();
    fightUi.setText("levelLabel", levelText(levelAndExperience["lv"].toInt(player().level())));
    fightUi.setShare("expGauge", float(levelAndExperience["exp"].toDouble(exp.current) /
                                       std::max(1.0, levelAndExperience["limit"].toDouble(exp.softMax))));
}
