#include "engine/PageView.h"

#include <algorithm>
#include <cmath>

#include "engine/Element.h"
#include "engine/Text.h"

PageView::PageView(Size size) : Scroller(size, Scroll::Horizontal) {
    setMark(false);
}

void PageView::insert(std::unique_ptr<Node> page) {
    content().add(std::move(page));
    arrange();
}

int PageView::page() const {
    return std::clamp(page_, 0, std::max(0, pages() - 1));
}

void PageView::setDots(bool shown) {
    if (!dots_)
        dots_ =
            &make<Text>("", TextStyle{.size = 16, .color = palette("gold"), .shadow = {0, 0, 0, 150}, .spacing = 6});
    dots_->setVisible(shown);
    drawDots();
}

void PageView::arrange() {
    setContentSize({size().width * float(pages()), size().height});
    setOffset({size().width * float(page()), 0});
    drawDots();
}

void PageView::turnTo(int to, bool animated) {
    const int before = page();
    page_ = to;
    page_ = page();  // in range
    setOffset({size().width * float(page()), 0}, animated);
    if (page() == before) return;
    drawDots();
    if (const auto told = turned_) told(page());
}

void PageView::onOffset() {
    const float width = std::max(1.f, size().width);
    float left = 0;
    for (const auto& page : content().children()) {
        page->setPosition({left + page->anchor().x * page->size().width, page->anchor().y * page->size().height});
        page->setVisible(std::abs(left - offset().x) < width);
        left += width;
    }
}

void PageView::onSize() {
    Scroller::onSize();
    arrange();
}

void PageView::letGo(Point moved) {
    const float third = size().width / 3;
    turnTo(page() + (moved.x <= -third) - (moved.x >= third));
}

void PageView::drawDots() {
    if (!dots_) return;
    std::string dots;
    for (int i = 0; i < pages(); ++i) dots += i == page() ? "●" : "○";
    dots_->setText(dots);
    dots_->setPosition({size().width / 2, 14});
}
