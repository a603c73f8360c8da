#include "engine/LayoutBox.h"

#include <algorithm>

#include "engine/Picture.h"
#include "engine/Text.h"

namespace {

using Extent = LayoutBox::Extent;

float sizeAlong(Size size, int axis) {
    return axis == 0 ? size.width : size.height;
}

// Shrinks boxes that need more space than there is, and returns the free space afterwards. The longest boxes come
// first, so that a long name makes room for the number behind it.
float shrinkToFit(std::vector<Extent*> boxes, float freeSize) {
    std::ranges::sort(boxes, {}, &Extent::size);
    for (const Extent* box : boxes) freeSize += box->size;
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        Extent& box = *boxes[i];
        const float equalShare = freeSize / float(boxes.size() - i);
        box.size = std::clamp(equalShare, box.shrinkLimit, box.size);
        freeSize -= box.size;
    }
    return freeSize;
}

// Shares the free space out by weight and returns what is left. A box whose share would be smaller than the box keeps
// its size.
float growToFill(std::vector<Extent*> boxes, float freeSize) {
    float totalWeight = 0;
    for (const Extent* box : boxes) totalWeight += box->growWeight;
    for (const Extent* box : boxes) freeSize += box->size;
    const auto shareOf = [&](const Extent* box) { return freeSize * box->growWeight / totalWeight; };
    const auto isShareTooSmall = [&](const Extent* box) { return shareOf(box) < box->size; };
    while (true) {
        const auto tooSmall = std::ranges::find_if(boxes, isShareTooSmall);
        if (tooSmall == boxes.end()) break;
        freeSize -= (*tooSmall)->size;
        totalWeight -= (*tooSmall)->growWeight;
        boxes.erase(tooSmall);
    }
    for (Extent* box : boxes) box->size = shareOf(box);
    return boxes.empty() ? freeSize : 0;
}

}  // namespace

// Widths come first, since the height of a text depends on its width.
void LayoutBox::resizeNodesAndComputeOffsets(Size requestedSize, Size parentSize) {
    for (const int axis : {0, 1}) {
        measure(axis);
        Extent& extent = extents[axis];
        const float requested = sizeAlong(requestedSize, axis), available = sizeAlong(parentSize, axis);
        extent.ignoresContentSize = requested > 0 || extent.requestedSize || extent.growWeight > 0;
        extent.size = requested > 0           ? requested
                      : extent.requestedSize  ? extent.requestedSize->inPoints(available)
                      : extent.growWeight > 0 ? available
                                              : extent.preferredSize;
        extent.size = std::max(extent.size, extent.minSize);
        computeChildSizesAndOffsets(axis);
        resizeNodes(axis);
    }
}

void LayoutBox::rearrangeNodes() {
    for (const int axis : {0, 1}) {
        measure(axis);
        Extent& extent = extents[axis];
        extent.ignoresContentSize = extent.ignoresContentSize || extent.requestedSize;
        extent.size = std::max(extent.ignoresContentSize ? sizeAlong(node()->size(), axis) : extent.preferredSize,
                               extent.minSize);
        computeChildSizesAndOffsets(axis);
        resizeNodes(axis);
    }
    node()->setSize({extents[0].size, extents[1].size});
    for (Extent& extent : extents) extent.assignedSize = extent.size;
    placeChildNodes({});
}

void LayoutBox::prepareForRearranging() {
    collapsesHiddenChildren = true;
    if (const Node* const ownNode = node())
        for (const int axis : {0, 1}) extents[axis].assignedSize = sizeAlong(ownNode->size(), axis);
    for (LayoutBox& child : children) child.prepareForRearranging();
}

void LayoutBox::placeChildNodes(Point lowerLeft) {
    for (LayoutBox& child : children) {
        if (child.isCollapsed) continue;
        const Extent &x = child.extents[0], &y = child.extents[1];
        const Point childLowerLeft = lowerLeft + Point{x.offset, extents[1].size - y.offset - y.size};
        Node* const childNode = child.node();
        if (!childNode) {
            child.placeChildNodes(childLowerLeft);
            continue;
        }
        if (child.isGroup) {
            childNode->setSize({x.size, y.size});
            child.extents[0].assignedSize = x.size;
            child.extents[1].assignedSize = y.size;
        }
        const Point newPosition = childLowerLeft + Point{childNode->anchor().x * childNode->size().width,
                                                         childNode->anchor().y * childNode->size().height};
        childNode->setPosition(childNode->position() + newPosition - child.assignedPosition);
        child.assignedPosition = newPosition;
        child.placeChildNodes({});
    }
}

// A hidden, removed or empty child collapses. An empty text with a given width keeps its place in a row.
bool LayoutBox::isChildCollapsed(const LayoutBox& child, int axis) const {
    if (!collapsesHiddenChildren) return false;
    const Node* const childNode = child.node();
    if (childNode ? !childNode->isVisible() : child.nodeRefOnceParented.has_value()) return true;
    const auto hasOpenSize = [&](int openAxis) {
        return !child.extents[openAxis].requestedSize && child.extents[openAxis].ownGrowWeight == 0;
    };
    const auto* text = dynamic_cast<const Text*>(childNode);
    if (text && text->text().empty() && (!flowsAlong(0) || hasOpenSize(0))) return true;
    return child.extents[axis].preferredSize == 0 && child.extents[axis].growWeight == 0 && hasOpenSize(axis);
}

float LayoutBox::paddedContentSize(int axis, float Extent::*childSize) const {
    float sum = 0, largest = 0;
    int flowingCount = 0;
    for (const LayoutBox& child : children) {
        if (!child.isInFlow()) continue;
        ++flowingCount;
        sum += child.extents[axis].*childSize;
        largest = std::max(largest, child.extents[axis].*childSize);
    }
    const float contentSize = flowsAlong(axis) ? sum + gap * float(std::max(0, flowingCount - 1)) : largest;
    return extents[axis].paddingBefore + contentSize + extents[axis].paddingAfter;
}

void LayoutBox::measure(int axis) {
    Extent& extent = extents[axis];
    if (axis == 0) unwrapRows();
    const Node* const ownNode = node();
    const float currentSize = ownNode ? sizeAlong(ownNode->size(), axis) : 0;
    const bool wasResizedElsewhere = currentSize != extent.assignedSize;
    if (ownNode && wasResizedElsewhere) {
        extent.ownNodeSize = currentSize;
        if (isGroup && nodeRefOnceParented) extent.requestedSize = LayoutLength{currentSize};
    }
    extent.growWeight = extent.ownGrowWeight;
    for (LayoutBox& child : children) {
        child.measure(axis);
        child.isCollapsed = isChildCollapsed(child, axis) || (axis == 1 && child.isCollapsed);
        if (isGroup && !extent.requestedSize && extent.growWeight == 0 && child.isInFlow() &&
            child.extents[axis].growWeight > 0)
            extent.growWeight = 1;
    }
    extent.preferredSize = paddedContentSize(axis, &Extent::preferredSize);
    extent.shrinkLimit = paddedContentSize(axis, &Extent::shrinkLimit);
    if (ownNode && !isGroup) {
        extent.preferredSize = extent.shrinkLimit = extent.ownNodeSize;
        const auto* text = dynamic_cast<const Text*>(ownNode);
        if (text && axis == 0) {
            extent.preferredSize = text->unwrappedWidth();
            extent.shrinkLimit = std::min(extent.preferredSize, text->style().fontSize * 2);
        }
        if (extent.growWeight > 0) extent.shrinkLimit = 0;
    }
    if (extent.requestedSize && extent.requestedSize->parentShare == 0)
        extent.preferredSize = extent.shrinkLimit = extent.requestedSize->points;
    extent.preferredSize = std::max(extent.preferredSize, extent.minSize);
    extent.shrinkLimit = std::max(extent.shrinkLimit, extent.minSize);
}

void LayoutBox::computeChildSizesAndOffsets(int axis) {
    Extent& extent = extents[axis];
    const float availableSize = std::max(0.f, extent.size - extent.paddingBefore - extent.paddingAfter);
    const bool hasFixedSize = extent.ignoresContentSize || !isGroup;
    if (axis == 0 && wrapsChildren) wrapRows(availableSize);
    for (LayoutBox& child : children) {
        Extent& childExtent = child.extents[axis];
        childExtent.ignoresContentSize = childExtent.requestedSize || childExtent.growWeight > 0;
        if (child.hasFixedPosition()) {
            childExtent.size = childExtent.requestedSize    ? childExtent.requestedSize->inPoints(extent.size)
                               : childExtent.growWeight > 0 ? extent.size
                                                            : childExtent.preferredSize;
            // In layout files, y positions count from the bottom.
            const float anchorPosition =
                childExtent.anchorPosition.value_or(LayoutLength{0, 0.5f}).inPoints(extent.size);
            const Point childAnchor = child.anchor.value_or(Point{0.5f, 0.5f});
            childExtent.offset = axis == 0 ? anchorPosition - childAnchor.x * childExtent.size
                                           : extent.size - anchorPosition - (1 - childAnchor.y) * childExtent.size;
        } else if (!flowsAlong(axis)) {
            const bool fillsWidth = child.isGroup || (hasFixedSize && axis == 0 && dynamic_cast<Text*>(child.node()));
            childExtent.ignoresContentSize = childExtent.ignoresContentSize || (fillsWidth && hasFixedSize);
            childExtent.size =
                childExtent.requestedSize ? childExtent.requestedSize->inPoints(availableSize)
                : childExtent.growWeight > 0 || fillsWidth
                    ? availableSize
                    : std::min(childExtent.preferredSize, std::max(availableSize, childExtent.shrinkLimit));
            childExtent.offset =
                extent.paddingBefore +
                (availableSize - std::max(childExtent.size, childExtent.minSize)) * extent.childAlignmentShare;
        }
        childExtent.size = std::max(childExtent.size, childExtent.minSize);
    }
    if (flowsAlong(axis)) arrangeChildrenInFlow(axis);
    for (LayoutBox& child : children) child.computeChildSizesAndOffsets(axis);
}

void LayoutBox::arrangeChildrenInFlow(int axis) {
    const Extent& extent = extents[axis];
    const float availableSize = std::max(0.f, extent.size - extent.paddingBefore - extent.paddingAfter);
    std::vector<Extent*> all, growing, shrinking;
    for (LayoutBox& child : children) {
        if (!child.isInFlow()) continue;
        Extent& childExtent = child.extents[axis];
        all.push_back(&childExtent);
        if (childExtent.requestedSize) {
            childExtent.size = std::max(childExtent.minSize, childExtent.requestedSize->inPoints(availableSize));
        } else if (childExtent.growWeight > 0) {
            childExtent.size = childExtent.shrinkLimit;
            growing.push_back(&childExtent);
        } else {
            childExtent.size = childExtent.preferredSize;
            if (childExtent.shrinkLimit < childExtent.size) shrinking.push_back(&childExtent);
        }
    }
    if (all.empty()) return;
    float freeSize = availableSize - gap * float(all.size() - 1);
    for (const Extent* childExtent : all) freeSize -= childExtent->size;
    if (freeSize < 0) freeSize = shrinkToFit(shrinking, freeSize);
    freeSize = growToFill(growing, freeSize);

    const bool spreadsChildren = extent.hasSpaceBetween && all.size() > 1;
    float offset = extent.paddingBefore + (spreadsChildren ? 0 : freeSize * extent.childAlignmentShare);
    for (Extent* childExtent : all) {
        childExtent->offset = offset;
        offset += childExtent->size + gap + (spreadsChildren ? freeSize / float(all.size() - 1) : 0);
    }
}

// Turns a row into a column of rows.
void LayoutBox::wrapRows(float availableWidth) {
    std::vector<LayoutBox> rows, others;
    float width = 0;
    for (LayoutBox& child : children) {
        if (!child.isInFlow()) {
            others.push_back(std::move(child));
            continue;
        }
        width += gap + child.extents[0].preferredSize;
        if (rows.empty() || width > availableWidth) {
            LayoutBox& row = rows.emplace_back();
            row.flow = Flow::Row;
            row.isGroup = true;
            row.gap = gap;
            row.collapsesHiddenChildren = collapsesHiddenChildren;
            row.wasMadeByWrapping = true;
            row.extents[0].childAlignmentShare = extents[0].childAlignmentShare;
            row.extents[0].hasSpaceBetween = extents[0].hasSpaceBetween;
            width = child.extents[0].preferredSize;
        }
        rows.back().children.push_back(std::move(child));
    }
    children = std::move(rows);
    for (LayoutBox& child : others) children.push_back(std::move(child));
    flow = Flow::Column;
    wrapsChildren = false;
    for (LayoutBox& row : children) row.measure(0);
}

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
    if (!ownNode || isGroup) return;
    Extent& extent = extents[axis];
    const Size currentSize = ownNode->size();
    if (isCollapsed) {  // The node keeps its size for the time when it is shown again.
        extent.assignedSize = sizeAlong(currentSize, axis);
        return;
    }
    if (auto* text = dynamic_cast<Text*>(ownNode)) {
        TextStyle style = text->style();
        if (axis == 0)
            style.boxWidth = extent.ignoresContentSize || extent.size < extent.preferredSize ? extent.size : 0;
        if (axis == 1 && extent.ignoresContentSize) style.boxHeight = extent.size;
        if (style.boxWidth != text->style().boxWidth || style.boxHeight != text->style().boxHeight)
            text->setStyle(style);
    } else if (axis == 0) {
        const bool keepsAspectRatio = dynamic_cast<Picture*>(ownNode) && extent.requestedSize &&
                                      extent.requestedSize->parentShare == 0 && !extents[1].requestedSize;
        if (extent.size != currentSize.width)
            ownNode->setSize({extent.size, keepsAspectRatio && currentSize.width > 0
                                               ? currentSize.height * extent.size / currentSize.width
                                               : currentSize.height});
    } else if (extent.size != currentSize.height) {
        ownNode->setSize({currentSize.width, extent.size});
    }
    extent.assignedSize = sizeAlong(ownNode->size(), axis);
}
