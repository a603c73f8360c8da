/*
 * Lists the holding guild's members who are not at the given gate and sends the chosen one there.
 * A tap goes through confirmAssignment(), which checks the phase and the free places and may ask
 * first, to assignDefender(), which GateScene uses as well. A reply moves the members in the
 * shared battle model and posts the change notice; on failure the screen fetches its data again.
 */
#include "game/GuildBattle/GateAssignmentScene.h"

#include "data/Texts.h"
#include "engine/PendingCalls.h"
#include "game/Player/Guild.h"
#include "net/requests/GuildBattle.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

void fillMemberRow(Ui& row, const HoldingGuildMember& member) {
    fillContestantRow(
        row, member,
        {.details = {{nameOf(member.guildPost) + "  ",
                      paletteColor(member.guildPost == GuildPost::Member ? "note" : "gold")},
                     tr("@GuildTRTotal", member.totalContribution)},
         .actionTitle = tr("@PostHere"),
         .noteBelowButton = member.gateNumber > 0 ? tr("@GuildBattleWallTip3", gateName(member.gateNumber)) : ""});
}

}  // namespace

GateAssignmentScene::GateAssignmentScene(int gateNumber, const Json& replacedRoleId)
    : BaseCityBattleScene("guildbattle/gate_list"), gateNumber_(gateNumber), replacedRoleId_(replacedRoleId) {
    // Starts with gate 0, so members without a gate come first, then those of the other gates in
    // order. For gate 2 that is 0, 1, 3, 4, with the strongest first within each.
    const auto otherMembers = [this] {
        List<HoldingGuildMember> all;
        for (int otherGateNumber = 0; otherGateNumber <= GuildBattle::gateCount; ++otherGateNumber)
            if (otherGateNumber != gateNumber_)
                all.insert(all.end(), guildBattle().defendersAt(otherGateNumber).begin(),
                           guildBattle().defendersAt(otherGateNumber).end());
        return all;
    };
    const auto& defendersHere = guildBattle().defendersAt(gateNumber_);
    const auto replacedDefender = std::ranges::find_if(defendersHere, [&](const HoldingGuildMember& member) {
        return member.roleId.toLong() == replacedRoleId.toLong();
    });
    ui.setText("titleLabel", replacedDefender == defendersHere.end()
                                 ? tr("@GuildMembers")
                                 : tr("@GuildBattleWallBtn2") + " " + replacedDefender->name);
    ui.setText("gateLabel", gateBonusText(gateNumber));
    ui.setVisible("defence_change_btn", false);
    list_.attachTo(
        ui["listView"],
        {.records = otherMembers,
         .layout = contestantRowLayout,
         .fillRow = fillMemberRow,
         .onPartTap = {{"actionBtn", [this](const HoldingGuildMember& member) { confirmAssignment(member); }}}});
    ui.setText("noneLabel", tr("@AllStandHere"));
}

void GateAssignmentScene::refresh() {
    // The right to assign can be lost while the scene is open, for instance when newly loaded data
    // reports another post. The scene then leaves, but not before the running handler is done.
    if (!guildBattle().canManageDefence()) return callAfterCurrentHandler(*this, [this] { scenes().pop(*this); });
    refreshPhaseLabels();
    ui.setText("defence_hero_num", gateName(gateNumber_) + " " + tr("@GuildBattleWallTip2") +
                                       fmt::format("{}/{}", guildBattle().defendersAt(gateNumber_).size(),
                                                   GuildBattle::maxDefendersPerGate));
    list_.refresh();
    ui.setVisible("gateSprite", list_.rowCount() == 0);
    ui.setVisible("noneNode", list_.rowCount() == 0);
}

void GateAssignmentScene::confirmAssignment(const HoldingGuildMember& member) {
    const GuildBattle& battle = guildBattle();
    if (!battle.isCityAtPeace()) return showToast(tr("@GuildBattleWarTips"));
    const bool isAddition = replacedRoleId_.isNull();
    // A replacement passes even at a full gate, as one defender leaves for the one who comes: 10
    // of 10 stays 10 of 10.
    if (isAddition && int(battle.defendersAt(gateNumber_).size()) >= GuildBattle::maxDefendersPerGate)
        return showToast(tr("@GuildBattleWallEnough"));
    // Copies the id, because the call may run only after the popup is answered, when the lists
    // that hold `member` may have been reloaded.
    const auto assign = [=, this, roleId = member.roleId] {
        assignDefender(*this, roleId, gateNumber_, replacedRoleId_, [=, this] {
            // After a replacement the defender to replace is gone, so the scene closes; after an
            // addition it stays open for the next member.
            if (!isAddition) scenes().pop(*this);
        });
    };
    if (member.gateNumber == 0) return assign();
    open<QuestionPopup>({.text = member.name + tr("@GuildBattleWallHasIn", gateName(member.gateNumber)) +
                                 tr("@GuildBattleConfirmChange"),
                         .answers = {{tr("@NO")}, {tr("@Confirm"), assign}}});
}

void assignDefender(BaseCityBattleScene& screen, const Json& roleId, int gateNumber, const Json& replacedRoleId,
                    Scope::Handler onDone) {
    enum { Add = 1, Replace = 3 };
    // An addition goes out as type 1 with ubid 0, a replacement as type 3 with the id of the one
    // who leaves.
    const bool isAddition = replacedRoleId.isNull();
    const auto updateModels = [](const Json& reply) {
        guildBattle().moveDefenders(reply);
        postNotice(GuildBattle::changedNotice);
    };
    const auto then = [onDone = std::move(onDone)](const Json&) {
        if (onDone) onDone();
    };
    send(screen, request::assignDefender,
         {{"type", isAddition ? Add : Replace},
          {"bid", roleId},
          {"ubid", isAddition ? Json(0) : replacedRoleId},
          {"pos", gateNumber}},
         {.updateModels = updateModels, .then = then, .onFailure = [&screen](const RequestError&) {
              screen.refetch();
          }});
}
