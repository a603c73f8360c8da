#pragma once
#include <functional>

#include "ui/Screen.h"

// A world of the campaign as a landscape: its fields with their stars, and the road between them, which is worn as far
// as the player has come.
class WorldPicture : public Widget, public Screen {
public:
    struct Options {
        int world = 0;
        std::function<void(int field)> visit = {};  // a field was touched; without it this is only a view
        bool badges = true;                         // where a chest waits
    };
    explicit WorldPicture(Options options);

    static Point placeOf(int field);  // in any of these pictures
    // The next field or, as long as his level closes it, the last one before: there he gains the experience for it.
    static int goesOnAt();

private:
    void drawRoad(const Value& fields);
    void addField(const Value& field);
    void cover(const Value& field);  // with clouds, which part once it is reached

    const Options options_;
};
