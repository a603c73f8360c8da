/*
 * Checks how mail records turn into readable text, how the mail screen loads its tabs and pages,
 * and which mails the servers write about the arena. The MailText tests pass JSON straight to
 * mailText. The Mail tests script replies with game.answer before they open or tap something, then
 * read the screen and the request that was sent. The MailServers tests ask the servers themselves,
 * let days pass with later, and compare the mails with the ranking.
 */
#include "data/Item.h"
#include "data/Player.h"
#include "game/Core/Navigator.h"
#include "game/Mail/MailText.h"
#include "standin/Opponents.h"
#include "tests/PlainGame.h"
#include "tests/ServerTest.h"

using enum ScreenId;
using MailServers = ServerTest;

namespace {

// Lists `count` mails, the newest first, beginning with the id `from`.
std::string letters(int all, int from, int count, int form = 13) {
    // Ids fall while disDay rises, so letters(13, 30, 5) gives the ids 30 to 26 with disDay 0 to
    // 4. The first argument becomes mailCnt, the total over the pages, and is independent of how
    // many mails this reply holds.
    std::string list;
    for (int id = from; id > from - count; --id)
        list += fmt::format(
            R"({}{{"mailId": {}, "type": 3, "strId": {}, "disDay": {}, "paras": [{{"paraType": 3, "str": "第{}封"}}]}})",
            list.empty() ? "" : ",", id, form, from - id, id);
    return fmt::format(R"({{"mailCnt": {}, "mailList": [{}]}})", all, list);
}

constexpr const char* none = R"({"mailCnt": 0, "mailList": []})";

}  // namespace

TEST(MailText, MailTextsAreFilledFromTheirTemplates) {
    TestGame game;
    // Values fill the placeholders in order. The odd names check that a slash or "<u>" inside a
    // name comes out unchanged. A missing list of values leaves the gap empty, and strId 13 has a
    // template under type 3 but gives no text under type 1, so both fields select the template.
    const struct {
        const char *mail, *text;
    } cases[] = {
        {R"({"type": 1, "strId": 2, "paras": [{"paraType": 2, "str": "柳/随风", "cls": 3}, {"paraType": 3, "str": "12"}]})",
         "侠客柳/随风前来挑战，您不慎落败，排名降至第12名。整顿阵容，再战！"},
        {R"({"type": 1, "strId": 5, "paras": [{"paraType": 2, "str": "<u>"},
             {"paraType": 1, "item_type": 4, "item_id": 2001, "item_num": 1}]})",
         "侠客<u>夜入您的书房，夺走了孟德新书。此仇不报，更待何时！"},
        {R"({"type": 3, "strId": 13, "paras": [{"paraType": 1, "item_type": 7, "item_id": 1, "item_num": 500}]})",
         "因服务器维护给您带来不便，特奉上元宝500，请笑纳。"},
        {R"({"type": 3, "strId": 13})", "因服务器维护给您带来不便，特奉上，请笑纳。"},
        {R"({"type": 1, "strId": 13})", ""},
    };
    for (const auto& [mail, text] : cases) EXPECT_EQ(mailText(Json::parse(mail)).plainText(), text);

    // The second case splits into five runs: text, name, text, item, text. Run 3 is therefore the
    // book and must have the colour of item 2001. The size is asserted first because the index
    // would otherwise be out of range.
    const RichString stolen = mailText(Json::parse(cases[1].mail));
    ASSERT_EQ(stolen.runs.size(), 5u);
    EXPECT_EQ(stolen.runs[3].color, Item::fromItemTable(2001).color().onDark);
}

TEST(MailText, ManyValuesFillAllPlaceholdersOfAMail) {
    TestGame game;
    const Json ten = Json::array(std::vector<Json>(10, Json::parse(R"({"paraType": 3, "str": "甲"})")));
    const std::string text = mailText(Json::object({{"type", 3}, {"strId", 4}, {"paras", ten}})).plainText();
    EXPECT_EQ(text.find("%s"), text.npos);
}

TEST(Mail, MailsLoadPageByPage) {
    TestGame game;
    player().updateStats({.level = 50});
    game.answer("mail", "mlist@type=1", none).answer("mail", "mlist@type=3", letters(13, 30, 5));
    game.open(MailScreen);
    EXPECT_TRUE(game.sees("还没有邮件"));
    // The badge is set before the tab is tapped, so that the zero read afterwards proves that
    // opening the tab cleared it.
    player().setBadgeCount(Badge::SystemMail, 4);
    game.tap("tab2").seconds(0.5);
    EXPECT_EQ(player().badgeCount(Badge::SystemMail), 0) << "opening the tab clears its badge";
    EXPECT_TRUE(game.sees("第30封"));
    EXPECT_TRUE(game.sees("今日"));

    // Mails without a template are not shown, but count: the next page begins after them.
    struct Batch {
        // The id of the last mail received so far, which the client has to send as mailId to get
        // the next page.
        int after;
        std::string reply;
    };
    // The first page ended with 26. The next reply holds 25 to 21 with the unknown template 99, so
    // the request after it must send 21 although none of those mails is visible.
    for (const Batch& page : {Batch{26, letters(13, 25, 5, 99)}, {21, letters(13, 20, 3)}}) {
        game.answer("mail", "mlist@type=3", page.reply).drag({320, 300}, {320, 900}).seconds(1.5);
        game.tap("getMore_tag").seconds(0.5);
        EXPECT_EQ(game.sent("mail", "mlist")["mailId"].toInt(), page.after);
        while (game.sees("cuowu") || game.sees("数据错误")) game.tap("确定").seconds(0.3);
    }
    // The pages held 5, 5 and 3 mails, which makes the 13 of mailCnt. With nothing left to load,
    // the button for more has to be gone.
    game.drag({320, 300}, {320, 900}).seconds(1.5);
    EXPECT_TRUE(game.sees("第18封"));
    EXPECT_FALSE(game.sees("getMore_tag"));
}

TEST(Mail, RefusedMailTabsCanBeOpenedAgain) {
    TestGame game;
    // The first tab has a mail, so the message about an empty mailbox can come only from the
    // second tab.
    game.answer("mail", "mlist@type=1", R"({"mailCnt": 1, "mailList": [{"mailId": 2, "type": 1, "strId": 1}]})")
        .answer("mail", "mlist@type=3", "#refuse 1407");
    game.open(MailScreen).tap("tab2").seconds(0.5);
    // A refusal must not look like an empty mailbox, or the player would take the mails for lost.
    EXPECT_FALSE(game.sees("还没有邮件"));
    game.answer("mail", "mlist@type=3", none).tap("tab2").seconds(0.5);
    EXPECT_TRUE(game.sees("还没有邮件")) << "the refused tab can be opened again";
}

TEST(Mail, BattleReportsLinkToTheirContest) {
    TestGame game;
    PlainGame::allBut(MailScreen);
    game.answer("mail", "mlist", R"({"mailCnt": 2, "mailList": [
        {"mailId": 2, "type": 1, "strId": 5, "disDay": 0, "paras": []},
        {"mailId": 1, "type": 1, "strId": 1, "disDay": 3, "paras": []}]})");
    game.open(MailScreen);
    EXPECT_TRUE(game.reads("time_lbl", "3天前"));
    game.tap("前往夺宝").seconds(0.5);
    EXPECT_EQ(navigator().currentScreenId(), BookVolumesScreen);
}

TEST_F(MailServers, MailsReportArenaDefeatsAndTheirAge) {
    constexpr int battle = 1, fell = 2;
    const auto letters = [&](int kind) { return ask("mail.mlist", {{"type", kind}, {"mailId", 0}})["mailList"]; };
    const auto place = [&] { return ask("arena.list")["2"].toInt(); };
    const auto daysOfOldest = [&] {
        // The mails come newest first, so the last one is the oldest. There must be at least one,
        // since the index is the size less one.
        const Json told = letters(battle);
        return told[std::ptrdiff_t(told.listSize()) - 1]["disDay"].toInt();
    };
    ask("usr.playerInfo");
    const int first = place(), old = daysOfOldest();
    // The loop counts one more than the days it lets pass. If the rank drops after two days, it
    // ends with days at 3, hence the days - 1 below. It gives up after six days.
    int days = 0;
    while (++days < 7 && place() == first) later(86400);
    ASSERT_GT(place(), first) << "an opponent has taken the player's rank";
    EXPECT_GT(ask("usr.heart")["4"]["battle"].toInt(), 0);
    const Json told = letters(battle);
    EXPECT_EQ(told[0]["strId"].toInt(), fell);
    EXPECT_EQ(told[0]["disDay"].toInt(), 0);
    // The second value is the new rank, which the template of a lost arena fight puts into its
    // last placeholder.
    EXPECT_EQ(told[0]["paras"][1]["str"].toInt(), place());
    EXPECT_EQ(daysOfOldest(), old + days - 1);

    // A ladder of two makes the outcome exact: gaoshan takes rank 1, and the loser's newest mail
    // names the winner and rank 2.
    players.shared()["ladder"] = Json::array({"yunzhong", "gaoshan"});
    askAs("gaoshan", "arena.dare", {{"rank", 1}});
    EXPECT_EQ(letters(battle)[0]["paras"][0]["str"].toString(), "高山");
    EXPECT_EQ(letters(battle)[0]["paras"][1]["str"].toInt(), 2);
}

TEST_F(MailServers, InitialMailsAgreeWithTheArenaRanking) {
    constexpr int fellWithoutLoss = 3, person = 2;
    const std::vector<std::string> ladder = arenaLadder(player);
    // Counts from zero, so a smaller number is a better rank. A name that is not on the ladder
    // would get the ladder's size and stand behind everyone.
    const auto place = [&](const std::string& name) { return std::ranges::find(ladder, name) - ladder.begin(); };
    int told = 0;
    for (const char* who : {"yunzhong", "gaoshan"})
        for (const Json& letter : players.account(who)["letters"])
            for (const std::string& name : ladder) {
                Account& other = players.account(name);
                // A mail is matched to a ladder entry by the display name in its first value.
                // Mails that begin with another kind of value are passed over.
                const Json first = letter["paras"][0];
                if (first["paraType"].toInt() != person || first["str"].toString() != other["name"].toString())
                    continue;
                ++told;
                EXPECT_EQ(first["cls"].toInt(), other["cls"].toInt()) << name;
                EXPECT_LE(other["away"].toInt(), letter["before"].toInt())
                    << name << " had not joined when the mail was written";
                // Whoever pushed the player down without a fight must stand ahead of that player
                // on the ladder. Other kinds of mail pass this check whatever the ranks are.
                EXPECT_TRUE(letter["strId"].toInt() != fellWithoutLoss || place(name) < place(who)) << name;
            }
    // The checks above run only on a match, so without this count the test would also pass if no
    // mail named anyone on the ladder.
    EXPECT_EQ(told, 6);
}
