#pragma once
#include "ui/Popup.h"

class Navigator;

// The hall from where the guild's leaders call its boss, and where everybody reads how that stands today.
class BossHall : public Popup {
public:
    struct Options {
        Value reply;  // of union/bossHistory
    };
    explicit BossHall(const Options& options);

private:
    bool awake() const;
    void refresh();
    void call();
    void wake();
    void renew() override;

    Value told_;
};

// To the fight if there is one, else to the hall.
void visitBossHall(Scope& asking);

void addGuildBoss(Navigator& navigator);
