#include "standin/Social.h"
#include "standin/Welfare.h"

// Letters, a page at a time. What has been listed is no longer new.
namespace {

constexpr int eachPage = 10, firstOwn = 1000;
constexpr const char* kinds[] = {"", "battle", "friend", "system"};  // as the heartbeat counts them

// Those with which he began had come some days before.
long long daysSince(Account& account, const Value& letter) {
    return today() - letter["day"].toLong(firstDay(account) - letter["before"].toLong());
}

Value list(Account& account, const Value& asked) {
    const int kind = asked["type"].toInt(), after = asked["mailId"].toInt();
    int all = 0;
    std::vector<Value> page;
    for (const Value& letter : account["letters"]) {  // the newest first
        if (letter["type"].toInt() != kind) continue;
        ++all;
        if ((!after || letter["mailId"].toInt() < after) && int(page.size()) < eachPage)
            page.push_back(letter.with({{"disDay", daysSince(account, letter)}}));
    }
    account["newLetters"] = account["newLetters"].with({{kinds[kind], 0}});
    return Value::object({{"err", ""}, {"mailCnt", all}, {"mailList", page}});
}

}  // namespace

void write(Account& account, LetterKind kind, int text, std::vector<Value> values) {
    constexpr int words = 3;
    for (Value& value : values)
        if (!value.isObject()) value = Value::object({{"paraType", words}, {"str", value.toString()}});
    std::vector<Value> all = {Value::object({{"mailId", firstOwn + (long long)account["letters"].size()},
                                             {"type", int(kind)},
                                             {"strId", text},
                                             {"day", today()},
                                             {"paras", values}})};
    all.insert(all.end(), account["letters"].begin(), account["letters"].end());
    account["letters"] = all;
    const char* name = kinds[int(kind)];
    account["newLetters"] = account["newLetters"].with({{name, account["newLetters"][name].toInt() + 1}});
}

Value personInLetter(Account& one) {
    return Value::object({{"paraType", 2}, {"str", one["name"]}, {"cls", one["cls"]}});
}

Value thingInLetter(ITEM_TYPE kind, int id, long long number) {
    return Value::object({{"paraType", 1}, {"item_type", int(kind)}, {"item_id", id}, {"item_num", number}});
}

const Keeps mailKeeps = {"letters", "newLetters"};
const Answers mailAnswers = {{"mail.mlist", list}};
