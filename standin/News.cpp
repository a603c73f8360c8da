#include "standin/Account.h"
#include "standin/Calendar.h"
#include "standin/Opens.h"

// What the board tells after a login: which rare activities run, with the way to them, and when the arena pays. A
// player reads only of what is open for him.
namespace {

using enum nbActivityShowType;

struct News {
    nbActivityShowType activity;
    OPENCHECK_TYPE feature;  // that has to be open for the player
    const char *title, *text;
};
constexpr News all[] = {
    {LimitHero, OPENCHECK_TYPE::LimitHero, "限时名将",
     "绝世名将现身江湖，诚心求贤者有望请得其出山。\n每日首次求贤不取分文，切莫错过。"},
    {huanggongTanBao, OPENCHECK_TYPE::TanBao, "夷陵探宝", "夷陵古道宝光隐现，转动罗盘，便知宝藏何在。"},
    {chongwuchouka, OPENCHECK_TYPE::TianJiangMengChong, "灵宠降世", "灵宠循香而来，只待有缘人。"},
    {migongWaBao, OPENCHECK_TYPE::WaBao, "失落的宝藏", "地宫石门已开，带上铁铲，去晚了可就空了。"},
};

Value listed(const char* title, const std::string& text, const char* color, bool red) {
    return Value::object({{"title", title},
                          {"content", text},
                          {"tcolor", color},
                          {"teffect", int(red)},
                          {"tfont", 26},
                          {"ccolor", "3b2a1a"},
                          {"cfont", 22}});
}

Value board(Account& account) {
    return Value::object({{"err", ""}, {"rtnObj", news(account)}});
}

}  // namespace

std::vector<Value> news(Account& account) {
    std::vector<Value> board;
    for (const News& one : all)
        if (runs(one.activity) && isOpen(account, one.feature))
            board.push_back(listed(one.title, fmt::format("{}<@23-{}@>", one.text, int(one.activity)), "ffe400", true));
    if (isOpen(account, OPENCHECK_TYPE::JingJiChang))
        board.push_back(
            listed("切磋须知", "校武场每晚二更结算名次，奖励由飞鸽送达，请到「领奖」处查收。", "c8f0ff", false));
    return board;
}

const Answers newsAnswers = {{"usr.getNotice", board}};
