#include "engine/PageView.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/Element.h"
#include "engine/Text.h"

PageView::PageView(Size size) : Scroller(size, Scroll::Horizontal) {
    setMark(false);
}

void PageView::insert(std::unique_ptr<Node> page) {
    content().add(std::move(page));
    arrange();
}

int PageView::place() const {
    return endless() ? place_ : std::clamp(place_, 0, std::max(0, pages() - 1));
}

int PageView::page() const {
    const int count = std::max(1, pages());
    return (place() % count + count) % count;
}

void PageView::turnTo(int page, bool animated) {
    turn(place() + page - this->page(), animated);
}

void PageView::setDots(bool shown) {
    if (!dots_)
        dots_ =
            &make<Text>("", TextStyle{.size = 16, .color = palette("gold"), .shadow = {0, 0, 0, 150}, .spacing = 6});
    dots_->setVisible(shown);
    drawDots();
}

void PageView::setEndless(bool endless) {
    endless_ = endless;
    arrange();
}

void PageView::arrange() {
    setContentSize({size().width * float(pages()), size().height});
    constexpr float far = std::numeric_limits<float>::infinity();
    x_.least = endless_ && pages() > 1 ? -far : 0;
    if (endless()) x_.most = far;
    setOffset({size().width * float(place()), 0});
    drawDots();
}

void PageView::turn(int to, bool animated) {
    const int before = page();
    place_ = to;
    place_ = place();  // in range
    setOffset({size().width * float(place()), 0}, animated);
    if (page() == before) return;
    drawDots();
    if (const auto told = turned_) told(page());
}

// Without an end, each page stands where it is nearest to the view.
void PageView::onOffset() {
    const float width = std::max(1.f, size().width), count = float(pages());
    float next = 0;
    for (const auto& page : content().children()) {
        const float at = endless() ? next + count * std::round((offset().x / width - next) / count) : next;
        page->setPosition({at * width + page->anchor().x * page->size().width, page->anchor().y * page->size().height});
        page->setVisible(std::abs(at * width - offset().x) < width);
        ++next;
    }
}

void PageView::onSize() {
    Scroller::onSize();
    arrange();
}

void PageView::letGo(Point moved) {
    const float third = size().width / 3;
    turn(place() + (moved.x <= -third) - (moved.x >= third), true);
}

void PageView::drawDots() {
    if (!dots_) return;
    std::string dots;
    for (int i = 0; i < pages(); ++i) dots += i == page() ? "●" : "○";
    dots_->setText(dots);
    dots_->setPosition({size().width / 2, 14});
}
