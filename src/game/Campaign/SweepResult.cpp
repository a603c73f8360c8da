/*
 * Shows the outcome of a series of fights as a scrollable column of blocks, built in the
 * constructor from one reply. Its part "1" gives the number of fights, "2" the gains and "3" the
 * level data of each fight. The blocks are stacked upwards, and height_ carries the next free
 * position from one to the next.
 */
#include "game/Campaign/SweepResult.h"

#include "data/Player.h"
#include "data/Price.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/ScrollView.h"
#include "ui/RewardView.h"
#include "ui/Sections.h"

namespace {

constexpr int coins[] = {int(Currency::Experience), int(Currency::Silver), int(Currency::Souls)};
constexpr int columns = 5;
constexpr float rewardHeight = 122, gap = 10;

// As many as the screen allows are seen at once, and one alone leaves no empty paper.
Size sizeFor(const Value& fights) {
    // Three fights ask for 190 + 3 * 216 = 838, which popupSize() then turns into the actual
    // height.
    constexpr float each = 216, around = 190;
    return {0, popupSize(around + each * float(fights.size())).height};
}

}  // namespace

SweepResult::SweepResult(const Options& options)
    : Popup({.layout = "campaign/sweep", .size = sizeFor(options.reply["2"]), .closers = {}}) {
    ui.text("nameLabel", table("data_battle_battle").find(options.stage)["name"].toString());
    // The smaller number wins, so that the loop does not ask for gains beyond the end of the list.
    const int fights = int(std::min<std::size_t>(options.reply["1"].toInt(), options.reply["2"].size()));
    for (int fight = fights - 1; fight >= 0; --fight) add(fight, options.reply["2"][fight], options.reply["3"][fight]);
    auto& view = ui.get<ScrollView>("fights");
    view.fitContent(Keep::Top);
    onTap("confirmBtn", [this] { close(); });
    // The options are a reference that may be gone when the popup closes, so done is copied into
    // the handler.
    onClosed([this, done = options.done] { tell(done); });
}

// From below, so that the first one ends up on top.
void SweepResult::add(int fight, const Value& gains, const Value& level) {
    std::map<int, long long> sums;
    List<Reward> things;
    for (const Reward& gain : rewardsFrom(gains))
        if (std::ranges::find(coins, gain.id) != std::end(coins))
            sums[gain.id] += gain.count;
        else
            things.push_back(gain);

    Node& content = ui.get<ScrollView>("fights").content();
    if (!things.empty()) {
        // Rounds up to full lines: 6 things give (6 + 4) / 5 = 2 lines, 5 give 1.
        const float lines = float((int(things.size()) + columns - 1) / columns);
        auto& rewards = content.make<RewardView>(RewardView::Form{.columns = columns, .icon = 76});
        rewards.setSize({552, lines * rewardHeight});
        rewards.place({.at = Point{0, height_}});
        rewards.set(std::move(things));
        height_ += lines * rewardHeight;
    }
    Ui block;
    Node& head =
        content.add(loadLayout("campaign/sweep_fight", block), {.at = Point{0, height_}, .anchor = Point{0, 0}});
    height_ += head.size().height + gap;
    block.text("numberLabel", tr("@DI") + numeral(fight + 1) + tr("@Next"));
    // A currency without gains is created with 0 by the access to sums and appears as +0.
    for (int i = 0; i < int(std::size(coins)); ++i)
        block.text(fmt::format("coinLabel{}", i + 1),
                   fmt::format("{} +{}", Thing::item(coins[i]).name(), sums[coins[i]]));
    const Amount exp = player().exp();
    block.text("levelLabel", levelText(level["lv"].toInt(player().level())));
    block.share("expGauge", float(level["exp"].toDouble(exp.now) / std::max(1.0, level["limit"].toDouble(exp.full))));
}
