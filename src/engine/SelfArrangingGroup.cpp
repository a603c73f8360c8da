#include "engine/SelfArrangingGroup.h"

void SelfArrangingGroup::setLayoutBox(LayoutBox box) {
    layoutBox_ = std::move(box);
    layoutBox_->prepareRearranging();
    arrangeChildren();
}

void SelfArrangingGroup::onSizeChanged() {
    Picture::onSizeChanged();
    arrangeChildren();
}

void SelfArrangingGroup::onChildLayoutChanged() {
    for (Node* node = this; node; node = node->parent())
        if (auto* group = dynamic_cast<SelfArrangingGroup*>(node); group && group->layoutBox_)
            return group->arrangeChildren();
}

void SelfArrangingGroup::arrangeChildren() {
    const bool isAlive = layoutBox_ && layoutBox_->node();
    if (!isAlive || std::exchange(isArranging_, true)) return;
    layoutBox_->rearrangeNodes();
    isArranging_ = false;
}
