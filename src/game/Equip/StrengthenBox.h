#pragma once
#include "data/Owned.h"
#include "engine/List.h"
#include "ui/Popup.h"

// A piece of equipment on the anvil: silver for levels, one at a time or as many as the server strikes in a row. The
// piece is up to date at once, whatever of the blows has been seen.
class StrengthenBox : public Popup {
public:
    struct Options {
        Owned piece;
        bool many = false;  // it begins with a row of blows
    };
    explicit StrengthenBox(Options options);

private:
    void refresh();
    void showLevel(int level);
    void strengthen(bool many);
    void strike(const Value& blows, int number);
    void land(int levels);

    Owned piece_;
    int level_;              // that shows; the blows up to the piece's own are still to be seen
    List<Ref<Node>> words_;  // that rise from the card
    Hold striking_;
};
