#pragma once
#include "data/Owned.h"
#include "ui/LevelBar.h"

// How books and spirits gain levels: a table says what each one takes, by quality.
//     inline constexpr LevelCurve curve{"data_soul_soul", "arr_exp", "arr_sumexp", 5};
struct LevelCurve {
    const char *name, *step, *sum;  // and its columns: to the next level, and from the first one on
    int limit;                      // the row of the table of limits

    int highest() const;
    Progress progressOf(const Owned& thing, long long gained = 0) const;  // once it has gained so much more
    long long gatheredBy(const Owned& thing) const;                       // through all its levels
    long long wantedBy(const Owned& thing) const;                         // until it is at the highest one

private:
    long long at(const char* column, const Owned& thing, int level) const;
};
