#include "game/Arena/ArenaScene.h"

#include "data/Player.h"
#include "data/Texts.h"
#include "game/Arena/RankUp.h"
#include "game/Contest/Duel.h"
#include "game/Contest/DuelGate.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/LineUp/OtherLineUp.h"
#include "game/Owned/OwnedScene.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"
#include "ui/Countdown.h"
#include "ui/Toast.h"
#include "ui/Wallet.h"

namespace {

using enum GAME_STATE;

constexpr double beforeNews = 1;
enum { UntilPaid = 1 };                                    // the kind of the time that is left
enum Status { Fights = 1, RanksChanged, PlacesRewarded };  // of a fight that was asked for

Words rewardsOf(const PlayerRow& one) {
    return {Piece::image("coin/silver", 22), fmt::format("{}  ", one.told["getSilver"].toLong()),
            fmt::format("{} ×{}", Thing::item(5).name(), one.told["getPopual"].toLong())};
}

}  // namespace

ArenaScene::ArenaScene(const Value& reply, const Value& result)
    : BaseScene({.content = "arena/arena", .stamina = true}) {
    nameTabs(ui, {tr("@Challenge"), tr("@kfs_paihangbang"), tr("@kfs_duihuan")});
    tabs({"tab1", "tab2", "tab3"}, [this](int page) { return choose(page), false; });
    follow(*this, ui["shengwang_num"], Purse::changed,
           [] { return fmt::format("{}", fmt::group_digits(purse()[Currency::Prestige])); });
    load(reply);
    goTo(result);
    if (result["upperRank"].toInt() > 0)
        after(beforeNews, [this, result] {
            open<RankUp>({.rank = result["newRank"].toInt(),
                          .risen = result["upperRank"].toInt(),
                          .gold = result["gold"].toInt(),
                          .best = best_});
        });
}

void ArenaScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
}

void ArenaScene::back() {
    navigator().changeState(STATE_HUODONG);
}

// Each page is asked for anew, and is turned to once it is there.
void ArenaScene::choose(int page) {
    chosen_ = page;
    if (page == Shop) return openShop();
    const auto turn = [=, this](const Value& reply) {
        if (chosen_ == page) page == Opponents ? load(reply) : showPlayers(Ranks, reply["1"]);
    };
    send(page == Opponents ? request::arena : request::arenaRanks, {}, {.then = turn});
}

void ArenaScene::openShop() {
    if (shop_) return;
    page_ = Shop;
    tabs().mark(Shop);
    ui.show("peopleNode", false);
    Node& room = ui["pageNode"];
    shop_ = room.make<ShopPage>(room.size(), exchangeShop(ExchangeShop::ARENA_SHOP_TYPE));
}

void ArenaScene::load(const Value& reply) {
    ui.text("rank_num", tr("@Ranking", reply["2"].toInt()));
    purse().set(Currency::Prestige, reply["3"]);
    payAt_ = Moment::in(reply["4"]);
    isPaid_ = reply["5"].toInt() != UntilPaid;
    best_ = reply["6"].toInt();
    showRest();
    showPlayers(Opponents, reply["1"]);
}

void ArenaScene::renew() {
    choose(Opponents);
}

std::string ArenaScene::restTitle() const {
    return tr(isPaid_ ? "@Countdown" : "@GiveOut");
}

void ArenaScene::showRest() {
    ui.text("rest_type_name", restTitle());
    countDown(ui["rest_time"], payAt_, {.done = [this] {
                  isPaid_ = !isPaid_;
                  ui.text("rest_type_name", restTitle());
                  if (page_ == Opponents) rows_.refresh();
              }});
}

void ArenaScene::showPlayers(Page page, const Value& list) {
    page_ = page;
    tabs().mark(page);
    if (shop_) shop_->remove();
    ui.show("peopleNode", true);
    ui.show("time_node", page == Opponents);
    players_ = playersFrom(list);
    const auto act = [=, this](const PlayerRow& one) {
        page == Opponents ? challenge(one) : showLineUp(*this, one.account);
    };
    rows_.open(ui["listView"], {.rows = [this] { return players_; },
                                .layout = playerRow,
                                .bind = [this](Ui& row, const PlayerRow& one) { bind(row, one); },
                                .touch = {{"actionBtn", act}},
                                .place = page == Opponents ? "Arena_list" : ""});
}

void ArenaScene::bind(Ui& row, const PlayerRow& one) const {
    const char* const action = page_ == Opponents ? "@Challenge" : "@LookLineUp";
    ::show(row, one, {.facts = rewardsOf(one), .action = one.self ? "" : tr(action), .medal = page_ == Ranks});
    if (one.self && page_ == Opponents) countDown(row["noteLabel"], payAt_, {.text = restTitle() + "\n#v1#"});
}

void ArenaScene::challenge(const PlayerRow& one) {
    passGate(*this, {.request = request::checkArenaRank,
                     .values = {{"acc2", one.account}, {"rank", one.rank}},
                     .fight = [=, this] { fight(one); },
                     .changed = [this] { renew(); }});
}

void ArenaScene::fight(const PlayerRow& one) {
    const auto keep = [](const Value& reply) {
        if (reply["6"].toInt() == Fights) settleDuel(reply);
    };
    const auto then = [this](const Value& reply) {
        const int status = reply["6"].toInt();
        if (status == Fights) return navigator().changeState(STATE_ARENA_BATTLE, reply);
        if (status == PlacesRewarded) return toast(tr("@Grant"));
        toast(tr("@RankingChange"));
        renew();
    };
    send(request::fightInArena, {{"rank", one.rank}},
         {.keep = keep, .then = then, .failed = [this](const Refusal&) { renew(); }});
}

void addArena(Navigator& screens) {
    screens.add(STATE_ARENA, {.rules = {OPENCHECK_TYPE::JingJiChang},
                              .fetch = [](const Value&) { return std::vector<Question>{{request::arena}}; },
                              .build =
                                  [](const Value& fight, const std::vector<Value>& replies) {
                                      return std::make_unique<ArenaScene>(replies[0], fight);
                                  }});
    screens.add(STATE_ARENA_BATTLE, {.build = [](const Value& reply, const std::vector<Value>&) {
                    Duel duel(reply);
                    duel.leave = [result = reply["5"]] { navigator().changeState(STATE_ARENA, result); };
                    return duelScene(duel);
                }});
}
