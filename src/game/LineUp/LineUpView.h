#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "data/Kinds.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "ui/RowList.h"
#include "ui/Screen.h"

class PageView;

// A line-up to look at: heads along the top, one hero large with a swipe to the next, the slots for what he wears, and
// what he is worth. It shows the player's own and anybody else's; the rules say what may be done.
class LineUpView : public Widget, public Screen {
public:
    enum Page { Equipment, Spirits, Pet, Manuals };  // numbered as the server does

    // One of the places in the row of heads.
    struct Head {
        enum What { Hero, Free, Locked, Support, Closed } what;  // the last two stand behind the others
        int number;                                              // of the place, or of the supporter's, from 1
        int opensAt;                                             // the level, while it is locked
    };

    // Where a hero wears something.
    struct Slot {
        ITEM_TYPE kind;
        int number;
        std::optional<Worn> worn = {};  // nothing: it is empty
        int opensAt = 0;                // the level, while it is locked
        std::string note = {};          // why it does not count yet
    };

    struct Rules {
        std::function<const LineUp&()> lineUp;
        std::function<int()> level;              // of whom it belongs to: it opens the slots
        std::function<List<Head>()> heads = {};  // else there are only heroes
        // Whether something that nobody wears would do for him there; without it nothing is marked.
        std::function<bool(const LineUpHero&, ITEM_TYPE, int slot)> hasFree = {};
        std::function<const Owned*()> costume = {};           // of the first hero; without it there is no slot
        std::function<const Owned*(const Worn&)> known = {};  // the thing itself, where the line-up tells less of it
        bool guided = false;                                  // the guided start leads through it
        std::function<bool(Page)> mayTurn = {};               // to this page; it has said why not
        std::function<void(const LineUpHero&, const Slot&)> onSlot = {};
        std::function<void(const LineUpHero&, Page)> onFigure = {};
        std::function<void(const Head&)> onHead = {};  // where nobody is
        std::function<void()> onShadow = {};           // who is still to come: `showFree`
        std::function<void()> onPage = {};             // another page or another hero is shown
    };

    LineUpView(Size size, Rules rules, Page page = Equipment, int place = 1);
    ~LineUpView() override;

    void refresh();            // the line-up may be another one
    void show(int place);      // that hero
    void showFree(int place);  // nobody yet: there is his shadow
    void turnTo(Page page) { tabs().choose(page); }
    Maybe<const LineUpHero> hero() const;  // who is shown
    int place() const { return place_; }
    Page page() const { return page_; }

private:
    struct SlotView;
    void turn(Page page);
    void showGround();
    void showHeads();
    void showFigures();
    void showHero();
    void showPet(const LineUpHero& hero);
    void showSlots();
    void bindHead(Ui& row, const Head& head);
    List<Slot> slots() const;

    Rules rules_;
    Page page_;
    int place_, free_ = 0;  // the empty place that is shown
    int marked_ = 0;        // in the row of heads
    RowList<Head> heads_;
    List<std::unique_ptr<SlotView>> slots_;
    std::string figures_;  // that the pages show
};
