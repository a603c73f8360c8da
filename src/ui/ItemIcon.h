#pragma once
#include <string>

#include "data/Thing.h"
#include "engine/Node.h"

// What an icon shows besides the thing itself.
struct IconLook {
    long long count = 0;    // shown from 2 on,
    bool one = false;       // or from 1
    std::string note = {};  // in place of the count: "3/20", "+5"
    bool grey = false;      // not to be had, or not yet
    bool glow = false;      // stands out among others; pieces of suits always do
    bool mark = true;       // tells fragments and souls from the whole
    bool name = false;      // below the icon, outside its box
};

// "+3", as it stands beside names and on icons: the class of a hero, how often a book was refined. Nothing for the
// lowest grade.
std::string gradeNote(int grade);

// The head of an enemy who waits at the end of a stage, in a frame of copper, silver or gold (1 to 3).
std::string bossPicture(const std::string& icon, int metal);

// A thing as a small picture in the colour of its quality. Layouts have it as <icon name="iconSprite"/>, and `Ui::icon`
// fills it.
class ItemIcon : public Node {
public:
    static constexpr float usual = 92;

    explicit ItemIcon(float size = usual);
    void show(const Thing& thing, const IconLook& look = {});  // whatever the look does not ask for is gone

private:
    Node& face_;
};
