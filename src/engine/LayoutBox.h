#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/LayoutElement.h"
#include "engine/Node.h"

// What a layout arranges while it loads: a node, or a group of other boxes. Both axes follow the same rules, so most
// values exist for x (index 0) and y (index 1). Offsets count from the upper left corner.
//
// Along a row or column, each box takes its preferred size, and boxes with a grow weight share the remaining space. A
// group with such a box in it grows, too. Across the row or column, groups are as wide as their parent.
struct LayoutBox {
    enum class Flow { Stack, Row, Column };
    struct AxisLayout {
        std::optional<LayoutLength> requestedSize;
        std::optional<LayoutLength> anchorPosition;  // A box with a fixed position takes no space from its siblings.
        float minSize = 0;
        float ownGrowWeight = 0;
        float growWeight = 0;  // This is the own weight, or 1 if only a child has one.
        float paddingBefore = 0, paddingAfter = 0;
        float childAlignmentShare = 0.5f;  // The children gather at this share of the free space.
        bool hasSpaceBetween = false;      // The free space goes between the children instead.
        float preferredSize = 0, fullyShrunkSize = 0;
        float offset = 0, size = 0;
        bool ignoresContentSize = false;  // The size was requested or comes from the parent.
        float ownNodeSize = 0;            // This is the size that the node has by itself.
        float assignedSize = -1;          // The node got this size from the layout; another one comes from elsewhere.
    };

    Flow flow = Flow::Stack;
    AxisLayout axes[2];
    float gap = 0;
    bool isGroup = false;  // A group exists for its children; it may have a node as well.
    bool wrapsChildren = false;
    std::optional<Point> anchor;  // The default is the middle.
    // The box owns its node until the node gets a parent. From then on, it has a reference instead.
    std::unique_ptr<Node> ownedNode;
    std::optional<WeakRef<Node>> nodeRefOnceParented;
    Point assignedPosition;
    std::vector<LayoutBox> children;
    bool collapsesHiddenChildren = false;  // Empty and hidden children then take no space.
    bool isCollapsed = false;
    bool wasMadeByWrapping = false;                      // `wrapRows` made this row from some of the parent's children.
    const LayoutElement* elementWhileLoading = nullptr;  // This is valid only while the layout loads.

    // Determines all sizes and offsets. Where the requested size is 0, the box chooses its own size, which can be a
    // share of the parent's.
    void resizeNodesAndComputeOffsets(Size requestedSize, Size parentSize);
    // Repeats the arrangement with the sizes that the nodes have now, and moves the nodes.
    void rearrangeNodes();
    // Moves the nodes of the children. A node that was moved by other code keeps its distance from the assigned
    // position.
    void placeChildNodes(Point lowerLeft);
    // Must be called once the layout is loaded, if `rearrangeNodes` is to be used later.
    void enableRearranging();
    Node* node() const { return nodeRefOnceParented ? nodeRefOnceParented->get() : ownedNode.get(); }
    bool flowsAlong(int axis) const { return flow == (axis == 0 ? Flow::Row : Flow::Column); }
    bool hasFixedPosition() const { return axes[0].anchorPosition || axes[1].anchorPosition; }
    bool isInFlow() const { return !hasFixedPosition() && !isCollapsed; }
    // Adds up the padding, the gaps and one value of each child.
    float paddedContentSize(int axis, float AxisLayout::*childSize) const;

private:
    void measure(int axis);
    bool shouldCollapseChild(const LayoutBox& child, int axis) const;
    void arrangeChildrenInFlow(int axis);
    void wrapRows(float availableWidth);
    void unwrapRows();
    void arrangeDescendants(int axis);
    void resizeNodes(int axis);
};
