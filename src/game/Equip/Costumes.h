#pragma once
#include <functional>

#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"

// Holds the number of tassels, the material with which costumes are strengthened. The costumes themselves are in
// `player().costumes()`.
class TasselStock {
public:
    static constexpr int tasselItemId = 4091;
    long long tasselCount() const { return tasselCount_; }
    // Keeps the old count if `count` is no number.
    void setTasselCount(const Json& count) { tasselCount_ = count.toLong(tasselCount_); }

private:
    long long tasselCount_ = 0;
};

inline TasselStock& tasselStock() {
    return context().model<TasselStock>();
}

// Costumes that expire cannot be strengthened.
bool isPermanent(const OwnedItem& costume);
bool hasExpired(const OwnedItem& costume);

// Shows a countdown if the costume expires, and nothing if it is permanent. `onExpired` is called when the countdown
// ends.
void showCostumeCountdown(Node& label, const OwnedItem& costume, std::function<void()> onExpired);

// Returns the value of each property now and at the next level.
List<PropertyChange> costumeNextLevelChanges(const OwnedItem& costume);

// The conditions for strengthening a costume by one level. The costs are silver first, then tassels.
struct CostumeLevelRequirements {
    explicit CostumeLevelRequirements(const OwnedItem& costume);
    bool isMaxLevel = false;
    int minPlayerLevel = 0;
    List<ItemCost> costs;
};
