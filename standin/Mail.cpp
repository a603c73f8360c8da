#include "standin/Account.h"

// Letters, a page at a time. What has been listed is no longer new.
namespace {

constexpr int eachPage = 10;
constexpr const char* kinds[] = {"", "battle", "friend", "system"};  // as the heartbeat counts them

Value list(Account& account, const Value& asked, const Value& told) {
    const int kind = asked["type"].toInt(), after = asked["mailId"].toInt();
    int all = 0;
    std::vector<Value> page;
    for (const Value& letter : told["mailList"]) {  // the newest first
        if (letter["type"].toInt() != kind) continue;
        ++all;
        if ((!after || letter["mailId"].toInt() < after) && int(page.size()) < eachPage) page.push_back(letter);
    }
    account["newLetters"] = account["newLetters"].with({{kinds[kind], 0}});
    return Value::object({{"err", ""}, {"mailCnt", all}, {"mailList", page}});
}

}  // namespace

const Answers modules::Mail = {{"mail.mlist", list}};
