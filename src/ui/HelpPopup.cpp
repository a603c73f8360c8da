/*
 * Explains a topic in a popup whose size depends on the text. `withDefaults` completes the
 * options: what the caller has set stays, and the rest comes from `helpTexts` or, for topics not
 * listed there, from the topic's own number. The constructor calls it twice, first on a copy to
 * compute the size for the base class and then for the content.
 */
#include "ui/HelpPopup.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "ui/PopupSize.h"
#include "ui/Sections.h"

namespace {

const OptionalColumnsRegistrar optionalColumns{"data_ui_ui", {"cehuabeizhu"}};

constexpr float otherHeight = 150;

struct HelpText {
    HelpTopic topic;
    // The row of the table of messages. Topics that are not listed here use their own number.
    int messageId;
    const char* titleKey = "@ActivityHelpTitle";
};
// Tempering is topic 6 but message 25, so it needs an entry. Roaming has the same number in both,
// 41, and is listed for its title alone.
constexpr HelpText helpTexts[] = {
    {HelpTopic::Melting, 11, "@lianhuasm"},
    {HelpTopic::Rebirth, 12, "@chongshengsm"},
    {HelpTopic::PalaceWheel, 21},
    {HelpTopic::Maze, 23},
    {HelpTopic::Escort, 0, "@yabiaosm"},
    {HelpTopic::Tempering, 25, "@cuiliansm"},
    {HelpTopic::PetDraw, 31},
    {HelpTopic::PointsShop, 32},
    {HelpTopic::CardPool, 35},
    {HelpTopic::PointsPool, 36},
    {HelpTopic::Roaming, 41, "@ChuangDangDesc"},
};

HelpPopup::Options withDefaults(HelpPopup::Options options) {
    const auto known = std::ranges::find(helpTexts, options.topic, &HelpText::topic);
    const HelpText helpText =
        known == std::end(helpTexts) || !options.text.empty() ? HelpText{options.topic, int(options.topic)} : *known;
    if (options.title.empty()) options.title = tr(helpText.titleKey);
    // Escort has no message of its own; its id 0 is a placeholder that this branch keeps from
    // being looked up.
    if (options.text.empty())
        options.text = helpText.topic == HelpTopic::Escort
                           ? interfaceText(9)
                           : table("data_message_message").find(helpText.messageId)["text"].toString();
    return options;
}

}  // namespace

std::string interfaceText(int textId) {
    return table("data_ui_ui").find(textId)["content"].toString();
}

HelpPopup::HelpPopup(Options options)
    : Popup({.layout = "public/help", .panelSize = popupSizeForText(withDefaults(options).text, otherHeight)}) {
    const Options complete = withDefaults(std::move(options));
    ui.setText("titleLabel", complete.title);
    setContentKeepingOffset(ui.get<ScrollView>("scroll"), complete.text);
}
