/*
 * Builds the text of a letter from a template in the tables and the parameters that the server
 * sends. mailText finds the template, lets parameterText turn each parameter into markup, and
 * parses the filled result as a whole. Whatever comes from a parameter must therefore be escaped
 * before it is inserted.
 */
#include "game/Mail/MailText.h"

#include "data/FighterDefinition.h"
#include "data/ItemStack.h"
#include "data/Tables.h"
#include "data/Texts.h"
#include "net/PlayerTexts.h"

namespace {

// Parameters of other types are inserted as plain text.
enum ParameterKind { Items = 1, Player };
constexpr int lastCurrencyId = 50;
// The text of this template does not mention a count.
constexpr int templateWithoutCount = 5;

// Each colour channel becomes two hexadecimal digits, so 255, 128, 0 gives #ff8000. Escaping keeps
// a "<" in a name from being read as a tag.
std::string coloredText(const std::string& text, AdaptiveColor color) {
    const Color darkColor = color.onDark;
    return fmt::format(R"(<font size="22" color="#{:02x}{:02x}{:02x}">{}</font>)", darkColor.r, darkColor.g,
                       darkColor.b, escapeMarkup(text));
}

std::string parameterText(const Json& parameter, int templateId) {
    const std::string text = parameter["str"].toString();
    if (parameter["paraType"].toInt() == Player)
        return coloredText(lengthLimitedName(parameter["str"]),
                           qualityColor(FighterDefinition(1, parameter["cls"].toInt()).quality()));
    if (parameter["paraType"].toInt() != Items) return escapeMarkup(text);
    std::string itemTexts;
    // One parameter can hold several stacks, and their texts follow each other without a
    // separator. Props with ids up to 50 count as currencies and share one palette colour, while
    // other items keep their own.
    for (const ItemStack& item : itemStacksFrom(parameter)) {
        const bool isCurrency = item.kind == ItemKind::Prop && item.id <= lastCurrencyId;
        const std::string count = templateId == templateWithoutCount ? "" : std::to_string(item.count);
        itemTexts += coloredText(item.name() + count, isCurrency ? paletteColor("good") : item.color());
    }
    return itemTexts;
}

}  // namespace

// Both the id and the type have to match, so the same id may occur under different types.
Json mailTemplateRow(const Json& mail) {
    return table("data_mail_mail").firstWhere([&](const Json& record) {
        return record["id"].toInt() == mail["strId"].toInt() && record["type"].toInt() == mail["type"].toInt();
    });
}

RichString mailText(const Json& mail) {
    const int templateId = mail["strId"].toInt();
    return parseMarkup(fillPercentS(mailTemplateRow(mail)["content"].toString(),
                                    [&](int i) { return parameterText(mail["paras"][i], templateId); }));
}
