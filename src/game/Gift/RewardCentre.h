#pragma once
#include "game/Gift/Claim.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// What the server has laid aside for the player, and why.
struct SetAside {
    Value id;
    std::string title, message, time;
    std::vector<Reward> things;
};

// Everything that is set aside, to be taken one by one or all together.
class RewardCentre : public Popup {
public:
    struct Options {
        Value reply;
    };
    explicit RewardCentre(Options options);

    void renew() override;

protected:
    void onEnter() override;

private:
    void load(const Value& reply);
    void take(const Request& request, std::vector<Value::Entry> values, const std::vector<Reward>& things, int left);

    std::vector<SetAside> all_;
    std::vector<int> unknown_;  // kinds that no table knows
    GiftRoom room_;
    RowList<SetAside> list_;
};

void addRewardCentre(Navigator& navigator);
