/*
 * Opens the cheat menu from the home screen and checks who is offered it and which requests its
 * entries send. The setting and the platform must be in place before the home screen opens, as its
 * button depends on both.
 */
#include "engine/Settings.h"
#include "game/Core/Platform.h"
#include "tests/PlainGame.h"

using enum ScreenId;

namespace {

void openMenu(TestGame& game) {
    settings().set("cheat", true);
    PlainGame::allBut(HomeScreen);
    game.open(HomeScreen).tap("cheatBtn");
}

}  // namespace

TEST(CheatMenu, TheCheatMenuExistsOnlyOnDesktopsWithItsSetting) {
    struct Phone : Platform {
        std::string systemCode() const override { return "android"; }
    };
    // The button is expected only for the last pair, with the setting on and no phone. The other
    // two each lack one condition.
    for (const auto& [cheat, phone] : {std::pair{false, false}, {true, true}, {true, false}}) {
        TestGame game;
        if (phone) setPlatform(std::make_unique<Phone>());
        settings().set("cheat", cheat);
        EXPECT_EQ(game.open(HomeScreen).sees("cheatBtn"), cheat && !phone);
    }
}

TEST(CheatMenu, CheatsAskForANumberAndSendIt) {
    TestGame game;
    openMenu(game);
    // Money takes the typed number as its amount: "12.6" is rounded to 13, and text without a
    // number gives 0. For heroes and items the number is the id, and the amount is fixed at 3 or
    // 5.
    const struct {
        const char *title, *typed, *sent;
    } cases[] = {{"添加元宝", "12.6", R"({"id":"1","n":"13","t":"0"})"},
                 {"添加银币", "many", R"({"id":"2","n":"0","t":"0"})"},
                 {"添加武将", "107", R"({"id":"107","n":"3","t":"8"})"},
                 {"添加物品", "4001", R"({"id":"4001","n":"5","t":"12"})"}};
    for (const auto& c : cases) {
        game.answer("packet", "gmAdd", R"({"0": ""})").tap(c.title).tap("valueField").type(c.typed);
        game.tap("valueBtn").seconds(0.3).gone("valueField");
        const Json sent = game.sent("packet", "gmAdd");
        EXPECT_EQ(Json::object({{"id", sent["id"]}, {"n", sent["n"]}, {"t", sent["t"]}}).toJson(), c.sent) << c.title;
    }
    // An unknown id must be caught before anything is sent, and the field stays open for another
    // try.
    const int before = game.timesSent("packet", "gmAdd");
    game.tap("添加物品").tap("valueField").type("999999").tap("valueBtn").seconds(0.3);
    EXPECT_TRUE(game.sees("valueField")) << "This item does not exist.";
    EXPECT_EQ(game.timesSent("packet", "gmAdd"), before);
}

TEST(CheatMenu, SomeCheatsNeedNoNumber) {
    TestGame game;
    openMenu(game);
    game.answer("help", "setUserParam", R"({"0": ""})").tap("重置挑战次数").seconds(0.3);
    EXPECT_EQ(game.sent("help", "setUserParam")["param"].toJson(), "[0,0,0]");
}
