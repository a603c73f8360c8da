#pragma once
#include <functional>
#include <optional>
#include <string>

#include "data/Owned.h"
#include "data/Price.h"
#include "data/Reward.h"
#include "engine/List.h"
#include "net/Sender.h"
#include "ui/Offer.h"
#include "ui/Ui.h"

class Widget;

// What a draw has brought.
struct Brought : Reward {
    ObjectId object = {};  // its own id, if it has a life of its own
};

// What the next draw takes. Layouts have a button with its price as <include file="public/draw" prefix="one"/>: oneBtn.
struct DrawPrice {
    Reward cost = {{}, 0};
    std::string free = {};  // said in its place while the draw takes nothing
    std::string text = {};  // said in its place where the draw takes something else, such as points or time
    bool unjudged = false;  // whether he has as much is for the servers to say

    Price money() const;  // that it takes; of anything else the page knows how much there is
};
void showPrice(Ui& ui, const std::string& prefix, const DrawPrice& price);

// The draws of a screen, one at a time, and none that he cannot pay. When an answer gets lost the player reads so, and
// what has come all the same is found in his things and shown, as soon as they can be asked for.
// Whatever else a draw needs, such as tries that are left, is looked at before he is asked for gold, and again after
// it.
//     draws_.draw(request::fish, {{"t", 10}}, {.keep = …, .then = …}, [this] { return period_.isOn(); }, price(10));
class Draws {
public:
    using Found = std::function<void(const List<Brought>& things)>;
    explicit Draws(Widget& screen);                            // they may bring anything,
    Draws(Widget& screen, List<ITEM_TYPE> kinds, Found found)  // or only such things, shown in a way of its own
        : screen_(screen), kinds_(std::move(kinds)), found_(std::move(found)) {}
    void draw(const Request& request, const List<Value::Entry>& values, const Answer& answer, const Needs& needs,
              const DrawPrice& price = {});

private:
    void begin(const Request& request, const List<Value::Entry>& values, const Answer& answer, const DrawPrice& price);
    bool known() const;
    List<Brought> owned() const;
    void search();
    bool settle();

    Widget& screen_;
    const List<ITEM_TYPE> kinds_;
    const Found found_;
    std::optional<List<Brought>> before_;  // a draw whose answer got lost,
    Reward paid_;                          // and what it took
    bool drawing_ = false;                 // one at a time
};

// A light runs from place to place, or an arrow around its wheel, and slows down until it has gone so far, and stays
// for a while. A touch brings it there at once; nothing else takes touches meanwhile.
void runAndRest(Widget& screen, double way, std::function<void(double gone)> show, std::function<void()> done,
                double stays = 0);
