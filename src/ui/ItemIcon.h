#pragma once
#include <string>

#include "data/Item.h"
#include "engine/Node.h"

// What an icon shows besides the thing itself.
struct IconOptions {
    long long count = 0;           // shown from 2 on,
    bool showsCountOfOne = false;  // or from 1
    std::string cornerText = {};   // in place of the count: "3/20", "+5"
    bool isGrey = false;           // not to be had, or not yet
    bool hasGlow = false;          // stands out among others; pieces of suits always do
    bool showsKindMark = true;     // tells fragments and souls from the whole
    bool showsName = false;        // below the icon, outside its box
};

// "+3", as it stands beside names and on icons: the class of a hero, how often a book was refined. Nothing for the
// lowest grade.
std::string gradeSuffix(int grade);

// The head of an enemy who waits at the end of a stage, in a frame of copper, silver or gold (1 to 3).
std::string bossPictureName(const std::string& iconName, int frameGrade);

// A thing as a small picture in the colour of its quality. Layouts have it as <icon name="iconSprite"/>, and `Ui::icon`
// fills it.
class ItemIcon : public Node {
public:
    static constexpr float defaultSize = 92;

    explicit ItemIcon(float size = defaultSize);
    void showItem(const Item& item, const IconOptions& options = {});  // whatever the look does not ask for is gone

private:
    Node& content_;
};
