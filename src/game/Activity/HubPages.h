#pragma once
#include <map>

#include "data/Activities.h"
#include "ui/Page.h"

// A page of the hub of activities, by the number that the servers have for it. It is told beside its class, and stands
// in the hub from then on:
//     const HubPageRegistration monthSignIn{HubPageId::MonthSignIn, {.build = pageBuilder<MonthSignIn>()}};
// Name, picture, place and days of its tab stand in data_jingcaihuodong_jingcaihuodong.
struct HubPageRegistration {
    using ById = std::map<HubPageId, PageEntry>;

    HubPageRegistration(HubPageId id, PageEntry page) { registered()[id] = std::move(page); }
    static ById& registered() {
        static ById pages;
        return pages;
    }
};

// All of them. Tests put others in their place.
class HubPages {
public:
    void add(HubPageId id, PageEntry page) { pages_[id] = std::move(page); }
    const PageEntry* find(HubPageId id) const {
        const auto found = pages_.find(id);
        return found == pages_.end() ? nullptr : &found->second;
    }

private:
    HubPageRegistration::ById pages_ = HubPageRegistration::registered();
};

// The payback for all players of a server has another number each time; its page has this one.
inline constexpr HubPageId paybackForEverybody{};

inline HubPages& hubPages() {
    return context().service<HubPages>();
}
