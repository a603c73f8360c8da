#include "ui/Page.h"

#include "ui/AskFirst.h"
#include "ui/Jumps.h"

Page::Page(Size size, const std::string& layout) : Widget(size), Screen(static_cast<Widget&>(*this)) {
    if (!layout.empty()) load(layout, *this, size);
}

void PageRoom::turnTo(const PageEntry& entry, Handler stands) {
    if (entry.rule && !mayOpen(*entry.rule)) return;
    change_.end();
    const auto turn = [this, key = entry.once ? &entry : nullptr, build = entry.build,
                       stands = std::move(stands)](const std::vector<Value>& replies) {
        if (key) known_[key] = replies;
        std::unique_ptr<Page> page = build(size(), replies);
        if (!page) return;
        if (page_) page_->remove();
        page_ = add(std::move(page));
        if (stands) stands();
    };
    if (const auto known = known_.find(&entry); known != known_.end()) return turn(std::vector(known->second));
    askFirst(change_, entry.fetch, turn);
}
