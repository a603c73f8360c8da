#pragma once
#include <string>

#include "engine/List.h"

// How the value of a property is written. Some properties are plain numbers, the others shares in hundredths of a per
// cent: 120 is "+120" or "+1.2%".
struct PropertyStyle {
    int decimals = -1;  // of a share; -1: as many as it has, at most two
    enum { Nearest, Down, Up } round = Nearest;
    bool plus = true;
};

std::string propertyName(int id);
std::string propertyValue(int id, double value, const PropertyStyle& style = {});
std::string propertyText(int id, double value, const PropertyStyle& style = {});  // 生命+120

// As many of them as fit into a line of a row, and a sign that there are more; or all, in as many lines as they take.
std::string inOneLine(const List<std::string>& properties);
std::string inLines(const List<std::string>& properties);
