/*
 * Checks that `reads` keeps to one row of a list, using three rows of which the last has no price.
 */
#include "engine/ScrollView.h"
#include "engine/Text.h"
#include "tests/TestGame.h"

TEST(TestGame, ReadsFindsTheTextInTheRowOfAnother) {
    TestGame game;
    auto& list = game.show<Scene>().makeChild<ScrollView>(Size{600, 300});
    float y = 50;
    for (const auto& [ware, price] : {std::pair("刀", "5"), {"剑", "7"}, {"弓", ""}}) {
        // y grows before it is used, so the rows lie at 100, 150 and 200.
        Node& row = list.content().addChild(std::make_unique<Node>(Size{600, 50}), {.offset = Point{0, y += 50}});
        row.makeChild<Text>(ware);
        if (*price) row.makeChild<Text>(price).setName("price");
    }
    list.fitContent();
    game.frames(1);
    EXPECT_TRUE(game.reads("price", "5", "刀"));
    EXPECT_TRUE(game.reads("price", "7", "剑"));
    EXPECT_FALSE(game.reads("price", "7", "刀"));
    // A search that left this row would find the price of another one.
    EXPECT_FALSE(game.reads("price", "5", "弓")) << "this row has no price";
    EXPECT_FALSE(game.reads("price", "7", "弓")) << "this row has no price";
}
