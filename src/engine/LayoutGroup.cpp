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
        if (auto* line = dynamic_cast<LayoutGroup*>(node); line && line->layoutBox_) return line->arrangeChildren();
}

void LayoutGroup::arrangeChildren() {
    const bool isAlive = layoutBox_ && layoutBox_->node();  // the last look of a removed node may still be painted
    if (!isAlive || std::exchange(isArranging_, true)) return;
    layoutBox_->rearrange();
    isArranging_ = false;
}
