#include "data/Player.h"
#include "net/requests/Shop.h"
#include "tests/UiStand.h"
#include "ui/CostView.h"
#include "ui/PreviewBox.h"
#include "ui/Unveiling.h"

using enum GAME_STATE;

namespace {

std::vector<Brought> heroes(std::initializer_list<int> cards) {
    std::vector<Brought> all;
    for (const int card : cards) all.push_back({{Thing::hero(card), 1}});
    return all;
}

}  // namespace

TEST(Unveiling, LastsAMomentAndATouchEndsIt) {
    const auto ten = heroes({104, 104, 104, 104, 104, 104, 104, 104, 104, 104});
    for (const auto& things : {heroes({147}), heroes({104}), ten}) {
        TestGame game;
        game.show<Stand>().open<Unveiling>({.things = things});
        game.seconds(0.3);
        EXPECT_FALSE(game.sees("exitBtn"));
        game.seconds(things.size() == 1 ? 2.7 : 3.3);
        EXPECT_TRUE(game.sees("exitBtn")) << things.size() << " unveiled by themselves";

        game.show<Stand>().open<Unveiling>({.things = things});
        game.seconds(0.2);
        stage().key(Key::Back);
        game.frames(2);
        EXPECT_TRUE(game.sees(things[0].name())) << "all at once";
        game.tap("exitBtn").gone("exitBtn");
    }
}

TEST(Unveiling, ATouchTakesTheLightAwayThatAnnouncesSomethingRare) {
    TestGame game;
    game.show<Stand>().open<Unveiling>({.things = heroes({104})});
    game.seconds(0.5);
    EXPECT_TRUE(game.sees("flash"));
    game.tap("showNode").frames(2);
    EXPECT_FALSE(game.sees("flash"));
}

TEST(Unveiling, CanBeFollowedByAnotherDraw) {
    TestGame game;
    int again = 0, looked = 0;
    Unveiling::Options options{.things = heroes({104}), .news = "soon", .look = [&](const Brought&) { ++looked; }};
    options.again = {{"once more", {.cost = {Thing::item(1), 500}}, [&] { ++again; }},
                     {"for nothing", {.free = "free"}, [&] { again += 10; }}};
    game.show<Stand>().open<Unveiling>(options);
    game.seconds(0.5).tap("showNode").seconds(0.5);
    EXPECT_TRUE(game.sees("500"));
    EXPECT_TRUE(game.sees("free"));
    EXPECT_TRUE(game.sees("soon"));
    game.tap("once more").tap("for nothing").tap("关羽");
    EXPECT_EQ(again, 11);
    EXPECT_EQ(looked, 1);
}

TEST(Draws, WhatCameWithALostAnswerIsFound) {
    TestGame game;
    game.open(STATE_MAIL);
    auto& screen = game.show<Stand>();
    std::vector<Brought> found;
    Draws draws(screen, {ITEM_TYPE::xiake}, [&](const std::vector<Brought>& things) { found = things; });
    int refused = 0, lost = 0, came = 0;
    const auto draw = [&](const std::string& answer) {
        game.answer("shop", "wine", answer);
        draws.draw(request::recruit, {{"t", 1}, {"n", 1}},
                   {.then = [&](const Value&) { ++came; },
                    .failed = [&](const Refusal&) { ++refused; },
                    .doubtful = [&] { ++lost; }},
                   Needs::nothing());
        game.seconds(6);
    };
    draw("#refuse 400006");
    EXPECT_EQ(refused, 1);
    EXPECT_TRUE(found.empty());
    draw("#lost");
    EXPECT_EQ(lost, 1);
    ASSERT_EQ(found.size(), 1u) << "one hero has come all the same";
    EXPECT_TRUE(player().heroes().find(found[0].object));
    found.clear();
    draw("#cut");
    EXPECT_EQ(lost, 2);
    EXPECT_TRUE(found.empty()) << "nothing was done";
    draw(R"({"0": "", "1": []})");
    EXPECT_EQ(came, 1);
}

TEST(Draws, WhatHeHadBeforeIsNotTakenForDrawn) {
    TestGame game;
    game.open(STATE_MAIL);
    auto& screen = game.show<Stand>();
    int found = 0;
    Draws draws(screen, {ITEM_TYPE::xiake}, [&](const std::vector<Brought>&) { ++found; });
    player().outdate(ITEM_TYPE::xiake);
    game.answer("packet", "list@t=8", "#refuse 1").answer("shop", "wine", "#cut");
    draws.draw(request::recruit, {{"t", 1}, {"n", 1}}, {}, Needs::nothing());
    game.answered().answer("packet", "list@t=8", "").seconds(6).answered();
    EXPECT_EQ(game.timesSent("shop", "wine"), 1);
    EXPECT_EQ(found, 0) << "his heroes could not be listed before";
}

TEST(Draws, MoneyIsFoundLikeThings) {
    for (const auto& [left, won] : {std::pair{1400ll, 500ll}, {1000, 0}}) {
        TestGame game;
        game.account("gold", 1000).open(STATE_MAIL);
        auto& screen = game.show<Stand>();
        std::vector<Brought> found;
        Draws draws(screen, {ITEM_TYPE::daoju}, [&](const std::vector<Brought>& things) { found = things; });
        game.answer("shop", "wine", "#cut");
        draws.draw(request::recruit, {{"t", 1}, {"n", 1}}, {.doubtful = [&] { game.account("gold", left); }},
                   Needs::nothing(), {.cost = {Thing::item(Cost::gold), 100}});
        game.answered().seconds(6).answered();
        EXPECT_EQ(found.empty() ? 0 : found[0].count, won) << "of " << left;
    }
}

TEST(Draws, AllThatThereIsToWinFitsOnTheScreen) {
    TestGame game;
    app().resize(640, 853);
    game.frames(1);
    const PreviewBox& box = game.show<Stand>().open<PreviewBox>({.things = poolOf(100)});
    EXPECT_LT(box.panel().size().height, box.size().height);
}

TEST(Draws, WhatRunsComesToRestWhereItShould) {
    TestGame game;
    auto& screen = game.show<Stand>();
    double at = 0;
    int rested = 0;
    const auto run = [&] {
        runAndRest(
            screen, 12, [&](double gone) { at = gone; }, [&] { ++rested; });
    };
    run();
    game.seconds(1);
    EXPECT_GT(at, 6);
    EXPECT_LT(at, 12);
    game.seconds(1);
    EXPECT_EQ(at, 12);
    EXPECT_EQ(rested, 1);
    run();
    game.seconds(0.1);
    stage().key(Key::Enter);
    game.frames(2);
    EXPECT_EQ(at, 12);
    EXPECT_EQ(rested, 2);
}
