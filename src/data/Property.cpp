/*
 * Turns properties and their raw values into text for the player. Names and types come from a
 * table, and the type decides whether a value appears as a whole number or as a percentage.
 * Finished texts can then be joined, either cut after three or broken into lines of three.
 */
#include "data/Property.h"

#include "data/OptionalColumnsRegistrar.h"
#include "data/Tables.h"
#include "data/Texts.h"

namespace {
const OptionalColumnsRegistrar optionalColumns{"data_item_nature", {"prop_pic"}};
constexpr std::size_t propertiesPerLine = 3;
}  // namespace

std::string propertyName(int propertyId) {
    return table("data_item_nature").find(propertyId)["nature"].toString();
}

// Raw values of shares are hundredths of a percent: 1250 stands for 12.5%.
bool isShareProperty(int propertyId) {
    return table("data_item_nature").find(propertyId)["type"].toInt(1) != 1;
}

std::string signedPropertyValueText(int propertyId, double rawValue, const PropertyFormat& format) {
    const bool isShare = isShareProperty(propertyId);
    const int decimals = !isShare ? 0 : format.fixedPercentDecimals < 0 ? 2 : format.fixedPercentDecimals;
    // The value in units of the last digit shown. The inner rounding removes floating-point errors.
    const double digits = std::round((isShare ? rawValue / 100 : rawValue) * std::pow(10, decimals) * 1e6) / 1e6;
    // Without decimals, a raw share of 1250 gives 12.5 here, so `Up` shows 13% and `Down` 12%.
    const double rounded = format.rounding == PropertyFormat::Up     ? std::ceil(digits)
                           : format.rounding == PropertyFormat::Down ? std::floor(digits)
                                                                     : std::round(digits);
    std::string text = fmt::format("{:.{}f}", rounded / std::pow(10, decimals), decimals);
    // If the decimals aren't fixed, 12.50 becomes 12.5 and 12.00 becomes 12. Whole numbers must
    // skip this, or 100 would lose its zeros.
    if (decimals > 0 && format.fixedPercentDecimals < 0) {
        text.erase(text.find_last_not_of('0') + 1);
        if (text.ends_with('.')) text.pop_back();
    }
    return (format.showsPlus && rawValue >= 0 ? "+" : "") + text + (isShare ? "%" : "");
}

std::string propertyText(int propertyId, double rawValue, const PropertyFormat& format) {
    return propertyName(propertyId) + signedPropertyValueText(propertyId, rawValue, format);
}

std::string abbreviateToThree(const List<std::string>& propertyTexts) {
    const List<std::string> first(
        propertyTexts.begin(),
        propertyTexts.begin() + std::ptrdiff_t(std::min(propertyTexts.size(), propertiesPerLine)));
    const std::string text = fmt::format("{}", fmt::join(first, "　"));
    return propertyTexts.size() > propertiesPerLine ? tr("@AndMore", text) : text;
}

std::string joinInLinesOfThree(const List<std::string>& propertyTexts) {
    std::string text;
    // Separators go before a text, so the fourth and seventh start new lines and none trails at
    // the end.
    for (std::size_t i = 0; i < propertyTexts.size(); ++i)
        text += (i == 0 ? "" : i % propertiesPerLine == 0 ? "\n" : "　") + propertyTexts[i];
    return text;
}
