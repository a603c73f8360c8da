#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "data/ItemKind.h"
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
    struct SlotHead {
        enum Kind { Hero, Empty, Locked, Support, ClosedSupport } kind;  // the last two stand behind the others
        int slotNumber;                                                  // of the place, or of the supporter's, from 1
        int openingLevel;                                                // the level, while it is locked
    };

    // Where a hero wears something.
    struct ItemSlot {
        ItemKind kind;
        int slotNumber;
        std::optional<WornItem> wornItem = {};  // nothing: it is empty
        int openingLevel = 0;                   // the level, while it is locked
        std::string inactiveReason = {};        // why it does not count yet
    };

    struct Options {
        std::function<const LineUp&()> lineUp;
        std::function<int()> ownerLevel;             // of whom it belongs to: it opens the slots
        std::function<List<SlotHead>()> heads = {};  // else there are only heroes
        // Whether something that nobody wears would do for him there; without it nothing is marked.
        std::function<bool(const LineUpHero&, ItemKind, int slot)> hasUnwornItemFor = {};
        std::function<const OwnedItem*()> costume = {};  // of the first hero; without it there is no slot
        std::function<const OwnedItem*(const WornItem&)> completeItem =
            {};                                    // the thing itself, where the line-up tells less of it
        bool isGuided = false;                     // the guided start leads through it
        std::function<bool(Page)> checkPage = {};  // to this page; it has said why not
        std::function<void(const LineUpHero&, const ItemSlot&)> onSlot = {};
        std::function<void(const LineUpHero&, Page)> onFigure = {};
        std::function<void(const SlotHead&)> onHead = {};  // where nobody is
        std::function<void()> onEmptyFigure = {};          // who is still to come: `showEmptySlot`
        std::function<void()> onShownChanged = {};         // another page or another hero is shown
    };

    LineUpView(Size size, Options options, Page page = Equipment, int lineUpSlot = 1);
    ~LineUpView() override;

    void refresh();                      // the line-up may be another one
    void showSlot(int lineUpSlot);       // that hero
    void showEmptySlot(int lineUpSlot);  // nobody yet: there is his shadow
    void openPage(Page page) { tabs().choose(page); }
    CheckedPointer<const LineUpHero> shownHero() const;  // who is shown
    int shownSlot() const { return shownSlot_; }
    Page shownPage() const { return shownPage_; }

private:
    struct SlotView;
    void showPage(Page page);
    void showBackground();
    void showHeads();
    void showFigures();
    void showHero();
    void showPet(const LineUpHero& hero);
    void showSlots();
    void fillHead(Ui& row, const SlotHead& head);
    List<ItemSlot> itemSlots() const;

    Options options_;
    Page shownPage_;
    int shownSlot_, shownEmptySlot_ = 0;  // the empty place that is shown
    int markedHeadIndex_ = 0;             // in the row of heads
    RowList<SlotHead> heads_;
    List<std::unique_ptr<SlotView>> slotViews_;
    std::string shownFigures_;  // that the pages show
};
