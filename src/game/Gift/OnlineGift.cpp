/*
 * Shows the gift for playing time and lets the player take it once it is due. The builder loads
 * the reply into the player model before the constructor runs, because wait reads the due time
 * from that model. A successful claim stores the next state there and closes the popup.
 */
#include "game/Gift/OnlineGift.h"

#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "net/requests/Welfare.h"
#include "ui/Countdown.h"
#include "ui/RewardView.h"

OnlineGift::OnlineGift(Options options) : Popup({.layout = "gift/online"}), things_(rewardsFrom(options.reply["5"])) {
    fullBags_.load(options.reply["6"], options.reply["2"]);
    ui.get<RewardView>("rewards").set(things_);
    onTap("getRewardBtn", [this] { take(); });
    wait();
}

void OnlineGift::wait() {
    const bool over = player().onlineRewardAt().over();
    ui.enable("getRewardBtn", over);
    countDown(ui["time_label"], player().onlineRewardAt(), [this] { ui.enable("getRewardBtn"); });
}

void OnlineGift::take() {
    const auto next = [](const Value& reply) {
        // The claim's reply is laid out differently: its field "2" is handed on as the "4" that
        // the state reply has.
        player().loadOnlineReward(Value::object({{"3", reply["3"]}, {"4", reply["2"]}}));
    };
    // Whoever comes back sees how it stands.
    const auto look = [this] {
        // The popup closes at once, so the handler of this later reply must not use it.
        send(request::onlineGift, {}, {.keep = [](const Value& reply) { player().loadOnlineReward(reply); }});
        close();
    };
    claim(*this, request::takeOnlineGift, {},
          {.things = things_,
           .taken = next,
           .show = [this](const Value&) { close(); },
           .doubtful = look,
           .insists = true,
           .full = fullBags_});
}

void addOnlineGift(Navigator& navigator) {
    const auto build = [](const Value&, const List<Value>& replies) -> std::unique_ptr<Popup> {
        player().loadOnlineReward(replies[0]);
        if (!replies[0]["4"].toBool()) return nullptr;  // that was the last one
        return std::make_unique<OnlineGift>(OnlineGift::Options{replies[0]});
    };
    navigator.add(RewardLayerMgrType::onlineReward, {.build = build});
}
