#include "game/Arena/ArenaScene.h"

#include "data/Texts.h"
#include "game/Arena/ArenaPlayers.h"
#include "game/Arena/RankUp.h"
#include "game/Contest/Duel.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Trade/ExchangeShops.h"
#include "net/requests/Contest.h"

namespace {

using enum GAME_STATE;

constexpr double beforeNews = 1;

List<PageEntry> arenaPages() {
    return {{"@Challenge", {{request::arena}}, makePage<ArenaPlayers>(ArenaPlayers::Opponents)},
            {"@kfs_paihangbang", {{request::arenaRanks}}, makePage<ArenaPlayers>(ArenaPlayers::Top)},
            shopTab("@kfs_duihuan", exchangeShop(ExchangeShop::ARENA_SHOP_TYPE))};
}

}  // namespace

ArenaScene::ArenaScene(const Value& begin, const List<Value>& replies)
    : BaseScene({.content = "public/pages", .stamina = true}) {
    ui.text("screenLabel", tr("@screen18"));
    pages(arenaPages(), begin.toInt(), replies);
    if (begin["upperRank"].toInt() > 0)
        after(beforeNews, [this, begin] {
            open<RankUp>({.rank = begin["newRank"].toInt(),
                          .risen = begin["upperRank"].toInt(),
                          .gold = begin["gold"].toInt(),
                          .best = arenaStanding().best});
        });
}

void ArenaScene::onEnter() {
    BaseScene::onEnter();
    playTitleMusic();
}

void ArenaScene::back() {
    navigator().changeState(STATE_HUODONG);
}

void addArena(Navigator& screens) {
    screens.add(STATE_ARENA,
                {.rules = {OPENCHECK_TYPE::JingJiChang},
                 .fetch = [](const Value& begin) { return firstOf(arenaPages(), begin).fetch; },
                 .build = [](const Value& begin,
                             const List<Value>& replies) { return std::make_unique<ArenaScene>(begin, replies); }});
    screens.add(STATE_ARENA_BATTLE, {.build = [](const Value& reply, const List<Value>&) {
                    Duel duel(reply);
                    duel.leave = [result = reply["5"]] { navigator().changeState(STATE_ARENA, result); };
                    return duelScene(duel);
                }});
}
