#include "engine/SelfArrangingGroup.h"

void SelfArrangingGroup::setLayoutBox(LayoutBox box) {
    layoutBoxIfOutermost_ = std::move(box);
    layoutBoxIfOutermost_->prepareForRearranging();
    rearrangeAllIfOutermost();
}

void SelfArrangingGroup::onSizeChanged() {
    Picture::onSizeChanged();
    rearrangeAllIfOutermost();
}

void SelfArrangingGroup::onChildSizeOrVisibilityChanged() {
    for (Node* node = this; node; node = node->parent())
        if (auto* group = dynamic_cast<SelfArrangingGroup*>(node); group && group->layoutBoxIfOutermost_)
            return group->rearrangeAllIfOutermost();
}

void SelfArrangingGroup::rearrangeAllIfOutermost() {
    const bool isAlive = layoutBoxIfOutermost_ && layoutBoxIfOutermost_->node();
    if (!isAlive || std::exchange(isArranging_, true)) return;
    layoutBoxIfOutermost_->rearrangeNodes();
    isArranging_ = false;
}
