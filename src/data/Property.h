#pragma once
#include <string>

#include "engine/List.h"

// Some properties are plain numbers. The others are shares in hundredths of a per cent: 120 is written as "+1.2%".
struct PropertyFormat {
    int fixedPercentDecimals = -1;  // -1 shows as many decimals as the value has, but at most two.
    enum { Nearest, Down, Up } rounding = Nearest;
    bool showsPlus = true;
};

// Ids in the table of properties. Attack and the two defences follow after life. The bonuses are shares.
inline constexpr int lifePropertyId = 21, physicalDefenceBonusId = 33, magicDefenceBonusId = 34, ragePropertyId = 79;

std::string propertyName(int propertyId);
bool isShareProperty(int propertyId);
std::string signedPropertyValueText(int propertyId, double rawValue, const PropertyFormat& format = {});
std::string propertyText(int propertyId, double rawValue, const PropertyFormat& format = {});  // 生命+120

// Shows the first three properties, and a mark if there are more.
std::string abbreviateToThree(const List<std::string>& propertyTexts);
// Shows all properties, three in each line.
std::string joinInLinesOfThree(const List<std::string>& propertyTexts);
