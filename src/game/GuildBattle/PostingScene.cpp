/*
 * Lists the defenders who stand anywhere but at one gate and moves the tapped one to it, either as
 * an addition or in exchange for a given role. The gate and the replaced id are fixed at
 * construction, and a null id means an addition throughout. A tap goes through postMember, which
 * checks the phase and the limit and may ask first, to postDefender, which sends the request. Its
 * reply is merged into the shared guildBattle() model, and a notice tells of the change.
 */
#include "game/GuildBattle/PostingScene.h"

#include "data/Texts.h"
#include "engine/CallSoon.h"
#include "game/Player/Guild.h"
#include "net/requests/GuildBattle.h"
#include "ui/QuestionPopup.h"
#include "ui/Toast.h"

namespace {

void bind(Ui& row, const Defender& one) {
    show(row, one,
         {.details = {{nameOf(one.post) + "  ", paletteColor(one.post == GuildPost::Member ? "note" : "gold")},
                      tr("@GuildTRTotal", one.contribution)},
          .actionTitle = tr("@PostHere"),
          .note = one.gateNumber > 0 ? tr("@GuildBattleWallTip3", gateName(one.gateNumber)) : ""});
}

}  // namespace

PostingScene::PostingScene(int gate, const Json& replaced)
    : CityBattleScene("guildbattle/gate_list"), gateNumber_(gate), replacedRoleId_(replaced) {
    const auto others = [this] {
        List<Defender> all;
        // Place 0 holds those who stand at no gate, so the count starts there. For gate 2 the
        // lists of 0 and 1 come first, and 2 itself is left out.
        for (int there = 0; there <= GuildBattle::gateCount; ++there)
            if (there != gateNumber_)
                all.insert(all.end(), guildBattle().defendersAt(there).begin(), guildBattle().defendersAt(there).end());
        return all;
    };
    const auto& here = guildBattle().defendersAt(gateNumber_);
    // Ids are compared as numbers. If nobody at the gate has this one, the title below takes its
    // general form and `before` is not dereferenced.
    const auto before =
        std::ranges::find_if(here, [&](const Defender& one) { return one.roleId.toLong() == replaced.toLong(); });
    ui.setText("titleLabel",
               before == here.end() ? tr("@GuildMembers") : tr("@GuildBattleWallBtn2") + " " + before->name);
    ui.setText("gateLabel", gateBonusText(gate));
    ui.setVisible("defence_change_btn", false);
    list_.attachTo(ui["listView"], {.records = others,
                                    .layout = contestantRowLayout,
                                    .fillRow = bind,
                                    .onPartTap = {{"actionBtn", [this](const Defender& one) { postMember(one); }}}});
    ui.setText("noneLabel", tr("@AllStandHere"));
}

void PostingScene::refresh() {
    // Without the right to manage the defence the scene leaves, but through callSoon, so that it
    // is not popped in the middle of its own refresh.
    if (!guildBattle().canManageDefence()) return callSoon(*this, [this] { scenes().pop(*this); });
    showPhase();
    ui.setText("defence_hero_num", gateName(gateNumber_) + " " + tr("@GuildBattleWallTip2") +
                                       fmt::format("{}/{}", guildBattle().defendersAt(gateNumber_).size(),
                                                   GuildBattle::maxDefendersPerGate));
    list_.refresh();
    ui.setVisible("gateSprite", list_.rowCount() == 0);
    ui.setVisible("noneNode", list_.rowCount() == 0);
}

void PostingScene::postMember(const Defender& member) {
    const GuildBattle& battle = guildBattle();
    if (!battle.isAtPeace()) return showToast(tr("@GuildBattleWarTips"));
    const bool adds = replacedRoleId_.isNull();
    // An exchange leaves the number at the gate as it is, so the limit concerns additions alone.
    if (adds && int(battle.defendersAt(gateNumber_).size()) >= GuildBattle::maxDefendersPerGate)
        return showToast(tr("@GuildBattleWallEnough"));
    // The role id is copied, because the question may be answered after `member` is gone.
    const auto go = [=, this, role = member.roleId] {
        postDefender(*this, role, gateNumber_, replacedRoleId_, [=, this] {
            // After an exchange the task is done; after an addition the list stays open for the
            // next one.
            if (!adds) scenes().pop(*this);
        });
    };
    if (member.gateNumber == 0) return go();
    open<QuestionPopup>({.text = member.name + tr("@GuildBattleWallHasIn", gateName(member.gateNumber)) +
                                 tr("@GuildBattleConfirmChange"),
                         .answers = {{tr("@NO")}, {tr("@Confirm"), go}}});
}

void postDefender(CityBattleScene& screen, const Json& roleId, int gateNumber, const Json& replacedRoleId,
                  Scope::Handler done) {
    enum { Add = 1, Replace = 3 };
    const bool adds = replacedRoleId.isNull();
    const auto keep = [](const Json& reply) {
        guildBattle().moveDefenders(reply);
        postNotice(GuildBattle::changedNotice);
    };
    const auto then = [done = std::move(done)](const Json&) {
        if (done) done();
    };
    send(screen, request::postDefender,
         {{"type", adds ? Add : Replace},
          {"bid", roleId},
          {"ubid", adds ? Json(0) : replacedRoleId},
          {"pos", gateNumber}},
         {.updateModels = keep, .then = then, .onFailure = [&screen](const RequestError&) { screen.refetch(); }});
}
