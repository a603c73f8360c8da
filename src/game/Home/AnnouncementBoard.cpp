#include "game/Home/AnnouncementBoard.h"

#include "data/Activities.h"
#include "data/Texts.h"
#include "engine/Element.h"
#include "engine/ScrollView.h"
#include "game/Core/Navigator.h"
#include "ui/Jumps.h"
#include "ui/RichText.h"

namespace {

constexpr float smallest = 16, largest = 32;

// Pages of the activities that open at a level of their own.
constexpr std::pair<nbActivityShowType, OPENCHECK_TYPE> rules[] = {
    {nbActivityShowType::ShenMi, OPENCHECK_TYPE::ShenMi_Shop},
    {nbActivityShowType::LimitHero, OPENCHECK_TYPE::LimitHero},
    {nbActivityShowType::huanggongTanBao, OPENCHECK_TYPE::TanBao},
    {nbActivityShowType::migongWaBao, OPENCHECK_TYPE::WaBao},
    {nbActivityShowType::xianshiShop, OPENCHECK_TYPE::SHOP},
};

float sizeOf(const Value& told, float usual) {
    const float size = float(told.toDouble());
    return size > 0 ? std::clamp(size, smallest, largest) : usual;
}

// The text may say in one place where it leads: "<@23-7@>", the number of a screen and perhaps of its page.
void write(Words& words, const Value& news) {
    std::string text = news["content"].toString(), target;
    const std::size_t from = text.find("<@"), to = text.find("@>");
    if (from < to && to != text.npos) {
        target = text.substr(from + 2, to - from - 2);
        text.erase(from, to + 2 - from);
    }
    std::erase(text, '\r');
    words.pieces.emplace_back(news["title"].toString() + "\n",
                              colorOf(news["tcolor"].toString()).value_or(palette("title")), sizeOf(news["tfont"], 26));
    words.pieces.emplace_back(text + "\n", colorOf(news["ccolor"].toString()), sizeOf(news["cfont"], 22));
    if (!target.empty()) {
        words.pieces.emplace_back(tr("@GoThere"), palette("good"), 32);
        words.pieces.back().link = target;
        words.pieces.emplace_back("\n");
    }
    words.pieces.emplace_back("\n");
}

void jump(const std::string& target) {
    const std::size_t sign = std::min(target.find('-'), target.size());
    const auto screen = GAME_STATE(Value(target.substr(0, sign)).toInt());
    if (screen != GAME_STATE::STATE_JINGCAI_HUODONG) return navigator().changeState(screen);
    const int page = Value(target.substr(std::min(sign + 1, target.size()))).toInt();
    for (const auto& [which, rule] : rules)
        if (int(which) == page && !mayOpen(rule)) return;
    navigator().changeState(screen, page);
}

}  // namespace

AnnouncementBoard::AnnouncementBoard(const Options& options) : Popup({.layout = "home/announcements"}) {
    Words words;
    for (const Value news : options.news) write(words, news);
    auto& text = ui.get<RichText>("textLabel");
    text.setWords(words);
    text.onLink(jump);
    ui.get<ScrollView>("scroll").fitContent(Keep::Top);
    onTap("confirmBtn", [this] { close(); });
}
