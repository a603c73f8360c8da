#pragma once
#include "data/Owned.h"
#include "engine/List.h"
#include "ui/Popup.h"

// A book of martial arts gets stronger: up to five others are fed to it. Each choice shows at once what it would bring.
class BookFeeding : public Popup {
public:
    struct Options {
        Owned book;
    };
    explicit BookFeeding(Options options);

private:
    void pick();
    void pickByItself();
    void choose(List<ObjectId> foods);
    void feed();
    void fly();
    long long gain() const;  // from what is chosen

    void refresh();
    void showFoods();

    Owned book_;
    List<ObjectId> foods_;  // by object, in the order in which they were picked
};
