#include "game/CrossContest/WinePopup.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/CrossContest/CrossContest.h"
#include "game/Player/Gains.h"
#include "net/requests/Contest.h"
#include "ui/ItemInfo.h"
#include "ui/RewardView.h"
#include "ui/Toast.h"

namespace {

struct Way {
    // The id of the choice in `crossContestSetting`.
    int constant;
    const char* text;
};
constexpr Way ways[] = {{11, "@kfs_jingjiuhuode"}, {13, "@kfs_yizuifangxiuhuode"}};
constexpr int tooFew = 300001;

}  // namespace

WinePopup::WinePopup(Options options) : Popup({.layout = "kuafu/toast"}), options_(std::move(options)) {
    for (int way = 0; way < int(std::size(ways)); ++way) {
        const Json wine = crossContestSetting(ways[way].constant);
        const Item thing{.kind = ItemKind(wine["type"].toInt()), .id = wine["item"].toInt()};
        const std::string number = std::to_string(way + 1);
        const int needed = wine["num"].toInt();
        ui.setIcon("iconSprite0" + number, thing, {.showsName = true});
        onTap("iconSprite0" + number, [thing] { showItemInfo(thing); });
        ui.setText("countLabel0" + number, fmt::format("{}/{}", options_.cupCount, needed),
                   paletteColor(options_.cupCount < needed ? "bad" : "good"));
        ui.setText("descLabel0" + number, tr(ways[way].text));
        onTap("jingjiu_btn0" + number, [=, this] { raiseCup(way); });
    }
}

void WinePopup::raiseCup(int cupChoice) {
    const int needed = crossContestSetting(ways[cupChoice].constant)["num"].toInt();
    if (options_.cupCount < needed) return showToast(errorText(tooFew));
    const auto keep = [](const Json& reply) {
        // The wine belongs to the gifts.
        player().markOutdated(ItemKind::Gift);
        addGains(itemStacksFrom(reply));
    };
    const auto then = [this](const Json& reply) {
        notifyOpener(options_.onDone);
        close();
        showRewards(itemStacksFrom(reply));
    };
    send(request::toastCrossContestChampions, {{"operType", cupChoice}},
         {.updateModels = keep, .then = then, .onLostReply = [this] { close(); }});
}
