/*
 * Passes a change of size or visibility up to the nearest group that holds a layout tree, which
 * arranges all its boxes at once.
 */
#include "engine/SelfArrangingGroup.h"

void SelfArrangingGroup::setLayoutTree(LayoutBox rootBox) {
    layoutTreeIfOutermost_ = std::move(rootBox);
    layoutTreeIfOutermost_->enableRearranging();
    rearrangeAllIfOutermost();
}

void SelfArrangingGroup::onSizeChanged() {
    Picture::onSizeChanged();
    rearrangeAllIfOutermost();
}

void SelfArrangingGroup::onChildSizeOrVisibilityChanged() {
    for (Node* node = this; node; node = node->parent())
        if (auto* group = dynamic_cast<SelfArrangingGroup*>(node); group && group->layoutTreeIfOutermost_)
            return group->rearrangeAllIfOutermost();
}

void SelfArrangingGroup::rearrangeAllIfOutermost() {
    const bool isAlive = layoutTreeIfOutermost_ && layoutTreeIfOutermost_->node();
    // Arranging may resize nodes and so lead back here; the flag ends such nested calls at once.
    if (!isAlive || std::exchange(isArranging_, true)) return;
    layoutTreeIfOutermost_->rearrangeNodes();
    isArranging_ = false;
}
