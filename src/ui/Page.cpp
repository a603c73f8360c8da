#include "ui/Page.h"

#include <algorithm>

#include "engine/Action.h"
#include "engine/Soon.h"
#include "ui/AskFirst.h"
#include "ui/Jumps.h"
#include "ui/Motions.h"

namespace {

constexpr double appearSeconds = 0.15;
constexpr float firstOpacity = 30;  // of a page that comes into an empty room

}  // namespace

Page::Page(Size size, const std::string& layout) : Widget(size), Screen(static_cast<Widget&>(*this)) {
    if (!layout.empty()) load(layout, *this, size);
}

PageEntry firstOf(const List<PageEntry>& pages, const Value& first) {
    return pages[std::size_t(std::clamp(first.toInt(), 1, int(pages.size())) - 1)];
}

PageRoom::PageRoom(Size size) : Widget(size) {
    on(offersChanged, [this] { known_.clear(); });
}

bool PageRoom::show(const PageEntry::Build& build, const List<Value>& replies) {
    std::unique_ptr<Page> page = build(size(), replies);
    if (!page) return false;
    const bool wasEmpty = !page_;
    if (page_) page_->remove();
    page_ = add(std::move(page));
    if (wasEmpty && entered()) {
        run(*page_, appear(appearSeconds, firstOpacity));
    }
    return true;
}

void PageRoom::turnTo(const PageEntry& entry, Handler stands, Handler refused) {
    if (entry.rule && !mayOpen(*entry.rule)) return;
    change_.end();
    const auto turn = [this, key = entry.once ? &entry : nullptr, build = entry.build,
                       stands = std::move(stands)](const List<Value>& replies) {
        if (key) known_[key] = replies;
        if (show(build, replies) && stands) stands();
    };
    if (const auto known = known_.find(&entry); known != known_.end())
        return soon(change_, [turn, replies = known->second] { turn(replies); });
    askFirst(change_, entry.fetch, turn, [refused = std::move(refused)](const Refusal&) {
        if (refused) refused();
    });
}
