#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/Element.h"
#include "engine/Node.h"

// What a layout arranges while it loads: a node, or only a group of others. Both axes follow the same rules, so most of
// it stands there twice, for x and for y, counted from the upper left corner.
//
// Along a row or column, a box takes what it needs, and those that grow share the rest; one with something in it that
// grows does so too. Across, groups are as wide as what is around them.
struct Box {
    enum class Flow { Stack, Row, Column };
    struct Side {
        std::optional<Length> wanted;
        std::optional<Length> place;    // of the anchor, by hand: such a box takes no room from the others
        float least = 0;                // it never gets smaller
        float weight = 0;               // its share of the room that the others leave,
        float grow = 0;                 // or that of what is in it
        float before = 0, after = 0;    // padding
        float align = 0.5f;             // where the parts gather,
        bool spread = false;            // or they stand apart as far as they can
        float need = 0, tightest = 0;   // found out by measuring
        float at = 0, size = 0;         // within the box around it
        bool firm = false;              // the size does not come from the parts
        float natural = 0, given = -1;  // the node's own size, and the one it got from here
    };

    Flow flow = Flow::Stack;
    Side side[2];
    float gap = 0;
    bool group = false;                // it is there for its parts, whether it has a node or not
    bool wraps = false;                // a row that goes on in the next line
    std::optional<Point> anchor;       // the middle, unless somebody says otherwise
    std::unique_ptr<Node> node;        // until its parent has it;
    std::optional<Ref<Node>> settled;  // then it is known here
    Point spot;                        // where it was put
    std::vector<Box> parts;
    bool live = false;                 // what is empty or hidden takes no room,
    bool missing = false;              // as this one
    bool isLine = false;               // made of some parts of a row that wraps
    const Element* element = nullptr;  // that a group was read from, until it is done

    // Gives all sizes and places. A size of 0 is the box's own to find, and may be a share of what is around it.
    void arrange(Size given, Size around);
    void arrangeAgain();
    void put(Point corner);  // brings the nodes there; what was moved meanwhile stays moved as far
    void outlive();          // the loading
    Node* thing() const { return settled ? settled->get() : node.get(); }
    bool runs(int axis) const { return flow == (axis == 0 ? Flow::Row : Flow::Column); }
    bool placed() const { return side[0].place || side[1].place; }
    bool flows() const { return !placed() && !missing; }
    float inAll(int axis, float Side::*much) const;  // padding, gaps, and this much for each part

private:
    void measure(int axis);
    bool lacks(const Box& part, int axis) const;
    void shareOut(int axis);  // places the parts along the flow
    void joinLines();
    void settle(int axis);
    void breakLines(float room);
    void fit(int axis);
};
