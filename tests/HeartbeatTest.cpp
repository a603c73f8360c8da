/*
 * Follows the heartbeat through a start, a refused reply and a stop, counting the requests sent. A
 * refusal must leave the player's data alone and show no message, yet still set the clock.
 */
#include "data/Player.h"
#include "data/ServerClock.h"
#include "engine/TaskScheduler.h"
#include "game/Core/Heartbeat.h"
#include "game/Core/UrgentBroadcast.h"
#include "tests/PlainGame.h"
#include "ui/NetworkFeedback.h"

TEST(Heartbeat, TheHeartbeatIsSentOnlyWhileItIsStarted) {
    PlainGame game;
    setRequestFeedback(std::make_unique<NetworkFeedback>([] {}));  // It would show why a request is refused.
    game.account("physVal", 88).open(ScreenId::HomeScreen);
    scenes().topScene()->makeChild<UrgentBroadcastBand>();
    heartbeat().startAndFetchNews();
    game.frames(30);
    EXPECT_EQ(game.timesSent("usr", "heart"), 1);
    EXPECT_EQ(player().stamina().current, 88);
    game.seconds(4);
    EXPECT_TRUE(game.sees("二更结算"));

    game.answer("usr", "heart", R"({"0": "出错了", "3": [1, 1], "5": {"serverTime": 1500000000000}})");
    const auto sleep = [&](double seconds) {  // Lets time pass without frames, as on a sleeping phone.
        // Both the clock and the scheduler have to be moved on; the frames afterwards let due work
        // and its reply be handled.
        theClock().addElapsedTime(0, seconds);
        taskScheduler().advanceTasks(0, seconds);
        game.frames(30);
    };
    sleep(300);
    EXPECT_EQ(game.timesSent("usr", "heart"), 2);
    EXPECT_EQ(player().stamina().current, 88);
    // The reply gives milliseconds, 1500000000000 / 1000 = 1500000000 seconds, and the tolerance
    // covers the frames run since.
    EXPECT_NEAR(serverClock().now(), 1500000000, 10) << "a refused heartbeat still sets the clock";
    EXPECT_FALSE(game.sees("出错了"));

    heartbeat().stopAndClearNews();
    // More than twice the 300 seconds that brought the second heartbeat, so one still scheduled
    // would show up.
    sleep(700);
    EXPECT_EQ(game.timesSent("usr", "heart"), 2);
}
