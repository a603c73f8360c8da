/*
 * Swaps the pages of an area: fetchAndShowPage checks the feature and gets the replies, from the
 * servers or from `keptReplies_`, and buildAndShowPage puts the new page in place of the old one.
 * Replies are kept under the address of their PageEntry, so such an entry must stay where it is as
 * long as they are in use.
 */
#include "ui/Page.h"

#include <algorithm>

#include "data/NoticeNames.h"
#include "engine/Action.h"
#include "engine/PendingCalls.h"
#include "ui/Animations.h"
#include "ui/FeatureLock.h"
#include "ui/Prefetch.h"

namespace {

constexpr double appearSeconds = 0.15;
// The first page of a `PageArea` fades in from this opacity.
constexpr float firstOpacity = 30;

}  // namespace

Page::Page(Size size, const std::string& layout) : Widget(size), UiController(static_cast<Widget&>(*this)) {
    if (!layout.empty()) addLayout(layout, *this, size);
}

PageEntry nearestPageEntry(const List<PageEntry>& pages, const Json& pageNumber) {
    // With 3 pages, 0 gives the first and 7 the third. The list must not be empty.
    return pages[std::size_t(std::clamp(pageNumber.toInt(), 1, int(pages.size())) - 1)];
}

PageArea::PageArea(Size size) : Widget(size) {
    onNotice(NoticeKey::offersChanged, [this] { keptReplies_.clear(); });
}

bool PageArea::buildAndShowPage(const PageEntry::Builder& build, const List<Json>& replies) {
    std::unique_ptr<Page> page = build(size(), replies);
    // The old page is destroyed only after this, so a failed build leaves it in place.
    if (!page) return false;
    const bool wasEmpty = !page_;
    if (page_) page_->destroy();
    page_ = addChild(std::move(page));
    if (wasEmpty && isInActiveScene()) {
        runAction(*page_, fadeIn(appearSeconds, firstOpacity));
    }
    return true;
}

void PageArea::fetchAndShowPage(const PageEntry& entry, Handler onShown, Handler onFailure) {
    if (entry.requiredFeature && !checkAccess(*entry.requiredFeature)) {
        if (onFailure) onFailure();
        return;
    }
    // This comes after the check of the feature, so that a tap on a locked page does not stop the
    // one that is on its way.
    pageChange_.cancelAll();
    const auto showNewPage = [this, keptEntry = entry.keepsReplies ? &entry : nullptr, build = entry.build,
                              onShown = std::move(onShown)](const List<Json>& replies) {
        if (keptEntry) keptReplies_[keptEntry] = replies;
        if (buildAndShowPage(build, replies) && onShown) onShown();
    };
    // Showing the page at once could destroy the old one while a handler of its own still runs.
    // The replies are copied, because the map may be cleared before then.
    if (const auto keptReply = keptReplies_.find(&entry); keptReply != keptReplies_.end())
        return callAfterCurrentHandler(pageChange_,
                                       [showNewPage, replies = keptReply->second] { showNewPage(replies); });
    prefetchOrShowError(pageChange_, entry.requests, showNewPage,
                        [onFailure = std::move(onFailure)](const RequestError&) {
                            if (onFailure) onFailure();
                        });
}
