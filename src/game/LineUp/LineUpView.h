#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "data/ItemKind.h"
#include "engine/List.h"
#include "game/Player/LineUp.h"
#include "ui/RowList.h"
#include "ui/UiController.h"

class PageView;

// Displays a line-up: a row of heads, one large hero, the slots with worn items, and the hero's values. It is used for
// the player's own line-up and for those of others; the options decide what can be done.
class LineUpView : public Widget, public UiController {
public:
    // Requests use these numbers.
    enum Page { Equipment, Spirits, Pet, Manuals };

    // An entry in the row of heads.
    struct HeadListEntry {
        enum Kind { Hero, Empty, LockedByLevel, OpenSupportSlot, BuyableSupportSlot } kind;
        // Support slots are counted on their own, from 1.
        int lineUpOrSupportSlotNumber;
        int unlockLevel;
    };

    // A slot for an item that a hero wears.
    struct ItemSlot {
        ItemKind kind;
        int slotNumberOnHero;
        std::optional<WornItem> wornItem = {};
        int unlockLevelIfLocked = 0;  // This is 0 unless the slot is locked.
        // Explains why the worn item has no effect; empty if it has one.
        std::string inactiveReason = {};
    };

    struct Options {
        std::function<const LineUp&()> lineUp;
        // The owner's level unlocks the slots.
        std::function<int()> ownerLevel;
        // Without this function, only heroes are listed.
        std::function<List<HeadListEntry>()> heads = {};
        // Returns whether an unworn item would fit into the slot. Without this function, no slot is marked.
        std::function<bool(const LineUpHero&, ItemKind, int slot)> hasUnwornItemFor = {};
        // Returns the costume of the first hero. Without this function, there is no slot for it.
        std::function<const OwnedItem*()> firstHeroCostume = {};
        // Returns the player's own copy of a worn item, because the line-up may leave out details.
        std::function<const OwnedItem*(const WornItem&)> findOwnedItem = {};
        // The new-player guide points at parts of the view.
        bool hasGuideTargets = false;
        // Returns whether the page may be opened, and tells the player if not.
        std::function<bool(Page)> checkPage = {};
        std::function<void(const LineUpHero&, const ItemSlot&)> onSlotTap = {};
        std::function<void(const LineUpHero&, Page)> onFigureTap = {};
        // This is called for heads without a hero.
        std::function<void(const HeadListEntry&)> onEmptyHeadTap = {};
        // This is called for the silhouette that `showEmptySlot` shows.
        std::function<void()> onEmptyFigureTap = {};
        // This is called after another page or hero is shown.
        std::function<void()> onHeroOrPageRedrawn = {};
    };

    LineUpView(Size size, Options options, Page page = Equipment, int lineUpSlotNumber = 1);
    ~LineUpView() override;

    void refresh();
    void showHeroInSlot(int lineUpSlotNumber);
    // Shows the silhouette of a slot without a hero.
    void showEmptySlot(int lineUpSlotNumber);
    void openPage(Page page) { tabs().triggerTap(page); }
    // Returns null while an empty slot is shown.
    CheckedPointer<const LineUpHero> shownHero() const;
    int lastShownHeroSlotNumber() const { return lastShownHeroSlotNumber_; }
    Page shownPage() const { return shownPage_; }

private:
    struct SlotView;
    void showPage(Page page);
    void showBackground();
    void showHeads();
    void showHeroOrPetFigures();
    void showHeroDetailsAndItems();
    void showPetFateOrMissingPetHint(const LineUpHero& hero);
    void showItemSlots();
    void fillHead(Ui& row, const HeadListEntry& head);
    List<ItemSlot> shownItemSlots() const;

    Options options_;
    Page shownPage_;
    // The number of the empty slot is 0 while a hero is shown.
    int lastShownHeroSlotNumber_, shownEmptySlotNumber_ = 0;
    int selectedHeadSlotNumber_ = 0;
    RowList<HeadListEntry> heads_;
    List<std::unique_ptr<SlotView>> slotViews_;
    // These are the picture names of all pages, which are only rebuilt after a change.
    std::string shownPictureNames_;
};
