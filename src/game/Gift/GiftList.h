#pragma once
#include "engine/List.h"
#include "game/Gift/ClaimGift.h"
#include "game/Gift/GiftSeries.h"
#include "ui/RowList.h"

// What the player gets once he is so far.
struct Gift {
    enum State { NotReached, Claimable, Taken } state = NotReached;
    int giftId = 0;     // by which it is claimed
    std::string title;  // what it is for
    std::string note = {};
    long long progress = 0, goal = 0;  // how far he is; without a goal nothing is counted
    List<ItemStack> items = {};
    struct LinkButton {
        const char* titleKey = nullptr;
        std::function<void()> open = {};
    } link = {};                                            // a button that leads to what is still to be done
    bool isMissed = false;                                  // nothing leads there, or no longer: a mark says so
    bool isItemChoice = false;                              // the player gets one of the things, and says which
    bool (*isHighlighted)(const ItemStack& one) = nullptr;  // which of the things stand out
};

// Gifts below each other, in popups and on pages. Each is taken where it stands, once.
class GiftList {
public:
    struct Options {
        std::function<void(const Gift& gift, ClaimOptions how)> onTake;  // `how` has what all claims share
        std::function<void()> refetch;                                   // asks the server how they stand
    };
    void attachTo(Node& list, Options options);

    void setGifts(List<Gift> gifts);  // the list keeps its place
    const List<Gift>& gifts() const { return gifts_; }
    void startAt(int giftIndex);      // at the top
    int firstClaimableIndex() const;  // or else the first of all
    int claimableCount() const;
    Ui* rowUi(int giftIndex) const { return rowList_.rowUi(giftIndex); }

private:
    void takeGift(const Gift& gift);

    Options options_;
    GiftSeries giftSeries_;
    List<Gift> gifts_;
    RowList<Gift> rowList_;
    WeakRef<ListView> listView_;
};

// The best there is among heroes, books and pets.
bool isTopGrade(const ItemStack& item);
