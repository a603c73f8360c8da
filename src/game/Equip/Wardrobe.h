#pragma once
#include <functional>

#include "data/Owned.h"
#include "engine/Context.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/ChangeView.h"
#include "ui/CostView.h"

// What the player knows of his costumes besides those in player().costumes().
class Wardrobe {
public:
    static constexpr int tassel = 4091;  // that costumes are strengthened with
    long long tassels() const { return tassels_; }
    void setTassels(const Value& count) { tassels_ = count.toLong(tassels_); }
    Question question() const;  // how many there are

private:
    long long tassels_ = 0;
};

inline Wardrobe& wardrobe() {
    return context().model<Wardrobe>();
}

bool lasts(const Owned& costume);   // others are only lent, and never get stronger
bool isOver(const Owned& costume);  // it was lent, and cannot be worn any more
// Of one that is lent; `over` says what else ends with it.
void showTimeLeft(Node& label, const Owned& costume, std::function<void()> over);
List<Change> givenBy(const Owned& costume);  // and what the next level would add

// The step from a costume's level to the next. Without a row there is none.
struct CostumeStep {
    explicit CostumeStep(const Owned& costume);
    bool last = false;
    int playerLevel = 0;
    List<Cost> costs;
};
