#pragma once
#include "engine/List.h"
#include "game/Gift/Claim.h"
#include "game/Gift/GiftSeries.h"
#include "ui/RowList.h"

// What the player gets once he is so far.
struct Gift {
    enum State { Ahead, Waiting, Taken } state = Ahead;
    int id = 0;         // by which it is claimed
    std::string title;  // what it is for
    std::string note = {};
    long long done = 0, goal = 0;  // how far he is; without a goal nothing is counted
    List<Reward> things = {};
    struct Way {
        const char* text = nullptr;
        std::function<void()> go = {};
    } way = {};                                   // a button that leads to what is still to be done
    bool missed = false;                          // nothing leads there, or no longer: a mark says so
    bool isChoice = false;                        // the player gets one of the things, and says which
    bool (*shines)(const Reward& one) = nullptr;  // which of the things stand out
};

// Gifts below each other, in popups and on pages. Each is taken where it stands, once.
class GiftList {
public:
    struct Options {
        std::function<void(const Gift& gift, Claim how)> take;  // `how` has what all claims share
        std::function<void()> renew;                            // asks the server how they stand
    };
    void open(Node& list, Options options);

    void set(List<Gift> gifts);  // the list keeps its place
    const List<Gift>& all() const { return gifts_; }
    void begin(int first);     // at the top
    int firstWaiting() const;  // or else the first of all
    int waiting() const;
    Ui* rowUi(int index) const { return rows_.rowUi(index); }

private:
    void take(const Gift& gift);

    Options options_;
    GiftSeries series_;
    List<Gift> gifts_;
    RowList<Gift> rows_;
    Ref<ListView> list_;
};

// The best there is among heroes, books and pets.
bool isTopGrade(const Reward& one);
