#pragma once
#include <functional>
#include <vector>

#include "engine/Scroller.h"

class Text;

// Pages side by side, each as large as the view. A swipe over a third of the width turns to the next one, never
// further.
class PageView : public Scroller {
public:
    explicit PageView(Size size = {});

    template <class T>
    T& addPage(std::unique_ptr<T> page) {
        T& added = *page;
        insert(std::move(page));
        return added;
    }
    int pages() const { return int(content().children().size()); }
    int page() const;
    void turnTo(int to, bool animated = true);
    void onTurn(std::function<void(int page)> what) { turned_ = std::move(what); }

    void setDots(bool shown);  // one for each page, at the lower edge

    bool wheel(float) override { return false; }  // it is for the lists around and inside
    bool key(Key) override { return false; }

protected:
    void onOffset() override;
    void onSize() override;
    void letGo(Point moved) override;

private:
    void insert(std::unique_ptr<Node> page);
    void arrange();
    void drawDots();

    std::function<void(int page)> turned_;
    Text* dots_ = nullptr;
    int page_ = 0;
};
