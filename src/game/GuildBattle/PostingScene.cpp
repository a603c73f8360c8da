#include "game/GuildBattle/PostingScene.h"

#include "data/Texts.h"
#include "engine/Soon.h"
#include "game/Player/Guild.h"
#include "net/requests/GuildBattle.h"
#include "ui/Ask.h"
#include "ui/Toast.h"

namespace {

void bind(Ui& row, const Defender& one) {
    show(row, one,
         {.facts = {{nameOf(one.job) + "  ", palette(one.job == GUILD_JOB_TYPE::normal ? "note" : "gold")},
                    tr("@GuildTRTotal", one.contribution)},
          .action = tr("@PostHere"),
          .note = one.gate > 0 ? tr("@GuildBattleWallTip3", nameOfGate(one.gate)) : ""});
}

}  // namespace

PostingScene::PostingScene(int gate, const Value& replaced)
    : CityScreen("guildbattle/gate_list"), gate_(gate), replaced_(replaced) {
    const auto others = [this] {
        List<Defender> all;
        for (int there = 0; there <= GuildBattle::gates; ++there)
            if (there != gate_) all.insert(all.end(), guildBattle().at(there).begin(), guildBattle().at(there).end());
        return all;
    };
    const auto& here = guildBattle().at(gate_);
    const auto before =
        std::ranges::find_if(here, [&](const Defender& one) { return one.id.toLong() == replaced.toLong(); });
    ui.text("titleLabel", before == here.end() ? tr("@GuildMembers") : tr("@GuildBattleWallBtn2") + " " + before->name);
    ui.text("gateLabel", powerOfGate(gate));
    ui.show("defence_change_btn", false);
    list_.open(ui["listView"],
               {.rows = others, .layout = playerRow, .bind = bind, .touch = {{"actionBtn", [this](const Defender& one) {
                                                                                  choose(one);
                                                                              }}}});
    ui.text("noneLabel", tr("@AllStandHere"));
}

void PostingScene::refresh() {
    if (!guildBattle().leads()) return soon(*this, [this] { stage().pop(*this); });  // the city was lost, or his post
    showPhase();
    ui.text("defence_hero_num", nameOfGate(gate_) + " " + tr("@GuildBattleWallTip2") +
                                    fmt::format("{}/{}", guildBattle().at(gate_).size(), GuildBattle::mostAtGate));
    list_.refresh();
    ui.show("gateSprite", list_.count() == 0);
    ui.show("noneNode", list_.count() == 0);
}

void PostingScene::choose(const Defender& one) {
    const GuildBattle& battle = guildBattle();
    if (!battle.atPeace()) return toast(tr("@GuildBattleWarTips"));
    const bool adds = replaced_.isNull();
    if (adds && int(battle.at(gate_).size()) >= GuildBattle::mostAtGate) return toast(tr("@GuildBattleWallEnough"));
    const auto go = [=, this, role = one.id] {
        postDefender(*this, role, gate_, replaced_, [=, this] {
            if (!adds) stage().pop(*this);
        });
    };
    if (one.gate == 0) return go();
    open<Ask>({.text = one.name + tr("@GuildBattleWallHasIn", nameOfGate(one.gate)) + tr("@GuildBattleConfirmChange"),
               .answers = {{tr("@NO")}, {tr("@Confirm"), go}}});
}

void postDefender(CityScreen& asking, const Value& role, int gate, const Value& replaced, Scope::Handler done) {
    enum { Add = 1, Replace = 3 };
    const bool adds = replaced.isNull();
    const auto keep = [](const Value& reply) {
        guildBattle().move(reply);
        post(GuildBattle::changed);
    };
    const auto then = [done = std::move(done)](const Value&) {
        if (done) done();
    };
    send(asking, request::postDefender,
         {{"type", adds ? Add : Replace}, {"bid", role}, {"ubid", adds ? Value(0) : replaced}, {"pos", gate}},
         {.keep = keep, .then = then, .failed = [&asking](const Refusal&) { asking.renew(); }});
}
