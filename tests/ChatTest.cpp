/*
 * Plays a chat against canned server replies and checks what is kept, shown and sent. Replies
 * reach the chat either by polling, through an open popup, or directly through
 * loadAndSaveNewMessages, and said() then reads back the current channel. Saved histories depend
 * on the channel, the account and the game server, so tests that change one of these must read the
 * history again before they look at it. Most of the checks guard one rule: a line appears once,
 * however often and in whatever order the server reports it.
 */
#include "data/FileWithDigest.h"
#include "data/Player.h"
#include "engine/TextField.h"
#include "game/Chat/ChatPopup.h"
#include "game/Core/Navigator.h"
#include "game/Player/FriendModel.h"
#include "net/ConnectionDetails.h"
#include "tests/UiStand.h"

using enum ScreenId;

namespace {

// The default key is the world channel. The guild's "7" must equal the guildId in the facId reply,
// or the switch to the guild would not yield this key.
const ChatChannelKey world, guild{ChatKind::Guild, "7"};
constexpr const char* emptyText = "还没有人说话";

// Builds one line as the server reports it, with its time in milliseconds. The account ends in the
// 7 that the fixture sets as the game server, so a line under the player's own name also carries
// the player's own account.
std::string line(const std::string& text, int second, const std::string& name = "柳随风") {
    return Json::object({{"name", name},
                         {"account", name + "##7"},
                         {"msg", text},
                         {"sex", 1},
                         {"sendRoleFaction", ""},
                         {"t", (TestGame::date + second) * 1000}})
        .toJson();
}

// Wraps lines joined by commas into a whole reply; an empty string gives an empty channel. The
// entry "2" holds the word that the censorship test expects to see replaced by asterisks.
std::string lines(const std::string& list) {
    return R"({"0": "", "1": [)" + list + R"(], "2": [{"content": "客栈"}]})";
}

std::vector<std::string> said() {
    std::vector<std::string> all;
    for (const ChatMessage& one : chat().channelMessages()) all.push_back(one.text);
    return all;
}

// Gives every test an open home screen, an empty chat and a server that accepts each line. The
// account is set to the player's name because line() derives accounts from names.
struct ChatTest : testing::Test {
    ChatTest() {
        game.answer("chat", "list", lines("")).answer("chat", "send", R"({"err": "", "errCode": 0})").open(HomeScreen);
        player().loginDetails.account = player().name();
        connectionDetails().gameServerId = 7;
    }
    void open(PopupId kind = PopupId::Chat) {
        navigator().open(kind);
        game.pilot.waitUntilVisible("chatBox", 30);
    }
    // Waits only 0.3 seconds, so a reply delayed by a second is still pending when this returns.
    void say(const std::string& text) { game.tap("chatBox").type(text).tap("sendBtn").seconds(0.3); }
    TestGame game;
};

}  // namespace

TEST_F(ChatTest, ChatLinesAppearOnceDespiteRepeatedAndLostReplies) {
    game.answer("chat", "list", lines(line("一", 1) + "," + line("二", 2)));
    open();
    game.seconds(2);
    EXPECT_EQ(said(), (std::vector<std::string>{"一", "二"})) << "The second reply repeats the same lines.";

    // The new reply overlaps the old one in "二", so the chat must add "三" alone. The delay keeps
    // each request pending long enough to show whether a second one is started meanwhile.
    game.answer("chat", "list", "#delay 1\n" + lines(line("二", 2) + "," + line("三", 3)));
    game.seconds(10);
    const int asked = game.timesSent("chat", "list");
    game.seconds(3);
    EXPECT_LE(game.timesSent("chat", "list"), asked + 1) << "Only one request may be pending.";
    game.seconds(20);
    EXPECT_EQ(said(), (std::vector<std::string>{"一", "二", "三"}));

    // A cut connection brings no reply at all. If the chat went on waiting for it, "四" would never
    // be fetched.
    game.answer("chat", "list", "#cut").seconds(30);
    game.answer("chat", "list", lines(line("四", 4))).seconds(30);
    EXPECT_EQ(said().back(), "四") << "Polling must continue after a lost reply.";
}

TEST_F(ChatTest, EarlierChatLinesAppearTogether) {
    game.answer("chat", "list", "#delay 1\n" + lines(line("早上好", 1) + "," + line("吃了吗", 2)));
    game.show<Stand>().open<ChatPopup>(guild);
    // Half a second is less than the reply's delay, so the popup is seen while it still knows
    // nothing about the channel. An empty list at this point must not be taken for an empty
    // channel.
    game.seconds(0.5);
    EXPECT_FALSE(game.sees(emptyText)) << "The reply has not arrived yet.";
    game.answered().frames(2);
    EXPECT_TRUE(game.sees("早上好"));
    EXPECT_TRUE(game.sees("吃了吗"));
}

TEST_F(ChatTest, AnEmptyChatChannelIsReportedOnlyAfterItsReply) {
    game.answer("chat", "list", "#delay 1\n" + lines(""));
    game.show<Stand>().open<ChatPopup>(guild);
    game.seconds(0.5);
    EXPECT_FALSE(game.sees(emptyText));
    game.answered().frames(2);
    EXPECT_TRUE(game.sees(emptyText));
}

TEST_F(ChatTest, ChatRepliesBelongToTheRequestedChannel) {
    open();
    game.answer("chat", "facId", R"({"0": "", "guildId": 7})");
    // This answer is limited to requests of type 1, those of the world channel. Its delay lets the
    // player move to the guild while such a request may still be on its way.
    game.answer("chat", "list@type=1", "#delay 2\n" + lines(line("给大家", 1)));
    game.seconds(12).tap("帮派").seconds(6);
    EXPECT_EQ(chat().channel(), guild);
    // The late world line must not turn up in the guild's channel.
    EXPECT_TRUE(said().empty());
    // The server now returns no lines, so "给大家" can come only from what was kept when the late
    // reply arrived.
    game.answer("chat", "list@type=1", lines("")).tap("世界").seconds(1);
    EXPECT_EQ(said(), std::vector<std::string>{"给大家"});

    // A guildId of 0 means that the player has no guild. The chat must then explain this and go
    // back to the world channel.
    game.answer("chat", "facId", R"({"0": "", "guildId": 0})").seconds(1).tap("帮派").seconds(1);
    EXPECT_TRUE(game.sees("您尚未加入帮派"));
    EXPECT_EQ(chat().channel(), world);
}

TEST_F(ChatTest, TheLastChatLinesOfEachServerAreSaved) {
    connectionDetails().gameServerId = 7;
    std::string many;
    // One line more than the 30 that a history holds, so line "1" is dropped and "2" becomes the
    // oldest.
    for (int i = 1; i <= 31; ++i) many += (i > 1 ? "," : "") + line(std::to_string(i), i);
    chat().loadAndSaveNewMessages(world, Json::parse(lines(many)));
    chat().switchChannelAndReadHistoryFile(world);
    EXPECT_EQ(said().size(), 30u);
    chat().loadAndSaveNewMessages(world, Json::parse(lines(many)));
    EXPECT_EQ(said().size(), 30u) << "Dropped lines must not return.";
    EXPECT_EQ(said().front(), "2");

    many.clear();
    for (int i = 1; i <= 35; ++i) many += (i > 1 ? "," : "") + line("同时" + std::to_string(i), i < 10 ? 100 : 100 + i);
    for (int poll = 0; poll < 3; ++poll) chat().loadAndSaveNewMessages(world, Json::parse(lines(many)));
    EXPECT_EQ(std::ranges::count(said(), "同时1"), 1)
        << "A line must not be repeated if others came in the same second.";

    many.clear();
    // All 30 lines have the same second, and the next reply adds a 31st to it. A chat that took
    // only lines later than its newest one would lose "齐声31".
    for (int i = 1; i <= 30; ++i) many += (i > 1 ? "," : "") + line("齐声" + std::to_string(i), 200);
    chat().loadAndSaveNewMessages(world, Json::parse(lines(many)));
    chat().loadAndSaveNewMessages(world, Json::parse(lines(many + "," + line("齐声31", 200))));
    EXPECT_EQ(said().back(), "齐声31") << "New lines of the same second must be added.";

    // The file name is derived from the key, so slashes in it must be replaced. Otherwise the
    // history would be looked for in another directory.
    const ChatChannelKey nasty{ChatKind::Friend, "../../柳/随风"};
    chat().loadAndSaveNewMessages(nasty, Json::parse(lines(line("一", 1))));
    chat().switchChannelAndReadHistoryFile(nasty);
    EXPECT_EQ(said().size(), 1u);
    EXPECT_EQ(nasty.historyFileName().find('/'), std::string::npos);

    // The same channel on another game server has a history of its own, which is still empty.
    connectionDetails().gameServerId = 3;
    chat().switchChannelAndReadHistoryFile(world);
    EXPECT_TRUE(said().empty());
}

TEST_F(ChatTest, LineBreaksInOldChatHistoriesAreReplaced) {
    // The file is written directly, past the chat, because a line break could otherwise be
    // replaced before it is saved. Reading must turn the break into a space, and the result must
    // then equal the line that the server repeats.
    const Json old = Json::parse(line("恭喜\n【系统】元宝", 1));
    ASSERT_TRUE(writeWithDigest(world.historyFileName(), List<Json>{old}));
    chat().switchChannelAndReadHistoryFile(world);
    EXPECT_EQ(said(), std::vector<std::string>{"恭喜 【系统】元宝"});
    chat().loadAndSaveNewMessages(world, Json::parse(lines(line("恭喜 【系统】元宝", 1))));
    EXPECT_EQ(said().size(), 1u) << "The server repeats the line, which must not appear twice.";
}

TEST_F(ChatTest, ChatTimesAreReadInSecondsAndMilliseconds) {
    for (const double scale : {1., 1000.}) {
        // Replaces the milliseconds from line() by the same moment in either unit. Both must give
        // the same seconds, so the unit has to be told from the size of the number.
        const ChatMessage told(Json::parse(line("一", 1)).with({{"t", TestGame::date * scale}}));
        EXPECT_EQ(told.sentAtUnixSeconds, TestGame::date) << scale;
    }
}

TEST_F(ChatTest, EachAccountHasItsOwnChatHistoryWithoutBlockedPlayers) {
    connectionDetails().gameServerId = 7;
    chat().loadAndSaveNewMessages(world, Json::parse(lines(line("二", 2) + "," + line("三", 3, "恶人"))));
    // This line is older but arrives last, and must still come first in the history.
    chat().loadAndSaveNewMessages(world, Json::parse(lines(line("一", 1))));
    // The name is blocked after the line was saved, so the filter has to work when the history is
    // read and not only when lines arrive.
    friendModel().markBlocked("恶人");
    chat().switchChannelAndReadHistoryFile(world);
    EXPECT_EQ(said(), (std::vector<std::string>{"一", "二"}));
    // A change of account must lead to another history, even on the same server and channel.
    player().loginDetails.account = "another";
    chat().switchChannelAndReadHistoryFile(world);
    EXPECT_TRUE(said().empty());
}

TEST_F(ChatTest, ChatLinesAreShownExactlyAsTyped) {
    // Mixes markup, colour codes, format placeholders and an escaped character. Text passed
    // through a formatter or a markup parser on its way to the label would come out changed.
    const std::string nasty = R"(<font color="#ff0000">#v1# %s {} </br> &lt;<a href="x">y</a>)";
    game.answer("chat", "list", lines(line(nasty, 1, "<b>#v2#")));
    open();
    EXPECT_TRUE(game.reads("leftText", nasty));
    EXPECT_TRUE(game.reads("nameLbl", "<b>#v2#"));
}

TEST_F(ChatTest, SendersWithAnInvisibleNameAreMarked) {
    // A joiner, a skin tone and an accent only modify other characters, so the name is not empty
    // and yet shows nothing readable.
    const std::string joinerSkinToneAndAccent = "\u200d\U0001f3fb\u0301";
    game.answer("chat", "list", lines(line("恭喜", 1, joinerSkinToneAndAccent)));
    open();
    EXPECT_TRUE(game.reads("nameLbl", "？"));
}

TEST_F(ChatTest, SentChatLinesAreCensoredAndRefusalsExplained) {
    open();
    say("去客栈吗");
    EXPECT_EQ(game.sent("chat", "send")["msg"].toString(), "去**吗");
    EXPECT_TRUE(game.reads("rightText", "去**吗"));
    EXPECT_TRUE(game.reads("rightName", player().name()));
    say("去客栈吗");
    EXPECT_EQ(game.timesSent("chat", "send"), 1) << "A repeated line must not be sent again.";
    // The repeated line is added to the player's own view, although no request was sent for it.
    // This makes two entries.
    EXPECT_EQ(said().size(), 2u);

    // The server also returns the player's own lines.
    game.answer("chat", "list", lines(line("去**吗", 5, player().name()))).seconds(15);
    EXPECT_EQ(said().size(), 2u);

    // Each refusal has its own explanation and leaves the chat unchanged. A refused line does not
    // count as said, so the same "话" is sent again each time.
    for (const auto& [code, told] : {std::pair{1, "您说得太快了"}, {2, "月卡"}, {3, "禁言"}, {4, "等级不足"}}) {
        game.answer("chat", "send", fmt::format(R"({{"err": "", "errCode": {}}})", code));
        say("话");
        EXPECT_TRUE(game.sees(told));
        EXPECT_EQ(said().size(), 2u);
    }
    // Below level 15 the chat refuses by itself. The count stays at five requests: one accepted
    // line and four refused by the server.
    player().updateStats({.level = 14});
    game.answer("chat", "send", R"({"err": "", "errCode": 0})");
    say("话");
    EXPECT_TRUE(game.sees("达到15级后方可发言"));
    EXPECT_EQ(game.timesSent("chat", "send"), 5);
}

TEST_F(ChatTest, AnOwnChatLineThatArrivesBeforeItsReplyAppearsOnce) {
    open();
    // Does not use say(), as the line has to come back from the server before the request for
    // sending it is answered. The later reply must then find the line already present and not add
    // another.
    game.answer("chat", "send", "#delay 2\n{\"err\": \"\", \"errCode\": 0}").tap("chatBox").type("走").tap("sendBtn");
    chat().loadAndSaveNewMessages(world, Json::parse(lines(line("走", 6, player().name()))));
    game.answered().seconds(1);
    EXPECT_EQ(said(), std::vector<std::string>{"走"});
}

// The chat writes accounts in lower case, with the suffix of the chosen server.
TEST_F(ChatTest, OwnChatLinesAppearOnceHoweverTheAccountIsSpelt) {
    player().loginDetails.account = "Wolf7";
    player().loginDetails.gameServerAccountSuffix = "_s3";
    open();
    say("幸会");
    // "Wolf7" and the suffix "_s3" become "wolf7_s3", followed by the game server's "##7".
    // Compared letter by letter with the login account, the line would be taken for someone
    // else's.
    const Json told = Json::parse(line("幸会", 6, player().name())).with({{"account", "wolf7_s3##7"}});
    chat().loadAndSaveNewMessages(world, Json::parse(lines(told.toJson())));
    EXPECT_EQ(said(), std::vector<std::string>{"幸会"});
}

TEST_F(ChatTest, ChatLinesOfANamesakeAreNotTakenForOwn) {
    open();
    // The name is the player's, but the account is not. Only the account may decide who owns a
    // line.
    const Json told = Json::parse(line("幸会", 1, player().name())).with({{"account", "another##7"}});
    chat().loadAndSaveNewMessages(world, Json::parse(lines(told.toJson())));
    EXPECT_FALSE(chat().channelMessages().back().isOwn);
}

TEST_F(ChatTest, PlayersCanTypeWhileAChatLineIsBeingSent) {
    open();
    const auto& field = game.node<TextField>("chatBox");
    game.answer("chat", "send",
                "#delay 1\n"
                R"({"err": "", "errCode": 0})");
    say("第一句");
    // The first line is still unanswered here. Its reply must not clear the field, which already
    // holds the next text.
    game.tap("chatBox").type("第二句").seconds(3);
    EXPECT_EQ(said(), std::vector<std::string>{"第一句"});
    EXPECT_EQ(field.text(), "第二句");

    game.answer("chat", "send", "#cut").tap("sendBtn").seconds(2);
    EXPECT_EQ(field.text(), "第二句") << "The unsent text must return to the field.";
    EXPECT_EQ(said().size(), 1u);

    // The second line had reached the server and only the reply was lost. When polling brings the
    // line back, the text returned to the field must go, or the player would send it twice.
    game.answer("chat", "list", lines(line("第二句", 60, player().name()))).seconds(12);
    EXPECT_EQ(said().size(), 2u);
    EXPECT_EQ(field.text(), "") << "The line did arrive, so the field must be empty.";
}

TEST_F(ChatTest, NewChatLinesScrollIntoViewUnlessOldOnesAreBeingRead) {
    std::string many;
    for (int i = 1; i <= 30; ++i) many += (i > 1 ? "," : "") + line("旧" + std::to_string(i), i);
    game.answer("chat", "list", lines(many));
    open();
    EXPECT_TRUE(game.reads("leftText", "旧30"));
    game.answer("chat", "list", lines(line("新一", 40))).seconds(12);
    EXPECT_TRUE(game.sees("新一"));
    // Two drags move the view to older lines until the newest is out of sight. From then on a line
    // from others must not pull the view away.
    game.drag({320, 400}, {320, 100}).drag({320, 400}, {320, 100}).seconds(2);
    EXPECT_FALSE(game.sees("新一"));
    game.answer("chat", "list", lines(line("新二", 50))).seconds(12);
    EXPECT_FALSE(game.sees("新二"));
    // The player's own line always brings the end of the list into view, and with it the line that
    // came unseen before.
    say("我也来了");
    EXPECT_TRUE(game.reads("rightText", "我也来了"));
    EXPECT_TRUE(game.sees("新二"));
}
