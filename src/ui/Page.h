#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "data/Feature.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Screen.h"

// One of the pages that a screen shows in the same place: behind its tabs, or the activities. It lives from the moment
// it is turned to until another one stands in its place.
class Page : public Widget, public Screen {
public:
    explicit Page(Size size, const std::string& layout = {});
};

// How a page comes to be.
struct PageEntry {
    using Builder = std::function<std::unique_ptr<Page>(Size size, const List<Json>& replies)>;

    std::string title = {};       // on its tab
    List<Request> requests = {};  // what must be asked before it can be built
    Builder build;
    std::optional<Feature> requiredFeature = {};  // it opens at a level
    bool keepsReplies = false;                    // what was asked for holds until offers change
};

// Builds a P from the size, the reply if something was asked for, and whatever else it takes:
//     {"@Revenge", {}, pageBuilder<TournamentRivalsPage>(Tournament::Revenge)}
template <class P, class... A>
PageEntry::Builder pageBuilder(A... arguments) {
    return [=](Size size, const List<Json>& replies) -> std::unique_ptr<Page> {
        if constexpr (std::is_constructible_v<P, Size, const Json&, const A&...>)
            return std::make_unique<P>(size, replies.at(0), arguments...);
        else
            return std::make_unique<P>(size, arguments...);
    };
}

// The page that a screen begins with, by its number from 1: what it fetches may be fetched by the screen's entry, so
// that the player stays where he was if that is refused.
PageEntry initialPage(const List<PageEntry>& pages, const Json& pageNumber);

// Where they are shown, one at a time.
class PageContainer : public Widget {
public:
    explicit PageContainer(Size size);

    // The old page stays as it is until the new one is there, and for good if that is refused or does not come. Of
    // several that are asked for the newest counts.
    void openPage(const PageEntry& entry, Handler onShown = {}, Handler onFailure = {});
    bool showPage(const PageEntry::Builder& build, const List<Json>& replies);  // at once
    Page* page() const { return page_.get(); }

private:
    WeakRef<Page> page_;
    std::map<const PageEntry*, List<Json>> keptReplies_;
    Scope pageChange_;
};
