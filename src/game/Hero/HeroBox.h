#pragma once
#include "data/Modes.h"
#include "data/Player.h"
#include "ui/Popup.h"

// All about one of the player's own heroes: what he is worth, what he can do and whom he is bound to. From here he is
// strengthened, advanced, locked, and replaced by another one.
class HeroBox : public Popup {
public:
    struct Options {
        ObjectId hero;         // by object
        Handler replace = {};  // chooses another one for his place in the line-up; without it there is no such button
        HEROINFOLAYER_FROM from = HEROINFOLAYER_FROM::roster;
    };
    explicit HeroBox(Options options);

protected:
    void onEnter() override;

private:
    Maybe<const Owned> hero() const { return player().heroes().find(hero_); }
    void renew() override;
    void show(const Value& reply);
    void lock(bool locked);
    void strengthen();
    void advance();

    const ObjectId hero_;
    const HEROINFOLAYER_FROM from_;
};
