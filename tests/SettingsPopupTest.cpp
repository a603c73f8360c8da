/*
 * Drives the settings popup as a player would: each test starts a game, opens the popup from the
 * home screen, taps nodes by name, then checks the audio player, the account, the sent requests or
 * the current screen. Server replies are queued with answer() before the tap that sends the
 * request.
 */
#include "data/Player.h"
#include "engine/AudioPlayer.h"
#include "engine/TextField.h"
#include "game/Core/Daytime.h"
#include "game/Core/Navigator.h"
#include "game/Setting/FriendInvitationPopup.h"
#include "tests/PlainGame.h"

using enum ScreenId;

namespace {

void openSettings(TestGame& game) {
    PlainGame::allBut(HomeScreen);
    game.open(HomeScreen).tap("moreFunc_btn").tap("tag_shezhi").seconds(0.3);
}

}  // namespace

// Each switch shows one of two buttons: tapping the "open" one turns the sound off and brings up
// the "close" one. Effects are left off at the end, so their "close" button must still be there.
TEST(SettingsPopup, TheSettingsSwitchMusicEffectsAndVoices) {
    TestGame game;
    openSettings(game);
    game.tap("music_bg_open_btn").tap("music_sfx_open_btn").tap("dubbing_bg_open_btn");
    for (const auto kind : {AudioPlayer::Kind::Music, AudioPlayer::Kind::Effect, AudioPlayer::Kind::Voice})
        EXPECT_FALSE(audio().isEnabled(kind)) << int(kind);
    game.tap("dubbing_bg_close_btn").tap("music_bg_close_btn");
    EXPECT_TRUE(audio().isEnabled(AudioPlayer::Kind::Voice));
    EXPECT_TRUE(audio().isEnabled(AudioPlayer::Kind::Music));
    EXPECT_EQ(audio().requestedMusicName(), themeMusicFile());
    EXPECT_TRUE(game.sees("music_sfx_close_btn"));
}

TEST(SettingsPopup, StoreReviewersCannotEnterGiftCodes) {
    for (const bool inReview : {true, false}) {
        TestGame game;
        // Doubled braces are literal braces to fmt, so only the last {} is filled in: "appstore"
        // becomes 0 in review and 1 otherwise.
        player().clearModelsAndLoadRole(Json::parse(
            fmt::format(R"({{"1": {{"id": 1, "level": 38}}, "open": {{"appstore": {}}}}})", int(!inReview))));
        openSettings(game);
        EXPECT_EQ(game.sees("cdkeyBtn"), !inReview);
    }
}

TEST(SettingsPopup, GiftCodesAreRedeemedOrTheirRefusalIsExplained) {
    // Gold starts at 3 in each case. A reply with "2" sets the new total, 777, and the 50 from "1"
    // is not added on top; without "2" the reward is added, 3 + 50 = 53. Refusals leave 3.
    const struct {
        const char *reply, *seen;
        long long gold;
    } cases[] = {
        {R"({"0": "", "1": [{"t": 7, "id": 1, "n": 50}], "2": [777, 5]})", "恭喜获得", 777},
        {R"({"0": "", "1": [{"t": 7, "id": 1, "n": 50}]})", "恭喜获得", 53},
        {R"({"0": "0"})", "您已领取过该礼包", 3},
        {R"({"0": "-1"})", "礼包不存在", 3},
        {R"({"0": "-2"})", "礼包已经过期", 3},
    };
    TestGame game;
    openSettings(game);
    // Without a code, the button must only show the prompt and send nothing.
    game.tap("cdkeyBtn").tap("exchangeBtn");
    EXPECT_TRUE(game.sees("请输入礼包兑换码"));
    EXPECT_EQ(game.timesSent("gift", "cdkey"), 0);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.reply);
        // All cases share one game, so the gold left by the previous case has to be reset.
        player().updateMoney({.gold = 3});
        game.answer("gift", "cdkey", c.reply).tap("codeField").type("江湖 再见").tap("exchangeBtn").seconds(0.5);
        EXPECT_EQ(game.sent("gift", "cdkey")["cdkey"].toString(), "江湖 再见");
        EXPECT_TRUE(game.sees(c.seen));
        EXPECT_EQ(player().gold(), c.gold);
        // The string_view makes this compare characters; two plain char pointers would be compared
        // by address.
        if (c.seen == std::string_view("恭喜获得")) game.back();
        EXPECT_EQ(game.node<TextField>("codeField").text(), "") << "the field is cleared for the next code";
    }
}

TEST(SettingsPopup, AGiftCodeStaysInItsFieldIfTheConnectionFails) {
    TestGame game;
    openSettings(game);
    game.answer("gift", "cdkey", "#cut").tap("cdkeyBtn").tap("codeField").type("江湖").tapAndWait("exchangeBtn");
    EXPECT_EQ(game.timesSent("gift", "cdkey"), 1);
    EXPECT_EQ(game.node<TextField>("codeField").text(), "江湖");
}

TEST(SettingsPopup, InvitingFriendsIsOfferedOnlyIfItHasAPage) {
    TestGame game;
    openSettings(game);
    EXPECT_FALSE(game.sees("promotion_btn"));
    invitationWebPage().pageUrl = "http://127.0.0.1/bring";
    // The address was set while the popup was open, so the popup is closed and opened again before
    // the button is expected.
    game.tap("tag_close").tap("tag_shezhi").seconds(0.3).tap("promotion_btn").seconds(0.3);
    EXPECT_TRUE(game.sees("gotoBtn"));
}

TEST(SettingsPopup, TheSettingsLeadBackToTheLogin) {
    TestGame game;
    openSettings(game);
    game.tap("returnLoginBtn").seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), VersionCheckAndLoginScreen);
}
