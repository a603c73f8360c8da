/*
 * Shows the defenders of one gate and lets the player act on them. The list takes its rows from
 * the shared battle model, and what a tap on a row does depends on the phase and on whether the
 * player's guild holds the city. Changes of the defence go through GateAssignmentScene or
 * assignDefender(), while a challenge first fetches the opponent's cards and then leads on to the
 * choice of heroes.
 */
#include "game/GuildBattle/GateScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/GuildBattle/CityFights.h"
#include "game/GuildBattle/GateAssignmentScene.h"
#include "game/LineUp/OpponentPopup.h"
#include "game/LineUp/OtherLineUpPopup.h"
#include "net/requests/GuildBattle.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

GateScene::GateScene(int gateNumber) : BaseCityBattleScene("guildbattle/gate_list"), gateNumber_(gateNumber) {
    ui.setText("titleLabel", gateName(gateNumber));
    ui.setText("gateLabel", gateBonusText(gateNumber));
    list_.attachTo(ui["listView"],
                   {.records = [this] { return guildBattle().defendersAt(gateNumber_); },
                    .layout = contestantRowLayout,
                    .fillRow = [this](Ui& row, const HoldingGuildMember& defender) { fillRow(row, defender); },
                    .onPartTap = {{"actionBtn", [this](const HoldingGuildMember& defender) {
                                       viewChallengeOrReplaceDefender(defender);
                                   }}}});
    ui.setText("noneLabel", tr("@NobodyAtGate"));
    onTap("defence_change_btn", [this] { assignSelfOrChooseDefender(); });
    refetchGatesAndBeast();  // The first request may have been refused.
}

void GateScene::refresh() {
    const GuildBattle& battle = guildBattle();
    const std::size_t defenderCount = battle.defendersAt(gateNumber_).size();
    refreshPhaseLabels();
    // In war this counts those who still stand among those assigned, otherwise those assigned
    // among the places. With 9 assigned and 2 fallen that is 7/9 in war and 9/10 in peace.
    ui.setText("defence_hero_num",
               battle.isCityAtWar() ? tr("@GuildBattleWallTip4") +
                                          fmt::format("{}/{}", battle.standingDefenderCount(gateNumber_), defenderCount)
                                    : tr("@GuildBattleWallTip2") +
                                          fmt::format("{}/{}", defenderCount, GuildBattle::maxDefendersPerGate));
    // Stays visible during preparation too, where a tap is answered with a message instead of a
    // change.
    ui.setVisible("defence_change_btn", battle.ownGuildHoldsCity() && !battle.isCityAtWar());
    list_.refresh();
    ui.setVisible("gateSprite", list_.rowCount() == 0);  // Rows would cover most of the picture.
    // An empty list says nothing about the gate until the defenders are known, so the note waits
    // for them.
    ui.setVisible("noneNode", battle.knowsDefenders() && defenderCount == 0);
    ui.setVisible("defence_hero_num", battle.knowsDefenders());
}

void GateScene::fillRow(Ui& row, const HoldingGuildMember& defender) const {
    const GuildBattle& battle = guildBattle();
    Contestant shown = defender;
    shown.position = 0;
    shown.guildName = battle.city().holderName;
    // Can be true only in war, since isStanding() ignores the fall at other times. Such a row gets
    // the note of death in place of a button title.
    const bool fallen = !battle.isStanding(defender);
    const char* action = battle.isCityAtWar()         ? "@Challenge"
                         : battle.ownGuildHoldsCity() ? "@GuildBattleWallBtn2"
                                                      : "@chakanzhenrong";
    ::fillContestantRow(row, shown,
                        {.actionTitle = fallen ? "" : tr(action), .noteBelowButton = fallen ? tr("@Dead") : ""});
}

void GateScene::viewChallengeOrReplaceDefender(const HoldingGuildMember& defender) {
    const GuildBattle& battle = guildBattle();
    // War is settled here: the holding guild gets a message, as these are its own defenders, and
    // others get the challenge. The checks below thus see only peace or preparation; in both,
    // outsiders may view the line-up, while a replacement needs peace and the right to manage.
    if (battle.isCityAtWar())
        return battle.ownGuildHoldsCity() ? showToast(tr("@GuildBattleWarTips3")) : openOpponentPopup(defender);
    if (!battle.ownGuildHoldsCity()) return openOtherLineUp(*this, defender.account);
    if (!battle.isCityAtPeace()) return showToast(tr("@GuildBattleWarTips"));
    if (!battle.canManageDefence()) return showToast(tr("@GuildBattleWarTips2"));
    scenes().push(*this, std::make_unique<GateAssignmentScene>(gateNumber_, defender.roleId));
}

// Leaders choose a member for the gate; other members can only assign themselves.
void GateScene::assignSelfOrChooseDefender() {
    const GuildBattle& battle = guildBattle();
    if (!battle.isCityAtPeace()) return showToast(tr("@GuildBattleWarTips"));
    // Comes before leaders and other members part ways, so a full gate takes no addition from
    // either. A leader can still replace someone through a row.
    if (int(battle.defendersAt(gateNumber_).size()) >= GuildBattle::maxDefendersPerGate)
        return showToast(tr("@GuildBattleWallEnough"));
    if (battle.canManageDefence()) return scenes().push(*this, std::make_unique<GateAssignmentScene>(gateNumber_));
    const auto assignSelf = [this] { assignDefender(*this, Json(player().id()).toLong(), gateNumber_); };
    const int currentGateNumber = battle.ownGateNumber();
    // 0 means no gate, so there is nothing to give up and no need to ask. A player already at this
    // gate gets a message, one at another gate must confirm the move.
    if (currentGateNumber == 0) return assignSelf();
    const std::string positionText = tr("@Nin") + tr("@GuildBattleWallHasIn", gateName(currentGateNumber));
    if (currentGateNumber == gateNumber_) return showToast(positionText);
    open<QuestionPopup>({.text = positionText + tr("@GuildBattleConfirmChange"),
                         .answers = {{tr("@NO")}, {tr("@Confirm"), assignSelf}}});
}

void GateScene::openOpponentPopup(const HoldingGuildMember& defender) {
    // Keeps the id by value, as the lists that hold `defender` may be reloaded before the reply
    // arrives.
    const auto then = [this, id = defender.roleId](const Json& reply) {
        const CityOpponent opponent{CityOpponentKind::Defender, id, reply["name"].toString(), reply["attack"].toLong()};
        const auto fight = [this, opponent] {
            opponentPopup_->close();
            chooseHeroesForCityFight(*this, opponent);
        };
        opponentPopup_ = findOrOpen<OpponentPopup>({.title = tr("@Challenge"),
                                                    .name = opponent.name,
                                                    .power = opponent.power,
                                                    .heroRecords = reply["cards"],
                                                    .onFight = fight});
    };
    send(request::cityDefender, {{"type", 1}, {"aid", defender.roleId}}, {.then = then});
}
