#include "game/Boss/BossScene.h"

#include "data/Levels.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "engine/Random.h"
#include "engine/Sound.h"
#include "game/Battle/BattleHost.h"
#include "game/Boss/BossResults.h"
#include "game/Core/Daytime.h"
#include "game/Core/WayOut.h"
#include "game/LineUp/PlacesBox.h"
#include "game/Owned/Growth.h"
#include "game/Player/Gains.h"
#include "ui/Ask.h"
#include "ui/Badges.h"
#include "ui/Jumps.h"
#include "ui/Paying.h"
#include "ui/RichText.h"
#include "ui/Toast.h"

namespace {

constexpr double pollPeriod = 5, beforeNext = 5;
enum Told { StillFallen = 1400, Inspired, NotInspired, InspiredEnough, SilverRests, IsUp };

// What the world's server numbers, the guilds' server names.
Value part(const Value& reply, const char* number, const char* name) {
    return reply.has(name) ? reply[name] : reply[number];
}

Value prices() {
    return table("data_bossguwu_bossguwu").one();
}

std::string listed(const List<Reward>& gains) {
    std::string all;
    for (const Reward& gain : gains) all += fmt::format("{}{}*{}", all.empty() ? "" : ",", gain.name(), gain.count);
    return all;
}

}  // namespace

void showBoss(Scope& screen, Ui& ui, int card) {
    constexpr float usual = 490;  // so much room it has on most screens
    Node& picture = ui["boss_icon"];
    ui.picture("boss_icon", Thing::hero(card).large());
    picture.setScale(std::clamp(ui["boss_room"].size().height / usual, 0.5f, 1.3f));
    screen.run(picture, forever(sequence(moveBy(0.7, {0, 10}, Ease::InOut), wait(0.2),
                                         moveBy(0.7, {0, -10}, Ease::InOut), wait(0.2))));
}

BossScene::BossScene(Boss boss, const Value& state)
    : BaseScene({.content = "boss/fight", .bottom = "", .background = "battle/zhulongdian"}), boss_(std::move(boss)) {
    showBoss(*this, ui, boss_.card);
    ui.text("guwu_gold_num", prices()["coin"].toString());
    ui.text("guwu_silver_num", prices()["silver"].toString());
    onTap("attackBtn", [this] {
        if (mayGrow({{upAt_.over(), errorText(StillFallen)}}) && life_ > 0) strike();
    });
    onTap("autoBtn", [this] { strikeByItself(); });
    onTap("silverBtn", [this] { inspire(Use::Silver); });
    onTap("goldBtn", [this] { inspire(Use::Gold); });
    onTap("fuhuoBtn", [this] { rise(); });
    onTap("buzhenBtn", [this] { arrangeOwnLineUp(*this); });
    onTap("shuchuBtn", [this] { boss_.ranks(*this); });
    onTap("extraRewardBtn", [this] { boss_.prizes(*this); });
    sound().music("sound/" + table("data_huodong_huodong").find(6)["bgm"].toString());

    showState(state);
    every(1, [this] { tick(); }, {.real = true});
    poll(polls_, pollPeriod, {boss_.state, boss_.values, {.then = [this](const Value& reply) { showState(reply); }}});
    if (boss_.byItself) strikeByItself();
}

Value BossScene::spot() const {
    return Value::object({{"fromGuild", boss_.fromGuild}, {"byItself", byItself_}});
}

void BossScene::onEnter() {
    BaseScene::onEnter();
    if (std::exchange(fights_, false)) tick();
}

// What is known

void BossScene::showState(const Value& reply) {
    const Value boss = part(reply, "1", "stateObj");
    end_ = Moment::in(boss["endTime"]);
    ui.text("name_lbl", boss["name"].toString());
    ui.text("level_lbl", levelText(boss["level"].toInt()));
    showLife(boss);
    showStanding(part(reply, "2", "selfStat"));
    double after = 0;
    if (!fights_)
        for (const Value& blow : part(reply, "3", "playerStat")) showBlow(blow, ++after);
    tick();
}

void BossScene::showLife(const Value& boss) {
    life_ = boss[boss.has("bossLife") ? "bossLife" : "life"].toLong();
    const long long whole = std::max(1ll, boss["lifeTotal"].toLong());
    ui.text("blood_lbl", fmt::format("{}/{}", life_, whole));
    ui.share("addBar", float(life_) / float(whole));
}

void BossScene::showStanding(const Value& own) {
    bonus_ = own["hurtAdd"].toInt();
    risingCost_ = own["nxtLiveGold"].toInt();
    silverAt_ = Moment::in(own["silverWait"]);
    upAt_ = Moment::in(own["battleWait"]);
    const int rank = own["rank"].toInt();
    std::string share = own["hurtR"].toString("0");  // with its sign or without
    if (share.ends_with('%')) share.pop_back();
    ui.get<RichText>("hang_1").setWords(markup(tr("@WordBossHurt1", own["num"].toInt(), own["hurt"].toLong(), share)));
    ui.text("hurtAdd_num", fmt::format("{}%", bonus_));
    ui.text("rank_lbl", rank > 0 ? std::to_string(rank) : tr("@NotHave"));
    ui.text("relive_gold", std::to_string(risingCost_));
    showTimes();
}

// Somebody has hit it: his name and the damage flare up somewhere around it.
void BossScene::showBlow(const Value& blow, double after, bool own) {
    if (blow["hurt"].toLong() <= 0) return;
    const float full = float(table("data_atk_number_time_time").one()["num_scale"].toDouble(10)) / 10;
    Node& room = ui["center_node"];
    auto& words = room.make<RichText>(Words{{blow["name"].toString() + " ", palette(own ? "good" : "text")},
                                            {fmt::format("-{}", blow["hurt"].toLong()), palette("bad")}},
                                      TextStyle{.size = 26, .outline = rgb(0x000000)});
    const float middle = room.size().width / 2, aside = (stage().room().width - words.size().width * 1.2f * full) / 2;
    const float across = std::clamp(float(theRandom().between(0, int(room.size().width))),
                                    middle - std::max(0.f, aside), middle + std::max(0.f, aside));
    words.setPosition({across, float(theRandom().between(0, int(room.size().height)))});
    words.setVisible(false);
    run(words, sequence(wait(after), ::show(), scaleTo(0.1, 1.2f * full), scaleTo(0.1, full), wait(1),
                        scaleTo(0.1, 0.8f, 0.2f), removeSelf()));
}

void BossScene::showTimes() {
    const auto left = [](const Moment& moment) { return timeText(std::max(0.0, moment.left())); };
    const bool fallen = !upAt_.over();
    ui.text("end_time_lbl", left(end_));
    ui.text("silver_time", silverAt_.over() ? "" : left(silverAt_));
    ui.text("attackBtn", fallen ? left(upAt_) : tr("@Attack5"));
    ui.picture("attackBtn", fallen ? "button/ink" : "button/lacquer");
    if (fallen != fallen_) beckon(ui["fuhuoBtn"], fallen_ = fallen);
}

void BossScene::tick() {
    showTimes();
    if (over_) return;
    if (end_.over() || life_ <= 0) return askHowItEnded();
    if (byItself_ && upAt_.over() && againAt_.over()) strike();
}

// Blows

void BossScene::strike() {
    if (std::exchange(striking_, true)) return;
    const auto keep = [](const Value& reply) { won(rewardsFrom(reply["3"])); };
    const auto then = [this, byItself = byItself_](const Value& reply) {
        striking_ = false;
        struck(reply, byItself);
    };
    const auto failed = [this](const Refusal&) {
        striking_ = false;
        againAt_ = Moment::in(beforeNext);
    };
    send(boss_.fight, boss_.values, {.keep = keep, .then = then, .failed = failed, .quiet = byItself_});
}

// By itself, if it was when the blow began.
void BossScene::struck(const Value& reply, bool byItself) {
    if (ended(reply["6"])) return askHowItEnded();
    if (reply["5"].toInt() > 0) {  // he was not up yet
        upAt_ = Moment::in(reply["5"]);
        return showTimes();
    }
    const Value own = reply["4"];
    showStanding(own);
    const bool tells = byItself && boss_.tellsGains;
    const auto left = [=, this, gains = rewardsFrom(reply["3"])](const Value& state) {
        showLife(part(state, "1", "stateObj"));
        if (tells && !gains.empty() && life_ > 0) toast(tr("@zhulongjiangli") + listed(gains));  // or the end is told
    };
    send(boss_.state, boss_.values, {.then = left, .quiet = true});
    if (byItself) return showBlow(Value::object({{"name", player().name()}, {"hurt", own["curHurt"]}}), 0, true);
    const auto end = [](BattleHost& battle, const Value& told) {
        battle.open<BlowBox>({.damage = told["4"]["curHurt"].toLong(),
                              .gains = rewardsFrom(told["3"]),
                              .triesLeft = told["8"],
                              .leave = [&battle] { battle.leave(); }});
    };
    fights_ = true;
    stage().push(*this, std::make_unique<BattleHost>(Battle{.kind = boss_.kind, .reply = reply, .end = end}));
}

void BossScene::strikeByItself() {
    if (!byItself_ && !mayOpen(OPENCHECK_TYPE::WorldBoss_AutoBattle)) return;
    byItself_ = !byItself_;
    ui.text("autoBtn", tr(byItself_ ? "@AutoAttackCancel" : "@AutoAttack"));
    tick();
}

void BossScene::inspire(Use use) {
    const bool silver = use == Use::Silver;
    const Value price = prices()[silver ? "silver" : "coin"];
    if (mayGrow({{!silver || silverAt_.over(), errorText(SilverRests)},
                 {bonus_ < prices()["limit"].toInt(), errorText(InspiredEnough)},
                 Price{silver ? Currency::Silver : Currency::Gold, price.toLong()}}))
        pay(use);
}

void BossScene::rise() {
    if (mayGrow({{!upAt_.over(), errorText(IsUp)}}))
        spend(*this, {.first = risingCost_}, [this] { pay(Use::Revival); });
}

void BossScene::pay(Use use) {
    const auto then = [this, use](const Value& reply) {
        if (ended(part(reply, "2", "isFinish"))) return askHowItEnded();
        const bool one = part(reply, "5", "isSuccess").toInt() == 1;  // which means that inspiring has failed
        if (use != Use::Revival)
            toast(errorText(one ? NotInspired : Inspired));
        else if (one)
            toast(errorText(IsUp));
        showStanding(part(reply, "1", "selfStat"));
        tick();
    };
    List<Value::Entry> values = boss_.values;
    values.push_back({"use", use});
    send(boss_.pay, values, {.then = then});
}

// The end

bool BossScene::ended(const Value& flag) {
    constexpr int running = 1, over = 2;
    if (flag.toInt() != running && flag.toInt() != over)
        alert(flag.isNull() ? tr("@ServerSendValueConfirmIsNil") : tr("@ServerSendValueConfirm") + flag.toString());
    return flag.toInt() == over;
}

void BossScene::askHowItEnded() {
    if (over_ || std::exchange(asksForEnd_, true)) return;
    const auto gains = [](const Value& reply) { return rewardsFrom(part(reply, "2", "awardAry")); };
    const auto keep = [=](const Value& reply) {  // they are among what the player has already
        if (gains(reply).empty()) return;
        player().outdate();
        for (const Reward& gain : gains(reply)) player().outdate(gain.kind);
    };
    const auto then = [=, this](const Value& reply) {
        const Value end = part(reply, "1", "res");
        end_ = Moment::in(end["endTime"]);
        showLife(end);
        if (!ended(part(reply, "3", "isFinish"))) {
            after(beforeNext, [this] { asksForEnd_ = false; }, {.real = true});
            return;
        }
        over_ = true;
        byItself_ = false;
        upAt_ = {};
        ui.text("autoBtn", tr("@AutoAttack"));
        showTimes();
        polls_.end();
        stop(ui["boss_icon"]);
        playTitleMusic();
        open<BossEndBox>({.killer = end["kill"].toString(),
                          .killed = boss_.killed,
                          .escaped = boss_.escaped,
                          .damage = end["hurt"].toLong(),
                          .rank = end["rank"].toInt(),
                          .gains = gains(reply),
                          .leave = [over = boss_.over] { leaveBy(over); }});
    };
    const auto failed = [this](const Refusal&) { after(beforeNext, [this] { asksForEnd_ = false; }, {.real = true}); };
    send(boss_.result, boss_.values, {.keep = keep, .then = then, .failed = failed, .quiet = true});
}

void BossScene::leave(const Handler& go) {
    if (!byItself_) return go();
    open<Ask>({.text = tr("@QuitConfirm"), .yes = [go] { leaveBy(go); }});
}
