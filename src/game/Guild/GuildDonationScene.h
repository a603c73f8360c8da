#pragma once
#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "ui/RowList.h"

// Members donate to the guild once a day. This happens in the main hall, which can also be upgraded here.
class GuildDonationScene : public BaseGuildScene {
public:
    explicit GuildDonationScene(const Json& reply);

private:
    struct DonationLogEntry {
        std::string memberName;
        long long addedGuildFunds;
    };
    void loadAndShow(const Json& reply);
    void refresh();
    void confirmDonation(std::size_t tierIndex);

    bool hasDonatedToday_ = false;
    // Both count the donations of all members today.
    int todaysGuildDonations_ = 0, maxGuildDonationsPerDay_ = 0;
    List<DonationLogEntry> donationLog_;
    RowList<DonationLogEntry> donationLogRows_;
};
