#pragma once
#include <array>

#include "data/Owned.h"
#include "engine/List.h"
#include "ui/Popup.h"

// The masters of a place in the line-up. Each looks at several things that are worn there, and gives more once all of
// them are good enough for the next level.
class MasterBox : public Popup {
public:
    struct Options {
        int place = 1;
    };
    explicit MasterBox(Options options);

private:
    struct Pupil : Thing {
        ObjectId object;
        int value = 0;
    };
    struct Master {
        int level = 0;
        List<Pupil> pupils;
    };

    void load(const Value& reply);
    void ask();
    bool turnTo(int page);
    void refresh();
    void improve(int index);
    void learned(int index);

    const int place_;
    std::array<Master, 3> masters_;
    bool known_ = false;
    int page_ = 1;
};

// What the line-up's buttons open for one of its heroes; if he may not yet, the player reads why.
void openMasters(int place, std::function<void()> closed = {});
void openTempering(int place, int slot = 1);
