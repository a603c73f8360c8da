#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/LayoutElement.h"
#include "engine/Node.h"

// What a layout arranges while it loads: a node, or only a group of others. Both axes follow the same rules, so most of
// it stands there twice, for x and for y, counted from the upper left corner.
//
// Along a row or column, a box takes what it needs, and those that grow share the rest; one with something in it that
// grows does so too. Across, groups are as wide as what is around them.
struct LayoutBox {
    enum class Flow { Stack, Row, Column };
    struct Extent {
        std::optional<LayoutLength> requestedSize;
        std::optional<LayoutLength> anchorPosition;  // of the anchor, by hand: such a box takes no room from the others
        float minSize = 0;                           // it never gets smaller
        float ownGrowWeight = 0;                     // its share of the room that the others leave,
        float growWeight = 0;                        // or that of what is in it
        float paddingBefore = 0, paddingAfter = 0;   // padding
        float alignment = 0.5f;                      // where the parts gather,
        bool hasSpaceBetween = false;                // or they stand apart as far as they can
        float preferredSize = 0, shrunkSize = 0;     // found out by measuring
        float offset = 0, size = 0;                  // within the box around it
        bool isSizeFixed = false;                    // the size does not come from the parts
        float nodeSize = 0, assignedSize = -1;       // the node's own size, and the one it got from here
    };

    Flow flow = Flow::Stack;
    Extent extents[2];
    float gap = 0;
    bool isGroup = false;                  // it is there for its parts, whether it has a node or not
    bool wrapsChildren = false;            // a row that goes on in the next line
    std::optional<Point> anchor;           // the middle, unless somebody says otherwise
    std::unique_ptr<Node> ownedNode;       // until its parent has it;
    std::optional<WeakRef<Node>> nodeRef;  // then it is known here
    Point assignedPosition;                // where it was put
    std::vector<LayoutBox> children;
    bool collapsesHiddenChildren = false;          // what is empty or hidden takes no room,
    bool isCollapsed = false;                      // as this one
    bool isWrappedRow = false;                     // made of some parts of a row that wraps
    const LayoutElement* sourceElement = nullptr;  // that a group was read from, until it is done

    // Gives all sizes and places. A size of 0 is the box's own to find, and may be a share of what is around it.
    void arrange(Size requestedSize, Size parentSize);
    void rearrange();
    void placeNodes(Point lowerLeft);  // brings the nodes there; what was moved meanwhile stays moved as far
    void prepareRearranging();         // the loading
    Node* node() const { return nodeRef ? nodeRef->get() : ownedNode.get(); }
    bool flowsAlong(int axis) const { return flow == (axis == 0 ? Flow::Row : Flow::Column); }
    bool hasFixedPosition() const { return extents[0].anchorPosition || extents[1].anchorPosition; }
    bool isInFlow() const { return !hasFixedPosition() && !isCollapsed; }
    float totalSize(int axis, float Extent::*childSize) const;  // padding, gaps, and this much for each part

private:
    void measure(int axis);
    bool isChildCollapsed(const LayoutBox& child, int axis) const;
    void distributeSpace(int axis);  // places the parts along the flow
    void unwrapRows();
    void sizeChildren(int axis);
    void wrapRows(float availableWidth);
    void resizeNodes(int axis);
};
