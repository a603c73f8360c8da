/*
 * Lets the player choose between two ways of drinking to the champions, which differ in cost and
 * reward. The constructor reads each choice from the settings and fills its icon, cup count and
 * button. A tap leads to drinkAndClose, which checks the cups, sends the choice and, on success,
 * updates the player's data before the opener is notified and the rewards are shown.
 */
#include "game/CrossContest/WinePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/ItemInfo.h"
#include "ui/RewardsView.h"
#include "ui/Toast.h"

namespace {

struct CupChoice {
    // The id of the choice in `crossContestSettingRow`.
    int settingId;
    const char* text;
};
// The position in this array is also the operType of the request, and position + 1 is the widget
// number, so reordering the entries changes what is sent.
constexpr CupChoice cupChoices[] = {{11, "@kfs_jingjiuhuode"}, {13, "@kfs_yizuifangxiuhuode"}};
constexpr int notEnoughCupsText = 300001;

}  // namespace

WinePopup::WinePopup(Options options) : Popup({.layout = "kuafu/toast"}), options_(std::move(options)) {
    for (int choice = 0; choice < int(std::size(cupChoices)); ++choice) {
        const Json wine = crossContestSettingRow(cupChoices[choice].settingId);
        const Item reward{.kind = ItemKind(wine["type"].toInt()), .id = wine["item"].toInt()};
        const std::string number = std::to_string(choice + 1);
        const int needed = wine["num"].toInt();
        ui.setIcon("iconSprite0" + number, reward, {.showsName = true});
        onTap("iconSprite0" + number, [reward] { showItemInfo(reward); });
        // With 3 cups owned and 10 needed this reads "3/10" in the "bad" colour. Having exactly
        // enough counts as "good".
        ui.setText("countLabel0" + number, fmt::format("{}/{}", options_.ownedCupCount, needed),
                   paletteColor(options_.ownedCupCount < needed ? "bad" : "good"));
        ui.setText("descLabel0" + number, tr(cupChoices[choice].text));
        onTap("jingjiu_btn0" + number, [=, this] { drinkAndClose(choice); });
    }
}

void WinePopup::drinkAndClose(int cupCountIndex) {
    const int needed = crossContestSettingRow(cupChoices[cupCountIndex].settingId)["num"].toInt();
    // A choice that costs too much can still be tapped, so it is stopped here with an error text
    // and no request.
    if (options_.ownedCupCount < needed) return showToast(errorText(notEnoughCupsText));
    // This captures nothing from the popup, so updating the player's data does not depend on the
    // popup still being there.
    const auto updateModels = [](const Json& reply) {
        // The wine belongs to the gifts.
        player().markItemsOutdated(ItemKind::Gift);
        applyGains(itemStacksFrom(reply));
    };
    const auto then = [this](const Json& reply) {
        notifyOpener(options_.onDrunk);
        close();
        showRewards(itemStacksFrom(reply));
    };
    // After a lost reply it is unknown whether the cups were drunk. The popup closes without
    // notifying the opener or showing rewards.
    send(request::drinkToCrossContestChampions, {{"operType", cupCountIndex}},
         {.updateModels = updateModels, .then = then, .onLostReply = [this] { close(); }});
}
