#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "data/Features.h"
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
    using Build = std::function<std::unique_ptr<Page>(Size size, const List<Value>& replies)>;

    std::string title = {};     // on its tab
    List<Question> fetch = {};  // what must be asked before it can be built
    Build build;
    std::optional<OPENCHECK_TYPE> rule = {};  // it opens at a level
    bool once = false;                        // what was asked for holds until offers change
};

// Builds a P from the size, the reply if something was asked for, and whatever else it takes:
//     {"@Revenge", {}, makePage<TournamentRivals>(Tournament::Revenge)}
template <class P, class... A>
PageEntry::Build makePage(A... more) {
    return [=](Size size, const List<Value>& replies) -> std::unique_ptr<Page> {
        if constexpr (std::is_constructible_v<P, Size, const Value&, const A&...>)
            return std::make_unique<P>(size, replies.at(0), more...);
        else
            return std::make_unique<P>(size, more...);
    };
}

// The page that a screen begins with, by its number from 1: what it fetches may be fetched by the screen's entry, so
// that the player stays where he was if that is refused.
PageEntry firstOf(const List<PageEntry>& pages, const Value& first);

// Where they are shown, one at a time.
class PageRoom : public Widget {
public:
    explicit PageRoom(Size size);

    // The old page stays as it is until the new one is there, and for good if that is refused or does not come. Of
    // several that are asked for the newest counts.
    void turnTo(const PageEntry& entry, Handler stands = {}, Handler refused = {});
    bool show(const PageEntry::Build& build, const List<Value>& replies);  // at once
    Page* page() const { return page_.get(); }

private:
    Ref<Page> page_;
    std::map<const PageEntry*, List<Value>> known_;
    Scope change_;
};
