/*
 * Shows the help text of a topic in a scrolling popup. Options that the caller leaves empty are
 * filled from a list of special cases and from the data tables, and the size of the popup follows
 * from the resulting text.
 */
#include "ui/HelpBox.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/Sections.h"

namespace {

const SomeRows somePages{"data_ui_ui", {"cehuabeizhu"}};

constexpr float aroundText = 150;

struct Row {
    Help about;
    int message;  // its text; the others have the same number there
    const char* title = "@ActivityHelpTitle";
};
constexpr Row rows[] = {
    {Help::Smelting, 11, "@lianhuasm"},
    {Help::Rebirth, 12, "@chongshengsm"},
    {Help::Roulette, 21},
    {Help::Maze, 23},
    {Help::Escort, 0, "@yabiaosm"},
    {Help::Tempering, 25, "@cuiliansm"},
    {Help::PetDraw, 31},
    {Help::PointsShop, 32},
    {Help::CardPool, 35},
    {Help::PointsPool, 36},
    {Help::Roaming, 41, "@ChuangDangDesc"},
};

HelpBox::Options filled(HelpBox::Options options) {
    const auto known = std::ranges::find(rows, options.about, &Row::about);
    // A caller's own text bypasses the list, so its title, if empty, becomes the general one and
    // not that of the topic.
    const Row row = known == std::end(rows) || !options.text.empty() ? Row{options.about, int(options.about)} : *known;
    if (options.title.empty()) options.title = tr(row.title);
    if (options.text.empty())
        options.text = row.about == Help::Escort ? hintText(9)
                                                 : table("data_message_message").find(row.message)["text"].toString();
    return options;
}

}  // namespace

std::string hintText(int id) {
    return table("data_ui_ui").find(id)["content"].toString();
}

HelpBox::HelpBox(Options options)
    : Popup({.layout = "public/help", .size = sizeForStory(filled(options).text, aroundText)}) {
    // The options are filled a second time because the base class needed the text for its size
    // before this variable could exist.
    const Options all = filled(std::move(options));
    ui.text("titleLabel", all.title);
    fillWith(ui.get<ScrollView>("scroll"), all.text);
}
