#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "data/Feature.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/UiController.h"

// One of several pages that a screen shows in the same area, for example behind its tabs. A page is destroyed when
// another one replaces it.
class Page : public Widget, public UiController {
public:
    explicit Page(Size size, const std::string& layout = {});
};

// Describes how a page is created.
struct PageEntry {
    using Builder = std::function<std::unique_ptr<Page>(Size size, const List<Json>& replies)>;

    std::string titleKey = {};
    // Their replies are passed to `build`.
    List<Request> requests = {};
    Builder build;
    // The page cannot be opened before this feature is unlocked.
    std::optional<Feature> requiredFeature = {};
    // The replies are reused until the notice `NoticeKey::offersChanged`.
    bool keepsReplies = false;
};

// Returns a function that makes a page of type P from its size, the reply if there is one, and the given arguments:
//     {"@kfs_wangjiehuigu", {}, pageBuilder<ChampionsPage>(true)}
template <class P, class... A>
PageEntry::Builder pageBuilder(A... arguments) {
    return [=](Size size, const List<Json>& replies) -> std::unique_ptr<Page> {
        if constexpr (std::is_constructible_v<P, Size, const Json&, const A&...>)
            return std::make_unique<P>(size, replies.at(0), arguments...);
        else
            return std::make_unique<P>(size, arguments...);
    };
}

// Returns the page with the given number, counted from 1, or else the first or last one. A screen's entry can send the
// page's requests in advance, so that the player stays on the old screen if they fail.
PageEntry nearestPageEntry(const List<PageEntry>& pages, const Json& pageNumber);

// Shows one page at a time.
class PageArea : public Widget {
public:
    explicit PageArea(Size size);

    // The old page stays until the new one is ready, also if its requests fail. If several pages are requested, the
    // last one is shown.
    void fetchAndShowPage(const PageEntry& entry, Handler onShown = {}, Handler onFailure = {});
    // Returns whether the page could be built.
    bool buildAndShowPage(const PageEntry::Builder& build, const List<Json>& replies);
    Page* page() const { return page_.get(); }

private:
    WeakRef<Page> page_;
    std::map<const PageEntry*, List<Json>> keptReplies_;
    Scope pageChange_;
};
