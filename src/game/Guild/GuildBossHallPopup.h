#pragma once
#include "ui/Popup.h"

class Navigator;

// The hall from where the guild's leaders call its boss, and where everybody reads how that stands today.
class GuildBossHallPopup : public Popup {
public:
    struct Options {
        Json reply;  // of union/bossHistory
    };
    explicit GuildBossHallPopup(const Options& options);

private:
    bool isBossAwake() const;
    void refresh();
    void confirmWakeBoss();
    void wakeBoss();
    void refetch() override;

    Json reply_;
};

// To the fight if there is one, else to the hall.
void openGuildBoss(Scope& owner);

void registerGuildBoss(Navigator& navigator);
