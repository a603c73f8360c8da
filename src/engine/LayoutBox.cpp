/*
 * Computes the sizes and offsets of a tree of boxes and passes them on to the nodes. For each
 * axis, `measure` collects from the leaves upwards what the boxes need, `arrangeDescendants`
 * shares out the space from the top down, and `resizeNodes` applies the result to the nodes. The
 * width goes through all three steps before the height starts. `placeChildNodes` then turns
 * offsets into positions. Loading uses `resizeNodesAndComputeOffsets`, and later changes go
 * through `rearrangeNodes`, which compares node sizes with the last assigned ones to notice
 * changes made elsewhere.
 */
#include "engine/LayoutBox.h"

#include <algorithm>

#include "engine/Picture.h"
#include "engine/Text.h"

namespace {

using AxisLayout = LayoutBox::AxisLayout;

float sizeAlong(Size size, int axis) {
    return axis == 0 ? size.width : size.height;
}

// Shrinks boxes that need more space than there is, and returns the free space afterwards. The longest boxes come
// first, so that a long name makes room for the number behind it.
float shrinkToFit(std::vector<AxisLayout*> boxes, float freeSize) {
    // The shortest boxes get their share first, and what they don't need goes to the longer ones.
    // With sizes of 30 and 100 and a free size of -40, there are 90 points: the share of 45 leaves
    // the first at 30, and the second gets the remaining 60.
    std::ranges::sort(boxes, {}, &AxisLayout::size);
    for (const AxisLayout* box : boxes) freeSize += box->size;
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        AxisLayout& box = *boxes[i];
        const float equalShare = freeSize / float(boxes.size() - i);
        // The bounds must be in order, so callers pass only boxes whose fully shrunk size is below
        // their size. If these limits don't allow enough shrinking, the result stays negative.
        box.size = std::clamp(equalShare, box.fullyShrunkSize, box.size);
        freeSize -= box.size;
    }
    return freeSize;
}

// Shares the free space out by weight and returns what is left. A box whose share would be smaller than the box keeps
// its size.
float growToFill(std::vector<AxisLayout*> boxes, float freeSize) {
    float totalWeight = 0;
    for (const AxisLayout* box : boxes) totalWeight += box->growWeight;
    // The present sizes go back into the pool, so the weights divide the total and not just the
    // surplus.
    for (const AxisLayout* box : boxes) freeSize += box->size;
    const auto shareOf = [&](const AxisLayout* box) { return freeSize * box->growWeight / totalWeight; };
    const auto isShareTooSmall = [&](const AxisLayout* box) { return shareOf(box) < box->size; };
    // Each box taken out makes the shares of the others smaller, so the search starts again from
    // the front. With 60 points free, sizes of 120 and 0 and equal weights, the share is 90: the
    // first box keeps its 120 and the second gets 60.
    while (true) {
        const auto tooSmall = std::ranges::find_if(boxes, isShareTooSmall);
        if (tooSmall == boxes.end()) break;
        freeSize -= (*tooSmall)->size;
        totalWeight -= (*tooSmall)->growWeight;
        boxes.erase(tooSmall);
    }
    for (AxisLayout* box : boxes) box->size = shareOf(box);
    return boxes.empty() ? freeSize : 0;
}

}  // namespace

// Widths come first, since the height of a text depends on its width.
void LayoutBox::resizeNodesAndComputeOffsets(Size requestedSize, Size parentSize) {
    for (const int axis : {0, 1}) {
        measure(axis);
        AxisLayout& layout = axes[axis];
        const float requested = sizeAlong(requestedSize, axis), available = sizeAlong(parentSize, axis);
        // Remembers that the size does not come from the content. Texts use this to decide whether
        // they have a fixed width or height.
        layout.ignoresContentSize = requested > 0 || layout.requestedSize || layout.growWeight > 0;
        // A size from the caller goes first, then the one from the layout, then growing into the
        // parent, then the content. A requested 0 means that the caller leaves the side open.
        layout.size = requested > 0           ? requested
                      : layout.requestedSize  ? layout.requestedSize->inPoints(available)
                      : layout.growWeight > 0 ? available
                                              : layout.preferredSize;
        layout.size = std::max(layout.size, layout.minSize);
        arrangeDescendants(axis);
        resizeNodes(axis);
    }
}

void LayoutBox::rearrangeNodes() {
    for (const int axis : {0, 1}) {
        measure(axis);
        AxisLayout& layout = axes[axis];
        // Once set, this stays set: such a group keeps the current size of its node, while others
        // follow their content again.
        layout.ignoresContentSize = layout.ignoresContentSize || layout.requestedSize;
        layout.size = std::max(layout.ignoresContentSize ? sizeAlong(node()->size(), axis) : layout.preferredSize,
                               layout.minSize);
        arrangeDescendants(axis);
        resizeNodes(axis);
    }
    node()->setSize({axes[0].size, axes[1].size});
    // Without this record, the next `measure` would take the new size for a change made by other
    // code and fix it.
    for (AxisLayout& layout : axes) layout.assignedSize = layout.size;
    placeChildNodes({});
}

void LayoutBox::enableRearranging() {
    collapsesHiddenChildren = true;
    // The present sizes count as assigned, so that the first rearranging does not mistake them for
    // a change from elsewhere.
    if (const Node* const ownNode = node())
        for (const int axis : {0, 1}) axes[axis].assignedSize = sizeAlong(ownNode->size(), axis);
    for (LayoutBox& child : children) child.enableRearranging();
}

void LayoutBox::placeChildNodes(Point lowerLeft) {
    for (LayoutBox& child : children) {
        // A collapsed node stays where it was.
        if (child.isCollapsed) continue;
        const AxisLayout &x = child.axes[0], &y = child.axes[1];
        // Offsets count from the top, but positions count from the bottom: in a box 200 high, a
        // child with offset 20 and height 50 gets its lower edge at 130.
        const Point childLowerLeft = lowerLeft + Point{x.offset, axes[1].size - y.offset - y.size};
        Node* const childNode = child.node();
        if (!childNode) {
            // Without a node there is no new coordinate system, so the corner is passed down.
            child.placeChildNodes(childLowerLeft);
            continue;
        }
        if (child.isGroup) {
            childNode->setSize({x.size, y.size});
            child.axes[0].assignedSize = x.size;
            child.axes[1].assignedSize = y.size;
        }
        const Point newPosition = childLowerLeft + Point{childNode->anchor().x * childNode->size().width,
                                                         childNode->anchor().y * childNode->size().height};
        // Adds just the change since the last placement, which keeps what an animation has added.
        // A node assigned to 100 and now at 110 moves to 140 if its new place is 130.
        childNode->setPosition(childNode->position() + newPosition - child.assignedPosition);
        child.assignedPosition = newPosition;
        child.placeChildNodes({});
    }
}

// A hidden, removed or empty child collapses. An empty text with a given width keeps its place in a row.
bool LayoutBox::shouldCollapseChild(const LayoutBox& child, int axis) const {
    // While this is off, hidden nodes take up space like visible ones.
    if (!collapsesHiddenChildren) return false;
    const Node* const childNode = child.node();
    // A reference that was set but leads to no node means that the node was removed. A row that
    // had no node from the start is not affected.
    if (childNode ? !childNode->isVisible() : child.nodeRefOnceParented.has_value()) return true;
    const auto hasOpenSize = [&](int openAxis) {
        return !child.axes[openAxis].requestedSize && child.axes[openAxis].ownGrowWeight == 0;
    };
    const auto* text = dynamic_cast<const Text*>(childNode);
    if (text && text->text().empty() && (!flowsAlong(0) || hasOpenSize(0))) return true;
    // A child that needs nothing collapses, so that no gap is left for it. This reads the
    // preferred size, so `measure` must have run for the child first.
    return child.axes[axis].preferredSize == 0 && child.axes[axis].growWeight == 0 && hasOpenSize(axis);
}

float LayoutBox::paddedContentSize(int axis, float AxisLayout::*childSize) const {
    float sum = 0, largest = 0;
    int flowingCount = 0;
    for (const LayoutBox& child : children) {
        if (!child.isInFlow()) continue;
        ++flowingCount;
        sum += child.axes[axis].*childSize;
        largest = std::max(largest, child.axes[axis].*childSize);
    }
    // Gaps count between children only. Sizes of 50 and 30 with a gap of 12 and a padding of 10 on
    // each side need 112 along the flow, but 70 across it.
    const float contentSize = flowsAlong(axis) ? sum + gap * float(std::max(0, flowingCount - 1)) : largest;
    return axes[axis].paddingBefore + contentSize + axes[axis].paddingAfter;
}

void LayoutBox::measure(int axis) {
    AxisLayout& layout = axes[axis];
    // The rows depend on the width, so they are dissolved before a new width is computed.
    if (axis == 0) unwrapRows();
    const Node* const ownNode = node();
    const float currentSize = ownNode ? sizeAlong(ownNode->size(), axis) : 0;
    const bool wasResizedElsewhere = currentSize != layout.assignedSize;
    if (ownNode && wasResizedElsewhere) {
        layout.ownNodeSize = currentSize;
        // Once a group's node is in the tree, a size set by other code becomes its requested size,
        // so the content no longer determines it.
        if (isGroup && nodeRefOnceParented) layout.requestedSize = LayoutLength{currentSize};
    }
    // The weight may have come from a child the last time, so it is derived anew from the box's
    // own.
    layout.growWeight = layout.ownGrowWeight;
    for (LayoutBox& child : children) {
        child.measure(axis);
        // The height pass can collapse more children but does not bring back one that collapsed in
        // the width pass. The flag must be set before `isInFlow` is asked below.
        child.isCollapsed = shouldCollapseChild(child, axis) || (axis == 1 && child.isCollapsed);
        // A group without a size of its own grows if a child in its flow does; otherwise the child
        // would find no space to fill.
        if (isGroup && !layout.requestedSize && layout.growWeight == 0 && child.isInFlow() &&
            child.axes[axis].growWeight > 0)
            layout.growWeight = 1;
    }
    layout.preferredSize = paddedContentSize(axis, &AxisLayout::preferredSize);
    layout.fullyShrunkSize = paddedContentSize(axis, &AxisLayout::fullyShrunkSize);
    if (ownNode && !isGroup) {
        layout.preferredSize = layout.fullyShrunkSize = layout.ownNodeSize;
        const auto* text = dynamic_cast<const Text*>(ownNode);
        if (text && axis == 0) {
            layout.preferredSize = text->unwrappedWidth();
            layout.fullyShrunkSize = std::min(layout.preferredSize, text->style().fontSize * 2);
        }
        // A growing node can go down to nothing, so its own size does not hold space in
        // `growToFill`.
        if (layout.growWeight > 0) layout.fullyShrunkSize = 0;
    }
    // A share of the parent cannot be resolved yet, since sizes are collected from the leaves
    // upwards. Fixed points can.
    if (layout.requestedSize && layout.requestedSize->parentShare == 0)
        layout.preferredSize = layout.fullyShrunkSize = layout.requestedSize->points;
    layout.preferredSize = std::max(layout.preferredSize, layout.minSize);
    layout.fullyShrunkSize = std::max(layout.fullyShrunkSize, layout.minSize);
}

void LayoutBox::arrangeDescendants(int axis) {
    AxisLayout& layout = axes[axis];
    const float availableSize = std::max(0.f, layout.size - layout.paddingBefore - layout.paddingAfter);
    const bool hasFixedSize = layout.ignoresContentSize || !isGroup;
    // Must come before the loop, since it replaces the children and turns the flow into a column.
    if (axis == 0 && wrapsChildren) wrapRows(availableSize);
    for (LayoutBox& child : children) {
        AxisLayout& childLayout = child.axes[axis];
        childLayout.ignoresContentSize = childLayout.requestedSize || childLayout.growWeight > 0;
        if (child.hasFixedPosition()) {
            // Children with a fixed position refer to the whole box, padding included.
            childLayout.size = childLayout.requestedSize    ? childLayout.requestedSize->inPoints(layout.size)
                               : childLayout.growWeight > 0 ? layout.size
                                                            : childLayout.preferredSize;
            // In layout files, y positions count from the bottom.
            const float anchorPosition =
                childLayout.anchorPosition.value_or(LayoutLength{0, 0.5f}).inPoints(layout.size);
            const Point childAnchor = child.anchor.value_or(Point{0.5f, 0.5f});
            // In a box 200 high, y = 150 with a centered child 40 high gives 200 - 150 - 20 = 30
            // from the top.
            childLayout.offset = axis == 0 ? anchorPosition - childAnchor.x * childLayout.size
                                           : layout.size - anchorPosition - (1 - childAnchor.y) * childLayout.size;
        } else if (!flowsAlong(axis)) {
            // Groups take the whole space across the flow. A text does so only in the width and in
            // a parent of fixed size, where it can then wrap and align its lines.
            const bool fillsWidth = child.isGroup || (hasFixedSize && axis == 0 && dynamic_cast<Text*>(child.node()));
            childLayout.ignoresContentSize = childLayout.ignoresContentSize || (fillsWidth && hasFixedSize);
            childLayout.size =
                childLayout.requestedSize ? childLayout.requestedSize->inPoints(availableSize)
                : childLayout.growWeight > 0 || fillsWidth
                    ? availableSize
                    : std::min(childLayout.preferredSize, std::max(availableSize, childLayout.fullyShrunkSize));
            childLayout.offset =
                layout.paddingBefore +
                (availableSize - std::max(childLayout.size, childLayout.minSize)) * layout.childAlignmentShare;
        }
        childLayout.size = std::max(childLayout.size, childLayout.minSize);
    }
    // The children's sizes must be final before their descendants are arranged, as each level
    // divides the space of the one above.
    if (flowsAlong(axis)) arrangeChildrenInFlow(axis);
    for (LayoutBox& child : children) child.arrangeDescendants(axis);
}

void LayoutBox::arrangeChildrenInFlow(int axis) {
    const AxisLayout& layout = axes[axis];
    const float availableSize = std::max(0.f, layout.size - layout.paddingBefore - layout.paddingAfter);
    std::vector<AxisLayout*> all, growing, shrinking;
    for (LayoutBox& child : children) {
        if (!child.isInFlow()) continue;
        AxisLayout& childLayout = child.axes[axis];
        all.push_back(&childLayout);
        if (childLayout.requestedSize) {
            // A requested size joins neither list below, so it doesn't shrink when space is short.
            childLayout.size = std::max(childLayout.minSize, childLayout.requestedSize->inPoints(availableSize));
        } else if (childLayout.growWeight > 0) {
            // Starts from the least size, so that growing boxes don't force others to shrink;
            // `growToFill` adds the rest.
            childLayout.size = childLayout.fullyShrunkSize;
            growing.push_back(&childLayout);
        } else {
            childLayout.size = childLayout.preferredSize;
            if (childLayout.fullyShrunkSize < childLayout.size) shrinking.push_back(&childLayout);
        }
    }
    // The number of gaps is the number of children minus one, which must not go below zero.
    if (all.empty()) return;
    float freeSize = availableSize - gap * float(all.size() - 1);
    for (const AxisLayout* childLayout : all) freeSize -= childLayout->size;
    if (freeSize < 0) freeSize = shrinkToFit(shrinking, freeSize);
    freeSize = growToFill(growing, freeSize);

    const bool spreadsChildren = layout.hasSpaceBetween && all.size() > 1;
    // Without spreading, the free space goes before the first child by its share: with 100 points
    // free and a share of 0.5, the children start 50 later. With spreading, three children get 50
    // more between each pair.
    float offset = layout.paddingBefore + (spreadsChildren ? 0 : freeSize * layout.childAlignmentShare);
    for (AxisLayout* childLayout : all) {
        childLayout->offset = offset;
        offset += childLayout->size + gap + (spreadsChildren ? freeSize / float(all.size() - 1) : 0);
    }
}

// Turns a row into a column of rows.
void LayoutBox::wrapRows(float availableWidth) {
    std::vector<LayoutBox> rows, others;
    float width = 0;
    for (LayoutBox& child : children) {
        // Children outside the flow take no part in the rows and remain direct children of this
        // box.
        if (!child.isInFlow()) {
            others.push_back(std::move(child));
            continue;
        }
        width += gap + child.axes[0].preferredSize;
        // A child wider than the whole row still gets a row of its own. With 200 available, a gap
        // of 10 and children of 90, two fit into 190 and the third starts a new row.
        if (rows.empty() || width > availableWidth) {
            LayoutBox& row = rows.emplace_back();
            row.flow = Flow::Row;
            row.isGroup = true;
            row.gap = gap;
            row.collapsesHiddenChildren = collapsesHiddenChildren;
            row.wasMadeByWrapping = true;
            row.axes[0].childAlignmentShare = axes[0].childAlignmentShare;
            row.axes[0].hasSpaceBetween = axes[0].hasSpaceBetween;
            width = child.axes[0].preferredSize;
        }
        rows.back().children.push_back(std::move(child));
    }
    children = std::move(rows);
    for (LayoutBox& child : others) children.push_back(std::move(child));
    flow = Flow::Column;
    wrapsChildren = false;
    // The rows did not exist when the width was measured, so their needs are computed now, before
    // they are arranged.
    for (LayoutBox& row : children) row.measure(0);
}

// Takes the children back out of their rows, so that `arrangeDescendants` can wrap them again for
// another width.
void LayoutBox::unwrapRows() {
    if (children.empty() || !children.front().wasMadeByWrapping) return;
    std::vector<LayoutBox> all;
    for (LayoutBox& child : children)
        if (child.wasMadeByWrapping)
            for (LayoutBox& rowChild : child.children) all.push_back(std::move(rowChild));
        else
            all.push_back(std::move(child));
    children = std::move(all);
    flow = Flow::Row;
    wrapsChildren = true;
}

// Gives the nodes their sizes. A text finds its height this way once its width is known.
void LayoutBox::resizeNodes(int axis) {
    for (LayoutBox& child : children) child.resizeNodes(axis);
    Node* const ownNode = node();
    // The nodes of groups get their size in `placeChildNodes` or from the code that builds or
    // rearranges the tree.
    if (!ownNode || isGroup) return;
    AxisLayout& layout = axes[axis];
    const Size currentSize = ownNode->size();
    if (isCollapsed) {  // The node keeps its size for the time when it is shown again.
        layout.assignedSize = sizeAlong(currentSize, axis);
        return;
    }
    if (auto* text = dynamic_cast<Text*>(ownNode)) {
        TextStyle style = text->style();
        if (axis == 0)
            style.boxWidth = layout.ignoresContentSize || layout.size < layout.preferredSize ? layout.size : 0;
        if (axis == 1 && layout.ignoresContentSize) style.boxHeight = layout.size;
        if (style.boxWidth != text->style().boxWidth || style.boxHeight != text->style().boxHeight)
            text->setStyle(style);
    } else if (axis == 0) {
        // If the layout gives just the width in points, the height follows: a picture of 100 by 50
        // set to a width of 200 becomes 100 high.
        const bool keepsAspectRatio = dynamic_cast<Picture*>(ownNode) && layout.requestedSize &&
                                      layout.requestedSize->parentShare == 0 && !axes[1].requestedSize;
        if (layout.size != currentSize.width)
            ownNode->setSize({layout.size, keepsAspectRatio && currentSize.width > 0
                                               ? currentSize.height * layout.size / currentSize.width
                                               : currentSize.height});
    } else if (layout.size != currentSize.height) {
        ownNode->setSize({currentSize.width, layout.size});
    }
    // Records this axis alone. If a new width has changed the height as well, the height pass sees
    // a difference from its own record and takes the new height over.
    layout.assignedSize = sizeAlong(ownNode->size(), axis);
}
