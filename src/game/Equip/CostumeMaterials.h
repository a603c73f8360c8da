#pragma once
#include <functional>

#include "data/OwnedItem.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"

// What the player knows of his costumes besides those in player().costumes().
class CostumeMaterials {
public:
    static constexpr int tasselItemId = 4091;  // that costumes are strengthened with
    long long tasselCount() const { return tasselCount_; }
    void setTasselCount(const Json& count) { tasselCount_ = count.toLong(tasselCount_); }
    Request tasselRequest() const;  // how many there are

private:
    long long tasselCount_ = 0;
};

inline CostumeMaterials& costumeMaterials() {
    return context().model<CostumeMaterials>();
}

bool isPermanent(const OwnedItem& costume);  // others are only lent, and never get stronger
bool hasExpired(const OwnedItem& costume);   // it was lent, and cannot be worn any more
// Of one that is lent; `over` says what else ends with it.
void showRemainingTime(Node& label, const OwnedItem& costume, std::function<void()> expiredText);
List<PropertyChange> costumeProperties(const OwnedItem& costume);  // and what the next level would add

// The step from a costume's level to the next. Without a row there is none.
struct CostumeLevelUp {
    explicit CostumeLevelUp(const OwnedItem& costume);
    bool isMaxLevel = false;
    int minPlayerLevel = 0;
    List<ItemCost> costs;
};
