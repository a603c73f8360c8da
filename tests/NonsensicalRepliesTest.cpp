/*
 * Drives the running game through scripted taps while chosen server requests get replies that
 * contradict themselves or the screen. Each case is a list of text commands that the pilot runs in
 * order, in a game of its own. The extra command "answer" changes replies between two taps, so a
 * screen can open with sound data and meet the nonsense later. A case passes if no command throws
 * and the pilot can still find its way home.
 */
#include "game/Core/Navigator.h"
#include "start/PilotCommands.h"
#include "tests/TestGame.h"
#include "tests/Ways.h"

namespace {

// `way` lists the pilot's steps. `answer union.getReward {…}` sets what the servers reply from then on; directives are
// written without their number sign.
struct Nonsense {
    const char* what;
    std::vector<std::string> way;
};

void addAnswerCommand(TestGame& game) {
    addPilotCommands(game.pilot);
    game.pilot.addCommand("answer", [&game](Pilot&, std::string_view told) {
        // For "union.getReward delay 1.5", dot is 5 and gap is 15, which gives "union",
        // "getReward" and "delay 1.5". Without a space, gap is the text's length and the reply
        // stays empty.
        const std::size_t dot = told.find('.'), gap = std::min(told.find(' '), told.size());
        const std::string reply(told.substr(std::min(gap + 1, told.size())));
        // A reply that starts with a brace is passed on as JSON. Other words are directives and
        // get their sign here, so "cut" becomes "#cut".
        game.answer(std::string(told.substr(0, dot)), std::string(told.substr(dot + 1, gap - dot - 1)),
                    reply.empty() || reply.starts_with('{') ? reply : "#" + reply);
    });
}

}  // namespace

// Each reply contains a count or a reference that makes no sense.
TEST(NonsensicalReplies, NonsensicalRepliesNeverStopTheGame) {
    // This opponent has position 1, while the case that uses it claims floor 3.
    const std::string foe = R"({"name": "甲", "cards": [{"id": 1, "cardId": 3, "star": 3, "level": 30, "pos": 1}]})";
    // The text stops inside the object: each case appends its own product list and the two closing
    // braces.
    const std::string workshop = R"({"err": "", "rtnObj": {"freeCount": 2, "isWork": 1, "typeList": )";
    const Nonsense cases[] = {
        {"a reward without an item",
         {"go 21", "tap volume2", R"(answer snatch.snatch {"0": "", "1": [1], "2": [{}], "3": [{"t": 7}], "8": 1})",
          "tap snatchBtn", "until changeBtn 5", "tap snatchBtn", "see 再试一次"}},
        {"a workshop without products",
         {"go 37", "answer union.enterWorkShop " + workshop + "[]}}", "tap tag_zuofang_btn", "see 作坊", "wait 1",
          "gone normalBtn"}},
        {"a workshop with fewer products than before",
         {"go 37", "tap tag_zuofang_btn", "tap choose_btn_2", "answer union.unionWorkShopProduct cut",
          "answer union.enterWorkShop " + workshop + R"([{"id": 1, "isOpen": 0, "itemType": 7, "itemId": 1}]}})",
          "tap normalBtn", "gone choose_btn_2", "answer union.unionWorkShopProduct", "tap normalBtn",
          "until endBtn 5"}},
        {"a floor above the highest",
         {R"(answer swordfight.enterSword {"err": "", "curFloor": 16, "enemies": []})", "go 35", "until 第15层 5"}},
        {"a floor without an opponent",
         {R"(answer swordfight.enterSword {"err": "", "curFloor": 3, "awards": [1, 2, 3], "enemies": [)" + foe + "]}",
          "go 35", "until 云中客 5", "wait 3", "tap figureIcon", "see enterBtn"}},
        {"the highest possible position",
         {"go 37 5",
          R"(answer union.bossTop {"err": "", "rtnObj": {"topPlayers": [{"rank": 2147483647, "acc": "a"}]}})",
          "tap shuchuBtn", "see 2000000000"}},
        {"dates outside any calendar",
         {R"(answer union.showDynamicList {"err": "", "rtnObj": {"dynamicList": [{"id": 1, "createTime": 1e300},
             {"id": 1, "createTime": -1e300}, {"id": 1, "createTime": "1e999"}]}})",
          "go 43", "until 99-12-31 5"}},
        {"a role id that is not a number",
         {R"(account id "r17")", "go 50", "tap yabiaoBtn", "tap startBtn", "until 立即完成 5"}},
        {"a list that shrinks while its gift is claimed",
         {"account contribution 500", "go 37", "tap fuli_btn", "until openBtn 5", "answer union.openActivities lost",
          "answer union.enterWelfare cut", "tap openBtn", "wait 4", "answer union.getReward delay 1.5",
          R"(answer union.enterWelfare {"err": "", "rtnObj": {"welfList": []}})", "tap takeBtn", "until 恭喜获得 5",
          "gone takeBtn", "log a list was read beyond its end"}},
        {"a month that ends while its gift is claimed",
         {"go 23 9", "until 第1天 5", "answer activity.monthSignGet lost", "answer activity.monthSignStatus cut",
          "tap 第1天", "tap getRewardBtn", "wait 4", "answer activity.monthSignGet delay 1.5",
          R"(answer activity.monthSignStatus {"err": "", "month": 13})", "tap 第2天", "tap getRewardBtn",
          "until 恭喜获得 5", "gone 第1天", "log a list was read beyond its end"}},
    };
    // A new game for each case keeps replies and account changes from leaking into the next one.
    for (const auto& [what, way] : cases) {
        SCOPED_TRACE(what);
        TestGame game;
        game.misses("");
        addAnswerCommand(game);
        game.rich().open(ScreenId::HomeScreen);
        for (const std::string& step : way) {
            SCOPED_TRACE(step);
            // An exception is recorded as a failure and the remaining steps still run; the trace
            // names the case and the step.
            EXPECT_NO_THROW(game.pilot.runCommand(step)) << game.pilot.screenDescription();
        }
        // Reaching home shows that the game still reacts to input after the last step.
        EXPECT_TRUE(getHome(game.pilot)) << game.pilot.screenDescription();
    }
}
