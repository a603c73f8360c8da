/*
 * Checks which news lines come next and how they run across the screen. The queue tests read
 * Broadcast and UrgentBroadcast text by text through Heard and move the game's clock between
 * reads, because both queues depend on time and on what was taken before. The ticker tests show
 * scenes and look at the moving line itself, fed by the shared broadcast() or by a small source of
 * their own.
 */
#include "data/Player.h"
#include "game/Core/Broadcast.h"
#include "game/Core/UrgentBroadcast.h"
#include "tests/PlainGame.h"

namespace {

// Makes takeNextText public for both queues. A hear() uses up a showing, so the order of the
// expectations matters.
template <class N>
struct Heard : N {
    std::string hear() { return this->takeNextText().plainText(); }
    using N::takeNextText;
};

// The %s places are filled in order. Type 3 is a tip, which comes when no news waits.
constexpr auto templates = R"([
    {"id": 1, "Content": "恭喜%s得到%s！", "type": 2, "color": [1, 2, 3]},
    {"id": 2, "Content": "%s的%s升到%s", "type": 2, "arr_color": [7, 8, 9]},
    {"id": 9, "Content": "多喝水", "type": 3}])";

}  // namespace

TEST(Broadcast, BroadcastTemplatesAreFilledWithColouredValues) {
    TestGame game;
    Heard<Broadcast> news;
    news.loadTemplates(Json::parse(templates));
    news.addMessages(
        Json::parse(R"([{"id": 1, "data": [{"value": "甲", "color": [4, 5, 6]}, {"value": "刀", "star": 5}]},
                              {"id": 1, "data": [{"value": "乙"}], "color": [9, 9, 9]}, {"id": 77, "data": []}])"));
    const RichString first = news.takeNextText();
    // Two values split the template into five runs: 恭喜, 甲, 得到, 刀, ！. Fixed text takes the
    // template's colour, a value its own or that of its star quality.
    ASSERT_EQ(first.runs.size(), 5u);
    EXPECT_EQ(first.plainText(), "恭喜甲得到刀！");
    const Color own{1, 2, 3}, part{4, 5, 6};
    const AdaptiveColor colors[] = {own, part, own, qualityColor(5), own};
    for (std::size_t i = 0; i < 5; ++i) EXPECT_EQ(first.runs[i].color, colors[i]) << i;
    const RichString second = news.takeNextText();
    EXPECT_EQ(second.plainText(), "恭喜乙得到！") << "missing values leave their place empty";
    EXPECT_EQ(second.runs[0].color, (Color{9, 9, 9}));
    EXPECT_EQ(news.hear(), "多喝水") << "unknown templates are skipped, and tips follow the news";
    // The repeated line keeps the old wording although template 1 has changed, so the finished
    // text is repeated and not filled anew.
    news.loadTemplates(Json::parse(R"([{"id": 1, "Content": "恭喜", "type": 2}])"));
    EXPECT_EQ(news.hear(), "恭喜乙得到！") << "without tips, the last news is repeated";
}

TEST(Broadcast, BroadcastsAppearByTheirScheduleAndWeight) {
    TestGame game;
    player().updateStats({.name = "云中客"});
    Heard<Broadcast> news;
    news.loadTemplates(Json::parse(templates));
    // Field 2 is the present against which endTime counts: 125 leaves 25 seconds, while 100 is
    // already over, so 过 must not appear despite its rate of 1.
    news.loadOperatorMessages(Json::parse(R"({"2": 100, "1": [
        {"content": "五", "rate": 10, "weight": 5, "endTime": 125}, {"content": "一", "rate": 10, "weight": 1, "endTime": 125},
        {"content": "晚", "rate": 10, "weight": 3, "endTime": 125}, {"content": "过", "rate": 1, "weight": 1, "endTime": 100}]})"));
    news.addMessages(
        Json::parse(R"([{"id": 1, "time": 4, "data": [{"value": "丙"}]}, {"id": 1, "data": [{"value": "乙"}]}])"));
    news.announceLocally(Broadcast::PlayerSuccess::HeroAdvanced, Item{.kind = ItemKind::Hero, .id = 101, .rank = 3});
    // After 3 seconds neither the rate of 10 nor the 4-second delay of 丙 has passed.
    game.seconds(3);
    EXPECT_EQ(news.hear(), "云中客的" + Item::hero(101).name() + "升到+3");
    EXPECT_EQ(news.hear(), "恭喜乙得到！");
    EXPECT_EQ(news.hear(), "多喝水");
    // Now 11 seconds have passed. Weight 1 overtakes the 5 listed before it, while weight 3 stays
    // behind both.
    game.seconds(8);
    for (const char* line : {"一", "五", "恭喜丙得到！", "晚", "多喝水"}) EXPECT_EQ(news.hear(), line);
    // At 41 seconds the 25 are over, but a showing that fell due before the end still waits.
    game.seconds(30);
    EXPECT_EQ(news.hear(), "一") << "a message that became due twice is shown once";
    for (const char* line : {"五", "晚", "多喝水"}) EXPECT_EQ(news.hear(), line);
    game.seconds(30);
    EXPECT_EQ(news.hear(), "多喝水") << "expired messages are not shown";
}

TEST(Broadcast, NewOperatorMessagesReplaceEarlierOnes) {
    TestGame game;
    Heard<Broadcast> news;
    news.loadTemplates(Json::parse(templates));
    for (const char* text : {"旧", "新"}) {
        news.loadOperatorMessages(Json::parse(
            fmt::format(R"({{"2": 100, "1": [{{"content": "{}", "rate": 1, "weight": 1, "endTime": 125}}]}})", text)));
        // 旧 is due after 1 second and waits unread, so the second load has to drop waiting texts
        // too.
        game.seconds(1.5);
    }
    EXPECT_EQ(news.hear(), "新");
    EXPECT_EQ(news.hear(), "多喝水");
}

TEST(UrgentBroadcast, NewUrgentBroadcastsReplaceWaitingOnes) {
    TestGame game;
    Heard<UrgentBroadcast> news;
    // broadNum counts the showings and time delays them: 甲 comes twice from now on, 乙 once after 2
    // seconds.
    news.load(
        Json::parse(R"([{"string": "甲", "broadNum": 2, "time": 0}, {"string": "乙", "broadNum": 1, "time": 2}])"));
    EXPECT_EQ(news.hear(), "甲");
    // An empty list replaces nothing: the second showing of 甲 and the delayed 乙 survive it.
    news.load(Json::parse("[]"));
    EXPECT_EQ(news.hear(), "甲");
    EXPECT_EQ(news.hear(), "");
    game.seconds(2.1);
    EXPECT_EQ(news.hear(), "乙");
    news.load(Json::parse(R"([{"string": "甲", "broadNum": 5}])"));
    news.load(Json::parse(R"([{"string": "丁", "broadNum": 1}])"));
    EXPECT_EQ(news.hear(), "丁");
    EXPECT_EQ(news.hear(), "");
}

TEST(UrgentBroadcast, NewUrgentBroadcastsReplaceDelayedOnes) {
    TestGame game;
    Heard<UrgentBroadcast> news;
    news.load(Json::parse(R"([{"string": "甲", "broadNum": 1, "time": 2}])"));
    news.load(Json::parse(R"([{"string": "乙", "broadNum": 1}])"));
    game.seconds(2.1);
    EXPECT_EQ(news.hear(), "乙");
    EXPECT_EQ(news.hear(), "");
}

TEST(NewsTicker, TickerLinesContinueOnTheNextScreen) {
    TestGame game;
    broadcast().loadTemplates(Json::parse(templates));
    broadcast().addMessages(Json::parse(R"([{"id": 1, "data": [{"value": "柳随风"}]}])"));
    // Follows the first children down to the running line, so a line has to exist when this is
    // called.
    const auto where = [](BaseScene& scene) {
        return scene.ui["broadcast_tag"].children().front()->children().front()->position().x;
    };
    BaseScene& first = game.show<BaseScene>(BaseScene::FrameOptions());
    game.seconds(1.5);
    const float before = where(first);
    // The first scene stays in the stack below the new one, so its reference remains usable and
    // pop returns to it.
    scenes().push(*scenes().topScene(), PlainGame::screen(), 0);
    game.frames(3);
    EXPECT_TRUE(game.sees("柳随风"));
    EXPECT_NEAR(where(dynamic_cast<BaseScene&>(*scenes().topScene())), before, 10);
    game.seconds(10);
    scenes().pop(scenes().topScene(), 0);
    game.frames(2);
    EXPECT_FALSE(game.sees("柳随风")) << "the line ended on the other screen";
}

TEST(NewsTicker, TickerLinesEnterFromTheRight) {
    // Declared before the game, the source outlives the ticker that reads from it.
    struct ShortNews : NewsTickerSource {
        int told = 0;
        RichString takeNextText() override { return ++told, RichString("news"); }
    } news;
    TestGame game;
    Scene& scene = game.show<Scene>();
    constexpr float width = 200;
    const NewsTicker& ticker = scene.makeChild<NewsTicker>(news, Size{width, 30}, TextStyle());
    // The loop header advances the frame, so continue also lets time pass. A text is checked on
    // the frame in which told changes, before it can travel far.
    for (int line = 1; news.told < 3; game.frames(1)) {
        if (news.told == line) continue;
        line = news.told;
        EXPECT_GT(ticker.children().front()->position().x, width - 5) << "line " << line;
    }
}

TEST(NewsTicker, TickerTextsWithLineBreaksRunInOneLine) {
    TestGame game;
    // In the raw string \n reaches the JSON parser, which makes it a real line break.
    broadcast().loadTemplates(Json::parse(R"([{"id": 9, "Content": "今夜\n维护", "type": 3}])"));
    game.show<BaseScene>(BaseScene::FrameOptions());
    game.seconds(1);
    EXPECT_TRUE(game.sees("今夜 维护"));
}
