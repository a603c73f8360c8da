#pragma once
#include "engine/List.h"
#include "game/Guild/BaseGuildScene.h"
#include "ui/RowList.h"

// Shows the main hall, where members donate to the guild once a day.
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
