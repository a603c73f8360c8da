/*
 * Fills a popup with a list of announcements, each with its own text sizes and colours and perhaps
 * a button that leads to another screen. The target is written as a mark inside the text; it is
 * parsed and cut out before the text is shown. A row then offers the button, or the condition that
 * still keeps the target closed, or neither if there is no target.
 */
#include "game/Home/AnnouncementBoard.h"

#include <charconv>

#include "data/Activities.h"
#include "data/Levels.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"

namespace {

constexpr float smallest = 16, largest = 40;
constexpr Color redOutline = rgb(0x550100), blackOutline = rgb(0x000000);

// Pages of the activities that open at a level of their own.
constexpr std::pair<nbActivityShowType, OPENCHECK_TYPE> rules[] = {
    {nbActivityShowType::ShenMi, OPENCHECK_TYPE::ShenMi_Shop},
    {nbActivityShowType::LimitHero, OPENCHECK_TYPE::LimitHero},
    {nbActivityShowType::huanggongTanBao, OPENCHECK_TYPE::TanBao},
    {nbActivityShowType::migongWaBao, OPENCHECK_TYPE::WaBao},
    {nbActivityShowType::xianshiShop, OPENCHECK_TYPE::SHOP},
};

// Three pairs of digits; one that is none counts as 0.
Color inkOf(const std::string& text) {
    // The parts start at 0 because a failed conversion leaves them unchanged. "ff8000" gives 255,
    // 128, 0, and so does "ff80", whose third pair is absent.
    std::uint8_t parts[3] = {};
    for (std::size_t i = 0; i < 3 && 2 * i < text.size(); ++i)
        std::from_chars(text.data() + 2 * i, text.data() + std::min(2 * i + 2, text.size()), parts[i], 16);
    return {parts[0], parts[1], parts[2], 255};
}

TextStyle styleOf(TextStyle style, const Value& size, const Value& color) {
    // Sizes are rounded and then kept within the limits: 0 becomes 16 and 50 becomes 40.
    style.size = std::clamp(std::round(float(size.toDouble())), smallest, largest);
    style.color = inkOf(color.toString());
    return style;
}

// A text may say in one place where it leads: "<@23-7@>", the number of a screen and perhaps of its page.
struct News {
    std::string text;
    std::optional<GAME_STATE> screen;
    int page = 0;  // of the activities

    explicit News(const Value& news) : text(news["content"].toString()) {
        const std::size_t from = text.find("<@"), to = text.find("@>");
        // The digit test also rejects "<@>", where the two signs overlap and the length computed
        // below would wrap around.
        if (from < to && to != text.npos && std::isdigit(static_cast<unsigned char>(text[from + 2]))) {
            const std::string target = text.substr(from + 2, to - from - 2);
            // For "23-7" the hyphen is at 2, so the screen is 23 and the page 7. Without a hyphen
            // the position is the length of the text, which keeps the later substr calls within
            // range.
            const std::size_t sign = std::min(target.find('-'), target.size());
            screen = GAME_STATE(Value(target.substr(0, sign)).toInt());
            // A page is kept for this one screen only; for others it stays 0.
            if (screen == GAME_STATE::STATE_JINGCAI_HUODONG)
                page = Value(target.substr(std::min(sign + 1, target.size()))).toInt();
            // Removes the mark with both its ends: 8 characters for "<@23-7@>".
            text.erase(from, to + 2 - from);
        }
        std::erase(text, '\r');
    }

    // From when on the player may go there; nothing once he may.
    std::string closed() const {
        if (!screen) return "";
        // The screen's own rules come first. A page is checked only once its screen is open, and a
        // page without an entry in the table adds no condition.
        if (!navigator().isOpen(*screen)) return unlock(navigator().entry(*screen).rules.front()).message;
        for (const auto& [which, rule] : rules)
            if (int(which) == page && !unlock(rule).open) return unlock(rule).message;
        return "";
    }
    // Needs a target, as it reads the screen unchecked. The row shows the button only if there is
    // one.
    void go() const { page > 0 ? navigator().changeState(*screen, page) : navigator().changeState(*screen); }
};

void bind(Ui& row, const Value& told) {
    const News news(told);
    auto& title = row.get<Text>("titleLabel");
    // Starts from the style in the layout, so whatever is not replaced here stays as designed.
    TextStyle style = styleOf(title.style(), told["tfont"], told["tcolor"]);
    style.outline = told["teffect"].toInt() == 1 ? redOutline : blackOutline;
    title.setStyle(style);
    title.setText(told["title"].toString());
    auto& text = row.get<Text>("textLabel");
    text.setStyle(styleOf(text.style(), told["cfont"], told["ccolor"]));
    text.setText(news.text);
    const std::string closed = news.closed();
    row.show("goBtn", news.screen && closed.empty());
    row.show("closedLabel", !closed.empty());
    row.text("closedLabel", closed);
}

}  // namespace

AnnouncementBoard::AnnouncementBoard(const Options& options) : Popup({.layout = "home/announcements"}) {
    // The list's callback holds its own copy of the news and does not depend on the options passed
    // in.
    const List<Value> all(options.news.begin(), options.news.end());
    list_.open(ui["listView"], {.rows = [all] { return all; },
                                .layout = "home/announcement",
                                .bind = bind,
                                .touch = {{"goBtn", [](const Value& told) { News(told).go(); }}},
                                .gap = 16});
    onTap("confirmBtn", [this] { close(); });
}
