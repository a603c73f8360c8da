#pragma once
#include "engine/List.h"
#include "game/Gift/Claim.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

class Navigator;

// What the server has laid aside for the player, and why.
struct SetAside {
    Value id;
    std::string title, message, time;
    List<Reward> things;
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
    void take(const Request& request, List<Value::Entry> values, const List<Reward>& things, int left);

    List<SetAside> all_;
    List<int> unknown_;  // kinds that no table knows
    FullBags fullBags_;
    RowList<SetAside> list_;
};

void addRewardCentre(Navigator& navigator);
