#pragma once

#include "data/Owned.h"
#include "engine/List.h"
#include "ui/ChangeView.h"
#include "ui/LevelBar.h"

// A slot of a place in the line-up. Whatever is worn there gives more, the further it is tempered.
struct Tempered {
    Tempered() = default;
    explicit Tempered(const Value& record);

    ObjectId object;  // of the piece that is worn there now,
    int item = 0;     // and what it is
    int slot = 0, level = 0;
    double exp = 0;  // within the level

    bool isPieceKnown() const;  // false while the list of equipment that has the worn piece is missing
    bool isDone() const { return level >= most(); }
    static int most();

    // One try.
    long long stones() const;
    long long silver() const;
    double gain() const;
    double needed() const;  // for the next level

    // What brings the next level at once becomes more likely with each quarter of the way.
    int quarter() const;  // 1 to 4
    double luck() const;  // 0 to 1, and more

    Progress progress() const { return {level, exp, isDone() ? 0 : needed()}; }
    List<Change> changes(bool all) const;  // by the next level: what it tempers, or all four values
};
