/*
 * Fills a popup with one row for each announcement record. The text of a record is parsed into an
 * Announcement, which cuts out the link and keeps its target; the row then shows either a button
 * to go there or the reason why the target is locked. A tap on the button parses the same record
 * again, because the rows hold only the raw JSON.
 */
#include "game/Home/AnnouncementsPopup.h"

#include <charconv>

#include "data/Activities.h"
#include "data/Levels.h"
#include "data/Texts.h"
#include "game/Core/Navigator.h"

namespace {

constexpr float minFontSize = 16, maxFontSize = 40;
constexpr Color redOutline = rgb(0x550100), blackOutline = rgb(0x000000);

// These pages of the activity hub open at a level of their own.
constexpr std::pair<HubPageId, Feature> pageFeatures[] = {
    {HubPageId::MysteryShop, Feature::MysteryShop}, {HubPageId::LimitedHero, Feature::LimitedHero},
    {HubPageId::PalaceWheel, Feature::PalaceWheel}, {HubPageId::Maze, Feature::Maze},
    {HubPageId::TimedShop, Feature::Shop},
};

// Reads a colour such as "ff8000". Pairs without hexadecimal digits count as 0.
Color colorFromHex(const std::string& text) {
    std::uint8_t parts[3] = {};
    // Takes two characters for each channel and stops where the text ends, so "ff80" gives 255,
    // 128 and 0.
    for (std::size_t i = 0; i < 3 && 2 * i < text.size(); ++i)
        std::from_chars(text.data() + 2 * i, text.data() + std::min(2 * i + 2, text.size()), parts[i], 16);
    return {parts[0], parts[1], parts[2], 255};
}

// Changes a copy of the label's own style, so whatever else the layout sets is kept. A size of 12
// becomes 16 and one of 60 becomes 40.
TextStyle styleOf(TextStyle style, const Json& size, const Json& color) {
    style.fontSize = std::clamp(std::round(float(size.toDouble())), minFontSize, maxFontSize);
    style.color = colorFromHex(color.toString());
    return style;
}

// An announcement. Its text may contain a link such as "<@23-7@>": the number of a screen and, for the activity hub, of
// a page.
struct Announcement {
    std::string text;
    std::optional<ScreenId> screen;
    int page = 0;

    explicit Announcement(const Json& record) : text(record["content"].toString()) {
        const std::size_t from = text.find("<@"), to = text.find("@>");
        // The test `from < to` also fails if there is no "<@", as npos is the largest value. In
        // "<@>" the two marks overlap; the digit test rejects it before the length `to - from - 2`
        // could go below zero.
        if (from < to && to != text.npos && std::isdigit(static_cast<unsigned char>(text[from + 2]))) {
            const std::string target = text.substr(from + 2, to - from - 2);
            // For "23-7" this is 2, which gives screen 23 and page 7. Without a hyphen it is the
            // whole length, so the page's text is empty and substr stays within its range.
            const std::size_t separator = std::min(target.find('-'), target.size());
            screen = ScreenId(Json(target.substr(0, separator)).toInt());
            if (screen == ScreenId::ActivityHubScreen)
                page = Json(target.substr(std::min(separator + 1, target.size()))).toInt();
            text.erase(from, to + 2 - from);
        }
        std::erase(text, '\r');
    }

    // Says why the linked screen is still locked. The text is empty if it is open or there is no link.
    std::string lockedText() const {
        if (!screen) return "";
        if (!navigator().isUnlocked(*screen))
            return accessTo(navigator().screenEntry(*screen).sufficientFeatures.front()).lockedText;
        for (const auto& [pageId, feature] : pageFeatures)
            if (int(pageId) == page) return accessTo(feature).lockedText;
        return "";
    }
    // Needs a link. The row shows its button only if there is one.
    void openScreen() const { page > 0 ? navigator().goToScreen(*screen, page) : navigator().goToScreen(*screen); }
};

void fillAnnouncementRow(Ui& row, const Json& record) {
    const Announcement announcement(record);
    auto& title = row.get<Text>("titleLabel");
    TextStyle style = styleOf(title.style(), record["tfont"], record["tcolor"]);
    style.outlineColor = record["teffect"].toInt() == 1 ? redOutline : blackOutline;
    title.setStyle(style);
    title.setText(record["title"].toString());
    auto& text = row.get<Text>("textLabel");
    text.setStyle(styleOf(text.style(), record["cfont"], record["ccolor"]));
    text.setText(announcement.text);
    const std::string lockedText = announcement.lockedText();
    row.setVisible("goBtn", announcement.screen && lockedText.empty());
    row.setVisible("closedLabel", !lockedText.empty());
    row.setText("closedLabel", lockedText);
}

}  // namespace

AnnouncementsPopup::AnnouncementsPopup(const Json& announcements) : Popup({.layout = "home/announcements"}) {
    // The popup keeps its own copy, since the rows may ask for the records after the caller's JSON
    // is gone.
    const List<Json> all(announcements.begin(), announcements.end());
    list_.attachTo(ui["listView"],
                   {.records = [all] { return all; },
                    .layout = "home/announcement",
                    .fillRow = fillAnnouncementRow,
                    .onPartTap = {{"goBtn", [](const Json& record) { Announcement(record).openScreen(); }}},
                    .gap = 16});
    onTap("confirmBtn", [this] { close(); });
}
