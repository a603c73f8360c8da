/*
 * Rearranges a stored layout box; a group without one hands child changes to the nearest ancestor
 * group that has one.
 */
#include "engine/LayoutGroup.h"

void LayoutGroup::setLayoutBox(LayoutBox box) {
    layoutBox_ = std::move(box);
    layoutBox_->prepareRearranging();
    arrangeChildren();
}

void LayoutGroup::onSizeChanged() {
    Picture::onSizeChanged();
    arrangeChildren();
}

void LayoutGroup::onChildLayoutChanged() {
    for (Node* node = this; node; node = node->parent())
        if (auto* group = dynamic_cast<LayoutGroup*>(node); group && group->layoutBox_) return group->arrangeChildren();
}

void LayoutGroup::arrangeChildren() {
    const bool isAlive = layoutBox_ && layoutBox_->node();
    // A call made while `rearrange` is running returns here instead of recursing.
    if (!isAlive || std::exchange(isArranging_, true)) return;
    layoutBox_->rearrange();
    isArranging_ = false;
}
