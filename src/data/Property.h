#pragma once
#include <string>

#include "engine/List.h"

// How the value of a property is written. Some properties are plain numbers, the others shares in hundredths of a per
// cent: 120 is "+120" or "+1.2%".
struct PropertyFormat {
    int percentDecimals = -1;  // of a share; -1: as many as it has, at most two
    enum { Nearest, Down, Up } rounding = Nearest;
    bool showsPlus = true;
};

std::string propertyName(int propertyId);
std::string propertyValueText(int propertyId, double value, const PropertyFormat& format = {});
std::string propertyText(int propertyId, double value, const PropertyFormat& format = {});  // 生命+120

// As many of them as fit into a line of a row, and a sign that there are more; or all, in as many lines as they take.
std::string joinInOneLine(const List<std::string>& propertyTexts);
std::string joinInLines(const List<std::string>& propertyTexts);
