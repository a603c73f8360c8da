#pragma once
#include <optional>

#include "engine/List.h"
#include "game/Gift/ClaimGift.h"
#include "game/Gift/GiftClaimSeries.h"
#include "ui/RowList.h"

// A reward for something that the player has reached.
struct Gift {
    enum State { NotReached, Claimable, Claimed } state = NotReached;
    int giftId = 0;
    // What the gift is for.
    std::string title;
    std::string note = {};
    // A gift without a goal shows no progress.
    long long progress = 0, goal = 0;
    List<ItemStack> items = {};
    // A button that leads to what the player still has to do.
    struct LinkButton {
        const char* titleKey;
        std::function<void()> open;
    };
    std::optional<LinkButton> link = {};
    // A mark takes the place of the disabled button while the gift is not reached.
    bool showsNotReachedMark = false;
    // The player chooses one of the items.
    bool isItemChoice = false;
    // Returns whether an item glows.
    bool (*isHighlighted)(const ItemStack& item) = nullptr;
};

// A list of gifts that the player can claim one by one, in popups and on pages.
class GiftList {
public:
    struct Callbacks {
        // Sends the claim. The options contain what all claims of the list share.
        std::function<void(const Gift& gift, ClaimOptions options)> sendClaim;
        // Requests the state of the gifts.
        std::function<void()> refetch;
    };
    void attachTo(Node& list, Callbacks callbacks);

    void setGifts(List<Gift> gifts);
    const List<Gift>& gifts() const { return gifts_; }
    // Scrolls so that this gift is the first one visible.
    void scrollToGift(int giftIndex);
    // Returns 0 if no gift can be claimed.
    int firstClaimableIndexOrZero() const;
    int claimableCount() const;
    Ui* visibleRowUi(int giftIndex) const { return rowList_.visibleRowUi(giftIndex); }

private:
    void claim(const Gift& gift);

    Callbacks callbacks_;
    GiftClaimSeries claimSeries_;
    List<Gift> gifts_;
    RowList<Gift> rowList_;
    WeakRef<ListView> listView_;
};

// Returns whether the item is an orange or red hero, book or pet.
bool isRareHeroBookOrPet(const ItemStack& item);
