#include "data/GuildTypes.h"
#include "data/HeroCard.h"
#include "data/Player.h"
#include "engine/ListView.h"
#include "engine/Text.h"
#include "game/Core/ActStatus.h"
#include "game/Core/Navigator.h"
#include "game/Core/WayOut.h"
#include "net/requests/Account.h"
#include "tests/PlainGame.h"
#include "ui/Ask.h"

using enum GAME_STATE;

namespace {

std::vector<Question> ranks(const Value& arg) {
    return {{request::rankList, {{"type", arg}}}, {request::playerInfo}};
}

}  // namespace

TEST(Navigator, ARefusedChangeLeavesEverythingAsItWas) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    stage().push(*stage().scene(), PlainGame::screen());
    game.frames(20);
    const Scene* shown = stage().scene();

    player().set({.level = 2});
    navigator().add(STATE_ARENA, {.rules = {OPENCHECK_TYPE::JingJiChang}, .build = PlainGame::screen});
    navigator().changeState(STATE_ARENA);
    game.frames(2);
    EXPECT_TRUE(game.sees("需14级开启")) << "the player reads why";
    navigator().add(STATE_HUODONG, {.build = [](const Value&, const std::vector<Value>&) { return nullptr; }});
    navigator().changeState(STATE_HUODONG);
    game.frames(20);
    EXPECT_EQ(stage().scene(), shown);
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);

    player().set({.level = 15});
    const std::vector eitherWillDo{OPENCHECK_TYPE::HuoDong_FuBen, OPENCHECK_TYPE::JiYing_FuBen};  // from 25, from 15
    navigator().add(STATE_TIAOZHAN, {.rules = eitherWillDo, .build = PlainGame::screen});
    game.open(STATE_TIAOZHAN);
    EXPECT_EQ(stage().depth(), 1);
}

TEST(Navigator, AFailedFetchCanBeTriedAgain) {
    PlainGame game;
    navigator().add(STATE_RANK_SCENE, {.fetch = ranks, .build = PlainGame::screen});
    game.open(STATE_MAIN_MENU).answer("usr", "playerInfo", R"({"0": ""})").answer("rank", "list", "#refuse 1302");
    navigator().changeState(STATE_RANK_SCENE, 3);
    game.frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);
    game.answer("rank", "list", "#status 502");
    navigator().changeState(STATE_RANK_SCENE, 3);
    game.pilot.until("网络异常", 5);

    game.answer("rank", "list", R"({"0": "", "1": []})").open(STATE_RANK_SCENE, 3);
    EXPECT_EQ(game.timesSent("rank", "list"), 3);
    EXPECT_EQ(game.sent("rank", "list")["type"].toInt(), 3);
}

TEST(Navigator, WhoeverLeavesAndIsRefusedGoesHome) {
    PlainGame game;
    navigator().add(STATE_BIWU, {.rules = {OPENCHECK_TYPE::BiWu}, .build = PlainGame::screen});
    navigator().add(STATE_RANK_SCENE, {.fetch = ranks, .build = PlainGame::screen});
    game.answer("usr", "playerInfo", R"({"0": ""})");
    const struct {
        GAME_STATE to;
        const char* answer;
        GAME_STATE end;
    } cases[] = {{STATE_BIWU, "", STATE_MAIN_MENU},
                 {STATE_RANK_SCENE, "#refuse 1302", STATE_MAIN_MENU},
                 {STATE_RANK_SCENE, "#cut", STATE_ARENA},  // it may be there in a moment
                 {STATE_RANK_SCENE, R"({"0": ""})", STATE_RANK_SCENE}};
    for (const auto& [to, answer, end] : cases) {
        game.open(STATE_ARENA).answer("rank", "list", answer);
        player().set({.level = 2});
        leaveBy([to] { navigator().changeState(to); });
        game.seconds(3);
        EXPECT_EQ(navigator().currentState(), end) << int(to) << answer;
    }
}

TEST(Navigator, OnlyTheNewestChangeIsCarriedOut) {
    PlainGame game;
    navigator().add(STATE_RANK_SCENE, {.fetch = ranks, .build = PlainGame::screen});
    game.open(STATE_MAIN_MENU)
        .answer("usr", "playerInfo", R"({"0": ""})")
        .answer("rank", "list", "#delay 0.2\n{\"0\": \"\"}");
    const auto leaveAndThen = [&](GAME_STATE state) {
        navigator().changeState(STATE_RANK_SCENE);
        game.frames(1);
        navigator().changeState(state);
        game.frames(60);
        return navigator().currentState();
    };
    EXPECT_EQ(leaveAndThen(STATE_HUODONG), STATE_HUODONG);
    EXPECT_EQ(leaveAndThen(STATE_HUODONG), STATE_HUODONG) << "to stay is a change of mind, too";

    // A screen that leads on while it is built is not put over the one that it leads to.
    navigator().add(STATE_GUILD, {.build = [](const Value& arg, const std::vector<Value>& replies) {
                        navigator().changeState(STATE_GUILD_GUILDLIST);
                        return PlainGame::screen(arg, replies);
                    }});
    navigator().changeState(STATE_GUILD);
    game.frames(2);
    EXPECT_EQ(navigator().currentState(), STATE_GUILD_GUILDLIST);
}

TEST(Navigator, APopupThatOpensWhileAScreenIsBuiltLiesOverThatScreen) {
    PlainGame game;
    navigator().add(STATE_RANK_SCENE, {.build = [](const Value& arg, const std::vector<Value>& replies) {
                        alert("你好");
                        return PlainGame::screen(arg, replies);
                    }});
    game.open(STATE_MAIN_MENU).open(STATE_RANK_SCENE).seconds(1);
    EXPECT_TRUE(game.sees("你好"));
}

TEST(Navigator, TheCurrentScreenComesBackFromUnderWhatLiesOverIt) {
    PlainGame game;
    game.open(STATE_MAIN_MENU);
    const Scene* home = stage().scene();
    openPopup(std::make_unique<Ask>(Ask::Options{.text = "你好"}));
    stage().push(*stage().scene(), PlainGame::screen());
    game.frames(20);
    navigator().changeState(STATE_MAIN_MENU);
    game.frames(20);
    EXPECT_EQ(stage().scene(), home);
    EXPECT_FALSE(game.sees("你好"));

    navigator().setState(STATE_MAIN_MENU);
    game.frames(2);
    EXPECT_NE(stage().scene(), home) << "built anew";

    navigator().add(STATE_HANDBOOK_PET, {.build = PlainGame::screen, .push = true});
    game.open(STATE_HANDBOOK_PET);
    stage().pop(stage().scene());
    game.frames(20);
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);
    game.open(STATE_HANDBOOK_PET);
}

TEST(Navigator, ANewWindowStopsNobodyOnHisWay) {
    PlainGame game;
    navigator().add(STATE_RANK_SCENE, {.fetch = ranks, .build = PlainGame::screen});
    game.open(STATE_MAIN_MENU)
        .answer("usr", "playerInfo", R"({"0": ""})")
        .answer("rank", "list", "#delay 1\n{\"0\": \"\"}");
    app().resize(640, 1200);
    navigator().changeState(STATE_RANK_SCENE);
    game.seconds(2);
    EXPECT_EQ(navigator().currentState(), STATE_RANK_SCENE);
    EXPECT_EQ(stage().scene()->size().height, 1200);
}

TEST(Navigator, AScreenFitsWhatTheWindowHasBecome) {
    PlainGame game;
    navigator().changeState(GAME_STATE::STATE_MAIL);
    game.seconds(0.5);
    const auto height = [] { return stage().scene()->size().height; };
    app().resize(640, 1200);
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_EQ(navigator().currentState(), GAME_STATE::STATE_MAIL);

    openPopup(std::make_unique<Ask>(Ask::Options{.text = "unfinished"}));
    app().resize(640, 960);
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_TRUE(game.sees("unfinished"));
}

TEST(Navigator, AScreenFitsAlsoUnderAnotherAndAfterIt) {
    PlainGame game;
    navigator().add(STATE_HANDBOOK_PET, {.build = PlainGame::screen, .push = true});
    game.open(STATE_MAIL).open(STATE_HANDBOOK_PET);
    const auto height = [] { return stage().scene()->size().height; };
    app().resize(640, 1200);
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_EQ(stage().depth(), 2);

    stage().pop(stage().scene());
    game.seconds(1);
    EXPECT_EQ(height(), 1200);
    EXPECT_EQ(navigator().currentState(), STATE_MAIL);
    app().resize(640, 960);
    game.seconds(1);
    EXPECT_EQ(height(), 960);
}

namespace {

struct WordPage : Page {
    WordPage(Size size, const std::string& word) : Page(size) { make<Text>(word).place({.from = Point{0.5f, 0.5f}}); }
};

// A page that is there at once, one that is asked for, and one that opens late.
struct Paged : BaseScene {
    explicit Paged(int first) : BaseScene({.content = "public/tabs"}) {
        pages({{"甲", {}, makePage<WordPage>(std::string("first"))},
               {"乙", {{request::playerInfo}}, makePage<WordPage>(std::string("second"))},
               {"丙", {}, makePage<WordPage>(std::string("third")), OPENCHECK_TYPE::LimitHero}},
              first);
    }
};

struct PagedGame : PlainGame {
    PagedGame() {
        navigator().add(STATE_RANK_SCENE, {.build = [](const Value& page, const std::vector<Value>&) {
                            return std::make_unique<Paged>(page.toInt(1));
                        }});
        answer("usr", "playerInfo", R"({"0": ""})").open(STATE_RANK_SCENE);
    }
    int tab() const { return dynamic_cast<Paged&>(*stage().scene()).spot().toInt(); }
};

}  // namespace

TEST(Navigator, AnotherWindowShowsTheSamePartOfAList) {
    const std::function<ListView*(const Node&)> listIn = [&](const Node& node) -> ListView* {
        for (const auto& child : node.children())
            if (auto* list = dynamic_cast<ListView*>(child.get()); list || (list = listIn(*child))) return list;
        return nullptr;
    };
    const auto place = [&] { return listIn(*stage().scene())->offset().y; };
    TestGame game;
    game.rich().open(STATE_BEIBAO).seconds(1);
    game.drag({300, 400}, {300, 700}).seconds(2);
    const float left = place();
    ASSERT_GT(left, 100);
    for (const int height : {1000, 960}) {
        app().resize(640, height);
        game.seconds(2).answered();
        EXPECT_EQ(stage().scene()->size().height, height);
        EXPECT_EQ(place(), left);
    }
    game.open(STATE_MAIL).open(STATE_BEIBAO).seconds(1);
    EXPECT_EQ(place(), 0) << "who comes again begins at its top";
}

TEST(Navigator, WhoeverWritesGoesOnInAnotherWindow) {
    TestGame game;
    game.rich().open(STATE_FRIENDS, 2).answered().seconds(1);
    game.tap("search_2").tap("ed_box").type("叶知");
    app().resize(640, 1200);
    game.seconds(1).answered().seconds(1);
    EXPECT_EQ(stage().scene()->size().height, 1200);
    game.type("秋");
    EXPECT_TRUE(game.sees("叶知秋"));
}

TEST(Navigator, WhatAScreenOpenedWithIsForOnce) {
    TestGame game;
    game.open(STATE_GUILD, int(GUILD_BUILD_TYPE::zuofang)).answered().seconds(1);
    game.tap("closeBtn").seconds(0.5);
    app().resize(640, 1200);
    game.seconds(1).answered().seconds(1);
    EXPECT_EQ(stage().scene()->size().height, 1200);
    game.gone("choose_btn_1");
}

TEST(Pages, AnotherPageTakesThePlaceOfTheOldOneOnceItIsThere) {
    PagedGame game;
    game.answer("usr", "playerInfo", "#delay 0.3\n{\"0\": \"\"}");
    dynamic_cast<BaseScene&>(*stage().scene()).goTo(2);
    game.frames(1);
    EXPECT_TRUE(game.sees("first"));
    EXPECT_EQ(game.tab(), 1);
    game.pilot.until("second", 5);
    EXPECT_FALSE(game.sees("first"));
    EXPECT_EQ(game.tab(), 2);

    game.tap("tab1").frames(2);
    for (const char* reply : {"#refuse 1302", "#cut"}) {
        game.answer("usr", "playerInfo", reply).tap("tab2").seconds(3);
        EXPECT_TRUE(game.sees("first")) << reply;
        EXPECT_EQ(game.tab(), 1) << "it can be tried again";
    }
    player().set({.level = 2});
    game.tap("tab3").frames(2);
    EXPECT_TRUE(game.sees("first"));
    EXPECT_TRUE(game.sees("20级开启限时名将"));
}

TEST(Pages, TheNewestOneThatIsAskedForCounts) {
    PagedGame game;
    player().set({.level = 30});
    game.answer("usr", "playerInfo", "#delay 0.5\n{\"0\": \"\"}").tap("tab2").frames(2);
    game.tap("tab3").seconds(1);
    EXPECT_TRUE(game.sees("third"));
    EXPECT_EQ(game.tab(), 3);
}

TEST(Pages, AnOpenScreenTurnsToThePageThatIsAskedForAndKeepsItInAnotherWindow) {
    PagedGame game;
    const Scene* before = stage().scene();
    openPopup(std::make_unique<Ask>(Ask::Options{.text = "你好"}));
    navigator().changeState(STATE_RANK_SCENE, 2);
    game.seconds(1);
    EXPECT_EQ(stage().scene(), before);
    EXPECT_TRUE(game.sees("second"));
    EXPECT_FALSE(game.sees("你好"));

    app().resize(640, 1200);
    game.seconds(1);
    EXPECT_EQ(stage().scene()->size().height, 1200);
    EXPECT_TRUE(game.sees("second"));
}

TEST(Pages, AnOpenScreenTurnsToThemAlsoAfterAnotherLayOverIt) {
    PagedGame game;
    navigator().add(STATE_HANDBOOK_PET, {.build = PlainGame::screen, .push = true});
    game.open(STATE_HANDBOOK_PET);
    stage().pop(stage().scene());
    game.frames(20);
    navigator().changeState(STATE_RANK_SCENE, 2);
    game.seconds(1);
    EXPECT_TRUE(game.sees("second"));
}

TEST(Navigator, APopupComesWithItsAnswerOrNotAtAll) {
    PlainGame game;
    const auto build = [](const Value&, const std::vector<Value>& replies) {
        return std::make_unique<Ask>(Ask::Options{.text = fmt::format("签到第{}天", replies[0]["1"].toInt())});
    };
    navigator().add(RewardLayerMgrType::dailyLogin, {.build = build});
    navigator().add(RewardLayerMgrType::levelReward, {.build = build});
    const auto open = [&](RewardLayerMgrType kind, const std::string& action, const std::string& reply) {
        game.open(STATE_MAIN_MENU).answer("gift", action, reply);
        navigator().open(kind);
    };
    open(RewardLayerMgrType::dailyLogin, "signCheck", R"({"0": "", "1": 5})");
    game.pilot.see("签到第5天");
    game.tap("确定");

    open(RewardLayerMgrType::dailyLogin, "signCheck", R"({"0": "今日不开门"})");
    game.pilot.see("今日不开门");
    open(RewardLayerMgrType::levelReward, "lvCheck", R"({"0": "尚未升级"})");
    game.tap("确定").gone("尚未升级");  // it has to be read
    EXPECT_FALSE(game.sees("签到第"));

    open(RewardLayerMgrType::dailyLogin, "signCheck", "#delay 0.2\n{\"0\": \"\", \"1\": 6}");
    navigator().changeState(STATE_HUODONG);
    game.seconds(1);
    EXPECT_FALSE(game.sees("签到第")) << "who asked has left";

    navigator().open(RewardLayerMgrType(99));
    game.pilot.see("敬请期待");
    navigator().changeState(GAME_STATE(99));
    game.misses("there is no popup 99").misses("there is no screen 99");
}

TEST(Screens, OnlyTheLimitedHeroIsLockedAmongTheActivities) {
    TestGame game;
    game.open(STATE_HANDBOOK).answer("activity", "status", R"({"err": "", "5": 1, "6": 0, "17": {"31": 1}})");
    player().set({.level = 19});
    navigator().changeState(STATE_JINGCAI_HUODONG, int(nbActivityShowType::LimitHero));
    game.frames(20);
    EXPECT_TRUE(game.sees("20级开启限时名将"));
    EXPECT_EQ(game.timesSent("activity", "status"), 0);
    game.open(STATE_JINGCAI_HUODONG, int(nbActivityShowType::KeZhan));
    EXPECT_TRUE(actStatus().isOpen(nbActivityShowType::KeZhan));
    for (const auto closed :
         {nbActivityShowType::CaiQuan, nbActivityShowType::MonthCard, nbActivityShowType::chongzhihuikui})
        EXPECT_FALSE(actStatus().isOpen(closed)) << int(closed);

    player().set({.level = 20});
    game.open(STATE_MAIN_MENU).open(STATE_JINGCAI_HUODONG, int(nbActivityShowType::LimitHero));
}

TEST(Screens, TheServerSaysWhereGuildAndContestLead) {
    TestGame game;
    game.account("level", 60).open(STATE_MAIN_MENU);
    for (const bool member : {true, false}) {
        game.answer("union", "enterUnion", fmt::format(R"({{"err": "", "rtnObj": {{"inUnion": {}}}}})", member));
        game.open(STATE_GUILD);
        EXPECT_EQ(game.sees("创建帮派"), !member);
        game.open(STATE_MAIN_MENU);
    }
    game.answer("cross", "checkOpen", R"({"err": "", "stateId": 0})");
    navigator().changeState(STATE_KUAFU_MAIN);
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("跨服争霸尚未开启"));
    EXPECT_EQ(navigator().currentState(), STATE_MAIN_MENU);
    game.answer("cross", "checkOpen", R"({"err": "", "stateId": 3})").open(STATE_KUAFU_MAIN);
}

TEST(Screens, ACardThatIsNotKnownIsToldOnce) {
    PlainGame game;
    navigator().setState(STATE_MAIN_MENU);
    for (const bool first : {true, false}) {
        HeroCard(99999);
        EXPECT_EQ(game.seconds(0.5).sees("卡牌不存在_id: 99999"), first);
        game.seconds(9);
    }
    game.misses("there is no card 99999");
}

TEST(Screens, AHandbookLiesOverTheScreenThatOpenedIt) {
    TestGame game;
    game.open(STATE_HANDBOOK).open(STATE_HANDBOOK_PET).tap("返回").seconds(1);
    EXPECT_EQ(navigator().currentState(), STATE_HANDBOOK);
}

TEST(Navigator, ScreensOpenWithoutAnswersThatTheyDoNotNeed) {
    const struct {
        GAME_STATE screen;
        const char *module, *action;
        ITEM_TYPE outdated;
    } cases[] = {{GAME_STATE::STATE_EQUIPMENT, "fmt", "list", ITEM_TYPE::xiake},
                 {GAME_STATE::STATE_CULIAN_MAIN, "fmt", "list", ITEM_TYPE::xiake},
                 {GAME_STATE::STATE_CULIAN_MAIN, "packet", "list@t=1", ITEM_TYPE::zhuangbei},
                 {GAME_STATE::STATE_CHUANGDANG, "packet", "list@t=8", ITEM_TYPE::xiake},
                 {GAME_STATE::STATE_NORMAL_BATTLE, "fmt", "list", ITEM_TYPE::xiake},
                 {GAME_STATE::STATE_BEIBAO, "packet", "list@t=7", ITEM_TYPE::daoju},
                 {GAME_STATE::STATE_JINGYUAN, "packet", "list@t=6", ITEM_TYPE::zhenqi},
                 {GAME_STATE::STATE_XIAKE, "packet", "list@t=8", ITEM_TYPE::xiake},
                 {GAME_STATE::STATE_EQUIPMENT, "packet", "list@t=1", ITEM_TYPE::zhuangbei},
                 {GAME_STATE::STATE_PET, "packet", "list@t=12", ITEM_TYPE::chongwu},
                 {GAME_STATE::STATE_MIJI, "packet", "list@t=15", ITEM_TYPE::cheats},
                 {GAME_STATE::STATE_GUILD_GUILDLIST, "union", "enterUnion", ITEM_TYPE::xiake}};
    for (const auto& c : cases) {
        TestGame game;
        game.account("level", 90).open(GAME_STATE::STATE_GUILD).open(GAME_STATE::STATE_MAIN_MENU).answered();
        player().outdate(c.outdated);
        player().lineUp().outdate();
        game.answer(c.module, c.action, "#refuse 6 no");
        navigator().changeState(c.screen);
        game.answered().seconds(0.5);
        EXPECT_EQ(navigator().currentState(), c.screen) << c.module << '.' << c.action;
        EXPECT_GT(game.timesSent(c.module, std::string_view(c.action).substr(0, std::string(c.action).find('@'))), 0);
    }
}

TEST(Navigator, AScreenWhoseAnswersGotLostStaysClosedAlsoIfTheyAreOptional) {
    TestGame game;
    game.open(GAME_STATE::STATE_MAIN_MENU).answered();
    game.answer("packet", "list", "#cut");
    navigator().changeState(GAME_STATE::STATE_BEIBAO);
    game.answered().seconds(0.5);
    EXPECT_EQ(navigator().currentState(), GAME_STATE::STATE_MAIN_MENU);
    EXPECT_TRUE(game.sees("网络")) << game.pilot.screen();
}
