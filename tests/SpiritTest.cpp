/*
 * Plays through gathering, feeding and listing spirits in a test game and checks the outcome both
 * in the player's data and in the account on the servers. The fixture opens the spirits screen
 * with a rich account. Tests then script replies with answer(), tap controls, let game time pass
 * and read the labels, player() and the requests sent. A few tests call the calculations directly
 * on records. An account changed after the screen opened needs another enter(), and a tap needs
 * some seconds before its reply can be checked.
 */
#include "data/NoticeNames.h"
#include "data/Player.h"
#include "data/Tables.h"
#include "game/Core/Navigator.h"
#include "game/Spirit/NewSpiritsToast.h"
#include "game/Spirit/SpiritGatheringState.h"
#include "game/Spirit/SpiritGrowth.h"
#include "tests/ServerTest.h"
#include "tests/TestGame.h"

using SpiritServers = ServerTest;

namespace {

// The account of an advanced player with six of sixty spirits, two of them worn.
struct SpiritTest : testing::Test {
    // The silver is set before enter(), so the screen opens with 900'000 to spend.
    SpiritTest() {
        game.account("silver", 900'000);
        enter();
    }
    void enter(int page = 1) {
        game.open(ScreenId::SpiritsScreen, page);
        navigator().openNewScreen(ScreenId::SpiritsScreen, page);
        game.seconds(1);
    }

    // The number the client believes in. servers() counts the account's own list, so a test that
    // compares the two finds out whether a reply was applied correctly.
    int held() const { return int(player().spirits().all().size()); }
    int servers() { return int(game.account("bag6").listSize()); }

    TestGame game;
};

// Builds a spirit straight from a record, so calculations can be checked without an account that
// owns it.
OwnedItem spirit(const char* record) {
    return {ItemKind::Spirit, Json::parse(record)};
}

}  // namespace

TEST_F(SpiritTest, SpiritsPassOnTheirExperienceWhenFedToAnother) {
    // The last term is the curExp of the record: experience gained since the last level is passed
    // on as well as that of the levels.
    EXPECT_EQ(spiritExperienceAsFood(spirit(R"({"resId": 3001, "level": 3, "curExp": 100})")), 60 + 750 + 100);
    EXPECT_EQ(spiritExperienceAsFood(spirit(R"({"resId": 3613, "level": 0})")), 5000);

    // A level-up at level 0 costs 180: with 179 the spirit stays at level 0, with 180 it is at
    // level 1 with nothing left over. In the third case the two levels cost 950, so the 10 it
    // already had are carried to level 3. The property grows by 60 a level, hence 660 + 2 * 60 =
    // 780. The last case gains far more than it needs and stops at level 40.
    const struct {
        const char* spirit;
        long long gained;
        int level;
        double exp;
        int value;  // the value of its property at that level
    } cases[] = {
        {R"({"resId": 3002, "level": 0, "props": [{"idx": 21, "val": 600}]})", 179, 0, 179, 600},
        {R"({"resId": 3002, "level": 0, "props": [{"idx": 21, "val": 600}]})", 180, 1, 0, 660},
        {R"({"resId": 3002, "level": 1, "curExp": 10, "props": [{"idx": 21, "val": 660}]})", 950, 3, 10, 780},
        {R"({"resId": 3002, "level": 39, "props": [{"idx": 21, "val": 2940}]})", 1'000'000, 40, -1, 3000},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.spirit);
        const OwnedItem one = spirit(c.spirit);
        const LevelProgress next = spiritLevels.progressOf(one, c.gained);
        EXPECT_EQ(next.level, c.level);
        // A negative exp in the table means that the rest is not checked, as for the spirit that
        // ends at the highest level.
        if (c.exp >= 0) {
            EXPECT_EQ(next.experienceInLevel, c.exp);
        }
        EXPECT_EQ(spiritPropertyChanges(one, next.level)[0].after, c.value);
    }
}

TEST_F(SpiritTest, SpiritValuesAreShownInWholePercent) {
    const auto line = [](const char* record) { return spiritPropertyTexts(spirit(record)).at(0); };
    // Percent values are stored in hundredths and the fraction is dropped, so 1250 gives 12%.
    // Property 21 is a plain number, and a spirit without properties shows its worth as food
    // instead.
    EXPECT_EQ(line(R"({"resId": 3024, "level": 1, "props": [{"idx": 72, "val": 1250}]})"), "治疗值+12%");
    EXPECT_EQ(line(R"({"resId": 3002, "level": 0, "props": [{"idx": 21, "val": 35}]})"), "生命+35");
    EXPECT_EQ(line(R"({"resId": 3613, "level": 0})"), "经验值：5000");
}

// Spirit 1 asks for food. It is not offered itself, 4 is too good, and 5 has a pos, which marks it
// as worn. That leaves 2 and 3.
TEST_F(SpiritTest, OnlyUnwornSpiritsThatAreNoBetterAreFood) {
    player().spirits().load(Json::parse(R"([
        {"_id": 1, "resId": 3002}, {"_id": 2, "resId": 3001}, {"_id": 3, "resId": 3039}, {"_id": 4, "resId": 3003},
        {"_id": 5, "resId": 3006, "pos": 2, "cid": 107, "subpos": 7}])"));
    std::vector<std::string> foods;
    for (const OwnedItem& food : spiritFoodFor(*player().spirits().find("1"))) foods.push_back(food.instanceId.text());
    EXPECT_EQ(foods, (std::vector<std::string>{"2", "3"}));
}

TEST_F(SpiritTest, GatheredSpiritsAreAddedAndPaidFor) {
    // Counted before gathering, so that the last check sees just the requests that gathering
    // itself caused.
    const int asked = game.timesSent("packet", "list");
    game.tap("startOneBtn").seconds(1);
    EXPECT_EQ(held(), 7);
    // One spirit costs 40'000 here, and the ten below cost 120'000 together: 900'000, then
    // 860'000, then 740'000.
    EXPECT_EQ(player().silver(), 860'000);
    // The next way is compared with the account and not with a fixed number, since it is the
    // servers that decide it.
    EXPECT_EQ(spiritGathering().nextWayNumber(), game.account("spiritWay").toInt());
    game.seconds(1).tap("start10Btn").seconds(2);
    EXPECT_EQ(held(), 17);
    EXPECT_EQ(servers(), 17);
    EXPECT_EQ(player().silver(), 740'000);
    EXPECT_TRUE(game.reads("iconCountLabel", "17"));
    EXPECT_EQ(game.timesSent("packet", "list"), asked)
        << "the reply contains the new spirits, so the list is not requested";
}

// The silver from the level-up pays for one spirit, and the guide then asks the player to wear it.
TEST_F(SpiritTest, TheFirstGatheredSpiritCanBeWorn) {
    // The ids are taken before the tap, because the new spirit is recognised by being absent from
    // them.
    const auto before = ownedSpiritIds();
    game.tap("startOneBtn").seconds(1);
    const List<OwnedItem> won = spiritsGainedSince(before);
    // Must stop the test on failure, because the next line reads the first element.
    ASSERT_EQ(won.size(), 1u);
    EXPECT_FALSE(isFoodPill(won[0])) << won[0].name();
}

TEST_F(SpiritTest, GatheringSpiritsNeedsRoomAndSilver) {
    // The cases sit on both sides of each limit. The bag holds 60, so one more fits at 59 and ten
    // more fit at 50 but not at 51. The silver has to reach 40'000 for one and 120'000 for ten,
    // and having exactly that much is enough.
    const struct {
        int held;
        long long silver;
        const char *button, *told;
        bool sent;
    } cases[] = {
        {60, 900'000, "startOneBtn", "真气背包已满，请先培养或整理真气", false},
        {59, 39'999, "startOneBtn", "您的银币不足", false},
        {59, 40'000, "startOneBtn", "", true},
        {51, 900'000, "start10Btn", "真气背包位置不足十个，请先整理", false},
        {50, 119'999, "start10Btn", "您的银币不足", false},
        {50, 120'000, "start10Btn", "", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} with {} and {}", c.button, c.held, c.silver));
        TestGame fresh;
        fresh.account("silver", c.silver);
        // A new account already has six spirits, so the gift fills up the difference: for 59 held
        // it adds 53.
        fresh.give(Json::object({{"t", int(ItemKind::Spirit)}, {"id", 3037}, {"n", c.held - 6}}));
        fresh.open(ScreenId::SpiritsScreen).seconds(1);
        const int before = fresh.timesSent("yuan", "collect");
        fresh.tap(c.button).seconds(0.5);
        // The bool counts as 0 or 1, so this also fails if one tap sends two requests.
        EXPECT_EQ(fresh.timesSent("yuan", "collect") - before, c.sent);
        if (*c.told) {
            EXPECT_TRUE(fresh.sees(c.told));
        }
    }
}

TEST_F(SpiritTest, GatheredSpiritsAppearEvenIfTheReplyIsLostOrLate) {
    // The servers carry out the gathering and just the reply goes missing. The ten spirits and the
    // 120'000 silver must therefore reach the client by another request, or it would go on showing
    // six.
    game.answer("yuan", "collect@t=3", "#once\n#lost").tap("start10Btn").seconds(3);
    EXPECT_EQ(servers(), 16);
    EXPECT_EQ(held(), 16) << "the list is fetched after a lost reply";
    EXPECT_EQ(player().silver(), 780'000);

    // The player has left the screen when the reply comes.
    game.answer("yuan", "collect@t=1", "#once\n#delay 0.3").tap("startOneBtn").back().seconds(2);
    EXPECT_EQ(held(), 17);
}

TEST_F(SpiritTest, GatheringPillsLeadHigherAndGoldReplacesThem) {
    // One pill is put into the account, so the first tap uses it up and leaves the gold alone. The
    // second tap comes at the highest way and costs nothing. After the way is set back to 1 no
    // pill is left, and the third tap costs 50 gold.
    game.account("bag7", Json::parse(R"([{"itemId": 56, "itemCnt": 1}])"));
    enter();
    const long long gold = player().gold();
    EXPECT_TRUE(game.reads("TokrnNum", "聚元丹：1"));
    game.tap("superStartBtn").seconds(2);
    EXPECT_EQ(spiritGathering().nextWayNumber(), 4);
    EXPECT_TRUE(game.reads("startOneCostSilverLabel", "160000")) << "the price of the next gathering is shown";
    EXPECT_TRUE(game.reads("TokrnNum", "聚元丹：0"));
    EXPECT_EQ(player().gold(), gold);
    game.tap("superStartBtn").seconds(1);
    EXPECT_EQ(player().gold(), gold) << "nothing is paid at the highest way";
    // The account is changed behind the client's back, so the screen has to be entered again
    // before the tap.
    game.account("spiritWay", 1);
    enter();
    game.tap("superStartBtn").seconds(2);
    EXPECT_EQ(player().gold(), gold - 50);
}

TEST_F(SpiritTest, WornSpiritsComeFirstInTheList) {
    // Spirits 2 and 3 have higher levels than the worn 4 and 5, so sorting by level alone would
    // put the wrong one on top.
    game.account("bag6", Json::parse(R"([
        {"_id": 1, "resId": 3613}, {"_id": 2, "resId": 3010, "level": 9}, {"_id": 3, "resId": 3003, "level": 40},
        {"_id": 4, "resId": 3002, "level": 3, "pos": 1, "cid": 1, "subpos": 7},
        {"_id": 5, "resId": 3006, "level": 7, "pos": 1, "cid": 1, "subpos": 8}])"));
    enter(2);
    game.tap("upgradeBtn").seconds(1);
    EXPECT_TRUE(game.sees("真气培养"));
    EXPECT_TRUE(game.reads("nameLabel", "裂石真气", "攻击型")) << "the best worn spirit comes first";
    game.tap("backBtn").seconds(1);
    // A spirit at level 40 gets a message, and the training screen must not open for it.
    game.tap("upgradeBtn", "不老真气").frames(5);
    EXPECT_TRUE(game.sees("真气等级已达上限"));
    EXPECT_FALSE(game.sees("真气培养"));

    game.tap("upgradeBtn", "长青真气").seconds(1).tap("铁壁真气").frames(5).tap("confirmBtn").tap("确定").seconds(3);
    // Spirit 4 has to pass level 7, the level of spirit 5. Otherwise the last check would hold
    // even if the list were sorted again after feeding.
    ASSERT_GT(player().spirits().find("4")->level, 7);
    game.tap("backBtn").seconds(1).tap("upgradeBtn").seconds(1);
    EXPECT_TRUE(game.reads("nameLabel", "裂石真气", "攻击型")) << "a fed spirit keeps its place in the list";
}

TEST_F(SpiritTest, FeedingAWornSpiritRaisesThePowerAndIsSaved) {
    game.give(Json::object({{"t", int(ItemKind::Spirit)}, {"id", 3040}, {"n", 4}}));
    // The gift went to the account, so the client's spirits are marked outdated and get loaded
    // again.
    player().markItemsOutdated(ItemKind::Spirit);
    game.open(ScreenId::LineUpScreen, Json::object({{"type", 2}})).seconds(1);
    const long long power = player().power();
    game.tap("不老真气").seconds(0.7).tap("培养").seconds(1);
    game.tap("先天之气").frames(5);
    // Six spirits and four gifts make ten, and the two worn ones are not offered, which leaves
    // eight.
    EXPECT_TRUE(game.reads("chosenLabel", "已选 1/8"));
    game.tap("quickBtn").seconds(0.7).tap("starBtn4").tap("确定").seconds(0.7);
    EXPECT_TRUE(game.reads("chosenLabel", "已选 4/8")) << "choosing by stars replaces the earlier choice";
    game.tap("confirmBtn").seconds(3);
    const OwnedItem& fed = *player().spirits().find("spirit1");
    EXPECT_EQ(fed.level, 9);
    // What remains after the level-ups is kept as progress within level 9: 3200 - 2160 = 1040.
    EXPECT_EQ(fed.experienceSinceLevelUp, 3200 - 2160);
    EXPECT_EQ(fed.record["props"][0]["val"].toInt(), 1900);
    // Ten spirits less the four eaten. The client and the servers must agree on it.
    EXPECT_EQ(held(), 6);
    EXPECT_EQ(servers(), 6);
    EXPECT_GT(player().power(), power);
    game.tap("backBtn").seconds(1.5);
    EXPECT_TRUE(game.sees("btn_zhenqi")) << "closing returns to the line-up";
}

TEST_F(SpiritTest, SpiritsAreNotFedBeyondTheHighestLevel) {
    // At level 39 this spirit needs 23'540 experience (the next test has it 1100 short at 22'440),
    // so it lacks 3540 here. One spirit 3613 is worth 5000 and covers that, so the second choice
    // is turned down and the counter stays at 1.
    game.account("bag6", Json::parse(R"([
        {"_id": 1, "resId": 3004, "level": 39, "curExp": 20000, "props": [{"idx": 21, "val": 8820}]},
        {"_id": 2, "resId": 3613}, {"_id": 3, "resId": 3613}, {"_id": 4, "resId": 3040}])"));
    enter(2);
    game.tap("upgradeBtn", "蟠桃真元").seconds(1);
    game.tap("千年真元").frames(5).tap("先天之气").frames(5);
    EXPECT_TRUE(game.sees("经验已足够升至等级上限"));
    EXPECT_TRUE(game.reads("chosenLabel", "已选 1/3"));
    game.tap("confirmBtn").seconds(3);
    EXPECT_EQ(player().spirits().find("1")->level, 40);
    const Json sent = game.sent("yuan", "lvUp");
    EXPECT_EQ(sent["id"].toJson() + sent["ids"].toJson(), "1[2]") << "ids are sent as numbers, as they came";
    EXPECT_TRUE(game.sees("已满级"));
    // At level 40 nothing more can be chosen, although two spirits are left as food.
    game.tap("先天之气").frames(5);
    EXPECT_TRUE(game.reads("chosenLabel", "已选 0/2"));
}

// The spirit lacks 1100 experience to its highest level. The cheapest food is used first, and food that is not needed
// stays.
TEST_F(SpiritTest, ChoosingFoodByStarsTakesTheCheapestUntrainedSpirits) {
    game.account("bag6", Json::parse(R"([
        {"_id": 1, "resId": 3004, "level": 39, "curExp": 22440, "props": [{"idx": 21, "val": 8820}]},
        {"_id": 2, "resId": 3003, "level": 30}, {"_id": 3, "resId": 3003}, {"_id": 4, "resId": 3040},
        {"_id": 5, "resId": 3040}, {"_id": 6, "resId": 3003}, {"_id": 7, "resId": 3003, "level": 1}])"));
    enter(2);
    game.tap("upgradeBtn", "蟠桃真元").seconds(1);
    game.tap("quickBtn").seconds(0.7).tap("starBtn4").tap("确定").seconds(0.7).tap("confirmBtn").seconds(3);
    // Spirits 2 and 7 have been trained and are passed over. Of the four untrained ones 6 and 4
    // are enough, so 3 and 5 stay in the bag.
    EXPECT_EQ(game.sent("yuan", "lvUp")["ids"].toJson(), "[6,4]");
}

TEST_F(SpiritTest, SpiritFoodIsGoneAfterALostReplyAndKeptAfterARefusal) {
    enter(2);
    game.tap("upgradeBtn", "不老真气").seconds(1).tap("回春真气").frames(5);
    // The refusal comes first because it must leave the choice intact: the second confirmBtn sends
    // that same choice without tapping the food again.
    game.answer("yuan", "lvUp", "#refuse 300001").tap("confirmBtn").seconds(1);
    EXPECT_TRUE(game.reads("chosenLabel", "已选 1/4"));
    game.answer("yuan", "lvUp", "#lost").tap("confirmBtn").seconds(2);
    // One of the four foods has been used up although no reply came, so the counter must drop to
    // three with nothing chosen.
    EXPECT_TRUE(game.reads("chosenLabel", "已选 0/3"));
    EXPECT_EQ(player().spirits().find("spirit1")->experienceSinceLevelUp, 60);
}

TEST_F(SpiritTest, GatheringFiftySpiritsKeepsTheBestAndConvertsTheRest) {
    game.tap("convertsBtn").seconds(0.7);
    // No quality has been chosen yet, so the tap must lead to a message and not to a request.
    game.tap("start10Btn").frames(5);
    EXPECT_TRUE(game.sees("请选择真气品质"));
    EXPECT_EQ(game.timesSent("yuan", "exchangeExp"), 0);

    game.answer("yuan", "exchangeExp", "#once\n#cut").tap("chooseStarBtn_1").tap("start10Btn").seconds(2);
    game.tap("start10Btn").seconds(1);
    // Fifty spirits cost five times 120'000, so 600'000 is gone. The button was tapped twice
    // because the first request was cut off, and the silver must be taken once.
    EXPECT_EQ(player().silver(), 300'000);
    EXPECT_EQ(held(), servers());
    for (const OwnedItem& one : player().spirits().all())
        if (one.instanceId.text().starts_with("new")) {
            EXPECT_GE(one.quality(), 4);
        }
    const long long spare = game.account("spareSpirits").toLong();
    // The exchange below takes 1000 of the stored experience, so the test cannot go on with less.
    ASSERT_GE(spare, 1000);
    EXPECT_EQ(spiritGathering().storedExperience(), spare);

    const int before = held();
    game.tap("exptoItemBtn").seconds(0.7).tap("确定").seconds(1);
    EXPECT_EQ(held(), before + 1);
    EXPECT_EQ(spiritGathering().storedExperience(), spare - 1000);
    EXPECT_TRUE(game.sees("获得1枚大经验丹"));
    game.tap("closeBtn").gone("closeBtn");
    EXPECT_TRUE(game.reads("iconCountLabel", std::to_string(held())))
        << "the screen below shows the new number of spirits";
}

TEST_F(SpiritTest, BulkGatheredSpiritsStayShownWhenOffersChange) {
    game.tap("convertsBtn").seconds(0.7).tap("chooseStarBtn_1").tapAndWait("start10Btn");
    // Makes sure that the toast is there before the notice is posted. Without this the last check
    // would not show that it survived.
    ASSERT_TRUE(findNode<NewSpiritsToast>(*scenes().topScene()));
    postNotice(NoticeKey::offersChanged);
    game.answered().frames(2);
    EXPECT_TRUE(findNode<NewSpiritsToast>(*scenes().topScene()));
}

// The guide shows these spirits, so each must be obtainable.
TEST_F(SpiritServers, EachWayOfGatheringYieldsAllSpiritsOfItsQualities) {
    for (const Json& way : table("data_juyuan_juyuan").rows()) {
        // Promised are the spirits in the item table whose quality the way lists. The sets must be
        // equal, so a spirit that never turns up fails the test, and so does one that the way
        // should not yield.
        std::set<int> promised, won;
        for (const Json& item : table("data_item_item").rows())
            if (item["type"].toInt() == int(ItemKind::Spirit) &&
                way["arr_quality"].containsNumber(item["quality"].toInt()))
                promised.insert(item["id"].toInt());
        // The draws are random, so there have to be enough of them for rare spirits to turn up.
        // Bag, silver and way are reset before each draw: the bag would fill up, the silver would
        // run out, and a gathering can change the way.
        for (int i = 0; i < 300; ++i) {
            player["bag6"] = Json::array({});
            player["silver"] = 200'000;
            player["spiritWay"] = way["id"];
            won.insert(ask("yuan.collect", {{"t", 1}})["1"][0]["resId"].toInt());
        }
        EXPECT_EQ(won, promised) << way["name"].toString();
    }
}

TEST_F(SpiritTest, TheSpiritGuideListsWhatEachWayYields) {
    game.tap("helpBtn").seconds(0.7);
    // The guide opens on a way that does not yield 蟠桃真元. Choosing 五气朝元 must replace the list with
    // one that has it.
    EXPECT_TRUE(game.sees("游离之气"));
    EXPECT_FALSE(game.sees("蟠桃真元"));
    game.tap("五气朝元").seconds(0.5);
    EXPECT_TRUE(game.sees("蟠桃真元"));
    game.tap("蟠桃真元").seconds(0.7);
    EXPECT_TRUE(game.sees("真气信息") && game.sees("等级0"));
    EXPECT_FALSE(game.sees("培养")) << "a spirit from the guide cannot be trained";
}

// Does not use the fixture, whose constructor would have loaded the spirits before the refusal
// could be set up.
TEST(Spirits, GatheringIsDisabledUntilTheSpiritsAreLoaded) {
    TestGame game;
    game.answer("packet", "list@t=6", "#refuse 6 no").open(ScreenId::SpiritsScreen);
    const auto canGather = [&] { return game.node<Button>("startOneBtn").isEnabled(); };
    EXPECT_FALSE(canGather());
    EXPECT_FALSE(game.sees("iconCountLabel")) << "the count is hidden, because it would show 0 of 0";
    // Drops the scripted refusal and leaves time for the list to be requested again, without the
    // player doing anything.
    game.answer("packet", "list@t=6", "").seconds(6).answered().seconds(0.5);
    EXPECT_TRUE(canGather());
    EXPECT_TRUE(game.sees("iconCountLabel"));
}
