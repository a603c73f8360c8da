#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Unlocks.h"

// The news board after a login: rare activities that are running, with a link to each, and when the arena gives its
// rewards. It leaves out what is not open for the player yet.
namespace {

using enum HubPageId;

struct ActivityNews {
    HubPageId activity;
    // The player must have opened this feature.
    Feature feature;
    const char *title, *text;
};
constexpr ActivityNews activityNews[] = {
    {LimitedHero, Feature::LimitedHero, "限时名将",
     "绝世名将现身江湖，诚心求贤者有望请得其出山。\n每日首次求贤不取分文，切莫错过。"},
    {PalaceWheel, Feature::PalaceWheel, "夷陵探宝", "夷陵古道宝光隐现，转动罗盘，便知宝藏何在。"},
    {PetDraw, Feature::PetDraw, "灵宠降世", "灵宠循香而来，只待有缘人。"},
    {Maze, Feature::Maze, "失落的宝藏", "地宫石门已开，带上铁铲，去晚了可就空了。"},
};

Json newsRecord(const char* title, const std::string& text, const char* color, bool red) {
    return Json::object({{"title", title},
                         {"content", text},
                         {"tcolor", color},
                         {"teffect", int(red)},
                         {"tfont", 26},
                         {"ccolor", "3b2a1a"},
                         {"cfont", 22}});
}

Json newsBoardReply(const Account& account) {
    return Json::object({{"err", ""}, {"rtnObj", runningActivityNews(account)}});
}

}  // namespace

std::vector<Json> runningActivityNews(const Account& account) {
    std::vector<Json> board;
    for (const ActivityNews& one : activityNews)
        if (isActivityRunning(one.activity) && isFeatureOpen(account, one.feature))
            board.push_back(
                newsRecord(one.title, fmt::format("{}<@23-{}@>", one.text, int(one.activity)), "ffe400", true));
    if (isFeatureOpen(account, Feature::Arena))
        board.push_back(
            newsRecord("切磋须知", "校武场每晚二更结算名次，奖励由飞鸽送达，请到「领奖」处查收。", "c8f0ff", false));
    return board;
}

const HandlerRegistration newsHandlers = {{"usr.getNotice", newsBoardReply}};
