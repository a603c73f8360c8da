/*
 * Places pages in a row and scrolls by whole view widths. A new page or a new size refits the
 * content and jumps to the current page, while a finished drag goes through turnToPage. The page
 * index is clamped on every read, so it stays in range when the number of pages changes.
 */
#include "engine/PageView.h"

#include <algorithm>
#include <cmath>

#include "engine/LayoutElement.h"
#include "engine/Palette.h"
#include "engine/Text.h"

PageView::PageView(Size size) : Scroller(size, ScrollDirection::Horizontal) {
    setScrollbarEnabled(false);
}

void PageView::appendPage(std::unique_ptr<Node> page) {
    page->setSize(size());
    content().addChild(std::move(page));
    fitContentAndShowCurrentPage();
}

int PageView::pageIndex() const {
    return std::clamp(pageIndex_, 0, std::max(0, pageCount() - 1));
}

void PageView::setPageDotsVisible(bool visible) {
    if (!pageDots_)
        pageDots_ = &makeChild<Text>(
            "", TextStyle{
                    .fontSize = 16, .color = paletteColor("gold"), .shadowColor = {0, 0, 0, 150}, .letterSpacing = 6});
    pageDots_->setVisible(visible);
    updatePageDots();
}

void PageView::fitContentAndShowCurrentPage() {
    setContentSize({size().width * float(pageCount()), size().height});
    setOffset({size().width * float(pageIndex()), 0});
    updatePageDots();
}

void PageView::turnToPage(int newPageIndex, ScrollMotion motion) {
    const int previousPageIndex = pageIndex();
    pageIndex_ = std::clamp(newPageIndex, 0, std::max(0, pageCount() - 1));
    // The offset is set even if the index stays the same, so a short drag slides back to its page.
    setOffset({size().width * float(pageIndex()), 0}, motion);
    if (pageIndex() == previousPageIndex) return;
    updatePageDots();
    // The copy stays valid if the handler replaces onPageChange_ while it runs.
    if (const auto handler = onPageChange_) handler(pageIndex());
}

void PageView::updateVisibleContent() {
    const float width = std::max(1.f, size().width);
    float left = 0;
    for (const auto& page : content().children()) {
        page->setPosition({left + page->anchor().x * page->size().width, page->anchor().y * page->size().height});
        // With a width of 300 and an offset of 150, the pages at 0 and 300 show and the one at 600
        // is hidden.
        page->setVisible(std::abs(left - offset().x) < width);
        left += width;
    }
}

void PageView::onSizeChanged() {
    Scroller::onSizeChanged();
    fitContentAndShowCurrentPage();
}

void PageView::onDragEnded(Point dragDistance) {
    const float minDistance = size().width / 3;
    // Dragging to the left gives a negative distance and leads to the next page.
    const int step = dragDistance.x <= -minDistance ? 1 : dragDistance.x >= minDistance ? -1 : 0;
    turnToPage(pageIndex() + step);
}

void PageView::updatePageDots() {
    if (!pageDots_) return;
    std::string dots;
    for (int i = 0; i < pageCount(); ++i) dots += i == pageIndex() ? "●" : "○";
    pageDots_->setText(dots);
    pageDots_->setPosition({size().width / 2, 14});
}
