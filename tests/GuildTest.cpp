#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Guild/GuildScene.h"
#include "game/Player/Guild.h"
#include "standin/Account.h"
#include "tests/TestGame.h"
#include "tests/UiStand.h"
#include "ui/WaitFace.h"

using enum GAME_STATE;
using enum GUILD_BUILD_TYPE;

namespace {

void belong(const std::string& record) {
    ownGuild().load(Value::parse(R"({"inUnion": true, "union": )" + record + "}"));
}

}  // namespace

TEST(Guild, WhatAReplyDoesNotMentionStays) {
    TestGame game;
    belong(R"({"id": 7, "name": "聚义堂", "level": 6, "workShopLevel": 5, "jopType": 3, "currentUnionMoney": 900})");
    ownGuild().set({.id = 7});
    ownGuild().set({.job = Value(), .funds = 400});
    ownGuild().setLevel(zuofang, Value());
    EXPECT_EQ(ownGuild().name(), "聚义堂");
    EXPECT_EQ(ownGuild().job(), GUILD_JOB_TYPE::leader);
    EXPECT_EQ(ownGuild().funds(), 400);
    EXPECT_EQ(ownGuild().level(zuofang), 5);
}

TEST(Guild, NoBuildingOutgrowsTheMainHall) {
    TestGame game;
    EXPECT_EQ(highestLevel(zuofang), 17);
    EXPECT_EQ(highestLevel(houshandidong), 0);
    const struct {
        int hall, workshop;
        long long cost;
        const char* needed;
    } cases[] = {{1, 0, 1500, ""},
                 {1, 1, 3000, "请先提升聚义厅等级"},
                 {16, 16, 500000, "请先提升聚义厅等级"},
                 {17, 16, 500000, ""}};
    for (const auto& c : cases) {
        belong(fmt::format(R"({{"level": {}, "workShopLevel": {}}})", c.hall, c.workshop));
        EXPECT_EQ(costOfRaising(zuofang), c.cost) << c.workshop;
        EXPECT_EQ(neededFor(zuofang), c.needed) << c.workshop;
        EXPECT_EQ(neededFor(dadian), "") << c.hall;
    }
}

TEST(Guild, ABuildingIsRaisedOnceItCanBe) {
    TestGame game;
    setNetFace(std::make_unique<WaitFace>([] {}));
    game.open(STATE_GUILD);
    Stand& screen = game.show<Stand>();
    const long long funds = ownGuild().funds();
    const int hall = ownGuild().level();
    int raised = 0;
    const auto ask = [&](GUILD_BUILD_TYPE building) {
        raiseBuilding(screen, building, [&](const Value&) { ++raised; });
        game.seconds(1).tap("确定").seconds(1);
    };
    ask(zuofang);
    EXPECT_EQ(raised, 1);
    EXPECT_EQ(ownGuild().level(zuofang), hall);
    ask(zuofang);
    EXPECT_TRUE(game.sees("请先提升聚义厅等级"));
    EXPECT_EQ(game.timesSent("union", "unionLevelUp"), 1);
    game.tap("取消").seconds(1);

    ownGuild().set({.funds = 10});
    ask(dadian);
    EXPECT_TRUE(game.sees("帮派资金不足，无法升级聚义厅"));
    game.tap("取消").seconds(1);
    ownGuild().set({.funds = 1'000'000});
    ask(dadian);
    EXPECT_TRUE(game.sees("帮派资金不足，无法升级")) << "so the server says";
    game.tap("取消").seconds(1);
    EXPECT_EQ(raised, 1);
    game.open(STATE_MAIN_MENU).open(STATE_GUILD);
    EXPECT_EQ(ownGuild().level(zuofang), hall) << "it lasts";
    EXPECT_LT(ownGuild().funds(), funds);

    belong(R"({"id": 7, "level": 17})");
    Scope scope;
    raiseBuilding(scope, dadian);
    game.seconds(1).gone("取消");
}

TEST(Guild, TheBarOffersWhatAMemberMayDo) {
    TestGame game;
    game.open(STATE_GUILD);
    EXPECT_TRUE(game.sees("帮务"));
    ownGuild().set({.job = GUILD_JOB_TYPE::normal});
    game.frames(1).gone("帮务");
    game.tap("首页").seconds(1);
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);
}

TEST(Guild, TheWayBackLeadsThroughTheGuild) {
    TestGame game;
    navigator().add(STATE_GUILD_DYNAMIC, {.build = [](const Value&, const std::vector<Value>&) {
                        return std::make_unique<GuildScene>(BaseScene::Frame{});
                    }});
    game.open(STATE_GUILD).tap("动态").seconds(1);
    for (const GAME_STATE there : {STATE_GUILD_DYNAMIC, STATE_GUILD, STATE_MAIN_MENU}) {
        EXPECT_EQ(navigator().currentState(), there);
        game.back().seconds(1);
    }
}

TEST(Guild, WhoHasNoneMayChoose) {
    TestGame game;
    game.account("guild", 0).account("guildName", "").account("level", 40).open(STATE_GUILD);
    EXPECT_FALSE(ownGuild().member());
    EXPECT_FALSE(game.sees("帮务"));
}

TEST(Guild, WhatIsGivenBuysThingsAndIsRemembered) {
    TestGame game;
    game.account("silver", 900000).account("contribution", 5000).open(STATE_GUILD).seconds(0.5);
    const long long funds = ownGuild().funds();
    game.tap("tag_dadian_btn").answered().seconds(0.5).tap("contributeBtn1").answered().seconds(0.5);
    EXPECT_GT(ownGuild().funds(), funds);
    EXPECT_GT(ownGuild().contribution(), 5000);
    EXPECT_LT(player().silver(), 900000);
    const long long held = ownGuild().contribution(), given = ownGuild().funds();

    game.open(STATE_GUILD).seconds(0.5).tap("tag_shop_btn").answered().seconds(1).tap("buyBtn").answered().seconds(1);
    if (game.sees("取消")) game.tap("确定").answered().seconds(1);
    EXPECT_LT(ownGuild().contribution(), held);
    EXPECT_EQ(ownGuild().contribution(), game.account("contribution").toLong());
    game.open(STATE_MAIN_MENU).open(STATE_GUILD);
    EXPECT_EQ(ownGuild().funds(), given);
}

TEST(Guild, TheWorkshopPaysOnceWhatItPromised) {
    TestGame game;
    game.open(STATE_GUILD).seconds(0.5).tap("tag_zuofang_btn").answered().seconds(0.5);
    game.tap("choose_btn_2").seconds(0.3).tap("normalBtn").answered().seconds(0.5);
    EXPECT_TRUE(game.sees("endBtn"));
    const long long silver = player().silver(), gold = player().gold();
    game.tap("endBtn").answered().seconds(1);
    EXPECT_GT(player().silver(), silver);
    EXPECT_LT(player().gold(), gold);
    EXPECT_EQ(player().silver(), game.account("silver").toLong());
    EXPECT_EQ(player().gold(), game.account("gold").toLong());
}
