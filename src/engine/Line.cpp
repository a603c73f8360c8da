#include "engine/Line.h"

void Line::keep(Box box) {
    box_ = std::move(box);
    box_->outlive();
    lineUp();
}

void Line::onSize() {
    Picture::onSize();
    lineUp();
}

void Line::onChildSize() {
    for (Node* node = this; node; node = node->parent())
        if (auto* line = dynamic_cast<Line*>(node); line && line->box_) return line->lineUp();
}

void Line::lineUp() {
    const bool isAlive = box_ && box_->thing();  // the last look of a removed node may still be painted
    if (!isAlive || std::exchange(busy_, true)) return;
    box_->arrangeAgain();
    busy_ = false;
}
