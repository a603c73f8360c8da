#pragma once
#include <string>

#include "data/Item.h"
#include "engine/Node.h"

struct IconOptions {
    // The icon shows counts from 2 on, or from 1 on with `showsCountOfOne`.
    long long count = 0;
    bool showsCountOfOne = false;
    // This text replaces the count, for example "3/20" or "+5".
    std::string countTextOverride = {};
    bool isGrey = false;
    // The icons of suits and of the best costumes always glow.
    bool hasGlow = false;
    // The mark distinguishes fragments and souls from whole items.
    bool showsFragmentMark = true;
    // The name stands below the icon, outside its size.
    bool showsName = false;
};

// Formats the rank of a hero or the refinement of a book as "+3". The lowest grade, 0, has no suffix.
std::string gradeSuffix(int grade);

// `frameMetalNumber` is 1 for a copper frame, 2 for silver and 3 for gold.
std::string bossPictureName(const std::string& iconName, int frameMetalNumber);

// An item as a small picture in the color of its quality. Layouts create it with <icon name="iconSprite"/>, and
// `Ui::setIcon` fills it.
class ItemIcon : public Node {
public:
    static constexpr float defaultSize = 92;

    explicit ItemIcon(float size = defaultSize);
    void showItem(const Item& item, const IconOptions& options = {});

private:
    Node& content_;
};
