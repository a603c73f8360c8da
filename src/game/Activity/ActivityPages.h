#pragma once
#include <map>

#include "data/Activities.h"
#include "ui/Page.h"

// A page of the hub of activities, by the number that the servers have for it. It is told beside its class, and stands
// in the hub from then on:
//     const ActivityPage monthSignIn{nbActivityShowType::Yueqian, {.build = makePage<MonthSignIn>()}};
// Name, picture, place and days of its tab stand in data_jingcaihuodong_jingcaihuodong.
struct ActivityPage {
    using All = std::map<nbActivityShowType, PageEntry>;

    ActivityPage(nbActivityShowType which, PageEntry page) { all()[which] = std::move(page); }
    static All& all() {
        static All pages;
        return pages;
    }
};

// All of them. Tests put others in their place.
class ActivityPages {
public:
    void add(nbActivityShowType which, PageEntry page) { pages_[which] = std::move(page); }
    const PageEntry* find(nbActivityShowType which) const {
        const auto found = pages_.find(which);
        return found == pages_.end() ? nullptr : &found->second;
    }

private:
    ActivityPage::All pages_ = ActivityPage::all();
};

// The payback for all players of a server has another number each time; its page has this one.
inline constexpr nbActivityShowType paybackForAll{};

inline ActivityPages& activityPages() {
    return context().service<ActivityPages>();
}
