/*
 * Stores chat lines by channel in the shared account and hands each player those that are newer
 * than the last one received. `channelOf` turns a request into the name of a channel, `addLine`
 * appends to it and `unreadLines` filters it. NPCs have no timer: `addNpcLines` writes their lines
 * at the moment a player asks for lines, so it has to run before the unread ones are collected.
 * Only `listNewLines` moves the time up to which an account has read.
 */
#include <algorithm>

#include "data/ChatKind.h"
#include "standin/Activities.h"
#include "standin/BossFight.h"
#include "standin/Guild.h"
#include "standin/Social.h"

// The chat: of the world, of guilds and between friends. The servers remember which lines each player has received.
namespace {

constexpr std::size_t maxStoredLines = 60, maxSentLines = 30;
constexpr long long msPerMinute = 60'000, maxSilenceMs = 25'000, maxUnwatchedSilenceMs = 10 * msPerMinute;

// A line that an NPC writes in the world chat.
struct WorldLine {
    const char *accountName, *text;
};
constexpr WorldLine worldLines[] = {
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
constexpr const char* guildLines[] = {"今晚的烧烤大会别忘了，烤架我都扛来了",
                                      "谁有空捐献一下，聚义厅就差一点资金升级了", "作坊刚出了一炉，手气不错",
                                      "青龙堂开了喊我一声，我随时都在"};
constexpr const char* friendReplies[] = {"好啊，正有此意。", "我刚从校武场回来，歇口气就去。", "哈哈，改日再切磋几招！",
                                         "耐力收到了吗？记得去领。"};

constexpr const char* worldChannel = "1";
// The channel of a guild is this text and the guild's number.
constexpr const char* guildChannelPrefix = "guild";

// Both friends must arrive at the same channel, so the smaller name comes first: `baizhi` and
// `suifeng` share "baizhi.suifeng", whoever asks. A request without a type means the world chat,
// whose type 1 becomes the text of `worldChannel`.
std::string channelOf(const Account& account, const Json& parameters) {
    const int type = parameters["type"].toInt(1);
    if (type == int(ChatKind::Guild)) return fmt::format("{}{}", guildChannelPrefix, account["guild"].toInt());
    if (type != int(ChatKind::Friend)) return std::to_string(type);
    const std::string with = accountWithoutServer(parameters["para"].toString(parameters["recname"].toString()));
    return fmt::format("{}.{}", std::min(with, account.name), std::max(with, account.name));
}

std::vector<Json> linesIn(const Account& account, const std::string& where) {
    const Json all = account.accounts().shared().storedValueFor("chat", where);
    return {all.begin(), all.end()};
}

void addLine(Account& by, const std::string& where, const std::string& text, long long when) {
    std::vector<Json> all = linesIn(by, where);
    // Times must rise strictly, because an account remembers what it has read by time alone. A
    // second line at time 1000 is stored as 1001; with equal times it could be taken as already
    // read.
    if (!all.empty()) when = std::max(when, all.back()["t"].toLong() + 1);
    all.push_back(Json::object({{"account", by.name},
                                {"name", by["name"]},
                                {"msg", text},
                                {"sex", by["resId"]},
                                {"sendRoleFaction", by["guildName"].toString()},
                                {"t", when}}));
    // One line is added at a time, so removing one is enough to keep the limit.
    if (all.size() > maxStoredLines) all.erase(all.begin());
    by.accounts().shared().storedValueFor("chat", where) = all;
}

// Members talk before the player joins, and one of them answers the player.
void addGuildNpcLines(Account& account, const std::string& where, const std::vector<Json>& all) {
    // Only NPCs who are not away can speak. A guild without any stays silent.
    std::vector<Account*> there;
    for (Account* one : ownGuildOf(account).memberAccounts())
        if (isNpc(*one) && (*one)["away"].isNull()) there.push_back(one);
    if (there.empty()) return;
    const auto say = [&](std::size_t line, const char* what, long long when) {
        addLine(*there[line * 3 % there.size()], where, what, when);
    };
    // An empty channel gets two lines, dated 90 and 83 minutes back. After that a player's line is
    // answered once it is more than five seconds old, and an NPC speaks up by itself after an hour
    // of silence. The remainder by 3 leaves out the last reply, which asks about stamina and is
    // kept for friends.
    if (all.empty())
        for (std::size_t i = 0; i < 2; ++i) say(i, guildLines[i], nowMs() - (90 - (long long)i * 7) * msPerMinute);
    else if (const std::string by = accountWithoutServer(all.back()["account"]);
             !isNpc(account.accounts().account(by)) && nowMs() - all.back()["t"].toLong() > maxSilenceMs / 5)
        say(all.size(), friendReplies[all.size() % 3], nowMs());
    else if (nowMs() - all.back()["t"].toLong() > 60 * msPerMinute)
        say(all.size(), guildLines[all.size() % std::size(guildLines)], nowMs());
}

// Keeps the world chat from falling silent, and lets NPCs answer their friends.
void addNpcLines(Account& account, const std::string& where, long long pause = maxSilenceMs) {
    const std::vector<Json> all = linesIn(account, where);
    if (where == worldChannel) {
        // The six opening lines are dated 40 to 15 minutes back, five minutes apart. Later at most
        // one line is added for each request, however long the silence was.
        if (all.empty())
            for (int i = 0; i < 6; ++i)
                addLine(account.accounts().account(worldLines[i].accountName), where, worldLines[i].text,
                        nowMs() - (40 - i * 5) * msPerMinute);
        else if (nowMs() - all.back()["t"].toLong() > pause)
            addLine(account.accounts().account(worldLines[all.size() % std::size(worldLines)].accountName), where,
                    worldLines[all.size() % std::size(worldLines)].text, nowMs());
    } else if (where == guildChannelPrefix + account["guild"].toString()) {
        addGuildNpcLines(account, where, all);
    } else if (const std::size_t point = where.find('.');
               point != where.npos && !all.empty() && accountWithoutServer(all.back()["account"]) == account.name) {
        // The account's own name may stand on either side of the point, so the friend is the other
        // half. An NPC answers only while the last line is the player's, which gives one reply to
        // several lines in a row.
        const std::string first = where.substr(0, point);
        Account& other = account.accounts().account(first == account.name ? where.substr(point + 1) : first);
        if (isNpc(other)) addLine(other, where, friendReplies[all.size() % std::size(friendReplies)], nowMs());
    }
}

// The value can be changed if the account can.
decltype(auto) lastReadAt(auto& account, const std::string& where) {
    return account.storedValueFor("heard", where);
}

// Lines by the account itself are included, and those of blocked players are not. Nothing is
// marked as read here, so that counting unread lines leaves them unread.
std::vector<Json> unreadLines(const Account& account, const std::string& where) {
    std::vector<Json> fresh = linesIn(account, where);
    std::erase_if(fresh, [&](const Json& line) {
        return line["t"].toLong() <= lastReadAt(account, where).toLong() ||
               hasBlocked(account, accountWithoutServer(line["account"]));
    });
    return fresh;
}

Json listNewLines(Account& account, const Json& parameters) {
    const std::string where = channelOf(account, parameters);
    addNpcLines(account, where);
    std::vector<Json> fresh = unreadLines(account, where);
    // Only the newest 30 are sent. The mark then moves to the last of them, so older unread lines
    // are skipped for good.
    if (fresh.size() > maxSentLines) fresh.erase(fresh.begin(), fresh.end() - std::ptrdiff_t(maxSentLines));
    if (!fresh.empty()) lastReadAt(account, where) = fresh.back()["t"];
    // The client gets names with a server, such as "baizhi##7", while the stored lines may lack
    // it.
    const int server = account["servers"][0].toInt(7);  // All servers have the same accounts.
    for (Json& line : fresh)
        line = line.with({{"account", fmt::format("{}##{}", accountWithoutServer(line["account"]), server)}});
    return Json::object({{"0", ""}, {"1", fresh}, {"2", Json::array({})}});
}

Json sendLine(Account& account, const Json& parameters) {
    constexpr int lowestLevel = 15, tooLow = 4;
    if (account["level"].toInt() < lowestLevel) return Json::object({{"err", ""}, {"errCode", tooLow}});
    addLine(account, channelOf(account, parameters), parameters["msg"].toString(), nowMs());
    return Json::object({{"err", ""}, {"errCode", 0}});
}

// This reply only counts lines, so NPCs wait ten minutes here instead of 25 seconds before they
// break the silence.
Json unreadReply(Account& account) {
    addNpcLines(account, worldChannel, maxUnwatchedSilenceMs);
    return Json::object(homeShortcutStatuses(account))
        .with({{"err", ""},
               {"worldUnreadNum", unreadLines(account, worldChannel).size()},
               {"bossState", int(isWorldBossAwake(account))},
               {"unionBossState", guildBossStateOf(account)},
               {"bbqState", int(canEatAtFeast(account))},
               {"unionId", account["guild"].toInt()}});
}

Json guildIdReply(const Account& account) {
    return Json::object({{"0", ""}, {"guildId", account["guild"].toInt()}});
}

}  // namespace

// The player's own lines in the shared channel are still unread for the player too, so they are
// taken out of the count.
int unreadMessagesFrom(const Account& account, const std::string& other) {
    const std::string where = channelOf(account, Json::object({{"type", ChatKind::Friend}, {"para", other}}));
    const std::vector<Json> fresh = unreadLines(account, where);
    return int(std::ranges::count_if(
        fresh, [&](const Json& line) { return accountWithoutServer(line["account"]) != account.name; }));
}

const StoredNamesRegistration chatStoredNames = {"chat", "heard"};
const HandlerRegistration chatHandlers = {
    {"chat.list", listNewLines}, {"chat.send", sendLine}, {"chat.unread", unreadReply}, {"chat.facId", guildIdReply}};
