#include <algorithm>

#include "data/ChatKind.h"
#include "standin/BossFight.h"
#include "standin/Guild.h"
#include "standin/Social.h"
#include "standin/Welfare.h"

// The chat: of the world, of guilds and between friends. The servers remember which lines each player has received.
namespace {

constexpr std::size_t most = 60, atOnce = 30;
constexpr long long minute = 60'000, silence = 25'000, longSilence = 10 * minute;

// A line that an NPC writes in the world chat.
struct Said {
    const char *who, *what;
};
constexpr Said saids[] = {
    {"suifeng", "各位侠客，今晚酉时去闯试练塔，谁与我同去？"},
    {"suwanqing", "刚抽到了赵云将魂，还差五个就能请他出山了"},
    {"tiewuhen", "校武场第三名让我拿下了，承让承让！"},
    {"xiaodie", "新人报到，请问第三章的寨主怎么打？"},
    {"baizhi", "带华佗，前两回合把内力留着，第三回合一起放"},
    {"jiangfeng", "多谢姐姐指点，过了！"},
    {"yezhiqiu", "青竹帮招人，每晚烧烤大会，管饱"},
    {"duguyan", "有人换西凉破阵刀的残片吗？"},
    {"suwanqing", "今天的签到礼里有一把金钥匙，别忘了领"},
    {"suifeng", "恭喜恭喜，请客请客"},
};
constexpr const char* guildSaids[] = {"今晚的烧烤大会别忘了，烤架我都扛来了",
                                      "谁有空捐献一下，聚义厅就差一点资金升级了", "作坊刚出了一炉，手气不错",
                                      "青龙堂开了喊我一声，我随时都在"};
constexpr const char* answers[] = {"好啊，正有此意。", "我刚从校武场回来，歇口气就去。", "哈哈，改日再切磋几招！",
                                   "耐力收到了吗？记得去领。"};

// The channel of a guild is this text and the guild's number.
constexpr const char* ofGuild = "guild";

std::string channel(Account& account, const Json& asked) {
    const int type = asked["type"].toInt(1);
    if (type == int(ChatKind::Guild)) return fmt::format("{}{}", ofGuild, account["guild"].toInt());
    if (type != int(ChatKind::Friend)) return std::to_string(type);
    const std::string with = accountWithoutServer(asked["para"].toString(asked["recname"].toString()));
    return fmt::format("{}.{}", std::min(with, account.name), std::max(with, account.name));
}

std::vector<Json> lines(Account& account, const std::string& where) {
    const Json all = account.accounts.shared().storedValueFor("chat", where);
    return {all.begin(), all.end()};
}

void write(Account& by, const std::string& where, const std::string& text, long long when) {
    std::vector<Json> all = lines(by, where);
    if (!all.empty()) when = std::max(when, all.back()["t"].toLong() + 1);
    all.push_back(Json::object({{"account", by.name},
                                {"name", by["name"]},
                                {"msg", text},
                                {"sex", by["resId"]},
                                {"sendRoleFaction", by["guildName"].toString()},
                                {"t", when}}));
    if (all.size() > most) all.erase(all.begin());
    by.accounts.shared().storedValueFor("chat", where) = all;
}

// Members talk before the player joins, and one of them answers the player.
void livenGuild(Account& account, const std::string& where, const std::vector<Json>& all) {
    std::vector<Account*> there;
    for (Account* one : ownGuildOf(account).memberAccounts())
        if ((*one)["lives"].toBool() && (*one)["away"].isNull()) there.push_back(one);
    if (there.empty()) return;
    const auto say = [&](std::size_t line, const char* what, long long when) {
        write(*there[line * 3 % there.size()], where, what, when);
    };
    if (all.empty())
        for (std::size_t i = 0; i < 2; ++i) say(i, guildSaids[i], nowMs() - (90 - (long long)i * 7) * minute);
    else if (const std::string by = accountWithoutServer(all.back()["account"]);
             !account.accounts.account(by)["lives"].toBool() && nowMs() - all.back()["t"].toLong() > silence / 5)
        say(all.size(), answers[all.size() % 3], nowMs());
    else if (nowMs() - all.back()["t"].toLong() > 60 * minute)
        say(all.size(), guildSaids[all.size() % std::size(guildSaids)], nowMs());
}

// Keeps the world chat from falling silent, and lets NPCs answer their friends.
void liven(Account& account, const std::string& where, long long pause = silence) {
    const std::vector<Json> all = lines(account, where);
    if (where == "1") {
        if (all.empty())
            for (int i = 0; i < 6; ++i)
                write(account.accounts.account(saids[i].who), where, saids[i].what, nowMs() - (40 - i * 5) * minute);
        else if (nowMs() - all.back()["t"].toLong() > pause)
            write(account.accounts.account(saids[all.size() % std::size(saids)].who), where,
                  saids[all.size() % std::size(saids)].what, nowMs());
    } else if (where == ofGuild + account["guild"].toString()) {
        livenGuild(account, where, all);
    } else if (const std::size_t point = where.find('.');
               point != where.npos && !all.empty() && accountWithoutServer(all.back()["account"]) == account.name) {
        const std::string first = where.substr(0, point);
        Account& other = account.accounts.account(first == account.name ? where.substr(point + 1) : first);
        if (other["lives"].toBool()) write(other, where, answers[all.size() % std::size(answers)], nowMs());
    }
}

Account::StoredValue heard(Account& account, const std::string& where) {
    return account.storedValueFor("heard", where);
}

std::vector<Json> news(Account& account, const std::string& where) {
    std::vector<Json> fresh = lines(account, where);
    std::erase_if(fresh, [&](const Json& line) {
        return line["t"].toLong() <= heard(account, where).toLong() ||
               hasBlocked(account, accountWithoutServer(line["account"]));
    });
    return fresh;
}

Json list(Account& account, const Json& asked) {
    const std::string where = channel(account, asked);
    liven(account, where);
    std::vector<Json> fresh = news(account, where);
    if (fresh.size() > atOnce) fresh.erase(fresh.begin(), fresh.end() - std::ptrdiff_t(atOnce));
    if (!fresh.empty()) heard(account, where) = fresh.back()["t"];
    const int server = account["servers"][0].toInt(7);  // All servers have the same accounts.
    for (Json& line : fresh)
        line = line.with({{"account", fmt::format("{}##{}", accountWithoutServer(line["account"]), server)}});
    return Json::object({{"0", ""}, {"1", fresh}, {"2", Json::array({})}});
}

Json say(Account& account, const Json& asked) {
    constexpr int lowestLevel = 15, tooLow = 4;
    if (account["level"].toInt() < lowestLevel) return Json::object({{"err", ""}, {"errCode", tooLow}});
    write(account, channel(account, asked), asked["msg"].toString(), nowMs());
    return Json::object({{"err", ""}, {"errCode", 0}});
}

Json unread(Account& account) {
    constexpr const char* world = "1";
    liven(account, world, longSilence);
    return Json::object(waitingActivityShortcuts(account))
        .with({{"err", ""},
               {"worldUnreadNum", news(account, world).size()},
               {"bossState", int(isWorldBossAwake(account))},
               {"unionBossState", guildBossStateOf(account)},
               {"bbqState", int(canEatAtFeast(account))},
               {"unionId", account["guild"].toInt()}});
}

Json guild(Account& account) {
    return Json::object({{"0", ""}, {"guildId", account["guild"].toInt()}});
}

}  // namespace

int unreadMessagesFrom(Account& account, const std::string& other) {
    const std::string where = channel(account, Json::object({{"type", ChatKind::Friend}, {"para", other}}));
    const std::vector<Json> fresh = news(account, where);
    return int(std::ranges::count_if(
        fresh, [&](const Json& line) { return accountWithoutServer(line["account"]) != account.name; }));
}

const StoredNamesRegistration chatKeeps = {"chat", "heard"};
const HandlerRegistration chatAnswers = {
    {"chat.list", list}, {"chat.send", say}, {"chat.unread", unread}, {"chat.facId", guild}};
