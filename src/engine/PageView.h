#pragma once
#include <functional>
#include <vector>

#include "engine/Scroller.h"

class Text;

// Shows pages side by side, each as large as the view. A swipe of at least a third of the width turns one page.
class PageView : public Scroller {
public:
    explicit PageView(Size size = {});

    template <class T>
    T& addPage(std::unique_ptr<T> page) {
        T& added = *page;
        appendPage(std::move(page));
        return added;
    }
    int pageCount() const { return int(content().children().size()); }
    int pageIndex() const;
    void turnToPage(int newPageIndex, ScrollMotion motion = ScrollMotion::Animated);
    void onPageChange(std::function<void(int pageIndex)> handler) { onPageChange_ = std::move(handler); }

    void setPageDotsVisible(bool visible);  // One dot for each page at the lower edge.

    // Wheel and keys are left to the lists around and inside the view.
    bool handleWheel(float) override { return false; }
    bool handleKey(Key) override { return false; }

protected:
    void updateVisibleContent() override;
    void onSizeChanged() override;
    void onDragEnded(Point dragDistance) override;

private:
    void appendPage(std::unique_ptr<Node> page);
    void fitContentAndShowCurrentPage();
    void updatePageDots();

    std::function<void(int pageIndex)> onPageChange_;
    Text* pageDots_ = nullptr;
    int pageIndex_ = 0;
};
