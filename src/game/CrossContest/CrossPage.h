#pragma once
#include "ui/Screen.h"

// A page of the contest's screen. It stays while others are shown, and asks anew whenever it is shown again.
class CrossPage : public Widget, public Screen {
public:
    CrossPage(Size size, const std::string& layout) : Widget(size), Screen(static_cast<Widget&>(*this)) {
        if (!layout.empty()) load(layout, *this, size);
    }
    virtual void refresh() = 0;
    bool misses() const { return misses_; }  // what it shows: the answer got lost

protected:
    // What the page shows. Once the player has read that it got lost, further tries go on in the background.
    void fetch(const Request& request, std::vector<Value::Entry> values, std::function<void(const Value&)> show) {
        const auto failed = [this](const Refusal& refusal) { misses_ = refusal.why != Refusal::Refused; };
        send(request, std::move(values),
             {.then = std::move(show), .failed = failed, .quiet = std::exchange(misses_, false)});
    }

private:
    bool misses_ = false;
};
