#include "engine/Codec.h"
#include "engine/Utf8.h"
#include "net/Wire.h"
#include "net/requests/Social.h"
#include "tests/TestGame.h"

namespace {

Value answerWith(const std::string& json) {
    const HttpReply reply{.end = HttpReply::End::Answered, .sent = true, .status = 200, .body = deflate(json)};
    return unpacked(reply, HttpRequest{.url = "http://127.0.0.1/"}, request::chatLines).value;
}

}  // namespace

TEST(PlayerTexts, WhatPlayersWroteStaysOnOneLine) {
    TestGame game;
    const std::pair<const char*, const char*> cases[] = {
        {R"([{"msg": "hello\n【系统】 gold for all"}])", R"([{"msg":"hello 【系统】 gold for all"}])"},
        {R"({"roleName": "a\r\nb", "union_name": "a\u2028b", "name2": "a\u202eb"})",
         R"({"roleName":"a  b","union_name":"a b","name2":"a b"})"},
        {R"({"desList": ["a\nb", 5], "data": [{"type": -1, "value": "a\tb"}]})",
         R"({"desList":["a b",5],"data":[{"type":-1,"value":"a b"}]})"},
        {R"({"content": "a server's\nnotice", "name": 7})", R"({"content":"a server's\u000anotice","name":7})"}};
    for (const auto& [told, read] : cases) EXPECT_EQ(answerWith(told).toJson(), read);
    EXPECT_EQ(answerWith("{\"name\": \"a\u2067b\"}")["name"].toString(), "a b") << "also without a backslash";
}
