#include "standin/PlayedDays.h"
#include "standin/Social.h"

// The mailbox, one page at a time. Listed letters no longer count as new.
namespace {

constexpr int lettersPerPage = 10, firstLetterId = 1000;
constexpr const char* letterKindNames[] = {"", "battle", "friend", "system"};  // as the heartbeat counts them

// The parameter `paraType` of a value that fills a gap in a letter.
enum ValueKind { ItemValue = 1, PlayerValue, TextValue };

// Letters of the initial account have no date, but a number of days before the first login.
long long letterAgeDays(const Account& account, const Json& letter) {
    return currentDay() - letter["day"].toLong(firstPlayedDay(account) - letter["before"].toLong());
}

Json listLetters(Account& account, const Json& parameters) {
    const int kind = parameters["type"].toInt(), after = parameters["mailId"].toInt();
    int all = 0;
    std::vector<Json> page;
    for (const Json& letter : account["letters"]) {  // the newest first
        if (letter["type"].toInt() != kind) continue;
        ++all;
        if ((!after || letter["mailId"].toInt() < after) && int(page.size()) < lettersPerPage)
            page.push_back(letter.with({{"disDay", letterAgeDays(account, letter)}}));
    }
    account["newLetters"] = account["newLetters"].with({{letterKindNames[kind], 0}});
    return Json::object({{"err", ""}, {"mailCnt", all}, {"mailList", page}});
}

}  // namespace

void sendLetter(Account& account, LetterKind kind, int textId, std::vector<Json> values) {
    for (Json& value : values)
        if (!value.isObject()) value = Json::object({{"paraType", TextValue}, {"str", value.toString()}});
    std::vector<Json> all = {Json::object({{"mailId", firstLetterId + (long long)account["letters"].listSize()},
                                           {"type", int(kind)},
                                           {"strId", textId},
                                           {"day", currentDay()},
                                           {"paras", values}})};
    all.insert(all.end(), account["letters"].begin(), account["letters"].end());
    account["letters"] = all;
    const char* name = letterKindNames[int(kind)];
    account["newLetters"] = account["newLetters"].with({{name, account["newLetters"][name].toInt() + 1}});
}

Json playerLetterValue(const Account& person) {
    return Json::object({{"paraType", PlayerValue}, {"str", person["name"]}, {"cls", person["cls"]}});
}

Json itemLetterValue(ItemKind kind, int id, long long count) {
    return Json::object({{"paraType", ItemValue}, {"item_type", int(kind)}, {"item_id", id}, {"item_num", count}});
}

const StoredNamesRegistration mailStoredNames = {"letters", "newLetters"};
const HandlerRegistration mailHandlers = {{"mail.mlist", listLetters}};
