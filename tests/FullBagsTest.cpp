#include "data/Player.h"
#include "game/Player/FullBags.h"
#include "net/Sender.h"
#include "net/requests/Activity.h"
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
        for (const Name money : {Name("gold"), Name("silver"), Name("credits"), Name("physVal"), Name("poolPoints")})
            me[money] = 1'000'000'000;
        for (const auto& [bag, item] :
             {std::pair(BAG_TYPE::daoju, 4029), {BAG_TYPE::lipin, pack}})  // and nothing else,
            me.at("bag", int(bag)) =
                Value::array({Value::object({{"itemId", item}, {"itemCnt", 9}})});  // to have more of
        for (const BAG_TYPE bag : bags)
            me.at("room", int(bag)) =
                Value::object({{"places", placesTaken(me.list(bag))}, {"cost", 50}, {"more", 10}});
    }
    ~RoomInBags() override { setClock(0); }

    Accounts all{"standin/accounts"};
    Account& me = all.of("yunzhong");

    bool fits(BAG_TYPE bag) const { return placesTaken(me.list(bag)) <= me.room(bag)["places"].toInt(); }
};

bool namesBags(const Value& reply) {
    if (reply.isList() && reply[0].has("curCnt")) return true;
    for (const auto& [key, part] : reply.entries())
        if (namesBags(part)) return true;
    return false;
}

}  // namespace

TEST_F(RoomInBags, IsAllThatCanBeFilled) {
    const struct {
        const char* request;
        std::vector<Value::Entry> asked;
    } cases[] = {
        {"activity.petchouka", {{"n", 10}}},
        {"activity.rouletteOp", {{"num", 10}}},
        {"activity.mazeDig", {{"type", 2}}},
        {"activity.dofishing", {{"t", 10}}},
        {"activity.luckGetItem", {{"actType", 2}}},
        {"activity.guesschoose", {{"pos", 1}}},
        {"activity.buyBlackShopGoods", {{"id", 4001}, {"num", 1}}},
        {"activity.buyGroupBuyingItem", {{"shoppingId", 1}, {"goodsCount", 1}}},
        {"activity.monthSignGet", {{"day", 1}, {"month", 5}}},
        {"activity.happyGet", {{"day", 1}}},
        {"activity.rechargeGet", {{"activityId", 1}}},
        {"activity.getDeluxeSignReward", {}},
        {"iap.getVipDayGift", {}},
        {"iap.vipLvGiftGet", {{"vipLv", 1}}},
        {"shop.buy", {{"id", 4016}, {"n", 1}, {"coin", 1000}}},
        {"mall.buy", {{"shopType", 11}, {"id", 4015}, {"n", 1}}},
        {"gift.lvGet", {{"lv", 40}}},
        {"packet.use", {{"id", pack}, {"num", 1}}},
    };
    for (const auto& [request, asked] : cases) {
        const Value before = me.record();
        int refused = 0;
        for (int days = 0; days < 28; ++days) {  // some are open for a few of them only
            setClock(date + days * day);
            carryOut(me, "activity.mazeEnter", Value::object({}));
            me.did("pay", 10'000);
            me.today("guessesWon") = 3;
            const Value reply = carryOut(me, request, Value::object(asked));
            refused += namesBags(reply);
            for (const BAG_TYPE bag : bags) EXPECT_TRUE(fits(bag)) << request << " fills bag " << int(bag);
        }
        EXPECT_GT(refused, 0) << request << " does not say which bags are full";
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
