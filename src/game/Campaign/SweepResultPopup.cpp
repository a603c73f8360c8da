#include "game/Campaign/SweepResultPopup.h"

#include "data/ItemStack.h"
#include "data/Player.h"
#include "data/Price.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/ScrollView.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"

namespace {

constexpr int coins[] = {int(Currency::Experience), int(Currency::Silver), int(Currency::Souls)};
constexpr int columns = 5;
constexpr float rewardHeight = 122, gap = 10;

// The popup is as high as its content, up to the limit of the screen.
Size sizeFor(const Json& fights) {
    constexpr float each = 216, around = 190;
    return {0, popupSizeForHeight(around + each * float(fights.size())).height};
}

}  // namespace

SweepResultPopup::SweepResultPopup(const Options& options)
    : Popup({.layout = "campaign/sweep", .panelSize = sizeFor(options.reply["2"]), .closeButtonNames = {}}) {
    ui.setText("nameLabel", table("data_battle_battle").find(options.stage)["name"].toString());
    const int fights = int(std::min<std::size_t>(options.reply["1"].toInt(), options.reply["2"].size()));
    for (int fight = fights - 1; fight >= 0; --fight)
        addFight(fight, options.reply["2"][fight], options.reply["3"][fight]);
    auto& view = ui.get<ScrollView>("fights");
    view.fitContent(ScrollReset::ToStart);
    onTap("confirmBtn", [this] { close(); });
    onClosed([this, done = options.onClosed] { notifyOpener(done); });
}

// The content grows upwards, so the last fight has to be added first.
void SweepResultPopup::addFight(int fightNumber, const Json& gains, const Json& level) {
    std::map<int, long long> sums;
    List<ItemStack> things;
    for (const ItemStack& gain : itemStacksFrom(gains))
        if (std::ranges::find(coins, gain.id) != std::end(coins))
            sums[gain.id] += gain.count;
        else
            things.push_back(gain);

    Node& content = ui.get<ScrollView>("fights").content();
    if (!things.empty()) {
        const float lines = float((int(things.size()) + columns - 1) / columns);
        auto& rewards = content.makeChild<RewardView>(RewardView::Style{.columnCount = columns, .iconSize = 76});
        rewards.setSize({552, lines * rewardHeight});
        rewards.place({.offset = Point{0, contentHeight_}});
        rewards.setRewards(std::move(things));
        contentHeight_ += lines * rewardHeight;
    }
    Ui block;
    Node& head = content.addChild(loadLayout("campaign/sweep_fight", block),
                                  {.offset = Point{0, contentHeight_}, .anchor = Point{0, 0}});
    contentHeight_ += head.size().height + gap;
    block.setText("numberLabel", tr("@DI") + chineseNumeral(fightNumber + 1) + tr("@Next"));
    for (int i = 0; i < int(std::size(coins)); ++i)
        block.setText(fmt::format("coinLabel{}", i + 1),
                      fmt::format("{} +{}", Item::byId(coins[i]).name(), sums[coins[i]]));
    const CappedAmount exp = player().experience();
    block.setText("levelLabel", levelText(level["lv"].toInt(player().level())));
    block.setShare("expGauge",
                   float(level["exp"].toDouble(exp.current) / std::max(1.0, level["limit"].toDouble(exp.max))));
}
