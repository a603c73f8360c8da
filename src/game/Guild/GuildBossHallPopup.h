#pragma once
#include "ui/Popup.h"

class Navigator;

// Shows today's state of the guild's boss. Leaders can wake it here.
class GuildBossHallPopup : public Popup {
public:
    // `hallStateReply` answers `request::guildBossHallState`.
    explicit GuildBossHallPopup(const Json& hallStateReply);

private:
    bool isBossAwake() const;
    void loadAndShow(const Json& hallStateReply);
    void refresh();
    void confirmWakeBoss();
    void wakeAndFightBoss();
    void refetch() override;

    Json hallState_;
};

// Opens the fight if the boss is awake, and otherwise its hall.
void openGuildBossFightOrHall(Scope& owner);

void registerGuildBoss(Navigator& navigator);
