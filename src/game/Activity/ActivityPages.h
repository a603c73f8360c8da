#pragma once
#include <map>

#include "data/Activities.h"
#include "ui/Page.h"

// The pages of the hub of activities, by the numbers that the servers have for them. Whoever has one brings it:
//     activityPages().add(nbActivityShowType::Yueqian, {.fetch = {{request::monthSignIn}}, .build =
//     makePage<MonthSignIn>()});
// Name, picture and place of its tab stand in data_jingcaihuodong_jingcaihuodong.
class ActivityPages {
public:
    void add(nbActivityShowType which, PageEntry page) { pages_[which] = std::move(page); }
    const PageEntry* find(nbActivityShowType which) const {
        const auto found = pages_.find(which);
        return found == pages_.end() ? nullptr : &found->second;
    }

private:
    std::map<nbActivityShowType, PageEntry> pages_;
};

// The payback for all players of a server has another number each time; its page has this one.
inline constexpr nbActivityShowType paybackForAll{};

inline ActivityPages& activityPages() {
    return context().service<ActivityPages>();
}
