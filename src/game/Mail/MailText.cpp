#include "game/Mail/MailText.h"

#include "data/FighterData.h"
#include "data/ItemStack.h"
#include "data/Tables.h"
#include "net/PlayerTexts.h"

namespace {

enum Kind { Things = 1, Player };
constexpr int lastCurrency = 50;
// The text of this template does not mention a count.
constexpr int stolenVolume = 5;

std::string coloured(const std::string& text, AdaptiveColor words) {
    const Color ink = words.onDark;
    return fmt::format(R"(<font size="22" color="#{:02x}{:02x}{:02x}">{}</font>)", ink.r, ink.g, ink.b,
                       escapeMarkup(text));
}

std::string filling(const Json& part, int letter) {
    const std::string text = part["str"].toString();
    if (part["paraType"].toInt() == Player)
        return coloured(nameFrom(part["str"]), qualityColor(FighterData(1, part["cls"].toInt()).quality()));
    if (part["paraType"].toInt() != Things) return escapeMarkup(text);
    std::string all;
    for (const ItemStack& thing : itemStacksFrom(part)) {
        const bool currency = thing.kind == ItemKind::Prop && thing.id <= lastCurrency;
        const std::string count = letter == stolenVolume ? "" : std::to_string(thing.count);
        all += coloured(thing.name() + count, currency ? paletteColor("good") : thing.color());
    }
    return all;
}

}  // namespace

Json mailTemplateRow(const Json& mail) {
    return table("data_mail_mail").firstWhere([&](const Json& told) {
        return told["id"].toInt() == mail["strId"].toInt() && told["type"].toInt() == mail["type"].toInt();
    });
}

RichString mailText(const Json& mail) {
    constexpr std::string_view hole = "%s";
    const int letter = mail["strId"].toInt();
    std::string text = mailTemplateRow(mail)["content"].toString();
    std::size_t at = 0;
    for (int i = 0; (at = text.find(hole, at)) != text.npos; ++i) {
        const std::string words = filling(mail["paras"][i], letter);
        text.replace(at, hole.size(), words);
        at += words.size();
    }
    return parseMarkup(text);
}
