#pragma once
#include <limits>

#include "engine/List.h"
#include "game/Player/Sale.h"
#include "ui/Popup.h"
#include "ui/RowList.h"

// Several of one's own things out of a list, in the order in which they are picked: what is fed, smelted or given away.
// However it is closed, the choice stands, unless only a confirmed one counts.
class PickBox : public Popup {
public:
    struct Options {
        std::string title;
        List<Ware> things;      // the price is what one of them counts for
        List<ObjectId> chosen;  // by object
        std::size_t most = 5;
        std::string full;                                          // said to those who want more
        long long enough = std::numeric_limits<long long>::max();  // once they come to this, nothing is added
        std::string satisfied = {};                                // said then
        bool onlyConfirmed = false;
        std::string counted = {};  // before how many are chosen, and the experience that they give

        // Where they are for something else.
        std::function<void(Ui& row, const Ware& thing)> bind = bindFood;     // public/pick_row
        std::function<std::string(int count, long long worth)> summed = {};  // what they come to

        std::function<void(const List<ObjectId>& chosen)> done;
    };
    explicit PickBox(Options options);

protected:
    void back() override;

private:
    void choose(const Ware& thing);
    void answer();
    long long worth() const;
    void refresh();

    Options options_;
    RowList<Ware> list_;
};
