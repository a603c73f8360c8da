#pragma once
#include "engine/List.h"
#include "game/Guild/GuildScene.h"
#include "ui/RowList.h"

// The main hall: members give to the guild, once a day, and its leaders raise it.
class GuildHallScene : public GuildScene {
public:
    explicit GuildHallScene(const Json& reply);

private:
    struct Donation {
        std::string memberName;
        long long amount;
    };
    void load(const Json& reply);
    void refresh();
    void donate(std::size_t tierIndex);

    bool hasDonatedToday_ = false;
    int donationCount_ = 0, maxDonations_ = 0;  // of all members today
    List<Donation> donations_;
    RowList<Donation> rows_;
};
