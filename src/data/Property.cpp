#include "data/Property.h"

#include "data/SomeRows.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {
const SomeRows someProperties{"data_item_nature", {"prop_pic"}};
constexpr std::size_t fit = 3;  // into a line
}  // namespace

std::string propertyName(int id) {
    return table("data_item_nature").find(id)["nature"].toString();
}

std::string propertyValue(int id, double value, const PropertyStyle& style) {
    const bool share = table("data_item_nature").find(id)["type"].toInt(1) != 1;
    const int decimals = !share ? 0 : style.decimals < 0 ? 2 : style.decimals;
    // Counted in the last digit that shows. What a calculation leaves behind the sixth decimal is no reason to round.
    const double digits = std::round((share ? value / 100 : value) * std::pow(10, decimals) * 1e6) / 1e6;
    const double rounded = style.round == PropertyStyle::Up     ? std::ceil(digits)
                           : style.round == PropertyStyle::Down ? std::floor(digits)
                                                                : std::round(digits);
    std::string text = fmt::format("{:.{}f}", rounded / std::pow(10, decimals), decimals);
    if (decimals > 0 && style.decimals < 0) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    return (style.plus && value >= 0 ? "+" : "") + text + (share ? "%" : "");
}

std::string propertyText(int id, double value, const PropertyStyle& style) {
    return propertyName(id) + propertyValue(id, value, style);
}

std::string inOneLine(const List<std::string>& properties) {
    const List<std::string> first(properties.begin(),
                                  properties.begin() + std::ptrdiff_t(std::min(properties.size(), fit)));
    const std::string text = fmt::format("{}", fmt::join(first, "　"));
    return properties.size() > fit ? tr("@AndMore", text) : text;
}

std::string inLines(const List<std::string>& properties) {
    std::string text;
    for (std::size_t i = 0; i < properties.size(); ++i)
        text += (i == 0 ? "" : i % fit == 0 ? "\n" : "　") + properties[i];
    return text;
}
