#include "game/Guild/StageBoxes.h"

#include <algorithm>

#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "game/Battle/BattleHost.h"
#include "game/Boss/BossResults.h"
#include "game/LineUp/HeroPicker.h"
#include "game/Player/Gains.h"
#include "net/PlayerTexts.h"
#include "net/requests/Guild.h"
#include "ui/HelpBox.h"
#include "ui/RewardView.h"
#include "ui/RichText.h"
#include "ui/RowList.h"
#include "ui/Toast.h"

namespace {

constexpr int noTries = 2900089, taken = 2900090, busy = 2900094, refusedFight = 2900097, chestHint = 15;

// A line of the log, whose two holes are filled with names and numbers.
Words line(int id, const std::string& first, const std::string& second) {
    std::string text = table("data_union_fubenui_union_fubenui").find(id)["content"].toString();
    std::size_t at = 0;  // behind the last name, which may look like a hole
    for (const std::string& word : {escaped(nameFrom(first)), escaped(nameFrom(second))}) {
        at = text.find("%s", at);
        if (at == text.npos) break;
        text.replace(at, 2, word);
        at += word.size();
    }
    return markup(text);
}

}  // namespace

List<Candidate> strongestFirst(List<Candidate> heroes) {
    const auto worth = [](const Candidate& hero) {
        const Value aptitudes = hero.row()["arr_zizhi"];
        const auto last = std::max(0, std::min(hero.cls, int(aptitudes.size()) - 1));
        return std::tuple(!hero.isOwnFigure(), -aptitudes[last].toInt(), -hero.cls, -hero.level);
    };
    std::ranges::stable_sort(heroes, {}, worth);
    for (auto hero = heroes.begin(); hero != heroes.end(); ++hero) {  // equals of one card stay together
        const auto others =
            std::find_if(hero, heroes.end(), [&](const Candidate& one) { return worth(one) != worth(*hero); });
        std::stable_partition(hero + 1, others, [id = hero->id](const Candidate& one) { return one.id == id; });
    }
    return heroes;
}

StageBox::StageBox(const Options& options)
    : Popup({.layout = "guild/stage", .closers = {"closeBtn", "returnBtn"}}),
      stage_(options.stage),
      row_(table("data_union_fuben_union_fuben").find(options.stage)) {
    ui.icon("icon", Thing::hero(row_["card"].toInt(), 0));
    ui.text("title_lbl", row_["bossname"].toString());
    showInMiddle(ui.get<RewardView>("drops"), rewardsOf(row_, {"dropTypes", "dropIds"}));
    onTap("enterBtn", [this] { tries_ > 0 ? choose() : toast(errorText(noTries)); });
    onClosed([this, changed = options.changed] {
        if (changed_) tell(changed);
    });
    show(options.reply);
}

void StageBox::onEnter() {
    Popup::onEnter();
    if (std::exchange(old_, false)) renew();
}

void StageBox::renew() {
    fetch(*this, request::guildDungeon, {{"id", stage_}}, [this](const Value& reply) { show(reply); });
}

void StageBox::show(const Value& reply) {
    const bool dead = reply["isDead"].toInt(1) == 0;
    const long long life = reply["leftHp"].toLong(), full = std::max(1ll, reply["totalHp"].toLong());
    tries_ = reply["leftCount"].toInt();
    ui.show("enterBtn", !dead);
    ui.show("returnBtn", dead);
    ui.show("dead_icon", dead);
    ui.text("triesLabel", std::to_string(tries_));
    ui.text("blood_lbl", fmt::format("{}/{}", life, full));
    ui.share("addBar", std::min(1.0f, float(double(life) / double(full))));

    List<Words> log;
    long long blows = 0;
    double damage = 0;
    for (const Value& one : reply["ufbdlist"]) {
        const std::string name = one["name"].toString();
        log.push_back(line(1, name, one["damage"].toString()));
        if (one["type"].toInt() == 2) log.push_back(line(2, name, row_["bossname"].toString()));
        const bool own = one["roleId"].toString() == player().id();
        blows += own;
        damage += own ? one["damage"].toDouble() : 0;
    }
    ui.text("attack_lbl", std::to_string(blows));
    ui.text("hurt_lbl", fmt::format("{:.0f}", damage));
    RowList<Words> lines;
    lines.open(ui["listView"], {.rows = [log = std::move(log)] { return log; },
                                .layout = "guild/stage_line",
                                .bind = [](Ui& row, const Words& words) { row.get<RichText>("line").setWords(words); },
                                .empty = tr("@StageUnhurt"),
                                .gap = 4});
}

void StageBox::choose() {
    const auto then = [this](const Value& reply) {
        if (reply["state"].toInt() == 1) return toast(errorText(busy));
        stage().push(*this,
                     std::make_unique<HeroPicker>(HeroPicker::Options{
                         .mode = FormSettingType::BangPaiFuBenType,
                         .heroes = strongestFirst(candidatesFrom(reply["cardsList"])),
                         .needsLead = row_["lead_role"].toInt() == 1,
                         .done = guard([this](HeroPicker& picker, const Squad& squad) { fight(picker, squad); })}));
    };
    send(request::guildDungeonHeroes, {{"sysid", row_["sys_id"]}}, {.then = then});
}

// The picker stays until there is an answer, after which what is known of the boss is old.
void StageBox::fight(const Ref<Scene>& picker, const Squad& squad) {
    enum { Fought, Refused = 2 };
    const auto outcome = [](const Value& reply) { return reply["0"].toInt(); };
    const auto keep = [=](const Value& reply) {
        if (outcome(reply) == Fought) won(rewardsFrom(reply["4"]));
    };
    const auto then = [=, this](const Value& reply) {
        changed_ = true;
        if (outcome(reply) == Refused) {
            stage().pop(picker);
            return tellWhyNot();
        }
        old_ = true;
        const auto end = [](BattleHost& battle, const Value& told) {
            battle.open<BlowBox>({.damage = told["3"].toLong(), .gains = rewardsFrom(told["4"]), .leave = [&battle] {
                                      battle.leave();
                                  }});
        };
        stage().replace(picker, std::make_unique<BattleHost>(Battle{
                                    .kind = BattleKind::GUILD_FUBEN, .stage = stage_, .reply = reply, .end = end}));
    };
    const auto doubtful = [=, this] {
        old_ = changed_ = true;
        stage().pop(picker);
    };
    send(request::fightInGuildDungeon, {{"id", stage_}, {"sysid", row_["sys_id"]}, {"fmt", squadText(squad)}},
         {.keep = keep, .then = then, .doubtful = doubtful});
}

// Others may have been quicker.
void StageBox::tellWhyNot() {
    fetch(*this, request::guildDungeon, {{"id", stage_}}, [this](const Value& reply) {
        show(reply);
        const bool fallen = ui["dead_icon"].visible();
        toast(fallen ? tr("@StageFallen") : errorText(tries_ > 0 ? refusedFight : noTries));
    });
}

StageChest::StageChest(const Options& options) : Popup({.layout = "guild/stage_chest"}) {
    using enum FUBEN_REWARD_STATE;
    ui.text("msg_lbl", hintText(chestHint));
    ui.get<RewardView>("rewards").set(options.prizes);
    ui.show("tag_hasGet", options.state == hasGet);
    ui.show("rewardBtn", options.state != hasGet);
    ui.enable("rewardBtn", options.state == canGet && options.mayTake);
    onTap("rewardBtn", [this, options] { take(options); });
}

void StageChest::take(const Options& options) {
    const auto keep = [prizes = options.prizes](const Value&) { won(prizes); };
    const auto then = [this, told = options.taken](const Value&) {
        toast(errorText(taken));
        tell(told);
        close();
    };
    const auto doubtful = [this, told = options.unsure] {
        tell(told);
        close();
    };
    send(request::takeGuildDungeonReward, {{"id", options.stage}}, {.keep = keep, .then = then, .doubtful = doubtful});
}
