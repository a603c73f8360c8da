#include "game/Mail/MailText.h"

#include "data/HeroCard.h"
#include "data/Reward.h"
#include "data/Tables.h"
#include "net/PlayerTexts.h"

namespace {

enum Kind { Things = 1, Player };
constexpr int lastCurrency = 50;
constexpr int stolenVolume = 5;  // the template that counts nothing

std::string coloured(const std::string& text, Ink words) {
    const Color ink = words.dark;
    return fmt::format(R"(<font size="22" color="#{:02x}{:02x}{:02x}">{}</font>)", ink.r, ink.g, ink.b, escaped(text));
}

std::string filling(const Value& part, int letter) {
    const std::string text = part["str"].toString();
    if (part["paraType"].toInt() == Player)
        return coloured(nameFrom(part["str"]), qualityColor(HeroCard(1, part["cls"].toInt()).quality()));
    if (part["paraType"].toInt() != Things) return escaped(text);
    std::string all;
    for (const Reward& thing : rewardsFrom(part)) {
        const bool currency = thing.kind == ITEM_TYPE::daoju && thing.id <= lastCurrency;
        const std::string count = letter == stolenVolume ? "" : std::to_string(thing.count);
        all += coloured(thing.name() + count, currency ? palette("good") : thing.color());
    }
    return all;
}

}  // namespace

Value mailForm(const Value& mail) {
    return table("data_mail_mail").first([&](const Value& told) {
        return told["id"].toInt() == mail["strId"].toInt() && told["type"].toInt() == mail["type"].toInt();
    });
}

Words mailText(const Value& mail) {
    constexpr std::string_view hole = "%s";
    const int letter = mail["strId"].toInt();
    std::string text = mailForm(mail)["content"].toString();
    std::size_t at = 0;
    for (int i = 0; (at = text.find(hole, at)) != text.npos; ++i) {
        const std::string words = filling(mail["paras"][i], letter);
        text.replace(at, hole.size(), words);
        at += words.size();
    }
    return markup(text);
}
