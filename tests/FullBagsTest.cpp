#include "data/Player.h"
#include "engine/Codec.h"
#include "game/Player/FullBags.h"
#include "net/Wire.h"
#include "net/requests/Activity.h"
#include "net/requests/Bag.h"
#include "net/requests/Contest.h"
#include "net/requests/Guild.h"
#include "net/requests/Shop.h"
#include "net/requests/Welfare.h"
#include "standin/Account.h"
#include "standin/Equipment.h"
#include "tests/OwnFiles.h"
#include "tests/TestGame.h"

// Whoever has no place left gets nothing that needs one, wherever the servers give things.
namespace {

constexpr double date = 1'400'040'000, day = 86400;
constexpr int pack = 303;
constexpr BAG_TYPE bags[] = {BAG_TYPE::zhuangbei, BAG_TYPE::wuxue,   BAG_TYPE::zhenqi, BAG_TYPE::daoju,
                             BAG_TYPE::xiake,     BAG_TYPE::chongwu, BAG_TYPE::lipin,  BAG_TYPE::cheats};

struct RoomInBags : OwnFiles {
    RoomInBags() {
        setClock(date);
        carryOut(me, "card.uinfo", Value::object({}));
        me["name"] = "商人";
        me.grow(100);
        me["vip"] = 15;
        me["recharged"] = 1'000'000;
        for (const Name money : {Name("gold"), Name("silver"), Name("credits"), Name("poolPoints"), Name("prestige"),
                                 Name("honor"), Name("contribution"), Name("hunYuVal"), Name("petSoul")})
            me[money] = 1'000'000'000;
        me["mysteryLot"] = Value::parse(R"([{"ware": 0, "left": 2}])");
        // Of things that he has already he could always have more.
        for (const auto& [bag, item] : {std::pair(BAG_TYPE::daoju, 4029), {BAG_TYPE::lipin, pack}})
            me.at("bag", int(bag)) = Value::array({Value::object({{"itemId", item}, {"itemCnt", 9}})});
        for (const BAG_TYPE bag : bags)
            me.at("room", int(bag)) =
                Value::object({{"places", placesTaken(me.list(bag))}, {"cost", 50}, {"more", 10}});
    }
    ~RoomInBags() override { setClock(0); }

    Accounts all{"standin/accounts"};
    Account& me = all.of("yunzhong");

    bool fits(BAG_TYPE bag) const { return placesTaken(me.list(bag)) <= me.room(bag)["places"].toInt(); }
};

// What the client makes of an answer.
bool namesBags(const Value& reply, const Request& request) {
    const HttpReply told{.end = HttpReply::End::Answered, .status = 200, .body = deflate(reply.toJson())};
    const auto refusal = unpacked(told, {}, request).refusal;
    return refusal && refusal->fullBags[0].has("curCnt");
}

}  // namespace

TEST_F(RoomInBags, IsAllThatCanBeFilled) {
    const struct {
        Request request;
        std::vector<Value::Entry> asked;
    } cases[] = {
        {request::drawPet, {{"n", 10}}},
        {request::turnRoulette, {{"num", 10}}},
        {request::digInMaze, {{"type", 2}}},
        {request::fish, {{"t", 10}}},
        {request::drawFromPool, {{"actType", 2}}},
        {request::guess, {{"pos", 1}}},
        {request::buyInBlackMarket, {{"id", 4001}, {"num", 1}}},
        {request::buyInGroup, {{"shoppingId", 1}, {"goodsCount", 1}}},
        {request::buyLimitedGoods, {{"id", 1}, {"count", 1}}},
        {request::buyMystery, {{"id", 1}}},
        {request::takeMonthGift, {{"day", 1}, {"month", 5}}},
        {request::takeLoginGift, {{"day", 1}}},
        {request::takeRechargeGift, {{"activityId", 1}}},
        {request::takeLuxuryGift, {}},
        {request::takeVipDailyGift, {}},
        {request::takeVipPack, {{"vipLv", 1}}},
        {request::buy, {{"id", 4016}, {"n", 1}, {"coin", 1000}}},
        {request::buyInMall, {{"shopType", 11}, {"id", 4015}, {"n", 1}}},
        {request::takeLevelGift, {{"lv", 40}}},
        {request::useItem, {{"id", pack}, {"num", 1}}},
        {request::exchangeGoods, {{"id", 1}, {"num", 1}}},
        {request::buyTournamentGoods, {{"itemId", 1}, {"num", 1}}},
        {request::buyGuildGoods, {{"id", 101}, {"type", 2}, {"count", 1}}},
    };
    for (const auto& [request, asked] : cases) {
        const std::string name = fmt::format("{}.{}", request.module, request.action);
        const Value before = me.record();
        int refused = 0;
        for (int days = 0; days < 28; ++days) {  // some are open for a few of them only
            setClock(date + days * day);
            for (const char* look : {"activity.mazeEnter", "activity.enterLimitShop"})
                carryOut(me, look, Value::object({}));
            me.did("pay", 10'000);
            me.today("guessesWon") = 3;
            refused += namesBags(carryOut(me, name, Value::object(asked)), request);
            for (const BAG_TYPE bag : bags) EXPECT_TRUE(fits(bag)) << name << " fills bag " << int(bag);
        }
        EXPECT_GT(refused, 0) << name << " does not say which bags are full";
        me.restore(before);
    }
}

// A patrol comes home by itself, and what it has found is not lost.
TEST_F(RoomInBags, IsNotNeededForWhatComesByItself) {
    for (const bool full : {true, false}) {
        if (!full) me.enlarge(BAG_TYPE::lipin, 1);
        me["patrol"] = Value::object({{"kind", 1}, {"until", 1}});
        me["setAside"] = Value::array({});
        EXPECT_EQ(carryOut(me, "union.patrolStatus", Value::object({}))["rtnObj"]["rtnAry"].size(), 3u);
        EXPECT_EQ(me["setAside"].size(), full ? 1u : 0u);
        EXPECT_EQ(me.count(4901), full ? 0 : 1);
        EXPECT_EQ(me.list(BAG_TYPE::lipin).size(), full ? 1u : 2u);
    }
}

TEST(RoomThatIsBought, LetsTheDeedGoOnThatWasRefused) {
    TestGame game(Options{.now = 1'400'752'800});
    game.rich().fill(BAG_TYPE::chongwu).fill(BAG_TYPE::daoju).open(GAME_STATE::STATE_MAIN_MENU);
    const std::size_t pets = game.account("bag12").size();
    int drawn = 0, failed = 0;
    const auto then = [&](const Value&) { ++drawn; };
    const auto fails = [&](const Refusal&) { ++failed; };
    send(thisLogin(), request::drawPet, {{"n", 10}}, {.then = then, .failed = fails});
    game.answered().seconds(0.5);
    EXPECT_EQ(failed, 1);
    EXPECT_EQ(player().gold(), 50'000'000) << "nothing was done";
    for (int bags = 0; bags < 4 && drawn == 0; ++bags)
        game.tap("扩展空间").answered().seconds(0.5).tap("确定").answered().seconds(0.5);
    EXPECT_EQ(drawn, 1);
    EXPECT_GT(game.account("bag12").size(), pets);
    EXPECT_FALSE(game.sees("扩展空间"));
}

// Whatever the own list says: servers count in their way, and lists of fragments tell of no room at all.
TEST(FullBags, AreThoseThatWereTold) {
    const struct {
        const char *told, *things;
        int sent;
    } cases[] = {
        {R"([{"type": 7, "curCnt": 80, "cost": 60, "size": 10}])", "[]", 0},
        {R"([{"type": 5, "curCnt": 40, "cost": 60, "size": 10}])", "[]", 0},
        {R"([{"type": 5, "curCnt": 40, "cost": 60, "size": 10}])", R"([{"type": 5, "id": 101, "num": 1}])", 0},
        {R"([{"type": 5, "curCnt": 40, "cost": 60, "size": 10}])", R"([{"type": 7, "id": 2, "num": 100}])", 1},
        {R"([{"type": 9, "curCnt": 40, "cost": 60, "size": 10}])", "[]", 0},
        {"[]", "[]", 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} for {}", c.told, c.things));
        TestGame game;
        for (const char* list : {"list@t=7", "list@t=5"})
            game.answer("packet", list, R"({"0": "", "1": [{"itemId": 4007, "itemCnt": 1}]})");
        game.answer("packet", "extend", R"({"0": "", "1": 90, "3": 4940, "4": 70, "5": 10})");
        game.account("gold", 5000).open(GAME_STATE::STATE_MAIN_MENU);
        FullBags told;
        told.load(Value::parse(c.told));
        int deeds = 0;
        const auto wants = [&] {
            told.whenRoom(thisLogin(), rewardsFrom(Value::parse(c.things)), [&] { ++deeds; });
            game.answered().seconds(0.5);
        };
        wants();
        EXPECT_EQ(deeds, c.sent);
        EXPECT_NE(game.sent("packet", "list")["t"].toInt(), 9) << "no server lists them";
        if (c.sent) continue;
        game.tap("扩展空间").answered().seconds(0.5);
        EXPECT_TRUE(game.sees("60")) << "as the list of full bags has said: " << game.pilot.screen();
        game.tap("确定").answered().seconds(0.5);
        EXPECT_EQ(deeds, 1);
        wants();
        EXPECT_EQ(deeds, 2) << "there is room now";
    }
}

// Room that was bought in the meantime counts, and is not sold again.
TEST(FullBags, AreThoseThatAreFullByNow) {
    TestGame game;
    game.account("gold", 5000).fill(BAG_TYPE::daoju).fill(BAG_TYPE::wuxue).open(GAME_STATE::STATE_MAIN_MENU);
    FullBags told;
    told.load(
        Value::parse(R"([{"type":7,"curCnt":47,"cost":50,"size":10},{"type":4,"curCnt":12,"cost":50,"size":10}])"));
    int deeds = 0;
    const auto wants = [&] {
        told.whenRoom(thisLogin(), {}, [&] { ++deeds; });
        game.answered().seconds(0.5);
    };
    wants();
    EXPECT_TRUE(game.sees("道具、武学"));
    game.tap("扩展空间").seconds(0.5).tap("确定").answered().seconds(0.5).back().seconds(0.5);
    wants();
    EXPECT_TRUE(game.sees("武学")) << game.pilot.screen();
    EXPECT_FALSE(game.sees("道具、武学"));
    game.back().seconds(0.5);
    game.account("room4", Value::object({{"places", 99}, {"cost", 50}, {"more", 10}}));
    player().set({.vip = player().vip() + 1});  // which brings places
    game.seconds(1.5);
    EXPECT_EQ(deeds, 0);
    wants();
    EXPECT_EQ(deeds, 1);
}
