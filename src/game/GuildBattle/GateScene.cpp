#include "game/GuildBattle/GateScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/GuildBattle/CityFights.h"
#include "game/GuildBattle/PostingScene.h"
#include "game/LineUp/OpponentBox.h"
#include "game/LineUp/OtherLineUp.h"
#include "net/requests/GuildBattle.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

GateScene::GateScene(int gate) : CityScreen("guildbattle/gate_list"), gate_(gate) {
    ui.text("titleLabel", nameOfGate(gate));
    ui.text("gateLabel", powerOfGate(gate));
    list_.open(ui["listView"], {.rows = [this] { return guildBattle().at(gate_); },
                                .layout = playerRow,
                                .bind = [this](Ui& row, const Defender& one) { bind(row, one); },
                                .touch = {{"actionBtn", [this](const Defender& one) { act(one); }}}});
    ui.text("noneLabel", tr("@NobodyAtGate"));
    onTap("defence_change_btn", [this] { add(); });
    renewDefence();  // the server may have refused to tell who stands here when the city was opened
}

void GateScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const std::size_t all = battle.at(gate_).size();
    showPhase();
    ui.text("defence_hero_num", battle.atWar()
                                    ? tr("@GuildBattleWallTip4") + fmt::format("{}/{}", battle.standing(gate_), all)
                                    : tr("@GuildBattleWallTip2") + fmt::format("{}/{}", all, GuildBattle::mostAtGate));
    ui.show("defence_change_btn", battle.holds() && !battle.atWar());
    list_.refresh();
    ui.show("gateSprite", list_.count() == 0);  // the rows would leave only a part of it in view
    ui.show("noneNode", battle.knowsDefenders() && all == 0);
    ui.show("defence_hero_num", battle.knowsDefenders());
}

void GateScene::bind(Ui& row, const Defender& one) const {
    const GuildBattle& battle = guildBattle();
    PlayerRow shown = one;
    shown.rank = 0;
    shown.guild = battle.city().holder;
    const bool fallen = !battle.stands(one);
    const char* action = battle.atWar() ? "@Challenge" : battle.holds() ? "@GuildBattleWallBtn2" : "@chakanzhenrong";
    ::show(row, shown, {.action = fallen ? "" : tr(action), .note = fallen ? tr("@Dead") : ""});
}

void GateScene::act(const Defender& one) {
    const GuildBattle& battle = guildBattle();
    if (battle.atWar()) return battle.holds() ? toast(tr("@GuildBattleWarTips3")) : challenge(one);
    if (!battle.holds()) return showLineUp(*this, one.account);
    if (!battle.atPeace()) return toast(tr("@GuildBattleWarTips"));
    if (!battle.leads()) return toast(tr("@GuildBattleWarTips2"));
    stage().push(*this, std::make_unique<PostingScene>(gate_, one.id));
}

// Leaders choose somebody, everybody else goes there himself.
void GateScene::add() {
    const GuildBattle& battle = guildBattle();
    if (!battle.atPeace()) return toast(tr("@GuildBattleWarTips"));
    if (int(battle.at(gate_).size()) >= GuildBattle::mostAtGate) return toast(tr("@GuildBattleWallEnough"));
    if (battle.leads()) return stage().push(*this, std::make_unique<PostingScene>(gate_));
    const auto go = [this] { postDefender(*this, Value(player().id()).toLong(), gate_); };
    const int before = battle.ownGate();
    if (before == 0) return go();
    const std::string stands = tr("@Nin") + tr("@GuildBattleWallHasIn", nameOfGate(before));
    if (before == gate_) return toast(stands);
    open<Ask>({.text = stands + tr("@GuildBattleConfirmChange"), .answers = {{tr("@NO")}, {tr("@Confirm"), go}}});
}

void GateScene::challenge(const Defender& one) {
    const auto then = [this, id = one.id](const Value& reply) {
        const CityOpponent opponent{CityFight::Defender, id, reply["name"].toString(), reply["attack"].toLong()};
        const auto fight = [this, opponent] {
            summary_->close();
            attack(*this, opponent);
        };
        summary_ = openOnce<OpponentBox>({.title = tr("@Challenge"),
                                          .name = opponent.name,
                                          .power = opponent.power,
                                          .heroes = reply["cards"],
                                          .fight = fight});
    };
    send(request::cityDefender, {{"type", 1}, {"aid", one.id}}, {.then = then});
}
