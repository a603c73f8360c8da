/*
 * Offers two ways to drink to the champions, each with its reward, its cost in cups and a button.
 * The constructor fills both from the constants table, and drink compares the cost with the
 * player's cups before it sends the request. A successful reply updates the player's data, informs
 * the opener, closes the box and shows the rewards.
 */
#include "game/CrossContest/ToastBox.h"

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
    int constant;  // its line in the table
    const char* text;
};
// The order matters: the index is sent as operType, and index + 1 ends the widget names, so the
// second entry belongs to "jingjiu_btn02".
constexpr Way ways[] = {{11, "@kfs_jingjiuhuode"}, {13, "@kfs_yizuifangxiuhuode"}};
constexpr int tooFew = 300001;

}  // namespace

ToastBox::ToastBox(Options options) : Popup({.layout = "kuafu/toast"}), options_(std::move(options)) {
    for (int way = 0; way < int(std::size(ways)); ++way) {
        const Value wine = crossConstant(ways[way].constant);
        const Thing thing{.kind = ITEM_TYPE(wine["type"].toInt()), .id = wine["item"].toInt()};
        const std::string number = std::to_string(way + 1);
        const int needed = wine["num"].toInt();
        ui.icon("iconSprite0" + number, thing, {.name = true});
        onTap("iconSprite0" + number, [thing] { showInfo(thing); });
        ui.text("countLabel0" + number, fmt::format("{}/{}", options_.cups, needed),
                palette(options_.cups < needed ? "bad" : "good"));
        ui.text("descLabel0" + number, tr(ways[way].text));
        onTap("jingjiu_btn0" + number, [=, this] { drink(way); });
    }
}

void ToastBox::drink(int way) {
    const int needed = crossConstant(ways[way].constant)["num"].toInt();
    // The button is not disabled when cups are short, so the check is made here and nothing is
    // sent.
    if (options_.cups < needed) return toast(errorText(tooFew));
    const auto keep = [](const Value& reply) {
        player().outdate(ITEM_TYPE::lipin);  // the wine
        won(rewardsFrom(reply));
    };
    const auto then = [this](const Value& reply) {
        tell(options_.toasted);
        close();
        showRewards(rewardsFrom(reply));
    };
    // In the doubtful case the box just closes, without calling options_.toasted or showing
    // rewards.
    send(request::toastChampions, {{"operType", way}}, {.keep = keep, .then = then, .doubtful = [this] { close(); }});
}
