#pragma once
#include <map>

#include "data/Activities.h"
#include "ui/Page.h"

// Registers a page of the activity hub under the number that the servers use for the activity. A constant beside the
// page's class is enough:
//     const HubPageRegistrar monthSignIn{HubPageId::MonthSignIn, {.build = pageBuilder<MonthSignInPage>()}};
// The name, icon, order and opening days of its tab are in the table `data_jingcaihuodong_jingcaihuodong`.
struct HubPageRegistrar {
    using ById = std::map<HubPageId, PageEntry>;

    HubPageRegistrar(HubPageId id, PageEntry page) { registeredPages()[id] = std::move(page); }
    static ById& registeredPages() {
        static ById pages;
        return pages;
    }
};

// The pages that the hub can show: at first all registered ones. Tests replace some of them.
class HubPages {
public:
    void addOrReplace(HubPageId id, PageEntry page) { pages_[id] = std::move(page); }
    const PageEntry* findRegistered(HubPageId id) const {
        const auto found = pages_.find(id);
        return found == pages_.end() ? nullptr : &found->second;
    }

private:
    HubPageRegistrar::ById pages_ = HubPageRegistrar::registeredPages();
};

// The servers give each payback for all players a new number, so its page is registered under 0.
inline constexpr HubPageId paybackPageId{};

inline HubPages& hubPages() {
    return context().service<HubPages>();
}
