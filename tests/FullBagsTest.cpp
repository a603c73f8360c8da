/*
 * Checks what happens when a reward needs a slot in a full bag. The tests on the servers fill the
 * bags exactly to their capacity and expect a refusal that names them, or a reward set aside when
 * no request could be refused. The client's tests take such a report, offer to extend the bags and
 * then carry out the deed that was held back. The last tests pin down the rule behind both: at
 * which count a bag is full and which items take a slot at all.
 */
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
#include "standin/Equipment.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using BagCapacityServers = ServerTest;

// Players whose bags are full get nothing that needs a slot, wherever the servers give items.
namespace {

constexpr double day = 86400;
// An item of the gift bag, which the fixture places there and the useItem case opens.
constexpr int pack = 303;
constexpr BagKind bags[] = {BagKind::Equipment, BagKind::Book, BagKind::Spirit, BagKind::Prop,
                            BagKind::Hero,      BagKind::Pet,  BagKind::Gift,   BagKind::Manual};

// A player with money, VIP level and character level high enough that full bags remain the reason
// for a refusal.
struct FullBagServers : ServerTest {
    FullBagServers() {
        ask("card.uinfo");
        player["name"] = "商人";
        player.raiseLevel(100);
        player["vip"] = 15;
        player["recharged"] = 1'000'000;
        for (const StoredName money : {StoredName("gold"), StoredName("silver"), StoredName("credits"),
                                       StoredName("poolPoints"), StoredName("prestige"), StoredName("honor"),
                                       StoredName("contribution"), StoredName("hunYuVal"), StoredName("petSoul")})
            player[money] = 1'000'000'000;
        player["mysteryLot"] = Json::parse(R"([{"ware": 0, "left": 2}])");
        // More of an existing item stack would need no slot, so only these two exist.
        for (const auto& [bag, item] : {std::pair(BagKind::Prop, 4029), {BagKind::Gift, pack}})
            player.storedValueFor("bag", int(bag)) = Json::array({Json::object({{"itemId", item}, {"itemCnt", 9}})});
        // Every capacity is set to the number of slots in use, so the bags are exactly full
        // whatever they hold, and one more slot is one too many.
        for (const BagKind bag : bags)
            player.storedValueFor("room", int(bag)) =
                Json::object({{"places", usedSlots(player.itemsIn(bag))}, {"cost", 50}, {"more", 10}});
    }

    // Compares with the capacity that the servers would tell the client, not with the stored
    // record.
    bool fits(BagKind bag) const {
        return usedSlots(player.itemsIn(bag)) <= player.capacityReply(bag)["places"].toInt();
    }
};

// Returns whether the client finds full bags in the reply.
bool namesBags(const Json& reply, const RequestType& request) {
    // The reply is packed as it would travel, so the client's own decoding decides whether the
    // refusal is understood. An ordinary error without a bag's count does not qualify.
    const HttpReply told{
        .outcome = HttpReply::Outcome::Completed, .statusCode = 200, .body = zlibCompress(reply.toJson())};
    const auto refusal = decodeReply(told, {}, request).error;
    return refusal && refusal->fullBags[0].has("curCnt");
}

}  // namespace

TEST_F(FullBagServers, ServersNeverFillABagBeyondItsCapacity) {
    const struct {
        RequestType request;
        std::vector<Json::Entry> asked;
    } cases[] = {
        {request::drawPet, {{"n", 10}}},
        {request::turnPalaceWheel, {{"num", 10}}},
        {request::digInMaze, {{"type", 2}}},
        {request::castFishingRod, {{"t", 10}}},
        {request::drawFromLuckyPool, {{"actType", 2}}},
        {request::turnRockPaperScissorsCard, {{"pos", 1}}},
        {request::buyInBlackMarket, {{"id", 4001}, {"num", 1}}},
        {request::buyInGroup, {{"shoppingId", 1}, {"goodsCount", 1}}},
        {request::buyInTimedShop, {{"id", 1}, {"count", 1}}},
        {request::buyInMysteryShop, {{"id", 1}}},
        {request::claimMonthGift, {{"day", 1}, {"month", 5}}},
        {request::claimLoginGift, {{"day", 1}}},
        {request::claimRechargeGift, {{"activityId", 1}}},
        {request::claimRechargeSignInGift, {}},
        {request::claimVipDailyGift, {}},
        {request::claimVipPack, {{"vipLv", 1}}},
        {request::buyInShop, {{"id", 4016}, {"n", 1}, {"coin", 1000}}},
        {request::buyInRechargeMilestoneShop, {{"shopType", 11}, {"id", 4015}, {"n", 1}}},
        {request::claimLevelGift, {{"lv", 40}}},
        {request::useItem, {{"id", pack}, {"num", 1}}},
        {request::buyInExchangeShop, {{"id", 1}, {"num", 1}}},
        {request::buyInTournamentShop, {{"itemId", 1}, {"num", 1}}},
        {request::buyInGuildShop, {{"id", 101}, {"type", 2}, {"count", 1}}},
    };
    for (const auto& [request, asked] : cases) {
        const std::string name = fmt::format("{}.{}", request.module, request.action);
        // Taken before and restored after each request, so the purchases and deeds of one case
        // cannot influence the next.
        const Json before = player.record();
        int refused = 0;
        for (int days = 0; days < 28; ++days) {  // Some activities are open for a few days only.
            setMachineDate(noon + days * day);
            for (const char* look : {"activity.mazeEnter", "activity.enterLimitShop"}) ask(look);
            // Done anew in each round, because the date has moved on by a day.
            player.recordDeed("pay", 10'000);
            player.todaysValue("guessesWon") = 3;
            refused += namesBags(ask(name, asked), request);
            // Checked after every attempt, refused or not: a request that succeeds on some day
            // must still not overfill any bag.
            for (const BagKind bag : bags) EXPECT_TRUE(fits(bag)) << name << " fills bag " << int(bag);
        }
        // One refusal that names the bags within the 28 days is enough, as the request may fail
        // for other reasons while its activity is closed.
        EXPECT_GT(refused, 0) << name << " does not say which bags are full";
        player.restore(before);
    }
}

// A patrol returns by itself, and what it has found must not be lost.
TEST_F(FullBagServers, RewardsWithoutARequestWaitForAFreeSlot) {
    for (const bool full : {true, false}) {
        if (!full) player.extendBag(BagKind::Gift, 1);
        // The patrol ended at second 1, long past, so the next question about it brings the
        // rewards.
        player["patrol"] = Json::object({{"kind", 1}, {"until", 1}});
        player["setAside"] = Json::array({});
        // The reply lists all three rewards either way. With a full bag the one that needs a slot
        // is set aside; with the added slot it arrives, and the bag holds two items instead of
        // one.
        EXPECT_EQ(ask("union.patrolStatus")["rtnObj"]["rtnAry"].listSize(), 3u);
        EXPECT_EQ(player["setAside"].listSize(), full ? 1u : 0u);
        EXPECT_EQ(player.itemCount(4901), full ? 0 : 1);
        EXPECT_EQ(player.itemsIn(BagKind::Gift).listSize(), full ? 1u : 2u);
    }
}

TEST(FullBagsReport, ARefusedRequestIsRepeatedAfterTheBagsWereExtended) {
    TestGame game(LaunchOptions{.startUnixSecondsOverride = 1'400'752'800});
    // Both bags are filled, so the refused draw can name more than one and a single expansion may
    // not be enough.
    game.rich().fill(BagKind::Pet).fill(BagKind::Prop).open(ScreenId::HomeScreen);
    const std::size_t pets = game.account("bag12").listSize();
    int drawn = 0, failed = 0;
    const auto then = [&](const Json&) { ++drawn; };
    const auto fails = [&](const RequestError&) { ++failed; };
    // Sent once by the test. The later success has to come from the repetition after the
    // expansion, which must still call the same handler.
    send(sessionScope(), request::drawPet, {{"n", 10}}, {.then = then, .onFailure = fails});
    game.answered().seconds(0.5);
    EXPECT_EQ(failed, 1);
    EXPECT_EQ(player().gold(), 50'000'000) << "Nothing was drawn.";
    // Expansions are bought until the draw goes through; the limit of four keeps a mistake from
    // looping forever.
    for (int expansions = 0; expansions < 4 && drawn == 0; ++expansions) game.tapAndWait("扩展空间").tapAndWait("确定");
    EXPECT_EQ(drawn, 1);
    EXPECT_GT(game.account("bag12").listSize(), pets);
    EXPECT_FALSE(game.sees("扩展空间"));
}

// The client's own lists do not matter: servers count in their way, and lists of fragments state no capacity.
TEST(FullBagsReport, BagsThatTheServerReportsAsFullCountAsFull) {
    // The second text lists what the deed would bring. If it is empty, all reported bags stand in
    // the way. If it is known, only bags it needs do: heroes of type 5 wait for bag 5, but things
    // of type 7 pass although bag 5 is full. The last number is 1 where the deed must happen at
    // once.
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
        // These lists hold one item and state no capacity, so the client could not find the bags
        // full on its own.
        for (const char* list : {"list@t=7", "list@t=5"})
            game.answer("packet", list, R"({"0": "", "1": [{"itemId": 4007, "itemCnt": 1}]})");
        // Matches the first report: 80 slots and 10 more give 90, and 5000 gold less the price of
        // 60 leaves 4940.
        game.answer("packet", "extend", R"({"0": "", "1": 90, "3": 4940, "4": 70, "5": 10})");
        game.account("gold", 5000).open(ScreenId::HomeScreen);
        FullBagsReport told;
        told.load(Json::parse(c.told));
        int deeds = 0;
        const auto wants = [&] {
            told.resolveFullBagsThen(sessionScope(), itemStacksFrom(Json::parse(c.things)), [&] { ++deeds; });
            game.answered().seconds(0.5);
        };
        wants();
        EXPECT_EQ(deeds, c.sent);
        EXPECT_NE(game.sent("packet", "list")["t"].toInt(), 9) << "No server lists this bag.";
        if (c.sent) continue;
        game.tapAndWait("扩展空间");
        EXPECT_TRUE(game.sees("花费  60\n"))
            << "The price must be that of the reported bag: " << game.pilot.screenDescription();
        game.tapAndWait("确定");
        EXPECT_EQ(deeds, 1);
        // The same report is used again, so it must have learned of the expansion and not ask a
        // second time.
        wants();
        EXPECT_EQ(deeds, 2) << "There are free slots now.";
    }
}

// Slots that were bought in the meantime count, and are not sold again.
TEST(FullBagsReport, BagsThatWereExtendedMeanwhileNoLongerCountAsFull) {
    TestGame game;
    game.account("gold", 5000).fill(BagKind::Prop).fill(BagKind::Book).open(ScreenId::HomeScreen);
    FullBagsReport told;
    // Two bags are reported as full, props as type 7 and books as type 4.
    told.load(
        Json::parse(R"([{"type":7,"curCnt":47,"cost":50,"size":10},{"type":4,"curCnt":12,"cost":50,"size":10}])"));
    int deeds = 0;
    const auto wants = [&] {
        told.resolveFullBagsThen(sessionScope(), {}, [&] { ++deeds; });
        game.answered().seconds(0.5);
    };
    wants();
    EXPECT_TRUE(game.sees("道具、武学"));
    // Extends the props and then goes back instead of paying for the books, so the deed stays
    // undone.
    game.tap("扩展空间").seconds(0.5).tapAndWait("确定").back().seconds(0.5);
    wants();
    EXPECT_TRUE(game.sees("武学背包已满")) << game.pilot.screenDescription();
    EXPECT_FALSE(game.sees("道具、武学"));
    game.back().seconds(0.5);
    // The servers now grant 99 places for books. The client does not know this until the new VIP
    // level makes it ask again, which the wait below allows for.
    game.account("room4", Json::object({{"places", 99}, {"cost", 50}, {"more", 10}}));
    player().updateStats({.vipLevel = player().vipLevel() + 1});  // A VIP level adds slots.
    game.seconds(1.5);
    // Free slots alone must not start a deed that the player has left; it needs a new attempt.
    EXPECT_EQ(deeds, 0);
    wants();
    EXPECT_EQ(deeds, 1);
}

TEST_F(BagCapacityServers, BagsAreFullAtTheCapacityThatTheirListStates) {
    const int places = askAs("newcomer", "packet.list", {{"t", BagKind::Book}})["3"].toInt();
    // Without a stored capacity the bag falls back to the one a new player has, which was read
    // above.
    player["room4"] = {};
    const Json book = itemRecord(int(ItemKind::Book), 2001, 1);
    // For any count below the stated capacity there must still be room, and exactly at that count
    // none. Copies of this book do not share a slot, or the bag would never fill up.
    for (int held = player.itemsIn(BagKind::Book).listSize(); held < places; ++held) {
        EXPECT_EQ(player.fullBagsFor(book).size(), 0u) << held;
        player.addRewards(book);
    }
    ASSERT_EQ(player.fullBagsFor(book).size(), 1u);
    EXPECT_EQ(player.fullBagsFor(book)[0]["type"].toInt(), int(BagKind::Book));
}

// Currencies and more of an item stack need no free slot.
TEST_F(BagCapacityServers, OnlyItemsThatTakeASlotNeedRoom) {
    // One place is no more than these bags already use, so a new item for them finds no room.
    for (const BagKind bag : {BagKind::Prop, BagKind::Book, BagKind::Equipment})
        player.storedValueFor("room", int(bag)) = Json::object({{"places", 1}, {"cost", 50}, {"more", 10}});
    // The id of an item the player already has, so that adding to its stack can be tried.
    const int held = player.itemsIn(BagKind::Prop)[0]["itemId"].toInt();
    // Zero means that no slot is needed: silver and experience are only counted, and more of a
    // held item joins its stack. The last case describes the book by other field names, as gifts
    // do, and must be judged like the one above it.
    const struct {
        const char* what;
        Json thing;
        std::size_t full;
    } cases[] = {{"silver", itemRecord(7, 2, 100), 0},
                 {"experience", itemRecord(7, 6, 100), 0},
                 {"more of it", itemRecord(7, held, 5), 0},
                 {"something new", itemRecord(7, 4016, 1), 1},
                 {"a soul", itemRecord(5, 3001, 1), 0},
                 {"a book", itemRecord(4, 2001, 1), 1},
                 {"a hero", itemRecord(8, 101, 1), 0},
                 {"a costume", itemRecord(2, 8001, 1), 0},
                 {"as gifts tell it", Json::parse(R"({"type": 4, "id": 2001, "num": 1})"), 1}};
    for (const auto& one : cases) EXPECT_EQ(player.fullBagsFor(one.thing).size(), one.full) << one.what;
}
