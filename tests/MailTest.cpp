#include "data/Thing.h"
#include "game/Mail/MailText.h"
#include "tests/TestGame.h"

TEST(MailText, FillsItsTemplate) {
    TestGame game;
    const struct {
        const char *mail, *text;
    } cases[] = {
        {R"({"type": 1, "strId": 2, "paras": [{"paraType": 2, "str": "柳/随风", "cls": 3}, {"paraType": 3, "str": "12"}]})",
         "侠客柳/随风前来挑战，您不慎落败，排名降至第12名。整顿阵容，再去讨回来吧！"},
        {R"({"type": 1, "strId": 5, "paras": [{"paraType": 2, "str": "<u>"},
             {"paraType": 1, "item_type": 4, "item_id": 2001, "item_num": 1}]})",
         "侠客<u>夜入您的书房，夺走了孟德新书。此仇不报，更待何时！"},
        {R"({"type": 3, "strId": 13, "paras": [{"paraType": 1, "item_type": 7, "item_id": 1, "item_num": 500}]})",
         "因服务器维护给您带来不便，特奉上元宝500，请笑纳。"},
        {R"({"type": 3, "strId": 13})", "因服务器维护给您带来不便，特奉上，请笑纳。"},
        {R"({"type": 1, "strId": 13})", ""},
    };
    for (const auto& [mail, text] : cases) EXPECT_EQ(mailText(Value::parse(mail)).plain(), text);

    const Words stolen = mailText(Value::parse(cases[1].mail));
    ASSERT_EQ(stolen.pieces.size(), 5u);
    EXPECT_EQ(stolen.pieces[3].color, Thing::item(2001).color(Ground::Dark));
}

TEST(MailText, HasRoomForAnyNumberOfThings) {
    TestGame game;
    const Value ten = Value::array(std::vector<Value>(10, Value::parse(R"({"paraType": 3, "str": "甲"})")));
    const std::string text = mailText(Value::object({{"type", 3}, {"strId", 4}, {"paras", ten}})).plain();
    EXPECT_EQ(text.find("%s"), text.npos);
}
