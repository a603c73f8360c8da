#include "game/Friend/FriendDuel.h"

#include "data/Player.h"
#include "data/Reward.h"
#include "data/Texts.h"
#include "engine/Effect.h"
#include "engine/Sound.h"
#include "game/Battle/BattleHost.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/Social.h"
#include "ui/Jumps.h"
#include "ui/Toast.h"

namespace {

using enum GAME_STATE;

struct FriendPKResultLayer : Popup {
    struct Options {
        Value duel;
        bool won;
    };
    explicit FriendPKResultLayer(const Options& options)
        : Popup({.layout = options.won ? "friend/friend_win" : "huodong/yabiao_lost"}) {
        sound().play(options.won ? "u_shengli" : "u_shibai");
        ui.text("player_name_left", player().name());
        ui.text("player_name_right", options.duel["name"].toString());
        ui.text("battle_value_left", countText(player().power()));
        ui.text("battle_value_right", countText(options.duel["battlepoint"].toLong()));
        auto& title = ui["tag_title_anim"].make<Effect>(fmt::format("{}?word={}", options.won ? "stamp" : "stamp_blue",
                                                                    tr(options.won ? "@BattleWon" : "@BattleLost")));
        run(title, play());
        onTap("confirmBtn", [this] { back(); });
        onTap("replayBtn", [duel = options.duel] { navigator().setState(STATE_FRIEND_PK, duel); });
        if (options.won) {
            onTap("zhenrongBtn", [this, account = options.duel["id"].toString()] { showLineUp(*this, account); });
            onTap("zhanbaoBtn", [] { toast(tr("@OpenSoon")); });
        } else {
            setJumps(ui,
                     {{"wujiangBtn", STATE_XIAKE},
                      {"zhuangbeiBtn", STATE_EQUIPMENT},
                      {"goZhenrongBtn", STATE_ZHENRONG},
                      {"heroRewardBtn", STATE_JIANGHULU},
                      {"zhenqiBtn", STATE_JINGYUAN}},
                     [](Destination to) { navigator().open(to); });
        }
    }
    void back() override { navigator().changeState(STATE_FRIENDS); }
};

}  // namespace

void fightFriend(Scope& asking, const Friend& opponent) {
    const auto then = [=](const Value& reply) {
        navigator().changeState(
            STATE_FRIEND_PK,
            Value::object(
                {{"data", reply}, {"id", opponent.account}, {"name", opponent.name}, {"battlepoint", opponent.power}}));
    };
    send(asking, request::fightFriend, {{"facc", opponent.account}}, {.then = then});
}

std::unique_ptr<Scene> duelScene(const Value& duel) {
    const Value fight = duel["data"]["battle"];
    return std::make_unique<BattleHost>(Battle{
        .kind = BattleKind::FRIEND_PK,
        .reply = fight,
        .end =
            [=](BattleHost& battle, const Value&) {
                battle.open<FriendPKResultLayer>({.duel = duel, .won = fight["1"][0].toInt() == 1});
            },
        .leave = [] { navigator().changeState(STATE_FRIENDS); },
        .opponent = duel["name"].toString(),
    });
}
